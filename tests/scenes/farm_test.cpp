/*
 * Follows farm goods from bed, animal or hive to the machine in the shop, with one fixture for the
 * whole farm and a second on top of it for work on ten beds. The helpers pass data by names and
 * paths: one moves a thing, FirstIn or Looks tells what arrived, and IsMade hands the held thing
 * to the machine and looks for its product. Things stay in the hand across rooms, so several tests
 * carry one good through two or three of them. Many steps are followed by a restart, to show that
 * growth, filling and counting are saved. Random results are sampled in loops with a limit, and
 * scenes in JSON set scripts up in ways the rooms don't.
 */
#include <set>

#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/recipe_mixer.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/seed_packet.h"
#include "behaviours/garden/sprout.h"
#include "behaviours/garden/watering_can.h"
#include "behaviours/toolkit/effect.h"
#include "engine/machine/state_machine.h"
#include "heard.h"
#include "tour/player.h"
#include "visit.h"

namespace {

struct FarmTest : Visit {
    // Opens the farm rooms together with the village and starts in the given one, so that paths
    // with a room name in front work for the others.
    void OpenFarm(const std::string& first) {
        auto rooms = RoomsOf("farm");
        rooms.push_back("Village");
        OpenFirst(first, rooms);
    }

    // The work on the bed is done while waiting, by whatever hangs on the hitch at that time. The
    // tractor has to lie on the floor beforehand, and the drop at the end puts it back there for
    // the next call.
    static void Drive(const std::string& bed, float seconds) {
        Take("Things/Floor/Tractor");
        CarryTo("Things/" + bed);
        Wait(seconds);
        CarryTo(Vector2(-7.6f, 0.4f));  // else the driver covers the plants
        Drop();
    }

    // Searches for the bed at each call, so a test can ask again right after a restart and needs
    // no reference from before it.
    static KTESeedHole& Bed(const std::string& bed) { return *At<KTESeedHole>("Things/" + bed); }
    static std::string Looks(const std::string& thing) { return PictureOf(thing + "/Pictures"); }
    static int Count(const std::string& place) { return At<KTSocket>(place)->Count(); }
    // An empty place gives the word "nothing" instead of a null, so the result can be compared and
    // printed directly. Pull below tests for this very word.
    static std::string FirstIn(const std::string& place) {
        auto thing = At<KTSocket>(place)->FirstChild();
        return thing ? thing->GetName() : "nothing";
    }

    static int64_t Lying(const std::string& name) {  // how many things of this name lie in the shop
        auto things = GameObject::FindAll<KTDraggableObject>();
        // Leaves out what sits in a socket, what is inactive and what is in another room. The word
        // template is needed because the type of thing is not known until the lambda is used.
        auto lies = [&](auto* thing) {
            return thing->GetName() == name && thing->Active() && !thing->template Above<KTSocket>() &&
                   RoomOf(thing) == "Farm shop";
        };
        return std::ranges::count_if(things, lies);
    }

    // Takes a thing out of a crate, puts it into a place, and returns its name.
    static std::string TakeFrom(const std::string& stock, const std::string& place) {
        // The place should be empty before, since FirstIn names the first thing in it, which would
        // otherwise be the older one.
        PutNext(stock, Middle(place));
        return FirstIn(place);
    }

    // Puts the held thing into the machine. Returns whether the machine makes this product.
    static bool IsMade(const std::string& product) {
        // Expects the thing in the hand already, so a Take has to come first. The product is
        // looked for directly below the maker two seconds after the button.
        CarryTo("Farm shop/Things/Maker/Button/In");
        Drop();
        Touch("Farm shop/Things/Maker/Button");
        Wait(2);
        return IsThere("Farm shop/Things/Maker/" + product);
    }
};

// One corn cob goes the whole way: the bed is plowed, sown and watered, the cob is picked, carried
// through the barn and made into popcorn.
TEST_F(FarmTest, FromTheSeedToTheMarket) {
    OpenFarm("Farm");
    Drive("Field 7", 1);
    EXPECT_TRUE(Bed("Field 7").isPlowed);
    // The hitch holds the plow from the start and has to be free before the seeder can be pulled.
    Put("Things/Floor/Tractor/Hitch/Plow", Vector2(6.8f, 0.3f));
    Put("Things/Seed stall/Top/Corn seeds", "Things/Floor/Seeder");
    Wait(2.5f);
    Put("Things/Floor/Seeder", "Things/Floor/Tractor/Hitch");
    ASSERT_EQ(FirstIn("Things/Floor/Tractor/Hitch"), "Seeder");
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Floor/Tractor/Seat/Farmer")) << "he rides along";
    Drive("Field 7", 1);
    EXPECT_TRUE(Bed("Field 7").hasPlant);
    OpenAgain();
    EXPECT_TRUE(Bed("Field 7").hasPlant) << "it was sown";

    Put("Things/Floor/Tractor/Hitch/Seeder", Vector2(-8, 0.3f));
    Put("Things/Floor/water_spray", "Things/Floor/Tractor/Hitch");
    // Watering stops as soon as the bed is grown, and after six drives of three seconds at the
    // latest. The assert behind it then tells a bed that needs too long from one that bears
    // nothing.
    for (int drive = 0; drive < 6 && !Bed("Field 7").isGrown; ++drive) Drive("Field 7", 3);
    ASSERT_TRUE(Bed("Field 7").isGrown);
    auto corn = At<KTSocket>("Things/Field 7/Plant/1")->FirstChild();
    ASSERT_TRUE(corn);
    // The name is read from the plant and not assumed, because the path for Take must match the
    // cob that grew there.
    std::string name = corn->GetName();
    Take("Things/Field 7/Plant/1/" + name);
    // Holding the cob at an arrow for 1.3 seconds changes the room without letting go of it. The
    // second path starts with "Barn" because that is the room reached by then.
    CarryTo("To the barn");
    Wait(1.3f);
    CarryTo("Barn/To the shop");
    Wait(1.3f);
    ASSERT_EQ(Room(), "Farm shop");
    EXPECT_TRUE(IsMade("Popcorn"));
}

TEST_F(FarmTest, ShovelsAndCansWorkOnTheFieldAsInGardens) {
    // No tractor is in this scene, so plowing and watering must work with hand tools alone. The
    // can shows that it gave water by shrinking below its full scale of 1.
    Open(R"({"use": "farm/Field", "at": [0, 2.2]}, {"use": "tools/WateringCan", "at": [-5, 1]},
            {"use": "tools/Shovel", "at": [5, 1]})");
    Take("Shovel");
    CarryTo(Place("Field") + Vector2(0, 0.5f));
    Wait(4);
    Drop();
    EXPECT_TRUE(At<KTESeedHole>("Field")->isPlowed);
    auto can = Take("Watering can");
    CarryTo(Place("Field") + Vector2(0.8f, 0.8f));
    Wait(2);
    EXPECT_LT(can->Get<KTEWateringCan>()->scale, 1);
    Drop();
}

// Works on all ten beds with the tractor.
struct TractorTest : FarmTest {
    // The hitch path is built from the tractor path when the program starts, so the tractor has to
    // stay first in this line.
    static inline const std::string tractor = "Things/Floor/Tractor", hitch = tractor + "/Hitch";

