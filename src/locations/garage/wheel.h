#pragma once
#include "core/script.h"

// A wheel. When a pump is held to its valve, a flat wheel fills up again, stroke by stroke.
class KTCGarageCarWheel : public KTInteractive {
    COMPONENT(KTCGarageCarWheel, KTInteractive)
    bool isDeflated = false;
    Ref<Sprite> normal, deflated;
    Ref<SpriteRenderer> renderer;
    Ref<KTSocket> socket;  // the valve
    Ref<AudioClip> pumpSound, deflateSound;

    void Deflate();
    void Inflate();

    void Start() override { pumping = LoopSound(pumpSound); }
    void WhenLoaded() override;
    void BeforeSave() override { StopPumping(); }

  private:
    void HandlePump(KTDraggableObject* tool);
    void StopPumping();
    void ShowTire();
    Routine Pump();

    Ref<KTDraggableObject> pump;  // the pump at the valve, or null
    RoutineHandle strokes;
    OwnSound pumping;
};
