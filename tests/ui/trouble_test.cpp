/*
 * Plays against a refusing device or network: answers cut off, a full disk, a denied permission,
 * many taps at once. A test usually sets up the trouble first, through a local server, the
 * pretended device or the preferences. It then opens a small town with the helpers of Visit, and
 * looks at what the child would see. Where play has to go on, ExpectPlays ends the check by
 * carrying somebody across the floor. Some tests set isSecondDay to false before Open, because the
 * restart that Open otherwise adds would change the trouble they prepared.
 */
#include "core/basics/saved_files.h"
#include "core/game/game_manager.h"
#include "core/game/utilities.h"
#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/device/http.h"
#include "engine/device/services.h"
#include "engine/device/touch.h"
#include "engine/device/web_hosts.h"
#include "engine/math/random.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "local_server.h"
#include "map/map_button.h"
#include "map/map_room.h"
#include "red_car.h"
#include "shell/extension_packs.h"
#include "shell/main_canvas.h"
#include "shell/parental_gate.h"
#include "shell/permission_handler.h"
#include "ui/gift_system.h"
#include "ui/interface_button.h"
#include "visit.h"

// The child can go on playing, whatever the device or the network refuses.

namespace {

struct TroubleTest : Visit {
    // Works only while a room with both Boy and Father is the one opened first, since the short
    // paths are looked up there. Put goes through the whole chain of taking, carrying and
    // dropping, so a board left over the room or a finger that is ignored shows up here. The 0.3
    // leaves room for where the thing comes to rest.
    static void ExpectPlays() {
        EXPECT_FALSE(Device::IsQuitting());
        Put("Things/Floor/Father", Place("Things/Floor/Boy") + Vector2(1.5f, 0));
        EXPECT_NEAR(Place("Things/Floor/Father").x, Place("Things/Floor/Boy").x + 1.5f, 0.3f);
    }
};

// Each row gives the server's two answers, for the version and for the map. Four entries are there
// without any answer, and the new list has one, so the number alone tells which list is in use: 4
// for the old one, 1 for the new.
TEST_F(TroubleTest, TheMapIsThereWhateverTheHostAnswers) {
    using Server = LocalServer;
    std::string newer = Server::Page(R"({"version": 1000})");
    std::string cut = newer.substr(0, newer.size() - 3);
    std::string slow = cut + Server::kHang;
    std::string list = R"({"games": [{"game_id": 7, "game_name": "New town"}]})";
    // Kept in a variable because the loop compares its address with that of the row's text, not
    // the letters. The row has to use this same pointer.
    const char* kUnasked = "a new map that no grown-up has allowed";
    struct {
        const char* what;
        std::string version, map;
        bool isNew = false;
    } cases[] = {
        {"nobody answers", "", ""},
        {"no such page", "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n", ""},
        {"an answer that never ends", slow, ""},
        {"a torn answer", cut, Server::Page(list)},
        {"a page to log in", Server::Page("<html>Welcome to our café!</html>"), Server::Page(list)},
        {"a version whose map is missing", newer, "HTTP/1.1 500 Sorry\r\nContent-Length: 0\r\n\r\n"},
        {"a map that is none", newer, Server::Page("<html>")},
        {"an excuse", newer, Server::Page(R"({"error": "too many questions"})")},
        {"a new map", newer, Server::Page(list), true},
        {kUnasked, newer, Server::Page(list)},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        // A map stored by an earlier row would otherwise be found again, and the check of MAP_DATA
        // below would be about the wrong row.
        Preferences::DeleteAll();
        LocalServer server({{"/gps/map_data_version.json", c.version}, {"/gps/map_data.json", c.map}});
        auto* data = GameObject::Create("Map data")->Add<MapDataManager>();
        data->host = server.address + "/";
        data->hosts = {server.address.substr(7)};
        // Has to come before the first frame, in which the manager may already begin to ask.
        WebHosts::Allow(c.what != kUnasked);
        bool hasAnswered = false;
        data->OnMapDataVersionsRetrieved.Add(data, [&] { hasAnswered = true; });
        Frame::Advance(2);
        EXPECT_EQ(data->GetMapDataItems().size(), 4u) << "before anybody has answered";
        // The row with a new map may stop as soon as the single entry is there. The others go on
        // for more than 30 rounds even after an answer, so that a list replaced late is still
        // noticed. The first 60 rounds sleep 5 ms each, 300 ms together, to give the server real
        // time; after that only the frames run on, which lets a wait counted in game time end
        // quickly.
        for (int i = 0; i < 200 && !(c.isNew ? data->GetMapDataItems().size() == 1 : hasAnswered && i > 30); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(i < 60 ? 5 : 0));
            Frame::Advance();
        }
        EXPECT_EQ(data->GetMapDataItems().size(), c.isNew ? 1u : 4u);
        EXPECT_EQ(Preferences::Has("MAP_DATA"), c.isNew);
        // The listener refers to hasAnswered, which ends with this round of the loop, so its owner
        // has to go first.
        DestroyNow(data->gameObject);
    }
}

