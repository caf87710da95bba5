#include "../visit.h"
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "behaviours/pets/pet.h"
#include "core/game/save_manager.h"
#include "core/game/utilities.h"
#include "engine/draw/text_mesh.h"
#include "engine/particles/particle_system.h"

namespace {

struct PetstoreTest : Visit {
    static std::string Pattern(const std::string& pet) {
        auto drawn = At<KTEPetController>(pet)->visualData.bodyRenderers.at(1)->GetSprite();
        return drawn ? drawn->GetName() : "";
    }

    static float Turned(const std::string& what) { return DeltaAngle(0, At(what)->transform->LocalEuler().z); }
    static bool IsSeen(const std::string& picture) { return At<SpriteRenderer>(picture)->Enabled(); }
    static void PutAt(const std::string& what, float x) { Put(what, Vector2(x, 0.6f) + Place("Things/Floor")); }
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
    EXPECT_EQ(Pattern(dog), "") << "only shown";
    auto chosen = PictureOf(machine + "Picture/Pattern");
    Touch(machine + "Down");
    OpenAgain();  // while the pattern fades in
    ASSERT_EQ(Pattern(dog), chosen);
    EXPECT_EQ(At<KTEPetController>(dog)->visualData.bodyRenderers.at(1)->GetColor().a, 1);

    Take(dog);
    GoThrough("To the shop", "Pet store");
    CarryTo(Place("Pet store/Things/Floor") + Vector2(0.6f, 0.5f));
    Drop();
    EXPECT_FALSE(At<SpriteRenderer>("Pet salon/" + machine + "Picture/Body")->Enabled());
    OpenAgain();
    EXPECT_EQ(Pattern("Pet store/Things/Floor/Muffin"), chosen);
}

TEST_F(PetstoreTest, TheSeesawTipsAndRocks) {
    Open("Pet yard");
    std::string beam = "Things/Seesaw/Beam";
    Put("Things/Floor/Bramble", beam + "/Left cushion");
    Wait(1.2f);
    EXPECT_NEAR(Turned(beam), 10, 0.1f);
    EXPECT_NEAR(At(beam + "/Left cushion/Bramble")->transform->Euler().z, 0, 0.1f) << "stays upright";
    Put("Things/Floor/Seesaw champion", beam + "/Right seat");
    ASSERT_TRUE(IsThere(beam + "/Right seat/Seesaw champion"));
    Wait(2);
    float before = Turned(beam);
    Wait(1);
    EXPECT_GT(std::abs(Turned(beam) - before), 5) << "to and fro";
    At(beam + "/Left cushion")->transform->SetLocalScale({0.8f, 0.8f, 1});  // like in older towns
    OpenAgain();
    EXPECT_NEAR(At(beam + "/Left cushion/Bramble")->transform->LossyScale().x, 1, 0.01f);
    before = Turned(beam);
    Wait(1);
    EXPECT_GT(std::abs(Turned(beam) - before), 5) << "and on";
    PutAt(beam + "/Left cushion/Bramble", 2);
    Wait(1.2f);
    EXPECT_NEAR(Turned(beam), -10, 0.1f);
    PutAt(beam + "/Right seat/Seesaw champion", 4);
    Wait(1.2f);
    EXPECT_NEAR(Turned(beam), 0, 0.1f);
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
    Take(IsThere("Dog") ? "Dog" : "Floor/Dog");
    CarryTo(wheel + "Seat");
    float angle = Turned(wheel + "Wheel");
    Release();
    for (int frame = 0; frame < 20; ++frame) {
        Frame::Advance(1);
        EXPECT_EQ(Turned(wheel + "Wheel"), angle) << "too large, also when it is thrown out";
    }
    Wait(2);
    EXPECT_NEAR(Turned(beam), 0, 0.1f);
    EXPECT_EQ(At<KTEPetController>("Back/Dog")->charState(), CharState::Standing) << "not as on the seat";
}

TEST_F(SmallPets, TurnTheWheelAlsoAfterARestart) {
    Put("Hamster", wheel + "Seat");
    Wait(1);
    float angle = 0;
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
    angle = Turned(wheel + "Wheel");
    Wait(0.4f);
    EXPECT_EQ(Turned(wheel + "Wheel"), angle);
}

TEST_F(PetstoreTest, WhatPetsLeaveIsCleanedUp) {
    Open("Pet yard");
    std::string lawn = "Things/Pet lawn/";
    auto lying = [&] {
        int count = 0;
        for (auto* thing : At("Things")->AllBelow<KTDraggableObject>())
            count += thing->GetName().starts_with("Dropping");
        return count;
    };
    Put("Things/Floor/Clover", lawn + "Spot");
    Put(lawn + "Clover", lawn + "Spot");  // puts the clover there once more
    Wait(1);
    EXPECT_EQ(lying(), 0);
    Wait(3);
    ASSERT_EQ(lying(), 1);
    OpenAgain();
    Wait(4);
    ASSERT_EQ(lying(), 1) << "once";
    std::string dropping;
    for (auto* thing : At("Things")->AllBelow<KTDraggableObject>())
        if (thing->GetName().starts_with("Dropping")) dropping = thing->GetName();
    PutAt(lawn + "Clover", -2);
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
        for (float occupied : places) EXPECT_GT(std::abs(Place(lawn + pet).x - occupied), 0.8f);
        places.push_back(Place(lawn + pet).x);
    }
    Wait(3.5f);
    auto* left = At(lawn + "Droppings/Dropping 1")->Below<SpriteRenderer>().get();
    for (auto* part : At(lawn + "Clover")->AllBelow<SpriteRenderer>()) EXPECT_TRUE(KTUtilities::IsAInFront(left, part));
}

