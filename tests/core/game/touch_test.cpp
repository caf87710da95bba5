/*
 * Plays fingers on a running town and checks who gets them: a thing, a widget, an arrow or the
 * camera. Thing and SaveWatch append what they hear to the shared story, and Tell takes it out, so
 * an expectation compares the events since the last one in their order. Things are put at world
 * positions, which Pixel turns into places on the screen; this has to be done anew when the camera
 * has moved. In the numbers below, 100 pixels are one unit and 30 frames one second.
 */
#include "core/basics/jingle.h"
#include "core/game/camera_effects.h"
#include "core/objects/draggable.h"
#include "core/objects/room_navigator.h"
#include "core/persistence/sharing.h"
#include "core/town.h"
#include "engine/ui/selectable.h"
#include "game_town.h"
#include "ui/gift_system.h"

namespace {

std::string story;

// A thing that a finger takes, and that tells what the finger does.
class Thing : public IRequireOrderAndLayerUpdate, public IInput {
    COMPONENT(Thing, IRequireOrderAndLayerUpdate)
    bool takesHold = true, leavesWhenDragged = false;
    void Say(const char* what) { story += gameObject->name + "." + what + " "; }
    void PointerDown(Vector2) override { Say("down"); }
    void PointerUp(Vector2) override { Say("up"); }
    bool PointerHold(Vector2, int) override {
        Say("hold");
        return takesHold;
    }

    void PointerDrag(Vector2, Vector2) override {
        Say("drag");
        // This drops the thing from inside its own drag event, so the manager has to notice it
        // before it goes on to the hold that would follow.
        if (leavesWhenDragged) KTCameraManager::Instance()->DropAllObjects();
    }
};
DESCRIBE(Thing, takesHold);

std::string Tell() { return std::exchange(story, ""); }

struct TouchGameTest : GameTown {
    TouchGameTest() { story.clear(); }