    // Clears the hitch and then hangs the wanted tool on it. With the plow hitched, pulling the
    // seeder first parks the plow at x 1 and then fetches the seeder from the floor. Each tool has
    // its own spot, and a tool without one makes at() throw. A failed assert ends only this
    // function, not the test that called it.
    static void Pull(const std::string& tool) {
        auto before = FirstIn(hitch);
        std::map<std::string, float> parking{{"Plow", 1.f}, {"Seeder", 4.f}, {"water_spray", 6.5f}};
        if (before != "nothing") Put(hitch + "/" + before, Vector2(parking.at(before), 0.3f));
        Put("Things/Floor/" + tool, hitch);
        ASSERT_EQ(FirstIn(hitch), tool);
    }

    // Keeps hold of the tractor for all ten beds and drops it once at the end. With 4 seconds for
    // each bed, one round takes 40 seconds of waiting.
    static void DriveOverAll(float seconds) {  // for each bed
        Take(tractor);
        for (int bed = 1; bed <= 10; ++bed) {
            CarryTo("Things/Field " + std::to_string(bed));
            Wait(seconds);
        }
        CarryTo(Vector2(-6, 0.4f));
        Drop();
    }

    // Takes the flag to count as a pointer to a member, so one loop serves plowed, planted and
    // grown. A true flag adds 1, which makes 10 the result for a full field.
    static int CountBeds(bool KTESeedHole::*state) {
        int count = 0;
        for (int bed = 1; bed <= 10; ++bed) count += Bed("Field " + std::to_string(bed)).*state;
        return count;
    }