TEST_F(PetstoreTest, TheLightsGoOnBlinkingAfterAPause) {
    Open("Pet store");
    Touch("Things/String of lights/Switch");
    UseAnotherApp();
    auto light = At<SpriteRenderer>("Things/String of lights/Lights/1");
    WaitUntil([&] { return !light->Enabled(); }, 2);
    WaitUntil([&] { return light->Enabled(); }, 2);
}

TEST_F(PetstoreTest, EveryBallHasAnotherToy) {
    Open("Pet store");
    std::string held = "Things/Floor/Boy who can't decide/Pictures/Right hand/Undecided ball";
    Touch(held);
    EXPECT_TRUE(At<KTDraggableObject>(held)->Sprites()->MainSprite()->GetSprite()) << "the toy is seen";
    std::set<std::string> toys;
    for (int i = 0; i < 4; ++i) {
        Touch("Things/Surprise cat");
        Wait(i == 2 ? 0.3f : 1.5f);
        if (i == 2) {  // in the middle of the surprise
            OpenAgain();
            Wait(1);
        }
        EXPECT_LE(At("Things/Surprise cat/Hole")->transform->ChildCount(), 2) << "the one before has jumped out";
    }
    int out = 0;
    std::vector<float> places;
    for (auto* ball : At("Things")->AllBelow<KTDraggableObject>()) {
        if (!ball->GetName().starts_with("Surprise ")) continue;
        ++out;
        toys.insert(ball->Sprites()->transform->Child(1)->Get<SpriteRenderer>()->GetSprite()->GetName());
        for (float occupied : places) EXPECT_GT(std::abs(ball->WorldPosition().x - occupied), 0.3f) << "side by side";
        places.push_back(ball->WorldPosition().x);
    }
    EXPECT_EQ(out, 4);
    EXPECT_EQ(toys.size(), 4u);
}

