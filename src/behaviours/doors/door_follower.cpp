#include "behaviours/doors/door_follower.h"

DESCRIBE(DoorFollower);

void DoorFollower::WhenLoaded() {
    bool isTownOpening = opening.IsNow();
    auto door = Door();
    if (!door || (door == followedDoor && !isTownOpening)) return;
    followedDoor = door;
    Listen(door->onEndAnimReached, &Self::HandleOpen);
    Listen(door->onStartAnimReached, &Self::HandleClosed);
    Follow(door->IsAtEnd());
}

namespace {

// The thing behind a door can be touched only while the door is open. If the door has no frame animation, every tap on
// this object counts as opening or closing the door.
class KTCAirportDisableAComponentWithObjectAnimation : public DoorFollower {
    COMPONENT(KTCAirportDisableAComponentWithObjectAnimation, DoorFollower)
    RComponent colliderToDeactivate;

    void WhenLoaded() override {
        Super::WhenLoaded();
        auto clickable = Get<KTClickableObject>();
        if (clickable && !Door()) Listen(clickable->OnPointerDown, &Self::HandleTap);
    }

  private:
    void HandleTap() { Follow(isOpen = !isOpen); }
    void Follow(bool isOpen) override {
        if (auto collider = colliderToDeactivate.GetTarget<BoxCollider2D>()) collider->SetEnabled(isOpen);
    }

    bool isOpen = false;  // known from taps
};
DESCRIBE(KTCAirportDisableAComponentWithObjectAnimation, colliderToDeactivate).NotSaved();

}  // namespace
