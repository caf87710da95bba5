/*
 * Plays the fair scene by touch: the joust, the darts, the catapult and the things from the
 * newspaper stand. FairTest opens the scene before each test and holds the paths that the tests
 * share. A path tells where a thing is, so finding it at the expected path proves that it was
 * accepted there or came back.
 */
#include "behaviours/characters/character.h"
#include "engine/animate/animator.h"
#include "visit.h"

namespace {

struct FairTest : Visit {
    void SetUp() override { Open("Fair"); }

    static void Mount() {
        Put(girl, joust + "Blue horse/Saddle");
        Put(boy, joust + "Red horse/Saddle");
    }

    static void SoundGong() { Touch(joust + "Gong"); }
    static bool IsSeen(const std::string& picture) { return At<SpriteRenderer>(picture)->Enabled(); }
    // Relative to the parent, not to the scene, and rounded to whole degrees so that EXPECT_EQ can
    // compare it.
    static float TurnOf(const std::string& thing) { return std::round(At(thing)->transform->LocalEuler().z); }

    // The order matters: girl, boy and rider are built from floor and joust. Once the knight sits
    // on the blue horse, she is found at rider and no longer at girl.
    static inline const std::string floor = "Things/Floor/", joust = "Things/Joust/", girl = floor + "Knight",
                                    boy = floor + "Balloon seller", rider = joust + "Blue horse/Saddle/Knight",
                                    counter = "Things/Newspaper stand/Counter/";
};

TEST_F(FairTest, TwoRidersChargeAtEachOtherAndRideHome) {
    SoundGong();
    Wait(0.3f);
    Vector2 home = Place(joust + "Blue horse");
    Put(girl, joust + "Blue horse/Saddle");
    SoundGong();
    Wait(0.3f);
    EXPECT_EQ(Place(joust + "Blue horse"), home) << "one can't joust alone";

    Put(boy, joust + "Red horse/Saddle");
    SoundGong();
    Wait(0.6f);
    EXPECT_LT(Distance(Place(joust + "Blue horse"), Place(joust + "Left impact")), 0.5f);
    EXPECT_NE(IsSeen(joust + "Blue cup"), IsSeen(joust + "Red cup")) << "one of them has won";
    // Interrupts the duel. The horses must ride home all the same, and the rider can't be taken so
    // soon after the clash.
    UseAnotherApp();
    Wait(0.2f);
    EXPECT_FALSE(At<KTDraggableObject>(rider)->Physics()->DraggableCollider()->Enabled());
    Wait(3);
    EXPECT_LT(Distance(Place(joust + "Blue horse"), home), 0.01f);
    Wait(2);
    EXPECT_FALSE(IsSeen(joust + "Blue cup") || IsSeen(joust + "Red cup"));
    Put(rider, Vector2(-5, 1));
    EXPECT_TRUE(IsThere(girl));
}

TEST_F(FairTest, ADuelThatWasSavedIsOver) {
    Vector2 home = Place(joust + "Blue horse");
    Mount();
    SoundGong();
    Wait(0.4f);
    OpenAgain();
    // Exactly equal, not just near: loading puts the horse at home instead of letting it ride on.
    EXPECT_EQ(Place(joust + "Blue horse"), home);
    Put(rider, Vector2(-5, 1));
    EXPECT_TRUE(IsThere(girl));
}

TEST_F(FairTest, ALancePointsAheadOnAHorse) {
    std::string hand = "/Pictures/Right hand", lance = hand + "/Red lance";
    Put(floor + "Red lance", girl + hand);
    EXPECT_EQ(TurnOf(girl + lance), 90);
    Put(girl, joust + "Blue horse/Saddle");
    EXPECT_EQ(TurnOf(rider + lance), 10) << "towards the red horse";
    OpenAgain();
    EXPECT_EQ(TurnOf(rider + lance), 10) << "also after a restart";
    // So far she held the lance before she mounted. Now it comes into her hand on horseback, which
    // must turn it to 10 as well.
    Put(rider + lance, Vector2(0, 0.8f));
    Put(floor + "Red lance", rider + hand);
    EXPECT_EQ(TurnOf(rider + lance), 10);
    Put(rider, Vector2(-5, 1));
    EXPECT_EQ(TurnOf(girl + lance), 90);
}

TEST_F(FairTest, ADartSticksInTheBoard) {
    std::string stall = "Things/Dart stall/", board = stall + "Darts board";
    Put(stall + "Counter/Red dart", Middle(board));
    Vector2 place = Place(board + "/Red dart");
    EXPECT_LT(Distance(place, Place(board)), 0.8f);
    OpenAgain();
    EXPECT_LT(Distance(Place(board + "/Red dart"), place), 0.05f);
    auto dart = At<KTDraggableObject>(board + "/Red dart");
    // Two units from the middle is well outside the 0.8 within which the first dart stuck.
    Put(board + "/Red dart", Place(board) + Vector2(-2, 0));
    EXPECT_LT(dart->WorldPosition().y, 2) << "it missed";
}

TEST_F(FairTest, TheCatapultThrowsWhatLiesInItsSpoon) {
    std::string catapult = "Things/Catapult", spoon = catapult + "/Spoon";
    auto stone = At<KTDraggableObject>(spoon + "/Stone");
    float from = stone->WorldPosition().x;
    Touch(catapult);
    Wait(3);
    EXPECT_FALSE(At<KTSocket>(spoon)->Contains(stone));
    EXPECT_GT(stone->WorldPosition().x, from + 3);
    Touch(catapult);
    WaitUntilThere(catapult + "/Arm/1", 1);  // it is at rest again
    Put(stone->gameObject->Path(), spoon);
    EXPECT_TRUE(At<KTSocket>(spoon)->Contains(stone));
}

TEST_F(FairTest, ANewspaperIsReadWithBothHands) {
    auto paper = At<KTDraggableObject>(counter + "Newspaper");
    // Captures paper by reference, so after the restart it reads the newspaper that was looked up
    // anew. The lambda below finds its socket at each call and needs no such care.
    auto look = [&] { return paper->gameObject->AllWithin<SpriteRenderer>().back()->GetSprite()->GetName(); };
    auto hand = [] { return At<KTSocket>(girl + "/Pictures/Left hand"); };
    std::string read = girl + "/Pictures/Accessory/Newspaper";
    auto binoculars = At<KTDraggableObject>(counter + "Binoculars");
    Put(counter + "Binoculars", girl + "/Pictures/Left hand");
    Take(counter + "Newspaper");
    CarryTo(girl + "/Pictures/Right hand");
    EXPECT_EQ(look(), "fair/paper_held");
    CarryTo(girl + "/Pictures/Accessory");
    Drop();
    EXPECT_EQ(look(), "fair/paper_open");
    EXPECT_EQ(hand()->Count(), 0);
    EXPECT_TRUE(IsThere(binoculars->gameObject->Path() + "/Pictures/Lying")) << "she has let go of them";
    EXPECT_FALSE(hand()->Collider()->Enabled());
    OpenAgain();
    paper = At<KTDraggableObject>(read);
    EXPECT_EQ(look(), "fair/paper_open");
    Put(read, Vector2(-2, 1));
    EXPECT_EQ(look(), "fair/paper");
    EXPECT_TRUE(hand()->Collider()->Enabled());
}

TEST_F(FairTest, BinocularsBlinkAtTheEyes) {
    Put(counter + "Binoculars", girl + "/Pictures/Glasses");
    std::string worn = girl + "/Pictures/Glasses/Binoculars/Pictures/";
    EXPECT_TRUE(IsThere(worn + "At the eyes") && !IsThere(worn + "Lying"));
    int blinks = 0;
    for (int frame = 0; frame < 10 * 30; ++frame) {
        Frame::Advance();
        blinks += PictureOf(worn + "At the eyes/Eyes") == "fair/eyes_shut";
    }
    // 300 frames at 30 a second are 10 s. Two blinks of 0.2 s make 2 * 6 = 12 frames, and a
    // tolerance of 3 rules out one blink (6) or three (18).
    EXPECT_NEAR(blinks, 12, 3) << "two times, for a fifth of a second";
}

TEST_F(FairTest, TheBalloonFliesBackToItsPost) {
    std::string balloon = "Things/Newspaper stand/Post/Top/Balloon";
    Put(balloon, Vector2(2, 5));
    Wait(1);
    EXPECT_TRUE(IsThere(balloon));
    Put(balloon, girl + "/Pictures/Left hand");
    EXPECT_TRUE(IsThere(girl + "/Pictures/Left hand/Balloon"));
    // Nobody touches the balloon here: the newspaper takes both hands, so the left one lets go and
    // the balloon returns by itself.
    Put(counter + "Newspaper", girl + "/Pictures/Accessory");
    Wait(1);
    EXPECT_TRUE(IsThere(balloon)) << "she needs both hands";
}

}  // namespace
