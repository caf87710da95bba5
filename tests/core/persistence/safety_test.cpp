#include <fcntl.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <random>
#include <thread>

#include "failing_disk.h"
#include "setting.h"
#include "sibling_app.h"

// Whatever happens to the app, its disk or its files: what is there at the next start is a whole town.

namespace {

using SafetyTest = SavedTown;
namespace fs = std::filesystem;

std::vector<uint8_t> BytesOf(const fs::path& file) {
    auto text = ReadFile(file);
    return {text.begin(), text.end()};
}
void Put(const fs::path& file, const std::vector<uint8_t>& bytes) {
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}

// The last number that was saved for certain.
fs::path Promise() { return SavedTown::Shared() / "promise.lock"; }

void OpenAndCheck() {
    SavedTown::Open();
    Frame::Advance(20);  // until this counts as a start that went well
    auto promised = BytesOf(Promise());
    int promise = 0;
    if (promised.size() == sizeof promise) std::memcpy(&promise, promised.data(), sizeof promise);
    auto numbers = SavedTown::Numbers();
    EXPECT_EQ(numbers.size(), 1u) << "a mixture of several saves";
    EXPECT_TRUE(*numbers.begin() == promise || *numbers.begin() == promise + 1) << *numbers.begin() << ", " << promise;
}

void SaveForEver() {
    int file = open(Promise().c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644);
    for (int number = *SavedTown::Numbers().begin();; ++number) {
        if (pwrite(file, &number, sizeof number, 0) != sizeof number) return;
        SavedTown::SetNumber(number + 1);
        KTSharing::Instance()->Save(nullptr);
    }
}

TEST_F(SafetyTest, AKillLeavesTheOldTownOrTheNewOne) {
    std::mt19937 random(1);
    for (int i = Kills(6); i > 0 && !HasFailure(); --i) {
        SiblingApp app(folder, "home");
        app.Do(OpenAndCheck);
        app.Begin(SaveForEver);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 50'000));
        app.Kill();
    }
    SiblingApp(folder, "home").Do(OpenAndCheck);
}

TEST_F(SafetyTest, AFullDiskKeepsTheOldTown) {
    Open();
    SetNumber(1);
    Pause(), Resume();
    signal(SIGXFSZ, SIG_IGN);
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    int last = 1, failures = 0;
    for (rlim_t space : {10, 100, 1000, 3000, 5000, 100'000}) {
        LogCapture log;
        SetNumber(last + 1);
        rlimit full{space, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        Pause();
        setrlimit(RLIMIT_FSIZE, &usual);
        bool failed = log.Count(LogLevel::Error);
        failures += failed, last += !failed;
        Resume();
        EXPECT_EQ(Numbers(), std::set{last + failed}) << "the town itself goes on";
        OpenAgain();
        EXPECT_EQ(Numbers(), std::set{last}) << "with room for " << space << " bytes\n" << log.All();
    }
    EXPECT_GE(failures, 3);
    EXPECT_GE(last, 2);
}

TEST_F(SafetyTest, ADiskThatFailsNowAndThenLosesNothing) {
    Open();
    SetNumber(1);
    Pause();
    int last = 1, saves = 0;
    for (int round = 0; round < Setting("TOWN_ROUNDS", 40) && !HasFailure(); ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        LogCapture log;
        unsigned seed = unsigned(Setting("TOWN_SEED", 1) * 1'000'000 + round), every = 2u << seed % 7;
        {
            FailingDisk disk(Shared(), seed, every);
            OpenAgain();
        }
        Frame::Advance(16 * 30);  // it tries again
        ASSERT_EQ(Numbers(), std::set{last}) << log.All();
        SetNumber(last + 1);
        {
            FailingDisk disk(Shared(), seed + 1, every);
            Pause();
        }
        OpenAgain();
        ASSERT_EQ(Numbers().size(), 1u) << "a mixture of several saves\n" << log.All();
        saves += *Numbers().begin() == last + 1;
        last = *Numbers().begin();
        Pause();
    }
    std::cout << last << " " << saves << std::endl;
}

TEST_F(SafetyTest, ATownThatEndsTheAppGoesBackToTheLastGoodOne) {
    Open();
    for (int number : {1, 2}) {
        SetNumber(number);
        Pause();
        if (number == 1) OpenAgain(), Frame::Advance(20);
    }
    for (int expected : {2, 2, 1}) {
        OpenAgain();
        EXPECT_EQ(Numbers(), std::set{expected});
    }
    Frame::Advance(20);
    for (int expected : {1, 1, 1, 1, 0}) {
        OpenAgain();
        EXPECT_EQ(Find("Ball")->Get<KTOffset>()->offset.x, expected);  // in the end as shipped
    }
}

TEST_F(SafetyTest, ADamagedFileHarmsNothingElse) {
    Open();
    SetNumber(7);
    Pause();
    auto saved = folder / "saved", files = Shared();
    fs::copy(files, saved, fs::copy_options::recursive);
    const std::pair<const char*, void (*)(const fs::path&)> damages[] = {
        {"half of it", [](auto& file) { fs::resize_file(file, fs::file_size(file) / 2); }},
        {"nothing", [](auto& file) { fs::resize_file(file, 0); }},
        {"noise",
         [](auto& file) {
             std::vector<uint8_t> noise(fs::file_size(file));
             std::generate(noise.begin(), noise.end(), std::mt19937(unsigned(noise.size())));
             Put(file, noise);
         }},
        {"a pipe", [](auto& file) { fs::remove(file), mkfifo(file.c_str(), 0644); }},
        {"a link to itself", [](auto& file) { fs::remove(file), fs::create_symlink(file, file); }},
        {"a folder", [](auto& file) { fs::remove(file), fs::create_directories(file / "more"); }},
    };
    int damaged = 0;
    for (auto& entry : fs::recursive_directory_iterator(saved)) {
        if (!entry.is_regular_file()) continue;
        auto name = entry.path().lexically_relative(saved);
        for (auto& [what, damage] : damages) {
            SCOPED_TRACE(name.string() + " is " + what);
            LogCapture log;
            Frame::Reset();
            fs::remove_all(files);
            fs::copy(saved, files, fs::copy_options::recursive);
            damage(files / name);
            Open();
            bool isRoom = name.extension() == ".roominfo", isOfOthers = name == "home/Other.data";
            EXPECT_EQ(Numbers(), isRoom || isOfOthers ? std::set({0, 7}) : std::set({7}));
            EXPECT_EQ(Find("Anna")->Get<Traveller>()->mood, "7") << "she also stands in the file of the characters";
            EXPECT_EQ(Find("Ball")->Below<SpriteRenderer>()->GetSprite(), Assets::Load<Sprite>("toys/ball"));
            if (isRoom) EXPECT_TRUE(log.Has("Fatal error: ")) << log.All();
            SetNumber(8);
            Pause();
            OpenAgain();
            EXPECT_EQ(Numbers(), std::set({8})) << "nothing can be saved any more\n" << log.All();
            ++damaged;
        }
    }
    EXPECT_GT(damaged, 40);
}

}  // namespace
