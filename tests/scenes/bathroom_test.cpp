/*
 * Uses the things of the bathroom like a visitor: the toilet and its lid, paper, shower, basin,
 * tubs and a pile of clothes. The fixture Bathroom opens the finished room, while the others build
 * small scenes from content with just what a case needs. A thing gets a new path when it is put
 * somewhere, so the steps name it by the place that took it. After OpenAgain objects are looked up
 * anew. Waits give lids, water and falling things the time they need.
 */
#include "behaviours/bathroom/toilet_paper.h"
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "engine/scene/content.h"
#include "visit.h"

namespace {

struct Bathroom : Visit {
    void SetUp() override {
        Open("Bathroom");
        Wait(1);
    }

    std::string toilet = "Things/Toilet/", girl = "Things/Floor/Schoolgirl";
};

TEST_F(Bathroom, TheToiletIsOpenedUsedAndFlushed) {
    Put("Things/Floor/Duck", toilet + "Bowl");
    EXPECT_FALSE(IsThere(toilet + "Bowl/Duck")) << "the lid is shut";
    Put("Duck", Place("Things/Bath") + Vector2(0, -1.3f));
    Touch(toilet + "Lid");
    WaitUntilThere(toilet + "Lid/1", 0.8f);
    EXPECT_FALSE(IsThere(toilet + "Cover/4"));

    Put(girl, Place(toilet + "Seat"));
    ASSERT_TRUE(IsThere(toilet + "Seat/Schoolgirl"));
    OpenAgain();
    Wait(1);
    ASSERT_TRUE(IsThere(toilet + "Seat/Schoolgirl")) << "it was left open";
    EXPECT_FALSE(At<Collider2D>(toilet + "Lid")->Enabled()) << "nobody closes it meanwhile";
    // Lifting her off the seat is what flushes, and the swirl must end within two seconds.
    Take(toilet + "Seat/Schoolgirl");
    EXPECT_TRUE(IsThere(toilet + "Flush/Swirl"));
    WaitUntilGone(toilet + "Flush/Swirl", 2);
    CarryTo(Place("Things/Bath") + Vector2(-3, -1.3f));
    Drop();
    Touch(toilet + "Lid");
    WaitUntilThere(toilet + "Cover/4", 0.8f);
    // A shut toilet offers no seat: its collider goes off with the lid, as the lid's did while she
    // sat there.
    EXPECT_FALSE(At<Collider2D>(toilet + "Seat")->Enabled());
    Touch(toilet + "Flush");
    OpenAgain();
    EXPECT_FALSE(IsThere(toilet + "Flush/Swirl")) << "the water is gone meanwhile";
}

TEST_F(Bathroom, WhatFellIntoTheBowlComesOutAgain) {
    Touch(toilet + "Lid");
    Wait(0.8f);
    Put("Things/Floor/Duck", Place(toilet + "Bowl"));
    ASSERT_TRUE(IsThere(toilet + "Bowl/Duck"));
    Touch(Place(toilet + "Lid") + Vector2(0.6f, 0.6f));
    WaitUntilThere(toilet + "Cover/4", 0.8f);
    OpenAgain();
    Wait(1);
    Touch(Place(toilet + "Lid") + Vector2(0.6f, 0.6f));
    Wait(0.8f);
    Put(toilet + "Bowl/Duck", Place("Things/Bath") + Vector2(0, -1.3f));
    EXPECT_TRUE(IsThere("Things/Floor/Duck"));
}

TEST_F(Bathroom, ABrushGoesUpAndDownInTheBowl) {
    Touch(toilet + "Lid");
    Wait(0.8f);
    Take("Things/Brush holder/Inside/Toiletbrush");
    Vector2 seat = Place(toilet + "Seat");
    CarryTo(seat);
    auto* brush = At(toilet + "Toiletbrush")->transform;
    Move(Finger() + Vector2(0.3f, -0.6f), 6);
    // The finger has gone 0.3 to the side, yet the brush keeps to the middle of the seat.
    EXPECT_EQ(Vector2(brush->Position()), Vector2(seat.x, 3.1f)) << "it is as deep in as it goes";
    Move(Finger() + Vector2(0, 5), 6);
    EXPECT_GT(brush->Position().y, seat.y + 2);
    Drop();
}

TEST_F(Bathroom, TheRackIsFullOfPaperAgainAfterAWhile) {
    auto rolls = [] {
        int full = 0;
        for (auto* place : {"1", "2", "3"})
            full += bool(At(std::string("Things/Paper rack/") + place)->Within<KTEToiletPaper>());
        return full;
    };
    Wait(2);
    EXPECT_EQ(rolls(), 3);
    Put("Things/Paper rack/2/Roll 2", Middle("Things/Bin"));
    EXPECT_EQ(rolls(), 2);
    WaitUntil([&] { return rolls() == 3; }, 4);

    std::string rod = "Things/Paper holder/Rod";
    auto roll = At<KTDraggableObject>("Things/Paper rack/1/Roll 1");
    Put("Things/Paper rack/1/Roll 1", rod);
    // Four pulls below the rod leave sheets lying about. Once the roll itself is thrown away, its
    // place in the rack must be filled all the same.
    for (int i = 0; i < 4; ++i) {
        Press(Middle(rod) + Vector2(0, -0.4f));
        Release();
        Wait(1);
    }
    Put(roll->gameObject->Path(), Middle("Things/Bin"));
    WaitUntil([&] { return rolls() == 3; }, 4);  // though its sheets lie about
}

TEST_F(Bathroom, WhoHoldsABroomStandsOnTheirOwnFeet) {
    auto ground = [&](const std::string& person) {
        // Where the body touches the ground, counted from the person's position. A broom that
        // hangs lower than the feet mustn't change it, also after a restart.
        return At<KTDraggableObject>(person)->Physics()->SupportBottom() - Place(person).y;
    };
    std::string baby = "Things/Changing table/Surface/Baby";
    float feet = ground(baby);
    Put("Things/Floor/Broom", Middle(baby + "/Pictures/Left hand"));
    ASSERT_TRUE(IsThere(baby + "/Pictures/Left hand/Broom"));
    OpenAgain();
    Wait(1);
    EXPECT_NEAR(ground(baby), feet, 0.02f);
}

TEST_F(Bathroom, TheShowerWashesWhoeverSitsBelowIt) {
    Touch("Things/Bath/Shower/Wheel");
    auto person = At<KTECharacterController>(girl);
    person->addShampoo(Content::Template("effects/Foam"), {}, 60);
    Take(girl);
    // The shower runs already, but she still has foam while a finger carries her; it has to go
    // once she sits below the water.
    EXPECT_TRUE(person->hasShampooPS());
    CarryTo(Place("Things/Bath/Seat"));
    Release();
    WaitUntil([&] { return !person->hasShampooPS(); }, 0.5f);
    Effect water = At<KTEInstantiateParticleSystem>("Things/Bath/Shower/Water");
    EXPECT_TRUE(water.IsPlaying());
    Touch("Things/Bath/Shower/Wheel");
    EXPECT_FALSE(water.IsPlaying());
}

TEST_F(Bathroom, TheBasinFillsAndEmpties) {
    auto* water = At("Things/Sink/Water")->transform;
    Touch("Things/Sink/Tap");
    Wait(4);
    // A scale of 1 is a full basin, 0 an empty one. The cold tap is opened before the first is
    // closed, so water still runs; after the restart it is closed, and the basin is full after one
    // second but empty after four.
    EXPECT_NEAR(water->LocalScale().x, 1, 0.03f);
    Touch("Things/Sink/Cold tap");
    Touch("Things/Sink/Tap");
    Wait(4);
    EXPECT_NEAR(water->LocalScale().x, 1, 0.03f) << "the other tap still runs";
    OpenAgain();
    water = At("Things/Sink/Water")->transform;
    Touch("Things/Sink/Cold tap");
    Wait(1);
    EXPECT_NEAR(water->LocalScale().x, 1, 0.03f);
    Wait(3);
    EXPECT_NEAR(water->LocalScale().x, 0, 0.03f);
}

struct Bathtubs : Visit {};

TEST_F(Bathtubs, WashTwoMuddyPetsAtOnce) {
    Open(R"({"use": "tools/Bath", "name": "Bath", "at": [0, 2.2]}, {"use": "pets/Cat", "name": "Cat", "at": [4, 1]},
            {"use": "pets/Dog", "name": "Dog", "at": [6, 1]})");
    std::string seat = "Bath/Seat/";
    for (std::string pet : {"Cat", "Dog"}) {
        At<KTEPetController>(pet)->SetDirtPatterns();
        Put(pet, Place("Bath/Seat") - Vector2(pet == "Cat" ? 0 : 1.8f, 0));
        // The dirt must be there first, or its absence after the shower would prove nothing.
        EXPECT_TRUE(At(seat + pet)->transform->FindChild("Pictures/Body/DirtGO"));
    }
    Touch("Bath/Shower/Wheel");
    Wait(8);
    for (std::string pet : {"Cat", "Dog"})
        EXPECT_FALSE(At(seat + pet)->transform->FindChild("Pictures/Body/DirtGO")) << pet;
}

TEST_F(Bathtubs, HoldTwoSideBySide) {
    Open(R"({"use": "tools/Bath", "name": "Bath", "at": [-5, 2.2]},
            {"use": "family/Bathtub", "name": "Tub", "at": [4, 2.2]},
            {"use": "people/Girl", "name": "Girl", "at": [-1, 0.5]},
            {"use": "people/Baby", "name": "Baby", "at": [1, 0.5]})");
    std::string girl = "Girl", baby = "Baby";
    for (std::string tub : {"Bath", "Tub"}) {
        Put(girl, Place(tub) + Vector2(0.3f, 1.1f));
        Put(baby, Place(tub) + Vector2(-1, 1.1f));
        Wait(1);
        OpenAgain();
        // The next round lifts them out of this tub, so the paths follow them.
        girl = tub + "/Seat/Girl";
        baby = tub + "/Seat/Baby";
        // They were let go 1.3 apart, at 0.3 and -1 from the middle, so the tub has to spread them
        // to more than 1.4.
        EXPECT_GT(Place(girl).x - Place(baby).x, 1.4f) << tub;
        for (auto& bather : {girl, baby})
            EXPECT_TRUE(At<Collider2D>(bather + "/Pictures/Left hand")->IsLocked()) << "the rim hides it";
    }
}

struct LargeSeats : Visit {};

TEST_F(LargeSeats, TakeWhoeverIsPutOntoTheirMiddle) {
    Open(R"({"use": "people/Girl", "name": "Girl", "at": [-2, 0.5]},
            {"use": "tools/Bath", "name": "Bath", "at": [-9, 2.2]},
            {"use": "family/Bathtub", "name": "Tub", "at": [-4, 2.2]},
            {"use": "beach/Submarine", "name": "Submarine", "at": [1, 2.2]},
            {"use": "playground/ElephantSlide", "name": "Elephant", "at": [6.5, 2.2]},
            {"use": "Chair", "name": "Chair", "at": [10.5, 2.2]})");
    std::string girl = "Girl";
    // A std::map runs through its keys in order, so she goes to the Bath, Chair, Elephant,
    // Submarine and Tub, whatever the order here.
    for (auto& [place, middle] : std::map<std::string, Vector2>{{"Bath/Seat", {-0.5f, 1}},
                                                                {"Tub/Seat", {-0.5f, 1}},
                                                                {"Submarine/Seat", {0.5f, 1.2f}},
                                                                {"Elephant/Hat", {-1.5f, 3}},
                                                                {"Chair/Seat", {0, 2.5f}}}) {  // she falls onto it
        // Counts from the whole thing, not from the seat: "Bath/Seat" is cut at the slash to
        // "Bath".
        Put(girl, Place(place.substr(0, place.find('/'))) + middle);
        // The condition also stores her new path, from which the next round takes her.
        ASSERT_TRUE(IsThere(girl = place + "/Girl")) << place;
    }
}

TEST_F(LargeSeats, HaveAPlaceForEachOfTwoAlsoWhileOneIsOutOfSight) {
    Open(
        R"({"use": "tools/Bath", "name": "Bath", "at": [0, 2.2]}, {"use": "people/Man", "name": "Man", "at": [-5, 0.5]},
            {"use": "people/Girl", "name": "Girl", "at": [5, 0.5]})");
    Put("Man", "Bath/Seat");
    auto man = At<KTECharacterController>("Bath/Seat/Man");
    // Out of sight he keeps his place, so she mustn't be given the same one, and they sit apart
    // when he is back.
    SlideOutOfView(man);
    Put("Girl", "Bath/Seat");
    Wait(1);
    SlideIntoView(man);
    EXPECT_GT(std::abs(Place("Bath/Seat/Girl").x - Place("Bath/Seat/Man").x), 1);
}

struct ClothesPile : Visit {};

TEST_F(ClothesPile, IsNeatAndNotTooHigh) {
    Open(R"({"use": "Place", "name": "Pile", "at": [0, 3], "BoxCollider2D": {"size": [2, 3], "offset": [0, 1]},
             "KTSocket": {"socketTag": "Default\\CharOutfit", "maxAcceptedItems": -1, "MoveAnimation": false},
             "KTCStackClothes": {"maxNum": 4, "offsetY": 0}},
            {"use": "wear/TShirt", "name": "1", "at": [-4, 1]}, {"use": "wear/TShirt", "name": "2", "at": [-2, 1]},
            {"use": "wear/TShirt", "name": "3", "at": [2, 1]}, {"use": "wear/TShirt", "name": "4", "at": [4, 1]})");
    for (auto* shirt : {"1", "2", "3", "4"}) Put(shirt, Place("Pile") + Vector2(0.4f, 1));
    // The fourth shirt isn't taken: with maxNum 4 the pile holds three.
    EXPECT_EQ(At<KTSocket>("Pile")->Count(), 3);
    auto height = [](const std::string& shirt) { return At<Collider2D>("Pile/" + shirt)->GetBounds(); };
    // Each shirt begins where the one below ends, so there are neither gaps nor overlaps.
    EXPECT_NEAR(height("2").Min().y, height("1").Max().y, 0.01f);
    EXPECT_NEAR(height("3").Min().y, height("2").Max().y, 0.01f);
    // Without the lowest shirt the second has to come down to the place itself, and the third has
    // to follow it.
    Put("Pile/1", Vector2(Place("Pile").x - 4, 1));
    EXPECT_NEAR(height("2").Min().y, Place("Pile").y, 0.15f) << "the others have come down";
    EXPECT_NEAR(height("3").Min().y, height("2").Max().y, 0.01f);
}

TEST_F(Visit, WhatIsPutBehindATapComesIntoReachAndRests) {
    Open(R"({"use": "tools/Sink", "at": [0, 2.3]}, {"use": "garden/PaperRoll", "at": [-4, 0.6]})");
    Put("Paper roll", Place("Sink/Surface") + Vector2(0.9f, 0.4f));
    Wait(0.5f);
    auto roll = FindThing("Paper roll");
    // Behind the tap the roll would be out of a finger's reach; after half a second it must have a
    // place that can be touched.
    EXPECT_TRUE(TouchPlaceOf(roll));
    Vector2 rest = roll->WorldPosition();
    for (int frame = 0; frame < 15; ++frame) {
        Frame::Advance(1);
        // Exactly the same position for 15 frames: it neither slides nor shakes.
        EXPECT_EQ(roll->WorldPosition(), rest);
    }
}

}  // namespace
