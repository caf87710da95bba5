#include "core/objects/pool.h"
#include "visit.h"

namespace {

struct FurnitureTest : Visit {
    static bool IsInSight(KTDraggableObject* thing) {
        return KTCameraManager::Instance()->GetObjectAtPosition(Tour::Middle(thing)) == thing;
    }
};

// A lamp is built on furniture that only wobbles, from which a finger takes the small things beside it.
TEST_F(FurnitureTest, ALampTakesATapAtItsEdge) {
    Open("Home");
    Touch(Place("Things/Lamp") + Vector2(0.58f, 3.3f));
    EXPECT_TRUE(IsThere("Things/Lamp/On")) << "the window is beside it";
}

// A banana that is let go within the board of the wagon rests there for a moment, and then slips down.
TEST_F(FurnitureTest, WhatSlipsDownBehindAWagonComesInFront) {
    Open("Play garden");
    Put(PathOf("Half-time banana"), Place("Things/Wagon") + Vector2(1.2f, 0.6f));
    EXPECT_TRUE(TouchPlaceOf(FindThing("Half-time banana")));
}

// What lies behind a counter comes out, also when somebody stands before it: they go away some day, the counter
// doesn't.
TEST_F(FurnitureTest, NothingIsLostBehindACounter) {
    Open(R"({"use": "Furniture", "name": "Counter", "at": [0, 1.2], "picture": "furniture/counter"},
            {"use": "people/Woman", "name": "Mother", "at": [5, 0.6]},
            {"use": "people/Baby", "name": "Child", "at": [-4, 0.6]},
            {"use": "Food", "name": "Apple", "at": [-6, 0.6], "picture": "food/apple"})");
    struct {
        const char* name;
        float height, mother;                                                  // mother: where she stands meanwhile
    } cases[] = {{"Child", 1.7f, 0}, {"Apple", 1.7f, 0}, {"Apple", 1.9f, 5}};  // 1.9: the upper edge of the floor
    for (auto& [name, height, mother] : cases) {
        auto lost = FindThing(name);
        Put("Mother", OnFloor(mother));
        lost->ResetTo({Place("Counter").x, height});
        WaitUntilStill(lost);
        Put("Mother", OnFloor(5));
        EXPECT_TRUE(IsInSight(lost)) << name << " from " << height;
    }
}

// Most of what is seen of the surfboard is the man on it. What stands behind him hides neither of them.
TEST_F(FurnitureTest, ASurfboardStaysBeforeABookcaseAlsoWithSomebodyOnIt) {
    Open(R"({"use": "Furniture", "name": "Bookcase", "at": [0, 1.4], "picture": "furniture/bookcase", "scale": 1.5},
            {"use": "Furniture", "name": "Plant", "at": [1, 1], "picture": "furniture/plant"},
            {"use": "beach/Surfboard", "name": "Board", "at": [5, 0.6]},
            {"use": "people/Man", "name": "Surfer", "at": [-5, 0.6]})");
    Put("Surfer", "Board/Top");
    auto board = Take("Board");
    CarryTo(OnFloor(0, 1.2f));
    Drop();
    EXPECT_NEAR(board->WorldPosition().x, OnFloor(0).x, 0.1f);
}

// Its surfer is seen above the counter, but may be taken away.
TEST_F(FurnitureTest, ASurfboardIsNotLostBehindACounter) {
    Open(R"({"use": "Furniture", "name": "Counter", "at": [0, 1.2], "picture": "furniture/counter"},
            {"use": "beach/Surfboard", "name": "Board", "at": [5, 0.6]},
            {"use": "people/Man", "name": "Surfer", "at": [-5, 0.6]})");
    Put("Surfer", "Board/Top");
    Put("Board", OnFloor(0, 1.7f));
    Put(PathOf("Surfer"), OnFloor(-5));
    EXPECT_TRUE(IsInSight(FindThing("Board")));
}

TEST_F(FurnitureTest, ARideThatIsPutBehindACounterComesOutAndRollsOn) {
    Open(R"({"use": "Furniture", "name": "Counter", "at": [0, 1.2], "picture": "furniture/counter"},
            {"use": "park/Skateboard", "name": "Board", "at": [-5, 0.6]},
            {"use": "people/Girl", "name": "Rider", "at": [5, 0.6]})");
    Put("Rider", "Board/Seat");
    Take("Board");
    for (float x : {-1, 0}) CarryTo(OnFloor(x, 1.7f));
    Drop();
    Wait(2);
    EXPECT_GT(Place(PathOf("Board")).x, OnFloor(3).x);
}

TEST_F(FurnitureTest, WhatComesOutFromBehindACounterHidesNothingBeforeIt) {
    Open(R"({"use": "Furniture", "name": "Counter", "at": [0, 1.2], "picture": "furniture/counter"},
            {"use": "Toy", "name": "Crayon", "at": [-5, 0.6], "picture": "toys/crayon", "scale": 0.6},
            {"use": "Food", "name": "Pear", "at": [5, 0.6], "picture": "food/pear"})");
    Put("Crayon", OnFloor(0, 1.14f));
    auto pear = FindThing("Pear");
    pear->ResetTo({Place("Counter").x, 4});
    WaitUntilStill(pear);
    EXPECT_TRUE(TouchPlaceOf(FindThing("Crayon")));
}

// A new apple grows where the eaten one was, in a hand. The hand gets something else and lets the apple fall, unseen.
TEST_F(FurnitureTest, WhatHasGrownBackBehindACounterComesOut) {
    Open(R"({"use": "Furniture", "name": "Counter", "at": [0, 1.2], "picture": "furniture/counter"},
            {"use": "people/Woman", "at": [5, 0.6], "inRightHand": {
                "use": "Food", "name": "Apple", "picture": "food/apple"}})");
    auto apple = FindThing("Apple");
    apple->DestroyMe();
    apple->LeaveSocket();
    apple->SetWorldPosition({Place("Counter").x, 1.7f});
    apple->BeginDrop();
    Wait(KTPoolManager::kGrowBackTime + 3);
    EXPECT_TRUE(IsInSight(apple));
}

TEST_F(FurnitureTest, NothingIsLostBehindAMachineOnAFullTable) {
    std::string things = R"({"use": "school/Canteen", "at": [0, 2.3]})";
    for (int i = 0; i < 15; ++i)
        things += R"(, {"use": "Food", "name": "Apple )" + std::to_string(i) + R"(", "picture": "food/apple"})";
    Open(things);
    Bounds table = At<Collider2D>("Canteen/Top")->GetBounds();
    std::vector<KTDraggableObject*> apples;
    for (int i = 0; i < 15; ++i) {
        apples.push_back(FindThing("Apple " + std::to_string(i)));
        apples[i]->ResetTo(
            {i < 14 ? Lerp(table.Min().x, table.Max().x, (i + 0.5f) / 14) : Place("Canteen/Cloche").x, 5});
        Wait(1);
    }
    auto lost = apples.back();
    apples.pop_back();
    for (auto* apple : apples) Destroy(apple->gameObject);
    Wait(0.1f);
    EXPECT_TRUE(IsInSight(lost));
    EXPECT_EQ(lost->transform->Parent(), At("Canteen/Top")->transform);
}

TEST_F(FurnitureTest, WhatFallsBehindAMachineOnAnEmptyTableComesOut) {
    Open(R"({"use": "school/Canteen", "at": [-3, 2.3]}, {"use": "wear/SunHat", "name": "Hat"},
            {"use": "Counter", "name": "Counter", "at": [5, 2.2], "children": [
                {"use": "bakery/SauceRack", "name": "Rack", "at": [0, 1.6]}]},
            {"use": "Toy", "name": "Crayon", "picture": "toys/crayon"})");
    for (auto& [name, machine] : {std::pair("Hat", "Canteen/Cloche"), {"Crayon", "Counter/Rack"}}) {
        auto lost = FindThing(name);
        lost->ResetTo({Place(machine).x + 0.2f, 5});
        WaitUntilStill(lost);
        EXPECT_GT(std::abs(lost->WorldPosition().x - Place(machine).x), 0.6f) << name;
    }
}

// The fifth one finds no free place but behind the escalator, from which it would come out again.
TEST_F(FurnitureTest, ManyThingsThatFallBehindAnEscalatorComeToRest) {
    constexpr int kCount = 5;
    std::string things = R"({"use": "mall/EscalatorDown", "at": [6, -0.5]})";
    for (int i = 0; i < kCount; ++i)
        things += R"(, {"use": "wear/Scarf", "name": "Scarf )" + std::to_string(i) + R"("})";
    Open(things);
    for (int i = 0; i < kCount; ++i) {
        auto scarf = FindThing("Scarf " + std::to_string(i));
        scarf->ResetTo({Place("Escalator").x, 3});
        Wait(3);
        EXPECT_FALSE(scarf->IsGliding()) << i;
    }
}

TEST_F(FurnitureTest, ThingsThatLandTogetherOnAFullShelfComeToRest) {
    Open(R"({"use": "Furniture", "name": "Shelf", "at": [0, 3], "picture": "furniture/shelf", "children": [
                {"use": "Surface", "at": [0, 0.34], "BoxCollider2D": {"size": [2.3, 0.3]}, "children": [
                    {"use": "Food", "name": "Apple", "at": [-0.75, 0], "picture": "food/apple"},
                    {"use": "Food", "name": "Pear", "picture": "food/pear"},
                    {"use": "Food", "name": "Banana", "at": [0.75, 0], "picture": "food/banana"}]}]},
            {"use": "Food", "name": "First", "picture": "food/apple"},
            {"use": "Food", "name": "Second", "picture": "food/apple"})");
    auto first = FindThing("First"), second = FindThing("Second");
    first->ResetTo(Place("Shelf") + Vector2(-0.6f, 1));
    second->ResetTo(Place("Shelf") + Vector2(-0.53f, 1));
    Wait(2);
    for (int frame = 0; frame < 10; ++frame, Frame::Advance()) EXPECT_FALSE(first->IsGliding() || second->IsGliding());
}

// In a finger, the scarf is larger than on the ground.
TEST_F(FurnitureTest, AScarfThatIsFoldedBehindACampfireComesOut) {
    Open(R"({"use": "tools/Campfire", "at": [0, 1.2]}, {"use": "wear/Scarf", "name": "Scarf", "at": [4, 0.6]})");
    Put("Scarf", Place("Campfire") + Vector2(0, 0.3f));
    EXPECT_TRUE(IsInSight(FindThing("Scarf")));
}

}  // namespace
