/*
 * Checks how apps that keep their saves in one shared folder treat each other's files and things.
 * The tests call the fixture SavedTown to open, pause and reopen a town, then look at the files on
 * disk and at the running objects. Where two apps take part, SiblingApp runs their steps in turn
 * on the same folder, so what one app deletes is what the other finds when it resumes. Progress is
 * split the same way: one file is common to the apps, another belongs to this app.
 */
#include "core/persistence/sharing.h"
#include "engine/scene/record_json.h"
#include "sibling_app.h"

namespace {

namespace fs = std::filesystem;
using AppsTest = SavedTown;

// Replaces what the file held. The text is no valid save, so this suits checks that need no more
// than a file to be there.
void Touch(const fs::path& file) {
    fs::create_directories(file.parent_path());
    std::ofstream(file) << "content";
}

TEST_F(AppsTest, AResetReachesEveryAppAndSparesWhatIsNoSave) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        SavedTown::Open();
        SavedTown::SetNumber(1);
        Preferences::Set("False", 1);  // the alarm of the police is on
        Preferences::Set("MadePeople", "[]");
        SavedTown::Pause();
    });
    away.Run([] {
        SavedTown::Open();
        SavedTown::Pause();
        // Two of these must outlive the reset. The third, a thing waiting in a Restore folder,
        // must go.
        for (auto* name : {"lvk_promotion/picture.png", "home/scores.zrw", "home/Restore/home_3.prefab"})
            Touch(SavedTown::Shared() / name);
        KTSharing::Instance()->DeleteAllSavesOfGames();
        std::set<std::string> left;
        // Relative paths let the whole set be compared, so a file too many fails the test just
        // like a missing one.
        for (auto& file : FilesBelow(SavedTown::Shared())) left.insert(file.lexically_relative(SavedTown::Shared()));
        EXPECT_EQ(left, (std::set<std::string>{"Save.json", "assetsData.assets", "assetsData.lock", "away/Save.json",
                                               "home/Save.json", "home/scores.zrw", "lvk_promotion/picture.png"}));
    });
    home.Run([] {
        // The reference becomes empty when its object is destroyed. That is how the test tells a
        // new scene from the old one.
        Ref<KTGameManager> before = KTGameManager::Instance();
        SavedTown::Resume();
        Frame::Advance(95);
        EXPECT_FALSE(before) << "the scene starts anew";
        EXPECT_EQ(SavedTown::Numbers(), std::set{0});
        EXPECT_FALSE(Preferences::Has("False"));
        EXPECT_TRUE(Preferences::Has("MadePeople")) << "a child has made them here";
    });
}

TEST_F(AppsTest, NothingIsDeletedWhereTheAppsHaveNoFolder) {
    LogCapture log;
    KTSharing::Instance()->DeleteAllSavesOfGames();
    EXPECT_TRUE(log.Has("No saves are deleted: ")) << log.All();
}

TEST_F(AppsTest, OnlyANewerBuildStartsAnew) {
    auto build = [&](int64_t date) {
        // The stream is a temporary that closes at the end of this statement, so the file is
        // complete before the app opens again.
        std::ofstream(folder / "home/data/RuntimeGameInformations.json")
            << R"({"type": "RuntimeGameInformations", "buildDate": )" << date << "}";
        OpenAgain();
    };
    Touch(Folders::Shared() / "group.lumvik/2/away/Kitchen.roominfo");
    build(1000);
    EXPECT_TRUE(fs::exists(Shared() / "away/Kitchen.roominfo")) << "a new app spares what its siblings have saved";
    SetNumber(1);
    Pause();
    build(1000);
    EXPECT_EQ(Numbers(), std::set{1});
    // 2000 is newer than 1000, so this start deletes the number and the sibling's room. The date
    // 1000 was opened twice, yet the list below holds it once.
    build(2000);
    EXPECT_EQ(Numbers(), std::set{0});
    EXPECT_FALSE(fs::exists(Shared() / "away/Kitchen.roominfo"));
    EXPECT_EQ(KTSaveManager::Instance()->versioning.recievedGameUpdates, (std::vector<int64_t>{1000, 2000}));
}

Ref<KTShareItem> Guest(const std::string& origin, int id, float memory) {
    return SavedTown::AddShared(SavedTown::Floor("Kitchen"), origin, id, memory);
}