    // The collider is made a trigger because a solid one is passed over, as the first test shows.
    // The order decides between things that overlap.
    static Thing* Put(const char* name, Vector2 place, int order = 0) {
        auto* object = GameObject::Create(name);
        object->SetLayer(Layers::Number("L_INTERACTIVE"));
        object->transform->SetPosition(place);
        object->Add<BoxCollider2D>()->SetTrigger(true);
        auto* thing = object->Add<Thing>();
        thing->SetSortingOrder(order);
        return thing;
    }
};

// ---- who is touched

TEST_F(TouchGameTest, TheFrontmostThingHoldsTheFinger) {
    LoadTown();
    Put("back", {20, 4}, 1);
    auto* front = Put("front", {20.2f, 4}, 2);
    // Both of these have the higher order 9 but must be passed over, one for its solid collider
    // and the other because it is disabled. So the finger goes to order 2.
    Put("solid", {20, 4}, 9)->Get<BoxCollider2D>()->SetTrigger(false);
    Put("off", {20, 4}, 9)->SetEnabled(false);
    auto place = Pixel({20.1f, 4});
    Press(place);
    EXPECT_EQ(Tell(), "front.down ");
    Frame::Advance();
    Move(place, place + Vector2(50, 0), 1);
    Release();
    EXPECT_EQ(Tell(), "front.hold front.drag front.hold front.up ");
    EXPECT_EQ(Cameras().GetNumberOfInputs(), 0);

    Put("next", {20, 4}, 12345);
    Press(place);
    EXPECT_EQ(Tell(), "next.down ") << "that order comes before all others";
    Release();
    Tell();

    // A thing that vanishes frees its finger, and hears nothing more of it.
    front->SetSortingOrder(30000);
    GameObject::Find("next")->SetActive(false);
    Press(place);
    front->gameObject->SetActive(false);
    Frame::Advance();
    EXPECT_EQ(Cameras().GetNumberOfInputs(), 0);
    Release();
    EXPECT_EQ(Tell(), "front.down ");
}

TEST_F(TouchGameTest, AFingerIsLetGoOnceWhateverHappens) {
    LoadTown();
    auto* thing = Put("a", {20, 4});
    auto place = Pixel({20, 4});
    Press(place);
    // Two steps give two pairs of drag and hold. The last place lies outside the window, where a
    // finger must still be let go.
    Move(place, {-300, 4000}, 2);
    Release();
    EXPECT_EQ(Tell(), "a.down a.drag a.hold a.drag a.hold a.up ") << "also when it lifts outside the window";

    Press(Pixel({20, 4}));
    Input::Cancel(0);
    Frame::Advance();
    EXPECT_EQ(Tell(), "a.down a.up ");

    thing->leavesWhenDragged = true;
    Press(place = Pixel({20, 4}));
    Move(place, place + Vector2(50, 0), 1);
    Release();
    EXPECT_EQ(Tell(), "a.down a.drag a.up ") << "what has left the finger isn't held any more";

    // The camera follows the older of two free fingers, and after its release the other one. It doesn't follow a finger
    // that rests.
    Cameras().GoToRoom("Start", 0.5f);
    Press({800, 600}, 1);
    Press({800, 600}, 2);
    ASSERT_EQ(Cameras().InputsWithoutObjects(), (std::vector{1, 2}));
    Release(1);
    float before = CameraX();
    Move({800, 600}, {600, 600}, 2, 2);
    EXPECT_GT(CameraX(), before + 1);
    // Finger 2 is now the older one but rests, so the camera has to go with finger 3. Its way of
    // 200 pixels is 2 units, of which the check asks for more than 1.
    Press({800, 600}, 3);
    before = CameraX();
    Move({800, 600}, {600, 600}, 2, 3);
    EXPECT_GT(CameraX(), before + 1);
    Release(3);
    Release(2);
    EXPECT_TRUE(Cameras().InputsWithoutObjects().empty());
}

// A small child's palm lies on the floor or on furniture, and trembles.
TEST_F(TouchGameTest, APalmHoldsUpNobody) {
    LoadTown();
    auto* wardrobe = Content::Build(R"({"name": "Wardrobe", "layer": "L_INTERACTIVE",
        "BoxCollider2D": {"isTrigger": true, "size": [3, 3]}, "KTClickableObject": {}})");
    Put("a", {60, 8});
    for (bool isOnFurniture : {false, true}) {
        SCOPED_TRACE(isOnFurniture);
        Cameras().GoToRoom("Kitchen", 0.5f);
        // The place is worked out after the room change because it depends on the camera. At a
        // height of 300 the wardrobe lies right under finger 1; at 5000 it is far outside the
        // window, and the same finger rests on the floor.
        wardrobe->transform->SetPosition(Cameras().GameCamera()->ScreenToWorld({60, isOnFurniture ? 300.f : 5000.f}));
        Press({60, 300}, 1);
        Move({60, 300}, {70, 300}, 3, 1);
        Frame::Advance(10);
        float before = CameraX();
        Press({1200, 600}, 2);
        // Finger 1 trembles between 70 and 71 while finger 2 makes ten steps of 40 pixels. That is
        // 400 pixels or 4 units, and the trembling may neither add to it nor hold the camera back.
        for (int i = 0; i < 10; ++i) {
            Input::Move(1, {70.f + float(i % 2), 300});
            Move({1200.f - 40 * float(i), 600}, {1160.f - 40 * float(i), 600}, 1, 2);
        }
        EXPECT_NEAR(CameraX(), before + 4, 0.1f) << "the other finger slides the room";
        Release(2);
        // The first slide has to run out before the position is read again, or its rest would
        // count for the next swipe. That one is 3 units long, so only coasting brings it past 3.2.
        Frame::Advance(30);
        before = CameraX();
        Press({1200, 600}, 2);
        Move({1200, 600}, {900, 600}, 3, 2);
        Release(2);
        Frame::Advance(30);
        EXPECT_GT(CameraX(), before + 3.2f) << "which coasts";
        Cameras().GoToRoom("Kitchen", 0.5f);
        Press(Pixel({60, 8}));
        Move(Pixel({60, 8}), {1590, 600}, 10);
        Frame::Advance(30);
        EXPECT_GT(CameraX(), 61) << "and scrolls by what is carried to its edge";
        Release();
        Release(1);
    }
}

TEST_F(TouchGameTest, NoFingerKeepsAnythingWhenAllLetGo) {
    LoadTown();
    Content::Build(R"({"name": "Lever", "layer": "L_INTERACTIVE", "at": [20, 4], "BoxCollider2D": {"isTrigger": true},
                       "KTClickableObject": {"actAsBackground": false}})");
    for (int finger : {1, 2}) Press(Pixel({20, 4}), finger);
    ASSERT_EQ(Cameras().GetNumberOfInputs(), 1) << "the second one waits for the lever";
    // Dropping must also send off the finger that waits, or it could take the lever as soon as the
    // first one is gone.
    Cameras().DropAllObjects();
    EXPECT_EQ(Cameras().GetNumberOfInputs(), 0);
}

