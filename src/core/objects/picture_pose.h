#pragma once
#include "engine/scene/routine.h"

class KTDraggableObject;

// The small animations of a draggable last a tenth of a second. This is the progress of one, from 0 to 1, a frame
// later.
float NextProgress(float progress);

// How large a draggable's pictures are, and how much they are turned. They grow and turn when a finger lifts the thing,
// and go back when the finger lets go.
class PicturePose {
  public:
    explicit PicturePose(KTDraggableObject& thing) : thing(thing) {}
    void ChangeToHeld();    // raises OnEndRotation at the end
    void ChangeToNormal();  // raises OnEndResetRotation at the end
    void StopChangeToHeld() { scaleAndRotateCorutine.Stop(); }

  private:
    Routine YScaleAndRotate();
    Routine YResetScaleAndRotation();

    KTDraggableObject& thing;
    RoutineHandle scaleAndRotateCorutine, resetScaleAndRotateCorutine;
};
