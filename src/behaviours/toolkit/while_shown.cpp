#include "behaviours/toolkit/while_shown.h"

#include "core/game/room_camera.h"
#include "core/game/rooms.h"

DESCRIBE(WhileShown);

void FollowRoom(KTBehaviour* script, const RoomInformations& named) {
    auto around = script->Above<KTRoom>();
    if (around && (named.RoomName.empty() || named.RoomName == around->Name())) return;  // the room tells the script
    auto tell = [=] { script->OnRoomShownOrHidden(IsShown(named, true)); };
    if (!named.RoomName.empty()) {
        auto& changed = RoomCamera::Instance()->onRoomChanged;
        changed.RemoveAll(script);
        changed.Add(script, [=](RoomInformations*) { tell(); });
    }
    tell();
}

bool IsShown(const RoomInformations& named, bool isRoomAroundShown) {
    if (named.RoomName.empty()) return isRoomAroundShown;
    auto* shown = RoomCamera::Instance()->CurrentRoom();
    return shown && shown->RoomName == named.RoomName;
}

void WhileShown::WhenLoaded() { FollowRoom(this, NamedRoom()); }
void WhileShown::OnRoomShownOrHidden(bool shown) {
    StopAllRoutines();
    if (IsShown(NamedRoom(), shown)) StartRoutine(Play());
}