TEST_F(TouchGameTest, EachHeldThingCanBeDropped) {
    LoadTown();
    auto* cup = Town::Thing("cup", {12, 4});
    auto* jug = Town::Thing("jug", {18, 4});
    // The comparison serves as the finger's number: 0 holds the cup and 1 the jug, so dropping one
    // can be told from dropping both.
    for (auto* thing : {cup, jug}) Press(Pixel(thing->WorldPosition()), thing == jug);
    Cameras().DropDraggable(jug);
    EXPECT_FALSE(jug->IsMoving());
    EXPECT_TRUE(cup->IsMoving());
}

TEST_F(TouchGameTest, NothingIsTouchedBelowAWidgetOrBeforeTheStart) {
    Scene::Load("Town");  // with saved rooms the town takes a while to start
    GameObject* cover = nullptr;
    for (int frames = 0; frames < 5 && !cover; ++frames) {
        Frame::Advance();
        cover = GameObject::Find("Cover");
    }
    ASSERT_TRUE(cover) << "nobody sees what can't be touched yet";
    Put("a", {20, 4});
    // This touch falls in the time before the start and must be lost, not kept for later: after 90
    // frames the thing still hasn't heard of it.
    Press(Pixel({20, 4}));
    Release();
    EXPECT_EQ(cover->transform->Position().x, CameraX());
    Frame::Advance(90);
    EXPECT_FALSE(cover->ActiveSelf());
    EXPECT_EQ(Tell(), "");
    // An anchor stretched over the parent with no size added makes the wall fill the canvas, so it
    // catches the touch wherever the thing lies.
    auto* canvas = Content::Build(R"({"name": "canvas", "Canvas": {}, "children": [
        {"name": "wall", "RectTransform": {"anchor": "Stretch", "sizeDelta": [0, 0]}, "Image": {}}]})");
    Frame::Advance();
    Press(Pixel({20, 4}));
    Release();
    DestroyNow(canvas);
    EXPECT_EQ(Tell(), "");
    Press(Pixel({20, 4}));
    EXPECT_EQ(Tell(), "a.down ");
}

// ---- the camera

TEST_F(TouchGameTest, AFreeFingerSlidesTheRoomAndItCoasts) {
    LoadTown();
    EXPECT_FLOAT_EQ(CameraX(), 20) << "the middle of the start room";
    Press({800, 600});
    // 300 pixels to the left move the camera 3 units to the right, from 20 to 23, so the room
    // stays under the finger.
    Move({800, 600}, {500, 600}, 5);
    EXPECT_NEAR(CameraX(), 23, 0.01f) << "3 units, as far as the finger";
    Release();
    float lifted = CameraX();
    Frame::Advance(3);
    EXPECT_GT(CameraX(), lifted) << "it coasts";
    Frame::Advance(60);
    // The check below is for equality, not nearness, because coasting has to end altogether and
    // not creep on.
    float rest = CameraX();
    Frame::Advance(10);
    EXPECT_EQ(CameraX(), rest);

    // Five swipes of 1400 pixels would make 70 units, far more than the room has, so the camera
    // must end up at its limit of 32.
    for (int i = 0; i < 5; ++i) {
        Press({1500, 600});
        Move({1500, 600}, {100, 600}, 4);
        Release();
    }
    Frame::Advance(30);
    EXPECT_NEAR(CameraX(), 32, 0.001f) << "no farther than the end of the room";

    // A thing that doesn't want the finger leaves it to the camera.
    Put("wall", {32, 4})->takesHold = false;
    Press(Pixel({32, 4}));
    Move(Pixel({32, 4}), Pixel({32, 4}) + Vector2(400, 0), 4);
    EXPECT_NEAR(CameraX(), 28, 0.01f);
    Release();

    Cameras().GoToRoom("Cellar", 0);
    Press({800, 600});
    Move({800, 600}, {100, 600}, 4);
    Release();
    EXPECT_NEAR(CameraX(), 88, 0.001f) << "the cellar stands still";
}

