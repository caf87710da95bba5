#include "core/persistence/auto_save.h"

#include <thread>

#include "engine/device/background_copy.h"
#include "saved_town.h"

// While somebody plays, a copy of the app saves the town in the background.

namespace {

using AutoSaveTest = SavedTown;

void WaitForCopy() {
    for (int i = 0; i < 3000 && BackgroundCopy::IsAtWork(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

TEST_F(AutoSaveTest, ACopyIsSavedWhileTheTownGoesOn) {
    Open();
    SetNumber(7);
    ASSERT_TRUE(AutoSave::SaveNow());
    SetNumber(8);  // too late for the copy of the town
    WaitForCopy();
    EXPECT_FALSE(KTGameManager::Instance()->IsPaused);
    EXPECT_EQ(Numbers(), std::set({8}));
    Frame::Reset();  // like with an empty battery
    Open();
    EXPECT_EQ(Numbers(), std::set({7}));
}

TEST_F(AutoSaveTest, TheNextStartWaitsForACopyThatOutlivesTheApp) {
    Open();
    SetNumber(7);
    KTSharing::Instance()->onAfterSave.Add(Find("Ball"), [](TempFileHolder&) {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));  // all is written, and nothing is in its place
    });
    ASSERT_TRUE(AutoSave::SaveNow());
    while (BackgroundCopy::IsAtWork() && !std::filesystem::exists(Shared() / "Save.draft")) {}  // until it writes
    LogCapture log;
    OpenAgain();
    EXPECT_EQ(Numbers(), std::set({7}));
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

// The copy of the app that saves in the background still has the old hearts, the old last room and the child's old
// choices.
TEST_F(AutoSaveTest, ACopyLeavesTheProgressAlone) {
    Open();
    auto& progress = *KTSaveManager::Instance();
    KTGameManager::Instance()->unfocused.Add(&progress, [](Object*) { Preferences::Set("Choice", "old"); });
    progress.commonData._hearts = 7;
    progress.roomInformations.lastRoom = "Cellar";
    auto before = ReadFile(KTSaveManager::GeneralPath()) + ReadFile(KTSaveManager::LocalPath());
    ASSERT_TRUE(AutoSave::SaveNow());
    WaitForCopy();
    EXPECT_TRUE(BackgroundCopy::HasSucceeded());
    EXPECT_EQ(ReadFile(KTSaveManager::GeneralPath()) + ReadFile(KTSaveManager::LocalPath()), before);
    Frame::Reset();
    EXPECT_FALSE(Preferences::Has("Choice"));
}

TEST_F(AutoSaveTest, PlayGoesOnInTheRoomWhereTheBatteryWasEmpty) {
    Open();
    KTCameraManager::Instance()->GoToRoom("Cellar");
    ASSERT_TRUE(AutoSave::SaveNow());
    WaitForCopy();
    Frame::Reset();
    Open();
    EXPECT_EQ(KTSaveManager::Instance()->roomInformations.lastRoom, "Cellar");
}

TEST_F(AutoSaveTest, WhoBeginsAnewWhileACopyIsSavedDoes) {
    Open();
    SetNumber(7);
    ASSERT_TRUE(AutoSave::SaveNow());
    KTSharing::Instance()->DeleteAllSavesOfGames();
    WaitForCopy();
    Frame::Reset();
    Open();
    EXPECT_EQ(Numbers(), std::set({0}));
}

}  // namespace
