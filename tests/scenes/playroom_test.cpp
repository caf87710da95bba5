/*
 * Plays the room "Playroom" as a player does, by touching, dragging and waiting, and checks what
 * the scene shows afterwards. Things are found by the path of their parents, so a thing that
 * changes its place gets a new path. Several tests follow the same course: act, check, call
 * OpenAgain, which stands for a restart, and check again that the state was kept. Pointers taken
 * before OpenAgain aren't used after it; the tests look things up anew. The last fixture opens a
 * small scene from JSON text instead of the room.
 */
#include "behaviours/containers/stackable.h"
#include "behaviours/town/heart.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/machine/state_machine.h"
#include "visit.h"

namespace {

struct Playroom : Visit {
    void SetUp() override { Open("Playroom"); }
    static std::string State(const std::string& path) { return At<StateMachineFSM>(path)->ActiveStateName(); }
};

TEST_F(Playroom, TheMonsterIsTicklishAndHungry) {
    auto feather = Take("Jar/Opening/Feather");
    // The feather isn't dropped yet. The sparkles have to show while the finger still holds it
    // over the monster.
    CarryTo(Place("Monster") + Vector2(0, 0.2f));
    auto sparkles = feather->transform->FindChild("Tip/Sparkles")->gameObject;
    EXPECT_TRUE(sparkles->ActiveSelf());
    Drop();
    // The drop may have put the feather under another parent, so its path is asked for by name.
    Take(PathOf("Feather"));
    Wait(0.1f);
    EXPECT_TRUE(sparkles->ActiveSelf()) << "where it was let go";
    EXPECT_EQ(State("Monster"), "Laugh");
    CarryTo("Jar/Opening");
    EXPECT_EQ(State("Monster"), "Smile");
    Drop();
    EXPECT_TRUE(IsThere("Jar/Opening/Feather"));

    // Only the first element spells out std::pair. The list's element type is deduced from it, and
    // the second pair of braces is converted to that type.
    for (auto [food, isEaten] : {std::pair("ice_lolly", true), {"carrot", false}}) {
        auto path = std::string("Things/Cubbies/Surface/") + food;
        auto thing = At<KTDraggableObject>(path);
        Put(path, "Monster/Mouth");
        // Food counts as eaten when the camera doesn't see it or its object is inactive. The
        // pointer was fetched before Put, as the old path may not lead to it any more.
        EXPECT_EQ(!thing->IsVisibleByCamera() || !thing->gameObject->ActiveInHierarchy(), isEaten) << food;
    }
    std::string jar = "Jar/Opening", floor = "Things/Floor";
    // The order matters: the second round takes the feather from where the first one left it, and
    // ends with it in the jar, where the next Take looks for it.
    for (auto& [from, to] : {std::pair(jar, floor), {floor, jar}}) {
        Put(from + "/Feather", to);
        OpenAgain();
        EXPECT_TRUE(IsThere(to + "/Feather"));
        EXPECT_FALSE(IsThere(from + "/Feather")) << "there is only one";
    }
    Take("Jar/Opening/Feather");
    CarryTo(Place("Monster") + Vector2(0, 0.2f));
    EXPECT_EQ(State("Monster"), "Laugh");
    EXPECT_TRUE(IsThere("Feather/Tip/Sparkles")) << "also after a restart";
}

TEST_F(Playroom, ACubbyIsNoPlaceForTowers) {
    std::string place = "Things/Cubbies/Yellow", basket = "Things/Block basket/Inside/";
    Put(basket + "block_yellow", place);
    for (auto* colour : {"block_red", "block_blue"}) {
        // This runs at the start of both rounds, so the second one also proves that block_yellow
        // is still in the cubby after a restart.
        EXPECT_TRUE(IsThere(place + "/block_yellow"));
        auto block = Take(basket + colour);
        CarryTo(place);
        Drop();
        EXPECT_FALSE(block->Get<KTEStackable>()->IsMember()) << colour;
        OpenAgain();
    }
}

TEST_F(Playroom, TheTrainWaitsForTheSignal) {
    auto train = At("Railway/Train")->transform;
    float start = train->Position().x;
    Touch("Railway/Train");
    Wait(2);
    EXPECT_EQ(train->Position().x, start);
    Touch("Railway/Signal");
    Touch("Railway/Train");
    Wait(5);
    float end = train->Position().x;
    EXPECT_GT(end, start + 5);

    OpenAgain();
    EXPECT_FLOAT_EQ(At("Railway/Train")->transform->Position().x, end);
    EXPECT_EQ(State("Railway/Signal"), "Green");
    // The signal isn't touched again. It is still green after the restart, so one tap sends the
    // train back to where it started.
    Touch("Railway/Train");
    Wait(5);
    EXPECT_FLOAT_EQ(At("Railway/Train")->transform->Position().x, start);
}

TEST_F(Playroom, APuzzleIsCelebratedWhenItIsFull) {
    for (auto* piece : {"piece_round", "piece_square", "piece_triangle"}) {
        EXPECT_FALSE(IsThere("Party"));
        Put(std::string("Things/Floor/") + piece, "Things/Puzzle");
    }
    EXPECT_TRUE(IsThere("Party"));
    Wait(1);
    OpenAgain();
    EXPECT_FALSE(IsThere("Party"));
    // The piece now lies under Round inside the puzzle. A restart with a full puzzle brings no
    // party, but putting a piece in again does.
    Put("Things/Puzzle/Round/piece_round", "Things/Puzzle");
    EXPECT_TRUE(IsThere("Party"));
}

TEST_F(Playroom, TheMonkeyHangsByItsFeetAndSleepsInItsCradle) {
    std::string cradle = "Things/Cradle/Mattress";
    for (int visit : {1, 2}) {
        SCOPED_TRACE("visit " + std::to_string(visit));
        // The grip decides how the monkey hangs: with an offset of 0.2 it is upside down and the
        // cradle refuses it, with 1.3 further down it is accepted.
        auto monkey = Take("Things/Floor/Monkey", Vector2(0, 0.2f));
        auto figure = monkey->transform->FindChild("Pictures/Figure");
        CarryTo(Place(cradle));
        // 180 and -180 degrees are the same turn, hence the absolute value.
        EXPECT_NEAR(std::abs(figure->LocalEuler().z), 180, 1);
        Drop();
        EXPECT_FALSE(At<KTSocket>(cradle)->Count()) << "it won't sleep like that";
        EXPECT_NEAR(figure->LocalEuler().z, 0, 1);

        Take(monkey->gameObject->Path(), Vector2(0, 1.3f));
        CarryTo(Place(cradle));
        Drop();
        EXPECT_EQ(At<KTSocket>(cradle)->Count(), 1);
        OpenAgain();
        Put(cradle + "/Monkey", "Things/Floor");
    }
    // There is no Drop here: the game restarts while the finger still holds the monkey.
    Take("Things/Floor/Monkey", Vector2(0, 0.2f));
    OpenAgain();
    Wait(0.5f);
    auto figure = FindThing("Monkey")->transform->FindChild("Pictures/Figure");
    EXPECT_NEAR(figure->LocalEuler().z, 0, 1) << "no finger holds its feet any more";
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
        Touch(Place("Things/Air/4"));
        EXPECT_EQ(bubbles(), 4);
        Wait(4);
        EXPECT_EQ(bubbles(), 5);
        OpenAgain();
    }
}

