#include "behaviours/animation/sprite_animation.h"
#include "core/basics/touch_lock.h"

namespace {

// A television. A tap switches it on and off.
class KTCAirportTV : public KTInteractive {
    COMPONENT(KTCAirportTV, KTInteractive)
    Ref<KTESpriteAnimation> anim;  // the programme
    Ref<Transform> greenButton;
    bool isOn = false;

    void Start() override { Switch(isOn); }
    void OnPointerDown(Vector2) override { Switch(!isOn); }
    void TurnOn() { Switch(true); }
    void TurnOff() { Switch(false); }

  private:
    void Switch(bool on) {
        isOn = on;
        if (anim && on) anim->PlayAnimation();
        if (anim && !on) anim->StopAnimation();
        if (auto screen = Get<SpriteRenderer>()) screen->SetEnabled(on);
        SetShown(greenButton, on);
    }
};
DESCRIBE(KTCAirportTV, anim, greenButton, isOn).NotSaved();
METHODS(KTCAirportTV, TurnOn, TurnOff);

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
        if (auto television = GetFrom<KTClickableObject>(TV)) Listen(television->OnPointerDown, &Self::CloseDoor);
        SlideDoor(isOn);
        LowerTV(isOn);
        SwitchTV(isOn);
    }

    void OnPointerDown(Vector2) override {
        if (!isOn) SetOpen(true);
    }

  private:
    void CloseDoor() {
        if (isOn) SetOpen(false);
    }

    void SetOpen(bool open) {
        isOn = open;
        StopAllRoutines();
        StartRoutine(Move(open));
    }

    Routine Move(bool open) {
        constexpr float kSlides = 0.5f;  // seconds, for the door as for the television
        if (open) {
            co_await Over(kSlides, [this](float part) { SlideDoor(part); });
            co_await Over(kSlides, [this](float part) { LowerTV(part); });
            SwitchTV(true);
        } else {
            SwitchTV(false);
            co_await Over(kSlides, [this](float part) { LowerTV(1 - part); });
            co_await Over(kSlides, [this](float part) { SlideDoor(1 - part); });
        }
    }

    void SwitchTV(bool on) {
        if (anim) on ? anim->TurnOn() : anim->TurnOff();
    }

    void SlideDoor(float opened) {
        SetLocalPositionX(Lerp(doorRightPos, doorLeftPos, opened));
        SetScale({Lerp(1.f, 0.5f, opened), Scale().y});
        SetCollider(opened == 0);  // fingers reach what an open door covers
    }

    void LowerTV(float lowered) {
        if (!TV) return;
        Vector3 place = TV->LocalPosition();
        TV->SetLocalPosition({place.x, Lerp(tvTopPos, tvBotPos, lowered), place.z});
        if (lowered > 0)
            hiddenLock.Open();
        else
            hiddenLock.Close(anim.get());
    }

    TouchLock hiddenLock;  // closed while the television is up
};
DESCRIBE(KTCAirportTVDoor, doorRightPos, doorLeftPos, tvTopPos, tvBotPos, TV, anim, isOn).NotSaved();
METHODS(KTCAirportTVDoor, CloseDoor);

}  // namespace
