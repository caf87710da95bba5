/*
 * Visits the pet salon, store and yard and checks that their machines, seesaws, wheels and
 * curtains react to pets and keep their state. Tests touch or fill a device, wait for its movement
 * to settle, and read angles, colours or visible parts. Restarts are placed in the middle of a
 * movement on purpose, since the device then has to come up in its finished state or go on moving.
 * Angles are read through one helper that gives them a sign, so left and right can be told apart.
 */
#include "behaviours/pets/pet.h"
#include "core/game/utilities.h"
#include "visit.h"

namespace {

struct PetstoreTest : Visit {
    // The layer of the pet's body that shows the pattern of its fur.
    static SpriteRenderer& FurOf(const std::string& pet) {
        constexpr int kPattern = 1;
        // Looks the pet up on each call, so the reference is fresh after a restart. Don't keep it
        // across OpenAgain().
        return *At<KTEPetController>(pet)->visualData.bodyRenderers.at(kPattern);
    }

    static std::string PatternOf(const std::string& pet) {
        auto pattern = FurOf(pet).GetSprite();
        return pattern ? pattern->GetName() : "";
    }

    // Gives the angle its sign: a stored 350 degrees becomes -10, which means tipped to the right
    // for the seesaws here.
    static float Turned(const std::string& what) { return DeltaAngle(0, At(what)->transform->LocalEuler().z); }
};

TEST_F(PetstoreTest, APetKeepsItsNewPatternEverywhere) {
    Open("Pet salon", {"Pet store"});
    std::string machine = "Things/Fur machine/", dog = machine + "Cushion/Muffin";
    Touch(machine + "Right");
    EXPECT_FALSE(At<SpriteRenderer>(machine + "Picture/Body")->Enabled()) << "nobody is there";
    Put("Things/Floor/Muffin", machine + "Cushion");
    EXPECT_TRUE(At<SpriteRenderer>(machine + "Picture/Body")->Enabled());
    Touch(machine + "Right");
    Touch(machine + "Right");
    // The two touches only change the picture on the machine. The pet itself gets the pattern when
    // "Down" is touched.
    EXPECT_EQ(PatternOf(dog), "") << "only shown";
    // Remembers what the machine shows instead of naming a pattern, so the test doesn't depend on
    // their order.
    auto chosen = PictureOf(machine + "Picture/Pattern");
    OpenAgain();  // before the pattern is put on
    ASSERT_EQ(PictureOf(machine + "Picture/Pattern"), chosen);
    Touch(machine + "Down");
    OpenAgain();  // while the pattern fades in
    ASSERT_EQ(PatternOf(dog), chosen);
    // The restart came during the fade, so a half transparent pattern would show up here.
    EXPECT_EQ(FurOf(dog).GetColor().a, 1);

    Take(dog);
    GoThrough("To the shop", "Pet store");
    CarryTo(Place("Pet store/Things/Floor") + Vector2(0.6f, 0.5f));
    Drop();
    // The machine stands in the room that was left, hence the room's name in front. Its picture
    // has to vanish once the pet is gone.
    EXPECT_FALSE(At<SpriteRenderer>("Pet salon/" + machine + "Picture/Body")->Enabled());
    OpenAgain();
    EXPECT_EQ(PatternOf("Pet store/Things/Floor/Muffin"), chosen);
}

TEST_F(PetstoreTest, TheSeesawTipsAndRocks) {
    Open("Pet yard");
    std::string beam = "Things/Seesaw/Beam";
    Put("Things/Floor/Bramble", beam + "/Left cushion");
    Wait(1.2f);
    EXPECT_NEAR(Turned(beam), 10, 0.1f);
    // The world angle is read here, not the local one: the beam leans by 10 degrees, and the pet
    // has to make up for it.
    EXPECT_NEAR(At(beam + "/Left cushion/Bramble")->transform->Euler().z, 0, 0.1f) << "stays upright";
    Put("Things/Floor/Seesaw champion", beam + "/Right seat");
    ASSERT_TRUE(IsThere(beam + "/Right seat/Seesaw champion"));
    Wait(2);
    // With both sides taken the beam rocks, so there is no fixed angle to expect. Two readings a
    // second apart must differ by more than 5 degrees.
    float before = Turned(beam);
    Wait(1);
    EXPECT_GT(std::abs(Turned(beam) - before), 5) << "to and fro";
    At(beam + "/Left cushion")->transform->SetLocalScale({0.8f, 0.8f, 1});  // like in older towns
    OpenAgain();
    // The cushion was saved at 0.8 of its size. The pet on it must still have its full size in the
    // world after the restart.
    EXPECT_NEAR(At(beam + "/Left cushion/Bramble")->transform->LossyScale().x, 1, 0.01f);
    before = Turned(beam);
    Wait(1);
    EXPECT_GT(std::abs(Turned(beam) - before), 5) << "and on";
    At<Collider2D>(beam + "/Left seat")->SetEnabled(false);  // as content may ship it beside a rider
    Put(beam + "/Left cushion/Bramble", OnFloor(2));
    // The collider was switched off by hand above. When the pet leaves the cushion, the seat
    // beside it has to be free to use again.
    EXPECT_TRUE(At<Collider2D>(beam + "/Left seat")->Enabled());
    Wait(1.2f);
    EXPECT_NEAR(Turned(beam), -10, 0.1f);
    Put(beam + "/Right seat/Seesaw champion", OnFloor(4));
    Wait(1.2f);
    EXPECT_NEAR(Turned(beam), 0, 0.1f);
}

TEST_F(PetstoreTest, AnEmptySeesawMayRestOnOneSide) {
    // A beam that starts at 8 degrees and has only a left side. It must stay at 8 while nobody has
    // used it.
    Open(
        R"({"name": "Beam", "at": [0, 2], "turn": 8, "KTIdentifier": {}, "KTCSeeSaw": {"leftSide": {"charSock": "Left"}},
             "children": [{"use": "Place", "name": "Left", "at": [-2, 0.5], "takes": "Default\\CharSitArea"}]},
            {"use": "people/Boy", "name": "Boy", "at": [6, 0.6]})");
    Wait(1);
    EXPECT_NEAR(Turned("Beam"), 8, 0.1f);
    Put("Boy", "Beam/Left");
    Wait(1.2f);
    EXPECT_NEAR(Turned("Beam"), 10, 0.1f);
    Put("Beam/Left/Boy", OnFloor(6));
    OpenAgain();  // while the beam comes back
    // Once somebody has sat there, the empty beam goes to 0 and not back to its first 8 degrees.
    // The restart has to finish that movement at once.
    EXPECT_NEAR(Turned("Beam"), 0, 0.1f);
}

