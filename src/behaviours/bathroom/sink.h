#pragma once
#include "behaviours/toolkit/effect.h"

// A sink or a bath with one or two taps. If it has a basin, the basin fills while the water runs, and empties some time
// later.
class KTEGrandparentsSinkController : public KTBehaviour {
    COMPONENT(KTEGrandparentsSinkController, KTBehaviour)

    Delegate onFull, onEmptyingTub;

    Effect psInst;
    Ref<AudioClip> waterloopSound;
    Ref<Transform> scaleThis;  // the water in the basin: its scale goes from 0 to 1
    Vector3 speed;             // added to this scale in each frame
    float time = 0;            // seconds from the last drop until the basin begins to empty
    Ref<KTClickableObject> co1, co2;
    bool handleSprite = true;  // a tap has two pictures, and each touch shows the other one
    bool isPlaying = false;    // the water runs

    void Start() override;

  private:
    void HandleDown(Object* tap);
    void GoOn();  // goes on filling or emptying after a restart
    void SetRunning(bool on);
    Routine Filling();
    Routine Decreasing();

    OwnSound water;
    bool left = false, right = false;  // which taps are open
    bool itsWater = false;             // the basin has enough water to swim in
};
