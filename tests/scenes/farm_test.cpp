#include "../visit.h"
#include "behaviours/food/food_item.h"
#include "behaviours/tools/seed_hole.h"
#include "engine/machine/state_machine.h"
#include "tour/player.h"

namespace {

struct FarmTest : Visit {
    static void Drive(const std::string& bed, float seconds) {
        Take("Things/Floor/Tractor");
        CarryTo("Things/" + bed);
        Wait(seconds);
        CarryTo(Vector2(-7.6f, 0.4f));  // or the driver is before what grows
        Drop();
    }
    static KTESeedHole& Bed(const std::string& bed) { return *At<KTESeedHole>("Things/" + bed); }
    static int Count(const std::string& place) { return At<KTSocket>(place)->Count(); }
    static std::string FirstIn(const std::string& place) {
        auto thing = At<KTSocket>(place)->FirstChild();
        return thing ? thing->GetName() : "nothing";
    }
    static bool IsAppleOnTheFloor() {
        auto things = GameObject::FindAll<KTDraggableObject>();
        auto lies = [](auto* thing) {
            return thing->GetName() == "apple" && !thing->template Above<KTSocket>() && RoomOf(thing) != "";
        };
        return std::any_of(things.begin(), things.end(), lies);
    }
};

TEST_F(FarmTest, FromTheSeedToTheMarket) {
    Open("Farm", {"Barn", "Farm shop", "Village"});
    Drive("Field 2", 1);
    EXPECT_TRUE(Bed("Field 2").isPlowed);
    Put("Things/Floor/Tractor/Hitch/Plow", Vector2(6.8f, 0.3f));
    Put("Things/Seed stall/Top/Corn seeds", "Things/Floor/Seeder");
    Wait(2.5f);
    Put("Things/Floor/Seeder", "Things/Floor/Tractor/Hitch");
    ASSERT_EQ(FirstIn("Things/Floor/Tractor/Hitch"), "Seeder");
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Floor/Tractor/Seat/Farmer")) << "he rides along";
    Drive("Field 2", 1);
    EXPECT_TRUE(Bed("Field 2").hasPlant);
    OpenAgain();
    EXPECT_TRUE(Bed("Field 2").hasPlant) << "it was sown";

    Put("Things/Floor/Tractor/Hitch/Seeder", Vector2(-8, 0.3f));
    Put("Things/Floor/water_spray", "Things/Floor/Tractor/Hitch");
    for (int drive = 0; drive < 6 && !Bed("Field 2").isGrown; ++drive) Drive("Field 2", 3);
    ASSERT_TRUE(Bed("Field 2").isGrown);
    auto corn = At<KTSocket>("Things/Field 2/Plant/1")->FirstChild();
    ASSERT_TRUE(corn);
    const std::string name = corn->GetName();
    Take("Things/Field 2/Plant/1/" + name);
    CarryTo("To the barn");
    Wait(1.3f);
    CarryTo("Barn/To the shop");
    Wait(1.3f);
    ASSERT_EQ(Room(), "Farm shop");
    CarryTo("Farm shop/Things/Maker/Button/In");
    Drop();
    Touch("Farm shop/Things/Maker/Button");
    Wait(2);
    EXPECT_TRUE(IsThere("Farm shop/Things/Maker/Popcorn")) << "what the machine made lies there";
}

TEST_F(FarmTest, AnEggHatchesAlsoWhenTheGameIsClosedMeanwhile) {
    Open("Barn", {"Farm"});
    Put("Things/Floor/Egg 1", "Things/Incubator/Nest 1");
    Touch("Things/Incubator/Go");
    Wait(5);
    OpenAgain();
    EXPECT_EQ(Count("Things/Incubator/Nest 1"), 1);
    Wait(23);
    EXPECT_EQ(Count("Things/Incubator/Nest 1"), 0);
    auto isOut = [](auto* thing) { return thing->GetName() == "1" && thing->gameObject->ActiveInHierarchy(); };
    auto things = GameObject::FindAll<KTDraggableObject>();
    EXPECT_TRUE(std::any_of(things.begin(), things.end(), isOut)) << "no chick";
}

TEST_F(FarmTest, TheCowFillsABucketAndThatACup) {
    Open("Barn", {"Farm"});
    Take("Things/Floor/Bucket");
    CarryTo("Things/Floor/Cow/Udder");
    Wait(5);
    Drop();
    OpenAgain();
    Put("Things/Floor/Bucket", "Things/Milk machine/Pail");
    Wait(2);
    Touch("Things/Milk machine/Start");
    Wait(1);
    EXPECT_EQ(At<KTEFoodItem>("Things/Milk machine/Cup/cup_milk")->currentState, 0) << "it isn't full";
    OpenAgain();
    EXPECT_EQ(At<KTEFoodItem>("Things/Milk machine/Cup/cup_milk")->currentState, 0);
}

TEST_F(FarmTest, BeesBringHoneyAndMakeAPear) {
    Open("Bee garden", {"Farm shop"});
    int honey = At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter");
    Touch("Things/Hive");
    Wait(16);
    int more = At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter");
    EXPECT_GT(more, honey);
    Touch("Things/Honey tap/Tap");
    Wait(2);
    EXPECT_TRUE(IsThere("Things/Honey tap/Place/Honey jar/Pictures/4"));
    OpenAgain();
    EXPECT_EQ(At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter"), more - 4);
    EXPECT_TRUE(IsThere("Things/Honey tap/Place/Honey jar/Pictures/4"));
    int pears = 0;
    for (auto* flower : {"1", "2", "3"}) pears += Count(std::string("Things/Flower ") + flower + "/Fruit");
    EXPECT_GT(pears, 0);
}

TEST_F(FarmTest, AnAxeSplitsALogForTheFire) {
    Open("Bee garden", {"Farm kitchen"});
    Put("Things/Floor/Axe_1", "Things/Block/Swing");
    Wait(2.5f);
    auto logs = GameObject::FindAll<KTDraggableObject>();
    auto isSmall = [](auto* log) { return NameContains(log, "Log ") && RoomOf(log) == "Bee garden"; };
    EXPECT_EQ(std::count_if(logs.begin(), logs.end(), isSmall), 3) << "a new big one stands on the block";
}

TEST_F(FarmTest, TheMakerGivesBackWhatItCanMakeNothingOf) {
    Open("Farm shop", {"Barn", "Bee garden"});
    for (int jar = 1; jar <= 4; ++jar) {
        Press(Middle("Things/Apple crate"));
        Frame::Advance(5);
        Move(Middle("Things/Maker/Button/In"), 15);
        Frame::Advance(5);
        Release();
        Wait(1);
        ASSERT_EQ(FirstIn("Things/Maker/Button/In"), "apple");
        Touch("Things/Maker/Button");
        Wait(2);
    }
    EXPECT_TRUE(IsAppleOnTheFloor()) << "there are three jars; for the fourth apple there was nothing";
}

TEST_F(FarmTest, EveryEggBecomesAChick) {
    Open("Barn", {"Farm"});
    auto chicks = [] {
        auto things = GameObject::FindAll<KTDraggableObject>();
        auto isChick = [](auto* thing) { return HasScript(thing->gameObject, "KTCFarmHouseChicken"); };
        return std::count_if(things.begin(), things.end(), isChick);
    };
    for (int egg = 1; egg <= 3; ++egg) {
        Put("Things/Floor/Egg " + std::to_string(egg), "Things/Incubator/Nest 1");
        Touch("Things/Incubator/Go");
        Wait(23);
        EXPECT_EQ(chicks(), egg);
    }
}

TEST_F(FarmTest, AFlowerBloomsOnWhileAllItsPearsAreAbout) {
    Open("Bee garden", {"Farm shop"});
    std::vector<Ref<KTDraggableObject>> pears;
    for (std::string flower : {"1", "2", "3"})
        for (int pear = 0; pear < 2; ++pear) {
            auto spawner = At<KTClickSpawner>("Things/Flower " + flower);
            EXPECT_FALSE(spawner->GenerateNewItem()) << "without bees";
            spawner->canSpawn = true;
            ASSERT_TRUE(spawner->GenerateNewItem());
            spawner->canSpawn = false;
            ASSERT_EQ(Count("Things/Flower " + flower + "/Fruit"), 1);
            pears.push_back(spawner->SpawnedDraggable());
            At<KTSocket>("Things/Flower " + flower + "/Fruit")->DiscardAll();
        }
    Wait(4);
    Touch("Things/Hive");
    Wait(17);
    for (auto& pear : pears) pear->DestroyMe();
    Touch("Things/Hive");
    Wait(17);
    for (std::string flower : {"1", "2", "3"}) {
        if (Count("Things/Flower " + flower + "/Fruit") == 0) continue;
        Put("Things/Flower " + flower + "/Fruit/" + FirstIn("Things/Flower " + flower + "/Fruit"), Vector2(-7, 0.6f));
        Wait(4);
        EXPECT_TRUE(At<SpriteRenderer>("Things/Flower " + flower + "/Blossom")->Enabled()) << "it blooms but once";
        return;
    }
    FAIL() << "no bee ever comes again";
}

TEST_F(FarmTest, TheBeltTakesItsTime) {
    Open("Farm shop", {"Barn", "Bee garden"});
    Press(Middle("Things/Apple crate"));
    Frame::Advance(5);
    Move(Middle("Things/Belt/Stretch 1"), 15);
    Frame::Advance(5);
    Release();
    Wait(0.5f);
    Touch("Things/Belt/Yard");
    Wait(4);
    EXPECT_FALSE(IsAppleOnTheFloor()) << "one unit a second, and it is longer than six";
    Wait(4);
    EXPECT_TRUE(IsAppleOnTheFloor());
}

TEST_F(FarmTest, TheMarketsLidIsUpAgainAfterARestart) {
    Open("Farm shop", {"Barn", "Bee garden"});
    float lid = Place("Things/Market/Rail/Lid").y;
    Press(Middle("Things/Apple crate"));
    Frame::Advance(5);
    Move(Middle("Things/Market/Counter"), 15);
    Release();
    Wait(1.5f);
    EXPECT_LT(Place("Things/Market/Rail/Lid").y, lid - 1) << "it covers what is sold";
    OpenAgain();
    EXPECT_NEAR(Place("Things/Market/Rail/Lid").y, lid, 0.01f);
}

TEST_F(FarmTest, CookiesBakeBehindTheGlass) {
    Open("Farm kitchen", {"Bee garden"});
    const std::string stove = "Things/Stove/", cookies = "cookie_mold_0";
    auto tapGlass = [&] { Touch(Place(stove + "Door") + Vector2(0, 0.6f)), Wait(1); };
    tapGlass();
    Put("Things/Table/Surface/" + cookies, stove + "Inside");
    Touch(stove + "Knob");
    Wait(6);
    tapGlass();
    EXPECT_TRUE(IsThere(stove + "Inside/" + cookies + "/Steam"));
}

TEST_F(FarmTest, TheKitchensLampStaysOff) {
    Open("Farm kitchen", {"Bee garden"});
    Touch("Things/Light switch/Switch");
    ASSERT_FALSE(IsThere("Things/Lamp light"));
    OpenAgain();
    EXPECT_FALSE(IsThere("Things/Lamp light"));
}

TEST_F(FarmTest, APatchStaysDug) {
    Open("Farm", {"Barn", "Village"});
    Touch("Things/Patch/Soil");
    OpenAgain();
    EXPECT_FALSE(At<SpriteRenderer>("Things/Patch/Dirt")->Enabled());
}

}  // namespace
