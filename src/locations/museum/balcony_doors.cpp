#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"

namespace {

// The sliding doors of a balcony. People can only be put on the balcony while the doors are open.
class KTCApartmentBalconyDoors : public KTBehaviour {
    COMPONENT(KTCApartmentBalconyDoors, KTBehaviour)
    RComponent socketBoxCollider;  // of the balcony
    Ref<GameObject> leftDoor, rightDoor;
    Ref<AudioClip> openSound, closeSound;

    void Start() override {
        opening = KeepSound(openSound);
        closing = KeepSound(closeSound);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

    void WhenLoaded() override {
        isOpen = leftDoor->transform->LocalPosition().x < kLeftShut - kOpening / 2;
        SettleDoors();
    }

    void BeforeSave() override { SettleDoors(); }

  private:
    static constexpr float kLeftShut = 0.103f, kRightShut = 2.01f;  // x of the shut doors
    static constexpr float kOpening = 1.78f;                        // how far each of them opens

    void Clickable_OnPointerDown() {
        isOpen = !isOpen;
        (isOpen ? closing : opening).Stop();
        (isOpen ? opening : closing).Play();
        UpdateBalcony();
        Tween::MoveTo(leftDoor, OnlyX(LeftX()), 2).Local().Ease(Ease::InOutSine);
        Tween::MoveTo(rightDoor, OnlyX(RightX()), 2).Local().Ease(Ease::InOutSine);
    }

    void SettleDoors() {
        UpdateBalcony();
        Settle(leftDoor, OnlyX(LeftX()));
        Settle(rightDoor, OnlyX(RightX()));
    }

    void UpdateBalcony() {
        auto balcony = socketBoxCollider.GetTarget<Collider2D>();
        if (!balcony) return;
        balcony->SetEnabled(isOpen);
        behindDoors.Open();
        if (!isOpen) behindDoors.CloseAll(balcony);  // a tap reaches the doors, not the people behind them
    }

    float LeftX() const { return isOpen ? kLeftShut - kOpening : kLeftShut; }
    float RightX() const { return isOpen ? kRightShut + kOpening : kRightShut; }

    bool isOpen = false;
    TouchLock behindDoors;
    OwnSound opening, closing;
};
DESCRIBE(KTCApartmentBalconyDoors, socketBoxCollider, leftDoor, rightDoor, openSound, closeSound)
    .NotSaved()
    .Ignores({"isOpen"});

}  // namespace
