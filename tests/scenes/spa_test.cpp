/*
 * Plays scenes of the spa, its sauna and its gym by touching and dragging things, then checks by
 * path where they ended up and what they show. One long test leads a single girl through six
 * chapters that share the fixture's paths, so they have to run in the order given. The other tests
 * open a scene of their own and depend on nothing before them. Scenes are often reopened in the
 * middle of an action, and what was going on must then be as the test expects, so things are
 * looked up by path again afterwards.
 */
#include "behaviours/characters/character.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

struct SpaTest : Visit {
    static void PutOnFloor(const std::string& path, float x) { Put(path, OnFloor(x)); }
    // The character needs a controller with shoes assigned, as neither is checked here. Shoes
    // hidden through an inactive parent count as not worn.
    static bool WearsShoes(const std::string& who) {
        return At<KTECharacterController>(who)->socketData.shoes->gameObject->ActiveInHierarchy();
    }
};

// The chapters of an afternoon at the spa. Each begins where the girl was left in the one before.
struct SpaVisit : SpaTest {
    void TakeAShower();
    void SitInTheJacuzzi();
    void GoToTheSauna();
    void Sweat();
    void HaveHerFeetMassaged();
    void HaveHerNailsPainted();

    // Paths end in a slash so that a name can be appended. Those starting with "Sauna/" name the
    // room, because it is opened beside the spa.
    std::string girl = "Bubble girl", shower = "Things/Spa shower/", tub = "Things/Jacuzzi/",
                floor = "Sauna/Things/Floor/", cabin = "Sauna/Things/Sauna cabin/",
                chair = "Sauna/Things/Foot massage/", nails = "Sauna/Things/Nail octopus/";
};

// A failed ASSERT in a chapter leaves that chapter but not this test. The next chapters still run
// and look for the girl where she may never have arrived, so read the first failure first.
TEST_F(SpaVisit, SomebodyIsPamperedFromTheShowerToTheNails) {
    Open("Spa", {"Sauna"});
    TakeAShower();
    SitInTheJacuzzi();
    GoToTheSauna();
    Sweat();
    HaveHerFeetMassaged();
    HaveHerNailsPainted();
    PutOnFloor(nails + "Guest/" + girl, 2);
    EXPECT_TRUE(IsThere(floor + girl));
}

void SpaVisit::TakeAShower() {
    Put("Things/Floor/" + girl, shower + "Below the flower");
    ASSERT_TRUE(IsThere(shower + "Below the flower/" + girl));
    // Looks the water up at each call, so it also works after OpenAgain, when a pointer kept from
    // before might be stale.
    auto rains = [&] { return At(shower + "Flower/Water")->Within<ParticleSystem>()->IsPlaying(); };
    Touch(shower + "Flower/Tap");
    EXPECT_TRUE(rains());
    Wait(1.2f);
    OpenAgain();
    EXPECT_TRUE(rains()) << "as it was left";
    Touch(shower + "Flower/Tap");
    EXPECT_FALSE(rains());
}

void SpaVisit::SitInTheJacuzzi() {
    Put(shower + "Below the flower/" + girl, tub + "Middle");
    Touch(tub + "Clam");
    Wait(1.5f);
    EXPECT_TRUE(IsThere(tub + "Bubbling"));
    EXPECT_TRUE(IsThere(tub + "Clam/On lit"));
    OpenAgain();
    EXPECT_TRUE(IsThere(tub + "Bubbling"));
    // The water bubbles here, so three touches mean off, on, off. An even number would leave it
    // bubbling and fail the checks below.
    for (int i = 0; i < 3; ++i) Touch(tub + "Clam");  // works also while the water still falls
    Wait(1.5f);
    EXPECT_TRUE(IsThere(tub + "Still"));
    EXPECT_FALSE(IsThere(tub + "Bubbling"));
}

void SpaVisit::GoToTheSauna() {
    PutOnFloor(tub + "Middle/" + girl, 6);
    // She is taken and carried in separate steps because she must stay in the hand while the room
    // changes. Drop comes once she is over the sauna's floor.
    Take("Things/Floor/" + girl);
    CarryTo(Place("To the sauna") + Vector2(0, 0.5f));
    Wait(1.5f);
    ASSERT_EQ(Room(), "Sauna");
    CarryTo(Place("Sauna/Things/Floor") + Vector2(-2, 0.6f));
    Drop();
}

