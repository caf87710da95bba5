#include "behaviours/toolkit/while_shown.h"

#include "core/game/room_camera.h"
#include "core/game/rooms.h"

DESCRIBE(WhileShown);

static bool HasNames(const Rooms& rooms) {
    return std::ranges::any_of(rooms, [](auto& room) { return !room.RoomName.empty(); });
}

void FollowRooms(KTBehaviour* script, const Rooms& named) {
    if (!HasNames(named)) {
        if (!script->Above<KTRoom>()) script->OnRoomShownOrHidden(true);  // otherwise the room around tells it
        return;
    }
    auto& changed = RoomCamera::Instance()->onRoomChanged;
    changed.RemoveAll(script);
    changed.Add(script, [script](RoomInformations*) { script->OnRoomShownOrHidden(false); });
    script->OnRoomShownOrHidden(false);
}

bool IsAnyShown(const Rooms& named, bool isRoomAroundShown) {
    if (!HasNames(named)) return isRoomAroundShown;
    auto shown = RoomCamera::Instance()->CurrentRoom();
    return shown && std::ranges::any_of(named, [=](auto& room) { return room.RoomName == shown->RoomName; });
}

void WhileShown::WhenLoaded() {
    FollowRooms(this, NamedRooms());
    if (!playing && IsRoomShown()) OnRoomShownOrHidden(true);
}

void WhileShown::Follow(bool isShown) {
    if (isShown && playing) return;  // each load tells it again
    StopAllRoutines();
    if (isShown) playing = StartRoutine(Play());
}
