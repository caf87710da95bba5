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
        isOpen = leftDoor && leftDoor->transform->LocalPosition().x < (kLeft.shutX + kLeft.openX) / 2;
        SettleDoors();
    }

  private:
    struct Track {
        float shutX, openX;  // of the door, local
    };
    static constexpr Track kLeft{0.103f, -1.68f}, kRight{2.01f, 3.79f};

    void Clickable_OnPointerDown() {
        isOpen = !isOpen;
        (isOpen ? closing : opening).Stop();
        (isOpen ? opening : closing).Play();
        UpdateBalcony();
        for (auto& [door, place] : Doors()) Tween::MoveTo(door, place, 2).Local().Ease(Ease::InOutSine);
    }

    void SettleDoors() {
        UpdateBalcony();
        for (auto& [door, place] : Doors()) Settle(door, place);
    }

    void UpdateBalcony() {
        auto balcony = socketBoxCollider.GetTarget<Collider2D>();
        if (!balcony) return;
        balcony->SetEnabled(isOpen);
        behindDoors.Open();
        if (!isOpen) behindDoors.CloseAll(balcony);  // a tap reaches the doors, not the people behind them
    }

    List<std::pair<Ref<GameObject>, TweenGoal>> Doors() const {  // those that are there, and where they belong now
        List<std::pair<Ref<GameObject>, TweenGoal>> doors;
        for (auto& [door, track] : {std::pair(leftDoor, kLeft), std::pair(rightDoor, kRight)})
            if (door) doors.emplace_back(door, OnlyX(isOpen ? track.openX : track.shutX));
        return doors;
    }

    bool isOpen = false;
    TouchLock behindDoors;
    OwnSound opening, closing;
};
DESCRIBE(KTCApartmentBalconyDoors, socketBoxCollider, leftDoor, rightDoor, openSound, closeSound)
    .NotSaved()
    .Ignores({"isOpen"});

}  // namespace
