#include "behaviours/animation/sprite_animation.h"
#include "core/objects/touch_lock.h"

namespace {

class KTCAirportTV : public KTInteractive {
    COMPONENT(KTCAirportTV, KTInteractive)
    Ref<KTESpriteAnimation> anim;  // the programme
    Ref<Transform> greenButton;
    bool isOn = false;

    void Start() override { Turn(isOn); }
    void OnPointerDown(Object*, Vector2) override { Turn(!isOn); }
    void TurnOn() { Turn(true); }
    void TurnOff() { Turn(false); }

  private:
    void Turn(bool on) {
        isOn = on;
        on ? anim->PlayAnimation() : anim->StopAnimation();
        Get<SpriteRenderer>()->SetEnabled(on);
        if (greenButton) greenButton->gameObject->SetActive(on);
    }
};
DESCRIBE(KTCAirportTV, anim, greenButton, isOn)
.NotSaved();

// A sliding door that hides a television. A tap opens it and lets the television down. A tap on the television shuts
// the door again.
class KTCAirportTVDoor : public KTInteractive {
    COMPONENT(KTCAirportTVDoor, KTInteractive)
    float doorRightPos = 0, doorLeftPos = 0.635f;  // closed, open; all places are in the parent's space
    float tvTopPos = 0.535f, tvBotPos = -0.338f;   // hidden, seen
    Ref<Transform> TV;
    Ref<KTCAirportTV> anim;
    bool isOn = false;

    void Start() override {
        Listen(TV->gameObject->Get<KTClickableObject>()->OnPointerDown, &Self::CloseDoor);
        SlideDoor(isOn);
        LowerTV(isOn);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (!isOn) Run(true);
    }

  private:
    void CloseDoor() {
        if (isOn) Run(false);
    }

    void Run(bool open) {
        isOn = open;
        StopAllRoutines();
        StartRoutine(Move(open));
    }

    Routine Move(bool open) {
        if (!open) anim->TurnOff();
        for (bool isDoor : {open, !open})
            co_await Over(0.5f, [=, this](float part) {
                float opened = open ? part : 1 - part;
                isDoor ? SlideDoor(opened) : LowerTV(opened);
            });
        if (open) anim->TurnOn();
    }

    void SlideDoor(float opened) {
        SetLocalPositionX(Lerp(doorRightPos, doorLeftPos, opened));
        SetScale({Lerp(1.f, 0.5f, opened), Scale().y});
    }

    void LowerTV(float lowered) {
        Vector3 place = TV->LocalPosition();
        TV->SetLocalPosition({place.x, Lerp(tvTopPos, tvBotPos, lowered), place.z});
        lowered > 0 ? hidden.Open() : hidden.Close(anim.get());
    }

    TouchLock hidden;  // closed while the television is up
};
DESCRIBE(KTCAirportTVDoor, doorRightPos, doorLeftPos, tvTopPos, tvBotPos, TV, anim, isOn)
.NotSaved();

}  // namespace