    static void PickAll(const std::string& fruit) {
        for (int bed = 10; bed > 0; --bed) {  // the beds on the right are in front
            for (std::string spot : {"1", "2", "3"}) {
                std::string place = "Things/Field " + std::to_string(bed) + "/Plant/" + spot;
                EXPECT_EQ(FirstIn(place), fruit) << place;
                // A missing fruit is reported by the check above and then skipped, so the other
                // spots are still picked and one gap doesn't stop the whole harvest.
                if (Count(place)) Put(place + "/" + FirstIn(place), Vector2(-9.5f, 0.2f));
            }
        }
    }
};

TEST_F(TractorTest, TenBedsBearTwice) {
    OpenFarm("Farm");
    DriveOverAll(0.8f);
    std::string stall = "Things/Seed stall/Top/";
    // Wheat is filled in first and never sown. The corn and tomatoes picked later show that new
    // seeds push out the old ones.
    Put(stall + "Wheat seeds", "Things/Floor/Seeder");
    Wait(2.5f);
    for (std::string seeds : {"Corn seeds", "Tomato seeds"}) {  // these replace the wheat
        ASSERT_EQ(CountBeds(&KTESeedHole::isPlowed), 10);
        Put(stall + seeds, "Things/Floor/Seeder");
        Wait(2.5f);
        Pull("Seeder");
        DriveOverAll(0.3f);
        EXPECT_EQ(CountBeds(&KTESeedHole::hasPlant), 10) << seeds;
        OpenAgain();
        Pull("water_spray");
        DriveOverAll(4);
        ASSERT_EQ(CountBeds(&KTESeedHole::isGrown), 10) << seeds;
        if (seeds == "Corn seeds") Wait(121);  // ripe fruit can be picked from withered plants, too
        PickAll(seeds == "Corn seeds" ? "corn" : "tomato");
        Pull("Plow");
        // The plow goes over the field twice: the first round removes the old plants, and the
        // second leaves the soil plowed, as the assert at the start of the next pass demands.
        DriveOverAll(0.8f);
        EXPECT_EQ(CountBeds(&KTESeedHole::hasPlant), 0) << "it turns the old stalks under";
        DriveOverAll(0.8f);
    }
    // A packet that is in use is not at its full size. Scale 1 shows that all three, the replaced
    // wheat included, are back on the stall.
    for (std::string seeds : {"Wheat seeds", "Corn seeds", "Tomato seeds"})
        EXPECT_EQ(At(stall + seeds)->transform->LocalScale().x, 1) << seeds << " can be sown again";
}

TEST_F(FarmTest, AnEggHatchesAlsoWhenTheGameIsClosedMeanwhile) {
    OpenFarm("Barn");
    Put("Things/Floor/Egg 1", "Things/Incubator/Nest 1");
    Touch("Things/Incubator/Go");
    Wait(5);
    UseAnotherApp();
    Wait(1);
    // The clock shows minutes and seconds with two digits each, so comparing the texts gives the
    // same order as comparing the times.
    EXPECT_LT(TextOf("Things/Incubator/Clock"), "00:18") << "it goes on after a pause";
    OpenAgain();
    EXPECT_EQ(Count("Things/Incubator/Nest 1"), 1);
    WaitUntil([&] { return Count("Things/Incubator/Nest 1") == 0; }, 23);
    // The chick is recognised by the name "1" and has to be active with all its parents. An empty
    // nest alone would not prove that anything hatched.
    auto isOut = [](auto* thing) { return thing->GetName() == "1" && thing->gameObject->ActiveInHierarchy(); };
    auto things = GameObject::FindAll<KTDraggableObject>();
    EXPECT_TRUE(std::ranges::any_of(things, isOut)) << "no chick";
}

TEST_F(FarmTest, MilkIsDrunkAndBecomesCheese) {
    OpenFarm("Barn");
    std::string cup = "Things/Milk machine/Cup/cup_milk";
    // Fills the cup of the machine once: five seconds at the udder, a restart with the milk in the
    // bucket, two seconds of pouring and the start button. The bucket ends on the floor, where the
    // next call expects it.
    auto milk = [&] {
        // Fetched while the bucket is still on the floor, because this path leads nowhere once the
        // bucket is in the hand.
        auto splash = At<KTEInstantiateParticleSystem>("Things/Floor/Bucket/splashBucket1");
        Take("Things/Floor/Bucket");
        CarryTo("Things/Floor/Cow/Udder");
        Wait(0.5f);
        EXPECT_TRUE(Effect(splash).IsPlaying());
        Wait(4.5f);
        Drop();
        OpenAgain();
        Take("Things/Floor/Bucket");
        CarryTo("Things/Milk machine/Pail");
        Wait(2);
        CarryTo(Vector2(-5.6f, 0.25f));
        Drop();
        Touch("Things/Milk machine/Start");
        Wait(1);
        EXPECT_EQ(Looks(cup), "farm/cup_milk_0") << "it isn't full";
    };
    // The number at the end of the picture falls as the cup fills: 3 is empty and 0 is full. The
    // messages of these checks name what went wrong when they fail.
    EXPECT_EQ(Looks(cup), "farm/cup_milk_3") << "it is full before there is any milk";
    milk();
    OpenAgain();
    EXPECT_EQ(Looks(cup), "farm/cup_milk_0");
    Take(cup);
    CarryTo("Things/Floor/Milkmaid/Pictures/Mouth");
    Wait(5);
    CarryTo("Things/Milk machine/Cup");
    Drop();
    EXPECT_EQ(Looks(cup), "farm/cup_milk_3") << "nobody drank it";
    // An emptied cup must stay empty over a restart, just as the filled one stayed full above.
    OpenAgain();
    EXPECT_EQ(Looks(cup), "farm/cup_milk_3") << "it filled itself in the night";

    milk();
    Take(cup);
    CarryTo("To the shop");
    Wait(1.3f);
    EXPECT_TRUE(IsMade("Cheese"));
}

TEST_F(FarmTest, TheMilkMachineHoldsOnlyCupsOfMilk) {
    OpenFarm("Barn");
    std::string place = "Things/Milk machine/Cup";
    // The cup itself is renamed and offered to the place it came from. Nothing but the name has
    // changed, so the name must be what the machine goes by.
    At<KTDraggableObject>(place + "/cup_milk")->gameObject->name = "mug";
    Put(place + "/mug", place);
    EXPECT_EQ(Count(place), 0);
}

TEST_F(FarmTest, TheHenLaysForWhoeverFeedsHerAndTheEggBecomesACake) {
    OpenFarm("Barn");
    std::string laid = "Things/Hen/Eggs/Laid/";
    for (std::string corn : {"corn", "corn 2", "corn 3"}) {
        EXPECT_FALSE(IsThere(laid + "Egg 4"));
        Take("Things/Corn basket/Inside/" + corn);
        CarryTo("Things/Hen/Beak");
        // The hen has to count a corn that is dropped at her beak as well as one that is held
        // there. The restart after the second corn shows that the count so far is saved, for the
        // egg comes with the third.
        if (corn != "corn") Wait(2);  // the first corn is let go at once
        Drop();
        if (corn == "corn 2") OpenAgain();
    }
    ASSERT_TRUE(IsThere(laid + "Egg 4"));
    Take(laid + "Egg 4");
    // The egg stays in the hand over three rooms. Each arrow lies in the room that the one before
    // led to, so their order can't be changed.
    for (auto* arrow : {"To the shop", "Farm shop/To the bees", "Bee garden/To the kitchen"}) {
        CarryTo(arrow);
        Wait(1.3f);
    }
    std::string bowl = "Farm kitchen/Things/Table/Mixing bowl";
    CarryTo(bowl + "/Opening");
    Drop();
    Put("Farm kitchen/Things/Pantry shelf/Surface/Flour", bowl + "/Opening");
    Take("Farm kitchen/Things/Pantry shelf/Surface/cup_milk");
    CarryTo(bowl + "/Opening");
    // Milk is poured while the cup is held over the bowl, unlike egg and flour, which are dropped
    // in. The cup goes back to its shelf afterwards.
    Wait(2);
    CarryTo("Farm kitchen/Things/Pantry shelf/Surface");
    Drop();
    ASSERT_TRUE(IsThere(bowl + "/Cake"));
    // The touch sends the first cake to the table, which clears the bowl. The ingredients are then
    // given by name, so that a second cake arises while the first still exists.
    Touch(bowl + "/Cake");
    for (auto* more : {"flour", "egg", "milk"}) At<KTECrafting>(bowl)->ReceiveIngredient(more);
    Wait(1);
    ASSERT_TRUE(IsThere(bowl + "/Cake"));
    Take("Farm kitchen/Things/Table/Surface/Cake", Vector2(0.2f, 0.7f));  // the first cake, before the bowl
}

TEST_F(FarmTest, CowAndGoatAnswerAShortTap) {
    OpenFarm("Barn");
    Touch("Things/Floor/Cow");
    // The cow has more than one sound for a tap, so either of them will do, and likewise for the
    // goat.
    EXPECT_TRUE(IsHeard("farm/moo") || IsHeard("farm/moo_short"));
    Touch("Things/Floor/Goat");
    EXPECT_TRUE(IsHeard("sheep") || IsHeard("farm/bleat_short") || IsHeard("farm/bleat_long"));
}

TEST_F(FarmTest, AShornGoatGrowsWoolAgain) {
    OpenFarm("Barn");
    std::string goat = "Things/Floor/Goat";
    for (int time = 0; time < 2; ++time) {
        // Pulls tufts until the goat is bare, however many it has. The assert ends the test if a
        // tuft changes nothing, which would otherwise keep this loop running forever.
        while (Looks(goat) != "farm/goat_0") {
            std::string before = Looks(goat);
            PutNext(goat + "/Wool", Vector2(3.5f, 0.3f));
            ASSERT_NE(Looks(goat), before) << "each tuft leaves it barer";
        }
        // Picture 1 is the first step after the bare goat. The second round starts from there and
        // shows that the new wool can be shorn as well.
        WaitUntil([&] { return Looks(goat) == "farm/goat_1"; }, 4);
    }
}

TEST_F(FarmTest, BeesBringHoneyAndMakeAPear) {
    OpenFarm("Bee garden");
    int honey = At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter");
    // A foreign child is added to the pictures of the jar, to see below that filling and
    // restarting change the honey pictures only and keep what else hangs there.
    GameObject::Create("Label", At("Things/Honey tap/Place/Honey jar/Pictures")->transform);
    Touch("Things/Hive");
    // Has to outlast the flight of the bees, because the count read next is the base for exact
    // comparisons: a full jar costs 4, so more - 4 must remain.
    Wait(16);
    int more = At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter");
    EXPECT_GT(more, honey);
    Touch("Things/Honey tap/Tap");
    WaitUntilThere("Things/Honey tap/Place/Honey jar/Pictures/4", 2);
    OpenAgain();
    EXPECT_EQ(At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter"), more - 4);
    EXPECT_TRUE(IsThere("Things/Honey tap/Place/Honey jar/Pictures/4"));
    EXPECT_TRUE(IsThere("Things/Honey tap/Place/Honey jar/Pictures/Label"));
    // With the jar gone, the tap has nothing to fill and must not use up honey.
    At<KTDraggableObject>("Things/Honey tap/Place/Honey jar")->DestroyMe();
    Touch("Things/Honey tap/Tap");
    Wait(2);
    EXPECT_EQ(At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter"), more - 4) << "the jar still grows back";
    Touch("Things/Hive");
    Wait(1);
    // The bees have been out for just one second when the game restarts, yet their honey has to be
    // in the count afterwards.
    OpenAgain();
    EXPECT_GT(At<StateMachineFSM>("Things/Honey tap")->Get<FsmInt>("counter"), more - 4)
        << "bees on their way brought it";
    // Which flower the bees visit isn't fixed, so the pears of all three are added up.
    int pears = 0;
    for (auto* flower : {"1", "2", "3"}) pears += Count(std::string("Things/Flower ") + flower + "/Fruit");
    EXPECT_GT(pears, 0);
}

TEST_F(FarmTest, AnAxeSplitsALogForTheFire) {
    OpenFarm("Bee garden");
    auto axe = At("Things/Floor/Axe");
    Put(axe->Path(), "Things/Block/Swing");
    Wait(2.5f);
    auto logs = [] {
        auto things = GameObject::FindAll<KTDraggableObject>();
        // The space at the end of "Log " leaves out "Big log" and "Second big log", where nothing
        // follows the word. The room has to be asked for too, as the farm kitchen has logs of its
        // own.
        auto isSmall = [](auto* log) { return NameContains(log, "Log ") && RoomOf(log) == "Bee garden"; };
        return std::ranges::count_if(things, isSmall);
    };
    EXPECT_EQ(logs(), 3);
    Put("Things/Floor/Second big log", "Things/Block/Top");  // while the first log still grows back
    EXPECT_FALSE(At<KTDraggableObject>("Big log")->Sprites()->Active()) << "its shadow lies on the grass";
    // The axe no longer lies where it was, so its path is asked for again. Three pieces from the
    // second log make six with the first three.
    Put(axe->Path(), "Things/Block/Swing");
    WaitUntil([&] { return logs() == 6; }, 2.5f);
}

TEST_F(FarmTest, TheMakerKnowsEveryFruitAndEveryBucket) {
    OpenFarm("Farm shop");
    std::string shelf = "Things/Shop shelf/", upper = shelf + "Upper board/", lower = shelf + "Lower board/";
    const std::pair<std::string, std::string> goods[] = {
        {lower + "corn", "Popcorn"},
        {lower + "tomato", "Ketchup"},
        {lower + "wheat", "Flour"},
        {upper + "Egg 1", "Painted egg"},
        {upper + "wool", "Yarn"},
        {upper + "cup_milk", "Cheese"},
        {"Things/Floor/Apple boy/Pictures/Right hand/Shop apple", "Apple jam"}};
    for (auto& [thing, product] : goods) {
        Take(thing);
        EXPECT_TRUE(IsMade(product)) << thing;
    }
    // No product is made from a pumpkin, so the machine must let go of it and not keep its input
    // blocked.
    Put(lower + "pumpkin", "Things/Maker/Button/In");
    Touch("Things/Maker/Button");
    Wait(2);
    EXPECT_EQ(Count("Things/Maker/Button/In"), 0) << "it is given back";
    EXPECT_TRUE(At<KTDraggableObject>(lower + "carrot")->Active());
    // Renaming the carrot turns it into a box for the machine, which shows again that goods are
    // told apart by name.
    At<KTDraggableObject>(lower + "carrot")->gameObject->name = "Box_carrots";
    Put(lower + "Box_carrots", "Things/Maker/Button/In");
    Touch("Things/Maker/Button");
    Wait(2);
    EXPECT_EQ(FirstIn("Things/Maker/Button/In"), "Box_carrots") << "a box stays until somebody takes it";
    // Clears the input for the loop below. A box left there would be the first thing in the place,
    // and TakeFrom would give its name each time.
    Put("Things/Maker/Button/In/Box_carrots", "Things/Shop shelf/Lower board");

    // Crate and stack give things at random. After many tries, each kind was there.
    for (auto& [stock, kinds] : {std::pair{"Things/Apple crate", 6u}, {"Things/Stack of buckets", 10u}}) {
        std::set<std::string> made;
        // Ends once each kind has turned up, or after 60 tries. The set ignores repeats, so its
        // size is the number of different kinds.
        for (int go = 0; go < 60 && made.size() < kinds; ++go) {
            std::string thing = TakeFrom(stock, "Things/Maker/Button/In");
            // Counted with the thing already in the machine. If the number is the same afterwards,
            // the thing was used up and not thrown back onto the floor of the shop.
            auto lyingBefore = Lying(thing);
            Touch("Things/Maker/Button");
            Wait(1.5f);
            EXPECT_EQ(Count("Things/Maker/Button/In"), 0) << thing;
            EXPECT_EQ(Lying(thing), lyingBefore) << thing << " was given back";
            made.insert(thing);
        }
        EXPECT_EQ(made.size(), kinds);
    }
}

TEST_F(FarmTest, EveryEggBecomesAChick) {
    OpenFarm("Barn");
    auto chicks = [] {  // counts the places where chicks stand, in steps of half a chick
        std::set<int> places;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
            if (HasScript(thing->gameObject, "KTCFarmHouseChicken"))
                places.insert(int(std::round(thing->WorldPosition().x / 0.4f)));
        }
        return int(places.size());
    };
    for (int egg = 0; egg < 5; ++egg) {
        // Eggs go 1, 2, 3, 1, 2 and nests 1, 3, 2, 1, 3, so each egg and each nest is used before
        // any comes round again.
        Put("Things/Floor/Egg " + std::to_string(egg % 3 + 1),
            "Things/Incubator/Nest " + std::to_string(egg * 2 % 3 + 1));
        Touch("Things/Incubator/Go");
        Wait(32);  // until the egg has grown back
        EXPECT_EQ(chicks(), egg + 1) << "an older one is gone, or hidden";
    }
    UseAnotherApp();
    EXPECT_EQ(chicks(), 0) << "they went home";
}

TEST_F(FarmTest, AFlowerBloomsOnWhileAllItsPearsAreAbout) {
    OpenFarm("Bee garden");
    std::vector<Ref<KTDraggableObject>> pears;
    for (std::string flower : {"1", "2", "3"}) {
        for (int pear = 0; pear < 2; ++pear) {
            auto spawner = At<KTClickSpawner>("Things/Flower " + flower);
            // The flower must refuse while it is not allowed to spawn. It is then allowed to for a
            // single pear and locked again, so that only bees can bring the next one.
            EXPECT_FALSE(spawner->GenerateNewItem()) << "without bees";
            spawner->canSpawn = true;
            ASSERT_TRUE(spawner->GenerateNewItem());
            spawner->canSpawn = false;
            ASSERT_EQ(Count("Things/Flower " + flower + "/Fruit"), 1);
            pears.push_back(spawner->SpawnedDraggable());
            // The pear leaves the flower but still exists. After two rounds each flower has both
            // its pears lying about, and the list keeps hold of them although their paths have
            // changed.
            At<KTSocket>("Things/Flower " + flower + "/Fruit")->DiscardAll();
        }
    }
    Wait(4);
    Touch("Things/Hive");
    Wait(17);
    // The first flight met flowers whose pears were all about. With these gone, the second flight
    // has to make at least one flower bear again.
    for (auto& pear : pears) pear->DestroyMe();
    Touch("Things/Hive");
    Wait(17);
    for (std::string flower : {"1", "2", "3"}) {
        if (Count("Things/Flower " + flower + "/Fruit") == 0) continue;
        Put("Things/Flower " + flower + "/Fruit/" + FirstIn("Things/Flower " + flower + "/Fruit"), Vector2(-7, 0.6f));
        WaitUntil([&] { return At<SpriteRenderer>("Things/Flower " + flower + "/Blossom")->Enabled(); }, 4);
        // One flower that bears and then blooms again is enough. The line after the loop is
        // reached only when none has fruit.
        return;
    }
    FAIL() << "no bee ever comes again";
}

TEST_F(FarmTest, TheBeltJoinsYardBarnAndMarket) {
    OpenFarm("Farm");
    Put("Things/Floor/Yard pumpkin", Place("Things/Belt/Stretch") + Vector2(-0.8f, 0));  // at the edge of the belt
    ASSERT_EQ(Count("Things/Belt/Stretch"), 1);
    Touch("Things/Belt/Post");
    std::set<std::string> rooms;
    // Looks once a second where the pumpkin is. The set drops repeats and sorts, so only the rooms
    // it passed matter and not how long it stayed in each.
    for (int second = 0; second < 14; ++second) {
        rooms.insert(RoomOf(FindThing("Yard pumpkin")));
        Wait(1);
    }
    EXPECT_EQ(rooms, (std::set<std::string>{"Farm", "Barn", "Farm shop"}));
    EXPECT_EQ(Lying("Yard pumpkin"), 1) << "it falls off at the end";
    for (auto& station : rooms) {
        GoTo(station, 0);
        auto* roller = At(station + "/Things/Belt/Rollers/Left")->transform;
        float before = roller->LocalEuler().z;
        Wait(0.3f);
        // The rollers have to turn at all three stations, seen by an angle that changes within 0.3
        // seconds.
        EXPECT_NE(roller->LocalEuler().z, before) << station;
    }
    OpenAgain();
    // One touch in the barn must turn the lights red at the other stations as well. A station need
    // not have both lights, hence the question before each check.
    Touch("Barn/Things/Belt/Post");
    for (auto& station : rooms) {
        for (const char* light : {"/Things/Belt/Post/Light", "/Things/Belt/Post/Lower light"})
            if (IsThere(station + light)) EXPECT_EQ(PictureOf(station + light), "farm/light_red") << station;
    }
}

TEST_F(FarmTest, ABrushScrubsTheBowlWhileItsLidIsUp) {
    OpenFarm("Bee garden");
    std::string privy = "Things/Outhouse/Seat/";
    auto scrubs = [&] {
        auto brush = Take("Things/Floor/toiletbrush");
        Move(Place(privy + "Bowl") + Vector2(0, 0.2f), 15);
        Wait(0.3f);
        bool heard = IsHeard("scrub");
        bool inside = brush->transform->IsWithin(At("Things/Outhouse")->transform);
        // The sound and the parent of the brush must agree: while it scrubs it hangs inside the
        // outhouse, and otherwise it doesn't. The drop on the floor readies it for the second
        // call.
        EXPECT_EQ(heard, inside);
        CarryTo("Things/Floor");
        Drop();
        return heard;
    };
    EXPECT_TRUE(scrubs());
    Touch(privy + "Lid");
    Wait(0.5f);
    EXPECT_TRUE(IsThere(privy + "Shut"));
    EXPECT_FALSE(scrubs());
}

TEST_F(FarmTest, HandsAreFreeInTheMenuStrip) {
    OpenFarm("Bee garden");
    std::string seat = "Things/Outhouse/Seat/Place";
    Put("Things/Floor/Beekeeper", seat);
    ASSERT_TRUE(IsThere(seat + "/Beekeeper"));
    // Kept as a handle because the beekeeper leaves the seat for the menu strip, and his path
    // changes with that.
    Ref<KTECharacterController> keeper = At<KTECharacterController>(seat + "/Beekeeper");
    auto hand = keeper->socketData.rightHand->Collider();
    EXPECT_TRUE(hand->IsLocked());
    GoTo("Farm", Place("Farm").x);
    Wait(4);
    ASSERT_TRUE(keeper->IsInMenu());
    // Sitting down locked the hand. The lock must not go along into the strip, where nobody would
    // open it.
    EXPECT_FALSE(hand->IsLocked());
}

TEST_F(FarmTest, TheMarketsLidIsUpAgainAfterARestart) {
    OpenFarm("Farm shop");
    float lid = Place("Things/Market/Rail/Lid").y;
    TakeFrom("Things/Apple crate", "Things/Market/Counter");
    Wait(1);
    // The lid has come down by more than 1. After the restart it must be back at the height read
    // at the beginning, not at the saved lower one.
    EXPECT_LT(Place("Things/Market/Rail/Lid").y, lid - 1) << "it covers what is sold";
    OpenAgain();
    EXPECT_NEAR(Place("Things/Market/Rail/Lid").y, lid, 0.01f);
}

TEST_F(FarmTest, CookiesBakeBehindTheGlass) {
    OpenFarm("Farm kitchen");
    std::string stove = "Things/Stove/", cookies = "cookie_mold_0";
    auto tapGlass = [&] {
        // Touches 0.6 above the place of the door, and gives the glass a second to move before the
        // next step.
        Touch(Place(stove + "Door") + Vector2(0, 0.6f));
        Wait(1);
    };
    tapGlass();
    Put("Things/Table/Surface/" + cookies, stove + "Inside");
    Touch(stove + "Knob");
    Wait(6);
    tapGlass();
    EXPECT_TRUE(IsThere(stove + "Inside/" + cookies + "/Steam"));
    // The mold is held by handle from here, since its path ends when it leaves the stove. The
    // sprite is read from the handle while it is being eaten.
    auto mold = Take(stove + "Inside/" + cookies);
    CarryTo("Things/Floor/Breakfast girl/Pictures/Mouth");
    // there is one left
    WaitUntil([&] { return mold->Sprites()->MainSprite()->GetSprite()->GetName() == "farm/cookie_mold_1"; }, 1);
    Wait(1.5f);
    Drop();
    // Leaves time for the mold to grow back at its first place, where it must be raw again and no
    // longer steam.
    Wait(40);
    EXPECT_EQ(Looks("Things/Table/Surface/" + cookies), "farm/cookie_mold") << "there is new dough";
    EXPECT_FALSE(IsThere("Things/Table/Surface/" + cookies + "/Steam"));
}

TEST_F(FarmTest, AShutDrawerHidesWhatIsInIt) {
    OpenFarm("Farm kitchen");
    std::string drawer = "Things/Dresser/Drawer", jam = drawer + "/Inside/Breakfast jam";
    Touch(drawer);
    Wait(1);
    Put("Things/Pantry shelf/Surface/Breakfast jam", drawer + "/Inside");
    ASSERT_TRUE(IsThere(jam));
    Touch(drawer);
    // The jam stays in the drawer, only its pictures are switched off. This has to happen at the
    // touch and not after the drawer has moved, and it has to be so after a restart too.
    EXPECT_FALSE(IsThere(jam + "/Pictures"));
    OpenAgain();
    EXPECT_FALSE(IsThere(jam + "/Pictures"));
    Touch(drawer);
    Wait(1);
    Put(jam, "Things/Pantry shelf/Surface");
    EXPECT_TRUE(IsThere("Things/Pantry shelf/Surface/Breakfast jam/Pictures"));
}

TEST_F(FarmTest, AFingerNearAMagnetMovesIt) {
    OpenFarm("Farm kitchen");
    for (std::string magnet : {"Star", "Heart", "Flower"}) {
        std::string path = "Things/Farm fridge/Off/" + magnet;
        Vector2 before = Place(path);
        // The finger comes down 0.45 above the magnet, beside its picture. If the fridge got the
        // touch it would open, and the path below "Off" would be gone, which the assert catches.
        Press(before + Vector2(0, 0.45f));
        Move(Finger() + Vector2(0, magnet == "Star" ? -1 : 1), 12);
        Release();
        Wait(0.5f);
        ASSERT_TRUE(IsThere(path)) << "the fridge has opened instead";
        EXPECT_GT(Distance(Place(path), before), 0.3f) << magnet;
    }
}

TEST_F(FarmTest, TheKitchensLampStaysOff) {
    OpenFarm("Farm kitchen");
    Touch("Things/Light switch/Switch");
    // The lamp must be out before the restart, otherwise the check after it could fail or pass for
    // the wrong reason.
    ASSERT_FALSE(IsThere("Things/Lamp light"));
    OpenAgain();
    EXPECT_FALSE(IsThere("Things/Lamp light"));
}

TEST_F(FarmTest, TheOldSeederTakesInAPacketUntilItIsSown) {
    OpenFarm("Farm");
    std::string seeder = "Things/Floor/Old seeder";
    auto packet = At<KTDraggableObject>("Things/Seed stall/Shelf/SeedPacket");
    Put(packet->gameObject->Path(), seeder + "/Packet");
    // One second is in the middle of the shrinking. Loading must finish the job and not leave a
    // packet lying on the seeder.
    Wait(1);  // it is saved while it shrinks
    OpenAgain();
    EXPECT_FALSE(IsThere(seeder + "/SeedPacket"));
    Touch("Things/Patch/Soil");
    Put("Things/Floor/Tractor/Hitch/Plow", Vector2(0.8f, 0.3f));
    Put(seeder, "Things/Floor/Tractor/Hitch");
    // A single seed is left, so one drive uses the packet up and it can return to its shelf.
    // Inactive objects are searched too, as the seeds may be hidden inside the seeder.
    At("Things/Floor/Tractor/Hitch/Old seeder")->Within<KTESeeds>(Inactive::Include)->numberOfSeeds = 1;
    Drive("Patch", 0.5f);
    EXPECT_TRUE(At("Things/Patch")->Within<KTESprout>());
    WaitUntilThere("Things/Seed stall/Shelf/SeedPacket", 35);
}

TEST_F(FarmTest, AMakerThatContentCallsMakesOneProduct) {
    OpenFarm("Farm shop");
    auto corn = At<KTDraggableObject>("Things/Shop shelf/Lower board/corn");
    Put(corn->gameObject->Path(), "Things/Maker/Button/In");
    Touch("Things/Maker/Button");
    // The same corn is handed to the maker twice in the same moment, by the button and by a
    // message. One child in the output shows that the second call did nothing.
    At("Things/Maker")->SendMessage("CheckDraggable", Ref<Object>(corn));
    Wait(2);
    EXPECT_EQ(At("Things/Maker/Out")->transform->ChildCount(), 1);
}

TEST_F(FarmTest, OnlyWoodBurns) {
    OpenFarm("Farm kitchen");
    auto log = At<KTDraggableObject>("Things/Floor/Log 7");
    // Under another name the log must be refused by the fire: it stays active and does not begin
    // to grow back, as something burnt would.
    log->gameObject->name = "Wooden spoon";
    Put("Things/Floor/Wooden spoon", "Things/Fireplace/Fire");
    EXPECT_TRUE(log->Active() && !log->IsGrowingBack());
}

TEST_F(FarmTest, AWhiskStaysInItsCup) {
    // The head is up at 90 degrees and down at 0. The whisk starts as a child of the head, moves
    // into the pictures of the bowl when one is put in, and has to return when the bowl is taken
    // away.
    Open(R"({"name": "Mixer", "at": [0, 2], "layer": "L_INTERACTIVE", "KTIdentifier": {}, "SortingGroup": {},
             "BoxCollider2D": {"isTrigger": true, "size": [1, 1], "offset": [0, 3]}, "KTClickableObject": {},
             "KTCFarmHouseMixer": {"top": "Head", "mixerhand": "Head/Whisk", "mixerHandInCup": [0, 0.5]},
             "children": [
                {"name": "Head", "at": [0, 3], "turn": 90, "children": [{"name": "Whisk", "KTIdentifier": {}}]},
                {"use": "Place", "name": "Stand", "takes": "Farm\\Mixer", "BoxCollider2D": {"size": [1, 1]}}]},
            {"use": "Thing", "name": "Bowl", "at": [4, 1], "picture": "parts/button", "alsoFits": ["Farm\\Mixer"]})");
    Put("Bowl", "Mixer/Stand");
    EXPECT_TRUE(IsThere("Mixer/Stand/Bowl/Pictures/Whisk"));
    Touch("Mixer");
    Wait(1.5f);
    EXPECT_NEAR(At("Mixer/Head")->transform->LocalEuler().z, 0, 1);
    OpenAgain();
    // The mixer was saved with its head down, yet it has to load with its head up.
    EXPECT_NEAR(At("Mixer/Head")->transform->LocalEuler().z, 90, 1);
    Put("Mixer/Stand/Bowl", OnFloor(4));
    EXPECT_TRUE(IsThere("Mixer/Head/Whisk"));
}

TEST_F(FarmTest, APatchStaysDug) {
    OpenFarm("Farm");
    Touch("Things/Patch/Soil");
    OpenAgain();
    // Digging switches the dirt picture off, and loading must not bring it back.
    EXPECT_FALSE(At<SpriteRenderer>("Things/Patch/Dirt")->Enabled());
}

TEST_F(FarmTest, AFixerKeepsASpawnerFromBecomingEmpty) {
    Open(R"({"use": "Machine", "name": "Crate", "at": [0, 2], "picture": "toys/drum",
             "KTClickSpawner": {"runsOut": true}, "KTCFarmHouseConveyorBeltFixer": {},
             "children": [{"name": "Pool", "children": [{"use": "Food", "name": "Juice", "picture": "food/juice"}]}]})");
    // The pool holds a single juice, so the first call proves little. The second and third succeed
    // only if the fixer keeps the spawner from running out.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(At<KTClickSpawner>("Crate")->GenerateNewItem()) << i;
}

