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
    void OnOverHoverHold(Object* sender, KTHovering* hover) override;
    void OnOverHoverExit(Object*, KTHovering*) override { StopDrinking(); }
    void OnPointerUp(Object*, Vector2) override { StopDrinking(); }

  private:
    void StopDrinking();
    Routine Drink();
    OwnSound gulp;
};