TEST_F(TouchGameTest, CarryingToTheEdgeScrolls) {
    LoadTown();
    Put("a", {20, 4});
    Press(Pixel({20, 4}));
    Move({800, 400}, {1550, 400}, 2);
    float before = CameraX();
    // The band reaches 100 pixels in from the edge at 1600, so 1550 is half way. There the camera
    // goes 0.25 units a frame, and at the very edge a whole one: two frames more give 0.25 + 2 =
    // 2.25.
    Frame::Advance();
    EXPECT_NEAR(CameraX() - before, 0.25f, 0.001f) << "half way into the band";
    Input::Move(0, {1600, 400});
    Frame::Advance(2);
    EXPECT_NEAR(CameraX() - before, 2.25f, 0.001f);
    Frame::Advance(60);
    EXPECT_NEAR(CameraX(), 32, 0.001f);
    Release();
    Frame::Advance(30);
    EXPECT_NEAR(CameraX(), 32, 0.001f) << "and stays";
    // Now the left edge, towards which the camera would have room to scroll from 32. It must stay,
    // because a clickable thing is held but not carried.
    Vector2 edge(20, 400);
    Content::Build(R"({"name": "Wardrobe", "layer": "L_INTERACTIVE", "BoxCollider2D": {"isTrigger": true},
                       "KTClickableObject": {}})")
        ->transform->SetPosition(Cameras().GameCamera()->ScreenToWorld(edge));
    Press(edge);
    Frame::Advance(30);
    EXPECT_NEAR(CameraX(), 32, 0.001f) << "nobody carries a wardrobe: a thumb rests there";
}

// ---- the rooms

TEST_F(TouchGameTest, ATapOnAnArrowChangesTheRoom) {
    LoadTown();
    auto* arrow = Content::Build(R"({"name": "Arrow", "at": [20, 4], "layer": "L_INTERACTIVE",
        "BoxCollider2D": {"isTrigger": true},
        "KTRoomNavigator": {"goToRoom": {"RoomName": "Kitchen"}, "startLocation": 1, "delay": 0.5}})");
    Frame::Advance();
    Press(Pixel({20, 4}));
    Release();
    // The delay of half a second is 15 frames. After 5 the old room is still there, and after 12
    // more the change is done.
    Frame::Advance(5);
    EXPECT_EQ(Room(), "Start");
    EXPECT_FALSE(arrow->Get<BoxCollider2D>()->Enabled()) << "one tap is enough";
    Frame::Advance(12);
    EXPECT_EQ(Room(), "Kitchen");
    EXPECT_FLOAT_EQ(CameraX(), 72);
    Frame::Advance(45);
    EXPECT_TRUE(arrow->Get<BoxCollider2D>()->Enabled());

    // Without a second argument the room opens where the camera last stood in it. The save record
    // names the kitchen, which was just left, with a position of 0.8 although the arrow asked for
    // 1.
    Cameras().GoToRoom("Start");
    EXPECT_FLOAT_EQ(CameraX(), 20) << "where it was";
    EXPECT_EQ(KTSaveManager::Instance()->roomInformations.lastRoom, "Kitchen");
    EXPECT_FLOAT_EQ(KTSaveManager::Instance()->roomInformations.lastRoomPosition, 0.8f);
    EXPECT_FALSE(Cameras().GoToRoom("Attic"));
}

TEST_F(TouchGameTest, AHeldThingGoesAlongThroughAnArrow) {
    LoadTown();
    Content::Build(R"({"name": "Arrow", "at": [26, 4], "layer": "L_INTERACTIVE", "BoxCollider2D": {"isTrigger": true},
        "KTRoomNavigator": {"goToRoom": {"RoomName": "Kitchen"}, "startLocation": 0.5}})");
    auto* ball = Town::Thing("ball", {20, 4});
    Press(Pixel({20, 4.2f}));
    Move(Pixel({20, 4.2f}), Pixel({26, 4}), 10);
    // Half a second over the arrow is too short. If the next touch went on counting, its 25 frames
    // would make 40 and open the room, so the count has to begin again. With 10 more it reaches
    // 35, past the 30 needed.
    Frame::Advance(15);
    EXPECT_EQ(Room(), "Start") << "only after a second";
    Release();
    Press(Pixel({26, 4}));
    Frame::Advance(25);
    EXPECT_EQ(Room(), "Start") << "a new touch begins a new second";
    Frame::Advance(10);
    EXPECT_EQ(Room(), "Kitchen");
    // The ball was held at 26 with the camera at 20, so it has to arrive 6 units right of the
    // camera's new place.
    EXPECT_NEAR(ball->WorldPosition().x, CameraX() + 6, 0.5f) << "still in the finger";
    EXPECT_EQ(Cameras().GetCurrentObjects(), (std::vector<IInput*>{ball}));
    Cameras().GoToRoom("Start");
    EXPECT_EQ(Cameras().GetNumberOfInputs(), 0) << "nobody carries anything into the start room";
    Release();
}

