/*
 * Tries out the spray wall, the speakers and the ramp of the skate park. The fixture opens the
 * place before each test, so the tests begin with their first action. Paint is judged by the alpha
 * of single pixels in the wall's picture, and riders and boards by the path under which they are
 * found: on the floor, on the ramp's moving part or in a board's seat. Press, Move and Release
 * drive a finger frame by frame where the way matters, with a second pointer for two cans.
 */
#include "behaviours/characters/character.h"
#include "heard.h"
#include "visit.h"

namespace {

struct SkatePark : Visit {
    void SetUp() override { Open("Skate park"); }
};

TEST_F(SkatePark, WhatWasSprayedIsThereAfterARestart) {
    // Samples one pixel, from 0 for a bare wall up to 255 for full paint. The texture is fetched
    // at each call, so the same check works on the wall that is loaded after the restart.
    auto alpha = [] {
        auto picture = At<SpriteRenderer>("Graffiti wall/Paint/Picture")->GetSprite()->texture;
        return int(picture->PixelAt(230, 185).a);
    };
    Vector2 middle = Place("Graffiti wall/Paint");
    EXPECT_EQ(alpha(), 0);
    Take("Things/Floor/Graffitispray green");
    Move(middle - Vector2(1, 0), 8);
    Move(middle + Vector2(1, 0), 8);
    Move(middle - Vector2(1, 0), 8);
    EXPECT_GT(alpha(), 200);
    // Brings the can down to the floor before letting go, away from the wall, so that it is not
    // sprayed any further.
    Move(Vector2(middle.x, 0.8f), 10);
    Release();
    Wait(1);
    OpenAgain();
    EXPECT_GT(alpha(), 200);
    middle = Place("Graffiti wall/Paint");
    Press(middle - Vector2(1, 0));
    // Rubs to the right, to the left and to the right again, since i % 2 is 0, 1 and 0.
    for (int i = 0; i < 3; ++i) Move(middle + Vector2(i % 2 ? -1 : 1, 0), 10);
    Release();
    EXPECT_LT(alpha(), 60) << "a finger rubs it off";
}

TEST_F(SkatePark, TheSpeakersPlayUntilSomebodyTapsThem) {
    EXPECT_TRUE(IsHeard("music/sports"));
    Touch("Things/Speakers");
    EXPECT_FALSE(IsHeard("music/sports"));
}

TEST_F(SkatePark, TwoCansSprayTwoSpots) {
    Vector2 middle = Place("Graffiti wall/Paint");
    Take("Things/Floor/Graffitispray green");
    Move(middle - Vector2(1.5f, 0), 8);
    // Pointer 1 takes the second can while the first is still held, so both spray at once, 1.5 to
    // either side of the middle.
    Press(Tour::Middle(At<KTDraggableObject>("Things/Floor/Graffitispray purple")), 1);
    Frame::Advance(9);
    Move(middle + Vector2(1.5f, 0), 8, 1);
    auto picture = At<SpriteRenderer>("Graffiti wall/Paint/Picture")->GetSprite()->texture;
    auto alpha = [&](int x) { return int(picture->PixelAt(x, 185).a); };
    int before = alpha(230);
    // The pointers move in turn, which would draw a line across the wall if both shared one last
    // position. The pixel at 230 lies between the two spots and must keep its alpha.
    for (int i = 0; i < 6; ++i) {
        Vector2 aside(i % 2 ? 0.1f : -0.1f, 0);
        Move(middle - Vector2(1.5f, 0) + aside, 2);
        Move(middle + Vector2(1.5f, 0) + aside, 2, 1);
    }
    EXPECT_EQ(alpha(230), before) << "no line leads from one to the other";
    Release(1);
    Drop();
}

TEST_F(SkatePark, WhoeverRidesABoardSkatesTheWholeRamp) {
    Put("Things/Floor/Ramp rider", "Things/Floor/Skateboard/Seat");
    ASSERT_TRUE(IsThere("Things/Floor/Skateboard/Seat/Ramp rider"));
    Vector2 ramp = Place("Things/Ramp");
    Take("Things/Floor/Skateboard", Vector2(0.5f, 0.1f));
    Move(ramp + Vector2(-1, 0.6f), 10);
    Release();
    Wait(0.2f);
    std::string board = "Things/Ramp/Run/Skateboard";
    ASSERT_TRUE(IsThere(board + "/Seat/Ramp rider"));
    float left = 0, right = 0, turned = 0;
    // Follows the board for 150 frames and keeps the extremes relative to the ramp. It has to pass
    // 3 to the left and 2 to the right, and the moving part must have turned on the way.
    for (int i = 0; i < 150; ++i) {
        Frame::Advance();
        float x = Place(board).x - ramp.x;
        left = std::min(left, x);
        right = std::max(right, x);
        turned = std::max(turned, std::abs(At("Things/Ramp/Run")->transform->Rotation().z));
    }
    EXPECT_LT(left, -3);
    EXPECT_GT(right, 2);
    EXPECT_GT(turned, 0.3f);
    Touch(Place("Things/Ramp") + Vector2(0, 0.5f));
    Wait(0.6f);
    auto rider = At<KTECharacterController>(board + "/Seat/Ramp rider");
    EXPECT_EQ(rider->charState(), CharState::Sitting);
    EXPECT_TRUE(IsHeard("street/ramp"));
    // The board turns as it rides, so the point to grab is given in its own space and converted at
    // the moment of the press.
    Press(At(board)->transform->TransformPoint({0.5f, 0.1f, 0}));
    Move(Place("Things/Ramp") + Vector2(6, -1.3f), 10);
    Release();
    Wait(1);
    EXPECT_EQ(rider->charState(), CharState::Standing) << "taken away in the middle of a trick";
    EXPECT_FALSE(IsHeard("street/ramp"));
    OpenAgain();
    EXPECT_EQ(FindThing("Ramp rider")->Get<KTECharacterController>()->charState(), CharState::Standing);
}

TEST_F(SkatePark, ABoardOnTheRampTakesARider) {
    Take("Things/Floor/Skateboard", Vector2(0.5f, 0.1f));
    Move(Place("Things/Ramp") + Vector2(-1, 0.6f), 10);
    Release();
    Wait(0.2f);
    std::string board = "Things/Ramp/Run/Skateboard";
    ASSERT_TRUE(IsThere(board));
    float start = Place(board).x;
    // The board is on the ramp first here and the rider comes second, so it must set off because
    // of the rider.
    Put("Things/Floor/Ramp rider", board + "/Seat");
    ASSERT_TRUE(IsThere(board + "/Seat/Ramp rider"));
    WaitUntil([&] { return Place(board).x > start + 2; }, 5);
}

// A ramp of another town, whose moving part is seen.
TEST_F(SkatePark, ARampThatSlidesOutOfViewLeavesItsBoard) {
    auto board = At<KTDraggableObject>("Things/Floor/Skateboard");
    // Gives the moving part a picture of its own, borrowed from the board, so that it can leave
    // the view as a visible thing would.
    At("Things/Ramp/Run")->Add<SpriteRenderer>()->SetSprite(board->Sprites()->MainSprite()->GetSprite());
    Wait(0.2f);
    Take("Things/Floor/Skateboard", Vector2(0.5f, 0.1f));
    Move(Place("Things/Ramp") + Vector2(-1, 0.6f), 10);
    Release();
    Wait(0.2f);
    ASSERT_TRUE(IsThere("Things/Ramp/Run/Skateboard"));
    for (float view : {12.f, -4.f}) {
        GoTo("Skate park", view);
        Wait(1);
        EXPECT_FALSE(IsThere("Things/Ramp/Run/Skateboard")) << view;
    }
}

TEST_F(SkatePark, WhoeverSkatesIsThrownOffWhenTheViewLeaves) {
    // Opens the place once more, this time with the park beside it. The board is then held while
    // the view goes from one place to the other, which is how it gets onto a ramp that it doesn't
    // belong to.
    Open("Skate park", {"Park"});
    GoTo("Park", -6);
    Take("Park/Things/Floor/Skateboard", Vector2(0.5f, 0.1f));
    GoTo("Skate park", -4);
    Move(Place("Things/Ramp") + Vector2(-1, 0.6f), 10);
    Release();
    Wait(0.3f);
    ASSERT_EQ(At<KTSocket>("Things/Ramp/Run")->Count(), 1) << "also on the board of another place";
    auto board = At<KTSocket>("Things/Ramp/Run")->FirstChild();
    Put("Things/Floor/Ramp rider", board->gameObject->Path() + "/Seat");
    Wait(1);
    GoTo("Park", 0);
    OpenAgain();
    Wait(1);
    EXPECT_EQ(At<KTSocket>("Things/Ramp/Run")->Count(), 0) << "nor does it catch them again";
    // The rider must have come off in the skate park and not have been taken along to the park,
    // where the view went.
    EXPECT_EQ(RoomOf(At("Ramp rider")->Get<KTECharacterController>()), "Skate park");
}

}  // namespace
