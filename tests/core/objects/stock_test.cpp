/*
 * Checks what spawners give out: which things may come back into a player's hand, which must be
 * left where they are, and what a box holds after the town is opened again. The rooms are written
 * as JSON, with a box whose child Pool lists the things it can give. Things are taken out with
 * Next, then stacked, filled, eaten or destroyed, and further takings show what has become of
 * them. Refs are kept meanwhile, so that a thing which was handed out twice or is gone can be
 * noticed.
 */
#include "behaviours/characters/character.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/copies.h"
#include "core/objects/spawners.h"
#include "visit.h"

// Whatever gives out things must always go on giving them, and mustn't take away things that a child would miss.

namespace {

struct StockTest : Visit {
    // The things are a JSON list without its brackets, put among the children of Pool. The text
    // ends with the box's own brace, so a caller adds neighbours by appending a string that begins
    // with a comma.
    static std::string BoxOf(const std::string& things) {
        return R"({"use": "Machine", "name": "Box", "at": [0, 2], "picture": "toys/drum",
                   "KTClickableObject": {"actAsBackground": false},
                   "KTClickSpawner": {"generateInPointer": true, "TimeBetweenSpawnsEnd": 0},
                   "children": [{"name": "Pool", "children": [)" +
               things + "]}]}";
    }

    // Takes a thing out of the box, and returns it.
    static Ref<KTDraggableObject> Next(Vector2 place) {
        // The spawner is asked after the taking, because it reports its latest thing; keep the
        // returned Ref if the thing is needed after another call.
        PutNext("Box", place);
        return At<KTClickSpawner>("Box")->SpawnedDraggable();
    }
};

TEST_F(StockTest, OnlyWhatLiesAboutComesBack) {
    Open(BoxOf(R"({"use": "family/StackedPlate"})") +
         R"(, {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [8, 1]})");
    auto lowest = Next({-4, 1});
    auto upper = Next({-2, 1});
    auto laden = Next({-7, 1});
    // One plate is stacked on another, and a third carries the apple, which is parented straight
    // to its pictures and not received by a socket. So all three are in use, each in its own way.
    upper->Get<KTEStackable>()->AddToStackParent(lowest->Get<KTEStackable>().get());
    At("Apple")->transform->SetParent(laden->Sprites()->transform);
    for (int i = 0; i < 9; ++i) {
        auto next = Next({2.f + float(i % 4), 0.6f});
        for (auto& used : {lowest, upper, laden}) EXPECT_NE(next, used) << "after " << i;
        EXPECT_TRUE(upper->transform->IsWithin(lowest->transform)) << "after " << i;
    }
    EXPECT_TRUE(At("Apple")->transform->IsWithin(laden->transform));
    // Three takings before the loop and nine in it make twelve, and the list may not outgrow them.
    EXPECT_LE(At<KTClickSpawner>("Box")->prefabsToSpawn.size(), 12u) << "the others do";
}

// While somebody on a cushion is out of view, the cushion seems to be empty.
TEST_F(StockTest, ACushionStaysUnderWhoeverSitsThere) {
    Open(BoxOf(R"({"use": "Thing", "name": "Cushion", "picture": "toys/drum", "children": [{"use": "map/Seat"}]})") +
         R"(, {"use": "people/Boy", "name": "Tom", "at": [6, 1]})");
    auto cushion = Next({-7, 1});
    auto tom = At<KTECharacterController>("Tom");
    auto seat = cushion->Within<KTSocket>();
    ASSERT_TRUE(seat->Receive(tom->DraggableObject().get()));
    Wait(1);
    SlideOutOfView(tom);
    for (int i = 0; i < 9; ++i) EXPECT_NE(Next({2.f + float(i % 4), 0.6f}), cushion) << "after " << i;
    SlideIntoView(tom);
    EXPECT_TRUE(tom->transform->IsWithin(cushion->transform));
    // Tom could also hang below a cushion that was switched off, so this is asked separately.
    EXPECT_TRUE(cushion->gameObject->ActiveInHierarchy());
}

// Boxes that show how many things are left have pictures for this number only.
TEST_F(StockTest, ThereAreAsManyAsBeforeWhenAllAreBack) {
    Open(BoxOf(R"({"use": "Food", "name": "Juice", "picture": "food/juice"},
                  {"use": "Food", "name": "Juice", "picture": "food/juice"})"));
    auto box = At<KTClickSpawner>("Box");
    EXPECT_EQ(box->AvailItemsCount(), 2);
    for (int day = 0; day < 2; ++day) {
        std::vector<Ref<KTDraggableObject>> all;
        // Four are taken from a pool of two, so the box has to give more than it began with. Once
        // all four are destroyed, the count must be 2 again and not 4.
        for (int i = 0; i < 4; ++i) all.push_back(Next({2.f + float(i), 1}));
        for (auto& juice : all) juice->DestroyMe();
        Wait(0.1f);
        EXPECT_EQ(box->AvailItemsCount(), 2);
        OpenAgain();
        box = At<KTClickSpawner>("Box");
        EXPECT_EQ(box->AvailItemsCount(), 2) << "after a restart";
    }
}

TEST_F(StockTest, TwoThatShareAPoolGiveWhatTheirListsSay) {
    Open(R"({"name": "Pool", "children": [
                {"use": "Food", "name": "Juice", "picture": "food/juice", "KTIdentifier": {"ID": 901}},
                {"use": "Food", "name": "Apple", "picture": "food/apple", "KTIdentifier": {"ID": 902}}]},
            {"name": "Bar", "KTClickSpawner": {"poolTransform": "../Pool", "prefabsToSpawn": [901]}},
            {"name": "Tree", "KTClickSpawner": {"poolTransform": "../Pool", "prefabsToSpawn": [902]}})");
    // Each gives twice and in turns, so its second gift comes after the other has used the shared
    // pool.
    for (std::string giver : {"Tree", "Bar", "Tree", "Bar"}) {
        auto spawner = At<KTClickSpawner>(giver);
        ASSERT_TRUE(spawner->GenerateNewItem());
        EXPECT_EQ(spawner->SpawnedDraggable()->gameObject->name, giver == "Tree" ? "Apple" : "Juice");
    }
}

TEST_F(StockTest, ATinThatIsACopyStaysFull) {
    Open(BoxOf(R"({"use": "Thing", "name": "Tin", "picture": "toys/drum", "KTClickSpawner": {"poolTransform": "Sweets"},
                   "children": [{"name": "Sweets", "children": [
                       {"use": "Food", "name": "Red", "picture": "food/juice"},
                       {"use": "Food", "name": "Blue", "picture": "food/juice"}]}]})"));
    Next({-4, 1});
    // The pool lists a single tin, so it is the second taking that needs a copy, with Sweets of
    // its own.
    auto tin = Next({4, 1})->Get<KTClickSpawner>();
    Wait(2);
    ASSERT_TRUE(tin->GenerateNewItem());
    tin->SpawnedDraggable()->DestroyMe();
    Wait(0.1f);
    EXPECT_EQ(tin->AvailItemsCount(), 2);
}

// In an older build, players could take a box's last thing.
TEST_F(StockTest, AnEmptyBoxOfAPlayedTownHasAWholeOne) {
    Open(BoxOf(R"({"use": "Food", "name": "Apple", "picture": "food/apple",
                   "KTEFoodItem": {"foodSprites": ["food/apple", "food/apple_bitten"]}})") +
         R"(, {"use": "people/Woman", "name": "Guest", "at": [4, 0.8]})");
    std::string hand = "Guest/Pictures/Left hand";
    At<KTClickSpawner>("Box")->runsOut = true;
    auto apple = Next({-4, 1});
    apple->Get<KTEFoodItem>()->ConsumeFood(true);
    At<KTSocket>(hand)->Receive(apple);
    OpenAgain();
    // There are two foodSprites, and the state goes down as the apple is eaten: 1 is the whole
    // one, 0 the bitten one.
    EXPECT_EQ(Next({-4, 1})->Get<KTEFoodItem>()->currentState, 1);
    EXPECT_EQ(At(hand)->Within<KTEFoodItem>()->currentState, 0) << "which nobody misses";
}

// The box's last thing was sown.
TEST_F(StockTest, WhatStillGrowsStaysInItsBed) {
    // The doubled backslash is JSON's escape inside a raw string; the tag itself has one.
    Open(BoxOf(R"({"use": "Food", "name": "Corn", "picture": "food/apple"})") +
         R"(, {"use": "Place", "name": "Bed", "at": [4, 1], "KTSocket": {"socketTag": "Home\\Plate"}})");
    At<KTClickSpawner>("Box")->runsOut = true;
    auto corn = Next({-4, 1});
    At<KTSocket>("Bed")->Receive(corn);
    Wait(1);
    corn->SetActive(false);
    OpenAgain();
    EXPECT_TRUE(Next({-4, 1}));
    EXPECT_EQ(At<KTSocket>("Bed")->Count(), 1);
    // The corn was switched off before the restart, so the search has to include inactive things.
    EXPECT_TRUE(At("Bed")->Within<KTEFoodItem>(Inactive::Include));
}

TEST_F(StockTest, APlateTooManyIsKeptWithItsFood) {
    Open(BoxOf(R"({"use": "family/StackedPlate"})") +
         R"(, {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [8, 1]})");
    Ref<KTDraggableObject> apple = At<KTDraggableObject>("Apple");
    const Ref<KTDraggableObject> plates[] = {Next({-4, 1}), Next({4, 1})};
    // The list in braces is evaluated from left to right, so this is the plate taken second, and
    // it alone carries food when both are destroyed.
    ASSERT_TRUE(plates[1]->Within<KTSocket>()->Receive(apple));
    for (auto& plate : plates) plate->DestroyMe();
    Wait(0.1f);
    EXPECT_TRUE(apple);
}

// The tray is full, so the next coin lies beside it.
TEST_F(StockTest, NothingHangsBeforeAFullTray) {
    Open(R"({"use": "SpawnerWithPool", "name": "Till", "at": [0, 3], "KTClickSpawner": {"spawnTarget": "Tray"},
             "below": {"Pool": {"children": [{"use": "attic/Coin"}]}}, "children": [
                {"use": "Place", "name": "Tray", "KTSocket": {"socketTag": "Attic\\Coin"}}]})");
    for (int i = 0; i < 2; ++i) {
        At<KTClickSpawner>("Till")->GenerateNewItem();
        Wait(2);
    }
    auto second = At<KTClickSpawner>("Till")->SpawnedDraggable();
    EXPECT_EQ(At<KTSocket>("Till/Tray")->Count(), 1);
    // The till hangs at a height of 3, so below 2 the coin has come down from where it was made.
    EXPECT_LT(second->WorldPosition().y, 2);
    EXPECT_TRUE(TouchPlaceOf(second));
}