// Content by others sets these scripts up in other ways than the rooms of this town.
TEST_F(FarmTest, AMakerWorksWhenContentSaysSo) {
    Open(R"({"name": "Maker", "at": [0, 2], "KTIdentifier": {}, "KTCFarmHouseMakingMachine": {"milkSpawner": "Cheese"},
             "children": [
                {"use": "Button", "KTCFarmHouseMakingMachineButton": {},
                 "children": [{"use": "Place", "name": "In", "at": [-3, 0], "takes": "Farm\\Maker"}]},
                {"name": "Cheese", "KTIdentifier": {}, "KTClickSpawner": {}, "children": [
                    {"name": "Pool", "children": [{"use": "Thing", "name": "Cheese 1", "picture": "toys/ball"}]}]}]},
            {"use": "Thing", "name": "milk", "at": [-7, 1], "picture": "toys/ball", "alsoFits": ["Farm\\Maker"],
             "KTEFoodItem": {"cookType": "Drink"}})");
    Put("milk", "Maker/Button/In");
    Touch("Maker/Button");
    Wait(2);
    // The button alone takes the milk in but makes nothing here. The cheese appears when the
    // message comes, so the two steps can be checked apart.
    EXPECT_FALSE(CanTouch("Maker/Button/In/milk"));
    EXPECT_FALSE(IsThere("Maker/Cheese/Cheese 1"));
    At("Maker")->SendMessage("CheckDraggable", FindThing("milk"));
    EXPECT_TRUE(IsThere("Maker/Cheese/Cheese 1"));
}

