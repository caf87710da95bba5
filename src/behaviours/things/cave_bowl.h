#pragma once
#include "core/script.h"

// A stone bowl that catches drops. People and animals drink from it.
class KTEBowlFromCave : public KTInteractive {
    COMPONENT(KTEBowlFromCave, KTInteractive)

    KTHoverTag mouth, petMouth;
    Ref<Transform> growThis;                     // the water
    bool alreadyCalled = false, isOver = false;  // somebody drinks
    Ref<AudioClip> drinkingSound;

    void CatchDrop();  // adds some water, unless the bowl is full

    void Start() override { gulp = KeepSound(drinkingSound); }
    void OnOverHoverHold(KTHovering* hover) override;
    void OnOverHoverExit(KTHovering*) override { StopDrinking(); }
    void OnPointerUp(Vector2) override { StopDrinking(); }

  private:
    void StopDrinking();
    Routine Drink();
    OwnSound gulp;
};
