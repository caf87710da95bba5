/*
 * Acts out sowing, picking and napping in the room "Allotment" with simulated touches, and checks
 * what stays, grows or comes back. The fixture opens that room together with "Meadow" and
 * "Gadgets" before each test, and the tests then reach things by their path. The steps of a test
 * build on each other: Wait gives the scene time to grow or refill, and OpenAgain in the middle
 * checks that the state outlasts a restart.
 */
#include "behaviours/garden/seed_packet.h"
#include "behaviours/garden/sprout.h"
#include "visit.h"

namespace {

struct Allotment : Visit {
    void SetUp() override { Open("Allotment", {"Meadow", "Gadgets"}); }
};

TEST_F(Allotment, AUsedUpPacketComesBackFull) {
    std::string packet = "Things/Shelf/Surface/New packets/Place/Sunbells";
    Put(packet, Place("Things/Pot/Earth") + Vector2(0, 0.4f));
    Wait(2);
    EXPECT_FALSE(IsThere(packet));
    // With the 2 seconds above this makes 18 in all, by which time the packet lies at its old path
    // again with its one seed.
    Wait(16);
    EXPECT_EQ(At<KTESeeds>(packet)->numberOfSeeds, 1);
    auto flower = At("Things/Pot/Earth")->Within<KTDraggableObject>();
    ASSERT_TRUE(flower);
    flower->DestroyMe();
    Frame::Advance(2);
    EXPECT_FALSE(flower) << "there are always new ones";
}

TEST_F(Allotment, AStartedPacketGrowsBackFull) {
    // Looks the packet up at each use, so that no pointer is kept across OpenAgain or DestroyMe.
    auto packet = [] { return GameObject::Find("Seed packet"); };
    int full = packet()->Get<KTESeeds>()->numberOfSeeds;
    for (std::string bed : {"Left", "Right"}) {
        Put(packet()->Path(), Place("Things/Bed/" + bed) + Vector2(0, 0.5f));
        Wait(3);
        EXPECT_EQ(packet()->Get<KTESeeds>()->numberOfSeeds, full - 1) << bed;
        // The second round expects full - 1 again, not full - 2, so reopening has to fill the
        // packet. It happens only after the left bed, so the packet destroyed below is still one
        // seed short.
        if (bed == "Left") OpenAgain();
    }
    packet()->Get<KTDraggableObject>()->DestroyMe();
    EXPECT_EQ(packet()->Get<KTESeeds>()->numberOfSeeds, full);
}

TEST_F(Allotment, WhatWasSownCanBePickedAfterARestart) {
    Put("Things/Shelf/Surface/New packets/Place/Sunbells", Place("Things/Pot/Earth") + Vector2(0, 0.4f));
    auto flower = [] { return At("Things/Pot/Earth")->Within<KTESprout>()->Within<KTDraggableObject>(); };
    Wait(1);
    ASSERT_FALSE(flower());
    // Reopened one second after sowing, while there is nothing to pick yet, so the growth has to
    // go on after the restart.
    OpenAgain();
    Wait(16);
    EXPECT_TRUE(flower());
}

TEST_F(Allotment, PickedFlowersDontFillTheGarden) {
    for (int bunch = 0; bunch < 7; ++bunch) {
        Put(GameObject::Find("Seed packet")->Path(), Place("Things/Bed/Left") + Vector2(0, 0.5f));
        Wait(16);
        auto plant = At("Things/Bed/Left")->Within<KTESprout>();
        ASSERT_EQ(plant->gameObject->AllWithin<KTDraggableObject>().size(), 3u);
        // Ends because each Put takes a flower out of the plant.
        while (auto flower = plant->Within<KTDraggableObject>())
            Put(flower->gameObject->Path(), OnFloor(float(bunch) - 8, 0.9f));
        Touch(plant->gameObject->Path() + "/Remove");
        Wait(20);
        if (bunch == 4) OpenAgain();
    }
    auto isFlower = [](auto* thing) { return thing->GetName().starts_with("Bellflower"); };
    // Seven bunches of three make 21, so at least seven must have gone by now.
    EXPECT_LT(std::ranges::count_if(GameObject::FindAll<KTDraggableObject>(), isFlower), 15) << "21 were picked";
}

TEST_F(Allotment, WhoeverNapsKeepsTheMat) {
    std::string mat = "Things/Floor/Mat";
    auto canBeTaken = [](const std::string& thing) { return At<KTDraggableObject>(thing)->Enabled(); };
    Take("Gadgets/Things/Floor/Assistant");
    GoTo("Allotment", 0);
    CarryTo(mat + "/Bed");
    Drop();
    // The first visit checks the nap as it began, the second after a reopening.
    for (int visit : {1, 2}) {
        SCOPED_TRACE("visit " + std::to_string(visit));
        EXPECT_TRUE(IsThere(mat + "/Blanket"));
        EXPECT_FALSE(canBeTaken(mat) || canBeTaken(mat + "/Head/Pillow"));
        OpenAgain();
    }
    Put(mat + "/Bed/Assistant", Place("Things/Pump") + Vector2(0, -1.2f));
    EXPECT_FALSE(IsThere(mat + "/Blanket"));
    EXPECT_TRUE(canBeTaken(mat + "/Head/Pillow"));

    Vector2 place = Place(mat);
    Take(mat);
    CarryTo(place + Vector2(0.4f, 0.1f));
    EXPECT_TRUE(IsThere("Things/Pressed grass"));
    Drop();
    EXPECT_FALSE(IsThere("Things/Pressed grass"));
}

TEST_F(Allotment, APillowThatAFingerHoldsWhileSomebodyLiesDownCanBeTakenAgain) {
    std::string pillow = "Things/Floor/Mat/Head/Pillow";
    Take("Things/Floor/Gardener");
    CarryTo("Things/Floor/Mat/Bed");
    // Finger 1 must be on the pillow before the first finger drops the gardener; that overlap is
    // what is tested.
    Press(Place(pillow) + Vector2(-0.3f, 0.2f), 1);
    Frame::Advance();
    Drop();
    Wait(1);
    ASSERT_TRUE(IsThere("Things/Floor/Mat/Bed/Gardener"));
    Move(Place("Things/Pump") + Vector2(0, -1.2f), 10, 1);
    Release(1);
    Wait(1);
    // The path leads straight to the floor, so a pillow still under the mat's head is not found.
    auto* loose = GameObject::Find("Allotment/Things/Floor/Pillow").get();
    ASSERT_TRUE(loose);
    EXPECT_TRUE(loose->Get<KTDraggableObject>()->Enabled());
}

}  // namespace