TEST_F(TouchGameTest, WhatIsCarriedToTheEdgeGetsThroughTheDoorThere) {
    LoadTown();
    Content::Build(R"({"name": "Room", "KTRoom": {"RoomTag": {"RoomName": "Start"}}, "children": [
        {"name": "Door", "at": [39, 4], "layer": "L_INTERACTIVE", "BoxCollider2D": {"isTrigger": true},
         "KTRoomNavigator": {"goToRoom": {"RoomName": "Kitchen"}, "startLocation": 0.5}}]})");
    Town::Thing("ball", {20, 4});
    Press(Pixel({20, 4.2f}));
    // The finger stays 7.98 units right of the middle of the view, (1598 - 800) / 100. When the
    // camera stops at 32 it points at 39.98, close to the door at 39. The 180 frames leave time
    // for the scrolling and for the second that the door asks for.
    Move(Pixel({20, 4.2f}), {1598, 400}, 10);
    Frame::Advance(180);
    EXPECT_EQ(Room(), "Kitchen");
    Release();
}

TEST_F(TouchGameTest, WhatIsLetGoAsTheRoomChangesIsInTheNewOne) {
    LoadTown();
    auto* ball = Town::Thing("ball", {20, 4});
    Press(Pixel({20, 4.2f}));
    Move(Pixel({20, 4.2f}), Pixel({22, 4.2f}), 10);
    // No frame is advanced between the change and the release, so the ball must move with the room
    // at once. It hung at 22 with the camera at 20, and must lie 2 units right of the camera in
    // the kitchen too.
    Cameras().GoToRoom("Kitchen", 0.5f);
    Release();
    EXPECT_NEAR(ball->WorldPosition().x, CameraX() + 2, 0.5f);
}

TEST_F(TouchGameTest, AFreeFingerCanBeGivenAThing) {
    LoadTown();
    auto* gift = Town::Thing("gift", {10, 4});
    auto* other = Town::Thing("other", {12, 4});
    Press({800, 800}, 3);
    // This call gives a thing to a finger that holds none. The next one finds the finger by the
    // thing it holds and puts another in its place, at the given position, so the gift is no
    // longer among the held ones.
    Cameras().SetDraggable(3, gift);
    EXPECT_EQ(Cameras().GetCurrentObjects(), (std::vector<IInput*>{gift}));
    Cameras().SetDraggable(gift, other, {14, 6});
    EXPECT_EQ(Cameras().GetCurrentObjects(), (std::vector<IInput*>{other}));
    EXPECT_EQ(other->WorldPosition(), Vector2(14, 6));
    Release(3);
    EXPECT_EQ(Cameras().GetNumberOfInputs(), 0);
    EXPECT_TRUE(Cameras().InputsWithoutObjects().empty()) << "or the camera would never slide again";
    Frame::Advance();
    LogCapture log;
    Cameras().SetDraggable(3, gift);
    EXPECT_TRUE(log.Has("Could not get pointer 3 position!"));
}

TEST_F(TouchGameTest, TheBackKeyLeadsHome) {
    LoadTown();
    auto* gifts = GameObject::Create("Gifts")->Add<KTGiftSystem>();
    // Open gifts use up the key, so the room stays and nothing quits. Without them the cellar
    // leads to the kitchen, the kitchen to the start room, and the start room out of the game. The
    // row that quits comes last, as the rows before it expect no quitting.
    struct {
        const char *room, *next;
        bool gifts, quits;
    } cases[] = {{"Cellar", "Kitchen", false, false},
                 {"Kitchen", "Kitchen", true, false},
                 {"Kitchen", "Start", false, false},
                 {"Start", "Start", true, false},
                 {"Start", "Start", false, true}};
    for (auto& c : cases) {
        SCOPED_TRACE(std::string(c.room) + (c.gifts ? " with gifts" : ""));
        Cameras().GoToRoom(c.room);
        gifts->spawnedObjects.resize(c.gifts);
        Input::PressBack();
        Frame::Advance();
        EXPECT_EQ(Room(), c.next);
        EXPECT_EQ(Device::IsQuitting(), c.quits);
        EXPECT_EQ(KTGameManager::Instance()->IsPaused, c.quits) << "what quits has saved first";
    }
    Cameras().GoToRoom("Kitchen");
    GameObject::Find("Kitchen")->SetActive(false);
    Input::PressBack();
    Frame::Advance();
    EXPECT_EQ(Room(), "Kitchen") << "a room that nobody knows leads nowhere";
}

