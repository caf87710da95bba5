/*
 * Works the developer tools as content would, by path and method name, and checks what happens on
 * their pages and in the town. The ToolsTest cases open a place, bring up one page with Show,
 * press its buttons through Call, and read the result from labels with Says or from the game's own
 * objects. Show has to come before any Call, because the paths begin at the Tools object that it
 * makes. One test does without the town and builds a small log console by itself.
 */
#include "behaviours/pets/pet.h"
#include "behaviours/town/heart.h"
#include "core/game/save_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/text.h"
#include "shell/extension_packs.h"
#include "ui/gifts.h"
#include "visit.h"

namespace {

struct ToolsTest : Visit {
    // Calls a method by its name, as the buttons of content do.
    static void Call(const std::string& path, const char* method, Argument argument = {}) {
        // The first script that has the method gets the call and the search ends there, so a
        // second script with the same method is not called. FAIL only leaves this helper: the test
        // is marked as failed but runs on.
        for (auto* script : At(path)->Components()) {
            if (auto* found = script->GetType().FindMethod(method)) {
                found->call(script, argument);
                return;
            }
        }
        FAIL() << path << " has no " << method;
    }

    static std::string Says(const std::string& path) { return At<Text>("Tools/Bar/" + path)->GetText(); }
    void Show(int page) {
        // The new name matters, since the tests look for everything under Tools.
        Instantiate(Content::Template("tools/Bar"))->name = "Tools";
        Wait(0.2f);
        Call("Tools", "Open", page);
        Wait(0.2f);
    }
};

TEST_F(ToolsTest, DressCopiesThatAreNeverSaved) {
    Open("Wardrobe", {"Bedroom"});
    // Things that are switched off count too, so a copy that is merely hidden would still be
    // noticed at the end.
    auto count = [] { return GameObject::FindAll<KTDraggableObject>(Inactive::Include).size(); };
    auto before = count();
    Show(1);
    for (int kind : {0, 4, 6}) {
        for (auto* next : {"NextBody", "NextPiece", "PreviousPiece"}) {
            Call("Tools/Bar/Clothes", "Choose", kind);
            Call("Tools/Bar/Clothes", next);
            Wait(0.2f);
            EXPECT_GT(count(), before);
        }
    }
    OpenAgain();
    EXPECT_EQ(count(), before);
}

TEST_F(ToolsTest, ChangeRewards) {
    Open("Home");
    Show(3);
    TakePicture("Tools for rewards", kPhone);
    Call("Tools/Bar/Rewards", "AddHearts", 7);
    Call("Tools/Bar/Rewards", "AddHearts", -1);
    EXPECT_EQ(KTSaveManager::Instance()->commonData.Hearts(), 6);
    // 6 - 1000 would be -994, but the count stops at 0.
    Call("Tools/Bar/Rewards", "AddHearts", -1000);
    EXPECT_EQ(Says("Rewards/Top/Hearts"), "0 hearts");
    // Goes past the page, with no button and no wait, and the label must still agree.
    KTSaveManager::Instance()->commonData.SetHearts(3);
    EXPECT_EQ(Says("Rewards/Top/Hearts"), "3 hearts") << "found while the page is open";
    Call("Tools/Bar/Rewards", "NewWeek");
    EXPECT_EQ(Says("Rewards/Bottom/Day"), "day 1");

    auto heart = GameObject::FindAll<KTEHeart>().at(0);
    for (bool on : {true, false}) {
        Call("Tools/Bar/Rewards", "ShowHearts", on);
        EXPECT_EQ(heart->Get<SpriteRenderer>()->Enabled(), on);
    }
    auto gifts = [] { return KTGiftsManager::Instance()->GetRandomGifts(100, 1); };
    auto all = gifts().size();
    auto won = gifts().at(0);
    won->AllocateGift(0, won->transform->Parent());
    Wait(1);
    EXPECT_EQ(gifts().size(), all - 1);
    Call("Tools/Bar/Rewards", "ResetGifts");
    EXPECT_EQ(gifts().size(), all);
}

TEST_F(ToolsTest, WhoTriesClothesIsChosen) {
    Open("Wardrobe", {"Bedroom"});
    Show(1);
    TakePicture("Tools for clothes", kPhone);
    auto who = [] { return At<Dropdown>("Tools/Bar/Clothes/Bottom/Body")->Options().size(); };
    auto all = who();
    // The counts for the three sexes must add up to the full list. The ages then take theirs away
    // again: groups of, say, 3, 2, 4 and 1 bring 10 back to 0. Taking away too many would wrap
    // round to a huge number, as size_t has no negative values, and so fail as well.
    size_t some = 0;
    for (int sex : {1, 2, 3}) {
        At<Dropdown>("Tools/Bar/Clothes/Top/Sexes")->SetValue(sex);
        Call("Tools/Bar/Clothes", "Filter");
        EXPECT_LT(who(), all);
        ASSERT_GT(who(), 0u) << sex;
        Wait(0.2f);
        auto worn = GameObject::Find("___ AUTOTEST ITEM ___");
        ASSERT_TRUE(worn) << sex;
        EXPECT_NE(worn->Path().find("___ AUTOTEST PERSON ___"), std::string::npos) << worn->Path();
        some += who();
    }
    EXPECT_EQ(some, all);
    // Back to 0, which leaves nobody out; otherwise the ages would be counted only within the last
    // sex.
    At<Dropdown>("Tools/Bar/Clothes/Top/Sexes")->SetValue(0);
    for (int age : {1, 2, 3, 4}) {
        At<Dropdown>("Tools/Bar/Clothes/Top/Ages")->SetValue(age);
        Call("Tools/Bar/Clothes", "Filter");
        some -= who();
    }
    EXPECT_EQ(some, 0u);
    Call("Tools/Bar/Clothes", "SetSlideShow", 2);
    Wait(10);
}

TEST_F(ToolsTest, APetComesWhenItIsCalled) {
    Open("Home", {"Pets"});
    Show(2);
    auto pets = At<Dropdown>("Tools/Bar/Pets/Top/Name")->Options();
    // The calls of back() and the index size() - 1 below need at least one pet.
    ASSERT_FALSE(pets.empty());
    EXPECT_TRUE(pets.back().image);
    Call("Tools/Bar/Pets", "Call", int(pets.size()) - 1);
    Wait(1);
    At<Dropdown>("Tools/Bar/Pets/Top/Name")->Show();
    TakePicture("Tools for pets", kPhone);
    At<Dropdown>("Tools/Bar/Pets/Top/Name")->Hide();
    auto all = GameObject::FindAll<KTEPetController>();
    // The list shows the same name that the pet gives for itself, so the name is enough to find
    // the one that was called.
    auto called = std::ranges::find_if(all, [&](auto* pet) { return pet->GetName() == pets.back().text; });
    ASSERT_NE(called, all.end());
    EXPECT_NEAR((*called)->WorldPosition().x, KTCameraManager::Instance()->CameraTransform()->Position().x, 0.5f);
}

TEST_F(ToolsTest, AnythingCanBecomeAPresent) {
    // Two of the names start with Party and one does not, so it shows that the prefix chooses.
    Open(R"({"use": "Ball", "name": "Party ball", "at": [0, 2]}, {"use": "Ball", "at": [3, 2]},
            {"use": "Furniture", "name": "Party lamp", "at": [-4, 2], "picture": "street/street_lamp"})");
    Show(3);
    auto *ball = At("Party ball"), *lamp = At("Party lamp");
    At<InputField>("Tools/Bar/Rewards/Bottom/Prefix")->SetText("Party");
    Call("Tools/Bar/Rewards", "ResetGifts");
    EXPECT_TRUE(ball->Get<KTGiftItem>());
    EXPECT_FALSE(ball->ActiveSelf() || lamp->ActiveSelf()) << "until they are won";
    EXPECT_TRUE(IsThere("Ball"));
}

TEST_F(ToolsTest, ThingsArePhotographedAndTellOfSockets) {
    Open(R"({"use": "Ball", "at": [0, 2]})");
    Show(5);
    TakePicture("Tools for things", kPhone);
    Take("Ball");
    EXPECT_EQ(Says("Things/Top/Name"), "Ball");
    Drop();
    // The key comes after the drop, so the tools must still know which thing was taken last, and
    // the file bears its name.
    Input::PressKey("Space");
    Wait(0.1f);
    EXPECT_TRUE(std::filesystem::exists(Folders::Data() / "Ball.png"));
}

// The console may log an error itself, just as it appears.
TEST(TesterLog, IsShownByAnyConsole) {
    LogCapture log;
    auto* tool = Content::Build(R"({"name": "Log", "Logger": {"console": "Console"}, "children": [
        {"name": "Console", "active": false, "AnimationController": {}}]})");
    Frame::Advance();
    LogError("a door is missing");
    Frame::Advance(3);
    EXPECT_TRUE(tool->transform->Child(0)->gameObject->ActiveSelf());
    EXPECT_EQ(log.Count(LogLevel::Error), 2) << log.All();
    DestroyNow(tool);
}

