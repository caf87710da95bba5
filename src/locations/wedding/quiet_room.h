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

    void Begin(const Component* where) {
        End();
        room = where->Above<KTRoom>();
        if (room) {
            quiet.push_back(room);
            room->SetMute(true);
        }
    }

    void End() {
        auto left = std::exchange(room, nullptr);
        auto mine = std::find(quiet.begin(), quiet.end(), left);
        if (!left || mine == quiet.end()) return;
        quiet.erase(mine);
        left->SetMute(IsListed(quiet, left));
    }

  private:
    static inline std::vector<Ref<KTRoom>> quiet;  // holds a room once for each QuietRoom that mutes it
    Ref<KTRoom> room;
};