TEST_F(TouchGameTest, AnOldPictureFadesOverTheNewRoom) {
    LoadTown();
    auto* interface = GameObject::Create("interface");
    interface->Add<KTUserInterface>();
    auto* effects = KTGameManager::Instance()->gameCamera->gameObject->Add<KTCameraEffects>();
    KTCameraEffects::BeginTransition();
    EXPECT_FALSE(KTCameraEffects::IsTransitioning()) << "never in the start room";
    Cameras().GoToRoom("Kitchen");
    // The message goes by name, so the method must stay known under it. After 30 frames the
    // picture still fades and the interface is hidden; after 55 both are over.
    effects->SendMessage("BeginTransition");  // like content
    Frame::Advance(30);
    EXPECT_TRUE(KTCameraEffects::IsTransitioning());
    EXPECT_FALSE(interface->ActiveSelf());
    Frame::Advance(25);
    EXPECT_FALSE(KTCameraEffects::IsTransitioning());
    EXPECT_TRUE(interface->ActiveSelf());
    KTCameraEffects::BeginTransition();
    Frame::Advance(2);
    // The effects go in the middle of a transition and have no later frame in which to bring the
    // interface back, so it must return as they are destroyed.
    DestroyNow(effects);
    EXPECT_TRUE(interface->ActiveSelf()) << "also when it is cut short";
}

// ---- pause and reset

class SaveWatch : public Component {
    COMPONENT(SaveWatch, Component)
    void Awake() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::Load); }
    // These words go into the same story as those of the things, which shows whether a finger lets
    // go before or after the pause.
    void WhenPaused() override { story += "pause "; }
    void Load() { story += "load "; }
};
DESCRIBE(SaveWatch);

TEST_F(TouchGameTest, APauseInTheMiddleOfADragSavesAndResumes) {
    LoadTown(true);
    GameObject::Create("watch")->Add<SaveWatch>();
    Cameras().GoToRoom("Kitchen");
    Put("a", {60, 4});
    Cameras().GoToRoom("Kitchen", 0.5f);
    Press(Pixel({60, 4}));
    Move({800, 400}, {700, 400}, 1);
    Tell();
    // When this returns, the thing has been let go, the save file exists and the start room is
    // open, all without a frame in between.
    Device::ReportPause(true);
    EXPECT_EQ(Tell(), "a.up pause ") << "nothing hangs in a finger when the town is saved";
    EXPECT_TRUE(std::filesystem::exists(KTSaveManager::LocalPath()));
    EXPECT_EQ(Room(), "Start");
    auto cover = GameObject::Find("Cover");
    ASSERT_TRUE(cover);
    EXPECT_EQ(cover->Get<SpriteRenderer>()->SortingOrder(), 32767);
    EXPECT_EQ(cover->transform->Position().x, CameraX());
    // Coming back begins the restoring, which ends in load within the three frames below. The
    // second pause and return fall in between.
    Device::ReportPause(false);
    Device::ReportPause(true);
    EXPECT_EQ(Tell(), "") << "a pause while the town is being restored changes nothing";
    Device::ReportPause(false);
    Frame::Advance(3);
    EXPECT_EQ(Tell(), "load ");
    EXPECT_FALSE(cover->ActiveSelf());
    Frame::Advance();
    Release();
    EXPECT_EQ(Tell(), "") << "the finger holds nothing any more";
    EXPECT_EQ(KTSaveManager::Instance()->roomInformations.lastRoom, "Kitchen");
}