// A manifest line holds a size and a path. The scene text is 15 characters long, so the good row
// promises "15 scenes/Far beach.json", while the second promises 99 and gets the same 15. Whatever
// goes wrong, no file may stay behind.
TEST_F(TroubleTest, APackComesWholeOrNotAtAll) {
    using Message = AssetContentManager::DownloadMessage;
    std::string scene = R"({"objects": []})";
    std::string size = std::to_string(scene.size());
    struct {
        const char* what;
        std::string manifest, scene;
        Message message;
    } cases[] = {
        {"all of it", size + " scenes/Far beach.json", scene, Message::OK},
        {"less than promised", "99 scenes/Beach.json", scene, Message::MissingFile},
        {"a way out of its folder", size + " ../../../outside.json", scene, Message::MissingFile},
        {"a file that never ends", size + " scenes/Beach.json", "", Message::TimedOut},
    };
    Network::PretendReachability(Reachability::LocalNetwork);
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        // An empty scene stands for the file that never ends: the header promises 100 bytes, but
        // one brace comes and then the connection hangs. With timeOut at 1 this has to end as
        // TimedOut.
        auto page = c.scene.empty()
                        ? std::string("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n{") + LocalServer::kHang
                        : LocalServer::Page(c.scene);
        LocalServer server({{"/beach/scene.manifest", LocalServer::Page(c.manifest)},
                            {"/beach/scene", page},
                            {"/beach/data.manifest", LocalServer::Page("")},
                            {"/beach/data", LocalServer::Page("")}});
        auto* packs = GameObject::Create("Packs")->Add<AssetContentManager>();
        Scene::KeepAcrossScenes(packs->gameObject);  // stays when other scenes are loaded
        packs->link = server.address;
        packs->hosts = {server.address.substr(7)};
        WebHosts::Allow(true);
        packs->timeOut = 1;
        packs->loadScene = 0;
        std::optional<Message> told;
        packs->OnDownloaded.Add(packs, [&](Message message, std::string) { told = message; });
        packs->DownloadGame("beach");
        // Up to 4000 rounds of 5 ms, so at least 20 seconds of real time before the test gives up.
        // The download runs beside the frames and needs both.
        for (int i = 0; i < 4000 && !told; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Frame::Advance();
        }
        // Stops the test here when nothing was told, because the next line reads the value.
        ASSERT_TRUE(told);
        EXPECT_EQ(*told, c.message);
        EXPECT_EQ(packs->IsInstalled("beach"), c.message == Message::OK);
        if (packs->IsInstalled("beach")) {
            packs->gamesData = {{.id = "beach", .name = "Beach"}};
            // The first scene is called "Far beach" after the file in the manifest, not "Beach"
            // after the entry in gamesData. Going on to "Loading" afterwards leaves the pack's
            // scene, so that the pack isn't deleted while it is being played.
            for (auto& [id, scene] : {std::pair("beach", "Far beach"), {"1", "Loading"}}) {
                EXPECT_TRUE(packs->LoadGame(id));
                for (int i = 0; i < 1000 && Scene::Active()->name != scene; ++i) {
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                    Frame::Advance();
                }
                EXPECT_EQ(Scene::Active()->name, scene);
            }
            packs->DeleteGame("beach");
        }
        DestroyNow(packs->gameObject);
        // For the good row this shows that DeleteGame takes all away. For the others nothing was
        // deleted by the test, so the failed download itself has to leave nothing.
        EXPECT_EQ(FilesBelow(Folders::Data() / "AssetBundles").size(), 0u);
    }
}

// Two messages in one visit: one when a town is chosen on the map without a network, one when the
// app gets the focus back on a nearly full disk. Each has to go away with its button and leave the
// room playable.
TEST_F(TroubleTest, AMessageSaysWhatIsMissing) {
    Open("Street", {"GPS"});
    CallRedCar();
    Network::PretendReachability(Reachability::None);
    Touch("To the map");
    Wait(1);
    Tap(Visit::Middle("GPS/Things/Map/Toy farm"));
    WaitUntilThere("App canvas/No connection", 20);
    TapWidget("App canvas/No connection/Ok");
    EXPECT_FALSE(IsThere("App canvas/No connection"));
    Tap(Visit::Middle("GPS/Things/Exit"));
    Wait(1);
    ExpectPlays();

    Device::PretendFreeSpaceMB(5);
    Device::onFocus(true);
    WaitUntilThere("App canvas/No space", 0.5f);
    TapWidget("App canvas/No space/Play on");
    EXPECT_FALSE(IsThere("App canvas/No space"));
    ExpectPlays();
}

