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
    float deflatedSize = 0.7f;  // the scale of the flat tyre's picture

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
    float pumpHandleRestY = 0;    // local
    RoutineHandle strokes;
    OwnSound pumping;
};

// Turns the rim of a driving car's wheel, for one frame. Does nothing when the wheel's whole place turns.
void TurnRim(const Ref<KTSocket>& place);