TEST_F(PetstoreTest, LaundryIsWashedAndDried) {
    Open("Apartment bath");
    std::string machine = "Things/Washing machine/";
    Touch(machine + "Start");
    EXPECT_FALSE(IsThere(machine + "Works")) << "empty";
    Touch(machine + "Door");
    Wait(1);
    Put("Things/Floor/Sweater for the wash", machine + "Drum");
    Touch(machine + "Start");
    EXPECT_FALSE(IsThere(machine + "Works")) << "open";
    Touch(machine + "Door");
    WaitUntil([&] { return !IsThere(machine + "Drum"); }, 1);
    Touch(machine + "Start");
    Wait(1);
    EXPECT_TRUE(IsThere(machine + "Works"));
    EXPECT_TRUE(IsThere(machine + "Turning"));
    Touch(Middle(machine + "Door"));
    EXPECT_FALSE(IsThere(machine + "Drum")) << "locked";
    OpenAgain();
    EXPECT_FALSE(IsThere(machine + "Turning"));
    Touch(machine + "Door");
    Wait(1);
    Put(machine + "Drum/Sweater for the wash", "Things/Drying rail/2");
    ASSERT_TRUE(IsThere("Things/Drying rail/2/Sweater for the wash"));
    Touch("Things/Dryer");
    EXPECT_TRUE(At("Things/Dryer/Clouds")->Below<ParticleSystem>()->IsPlaying());
}

TEST_F(PetstoreTest, TheBirdsOfThePianoSing) {
    Open("Apartment");
    std::string bird = "Things/Bird piano/e";
    auto home = Place(bird);
    Press(Middle(bird));
    Wait(0.5f);
    EXPECT_GT(Place(bird).y, home.y + 0.4f);
    EXPECT_TRUE(Place("Things/Bird piano/f").y < home.y + 0.1f);
    Release();
    Wait(1);
    EXPECT_NEAR(Place(bird).y, home.y, 0.01f);
}

TEST_F(PetstoreTest, OneScreenForFilmsAndGames) {
    Open("Apartment");
    std::string tv = "Things/Television/", film = tv + "Screen/Film";
    auto plays = [&] { return At<SpriteRenderer>(tv + "Screen/Space")->Enabled(); };
    Touch(tv + "Console");
    EXPECT_TRUE(plays());
    Put("Things/Floor/CD with a rocket", tv + "Player");
    Wait(0.2f);
    EXPECT_FALSE(plays());
    EXPECT_TRUE(IsThere(film));
    OpenAgain();
    Wait(0.2f);
    EXPECT_TRUE(IsThere(film));
    Touch(tv + "Console");
    Wait(1);
    EXPECT_TRUE(plays()) << "by the first tap";
    EXPECT_FALSE(IsThere(film));
    PutAt(tv + "Player/CD with a rocket", 1.5f);
    EXPECT_TRUE(plays());
}

TEST_F(PetstoreTest, ADiscComesOutAgain) {
    Open("Apartment");
    std::string player = "Things/Television/Player", film = "Things/Television/Screen/Film", disc = "/CD with a rocket";
    Take("Things/Floor" + disc);
    CarryTo(player);
    Release();
    Wait(0.2f);
    float high = Place(player + disc).y;
    auto picture = PictureOf(film);
    WaitUntil([&] { return PictureOf(film) != picture; }, 0.8f);  // the film goes on
    EXPECT_LT(Place(player + disc).y, high - 0.05f) << "it is pulled in slowly";
    Wait(1);
    Touch(player);
    Wait(1);
    OpenAgain();
    EXPECT_GE(Place(player + disc).y, high) << "it still looks out";
    EXPECT_FALSE(IsThere(film));
    Put("Things/Floor/CD with a dragon", player);
    EXPECT_TRUE(IsThere(player + "/CD with a dragon")) << "in place of the first one";
    EXPECT_TRUE(IsThere(film));
    EXPECT_FALSE(IsThere(player + disc));
}