void SpaVisit::Sweat() {
    Put(floor + girl, cabin + "Low");
    ASSERT_TRUE(IsThere(cabin + "Low/" + girl));
    // The needle's angle falls as it gets hotter, which is why the check below expects less than
    // before - 45.
    auto heat = [&] { return At(cabin + "Thermometer/Needle")->transform->LocalEuler().z; };
    float before = heat();
    for (int i = 0; i < 3; ++i) {
        Take(floor + "196_others_saunaSpoon");
        CarryTo(Place(cabin + "Stove/Stones"));
        Wait(0.2f);
        // The spoon goes back to the floor so that the next round finds it under the same path.
        CarryTo(Place("Sauna/Things/Floor") + Vector2(-2.2f, 0.8f));
        Drop();
        Wait(3);
    }
    EXPECT_LT(heat(), before - 45) << "the needle climbs";
    // Time spent in another app must bring the needle back to within one degree of its start, and
    // reopening must not bring the heat back.
    UseAnotherApp();
    EXPECT_NEAR(heat(), before, 1) << "the stove cools down";
    OpenAgain();
    EXPECT_NEAR(heat(), before, 1);
}

void SpaVisit::HaveHerFeetMassaged() {
    Put(cabin + "Low/" + girl, chair + "Seat");
    ASSERT_TRUE(IsThere(chair + "Seat/" + girl));
    EXPECT_FALSE(WearsShoes(chair + "Seat/" + girl));
    // Green is there while she sits in the chair. The next chapter checks that it goes, and that
    // her shoes are on again, once she has left.
    EXPECT_TRUE(IsThere(chair + "Green"));
    OpenAgain();
    EXPECT_FALSE(WearsShoes(chair + "Seat/" + girl));
}

void SpaVisit::HaveHerNailsPainted() {
    Put(chair + "Seat/" + girl, nails + "Guest");
    ASSERT_TRUE(IsThere(nails + "Guest/" + girl));
    EXPECT_TRUE(WearsShoes(nails + "Guest/" + girl));
    EXPECT_FALSE(IsThere(chair + "Green"));

    Put(nails + "Table/Teal polish", nails + "Polish place");
    std::string polish = nails + "Polish place/Teal polish", brush = "/Pictures/Brush";
    Wait(0.6f);
    // The brush is checked at both ends: gone from the bottle and present in the hand.
    EXPECT_FALSE(IsThere(polish + brush)) << "the octopus has it";
    EXPECT_TRUE(IsThere(nails + "Arm/Hand/Brush"));
    OpenAgain();  // while the octopus paints nails
    // Reopening interrupts the painting, so the brush has to be in its bottle again rather than
    // lost with the arm.
    EXPECT_TRUE(IsThere(polish + brush));
    Put(polish, nails + "Table");
    Put(nails + "Table/Teal polish", nails + "Polish place");
    WaitUntilThere(polish + brush, 3.5f);
}

TEST_F(SpaTest, ABathColourPoursItselfOutAndTheFoamKeepsIt) {
    Open("Spa");
    std::string tub = "Things/Jacuzzi/", shelf = "Things/Colour shelf/Surface/";
    auto foam = [&] { return At(tub + "Bubbling")->Within<SpriteRenderer>()->GetColor(); };
    // Holds the bottle over the water for the given seconds, then drops it on the floor. Dropping
    // changes its path, so the new one is returned for the next pour.
    auto pour = [&](std::string bottle, float seconds) {
        Ref<KTDraggableObject> held = Take(bottle);
        CarryTo(Place(tub + "Above the water") + Vector2(-1, 0));
        Wait(seconds);
        CarryTo(OnFloor(-3));
        Drop();
        EXPECT_TRUE(IsThere(held->gameObject->Path() + "/Pictures/Upright"));
        return held->gameObject->Path();
    };
    Touch(tub + "Clam");
    Wait(1.5f);
    auto before = foam();
    auto red = pour(shelf + "Red bath colour", 0);
    EXPECT_EQ(foam(), before) << "let go too early";
    Wait(2);
    red = pour(red, 2.5f);
    EXPECT_GT(foam().r, 0.9f);
    EXPECT_LT(foam().g, 0.1f);
    OpenAgain();
    EXPECT_LT(foam().g, 0.1f);
    pour(shelf + "Green bath colour", 2.5f);
    EXPECT_LT(foam().r, 0.1f);
    Wait(3);
    // Red has poured before, but its time must start from zero. If the earlier 2.5 seconds still
    // counted, the green foam would turn red at once and r would rise above 0.1.
    pour(red, 0);
    EXPECT_LT(foam().r, 0.1f) << "it takes as long as the first time";
}

