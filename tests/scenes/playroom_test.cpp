#include <gtest/gtest.h>

#include "behaviours/generic/heart.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/scene.h"

namespace {

// The toys of the playroom, as a child finds out what they do.
class Playroom : public testing::Test {
  protected:
    void SetUp() override {
        Camera::SetScreenSize({1280, 720});
        Scene::Load("Town");
        for (int i = 0; i < 300 && !KTGameManager::GameStarted(); ++i) Frame::Advance();
        ASSERT_TRUE(KTGameManager::GameStarted());
        Frame::Advance(30);
    }
    void TearDown() override { EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All(); }
    void OpenAgain() {
        Device::ReportPause(true);
        Frame::Reset();
        SetUp();
    }

    static GameObject* At(const std::string& path) {
        auto* object = GameObject::Find("Playroom/" + path);
        if (!object) throw std::runtime_error("there is no " + path);
        return object;
    }
    static bool IsThere(const std::string& path) { return GameObject::Find("Playroom/" + path); }
    static std::string State(const std::string& path) { return At(path)->Get<StateMachineFSM>()->ActiveStateName(); }
    static Vector2 Middle(const std::string& path) { return At(path)->Get<Collider2D>()->GetBounds().center; }

    static Vector2 Pixel(Vector2 place) { return KTCameraManager::Instance()->GameCamera()->WorldToScreen(place); }
    static void Press(Vector2 place) {
        auto* room = KTGeneralGameManager::Instance()->ReturnReferencedRoom("Playroom");
        KTCameraManager::Instance()->GoToRoom(*room, InverseLerp(room->leftLimit, room->rightLimit, place.x));
        Frame::Advance();
        Input::Press(0, Pixel(place));
        Frame::Advance();
    }
    static void Release() {
        Input::Release(0);
        Frame::Advance(3);
    }
    static void Tap(Vector2 place) { Press(place), Release(); }
    static void Touch(const std::string& path) { Tap(Middle(path)); }

    // Lifts it by a point so high above where it stands.
    static void Take(GameObject* thing, float height = 0.3f) {
        Press(Vector2(thing->transform->Position()) + Vector2(0, height));
        Frame::Advance(10);
        ASSERT_TRUE(thing->Get<KTDraggableObject>()->IsMoving()) << thing->Path();
    }
    static void CarryTo(GameObject* thing, Vector2 place) {
        for (int frames = 16; frames > 0; --frames) {
            Vector2 finger = KTCameraManager::Instance()->GameCamera()->ScreenToWorld(Input::Touches()[0].position);
            Input::Move(0, Pixel(finger + (place - Vector2(thing->transform->Position())) / float(frames)));
            Frame::Advance();
        }
        Frame::Advance(3);
    }
    static void Drop() {
        Release();
        Frame::Advance(30);
    }
    static void Put(GameObject* thing, const std::string& where) {
        Take(thing);
        CarryTo(thing, Middle(where));
        Drop();
    }

