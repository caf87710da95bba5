#pragma once
#include "core/game/general_game_manager.h"
#include "core/script.h"

// Content may name the rooms that start and stop a script, wherever the script stands. Without names, it's the room
// around the script. Outside of all rooms the script always runs.
//
//     void WhenLoaded() override { FollowRooms(this, {room}); }
//     void OnRoomShownOrHidden(bool shown) override { SetRunning(IsAnyShown({room}, shown)); }
using Rooms = List<RoomInformations>;  // those without a name don't count
void FollowRooms(KTBehaviour* script, const Rooms& named = {});
bool IsAnyShown(const Rooms& named, bool isRoomAroundShown);

// The base of things that go on by themselves while their room is shown, and begin anew when it's shown again:
// announcements, running lights, trucks behind a window. They also begin when content switches their object on.
class WhileShown : public KTBehaviour {
    COMPONENT(WhileShown, KTBehaviour)

    void WhenLoaded() override;
    void OnRoomShownOrHidden(bool shown) override { Follow(IsAnyShown(NamedRooms(), shown)); }

  protected:
    WhileShown() = default;
    virtual Routine Play() = 0;
    virtual Rooms NamedRooms() const { return {}; }
    virtual void Follow(bool isShown);  // starts or stops Play; isShown: one of the named rooms, or the one around it

  private:
    RoutineHandle playing;
};