TEST_F(SpaTest, ATrayCarriesWhatIsPutOnItAndNothingHangsInTheAirWithoutIt) {
    Open("Spa");
    std::string place = "Things/Jacuzzi/Tray place/";
    Put("Things/Floor/Spa duck", place + "Ghost/Top");
    ASSERT_TRUE(IsThere(place + "Ghost/Top/Spa duck"));
    OpenAgain();
    ASSERT_TRUE(IsThere(place + "Ghost/Top/Spa duck"));
    PutOnFloor(place + "Bath tray", -3.4f);
    Wait(1);
    // The duck stood on the tray, so it must leave this path together with it.
    EXPECT_FALSE(IsThere(place + "Ghost/Top/Spa duck"));
    At<KTDraggableObject>("Things/Floor/Bath tray")->DestroyMe();
    Put("Things/Floor/Spa shampoo", place + "Ghost/Top");
    EXPECT_FALSE(IsThere(place + "Ghost/Top/Spa shampoo")) << "the tray isn't seen yet";
    // Long enough for the destroyed tray to be back at its place, where the next line takes it.
    Wait(31);
    PutOnFloor(place + "Bath tray", -3.4f);
    Put("Things/Floor/Bath tray", "Things/Jacuzzi/Tray place");
    EXPECT_TRUE(IsThere(place + "Bath tray"));
    Take("Things/Floor/Second bath tray");
    // While a tray is held, the ghost marks a free place: off where the first tray lies, on at the
    // left one.
    EXPECT_FALSE(At<SpriteRenderer>(place + "Ghost")->Enabled());
    EXPECT_TRUE(At<SpriteRenderer>("Things/Jacuzzi/Left tray place/Ghost")->Enabled()) << "there is room";
    CarryTo("Things/Jacuzzi/Left tray place");
    Drop();
    EXPECT_TRUE(IsThere("Things/Jacuzzi/Left tray place/Second bath tray"));
}

TEST_F(SpaTest, ATowelHangsFromItsHook) {
    Open(R"({"use": "HookRail", "at": [0, 5]}, {"use": "salon/Towel", "at": [3, 1]})");
    Put("Towel", "Hook rail/3");
    Vector2 place = Place("Hook rail/3/Towel");
    OpenAgain();
    EXPECT_EQ(Place("Hook rail/3/Towel"), place);
}

TEST_F(SpaTest, TheFlowerBedKeepsFlowersAlone) {
    Open("Spa");
    std::string bed = "Things/Flower bed/Earth";
    PutOnFloor(bed + "/FlowerPiecePrefab pink", 6);
    Put("Things/Floor/FlowerPiecePrefab pink", bed);
    EXPECT_TRUE(IsThere(bed + "/FlowerPiecePrefab pink"));
    for (float height : {1.f, -0.1f}) {  // the duck falls there, or is set down
        // The duck is found by name because its path differs between the rounds: after the first
        // it lies in Things/Back.
        Put(GameObject::Find("Spa duck")->Path(), Place(bed) + Vector2(-0.4f, height));
        Wait(1);
        EXPECT_FALSE(IsThere(bed + "/Spa duck"));
        EXPECT_TRUE(IsThere("Things/Back/Spa duck")) << "it lies behind";
    }
}

TEST_F(SpaTest, MachinesWorkAsLongAsSomebodyTrains) {
    Open("Spa gym");
    auto sweats = [] { return At("Things/Exercise bike/Sweat")->Within<ParticleSystem>()->IsPlaying(); };
    EXPECT_TRUE(sweats());
    EXPECT_TRUE(IsHeard("machines/treadmill"));
    At<KTDraggableObject>("Things/Exercise bike/Saddle/Strong grandpa")->DestroyMe();
    Wait(1);
    EXPECT_FALSE(sweats()) << "he was thrown away";
    Wait(31);
    EXPECT_TRUE(sweats()) << "he is back";

    std::string machine = "Things/Chest machine/", boy = "Boy with muscles";
    auto weights = [&] { return At(machine + "Weights")->transform->LocalPosition().y; };
    // 1.85 is the height of the weights at rest. Above 1.9 they are being lifted, and once he has
    // left they must return to exactly 1.85.
    EXPECT_FLOAT_EQ(weights(), 1.85f);
    Put("Things/Floor/" + boy, machine + "Seat");
    Wait(0.4f);
    // Two samples 0.2 seconds apart show movement, whichever way the weights are going.
    float before = weights();
    Wait(0.2f);
    EXPECT_NE(weights(), before);
    before = weights();
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_NEAR(weights(), before, 0.3f) << "they don't fall";
    OpenAgain();
    Wait(0.4f);
    EXPECT_GT(weights(), 1.9f) << "he goes on";
    PutOnFloor(machine + "Seat/" + boy, 3);
    Wait(0.5f);
    EXPECT_FLOAT_EQ(weights(), 1.85f);
}

}  // namespace
