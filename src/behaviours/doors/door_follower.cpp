#include "behaviours/doors/door_follower.h"

DESCRIBE(DoorFollower);

void DoorFollower::WhenLoaded() {
    auto door = Get<KTEClickObjectAnimation>();
    Listen(door->onEndAnimReached, &Self::HandleOpen);
    Listen(door->onStartAnimReached, &Self::HandleClosed);
    Follow(door->objects.back()->ActiveSelf());
}
