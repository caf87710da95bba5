#include "sibling_app.h"

// A room is lost or damaged, or crashes the app. The things that were carried there are still in the town, and only
// once, also when the app is killed again and again before it saves.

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
void OpenAgainForLong() {
    SavedTown::OpenAgain();
    Frame::Advance(20);
}

TEST_F(MendedTownTest, WhatWasCarriedIntoARoomOutlivesIt) {
    for (auto& harm : kHarms) {
        for (int goodStarts : {0, 1, 2}) {  // after the ball was carried there
            SCOPED_TRACE(std::string(harm.name) + " after " + std::to_string(goodStarts) + " good starts");
            OpenAgain();
            Pause();
            OpenAgainForLong();
            Find("Ball")->transform->SetParent(Floor("Cellar"));
            Find("Anna")->transform->SetParent(Floor("Cellar"));
            Find("Duck")->transform->SetParent(Find("Anna")->transform);  // the duck was in this room before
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
}

TEST_F(MendedTownTest, WhatWasCarriedOnTheFirstDayOutlivesACrash) {  // there is no copy of any room yet
    Open();
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    Pause();
    LogCapture log;
    kHarms[2].happens();
    for (int kills = 0; kills < 3; ++kills) {
        OpenAgainForLong();
        Find("Ball");
    }
}

// The copies of the rooms are older than the update.
TEST_F(MendedTownTest, WhatAnUpdateBroughtOutlivesARoom) {
    auto furnish = [](const char* things) {
        Write("templates/SavedCellar.json", R"({"name": "Furniture", "children": [)" + std::string(things) + "]}");
    };
    auto isUpdated = [] { return Count("Lamp") == 1 && Find("Stove")->transform->LocalPosition().y == 2; };
    for (auto& harm : kHarms) {
        SCOPED_TRACE(harm.name);
        furnish(R"({"name": "Stove", "KTIdentifier": {}, "at": [9, 1]})");
        OpenAgain();
        Pause();
        for (int start = 0; start < 2; ++start) {
            OpenAgainForLong();
            Pause();
        }
        LogCapture log;
        furnish(R"({"name": "Stove", "KTIdentifier": {}, "at": [9, 2]}, {"name": "Lamp", "KTIdentifier": {}})");
        OpenAgainForLong();
        Pause();
        harm.happens();
        for (int start = 0; start < 2; ++start) {
            OpenAgainForLong();
            EXPECT_TRUE(isUpdated()) << "at start " << start;
            Pause();
        }
        furnish(R"({"name": "Stove", "KTIdentifier": {}, "at": [9, 2]}, {"name": "Bench", "KTIdentifier": {}})");
        for (int crashes = 0; crashes < 3; ++crashes) {
            if (crashes) kHarms[2].happens();
            OpenAgainForLong();
            EXPECT_EQ(Count("Bench"), crashes < 2) << "it may be at fault when that doesn't end";
            Pause();
        }
        fs::resize_file(Shared() / "home/Content.data", 100);
        furnish(R"({"name": "Stove", "KTIdentifier": {}, "at": [9, 2]}, {"name": "Rug", "KTIdentifier": {}})");
        OpenAgainForLong();
        EXPECT_EQ(Count("Rug"), 1);
        KTSharing::Instance()->DeleteAllSavesOfGames();
    }
}

// The child has made her glad. The rooms' copies are older than she is.
TEST_F(MendedTownTest, WhoCameWithAnUpdateOutlivesARoom) {
    auto furnish = [](const char* things) {
        Write("templates/SavedCellar.json", R"({"name": "Furniture", "children": [)" + std::string(things) + "]}");
    };
    for (bool isInMenu : {false, true}) {
        for (auto& harm : kHarms) {
            SCOPED_TRACE(harm.name + std::string(isInMenu ? ", in the menu" : ""));
            furnish("");
            OpenAgain();
            Pause();
            OpenAgainForLong();
            Pause();
            LogCapture log;
            furnish(R"({"use": "SavedThing", "name": "Ida", "KTShareItem": {}, "Traveller": {"mood": "Calm"}})");
            OpenAgainForLong();
            Find("Ida")->Get<Traveller>()->mood = "Glad";
            Find("Ball")->transform->SetParent(Find("Ida")->transform);
            if (isInMenu) Find("Ida")->transform->SetParent(KTGameManager::Instance()->transform);
            Pause();
            harm.happens();
            for (int start = 0; start < 2; ++start) {
                OpenAgainForLong();
                EXPECT_EQ(Find("Ida")->Get<Traveller>()->mood, "Glad") << "at start " << start;
                Find("Ball");
                Pause();
            }
            KTSharing::Instance()->DeleteAllSavesOfGames();
        }
    }
}

// Anna visits this app. A room of her own app was damaged, too.
TEST_F(MendedTownTest, GuestsStay) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Open();
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        SavedTown::Pause();
        OpenAgainForLong();
        fs::remove(SavedTown::Shared() / "away/Cellar.roominfo");
        LogCapture log;
        OpenAgainForLong();
        SavedTown::Find("Anna");
    });
}

}  // namespace