// The first steps of physics take long in a large town.
TEST_F(TouchGameTest, TheCoverGoesWhenAllThingsHaveComeToRest) {
    Scene::Load("Town");
    while (!KTGameManager::GameStarted()) Frame::Advance();
    // The cup arrives after the start but while the cover is still up, so the cover has to wait
    // for one more body to fall asleep. The loop runs until the cover can't be found, and by then
    // the cup must be at rest.
    auto* cup = Town::Thing("cup", {12, 4});  // as if it were restored
    do Frame::Advance();
    while (GameObject::Find("Cover"));
    EXPECT_FALSE(cup->Physics()->Body2D()->IsAwake());
}

// Children like to tap on the balloon.
TEST_F(TouchGameTest, TapsOnTheCoverPressNothingBehindIt) {
    LoadTown(true);
    auto* canvas = Content::Build(R"({"name": "canvas", "Canvas": {}, "children": [
        {"name": "button", "RectTransform": {"sizeDelta": [400, 400]}, "Image": {}, "Toggle": {"isOn": false}}]})");
    auto* button = canvas->Within<Toggle>().get();
    Put("a", {8, 8});
    Frame::Advance();
    Device::ReportPause(true);
    Device::ReportPause(false);
    Tell();
    for (auto* game = KTGameManager::Instance().get(); game->IsRestoring();) {
        for (int tap = 0; tap < 2; ++tap) {  // the second one still waits when the town is there
            for (Vector2 place : {Vector2(800, 450), Pixel({8, 8})}) {
                // The height tells the two places apart: finger 0 taps the button at 450, finger 1
                // the thing.
                int finger = place.y != 450;
                Input::Press(finger, place);
                Input::Release(finger);
            }
        }
        Frame::Advance();
    }
    // Taps that still wait get five frames in which they could show up. The single tap after that
    // proves that the button does work once the cover is gone.
    Frame::Advance(5);
    EXPECT_FALSE(button->IsOn());
    EXPECT_EQ(Tell(), "");
    Press({800, 450});
    Release();
    EXPECT_TRUE(button->IsOn());
}

TEST_F(TouchGameTest, ADamagedRecordLeavesAllOthers) {
    LoadTown(true);
    auto room = KTSaveManager::LocalPath().parent_path() / "Kitchen.roominfo";
    std::ofstream(room) << "saved";
    // A record is a line with its name and a line with its content. The first one breaks off in
    // the middle of a key and the second is whole, so loading has to go on past the damage, and
    // the kitchen's file must survive it.
    std::ofstream(KTSaveManager::LocalPath()) << "versioning\n{\"lastRe\nroomInformations\n{\"lastRoom\":\"Cellar\"}\n";
    LogCapture log;
    KTSaveManager::Instance()->Load();
    EXPECT_EQ(KTSaveManager::Instance()->roomInformations.lastRoom, "Cellar");
    EXPECT_TRUE(log.Has("versioning is damaged")) << log.All();
    EXPECT_TRUE(std::filesystem::exists(room));
}

TEST_F(TouchGameTest, AResetStartsAnewAndForgetsTheLastRoom) {
    Write("data/TestSounds.json", R"({"type": "KTSoundManager", "thisIsLumvik": "jingle"})");
    LoadTown(true);
    auto room = KTGameManager::SharedFolder() / "test" / "Kitchen.roominfo";
    std::ofstream(room) << "saved";
    Cameras().GoToRoom("Kitchen");
    Cameras().GoToRoom("Cellar");
    // A Ref can still be asked about its object after that is gone, which a plain pointer couldn't
    // be.
    Ref<KTGameManager> old = KTGameManager::Instance();
    ASSERT_EQ(KTSaveManager::Instance()->roomInformations.lastRoom, "Kitchen");
    // The reset works in two parts: the room's file goes and RESET is set at once, and within two
    // frames the new town is there and the mark is gone again.
    KTGameManager::Reset();
    EXPECT_FALSE(std::filesystem::exists(room));
    EXPECT_TRUE(Preferences::Has("RESET"));
    Frame::Advance(2);
    EXPECT_TRUE(old.WasDestroyed());
    EXPECT_EQ(Room(), "Start");
    EXPECT_FALSE(Preferences::Has("RESET"));
    EXPECT_LT(Jingle::SecondsSinceStart(), 0.2f) << "it begins anew, too";
    Frame::Advance(90);
    EXPECT_TRUE(KTGameManager::GameStarted());
    EXPECT_EQ(KTSaveManager::Instance()->roomInformations.lastRoom, "");
    EXPECT_EQ(KTSaveManager::Instance()->commonData.lastReset, 1);
}

}  // namespace