TEST_F(PetstoreTest, WhatIsOnStaysOn) {
    Open("Apartment", {"Apartment kitchen", "Pet yard", "Pet store"});
    auto town = [] {
        std::string yard = "Pet yard/Things/";
        std::string on;
        auto add = [&](const char* what, bool isOn) { on += isOn ? what : ""; };
        add("lamp ", IsThere("Things/Spaceship lamp/Beam"));
        add("wind ", IsThere("Things/Air conditioner/Flap"));
        add("clock ", At("Things/Digital clock")->Below<TextMesh>()->GetText() != "");
        add("game ", IsSeen("Things/Television/Screen/Space"));
        add("stove ", IsSeen("Apartment kitchen/Things/Stove/Left ring/Flames"));
        add("tap ", At<SpriteRenderer>(yard + "Water post/Puddle")->GetColor().a > 0.9f);
        for (std::string cap : {"Left", "Right", "Top"})
            add("hydrant ", std::abs(Turned(yard + "Hydrant/" + cap + " cap")) > 80);
        add("mouse", IsThere("Pet store/Things/Mouse hole/Mouse"));
        return on;
    };
    Touch("Things/Television/Console");
    EXPECT_EQ(town(), "game ");
    for (auto* prop : {"Spaceship lamp", "Air conditioner", "Digital clock"}) Touch(std::string("Things/") + prop);
    GoTo("Apartment kitchen", 0);
    Touch("Apartment kitchen/Things/Stove/Left ring");
    GoTo("Pet store", 0);
    Touch("Pet store/Things/Mouse hole");
    GoTo("Pet yard", 0);
    Touch("Pet yard/Things/Water post/Wheel");
    Touch("Pet yard/Things/Hydrant");
    Wait(4);
    std::string everything = "lamp wind clock game stove tap hydrant mouse";
    EXPECT_EQ(town(), everything);
    OpenAgain();
    EXPECT_EQ(town(), everything);
}

TEST_F(PetstoreTest, PlanetsInLineWakeTheSun) {
    Open("Apartment");
    std::string model = "Things/Planets/";
    for (std::string planet : {"Holder 1/Earth", "Holder 3/Saturn", "Holder 4/Venus"}) {
        EXPECT_FALSE(IsThere(model + "Sun/Awake"));
        Touch(model + planet);
        Wait(0.7f);
    }
    EXPECT_TRUE(IsThere(model + "Sun/Awake"));
    OpenAgain();
    ASSERT_TRUE(IsThere(model + "Sun/Awake"));
    Touch(model + "Holder 2/Mars");
    Wait(0.2f);
    OpenAgain();  // while the holder is half-way up
    EXPECT_NEAR(At<Transform>(model + "Holder 2/Mars")->LocalPosition().y, 0.4f, 0.01f);
    EXPECT_FALSE(IsThere(model + "Sun/Awake"));
}

TEST_F(PetstoreTest, NobodyIsFoldedIntoTheWall) {
    Open("Apartment");
    std::string bed = "Things/Wall bed";
    ASSERT_TRUE(IsThere(bed + "/Out"));
    PutAt(bed + "/Mattress/Father upstairs", 1);
    Put("Things/Floor/Night owl", bed + "/Mattress");
    ASSERT_TRUE(IsThere(bed + "/Mattress/Night owl"));
    Press(Place(bed) + Vector2(1.8f, 3));
    Release();
    Wait(1);
    EXPECT_TRUE(IsThere(bed + "/Out"));
    OpenAgain();
    ASSERT_TRUE(IsThere(bed + "/Mattress/Night owl")) << "sleeps on";
    EXPECT_TRUE(IsThere(bed + "/Out"));
    PutAt(bed + "/Mattress/Night owl", 4);
    Touch(bed);
    Touch(bed);  // impatient
    Wait(1);
    EXPECT_TRUE(IsThere(bed + "/In"));
    EXPECT_FALSE(At<KTSocket>(bed + "/Mattress")->Collider()->Enabled()) << "nobody lies down on the wall";
}