TEST_F(FarmTest, WoolFallsOffASheepThatAlwaysHasSome) {
    // A regrowth of 0 gives the goat new wool without a wait, so the second touch finds a tuft
    // again. With generateInPointer off, the wool falls instead of sticking to the finger, and its
    // path must no longer contain the goat.
    Open(R"({"use": "farm/Goat", "at": [0, 1], "KTCFarmHouseGoat": {"index": 1, "regrowth": 0},
             "below": {"Wool": {"KTClickSpawner": {"generateInPointer": false}}}})");
    for (std::string wool : {"wool", "wool 2"}) {
        Touch("Goat/Wool");
        Wait(0.5f);
        EXPECT_EQ(PathOf(wool).find("Goat"), std::string::npos) << PathOf(wool);
        EXPECT_EQ(Looks("Goat"), "farm/goat_0");
    }
}

TEST_F(FarmTest, AJarTakesTheHoneyThatTheBarShows) {
    Open(R"({"name": "Store", "at": [0, 2], "KTIdentifier": {},
             "KTCFarmHouseHoneySocket": {"bar": "Bar", "socket": "In", "click": "Button", "offset": 0.5},
             "children": [{"name": "Bar", "at": [2, 1], "KTIdentifier": {}}, {"use": "Button", "at": [0, 2]},
                {"use": "Place", "name": "In", "takes": "Farm\\Honey", "KTSocket": {"MoveAnimation": false},
                 "children": [{"use": "farm/HoneyJar", "BoxCollider2D": [{"enabled": false}]}]}]})");
    // The collider of the jar is disabled in the scene. Filling has to enable it, so that fingers
    // get the jar only when it holds honey.
    EXPECT_FALSE(CanTouch("Store/In/Honey jar"));
    Touch("Store/Button");
    Wait(2);
    EXPECT_TRUE(CanTouch("Store/In/Honey jar"));  // content kept fingers away until it was filled
    // The bar began at a height of 1, and reaching 0 means that the jar took all the honey it
    // showed.
    EXPECT_NEAR(At("Store/Bar")->transform->LocalPosition().y, 0, 0.01);
}

}  // namespace