TEST_F(AppsTest, GuestsGoHomeWhenThereIsOne) {
    Device::PretendMemorySizeMB(2000);  // guests may use a twentieth of it
    Open();
    Touch(Shared() / "away/Save.json");
    Guest("nowhere", 20, 900)->gameObject->name = "Homeless";
    // The limit is 2000 / 20 = 100. These three need 50 + 60 + 30 = 140, and without the first 90,
    // so one departure is enough. The homeless thing with its 900 has nowhere to go and must not
    // drive the others out.
    Ref<KTShareItem> guests[] = {Guest("away", 21, 50), Guest("away", 22, 60), Guest("away", 23, 30)};
    Pause();
    Frame::Advance();
    EXPECT_FALSE(guests[0]) << "the oldest makes room";
    EXPECT_TRUE(guests[1] && guests[2]);
    EXPECT_TRUE(fs::exists(Shared() / "away/Restore/away_21.prefab"));

    // None of these names a sibling app, though some would lead out of the shared folder if used
    // as a path. The thing must then stay in the town, with a message for each name.
    for (auto* origin : {"../../../outside", "/tmp", "..", "", "SharedObjects", "nowhere"}) {
        LogCapture log;
        auto lost = Guest(origin, 30, 0);
        lost->DestroyMe();
        Frame::Advance();
        EXPECT_TRUE(lost) << origin;
        EXPECT_TRUE(log.Has("there is no app")) << log.All();
    }
    // is_empty throws if the folder is missing, so this also demands that it exists.
    EXPECT_TRUE(fs::is_empty(Shared() / "home/Restore"));
    fs::remove_all(Shared() / "away/Restore");
    // A plain file now has the name of the folder, so nothing can be written below it. The folder
    // had to be removed first, as a file can't be opened in its place.
    Touch(Shared() / "away/Restore");
    auto stuck = Guest("away", 31, 0);
    stuck->DestroyMe();
    Frame::Advance();
    EXPECT_TRUE(stuck) << "nothing can be put where it should go";
    OpenAgain();
    EXPECT_EQ(Find("Homeless")->Get<KTDraggableObject>()->Sprites()->Scale(), Vector2(1, 1)) << "it isn't saved hidden";
}

TEST_F(AppsTest, TheProgressIsSharedWhereItShouldBe) {
    Open();
    auto* progress = KTSaveManager::Instance().get();
    int heard = 0;
    // The sum would be 10 if the change were reported twice.
    progress->commonData.OnHeartsChaged.Add(progress, [&](int hearts) { heard += hearts; });
    progress->commonData.SetHearts(5);
    EXPECT_EQ(heard, 5);
    progress->commonData.OnHeartsChaged.Clear();
    EXPECT_TRUE(progress->dailyGifts.IsNewDay());
    progress->dailyGifts.CollectDay();
    EXPECT_FALSE(progress->dailyGifts.IsNewDay());
    // Ten million steps make a second, so a step is 100 nanoseconds.
    constexpr int64_t kHour = 3600 * 10'000'000ll;
    progress->dailyGifts.lastYearDay += 8 * kHour;
    EXPECT_FALSE(progress->dailyGifts.IsNewDay()) << "a journey west makes no present";
    // Together with the 8 hours added above, this leaves the last gift 24 hours before its real
    // time.
    progress->dailyGifts.lastYearDay -= (8 + 24) * kHour;
    EXPECT_TRUE(progress->dailyGifts.IsNewDay()) << "a day later";
    progress->dailyGifts.lastYearDay += 86'400 * 10'000'000ll * 3650;
    EXPECT_TRUE(progress->dailyGifts.IsNewDay()) << "the clock was years ahead, and is right again";
    // A fixed value, so that the text of the saved file can be compared exactly.
    progress->dailyGifts.lastYearDay = 1;
    progress->Save();
    EXPECT_EQ(
        ReadFile(KTSaveManager::GeneralPath()),
        "commonData\n{\"_hearts\":5,\"lastReset\":0,\"mapVersion\":0,\"showInFront\":\"\",\"showCarInFront\":\"\","
        "\"car\":\"\"}\n");
    EXPECT_EQ(ReadFile(KTSaveManager::LocalPath()),
              "dailyGifts\n{\"currentWeekDay\":1,\"lastYearDay\":1}\n"
              "versioning\n{\"recievedGameUpdates\":[],\"lastAppId\":\"\",\"gameName\":\"home\",\"lastReset\":0}\n"
              "roomInformations\n{\"lastRoom\":\"\",\"lastRoomPosition\":0.0}\n");

    auto hearts = [] {
        // Skips the heading: ten letters of "commonData" and the line break make 11.
        return ParseJson<KTSaveManager::CommonData>(ReadFile(KTSaveManager::GeneralPath()).substr(11))._hearts;
    };
    std::ofstream(KTSaveManager::GeneralPath()) << "commonData\n{\"_hearts\":9}\n";
    progress->Save();
    EXPECT_EQ(hearts(), 9) << "a sibling's, and this app has changed nothing since";
    progress->commonData.SetHearts(6);
    progress->Save();
    EXPECT_EQ(hearts(), 6);
    // The literal is split because a hex escape takes in as many hex digits as follow, and the "c"
    // of "commonData" is one.
    std::ofstream(KTSaveManager::GeneralPath()) << "\xEF\xBB\xBF"
                                                   "commonData\r\n{\"_hearts\":7}\r\n";
    progress->Load();
    EXPECT_EQ(progress->commonData.Hearts(), 7) << "written on another system";
}

}  // namespace