struct SmallPets : PetstoreTest {
    void SetUp() override {
        Open(R"({"use": "petstore/SmallSeesaw", "at": [-6, 2.2]}, {"use": "petstore/HamsterWheel", "at": [1, 2.3]},
                {"use": "pets/Hamster", "at": [-3, 0.5]}, {"use": "pets/Dog", "at": [6, 0.5]})");
    }

    static inline const std::string beam = "Small seesaw/Beam", wheel = "Hamster wheel/";
};

TEST_F(SmallPets, RideWhereADogIsTooLarge) {
    Put("Dog", beam + "/Left cushion");
    // The dog doesn't stay on the small cushion, and where it ends up isn't fixed, so both paths
    // are tried.
    Take(IsThere("Dog") ? "Dog" : "Floor/Dog");
    CarryTo(wheel + "Seat");
    float angle = Turned(wheel + "Wheel");
    Release();
    // Checks 20 frames one by one, so that even a short turn of the wheel during the drop is
    // noticed.
    for (int frame = 0; frame < 20; ++frame) {
        Frame::Advance(1);
        EXPECT_EQ(Turned(wheel + "Wheel"), angle) << "too large, also when it is thrown out";
    }
    Wait(2);
    EXPECT_NEAR(Turned(beam), 0, 0.1f);
    // The posture must be reset too: a dog that was turned away may not keep sitting in the air.
    EXPECT_EQ(At<KTEPetController>("Back/Dog")->charState(), CharState::Standing) << "not as on the seat";
}

TEST_F(SmallPets, TurnTheWheelAlsoAfterARestart) {
    Put("Hamster", wheel + "Seat");
    Wait(1);
    float angle = 0;
    // The first round is before the restart and the second after it. The wheel has to turn and its
    // basket has to rise or sink in both.
    for (int i = 0; i < 2; ++i) {
        float basket = Place(wheel + "Left basket").y;
        angle = Turned(wheel + "Wheel");
        Wait(0.3f);
        EXPECT_NE(Turned(wheel + "Wheel"), angle);
        EXPECT_NE(Place(wheel + "Left basket").y, basket);
        if (i == 0) {
            OpenAgain();
            Wait(1);
        }
    }
    float low = Place(wheel + "Right basket").y;
    float high = low;
    // Collects the lowest and highest place of the basket over 60 frames. Their distance shows the
    // full swing, which a single reading couldn't.
    for (int frame = 0; frame < 60; ++frame) {
        Frame::Advance(1);
        float height = Place(wheel + "Right basket").y;
        low = std::min(low, height);
        high = std::max(high, height);
    }
    EXPECT_GT(high - low, 0.6f) << "as high as before the restart";
    Put(wheel + "Seat/Hamster", beam + "/Left cushion");
    Wait(1.2f);
    EXPECT_NEAR(Turned(beam), 10, 0.1f);
    // The hamster is on the seesaw now, so the empty wheel has to keep exactly this angle.
    angle = Turned(wheel + "Wheel");
    Wait(0.4f);
    EXPECT_EQ(Turned(wheel + "Wheel"), angle);
}

