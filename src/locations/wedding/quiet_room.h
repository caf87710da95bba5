#pragma once
#include "behaviours/toolkit/lists.h"
#include "core/game/rooms.h"
#include "core/script.h"

// Mutes the music of a room while something else plays there. The music comes back when the last of them has ended.
class QuietRoom {
  public:
    QuietRoom() = default;
    ~QuietRoom() { End(); }
    QuietRoom(const QuietRoom&) = delete;
    QuietRoom& operator=(const QuietRoom&) = delete;

    void Begin(const Component* source) {  // mutes the room of this component
        End();
        room = source->Above<KTRoom>();
        if (!room) return;
        quietRooms.push_back(room);
        room->SetMute(true);
    }

    void End() {
        auto entry = std::find(quietRooms.begin(), quietRooms.end(), room);
        if (room && entry != quietRooms.end()) {
            quietRooms.erase(entry);
            room->SetMute(IsListed(quietRooms, room));
        }
        room = nullptr;
    }

  private:
    static inline std::vector<Ref<KTRoom>> quietRooms;  // holds a room once for each QuietRoom that mutes it
    Ref<KTRoom> room;
};
