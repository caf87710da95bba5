#pragma once
#include "engine/math/vector.h"
#include "engine/object/object.h"

class KTDraggableObject;
class KTRoomNavigator;

// Takes a held thing along into the next room, when a finger holds the thing over the arrow to that room for long
// enough. If the finger is over an arrow there, too, that arrow only counts after the finger has left it.
class ArrowTimer {
  public:
    void Restart() { *this = {}; }  // a finger lifts the thing
    // target: where the thing would be if it could leave the view
    void Update(KTDraggableObject& thing, Vector2 finger, Vector2 target);

  private:
    Ref<KTRoomNavigator> lastNavigator;
    float timeOverNavigator = 0;
    bool isArrowLocked = false;  // since the room changed, until the finger has left the arrow
};