TEST_F(PetstoreTest, TheKitchenCooksAndWashesUp) {
    Open("Apartment kitchen");
    std::string stove = "Things/Stove/", rack = "Things/Dishwasher/Rack";
    Touch(stove + "Door");
    Wait(0.5f);
    Put("Things/Floor/Breakfast baby/Pictures/Right hand/Strawberry for a baby", stove + "Inside");
    Touch(stove + "Door");
    Wait(1);
    EXPECT_TRUE(IsThere(stove + "Glow"));
    Wait(4);
    EXPECT_TRUE(At(stove + "Inside")->Below<KTEFoodItem>()->isCooked);

    Put("Things/Breakfast corner/Surface/Second dinner plate", rack);
    Put("Things/Floor/Little pan", rack);
    EXPECT_TRUE(IsThere(rack + "/Second dinner plate"));
    Put("Things/Floor/Mother upstairs/Pictures/Right hand/Mother's coffee", rack);
    EXPECT_GT(std::abs(Place(rack + "/Second dinner plate").x - Place(rack + "/Mother's coffee").x), 0.3f);
    EXPECT_FALSE(IsThere(rack + "/Little pan"));
    for (bool works : {true, false}) {
        Touch("Things/Dishwasher/Button");
        EXPECT_EQ(IsThere("Things/Dishwasher/Lamp"), works);
    }
}

TEST_F(PetstoreTest, TheApartmentsDishwasherEmptiesMugs) {
    Open(R"({"use": "apartment/Dishwasher", "name": "Dishwasher", "at": [0, 2.4]},
            {"use": "kitchen/Bowl", "name": "Bowl", "at": [4, 0.8]},
            {"use": "family/Mug", "name": "Mug", "picture": "family/mug_pink", "at": [-4, 0.8]})");
    Put("Bowl", "Dishwasher/Rack");
    Put("Mug", "Dishwasher/Rack");
    EXPECT_TRUE(IsThere("Dishwasher/Rack/Mug/Pictures/Drink"));
    Touch("Dishwasher/Button");
    EXPECT_FALSE(IsThere("Dishwasher/Rack/Mug/Pictures/Drink"));
}

