#include "engine/device/device.h"

#include <gtest/gtest.h>

#include <fstream>
#include <optional>

#include "engine/files/files.h"
#include "failing_disk.h"

namespace {

// Like a restart of the app: it remembers only its files.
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
    auto copy = Folders::Data() / "preferences.copy.json";
    for (bool isOther : {true, false})  // whether the copy is sound
    {
        for (auto* damage : {R"({"hearts": 1)", "", "[1, 2]", "\xff\x00\x01"}) {
            Preferences::Set("hearts", 5);
            std::ofstream(file) << damage;
            if (!isOther) std::ofstream(copy) << damage;
            Restart();
            LogCapture log;
            EXPECT_EQ(Preferences::GetInt("hearts", 3), isOther ? 5 : 3);
            EXPECT_TRUE(log.Has("preferences.json.damaged")) << log.All();
            EXPECT_TRUE(std::filesystem::exists(file.string() + ".damaged"));
            Preferences::Set("hearts", 6);
            Restart();
            EXPECT_EQ(Preferences::GetInt("hearts"), 6);
        }
    }
}

TEST(PreferencesTest, WhatTheDiskRefusesForAWhileIsThereAfterwards) {
    Preferences::Set("hearts", 5);
    for (bool isOneCall : {true, false}) {
        Restart();
        LogCapture log;
        std::optional<FailingDisk> disk;
        isOneCall ? disk.emplace(Folders::Data(), 1) : disk.emplace(Folders::Data(), 1, 1);
        EXPECT_EQ(Preferences::GetInt("hearts"), isOneCall ? 5 : 0);
        disk.reset();
        Preferences::Set("taps", 1);  // could replace the whole file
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
    Device::PretendMemorySizeMB(900);
    Device::PretendFreeSpaceMB(0);
    EXPECT_EQ(Device::MemorySizeMB(), 900);
    EXPECT_EQ(Device::FreeSpaceMB(Folders::Data()), 0);
}

}  // namespace
