#include <fcntl.h>
#include <signal.h>
#include <sys/resource.h>

#include <random>
#include <thread>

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

TEST_F(SafetyTest, ADamagedFileHarmsNothingElse) {
    Open();
    SetNumber(7);
    Pause();
    auto saved = folder / "saved", files = Shared();
    fs::copy(files, saved, fs::copy_options::recursive);
    int damaged = 0;
    for (auto& entry : fs::recursive_directory_iterator(saved)) {
        if (!entry.is_regular_file() || entry.file_size() < 10 || entry.path().extension() == ".assets") continue;
        auto sound = BytesOf(entry.path());
        std::vector<uint8_t> half(sound.begin(), sound.begin() + sound.size() / 2), noise(sound.size());
        std::mt19937 random(unsigned(sound.size()));
        for (auto& byte : noise) byte = uint8_t(random());
        for (auto& bytes : {half, {}, noise}) {
            auto name = entry.path().lexically_relative(saved);
            SCOPED_TRACE(name.string() + " of " + std::to_string(bytes.size()) + " bytes");
            LogCapture log;
            Frame::Reset();
            fs::remove_all(files);
            fs::copy(saved, files, fs::copy_options::recursive);
            Put(files / name, bytes);
            Open();
            auto numbers = Numbers();
            bool isRoom = name.extension() == ".roominfo";
            EXPECT_EQ(numbers, isRoom || name == "home/Other.data" ? std::set({0, 7}) : std::set({7}));
            EXPECT_EQ(Find("Anna")->Get<Traveller>()->mood, "7") << "she also stands in the file of the characters";
            EXPECT_EQ(log.Has("Fatal error: "), isRoom || (name == "home/Other.data" && !bytes.empty())) << log.All();
            ++damaged;
        }
    }
    EXPECT_GT(damaged, 20);
}

}  // namespace
