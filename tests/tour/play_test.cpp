// Does the game need more and more memory the longer somebody plays? The tour plays at random, and counts what is left
// behind.

#include "engine/audio/clip_data.h"
#include "engine/scene/routine.h"
#include "player.h"

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();  // null without the sanitizers

namespace {

// Counts objects, routines and memory. The numbers mustn't grow while somebody plays in the same town.
std::map<std::string, double> Stock() {
    std::map<std::string, double> stock;
    size_t heard = 0;  // bytes of sounds: a sound that was heard stays in memory, ready to be played
    int newestID = Make<Asset>()->InstanceID();  // the highest number of all objects
    for (int id = newestID; id > 0; --id) {
        if (auto* asset = As<Asset>(Object::Find(id))) {
            ++stock[asset->GetType().name];
            if (auto* clip = As<AudioClip>(asset); clip && clip->buffer) heard += ClipData::Size(*clip);
        }
    }
    for (auto* component : GameObject::FindAll<Component>(Inactive::Include)) ++stock[component->GetType().name];
    stock["routines"] = Routines::Count();
    if (__sanitizer_get_current_allocated_bytes)
        stock["megabytes"] = double(__sanitizer_get_current_allocated_bytes() - heard) / (1 << 20);
    return stock;
}

// Skips the loading scene, because it takes more frames on a slower machine. So each run plays the same game.
struct TourOfPlay : Tour {
    void SetUp() override { Open("Town"); }
};

// TOWN_MINUTES plays longer.
TEST_F(TourOfPlay, LeavesNothingBehind) {
    auto& rooms = KTGeneralGameManager::Instance()->rooms;
    int frames = NumberFromEnvironment("TOWN_MINUTES", 6) * 60 * 30 / 3;  // of each of the three parts
    Player player(7);
    int stay = frames / int(rooms.size() + 1);  // frames in a room, so that each part visits all rooms
    size_t nextRoom = 1;
    int played = 0;
    std::map<std::string, double> before;
    for (int part : {1, 2, 3}) {  // the first two parts see and hear everything for the first time
        for (int frame = 0; frame < frames; ++frame) {
            if (played++ % stay == 0) GoTo(rooms[nextRoom++ % rooms.size()].RoomName, 0);
            player.Play();
            CheckLog(player.Story());
        }
        player.LetGo();
        Frame::Advance(35 * 30);  // until fallen things lie still, and thrown away things have grown back
        Check(player.Story());
        UseAnotherApp();
        Frame::Advance(30);
        Check("a pause, and" + player.Story());
        if (part == 2) before = Stock();
    }
    // Allows a few more, because some sounds are heard for the first time only now.
    for (auto& [what, count] : Stock())
        EXPECT_LE(count, before[what] * 1.02 + 12) << what << ": there are more than there were before";
}

}  // namespace
