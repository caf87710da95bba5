/*
 * Plays through the apartment, its kitchen and its bath with simulated fingers, then checks the
 * result by looking objects up by slash-separated paths. Something put into a place becomes a
 * child of it, so its path changes with each move and later lines use the new one. Most tests open
 * a room by name, while two describe a small scene of their own as JSON text. Many call OpenAgain
 * midway and check which state comes back and which is dropped. Waits sit between a touch and its
 * check wherever an animation has to run first.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "behaviours/pets/pet.h"
#include "core/game/save_manager.h"
#include "engine/draw/text_mesh.h"
#include "engine/particles/particle_system.h"
#include "visit.h"

namespace {

// Adds nothing to Visit but a suite name. There is no SetUp here, so each test has to open its own
// scene before it touches anything.
struct ApartmentTest : Visit {};

TEST_F(ApartmentTest, LaundryIsWashedAndDried) {
    Open("Apartment bath");
    std::string machine = "Things/Washing machine/";
    // Start is tried three times: with an empty drum, with the sweater in but the door open, and
    // with the door shut. Only the third may set the machine going.
    Touch(machine + "Start");
    EXPECT_FALSE(IsThere(machine + "Works")) << "empty";
    Touch(machine + "Door");
    Wait(1);
    Put("Things/Floor/Sweater for the wash", machine + "Drum");
    Touch(machine + "Start");
    EXPECT_FALSE(IsThere(machine + "Works")) << "open";
    Touch(machine + "Door");
    // The drum is out of sight once the door has closed. Pressing Start before that would test the
    // open door a second time.
    WaitUntilGone(machine + "Drum", 1);
    Touch(machine + "Start");
    Wait(1);
    EXPECT_TRUE(IsThere(machine + "Works"));
    EXPECT_TRUE(IsThere(machine + "Turning"));
    // A visible drum would mean that the door had opened, so its absence shows that the running
    // machine ignores the touch.
    Touch(Middle(machine + "Door"));
    EXPECT_FALSE(IsThere(machine + "Drum")) << "locked";
    // Reopening stops the wash but keeps the sweater in the drum, and the door answers again. The
    // next steps depend on all three.
    OpenAgain();
    EXPECT_FALSE(IsThere(machine + "Turning"));
    Touch(machine + "Door");
    Wait(1);
    Put(machine + "Drum/Sweater for the wash", "Things/Drying rail/2");
    ASSERT_TRUE(IsThere("Things/Drying rail/2/Sweater for the wash"));
    Touch("Things/Dryer");
    EXPECT_TRUE(At("Things/Dryer/Clouds")->Within<ParticleSystem>()->IsPlaying());
}

TEST_F(ApartmentTest, TheBirdsOfThePianoSing) {
    Open("Apartment");
    std::string bird = "Things/Bird piano/e";
    auto home = Place(bird);
    // The key stays down until Release, so both heights are measured during the press. The
    // neighbour f is compared with the resting height of e, which takes for granted that both rest
    // about level: with e at 1.0, e must pass 1.4 while f stays below 1.1.
    Press(Middle(bird));
    Wait(0.5f);
    EXPECT_GT(Place(bird).y, home.y + 0.4f);
    EXPECT_TRUE(Place("Things/Bird piano/f").y < home.y + 0.1f);
    Release();
    Wait(1);
    EXPECT_NEAR(Place(bird).y, home.y, 0.01f);
}

TEST_F(ApartmentTest, OneScreenForFilmsAndGames) {
    Open("Apartment");
    std::string tv = "Things/Television/", film = tv + "Screen/Film";
    // The game and the film share one screen. The game counts as showing when its renderer is
    // enabled, the film when its object is there, and after each step just one of them may be on.
    auto plays = [&] { return At<SpriteRenderer>(tv + "Screen/Space")->Enabled(); };
    Touch(tv + "Console");
    EXPECT_TRUE(plays());
    Put("Things/Floor/CD with a rocket", tv + "Player");
    Wait(0.2f);
    EXPECT_FALSE(plays());
    EXPECT_TRUE(IsThere(film));
    // The disc is still in the player after reopening, so the film has to come back without a
    // touch.
    OpenAgain();
    Wait(0.2f);
    EXPECT_TRUE(IsThere(film));
    // The disc stays in the player while the console takes over the screen. That is why it can be
    // taken from there below, and why removing it must not stop the game.
    Touch(tv + "Console");
    Wait(1);
    EXPECT_TRUE(plays()) << "by the first tap";
    EXPECT_FALSE(IsThere(film));
    Put(tv + "Player/CD with a rocket", OnFloor(1.5f));
    EXPECT_TRUE(plays());
}

TEST_F(ApartmentTest, ADiscComesOutAgain) {
    Open("Apartment");
    std::string player = "Things/Television/Player", film = "Things/Television/Screen/Film", disc = "/CD with a rocket";
    // Taken, carried and released in separate steps, so that the height can be read while the
    // player is still pulling the disc in.
    Take("Things/Floor" + disc);
    CarryTo(player);
    Release();
    Wait(0.2f);
    // Reference height shortly after the release, used twice. If it is 2.0, the disc must sink
    // below 1.95 while it is pulled in and stand at 2.0 or higher once it has come out.
    float high = Place(player + disc).y;
    auto picture = PictureOf(film);
    WaitUntil([&] { return PictureOf(film) != picture; }, 0.8f);  // the film goes on
    EXPECT_LT(Place(player + disc).y, high - 0.05f) << "it is pulled in slowly";
    Wait(1);
    // Switched off before the player is touched, so the check below passes only if coming out
    // turns the collider on again. Without it a finger could not get hold of the disc.
    At<Collider2D>(player + disc)->SetEnabled(false);  // as content may ship it
    Touch(player);
    Wait(1);
    EXPECT_TRUE(At<Collider2D>(player + disc)->Enabled());
    OpenAgain();
    EXPECT_GE(Place(player + disc).y, high) << "it still looks out";
    EXPECT_FALSE(IsThere(film));
    // The first disc is out but still belongs to the player, so this also covers a player that has
    // to give up one disc to accept another.
    Put("Things/Floor/CD with a dragon", player);
    EXPECT_TRUE(IsThere(player + "/CD with a dragon")) << "in place of the first one";
    EXPECT_TRUE(IsThere(film));
    EXPECT_FALSE(IsThere(player + disc));
}

TEST_F(ApartmentTest, WhatIsOnStaysOn) {
    // The kitchen is opened along with the apartment because one of the devices stands there. Its
    // path therefore starts with the name of the room.
    Open("Apartment", {"Apartment kitchen"});
    struct {
        std::string device;
        // A plain function pointer accepts only lambdas that capture nothing, which is why each
        // check spells out its full path.
        bool (*isOn)();
    } const devices[] = {
        {"Things/Spaceship lamp", [] { return IsThere("Things/Spaceship lamp/Beam"); }},
        {"Things/Air conditioner", [] { return IsThere("Things/Air conditioner/Flap"); }},
        {"Things/Digital clock", [] { return At("Things/Digital clock")->Within<TextMesh>()->GetText() != ""; }},
        {"Things/Television/Console", [] { return PictureOf("Things/Television/Screen/Space") != ""; }},
        {"Apartment kitchen/Things/Stove/Left ring",
         [] { return PictureOf("Apartment kitchen/Things/Stove/Left ring/Flames") != ""; }},
    };
    // All devices are switched on before the next loop checks them again, so a device that turns
    // off another one is caught too.
    for (auto& [device, isOn] : devices) {
        EXPECT_FALSE(isOn()) << device;
        Touch(device);
    }
    for (auto& [device, isOn] : devices) EXPECT_TRUE(isOn()) << device;
    OpenAgain();
    for (auto& [device, isOn] : devices) EXPECT_TRUE(isOn()) << device << " after a restart";
}

TEST_F(ApartmentTest, PlanetsInLineWakeTheSun) {
    Open("Apartment");
    std::string model = "Things/Planets/";
    EXPECT_FALSE(IsThere(model + "Sun/Awake"));
    Touch(model + "Holder 2/Mars");  // the only one out of line
    // Gives the holder time to reach its place in the line; the sun wakes as a result of that.
    Wait(0.7f);
    EXPECT_TRUE(IsThere(model + "Sun/Awake"));
    OpenAgain();
    ASSERT_TRUE(IsThere(model + "Sun/Awake"));
    Touch(model + "Holder 2/Mars");
    Wait(0.2f);
    OpenAgain();  // while the holder is half-way up
    // What is kept is the end of the movement, not the point it had reached: Mars stands at 0.4,
    // out of line, and so the sun sleeps.
    EXPECT_NEAR(At<Transform>(model + "Holder 2/Mars")->LocalPosition().y, 0.4f, 0.01f);
    EXPECT_FALSE(IsThere(model + "Sun/Awake"));
}

TEST_F(ApartmentTest, NobodyIsFoldedIntoTheWall) {
    Open("Apartment");
    std::string bed = "Things/Wall bed";
    ASSERT_TRUE(IsThere(bed + "/Out"));
    // Clears the mattress first, so that the Night owl is the one sleeper who can keep the bed
    // from folding.
    Put(bed + "/Mattress/Father upstairs", OnFloor(1));
    Put("Things/Floor/Night owl", bed + "/Mattress");
    ASSERT_TRUE(IsThere(bed + "/Mattress/Night owl"));
    // Aims at a point relative to the bed: with the bed at (5, 1), the finger lands on (6.8, 4).
    // The bed must stay out because somebody lies on it.
    Press(Place(bed) + Vector2(1.8f, 3));
    Release();
    Wait(1);
    EXPECT_TRUE(IsThere(bed + "/Out"));
    OpenAgain();
    ASSERT_TRUE(IsThere(bed + "/Mattress/Night owl")) << "sleeps on";
    EXPECT_TRUE(IsThere(bed + "/Out"));
    Put(bed + "/Mattress/Night owl", OnFloor(4));
    Touch(bed);
    // The second touch arrives while the bed is already folding. It must neither turn the movement
    // round nor leave the bed half-way.
    Touch(bed);  // impatient
    Wait(1);
    EXPECT_TRUE(IsThere(bed + "/In"));
    EXPECT_FALSE(At<KTSocket>(bed + "/Mattress")->Collider()->Enabled()) << "nobody lies down on the wall";
}

TEST_F(ApartmentTest, TheKitchenCooksAndWashesUp) {
    Open("Apartment kitchen");
    std::string stove = "Things/Stove/", rack = "Things/Dishwasher/Rack";
    // The oven has to be open before the strawberry can go in, and closing it again is what starts
    // the baking. The strawberry comes straight out of the baby's hand, hence the long path.
    Touch(stove + "Door");
    Wait(0.5f);
    Put("Things/Floor/Breakfast baby/Pictures/Right hand/Strawberry for a baby", stove + "Inside");
    Touch(stove + "Door");
    Wait(1);
    EXPECT_TRUE(IsThere(stove + "Glow"));
    // Together with the wait above this gives the oven 5 from the closing touch until the food
    // must be cooked.
    Wait(4);
    EXPECT_TRUE(At(stove + "Inside")->Within<KTEFoodItem>()->isCooked);

    Put("Things/Breakfast corner/Surface/Second dinner plate", rack);
    Put("Things/Floor/Little pan", rack);
    EXPECT_TRUE(IsThere(rack + "/Second dinner plate"));
    Put("Things/Floor/Mother upstairs/Pictures/Right hand/Mother's coffee", rack);
    // Two dishes in one rack need places of their own. Sideways distance is what counts, so it
    // doesn't matter which of them stands further left.
    EXPECT_GT(std::abs(Place(rack + "/Second dinner plate").x - Place(rack + "/Mother's coffee").x), 0.3f);
    EXPECT_FALSE(IsThere(rack + "/Little pan"));
    // The button is a toggle: the first touch lights the lamp and the second puts it out.
    for (bool works : {true, false}) {
        Touch("Things/Dishwasher/Button");
        EXPECT_EQ(IsThere("Things/Dishwasher/Lamp"), works);
    }
}

TEST_F(ApartmentTest, KitchenMachinesNeedNeitherCupboardNorMovingDoor) {
    // The closing brace is left off on purpose, so that each use can add its own name and position
    // before ending the object. It is used twice below, for the cupboard and for the dishwasher.
    std::string door = R"("use": "Touch", "picture": "apartment/oven_door",
                          "KTEClickObjectAnimation": {"objects": ["0", "1"]},
                          "children": [{"name": "0"}, {"name": "1", "active": false}])";
    // The rack names its button and door by relative paths, so both must be its siblings in this
    // list. The car is marked as fitting the rack, which leaves the dishwasher's own check for
    // dishes as the reason to refuse it. The oven's door is a plain button without any opening
    // animation.
    Open("{" + door + R"(, "name": "Cupboard door", "at": [-7, 2],
              "KTCApartmentSortingGroupChanger": {"sortingClosed": 1, "sortingOpen": 2}},
            {"use": "Surface", "name": "Shelf", "at": [-4, 3], "BoxCollider2D": {"size": [2, 0.1]}},
            {"use": "Place", "name": "Rack", "at": [0, 2], "takes": "Apartment\\Rack",
             "BoxCollider2D": {"size": [2, 1]}, "KTSocket": {"maxAcceptedItems": 3},
             "KTCApartmentDishWasher": {
                "dishwasherTop": "../Start", "dishwasherDoor": "../Door", "soundWorking": "washing"}},
            {"use": "Button", "name": "Start", "at": [3, 2]},
            {"name": "Oven", "at": [-7, 5], "KTIdentifier": {},
             "KTCApartmentOven": {"ovenSocket": "Inside", "clickableObjectR": "Door"},
             "children": [
                {"use": "Place", "name": "Inside", "takes": "Apartment\\Oven", "BoxCollider2D": {"size": [2, 1]}},
                {"use": "Button", "name": "Door", "at": [2, 0]}]},
            {"use": "apartment/Croissant", "name": "Croissant", "at": [-5, 0.8]},
            {"use": "Cup", "name": "Late cocoa", "at": [5, 0.8]},
            {"use": "family/StackedPlate", "name": "Dinner plate", "at": [7, 0.8]},
            {"use": "Toy", "name": "Car", "at": [9, 0.8], "picture": "toys/car", "alsoFits": ["Apartment\\Rack"]},
            {)" +
         door + R"(, "name": "Door", "at": [3, 4]})");
    // The cupboard door hasn't been touched at this point, so the shelf has to accept the cup
    // without it.
    Put("Late cocoa", "Shelf");
    EXPECT_TRUE(IsThere("Shelf/Late cocoa"));
    Put("Dinner plate", "Rack");
    Put("Car", "Rack");
    EXPECT_TRUE(IsThere("Rack/Dinner plate"));
    EXPECT_FALSE(IsThere("Rack/Car")) << "isn't a dish";
    Touch("Start");
    // With its click animation disabled, the door can't be opened by a touch during the wash.
    EXPECT_FALSE(At<KTEClickObjectAnimation>("Door")->Enabled()) << "it washes";
    // One touch opens the oven and the next closes it, although nothing visible moves. The oven
    // has to keep track of this by itself.
    Touch("Oven/Door");
    Put("Croissant", "Oven/Inside");
    Touch("Oven/Door");
    WaitUntil([] { return At("Oven/Inside")->Within<KTEFoodItem>()->isCooked; }, 5);
}

TEST_F(ApartmentTest, TheApartmentsDishwasherEmptiesMugs) {
    Open(R"({"use": "apartment/Dishwasher", "name": "Dishwasher", "at": [0, 2.4]},
            {"use": "kitchen/Bowl", "name": "Bowl", "at": [4, 0.8]},
            {"use": "family/Mug", "name": "Mug", "picture": "family/mug_pink", "at": [-4, 0.8]})");
    Put("Bowl", "Dishwasher/Rack");
    Put("Mug", "Dishwasher/Rack");
    // Shows that the mug goes in full, so that its emptiness after the button is the work of the
    // dishwasher.
    EXPECT_TRUE(IsThere("Dishwasher/Rack/Mug/Pictures/Drink"));
    Touch("Dishwasher/Button");
    EXPECT_FALSE(IsThere("Dishwasher/Rack/Mug/Pictures/Drink"));
}

TEST_F(ApartmentTest, PetsEatFromTheBowlAndStayInTheFinger) {
    Open("Apartment kitchen");
    std::string bowl = "Things/Pet bowl/";
    // The socket may sit in an inactive child, so inactive ones are searched as well. With its
    // collider off, the cat must still find the food.
    At("Things/Pet bowl")->AllWithin<KTSocket>(Inactive::Include).back()->SetCollider(false);  // as content may ship it
    // The cat is kept as a reference because it is asked about both in the finger and after the
    // drop, when its path may differ.
    auto cat = Take("Things/Floor/Breakfast cat");
    // The cat is held over the bowl and not let go: both portions have to vanish while it is still
    // in the finger, the first within 0.3 and the second 1.2 later.
    CarryTo(bowl + "Full/Food");
    Wait(0.3f);
    EXPECT_FALSE(IsThere(bowl + "Full"));
    EXPECT_TRUE(IsThere(bowl + "Half"));
    Wait(1.2f);
    EXPECT_FALSE(IsThere(bowl + "Half")) << "all gone";
    EXPECT_TRUE(cat->IsMoving());
    Drop();
    EXPECT_FALSE(cat->HaveASocketParent());
    Touch(bowl + "Tin");
    Wait(0.2f);
    EXPECT_TRUE(IsThere(bowl + "Full"));
}

TEST_F(ApartmentTest, TheShowerRinsesShampooOff) {
    Open("Apartment bath");
    std::string sister = "Big sister upstairs", cabin = "Things/Shower cabin/";
    Take("Things/Floor/Sister's shampoo");
    CarryTo(At("Things/Floor/" + sister + "/Pictures/Hat")->transform->Position());
    Wait(0.5f);
    // Moves the shampoo away from the sister before it is let go, so that it lands on the floor
    // and not on her.
    CarryTo(OnFloor(0, 1));
    Drop();
    Put("Things/Floor/" + sister, cabin + "Place");
    // Looks her up below the cabin at each call, so it works only after she has been put there.
    auto isSoapy = [&] { return At<KTECharacterController>(cabin + "Place/" + sister)->hasShampooPS(); };
    // A trial without water: the foam must outlast the same 1.5 that is enough to rinse it off
    // once the wheel is turned.
    Wait(1.5f);
    EXPECT_TRUE(isSoapy());
    Touch(cabin + "Wheel");
    Wait(1.5f);
    EXPECT_FALSE(isSoapy());
}

TEST_F(ApartmentTest, TheCloudWashesMudOff) {
    Open("Apartment bath");
    At<KTEPetController>("Things/Floor/Puddle")->SetDirtPatterns();
    Put("Things/Floor/Puddle", "Things/Rain tub/Seat");
    // As long as the rain is given further down. If the mud went by merely sitting in the tub, the
    // check after this would notice.
    Wait(13);
    auto dog = At<KTEPetController>("Things/Rain tub/Seat/Puddle");
    EXPECT_TRUE(dog->_dirtPatterns) << "no rain yet";
    Touch("Things/Rain tub/Cloud");
    WaitUntil([&] { return !dog->_dirtPatterns; }, 13);

    dog->SetDirtPatterns();
    // The water runs before the dog comes in, the reverse of the shampoo test, so the shower has
    // to wash somebody who arrives later as well. The reference to the dog stays in use across the
    // move.
    Touch("Things/Shower cabin/Wheel");
    Put("Things/Rain tub/Seat/Puddle", "Things/Shower cabin/Place");
    Wait(1.5f);
    EXPECT_FALSE(dog->_dirtPatterns) << "so does the shower";
}

TEST_F(ApartmentTest, TheDragonflyComesHome) {
    Open("Apartment bath");
    std::string dragonfly = "Things/Terrarium/Dragonfly";
    auto home = Place(dragonfly);
    // The first meal is given time to end, and the next round shows that another follows. The
    // second is cut short by reopening right after its last picture, while the dragonfly may still
    // be away from home.
    for (int time : {1, 2}) {
        WaitUntilThere("Things/Terrarium/Eating frog", 20);
        EXPECT_FALSE(IsThere("Things/Terrarium/Frog")) << "it waits for the dragonfly";
        WaitUntilThere("Things/Terrarium/Eating frog/1", 1.5f);
        EXPECT_GT(Distance(Place(dragonfly), home), 0.1f) << "off to the frog";
        WaitUntilThere("Things/Terrarium/Eating frog/2", 0.3f);
        if (time == 1) Wait(1);
    }
    OpenAgain();
    EXPECT_LT(Distance(Place(dragonfly), home), 0.01f);
}

TEST_F(ApartmentTest, AGiftHoldsOneHeart) {
    Open("Apartment");
    auto hearts = [] { return KTSaveManager::Instance()->commonData.Hearts(); };
    int before = hearts();
    // The point is taken once, before the first tap, so the second tap hits the same spot whatever
    // has become of the gift. With 5 hearts before, 6 are expected and not 7.
    auto gift = Middle("Things/Gift shelf/Gift");
    Touch(gift);
    Touch(gift);
    Wait(2);
    EXPECT_EQ(hearts(), before + 1);
    EXPECT_FALSE(IsThere("Things/Gift shelf/Gift"));
    WaitUntilThere("Things/Gift shelf/Gift", 92);  // the next one
}

TEST_F(ApartmentTest, LettersComeOneByOneAndAgainWhenTheyWerePosted) {
    Open("Apartment");
    // Counts draggable things below the doormat by the end of their name. Each comparison adds 0
    // or 1, and letters that were carried away no longer count.
    auto count = [] {
        int letters = 0;
        for (auto* thing : At("Things/Doormat")->AllWithin<KTDraggableObject>())
            letters += thing->GetName().ends_with("letter");
        return letters;
    };
    Touch("Things/Doormat");
    EXPECT_EQ(count(), 0) << "they come by themselves";
    WaitUntil([&] { return count() == 1; }, 62);
    // The first letter must survive this, since the count goes on to 3 and doesn't start afresh.
    OpenAgain();
    WaitUntil([&] { return count() == 3; }, 125);  // each has a place of its own
    // Which letter lies where isn't fixed, so the name is read from the first child of the place.
    // There must be a letter on it, which the count of 3 ensures.
    auto letterOn = [](const std::string& place) { return place + "/" + At(place)->transform->Child(0)->GetName(); };
    // A letter left on the floor still exists and must not come twice, while a posted one may
    // return. The count thus goes from 3 to 1 and back up to 2.
    Put(letterOn("Things/Doormat/Left"), OnFloor(4));
    Put(letterOn("Things/Doormat/Right"), "Things/Post");
    WaitUntil([&] { return count() == 2; }, 125);  // the one that was posted, and no other
}

}  // namespace