TEST_F(TroubleTest, AFullDiskIsToldAtTheStart) {
    isSecondDay = false;  // after a restart the disk has room again
    // Has to be set before Open, since the test is about what is found at the start.
    Device::PretendFreeSpaceMB(5);
    Open("Street");
    EXPECT_TRUE(IsThere("App canvas/No space"));
    EXPECT_FALSE(KTGameManager::Instance()->MaySave());
    TapWidget("App canvas/No space/Play on");
    ExpectPlays();
    UseAnotherApp();
    Device::onFocus(true);
    // Two frames are about 0.07 seconds. The message may not be up yet at that moment, but has to
    // come within the next half second.
    Frame::Advance(2);
    EXPECT_FALSE(IsThere("App canvas/No space")) << "the balloon takes no taps";
    WaitUntilThere("App canvas/No space", 0.5f);
}

TEST_F(TroubleTest, NobodyLeavesWhileTheTownCantBeSaved) {
    isSecondDay = false;
    Device::PretendFreeSpaceMB(5);
    Open("Driveway", {"Salon"});
    // Also closes the message, so that the next attempt begins with a free screen and has to bring
    // up a message of its own.
    auto expectStays = [](const std::string& where) {
        EXPECT_EQ(Scene::Active()->name, "Town") << where << ": all since the last save would be gone";
        EXPECT_TRUE(IsThere("App canvas/No space")) << where;
        TapWidget("App canvas/No space/Play on");
    };
    expectStays("at the start");
    // Presses the button twice, with 4 and then 3 seconds of waiting. The same ride is used with a
    // full and with an empty disk.
    auto ride = [] {
        for (float seconds : {4, 3}) {
            Touch("Taxi post/Taxi button");
            Wait(seconds);
        }
    };
    ride();
    expectStays("in the taxi");
    GoTo("Salon", Place("Salon").x);
    Touch("Salon/Things/Photo mirror");
    // The second press shows that the refusal holds again after its message was closed, not just
    // once.
    for (int presses = 0; presses < 2; ++presses) {
        TapWidget("Salon/Things/Photo mirror/Lit/Canvas/Make somebody");
        Wait(1);
        expectStays("at the mirror");
    }
    // The counter-check: with room on the disk the same ride does leave the town, so it was the
    // lack of space that kept everybody there.
    Device::PretendFreeSpaceMB(5000);
    GoTo("Driveway", Place("Driveway").x);
    ride();
    EXPECT_EQ(Scene::Active()->name, "Taxi ride");
}

TEST_F(TroubleTest, AFolderThatCanOnlyBeReadIsToldAtTheStart) {
    LogCapture log;
    isSecondDay = false;
    // A folder now has the name AccessTest.tmp, so no file of that name can be written. Something
    // lies in it, so that simply removing it fails as well. It has to be there before the town
    // opens.
    std::filesystem::create_directories(Folders::Shared() / "group.lumvik/2/AccessTest.tmp/in the way");
    Open("Street");
    EXPECT_TRUE(IsThere("App canvas/No space")) << log.All();
    TapWidget("App canvas/No space/Play on");
    ExpectPlays();
}

TEST_F(TroubleTest, TheButtonsComeBackFromTheAquarium) {
    Open("Aquarium", {"Street"});
    KTGiftSystem::Instance()->ShowGiftScreen(3);
    Frame::Advance(5);
    KTGiftSystem::Instance()->HideGiftScreen();
    // Closing the gift screen may not switch the buttons on while the aquarium is shown; only
    // going back to the street does.
    EXPECT_FALSE(At("OverlayCanvas")->Get<Canvas>()->Enabled());
    GoTo("Street", 0);
    EXPECT_TRUE(At("OverlayCanvas")->Get<Canvas>()->Enabled());
}