TEST_F(PetstoreTest, AHamsterKeepsItsPlaceOnTheLookout) {
    // The lookout is told not to pull its guest to the middle, so the hamster stays where it was
    // set down. The restart must not centre it either.
    Open(R"({"use": "petstore/CatTree", "at": [-2, 2.2], "below": {"Lookout": {"KTSocket": {"GoToAnchorX": false}}}},
            {"use": "pets/Hamster", "at": [3, 0.5]})");
    Put("Hamster", "Climbing tree/Lookout");
    float x = Place("Climbing tree/Lookout/Hamster").x;
    OpenAgain();
    EXPECT_NEAR(Place("Climbing tree/Lookout/Hamster").x, x, 0.01f);
}

TEST_F(PetstoreTest, WhatPetsLeaveIsCleanedUp) {
    Open("Pet yard");
    std::string lawn = "Things/Pet lawn/";
    // Counts by the beginning of the name, since what is left on the lawn is numbered.
    auto lying = [&] {
        int count = 0;
        for (auto* thing : At("Things")->AllWithin<KTDraggableObject>())
            count += thing->GetName().starts_with("Dropping");
        return count;
    };
    Put("Things/Floor/Clover", lawn + "Spot");
    // Setting the pet down twice must not start a second round: there is nothing after 1 second
    // and exactly one piece after 4.
    Put(lawn + "Clover", lawn + "Spot");  // puts the clover there once more
    Wait(1);
    EXPECT_EQ(lying(), 0);
    Wait(3);
    ASSERT_EQ(lying(), 1);
    OpenAgain();
    // Waits as long as the first piece took altogether. The restart may neither remove it nor let
    // the pet leave another.
    Wait(4);
    ASSERT_EQ(lying(), 1) << "once";
    std::string dropping;
    for (auto* thing : At("Things")->AllWithin<KTDraggableObject>())
        if (thing->GetName().starts_with("Dropping")) dropping = thing->GetName();
    Put(lawn + "Clover", OnFloor(-2));
    Put(lawn + "Droppings/" + dropping, "Things/Yard bin/Opening");
    Wait(1);
    EXPECT_EQ(lying(), 0);
}

TEST_F(PetstoreTest, PetsOnTheLawnHideNeitherEachOtherNorWhatTheyLeave) {
    Open("Pet yard");
    std::string lawn = "Things/Pet lawn/";
    std::vector<float> places;
    for (std::string pet : {"Clover", "Bramble", "Turbo"}) {
        Put("Things/Floor/" + pet, lawn + "Spot");
        Wait(0.2f);
        ASSERT_TRUE(IsThere(lawn + pet));
        // All three are put on the same spot, so the lawn has to spread them: each newcomer must
        // be more than 0.8 from those already there.
        for (float occupied : places) EXPECT_GT(std::abs(Place(lawn + pet).x - occupied), 0.8f);
        places.push_back(Place(lawn + pet).x);
    }
    Wait(3.5f);
    auto* left = At(lawn + "Droppings/Dropping 1")->Within<SpriteRenderer>().get();
    // Compares with each single picture of the pet, because one part in front would be enough to
    // hide what lies there.
    for (auto* part : At(lawn + "Clover")->AllWithin<SpriteRenderer>())
        EXPECT_TRUE(KTUtilities::IsAInFront(left, part));
}

TEST_F(PetstoreTest, TheLightsGoOnBlinkingAfterAPause) {
    Open("Pet store");
    Touch("Things/String of lights/Switch");
    UseAnotherApp();
    auto light = At<SpriteRenderer>("Things/String of lights/Lights/1");
    // Waits for the light to go off and then on again. Seeing both shows that it blinks and isn't
    // just stuck in one state.
    WaitUntil([&] { return !light->Enabled(); }, 2);
    WaitUntil([&] { return light->Enabled(); }, 2);
}

TEST_F(PetstoreTest, WhatIsOnStaysOn) {
    Open("Pet yard", {"Pet store"});
    std::string post = "Things/Water post/", hydrant = "Things/Hydrant", hole = "Pet store/Things/Mouse hole";
    // Checks three devices at once: the puddle is nearly opaque, exactly one of the three caps is
    // turned by more than 80 degrees, and the mouse is out. It doesn't matter which cap it is.
    auto expectOn = [&](bool isOn) {
        EXPECT_EQ(At<SpriteRenderer>(post + "Puddle")->GetColor().a > 0.9f, isOn);
        int openCaps = 0;
        for (auto* cap : {"/Left cap", "/Right cap", "/Top cap"}) openCaps += std::abs(Turned(hydrant + cap)) > 80;
        EXPECT_EQ(openCaps, isOn ? 1 : 0);
        EXPECT_EQ(IsThere(hole + "/Mouse"), isOn);
    };
    expectOn(false);
    Touch(hole);
    Touch(post + "Wheel");
    Touch(hydrant);
    Wait(4);
    expectOn(true);
    OpenAgain();
    expectOn(true);
    // Turns the wheel off and on again 0.7 seconds later, then restarts before the water has
    // settled. The last touch counts, so the puddle must be full.
    Touch(post + "Wheel");
    Wait(0.7f);
    Touch(post + "Wheel");
    OpenAgain();
    expectOn(true);
}

