/*
 * Tests where the camera stands when rooms change, when the window changes its size and while
 * fingers drag. The tests load the town of GameTown, after rewriting its content where they need
 * another one, then go to rooms or play gestures and check the camera, its view or the current
 * room some frames later. With a view 16 wide, location 0 puts the camera 8 right of a room's left
 * limit and location 1 puts it 8 left of the right limit. So the cellar at 0 is seen from 88, and
 * the kitchen at 1 from 72.
 */
#include "core/game/runtime_sprites.h"
#include "core/objects/animate.h"
#include "core/objects/room_navigator.h"
#include "core/persistence/sharing.h"
#include "core/town.h"
#include "engine/device/device.h"
#include "engine/files/files.h"
#include "game_town.h"

namespace {

struct CameraGameTest : GameTown {
    static Rect View() { return Cameras().GameCamera()->View(); }
    static void Arrow(Vector2 place, const char* room, float location) {
        ::Town::Area<KTRoomNavigator>(room, place, [&](KTRoomNavigator* arrow) {
            // The room gives the area its name as well as its goal, so two arrows to one room
            // share a name.
            arrow->goToRoom.RoomName = room;
            arrow->startLocation = location;
        });
    }
};

// The cellar is 20 wide. A wider screen gets bars, at once and whenever its size changes.
TEST_F(CameraGameTest, AWideWindowShowsOneRoom) {
    LoadTown();
    for (const char* before : {"Start", "Kitchen"}) {
        // The second round must begin with a narrow screen again, as the first left a wide one.
        Device::SetScreenSize({1600, 900});
        Cameras().GoToRoom(before);
        // At a height of 9 this screen would show 30 units, more than the 20 of the cellar.
        Device::SetScreenSize({3000, 900});
        Cameras().GoToRoom("Cellar", 0);
        // The first check comes before any frame has passed, the others after one and two frames.
        for (int frame = 0; frame < 3; ++frame, Frame::Advance()) {
            EXPECT_NEAR(View().x, 80, 0.01f);
            EXPECT_NEAR(View().XMax(), 100, 0.01f);
        }
    }
    Device::SetScreenSize({1600, 900});
    Frame::Advance();
    EXPECT_NEAR(View().width, 16, 0.01f);
    // This would show 24 units, which is still too wide, so the right edge stays at 100.
    Device::SetScreenSize({2400, 900});
    Frame::Advance();
    EXPECT_NEAR(View().XMax(), 100, 0.01f);
}

TEST_F(CameraGameTest, SwipesInALockedRoomAreForgotten) {
    LoadTown();
    Cameras().GoToRoom("Cellar", 0);
    Press({800, 600});
    // The finger goes 700 pixels, or 7 units, to the left. A swipe that was kept would move the
    // camera off 88 once the slider is free.
    Move({800, 600}, {100, 600}, 4);
    Release();
    Frame::Advance(30);
    Cameras().CurrentRoom()->DisableSliderInThisRoom = false;
    Frame::Advance(30);
    EXPECT_NEAR(CameraX(), 88, 0.001f);
}

// Games lock a room's slider, and then move the camera themselves.
TEST_F(CameraGameTest, AnUnlockedRoomIsSeenFromWhereItWasSeenLast) {
    LoadTown();
    Cameras().GoToRoom("Start", 0);
    Cameras().CurrentRoom()->DisableSliderInThisRoom = true;
    Frame::Advance();
    Press({800, 600});
    Move({800, 600}, {100, 600}, 4);
    // The finger is still down here. 20 lies between 8 and 32, where the camera may stand in this
    // room, so the limits don't move it either.
    Cameras().CameraTransform()->SetPosition({20, 4.5f, -10});
    Release();
    Cameras().CurrentRoom()->DisableSliderInThisRoom = false;
    Frame::Advance(30);
    EXPECT_NEAR(CameraX(), 20, 0.001f);
}

TEST_F(CameraGameTest, ARoomWithoutWallsOrLimitsIsSeen) {
    auto town = ReadFile(folder / "scenes/Town.json");
    // The shed gets no tag, no limits and no entry in the table of rooms. It must be written
    // before the town is loaded.
    town.insert(town.find("{\"name\": \"Start\""), R"({"name": "Shed", "KTRoom": {}}, )");
    Write("scenes/Town.json", town);
    LoadTown();
    Cameras().GoToRoom("Shed", 0.5f);
    Frame::Advance(3);
    EXPECT_NEAR(CameraX(), GameObject::Find("Shed")->transform->Position().x, 0.01f);
    EXPECT_NEAR(View().width, 16, 0.01f);

    // Now the other way round: an entry in the table without a room in the scene. No place is
    // right for it, so the test asks just for a finite number.
    KTGeneralGameManager::Instance()->rooms.push_back({"Nowhere"});
    Cameras().GoToRoom("Nowhere", 0.5f);
    Frame::Advance(3);
    EXPECT_TRUE(std::isfinite(CameraX()));
}

// Two arrows were tapped in one frame, then a thing was carried elsewhere.
TEST_F(CameraGameTest, TheLastWishForARoomCounts) {
    LoadTown();
    Cameras().GoToRoom("Kitchen", 0, 0.5f);
    Cameras().GoToRoom("Cellar", 0, 0.5f);
    Cameras().GoToRoom("Start", 0);
    Frame::Advance(30);
    EXPECT_EQ(Room(), "Start");
}

TEST_F(CameraGameTest, WhoeverIsAtTheEdgeScrolls) {
    LoadTown();
    auto* still = ::Town::Thing("still", {20, 4});
    auto* moving = ::Town::Thing("moving", {22, 4});
    Press(Pixel(still->WorldPosition()), 1);
    Press(Pixel(moving->WorldPosition()), 2);
    // The first finger holds its thing in the middle of the screen. The second goes to the last
    // column of pixels, and that alone must take the camera from 20 past 25.
    Move(Pixel(moving->WorldPosition()), {1599, 400}, 5, 2);
    Frame::Advance(10);
    EXPECT_GT(CameraX(), 25);
}

// A listener that hears of a change may ask for another room.
TEST_F(CameraGameTest, CameraAndRoomStayTogether) {
    LoadTown();
    std::string story;
    auto* watch = GameObject::Create("watch")->Add<KTAnimate>();
    Cameras().onRoomChanged.Add(watch, [&](RoomInformations* room) {
        // This listener comes first. If the nested change were told at once, the second listener
        // would hear of the cellar before the kitchen.
        if (room->RoomName == "Kitchen") Cameras().GoToRoom("Cellar", 0);
    });
    Cameras().onRoomChanged.Add(watch, [&](RoomInformations* room) { story += room->RoomName + " "; });
    Cameras().GoToRoom("Kitchen", 0);
    EXPECT_EQ(Room(), "Cellar");
    EXPECT_EQ(story, "Kitchen Cellar ") << "everybody hears of both, in their order";
    EXPECT_NEAR(CameraX(), 88, 0.001f);
}

// The cellar doesn't slide, so nothing else would bring the camera back.
TEST_F(CameraGameTest, ACameraThatShakesGoesToTheNextRoom) {
    LoadTown();
    Cameras().HitCamera();
    // The camera is still shaking when the room changes, and must not return to its place in the
    // old room.
    Frame::Advance(2);
    Cameras().GoToRoom("Cellar", 0);
    Frame::Advance(10);
    EXPECT_NEAR(CameraX(), 88, 0.001f);
    Cameras().HitCamera();
    Frame::Advance(2);
    // Without a visible shake, the return to 88 below would prove nothing.
    EXPECT_NE(CameraX(), 88);
    Frame::Advance(10);
    EXPECT_NEAR(CameraX(), 88, 0.001f);
}

// Content may leave out the first room and the camera.
TEST_F(CameraGameTest, TheTownBeginsInTheFirstRoomOfItsTable) {
    for (auto [file, setting] : {std::pair("data/TestSettings.json", R"("startRoom": {"RoomName": "Start"}, )"),
                                 std::pair("scenes/Town.json", R"("gameCamera": "/Camera", )")}) {
        // The settings are cut out by their exact text. If GameTown writes them differently, find
        // fails and erase throws.
        auto text = ReadFile(folder / file);
        Write(file, text.erase(text.find(setting), strlen(setting)));
    }
    LoadTown();
    EXPECT_EQ(Room(), "Start");
    // This is the middle between 8 and 32.
    EXPECT_NEAR(CameraX(), 20, 0.001f);
}

TEST_F(CameraGameTest, AMisspeltStartRoomIsReported) {
    auto text = ReadFile(folder / "data/TestSettings.json");
    // The seven characters include both quotes. The first match is the start room, which stands
    // before the table, so the table keeps its right name.
    Write("data/TestSettings.json", text.replace(text.find(R"("Start")"), 7, R"("Strat")"));
    LogCapture log;
    LoadTown();
    EXPECT_EQ(Room(), "Start");
    EXPECT_TRUE(log.Has("there is no room Strat to start in; did you mean Start?")) << log.All();
}

// A finger carries a thing one room further, although it stays at the edge of the screen, where the next arrow waits.
TEST_F(CameraGameTest, AThingIsCarriedOneRoomAtATime) {
    LoadTown();
    Cameras().GoToRoom("Cellar", 0);
    Arrow({81, 4}, "Kitchen", 1);
    // The finger stops 1 unit from the left edge of the view. In the kitchen the camera stands at
    // 72 and the view begins at 64, so the same pixel lies over 65.
    Arrow({65, 4}, "Start", 1);  // under the finger in the next room
    // Scrolled fully to the left, the camera would stand at 48 and the view would begin at 40.
    Arrow({41, 4}, "Start", 1);  // where the finger would get to by scrolling
    auto* cat = ::Town::Thing("cat", {88, 4});
    Press(Pixel(cat->WorldPosition()));
    Move(Pixel(cat->WorldPosition()), Pixel({81, 4}), 10);
    Frame::Advance(5 * 30);
    EXPECT_EQ(Room(), "Kitchen");
    EXPECT_TRUE(cat->IsMoving());
    EXPECT_NEAR(CameraX(), 72, 0.01f);

    // The finger leaves the arrow and returns without letting go of the cat.
    Move(Pixel({65, 4}), Pixel({70, 4}), 5);
    Move(Pixel({70, 4}), Pixel({65, 4}), 5);
    Frame::Advance(5 * 30);
    EXPECT_EQ(Room(), "Start") << "when the finger comes back to it, it goes on";
}

// Some pictures are in memory only while their room is in view. A save needs them, too.
TEST_F(CameraGameTest, UnloadedPicturesAreSaved) {
    LoadTown(true);
    auto* renderer = GameObject::Create("Poster", GameObject::Find("Kitchen")->transform)->Add<SpriteRenderer>();
    renderer->SetSprite(Assets::Load<Sprite>("effects/circle"));
    renderer->gameObject->Add<RuntimeSprite>();
    KTSharing::Instance()->onAfterLoad();  // as if the picture had come with the room
    Cameras().GoToRoom("Kitchen");
    EXPECT_TRUE(renderer->GetSprite());
    Cameras().GoToRoom("Cellar");
    EXPECT_FALSE(renderer->GetSprite());
    Cameras().GoToRoom("Kitchen");
    auto painted = Assets::Load<Sprite>("effects/square");
    renderer->SetSprite(painted);
    Cameras().GoToRoom("Cellar");
    Cameras().GoToRoom("Start");
    Cameras().GoToRoom("Kitchen");
    EXPECT_EQ(renderer->GetSprite(), painted);
    Cameras().GoToRoom("Cellar");
    // The room is out of view while its picture changes. The new one must win over the one that
    // was put away.
    renderer->SetSprite(Assets::Load<Sprite>("effects/drop"));
    Cameras().GoToRoom("Kitchen");
    EXPECT_EQ(renderer->GetSprite()->name, "effects/drop") << "rooms go on while nobody looks";
    Cameras().GoToRoom("Cellar");
    // The picture returns for the save although the kitchen isn't in view. After the pause it is
    // let go again.
    KTSharing::Instance()->onBeforeSave();
    EXPECT_TRUE(renderer->GetSprite());
    Device::ReportPause(true);
    Device::ReportPause(false);
    Frame::Advance(5);
    EXPECT_FALSE(renderer->GetSprite());
}

}  // namespace