// This includes a present that lay beside a window, and one that gives out other things.
TEST_F(TroubleTest, EveryPresentIsSeenInItsBubble) {
    OpenRooms({"Snack bar", "School yard", "Car workshop", "Bear shop"});
    auto& screen = KTGiftSystem::Instance();
    ASSERT_TRUE(screen->ShowGiftScreen(99));
    Wait(1);
    auto bubbles = screen->gameObject->AllWithin<KTInterfaceButton>();
    // Without a lower limit the loop below would pass with few bubbles or none.
    ASSERT_GE(bubbles.size(), 8u);
    // A sorting group decides the layer for all that is in it, so the last group found on the way
    // up counts. A picture without any group is judged by its own layer.
    auto isSeen = [](SpriteRenderer* picture) {
        Sorted* outermost = picture;
        for (auto* group : picture->gameObject->AllAbove<SortingGroup>()) outermost = group;
        return picture->Enabled() && picture->GetSprite() &&
               outermost->SortingLayer() == SortingLayers::Id("S_DRAGGABLE");
    };
    for (size_t i = 0; i < bubbles.size(); ++i) {
        screen->PressedButton(bubbles[i], int(i));
        Wait(1.5f);
        // Bubble and present share the index, so the button has to be pressed with its own number.
        auto& present = screen->spawnedObjects[i].object;
        EXPECT_TRUE(std::ranges::any_of(present->AllWithin<SpriteRenderer>(), isSeen)) << present->GetName();
    }
}

TEST_F(TroubleTest, APresentStandsBeforeTheFurnitureBehindIt) {
    Open("Playroom");
    auto& screen = KTGiftSystem::Instance();
    ASSERT_TRUE(screen->ShowGiftScreen(1));
    Wait(1);
    auto* bubble = screen->gameObject->Within<KTInterfaceButton>().get();
    // The first press shows the present, the second takes it.
    for (int press = 0; press < 2; ++press) screen->PressedButton(bubble, 0);
    Wait(4);
    auto present = At<KTDraggableObject>("Things/Floor/dinosaur");
    // The order has to follow from the height at which the present stands, as KTUtilities works it
    // out, and not stay at the value it had in its bubble.
    EXPECT_EQ(present->SortingOrder(), KTUtilities::GetOrderByY(present->Physics()->SupportBottom()));
}

// A small child presses many buttons at once, with the whole hand.
TEST_F(TroubleTest, TheGateForgetsWhatWasPressedWhileItClosed) {
    Open("Street");
    auto& canvas = *UICanvasMainScene::Instance();
    std::string gate = "App canvas/Grown-ups";
    canvas.ShowScreen(UIScreen::Type::ParentalControl);
    Wait(0.5f);
    // Clicks directly, without a frame in between. TapWidget would wait half a second after each,
    // and the gate would be closed before the next press.
    for (auto* button : {"/Close", "/Board/1", "/Board/2", "/Board/3"})
        At(gate + button)->Get<UIClickable>()->OnPointerClick({});
    WaitUntilGone(gate, 1);
    canvas.ShowScreen(UIScreen::Type::ParentalControl);
    // Long enough for a remembered press to take effect, if there were one.
    Wait(1);
    EXPECT_TRUE(IsThere(gate)) << "it has answered itself";
    TapWidget(gate + "/Close");
    EXPECT_FALSE(IsThere(gate)) << "its buttons can be pressed again";
}

// A child opens the settings' question again and again, and taps anything.
TEST_F(TroubleTest, TheGateKeepsRandomTapsIn) {
    Open("Street");
    std::string gate = "App canvas/Grown-ups";
    auto& canvas = *UICanvasMainScene::Instance();
    LogCapture log;
    // The same taps in each run, so that a failure can be repeated.
    Random::Seed(1);
    for (int tap = 0; tap < 600; ++tap) {
        // Gives the gate something to open if it were answered by chance; the log would then have
        // a line with "opens ".
        canvas.SelectedItemOnMap = MapDataItem{.android_app_id = "toy.farm"};
        if (!IsThere(gate)) canvas.ShowScreen(UIScreen::Type::ParentalControl);
        At(gate + "/Board/" + std::to_string(1 + Random::Index(9)))->Get<UIClickable>()->OnPointerClick({});
        Wait(0.3f);
    }
    EXPECT_FALSE(log.Has("opens ")) << log.All();
}

