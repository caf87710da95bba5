#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <random>
#include <set>
#include <thread>

#include "serialization/assets/asset_file.h"
#include "serialization/assets/shared_folder.h"

// Sibling apps are processes of their own, and a phone ends them whenever it likes.

namespace {

using namespace std::chrono_literals;

std::vector<uint8_t> DataOf(int32_t hash) {
    std::vector<uint8_t> data(uint32_t(hash) % 100000);
    for (size_t i = 0; i < data.size(); ++i) data[i] = uint8_t(hash + int32_t(i * i >> 3));
    return data;
}

// Runs as a sibling: adds assets one by one, and notes each that it may rely on from then on.
TEST(Sibling, DISABLED_AddsAssets) {
    std::filesystem::path folder = std::getenv("SIBLING_FOLDER"), notes = std::getenv("SIBLING_NOTES");
    AssetFile file(folder / "assetsData.assets", folder / "assetsData.lock");
    LogCapture log;
    std::mt19937 random(std::random_device{}());
    for (int round = 0; round < 2000 && !std::filesystem::exists(folder / "enough"); ++round) {
        for (auto end = std::chrono::steady_clock::now() + 30s; !file.TryLock(); std::this_thread::sleep_for(1ms))
            ASSERT_LT(std::chrono::steady_clock::now(), end) << "the lock never came free";
        auto hash = int32_t(random());
        file.Append(AssetFile::Texture, hash, DataOf(hash));
        file.Commit();
        std::ofstream(notes, std::ios::app) << hash << '\n';
        file.Unlock();
        if (log.Has("ended while it was adding")) std::ofstream(folder / "hit");
    }
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

struct Siblings : SharedFolder {
    struct App {
        pid_t process;
        std::filesystem::path notes;
        int Wait() const {
            int status = -1;
            waitpid(process, &status, 0);
            return status;
        }
    };
    App Start() {
        App app{0, folder / ("notes" + std::to_string(apps.size()))};
        setenv("SIBLING_FOLDER", folder.c_str(), 1), setenv("SIBLING_NOTES", app.notes.c_str(), 1);
        std::string arguments[] = {"tests", "--gtest_also_run_disabled_tests", "--gtest_filter=Sibling.*",
                                   "--gtest_brief=1"};
        char* list[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), arguments[3].data(), nullptr};
        EXPECT_EQ(posix_spawn(&app.process, "/proc/self/exe", nullptr, nullptr, list, environ), 0);
        apps.push_back(app);
        return app;
    }
    std::vector<App> apps;
};

TEST_F(Siblings, NothingIsTornOrLostWhenOneIsKilled) {
    std::mt19937 random(1);
    auto survivor = Start();
    for (int kills = 0; kills < 10 || !std::filesystem::exists(folder / "hit"); ++kills) {
        ASSERT_LT(kills, 100) << "none was hit while it was writing";
        auto victim = Start();
        while (!std::filesystem::exists(victim.notes)) std::this_thread::sleep_for(1ms);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 100000));
        kill(victim.process, SIGKILL);
        victim.Wait();
    }
    std::ofstream(folder / "enough");
    EXPECT_EQ(survivor.Wait(), 0);

    AssetFile file(assets, lock);
    LogCapture log;
    ASSERT_TRUE(file.TryLock()) << "the lock is free at once";
    std::set<int32_t> present;
    for (auto& entry : file.Entries()) {
        present.insert(entry.assetHashCode);
        EXPECT_EQ(file.Read(entry), DataOf(entry.assetHashCode));
    }
    size_t promised = 0;
    for (auto& app : apps) {
        std::ifstream notes(app.notes);
        for (int32_t hash; notes >> hash; ++promised) EXPECT_TRUE(present.contains(hash));
    }
    EXPECT_GT(promised, 200u);
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

}  // namespace
