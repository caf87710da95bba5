#include "behaviours/doors/door_follower.h"

DESCRIBE(DoorFollower);

void DoorFollower::WhenLoaded() {
    auto door = Door();
    if (!door) return;
    Listen(door->onEndAnimReached, &Self::HandleOpen);
    Listen(door->onStartAnimReached, &Self::HandleClosed);
    Follow(door->IsAtEnd());
}