TEST_F(PetstoreTest, PetsEatFromTheBowlAndStayInTheFinger) {
    Open("Apartment kitchen");
    std::string bowl = "Things/Pet bowl/";
    auto cat = Take("Things/Floor/Breakfast cat");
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

TEST_F(PetstoreTest, TheShowerRinsesShampooOff) {
    Open("Apartment bath");
    std::string sister = "Big sister upstairs", cabin = "Things/Shower cabin/";
    Take("Things/Floor/Sister's shampoo");
    CarryTo(At("Things/Floor/" + sister + "/Pictures/Hat")->transform->Position());
    Wait(0.5f);
    CarryTo(OnFloor(0, 1));
    Drop();
    Put("Things/Floor/" + sister, cabin + "Place");
    auto isSoapy = [&] { return At<KTECharacterController>(cabin + "Place/" + sister)->hasShampooPS(); };
    Wait(1.5f);
    EXPECT_TRUE(isSoapy());
    Touch(cabin + "Wheel");
    Wait(1.5f);
    EXPECT_FALSE(isSoapy());
}

TEST_F(PetstoreTest, TheCloudWashesMudOff) {
    Open("Apartment bath");
    At<KTEPetController>("Things/Floor/Puddle")->SetDirtPatterns();
    Put("Things/Floor/Puddle", "Things/Rain tub/Seat");
    Wait(13);
    auto dog = At<KTEPetController>("Things/Rain tub/Seat/Puddle");
    EXPECT_TRUE(dog->_dirtPatterns) << "no rain yet";
    Touch("Things/Rain tub/Cloud");
    WaitUntil([&] { return !dog->_dirtPatterns; }, 13);

    dog->SetDirtPatterns();
    Touch("Things/Shower cabin/Wheel");
    Put("Things/Rain tub/Seat/Puddle", "Things/Shower cabin/Place");
    Wait(1.5f);
    EXPECT_FALSE(dog->_dirtPatterns) << "so does the shower";
}

TEST_F(PetstoreTest, TheDragonflyComesHome) {
    Open("Apartment bath");
    std::string dragonfly = "Things/Terrarium/Dragonfly";
    auto home = Place(dragonfly);
    for (int time : {1, 2}) {
        WaitUntil([] { return IsThere("Things/Terrarium/Eating frog"); }, 20);
        EXPECT_GT(Distance(Place(dragonfly), home), 0.1f) << "off to the frog";
        EXPECT_TRUE(IsThere("Things/Terrarium/Eating frog/1")) << "which opens its mouth, time " << time;
        WaitUntil([] { return IsThere("Things/Terrarium/Eating frog/2"); }, 0.3f);
        if (time == 1) Wait(1);
    }
    OpenAgain();
    EXPECT_LT(Distance(Place(dragonfly), home), 0.01f);
}

TEST_F(PetstoreTest, NobodyIsSeenBehindTheCurtains) {
    Open("Pet salon");
    std::string room = "Things/Fitting room/", cat = room + "Stool/Miss Velvet";
    Put("Things/Floor/Miss Velvet", room + "Stool");
    auto draw = [&](const std::string& curtain, float distance) {
        auto edge = Middle(room + "Curtains/" + curtain);
        Press(edge);
        Move(edge + Vector2(distance, 0), 20);
        Release();
    };
    draw("Left", 1.3f);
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
    PutAt(cat, 1);
    for (int start = 0; start < 2; ++start) {
        Touch(room + "Bell");
        Wait(2);
        EXPECT_TRUE(IsThere(stands + "Dog stand"));
        Put("Things/Floor/Miss Velvet", room + "Stool");
        Wait(0.4f);
        EXPECT_GT(At(room + "Curtains/Left")->transform->LocalScale().x, 0.5f) << "she changes";
        Wait(2);
        EXPECT_TRUE(IsThere(stands + "Cat stand"));
        OpenAgain();
        Wait(1);
        EXPECT_TRUE(IsThere(stands + "Cat stand"));
        PutAt(cat, 1);
    }
}

TEST_F(PetstoreTest, AGiftHoldsOneHeart) {
    Open("Apartment");
    auto hearts = [] { return KTSaveManager::Instance()->commonData.Hearts(); };
    int before = hearts();
    auto gift = Middle("Things/Gift shelf/Gift");
    Touch(gift);
    Touch(gift);
    Wait(2);
    EXPECT_EQ(hearts(), before + 1);
    EXPECT_FALSE(IsThere("Things/Gift shelf/Gift"));
    WaitUntil([] { return IsThere("Things/Gift shelf/Gift"); }, 92);  // the next one
}

TEST_F(PetstoreTest, LettersComeOneByOneAndAgainWhenTheyWerePosted) {
    Open("Apartment");
    auto count = [] {
        int letters = 0;
        for (auto* thing : At("Things/Doormat")->AllBelow<KTDraggableObject>())
            letters += thing->GetName().ends_with("letter");
        return letters;
    };
    Touch("Things/Doormat");
    EXPECT_EQ(count(), 0) << "they come by themselves";
    WaitUntil([&] { return count() == 1; }, 62);
    OpenAgain();
    WaitUntil([&] { return count() == 3; }, 125);  // each has a place of its own
    auto letterOn = [](const std::string& place) { return place + "/" + At(place)->transform->Child(0)->GetName(); };
    PutAt(letterOn("Things/Doormat/Left"), 4);
    Put(letterOn("Things/Doormat/Right"), "Things/Post");
    WaitUntil([&] { return count() == 2; }, 125);  // the one that was posted, and no other
}

}  // namespace