TEST_F(ToolsTest, LoadingIsTimed) {
    Open("Home");
    Show(6);
    TakePicture("Tools for saves", kPhone);
    EXPECT_FALSE(IsThere("Tools/Bar/Saves/Top/Delete save file"));
    const int32_t nothing[] = {0, 0};
    // The size is passed along because text without one would end at the first zero byte. The
    // button has to appear while the page stays open.
    ReplaceFile(Folders::Data() / "prefab.bin", {reinterpret_cast<const char*>(nothing), sizeof(nothing)});
    Wait(0.1f);
    EXPECT_TRUE(IsThere("Tools/Bar/Saves/Top/Delete save file"));
    for (auto* step : {"Serialize", "Deserialize"}) {
        std::string said;
        LogListener log([&](LogLevel, const std::string& text) { said += text; }, false);
        Call("Tools/Bar/Saves", step);
        EXPECT_NE(said.find(step + std::string("   Elapsed miliseconds: ")), said.npos) << said;
    }
    Call("Tools/Bar/Saves", "DeleteSaveFile");
    EXPECT_FALSE(std::filesystem::exists(Folders::Data() / "prefab.bin"));
}

TEST_F(ToolsTest, APackIsTriedAndLeft) {
    Open("Home");
    Show(4);
    TakePicture("Tools for packs", kPhone);
    At<Dropdown>("Tools/Bar/Packs/Top/Name")->SetValue(1);
    Call("Tools/Bar/Packs", "Refresh");
    EXPECT_EQ(Says("Packs/Top/State"), "not here");
    Call("Tools/Bar/Packs", "ChangeDownloadPath", int(AssetContentManager::PathType::InternalBundles));
    EXPECT_EQ(Says("Packs/Top/State"), "installed");
    Call("Tools/Bar/Packs", "Delete");
    EXPECT_EQ(Says("Packs/Top/State"), "installed") << "it belongs to the town";
    // Pressed once, before the loop. The second pass resets the frames and loads Town with no
    // button pressed, so it reaches Picnic only if the choice was remembered.
    Call("Tools/Bar/Packs", "Load");
    for (bool isNextDay : {false, true}) {
        if (isNextDay) {
            Frame::Reset();
            Scene::Load("Town");
        }
        WaitUntil([] { return Scene::Active()->name == "Loading"; }, 10);
        Frame::Advance();
        EXPECT_EQ(At<SpriteRenderer>("Loading")->GetSprite()->GetName(), "rooms/loading_picnic");
        if (!isNextDay) TakePicture("A pack on its way", kPhone);
        AwaitTown();
        Wait(1);
        EXPECT_EQ(Scene::Active()->name, "Picnic") << "next day: " << isNextDay;
    }
    TakePicture("A pack", kPhone);
    Show(4);
    Call("Tools/Bar/Packs", "Load");
    Wait(0.2f);
    EXPECT_EQ(Scene::Active()->name, "Loading") << "the town again";
}

}  // namespace
