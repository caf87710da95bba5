#include <random>
#include <set>
#include <thread>

#include "serialization/assets/asset_file.h"
#include "serialization/assets/shared_folder.h"
#include "sibling.h"

// Sibling apps are separate processes, and a phone ends them at any time.

namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

// The data is large but quickly made, so that most of the time goes into writing it.
std::vector<uint8_t> DataOf(int32_t hash) { return std::vector<uint8_t>(uint32_t(hash) % 300'000, uint8_t(hash >> 8)); }

fs::path Notes() { return Sibling::Folder() / (std::to_string(getpid()) + ".notes"); }

// Adds assets one by one, and notes each asset that must be there from then on.
void AddAssets() {
    auto& folder = Sibling::Folder();
    AssetFile file(folder / "assetsData.assets", folder / "assetsData.lock");
    LogCapture log;
    std::mt19937 random(std::random_device{}());
    for (int round = 0; round < 2000 && !fs::exists(folder / "enough"); ++round) {
        for (auto end = std::chrono::steady_clock::now() + 30s; !file.TryLock(); std::this_thread::sleep_for(1ms))
            ASSERT_LT(std::chrono::steady_clock::now(), end) << "the lock never came free";
        auto hash = int32_t(random());
        file.Append(AssetFile::Texture, hash, DataOf(hash));
        file.Commit();
        std::ofstream(Notes(), std::ios::app) << hash << '\n';
        file.Unlock();
        if (log.Has("ended while it was adding")) std::ofstream(folder / "hit");
    }
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

using Siblings = SharedFolder;

TEST_F(Siblings, NothingIsTornOrLostWhenOneIsKilled) {
    std::mt19937 random(1);
    Sibling survivor(folder);
    survivor.StartStep(AddAssets);
    for (int kills = 0; kills < 10 || !fs::exists(folder / "hit"); ++kills) {
        ASSERT_LT(kills, 200) << "none was hit while it was writing";
        Sibling victim(folder);
        auto writers = [&] {
            return std::count_if(fs::directory_iterator(folder), {},
                                 [](auto& file) { return file.path().extension() == ".notes"; });
        };
        auto before = writers();
        victim.StartStep(AddAssets);
        for (int i = 0; i < 500 && writers() == before; ++i) std::this_thread::sleep_for(1ms);  // until it writes
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 10'000));
        auto size = fs::file_size(assets);  // every second one is killed as soon as somebody writes
        for (int i = 0; kills % 2 && i < 10'000 && fs::file_size(assets) == size; ++i) {}
        victim.Kill();
    }
    std::ofstream(folder / "enough");
    survivor.WaitForStep();

    AssetFile file(assets, lock);
    LogCapture log;
    ASSERT_TRUE(file.TryLock()) << "the lock is free at once";
    std::set<int32_t> present;
    for (auto& entry : file.Entries()) {
        present.insert(entry.assetHashCode);
        EXPECT_EQ(file.Read(entry), DataOf(entry.assetHashCode));
    }
    size_t promised = 0;
    for (auto& entry : fs::directory_iterator(folder)) {
        if (entry.path().extension() != ".notes") continue;
        std::ifstream notes(entry.path());
        for (int32_t hash; notes >> hash; ++promised) EXPECT_TRUE(present.contains(hash));
    }
    EXPECT_GT(promised, 50u);
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

}  // namespace
