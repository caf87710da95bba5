#pragma once
#include "behaviours/toolkit/lists.h"
#include "core/game/rooms.h"
#include "core/script.h"

// Mutes the music of a room while something else plays there. The music comes back when the last of them has ended.
class QuietRoom {
  public:
    QuietRoom() = default;
    ~QuietRoom() { Unmute(); }
    QuietRoom(const QuietRoom&) = delete;
    QuietRoom& operator=(const QuietRoom&) = delete;

    void Mute(const Component* source) {  // mutes the room of this component
        Unmute();
        room = source->Above<KTRoom>();
        if (!room) return;
        mutedRooms.push_back(room);
        room->SetMute(true);
    }

    void Unmute() {
        auto entry = std::find(mutedRooms.begin(), mutedRooms.end(), room);
        if (room && entry != mutedRooms.end()) {
            mutedRooms.erase(entry);
            room->SetMute(IsListed(mutedRooms, room));
        }
        room = nullptr;
    }

  private:
    static inline List<Ref<KTRoom>> mutedRooms;  // holds a room once for each QuietRoom that mutes it
    Ref<KTRoom> room;
};