// The app has no permission to save files.
TEST_F(TroubleTest, WhoMayNotSavePlaysAllTheSame) {
    Preferences::Set("permission.WRITE_EXTERNAL_STORAGE", "denied");
    Scene::Load("Loading");
    Wait(0.5f);
    EXPECT_TRUE(IsThere("Canvas/Question"));
    EXPECT_EQ(At("Canvas/Question/Ok/Label")->Get<Text>()->GetText(), "OK");
    TapWidget("Canvas/Question/Ok");
    EXPECT_TRUE(IsThere("Canvas/Question")) << "asked again, with a reason";
    TapWidget("Canvas/Question/Exit");
    TapWidget("Canvas/Question/Exit");
    EXPECT_EQ(Preferences::GetInt("DisableSave"), 1);
    Frame::Reset();
    Open("Street", {"GPS"});
    EXPECT_FALSE(KTGameManager::Instance()->enableSharing);
    // Looks among switched-off objects too, because the layout needn't be showing. An empty list
    // would leave the child without a car to call.
    EXPECT_GT(GameObject::FindAny<GPSLayout>(Inactive::Include)->list->ChildCount(), 0) << "no car can be called";
    ExpectPlays();
}

TEST_F(TroubleTest, TheBackKeyClosesBoardsBeforeItEndsTheTown) {
    Open("Start", {"Home"});
    // The rows are used by number further down: 0 is the message, 3 the other towns, 4 a place's
    // rooms.
    struct {
        const char* what;
        std::function<void()> open;
        std::string seen;
    } boards[] = {
        {"a message", [] { UICanvasMainScene::Instance()->ConnectionError(); }, "App canvas/No connection"},
        {"the grown-ups' question", [] { TapWidget("OverlayCanvas/Settings"); }, "App canvas/Grown-ups"},
        {"the settings",
         [] {
             TapWidget("OverlayCanvas/Settings");
             AnswerGrownUps();
         },
         "App canvas/Settings/Panel"},
        {"the other towns", [] { TapWidget("OverlayCanvas/More towns/Strip/All"); },
         "App canvas/Other towns/More towns(Clone)"},
        {"a place's rooms", [] { Touch("Ground/Board/Places/RUNTIME LIST/home/home"); },
         "Ground/Board/home/RUNTIME LIST"},
    };
    for (auto& each : boards) {
        SCOPED_TRACE(each.what);
        each.open();
        WaitUntilThere(each.seen, 1);
        Input::PressBack();
        Wait(1);
        EXPECT_FALSE(IsThere(each.seen));
        ASSERT_FALSE(Device::IsQuitting());
    }
    // Opens three boards on top of each other, the message last, so it lies in front. Each press
    // of the key may close just one.
    for (int board : {4, 3, 0}) {
        boards[board].open();
        Wait(1);
    }
    for (int board : {0, 3, 4}) {  // the board in front closes first
        EXPECT_TRUE(IsThere(boards[board].seen)) << boards[board].what;
        Input::PressBack();
        Wait(1);
        EXPECT_FALSE(IsThere(boards[board].seen)) << boards[board].what;
    }
    // A banner that is active but hidden may not count as an open board, or the key would close
    // nothing and the town couldn't be left.
    auto& banner = UICanvasMainScene::Instance()->popUpMessage;
    banner->type = UIPopup::Type::Banner;  // stays active while it is hidden
    banner->gameObject->SetActive(true);
    banner->Hide();
    Input::PressBack();
    Frame::Advance(2);
    EXPECT_TRUE(Device::IsQuitting());
}

// The question before the settings is a sum, so only people who can add get there.
TEST_F(TroubleTest, AGrownUpBeginsAnew) {
    Open("Start", {"Home"});
    std::string settings = "App canvas/Settings/", ball = "Home/Things/Floor/Ball";
    // The mark by which both rounds are judged: it stays away after "Keep" and is back after
    // "Anew". "Keep" has to come first, since "Anew" brings the ball back.
    At(ball)->SetActive(false);
    for (auto* choice : {"Keep", "Anew"}) {
        SCOPED_TRACE(choice);
        TapWidget("OverlayCanvas/Settings");
        EXPECT_FALSE(IsThere(settings + "Panel"));
        AnswerGrownUps();
        TapWidget(settings + "Panel/Board/Volume");
        // TapWidget hits the middle of the slider, hence one half.
        EXPECT_NEAR(AudioListener::volume, 0.5f, 0.05f);
        TapWidget(settings + "Panel/Board/Reports");
        // The button is tapped once in each round, so reports are allowed after the first tap and
        // forbidden again after the second. The std::string makes this compare letters instead of
        // addresses.
        EXPECT_EQ(AnalyticsService::IsAllowed(), choice == std::string("Keep"));
        TapWidget(settings + "Panel/Board/Anew");
        EXPECT_FALSE(IsThere(ball));
        TapWidget(settings + "Anew?/Message/" + choice);
        EXPECT_FALSE(IsThere(settings + "Anew?"));
        EXPECT_EQ(IsThere(ball), choice == std::string("Anew"));
    }
}

}  // namespace
