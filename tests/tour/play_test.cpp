#include "engine/audio/clip_data.h"
#include "engine/device/device.h"
#include "engine/scene/routine.h"
#include "player.h"

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();  // null without the sanitizers

namespace {

// What there is, and mustn't grow while the same town is played with.
std::map<std::string, double> Stock() {
    std::map<std::string, double> stock;
    size_t heard = 0;  // bytes: a sound that was heard stays ready to be played
    for (int id = Make<Asset>()->GetInstanceID(); id > 0; --id)  // the newest has the highest number
        if (auto* asset = As<Asset>(Object::Find(id))) {
            ++stock[asset->GetType().name];
            if (auto* clip = As<AudioClip>(asset); clip && clip->buffer) heard += ClipData::Size(*clip);
        }
    for (auto* component : GameObject::FindAll<Component>(Inactive::Include)) ++stock[component->GetType().name];
    stock["routines"] = Routines::Count();
    if (__sanitizer_get_current_allocated_bytes)
        stock["megabytes"] = double(__sanitizer_get_current_allocated_bytes() - heard) / (1 << 20);
    return stock;
}

// Without the loading scene, which takes more frames on a slower machine, the same frames always see the same.
struct TourOfPlay : Tour {
    void SetUp() override { Open("Town"); }
};

// TOWN_MINUTES plays longer.
TEST_F(TourOfPlay, LeavesNothingBehind) {
    auto& all = KTGeneralGameManager::Instance()->rooms;
    const int frames = Setting("TOWN_MINUTES", 6) * 60 * 30 / 3;  // of each part
    Player player(7);
    const int stay = frames / int(all.size() + 1);  // so that all rooms are seen in it
    size_t next = 1;
    int played = 0;
    std::map<std::string, double> before;
    for (int part : {1, 2, 3}) {  // in the first two all is seen and heard for the first time
        for (int frame = 0; frame < frames; ++frame) {
            if (played++ % stay == 0) GoTo(all[next++ % all.size()].RoomName, 0);
            player.Play();
            CheckLog(player.Story());
        }
        player.LetGo();
        Frame::Advance(35 * 30);  // all that fell lies, and what was thrown away has grown back
        Check(player.Story());
        Device::ReportPause(true);
        Device::ReportPause(false);
        Frame::Advance(30);
        Check("a pause, and" + player.Story());
        if (part == 2) before = Stock();
    }
    // A few more, since some sounds are heard for the first time only now.
    for (auto& [what, count] : Stock())
        EXPECT_LE(count, before[what] * 1.02 + 12) << what << ": there are more than there were before";
}

}  // namespace