    LogCapture log;
};

TEST_F(Playroom, TheMonsterIsTicklishAndHungry) {
    auto* feather = At("Jar/Opening/Feather");
    Take(feather, 0.9f);
    CarryTo(feather, At("Monster")->transform->Position() + Vector3(0, 0.2f));
    EXPECT_EQ(State("Monster"), "Laugh");
    EXPECT_TRUE(feather->transform->FindChild("Tip/Sparkles")->gameObject->ActiveSelf());
    CarryTo(feather, At("Jar/Opening")->transform->Position() + Vector3(0, 0.2f));
    EXPECT_EQ(State("Monster"), "Smile");
    Drop();
    EXPECT_TRUE(IsThere("Jar/Opening/Feather"));

    for (auto [food, isEaten] : {std::pair("ice_lolly", true), {"carrot", false}}) {
        auto* thing = At(std::string("Things/Cubbies/Surface/") + food);
        Put(thing, "Monster/Mouth");
        EXPECT_EQ(!thing->Get<KTDraggableObject>()->IsVisibleByCamera() || !thing->ActiveInHierarchy(), isEaten)
            << food;
    }
    Put(feather, "Things/Floor");
    OpenAgain();
    EXPECT_TRUE(IsThere("Jar/Opening/Feather"));
    auto things = GameObject::FindAll<KTDraggableObject>();
    EXPECT_EQ(std::count_if(things.begin(), things.end(), [](auto* thing) { return thing->GetName() == "Feather"; }),
              1);
}

TEST_F(Playroom, TheTrainWaitsForTheSignal) {
    auto train = At("Railway/Train")->transform;
    float start = train->Position().x;
    Touch("Railway/Train");
    Frame::Advance(60);
    EXPECT_EQ(train->Position().x, start);
    Touch("Railway/Signal");
    Touch("Railway/Train");
    Frame::Advance(150);
    float end = train->Position().x;
    EXPECT_GT(end, start + 5);

    OpenAgain();
    EXPECT_FLOAT_EQ(At("Railway/Train")->transform->Position().x, end);
    EXPECT_EQ(State("Railway/Signal"), "Green");
    Touch("Railway/Train");
    Frame::Advance(150);
    EXPECT_FLOAT_EQ(At("Railway/Train")->transform->Position().x, start);
}

TEST_F(Playroom, APuzzleIsCelebratedWhenItIsFull) {
    for (auto* piece : {"piece_round", "piece_square", "piece_triangle"}) {
        EXPECT_FALSE(IsThere("Party"));
        Put(At(std::string("Things/Floor/") + piece), "Things/Puzzle");
    }
    EXPECT_TRUE(IsThere("Party"));
    OpenAgain();
    EXPECT_FALSE(IsThere("Party"));
    Put(At("Things/Puzzle/Round/piece_round"), "Things/Puzzle");
    EXPECT_TRUE(IsThere("Party"));
}

TEST_F(Playroom, TheMonkeyHangsByItsFeetAndSleepsInItsCradle) {
    auto* monkey = At("Things/Floor/Monkey");
    for (int visit : {1, 2}) {
        SCOPED_TRACE("visit " + std::to_string(visit));
        auto figure = monkey->transform->FindChild("Pictures/Figure");
        auto cradle = At("Things/Cradle/Mattress");
        Take(monkey, 0.2f);
        CarryTo(monkey, cradle->transform->Position());
        EXPECT_NEAR(std::abs(figure->LocalEuler().z), 180, 1);
        Drop();
        EXPECT_FALSE(cradle->Get<KTSocket>()->Count()) << "it won't sleep like that";
        EXPECT_NEAR(figure->LocalEuler().z, 0, 1);

        Take(monkey, 1.3f);
        CarryTo(monkey, cradle->transform->Position());
        Drop();
        EXPECT_EQ(cradle->Get<KTSocket>()->Count(), 1);
        OpenAgain();
        monkey = At("Things/Cradle/Mattress/Monkey");
        Take(monkey, 0);
        CarryTo(monkey, Middle("Things/Cradle/Mattress") + Vector2(2, 0));
        Drop();
    }
}

TEST_F(Playroom, BubblesAreBlownForEver) {
    auto bubbles = [] {
        int count = 0;
        for (int i = 1; i <= 5; ++i) count += At("Things/Air/" + std::to_string(i))->transform->ChildCount();
        return count;
    };
    for (int visit : {1, 2}) {
        SCOPED_TRACE("visit " + std::to_string(visit));
        EXPECT_EQ(bubbles(), 5);
        Tap(At("Things/Air/4")->transform->Position());
        Frame::Advance(2);
        EXPECT_EQ(bubbles(), 4);
        Frame::Advance(4 * 30);
        EXPECT_EQ(bubbles(), 5);
        OpenAgain();
    }
}

TEST_F(Playroom, TheMachineGivesOneBallAtATime) {
    auto press = [] {
        Press(Middle("Ball machine"));
        Ref<KTDraggableObject> ball = At("Ball machine")->Get<KTClickSpawner>()->SpawnedDraggable();
        if (ball && ball->IsMoving()) CarryTo(ball->gameObject, Middle("Ball machine") - Vector2(-0.5f, 2));
        Drop();
        return ball && ball->Above<KTPlacementCollider>() ? ball->gameObject : nullptr;
    };
    auto* first = press();
    ASSERT_TRUE(first);
    EXPECT_EQ(press(), first);
    const std::string path = first->Path();
    OpenAgain();
    EXPECT_FALSE(press()) << "it remembers";
    Put(GameObject::Find(path), "Ball machine");
    EXPECT_TRUE(press());
}

TEST_F(Playroom, TouchesAreAnswered) {
    Touch("Night sky/Star");
    EXPECT_TRUE(IsThere("Night sky/Star/Lit"));
    auto color = [](const char* side) {
        return At(std::string("Things/Lanterns/") + side + "/Paper")->Get<SpriteRenderer>()->GetColor();
    };
    auto left = color("Left");
    Touch("Things/Lanterns/Left");
    EXPECT_EQ(color("Right"), left);

    Touch("Present");
    Frame::Advance(200);
    EXPECT_NEAR(At("Present/Balloon")->transform->Position().y, 6.7f, 0.1f);

    Vector2 book = At("Picture book")->transform->Position();
    Tap(book + Vector2(1.45f, 0));
    Frame::Advance(3);
    EXPECT_TRUE(IsThere("Picture book/Canvas/Book/Butterfly"));
    EXPECT_FALSE(IsThere("Picture book/Canvas/Book/Duck"));

    Press(Vector2(At("Music box")->transform->Position()) + Vector2(0, 0.7f));
    EXPECT_FALSE(IsThere("Music box/Dancer"));
    Frame::Advance(45);
    Release();
    EXPECT_TRUE(IsThere("Music box/Dancer"));

    for (int i = 0; i < 2; ++i) KTEHeart::GenereateHearts();
    Touch("Heart");
    Frame::Advance(60);
    EXPECT_FALSE(At("Heart")->Get<SpriteRenderer>()->Enabled());

    OpenAgain();
    EXPECT_TRUE(IsThere("Night sky/Star/Lit"));
    EXPECT_EQ(color("Right"), left);
    Touch("Things/Lanterns/Right");
    EXPECT_EQ(color("Left"), left);
    EXPECT_FALSE(IsThere("Things/Floor/Wrapping paper"));
    EXPECT_TRUE(IsThere("Jar/Opening/Feather"));
    Touch("Night sky/Star/Lit");
    EXPECT_FALSE(IsThere("Night sky/Star/Lit"));
}

}  // namespace
