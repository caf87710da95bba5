#include "behaviours/doors/door_follower.h"

DESCRIBE(DoorFollower);

void DoorFollower::WhenLoaded() {
    auto door = Door();
    if (!door) return;
    Listen(door->onEndAnimReached, &Self::HandleOpen);
    Listen(door->onStartAnimReached, &Self::HandleClosed);
    Follow(door->IsAtEnd());
}

namespace {

// The thing behind a door can be touched only while the door is open.
class KTCAirportDisableAComponentWithObjectAnimation : public DoorFollower {
    COMPONENT(KTCAirportDisableAComponentWithObjectAnimation, DoorFollower)
    RComponent colliderToDeactivate;

  private:
    void Follow(bool isOpen) override {
        if (auto collider = colliderToDeactivate.GetTarget<BoxCollider2D>()) collider->SetEnabled(isOpen);
    }
};
DESCRIBE(KTCAirportDisableAComponentWithObjectAnimation, colliderToDeactivate).NotSaved();

}  // namespace
