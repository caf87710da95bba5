#pragma once
#include "core/game/general_game_manager.h"
#include "core/script.h"

// Content may name the room that starts and stops a script, wherever the script stands. Without a name, it's the room
// around the script. Outside of all rooms the script always runs.
//
//     void WhenLoaded() override { FollowRoom(this, room); }
//     void OnRoomShownOrHidden(bool shown) override { SetRunning(IsShown(room, shown)); }
void FollowRoom(KTBehaviour* script, const RoomInformations& named = {});
bool IsShown(const RoomInformations& named, bool isRoomAroundShown);

// The base of things that go on by themselves while their room is shown, and begin anew when it's shown again:
// announcements, running lights, trucks behind a window.
class WhileShown : public KTBehaviour {
    COMPONENT(WhileShown, KTBehaviour)

    void WhenLoaded() override;
    void OnRoomShownOrHidden(bool shown) override;

  protected:
    WhileShown() = default;
    virtual Routine Play() = 0;
    virtual RoomInformations NamedRoom() const { return {}; }
};