TEST_F(StockTest, WhatIsCopiedForEverLeavesWhatIsHeld) {
    Open(R"({"use": "people/Woman", "name": "Guest", "at": [0, 0.8]}, {"use": "Ball", "name": "Ball", "at": [5, 1]})");
    auto ball = At<KTDraggableObject>("Ball");
    Ref<KTDraggableObject> held;
    for (int i = 0; i < 20; ++i) {
        auto copy = GiveCopy(ball, ball->transform->Parent());
        copy->SetWorldPosition({-8.f + float(i) / 2, 1});
        // The first copy is also the oldest, so it would be the first to go if age alone decided.
        if (i == 0) {
            At<KTSocket>("Guest/Pictures/Left hand")->Receive(copy);
            held = copy;
        } else {
            copy->BeginDrop();
        }
        if (i % 2) Wait(0.1f);  // a log gives two pieces at once
        EXPECT_TRUE(held) << "after " << i;
    }
    auto isBall = [](auto* thing) { return thing->GetName() == "Ball"; };
    // Twenty copies and the first ball make 21. What remains is the twelve, the one in the hand
    // and the ball that was copied.
    EXPECT_EQ(std::ranges::count_if(GameObject::FindAll<KTDraggableObject>(), isBall), 14) << "12 of them lie about";
}

// The machine isn't saved with its room, so it begins each day with the bubbles of content.
TEST_F(StockTest, TheBubbleMachineKnowsItsBubblesOfYesterday) {
    Open("Playroom");
    Wait(15);
    // Finger 0 holds the bubble of place 1, finger 1 that of place 2.
    for (int finger : {0, 1}) Press(Middle("Things/Air/" + std::to_string(finger + 1) + "/Bubble"), finger);
    Wait(10);  // other bubbles take their place
    for (int finger : {0, 1}) Release(finger);
    OpenAgain();
    auto there = At("Things/Air")->AllWithin<KTDraggableObject>();
    EXPECT_EQ(there.size(), 5u);
    for (auto* bubble : there) bubble->DestroyMe();
    for (auto* bubble : there) EXPECT_FALSE(bubble->Active()) << "it would grow back by itself, on the floor";
}

}  // namespace
