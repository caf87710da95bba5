#pragma once
#include "core/game/room_camera.h"
#include "core/game/rooms.h"
#include "core/script.h"

using Rooms = List<RoomInformations>;  // those without a name don't count

// The base of scripts that only run while their room is shown. Content may name the rooms, wherever the script stands.
// Without names, it's the room around the script. Outside of all rooms the script always runs.
//
//     class Globe : public RoomFollower<KTInteractive> {
//         Rooms NamedRooms() const override { return {room}; }
//         void Follow(bool isShown) override { SetTurning(isShown); }
template <class Base>
class RoomFollower : public Base {
  public:
    using Self = RoomFollower;
    using Super = Base;

    void WhenLoaded() override {
        if (HasNames()) this->Listen(RoomCamera::Instance()->onRoomChanged, &Self::Tell);
        Tell();
    }
    void OnRoomShownOrHidden(bool) override { Tell(); }

  protected:
    virtual Rooms NamedRooms() const { return {}; }
    // Called after each load, and when the player changes rooms: often again with the same answer.
    virtual void Follow(bool isShown) = 0;
    bool IsFollowedRoomShown() const {
        if (!HasNames()) return this->IsRoomShown();
        auto shown = RoomCamera::Instance()->CurrentRoom();
        return shown && std::ranges::any_of(NamedRooms(), [&](auto& room) { return room.RoomName == shown->RoomName; });
    }

  private:
    bool HasNames() const {
        return std::ranges::any_of(NamedRooms(), [](auto& room) { return !room.RoomName.empty(); });
    }
    void Tell() { Follow(IsFollowedRoomShown()); }
};

// The base of things that go on by themselves while their room is shown, and begin anew when it's shown again:
// announcements, running lights, trucks behind a window. They also begin when content switches their object on.
class WhileShown : public RoomFollower<KTBehaviour> {
    COMPONENT(WhileShown, RoomFollower<KTBehaviour>)

  protected:
    WhileShown() = default;
    virtual Routine Play() = 0;
    void Follow(bool isShown) override;  // starts or stops Play

  private:
    RoutineHandle playing;
};
