/*
 * Checks what a device offers besides its screen: starting other apps, opening web pages, granting
 * permissions, logging events and telling the language. The tests write scripts and settings, call
 * the service, and compare the files, log messages or answers that come of it. A request for
 * permission needs a frame to pass before it is answered.
 */
#include "engine/device/services.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>
#include <thread>

#include "engine/device/device.h"
#include "engine/device/language.h"
#include "engine/scene/frame.h"

namespace {

namespace fs = std::filesystem;

// A file that can't be opened reads as an empty text, so a caller may poll for one that doesn't
// exist yet.
std::string Read(const fs::path& file) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

TEST(ServicesTest, StartsOnlyInstalledApps) {
    auto folder = Folders::Shared() / "apps";
    fs::create_directories(folder);
    std::ofstream(folder / "toy.harbour") << "#!/bin/sh\necho ahoy > \"$0.said\"\n";
    fs::permissions(folder / "toy.harbour", fs::perms::owner_all);
    // This copy really exists at "../outside" as seen from the apps folder, so the refusal below
    // can't come from a missing file.
    fs::copy_file(folder / "toy.harbour", Folders::Shared() / "outside");
    EXPECT_EQ(Apps::Installed(), std::vector<std::string>{"toy.harbour"});
    EXPECT_TRUE(Apps::Launch("toy.harbour"));
    auto said = folder / "toy.harbour.said";
    // Waits at most 500 times 10 ms, about five seconds. It compares the whole text because the
    // shell creates the file before echo fills it.
    for (int i = 0; i < 500 && Read(said) != "ahoy\n"; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(Read(said), "ahoy\n");
    while (!Apps::HasEnded()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    LogCapture log;
    EXPECT_FALSE(Apps::Launch("toy.airport"));
    EXPECT_FALSE(Apps::Launch("../outside"));
    EXPECT_EQ(log.Count(LogLevel::Error), 2) << log.All();
}

TEST(ServicesTest, OpensOnlyPagesOfTheWeb) {
    LogCapture log;
    EXPECT_TRUE(Store::OpenPageOf("toy.harbour"));
    EXPECT_TRUE(log.Has("opens https://") && log.Has("/toy.harbour")) << log.All();
    EXPECT_FALSE(OpenPage("file:///etc/passwd"));
    EXPECT_FALSE(OpenPage("-help"));
}

TEST(ServicesTest, ASettingDecidesOnPermissions) {
    Preferences::Set("permission.CAMERA", "blocked");
    Preferences::Set("permission.MICROPHONE", "denied");
    Preferences::Set("permission.STORAGE", "ask");
    EXPECT_FALSE(Permissions::IsGranted("STORAGE"));
    auto storage = Permissions::Ask("STORAGE");
    auto camera = Permissions::Ask("CAMERA");
    auto microphone = Permissions::Ask("MICROPHONE");
    // Even answers that a setting decides come with the next frame, so callers can't rely on a
    // value at once. "ask" ends as granted, and IsGranted then says so too.
    EXPECT_FALSE(storage->done);
    Frame::Advance();
    ASSERT_TRUE(storage->done);
    EXPECT_EQ(storage->value, Permissions::Granted);
    EXPECT_EQ(camera->value, Permissions::Blocked);
    EXPECT_EQ(microphone->value, Permissions::Denied);
    EXPECT_TRUE(Permissions::IsGranted("STORAGE") && Permissions::IsBlocked("CAMERA"));
}

TEST(ServicesTest, NothingIsCountedUntilAGrownUpAllowsIt) {
    auto file = Folders::Data() / "events.log";
    AnalyticsService::LogEvent("room_Harbour");
    EXPECT_FALSE(fs::exists(file));
    AnalyticsService::Allow(true);
    AnalyticsService::LogEvent("click", {{"place", "map"}, {"index", int64_t(-1)}, {"time", 0.5}});
    AnalyticsService::SetUserProperty("low_ram_device", "true");
    EXPECT_EQ(Read(file), R"({"event":"click","place":"map","index":-1,"time":0.5}
{"property":"low_ram_device","value":"true"}
)");
    // Withdrawing consent also deletes what was logged before.
    AnalyticsService::Allow(false);
    EXPECT_FALSE(fs::exists(file));
}

TEST(ServicesTest, KnowsLanguagesByTheirCodes) {
    EXPECT_EQ(LanguageOf("de"), SystemLanguage::German);
    // The region is ignored for Portuguese but decides between the kinds of Chinese.
    EXPECT_EQ(LanguageOf("pt-BR"), SystemLanguage::Portuguese);
    EXPECT_EQ(LanguageOf("zh-TW"), SystemLanguage::ChineseTraditional);
    EXPECT_EQ(LanguageOf("tlh"), SystemLanguage::Unknown);
    EXPECT_FALSE(Device::Language().empty());
}

}  // namespace