TEST_F(PetstoreTest, EveryBallHasAnotherToy) {
    Open("Pet store");
    std::string held = "Things/Floor/Boy who can't decide/Pictures/Right hand/Undecided ball";
    Touch(held);
    EXPECT_TRUE(At<KTDraggableObject>(held)->Sprites()->MainSprite()->GetSprite()) << "the toy is seen";
    std::set<std::string> toys;
    for (int i = 0; i < 4; ++i) {
        Touch("Things/Surprise cat");
        // The third ball gets only 0.3 seconds, so that the restart falls into the middle of its
        // surprise. The others have time to jump out.
        Wait(i == 2 ? 0.3f : 1.5f);
        if (i == 2) {  // in the middle of the surprise
            OpenAgain();
            Wait(1);
        }
        EXPECT_LE(At("Things/Surprise cat/Hole")->transform->ChildCount(), 2) << "the one before has jumped out";
    }
    int out = 0;
    std::vector<float> places;
    for (auto* ball : At("Things")->AllWithin<KTDraggableObject>()) {
        if (!ball->GetName().starts_with("Surprise ")) continue;
        ++out;
        // A set keeps equal names once. Four balls and four names therefore mean that no toy came
        // twice, not even across the restart.
        toys.insert(ball->Sprites()->transform->FindChild("Toy")->Get<SpriteRenderer>()->GetSprite()->GetName());
        for (float occupied : places) EXPECT_GT(std::abs(ball->WorldPosition().x - occupied), 0.3f) << "side by side";
        places.push_back(ball->WorldPosition().x);
    }
    EXPECT_EQ(out, 4);
    EXPECT_EQ(toys.size(), 4u);
}

TEST_F(PetstoreTest, NobodyIsSeenBehindTheCurtains) {
    Open("Pet salon");
    std::string room = "Things/Fitting room/", cat = room + "Stool/Miss Velvet";
    Put("Things/Floor/Miss Velvet", room + "Stool");
    // Takes the curtain by its edge and pulls it sideways; a positive distance goes to the right.
    // Closing thus needs a positive pull on the left one and a negative one on the right.
    auto draw = [&](const std::string& curtain, float distance) {
        auto edge = Middle(room + "Curtains/" + curtain);
        Press(edge);
        Move(edge + Vector2(distance, 0), 20);
        Release();
    };
    draw("Left", 1.3f);
    // One curtain alone doesn't hide the cat. She has to vanish only when the right one is closed
    // as well.
    EXPECT_TRUE(IsThere(cat));
    draw("Right", -1.3f);
    Wait(0.2f);
    EXPECT_FALSE(IsThere(cat));
    OpenAgain();
    EXPECT_FALSE(IsThere(cat));
    draw("Right", 2.5f);
    Wait(0.2f);
    EXPECT_TRUE(IsThere(cat));
    std::string stands = room + "Mannequins/";
    Touch(room + "Bell");
    Wait(2);
    EXPECT_TRUE(IsThere(stands + "Cat stand")) << "it is there for the cat";
    draw("Left", -1.5f);
    // The bell brings the cat's stand while she sits there. With the stool empty, the loop below
    // expects the dog's stand from the same bell.
    Put(cat, OnFloor(1));
    for (int start = 0; start < 2; ++start) {
        Touch(room + "Bell");
        Wait(2);
        EXPECT_TRUE(IsThere(stands + "Dog stand"));
        Put("Things/Floor/Miss Velvet", room + "Stool");
        Wait(0.4f);
        // Seen 0.4 seconds after she sits down: the curtain has closed by itself. Behind it the
        // dog's stand is changed for the cat's.
        EXPECT_GT(At(room + "Curtains/Left")->transform->LocalScale().x, 0.5f) << "she changes";
        Wait(2);
        EXPECT_TRUE(IsThere(stands + "Cat stand"));
        OpenAgain();
        Wait(1);
        EXPECT_TRUE(IsThere(stands + "Cat stand"));
        // Empties the stool again, so that the second round starts like the first, this time in a
        // restarted game.
        Put(cat, OnFloor(1));
    }
}

}  // namespace
