#include "sibling_app.h"

// A room is lost, damaged or ends the app: what was carried there is in the town nevertheless, once, also when the app
// is killed again and again before it saves.

namespace {

using MendedTownTest = SavedTown;
namespace fs = std::filesystem;

fs::path FileOf(const char* room) { return SavedTown::Shared() / "home" / (room + std::string(".roominfo")); }

constexpr struct {
    const char* name;
    void (*happens)();
} kHarms[] = {
    {"lost", [] { fs::remove(FileOf("Cellar")); }},
    {"damaged", [] { fs::resize_file(FileOf("Cellar"), fs::file_size(FileOf("Cellar")) / 2); }},
    {"at fault", [] { std::ofstream(SavedTown::Shared() / "home/Starts.note") << "Cellar\n"; }},
};

// Kills the app, and opens it until that counts as a good start.
void OpenAgainForLong() { SavedTown::OpenAgain(), Frame::Advance(20); }

TEST_F(MendedTownTest, WhatWasCarriedIntoARoomOutlivesIt) {
    for (auto& harm : kHarms)
        for (int goodStarts : {0, 1, 2}) {  // since the ball was carried there
            SCOPED_TRACE(std::string(harm.name) + " after " + std::to_string(goodStarts) + " good starts");
            OpenAgain();
            Pause();
            OpenAgainForLong();
            Find("Ball")->transform->SetParent(Floor("Cellar"));
            Find("Anna")->transform->SetParent(Floor("Cellar"));
            Find("Duck")->transform->SetParent(Find("Anna")->transform);  // it lay there before
            Pause();
            for (int i = 0; i < goodStarts; ++i) OpenAgainForLong();
            LogCapture log;
            harm.happens();
            for (int kills = 0; kills < 3; ++kills) {
                OpenAgainForLong();
                Find("Ball");
                Find("Duck");
            }
            Pause();
            OpenAgainForLong();
            Find("Ball");
            KTSharing::Instance()->DeleteAllSavesOfGames();
            OpenAgain();
            EXPECT_EQ(Find("Ball")->transform->Parent(), Floor("Kitchen")) << "all copies are deleted, too";
        }
}

TEST_F(MendedTownTest, WhatWasCarriedOnTheFirstDayOutlivesACrash) {  // there is no copy of any room yet
    Open();
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    Pause();
    LogCapture log;
    kHarms[2].happens();
    for (int kills = 0; kills < 3; ++kills) OpenAgainForLong(), Find("Ball");
}

TEST_F(MendedTownTest, ARoomThatGoesBackToBeforeAnUpdateGetsThatAgain) {
    Open();
    Pause();
    OpenAgainForLong();
    Pause();
    Furnish(R"({"name": "Lamp", "KTIdentifier": {}})");
    OpenAgainForLong();
    Pause();
    LogCapture log;
    std::ofstream(Shared() / "home/Starts.note") << "Kitchen\n";
    OpenAgainForLong();
    Find("Lamp");
}

// Anna is here on a visit, from an app in which something was damaged, too.
TEST_F(MendedTownTest, GuestsStay) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Do([] { SavedTown::Open(), SavedTown::Pause(); });
    away.Do([] {
        SavedTown::Open(), SavedTown::Pause();
        OpenAgainForLong();
        fs::remove(SavedTown::Shared() / "away/Cellar.roominfo");
        LogCapture log;
        OpenAgainForLong();
        SavedTown::Find("Anna");
    });
}

}  // namespace
