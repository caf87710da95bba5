#include "engine/device/device.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

// As after a restart of the app: nothing is remembered but the files.
void Restart() { Folders::SetBase(Folders::Data().parent_path()); }

TEST(PreferencesTest, OutliveTheApp) {
    Preferences::Set("name", "Zoë \"Z\"");
    Preferences::Set("hearts", 12);
    Preferences::Set("volume", 0.1f);
    Preferences::Set("gone", 1);
    Preferences::Delete("gone");
    Restart();
    EXPECT_EQ(Preferences::GetString("name"), "Zoë \"Z\"");
    EXPECT_EQ(Preferences::GetInt("hearts"), 12);
    EXPECT_EQ(Preferences::GetFloat("volume"), 0.1f);
    EXPECT_EQ(Preferences::GetInt("name", 7), 7) << "a value of another kind counts as none";
    EXPECT_FALSE(Preferences::Has("gone"));
    Preferences::DeleteAll();
    Restart();
    EXPECT_FALSE(Preferences::Has("name"));
}

TEST(PreferencesTest, ADamagedFileIsSetAside) {
    auto file = Folders::Data() / "preferences.json";
    for (auto* damage : {R"({"hearts": 1)", "", "[1, 2]", "\xff\x00\x01"}) {
        std::ofstream(file) << damage;
        Restart();
        LogCapture log;
        EXPECT_EQ(Preferences::GetInt("hearts", 3), 3);
        EXPECT_TRUE(log.Has("preferences.json.damaged")) << log.All();
        EXPECT_TRUE(std::filesystem::exists(file.string() + ".damaged"));
        Preferences::Set("hearts", 5);
        Restart();
        EXPECT_EQ(Preferences::GetInt("hearts"), 5);
    }
}

TEST(PreferencesTest, AFileThatCantBeReplacedStays) {
    auto file = Folders::Data() / "note.txt";
    ASSERT_TRUE(ReplaceFile(file, "old"));
    std::filesystem::create_directory(file.string() + "." + std::to_string(getpid()) + ".new");  // in the way
    LogCapture log;
    EXPECT_FALSE(ReplaceFile(file, "new"));
    EXPECT_TRUE(log.Has("can't write")) << log.All();
    std::string content;
    std::ifstream(file) >> content;
    EXPECT_EQ(content, "old");
}

TEST(DeviceTest, ReportsOnlyChangesOfPause) {
    struct Listener : Object {
        std::string heard;
        void Hear(bool paused) { heard += paused ? "pause " : "back "; }
    } listener;
    Device::onPause.Add(&listener, &Listener::Hear);
    for (bool paused : {false, true, true, false, true}) Device::ReportPause(paused);
    EXPECT_EQ(listener.heard, "pause back pause ");
}

TEST(DeviceTest, KnowsItsSizes) {
    EXPECT_GT(Device::MemorySizeMB(), 100);
    EXPECT_GT(Device::FreeSpaceMB(Folders::Data() / "not" / "yet" / "there"), 0);
    Device::PretendMemorySizeMB(900), Device::PretendFreeSpaceMB(0);
    EXPECT_EQ(Device::MemorySizeMB(), 900);
    EXPECT_EQ(Device::FreeSpaceMB(Folders::Data()), 0);
}

}  // namespace
