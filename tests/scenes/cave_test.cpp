/*
 * Plays through the cave with drags and waits: an axe is made and chops logs, a board is lit by
 * kindling, and its fire moves into the hearth, where it eats wood and roasts ham. The steps build
 * on one another, since a log is cut by a finished axe and not by its handle, and the hearth takes
 * the board while it burns. Things change their path when they move, so objects needed later are
 * held by reference.
 */
#include "behaviours/fire/fire.h"
#include "behaviours/food/food_item.h"
#include "visit.h"

namespace {

struct CaveTest : Visit {
    void SetUp() override { Open("Cave"); }

    static void MakeAxe() {
        Put(stones + "Stone blade", stones + "Axe/Parts");
        Put(stones + "Cord", stones + "Axe/Parts");
    }

    static bool LightBoard() {
        for (std::string thing : {"Stick", "Dry grass"}) Put(boards + thing, boards + "Fire board/Notch");
        Wait(1.5f);
        return At<KTEFire>(boards + "Fire board/Pictures/Fire")->IsBurning();
    }

    // Holds the axe so that its blade is over the log.
    static void HoldAxeOver(const std::string& log, float seconds) {
        Take(stones + "Axe");
        CarryTo(Middle(log) - Vector2(0.5f, 0.6f));
        Wait(seconds);
    }

    static bool IsRoasted(const std::string& ham) { return At<KTEFoodItem>(ham)->isCooked; }

    static inline const std::string floor = "Things/Floor/", stones = "Things/Stone table/Surface/",
                                    boards = "Things/Fire table/Surface/", spit = "Things/Hearth/Spit/",
                                    hearth = "Things/Hearth/FirePlace_Socket";
};

TEST_F(CaveTest, AnAxeOfAStoneAndACordChopsALog) {
    HoldAxeOver(floor + "Log 1", 2);
    Drop();
    ASSERT_TRUE(IsThere(floor + "Log 1")) << "that is only a handle";
    // The handle was let go beside the log, and MakeAxe looks for the axe on the stone table, so
    // it goes back there first.
    Put(floor + "Axe", Place(stones + "Cord") + Vector2(0.2f, 0.2f));
    MakeAxe();
    EXPECT_EQ(PictureOf(stones + "Axe/Pictures"), "cave/axe");
    OpenAgain();

    HoldAxeOver(floor + "Log 1", 0.5f);
    CarryTo(Vector2(1, 1));
    Wait(1);
    EXPECT_TRUE(IsThere(floor + "Log 1")) << "one blow is missing";
    // The half second from before is not enough, and the time away from the log adds nothing; in
    // OnlyAFireEatsWood 1.3 seconds in one go are enough.
    CarryTo(Middle(floor + "Log 1") - Vector2(0.5f, 0.6f));
    WaitUntilGone(floor + "Log 1/Pictures", 1.3f);
    Drop();
    EXPECT_TRUE(IsThere(floor + "Wood 1") && IsThere(floor + "Wood 2"));
    EXPECT_TRUE(IsThere(floor + "Log 2"));
}

TEST_F(CaveTest, OnlyAFireEatsWood) {
    MakeAxe();
    HoldAxeOver(floor + "Log 1", 1.3f);
    Drop();
    auto wood = At<KTDraggableObject>(floor + "Wood 1");
    Put(floor + "Wood 1", hearth);
    EXPECT_FALSE(wood->HaveASocketParent());
    EXPECT_TRUE(wood->Sprites()->Active());

    ASSERT_TRUE(LightBoard());
    Put(boards + "Fire board", hearth);
    OpenAgain();
    wood = At<KTDraggableObject>(floor + "Wood 2");
    Put(floor + "Wood 2", hearth);
    // The reference turns false once its object is destroyed, so this tells that the fire has used
    // up the wood.
    EXPECT_FALSE(wood) << "more is in the logs";
    WaitUntilGone(hearth + "/Fire", 16);  // a restart doesn't feed it
}

TEST_F(CaveTest, AFireRoastsTheHam) {
    auto board = At<KTDraggableObject>(boards + "Fire board");
    auto fire = At<KTEFire>(boards + "Fire board/Pictures/Fire");
    // Held as objects, because light() runs twice and asks for their paths anew.
    auto kindling = {At(boards + "Stick"), At(boards + "Dry grass")};
    auto light = [&] {
        for (auto* thing : kindling) Put(thing->Path(), board->gameObject->Path() + "/Notch");
        Wait(1.5f);
        return fire->IsBurning();
    };
    Take(boards + "Fire board");
    CarryTo(hearth);
    Drop();
    EXPECT_FALSE(IsThere(hearth + "/Fire")) << "it doesn't burn";
    // Back on the table, since the Put after lighting finds the board there by its path.
    Put(board->gameObject->Path(), Place("Things/Fire table") + Vector2(-0.6f, 1.3f));
    EXPECT_TRUE(light());

    Put(boards + "Fire board", hearth);
    EXPECT_TRUE(IsThere(hearth + "/Fire"));
    WaitUntil([&] { return IsRoasted(spit + "Ham"); }, 2);
    WaitUntil([&] { return !fire->IsBurning(); }, 16);
    EXPECT_FALSE(IsThere(hearth + "/Fire")) << "it is back on its board";
    Wait(20);
    EXPECT_TRUE(light());
    board->DestroyMe();
    Wait(25);
    ASSERT_TRUE(IsThere(boards + "Fire board"));
    EXPECT_FALSE(fire->IsBurning()) << "what was thrown away comes back as new";
}

}  // namespace