TEST_F(Playroom, TheMachineGivesOneBallAtATime) {
    auto press = [] {
        Press(Middle("Ball machine"));
        Ref<KTDraggableObject> ball = At<KTClickSpawner>("Ball machine")->SpawnedDraggable();
        // Subtracting (-0.5, 2) moves the finger half a unit to the right and two down. The result
        // of the press is null unless the ball ends above a placement collider.
        if (ball && ball->IsMoving()) Move(Middle("Ball machine") - Vector2(-0.5f, 2), 16);
        Release();
        Wait(1);
        return ball && ball->Above<KTPlacementCollider>() ? ball->gameObject : nullptr;
    };
    auto* ball = press();
    ASSERT_TRUE(ball);
    // A second press gives the same ball, not another one, while the first is out.
    EXPECT_EQ(press(), ball);
    std::string path = ball->Path();
    OpenAgain();
    EXPECT_FALSE(press()) << "it remembers";
    Put(path, "Ball machine");
    Touch("Ball machine");
    Wait(1);
    EXPECT_TRUE(IsThere("Things/Back/MachineBall")) << "a tap lets it fall out";
}

TEST_F(Playroom, StarsAndLanternsStayAsTheyWereTouched) {
    Touch("Night sky/Star");
    EXPECT_TRUE(IsThere("Night sky/Star/Lit"));
    auto color = [](const char* side) {
        return At<SpriteRenderer>(std::string("Things/Lanterns/") + side + "/Paper")->GetColor();
    };
    // The colour is read before the tap, so that it can be looked for on the other lantern
    // afterwards.
    auto left = color("Left");
    Touch("Things/Lanterns/Left");
    EXPECT_EQ(color("Right"), left) << "they swap their colours";

    OpenAgain();
    EXPECT_TRUE(IsThere("Night sky/Star/Lit"));
    EXPECT_EQ(color("Right"), left);
    Touch("Things/Lanterns/Right");
    EXPECT_EQ(color("Left"), left);
    Touch("Night sky/Star/Lit");
    EXPECT_FALSE(IsThere("Night sky/Star/Lit"));
}

TEST_F(Playroom, ABalloonRisesOutOfThePresent) {
    Touch("Present");
    // It has to stay constexpr, because the lambda below reads it without capturing it.
    constexpr float kCeiling = 6.7f;
    WaitUntil([] { return std::abs(Place("Present/Balloon").y - kCeiling) < 0.1f; }, 7);
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Floor/Wrapping paper")) << "its paper still lies there";
}

TEST_F(Playroom, TheBookTheMusicBoxAndHeartsAnswerAFinger) {
    Vector2 rightPage = Place("Picture book") + Vector2(1.45f, 0), crank = Place("Music box") + Vector2(0, 0.7f);
    Touch(rightPage);
    EXPECT_TRUE(IsThere("Picture book/Canvas/Book/Butterfly"));
    EXPECT_FALSE(IsThere("Picture book/Canvas/Book/Duck"));

    EXPECT_FALSE(IsThere("Music box/Dancer"));
    Touch(crank, 1.5f);
    EXPECT_TRUE(IsThere("Music box/Dancer"));

    for (int i = 0; i < 2; ++i) KTEHeart::GenereateHearts();
    Touch("Heart");
    WaitUntil([] { return !At<SpriteRenderer>("Heart")->Enabled(); }, 2);
}

struct HeartTest : Visit {};

TEST_F(HeartTest, IsFoundWhereItWasBefore) {
    Open(R"({"use": "playroom/Heart", "at": [3, 4]})");
    At("Heart")->transform->SetLocalPosition({9, 8, 0});  // on its way to the hearts bar
    OpenAgain();
    // The place where the heart was moved, (9, 8), is about 7.2 away from (3, 4), so this tells
    // clearly which of the two was kept.
    EXPECT_LT(Distance(Place("Heart"), {3, 4}), 0.01f);
}

}  // namespace
