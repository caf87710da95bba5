/*
 * Plays through the museum rooms as a finger would: a test opens a room or a small JSON scene,
 * takes, carries and taps things by their path, waits for the movement and checks what is there,
 * drawn or heard. The steps of a test build on one another, because a thing's path changes with
 * the socket or floor that holds it, so a moved or dropped step leaves later paths pointing
 * nowhere. OpenAgain and UseAnotherApp are put in the middle of actions, to tell what survives a
 * reload from what survives a pause.
 */
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "core/objects/spawners.h"
#include "engine/draw/text_mesh.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

struct MuseumTest : Visit {
    // Looks at the renderer's own switch and not at its colour. A stroke that has faded to nothing
    // would still count as seen, so the wall test checks the alpha separately.
    static bool IsSeen(const std::string& picture) { return At<SpriteRenderer>(picture)->Enabled(); }
    // A thing that was dropped from high up may lie at the back of the room.
    static std::string Lying(const std::string& thing) {
        // The answer holds for the moment of the call, so ask again after a drop. If the thing
        // lies in neither place, the floor path comes back and the caller fails on it.
        return IsThere("Things/Back/" + thing) ? "Things/Back/" + thing : "Things/Floor/" + thing;
    }

    // Holds the taken thing at a place for a while.
    static void HoldAt(Vector2 place, float seconds) {
        // The thing is still in the hand afterwards. The caller has to go on with CarryTo or Drop.
        CarryTo(place);
        Wait(seconds);
    }
};

// Takes five bones through the water bucket to the skeleton. The reloads come after the skull is
// mounted, while the ribs are half washed, and when all is done, so that these three states are
// all restored once.
TEST_F(MuseumTest, ADinosaurIsWholeAgain) {
    Open("Dinosaurs");
    std::string dig = "Things/Dig/", dino = "Things/Dinosaur/Bones/", water = "Things/Water bucket/Inside/";
    Put(dig + "Left pit/Skull", "Things/Dinosaur/Bones");
    EXPECT_FALSE(IsThere(dino + "Skull place/Skull")) << "it is still dirty";
    // The refused skull has fallen from the skeleton and may lie at the back. It is brought to the
    // floor because the list below looks for it under Things/Floor.
    Put(Lying("Skull"), OnFloor(-6.5f));

    Wait(2);  // the arm has been in the water since the start
    Put(water + "Arm", "Things/Dinosaur/Bones");
    ASSERT_TRUE(IsThere(dino + "Arm place/Arm"));
    const std::pair<std::string, std::string> bones[] = {{"Things/Floor/", "Skull"},
                                                         {dig + "Middle pit/", "Ribs"},
                                                         {dig + "Right pit/", "Leg"},
                                                         {"Things/Floor/", "Tail"}};
    for (auto& [from, bone] : bones) {
        // Read before the bone goes into the bucket, as the mounted bone is compared with the size
        // it had on the floor or in its pit.
        auto scale = At(from + bone)->transform->LocalScale();
        Put(from + bone, "Things/Water bucket/Inside");
        ASSERT_TRUE(IsThere(water + bone));
        // Together with the 1.2 seconds below, a bone spends 1.9 seconds in the water. For the
        // ribs the reload falls in between, so what is left of the time has to be enough to finish
        // the washing.
        Wait(0.7f);
        if (bone == "Ribs") OpenAgain();  // while the bone is half clean
        Wait(1.2f);
        Put(water + bone, "Things/Dinosaur/Bones");
        ASSERT_TRUE(IsThere(dino + bone + " place/" + bone)) << bone;
        EXPECT_EQ(At(dino + bone + " place/" + bone)->transform->LocalScale(), scale) << "the bucket made it smaller";
        if (bone == "Skull") OpenAgain();
    }
    EXPECT_TRUE(At("Things/Dinosaur/Joy")->Within<ParticleSystem>()->IsPlaying());
    OpenAgain();
    for (std::string bone : {"Skull", "Ribs", "Tail", "Arm", "Leg"}) {
        auto mounted = dino + bone + " place/" + bone;
        ASSERT_TRUE(IsThere(mounted));
        // Being a child of its place isn't enough: after the reload a bone must also sit right on
        // it, not hang beside it.
        EXPECT_LT(Distance(Place(mounted), Place(dino + bone + " place")), 0.05f) << bone;
    }
}

TEST_F(MuseumTest, PropsGoOnWithoutSomeOfTheirParts) {
    // With button3 null nobody can press the third button, so hasBeenClick3 starts as true and
    // Buttons 1 and 2 are enough to open the hatch. The first fan has no transforms at all, and
    // the second must turn all the same.
    Open(R"({"use": "museum/Hatch", "at": [-5, 3], "KTCMuseumOpenWindow": {"button3": null, "hasBeenClick3": true}},
            {"use": "museum/Fans", "at": [0, 2], "KTCMuseumFans": {"fanList": [
                {}, {"fanTransform": "Left", "beginTransform": "Left shut", "endTransform": "Left open"}]}},
            {"use": "museum/Taxi", "at": [5, 1], "KTCMuseumCar": {"socket": null}},
            {"use": "museum/Monitor", "at": [-2, 1], "KTCMuseumMonitor": {"monitor": null}})");
    float shut = Place("Secret hatch/Hatch").y;
    // The monitor has no expectation of its own below. Getting through the touch without its part
    // is the check.
    for (std::string part : {"Secret hatch/Button 1", "Secret hatch/Button 2", "Palm fans", "Mars monitor"})
        Touch(part);
    Touch("Old taxi/Door");
    Wait(2.1f);
    EXPECT_GT(Place("Secret hatch/Hatch").y, shut + 1);
    EXPECT_NEAR(At("Palm fans/Left")->transform->LocalEuler().z, 70, 1);
    EXPECT_TRUE(IsThere("Old taxi/Door/On"));
}

// Follows one skull through its stages, which are read from its picture: dino_skull_0 in the pit,
// dino_skull_1 after the brush, dino_skull after the shower. The stages must come in this order,
// and brushing has to outlive a reload.
TEST_F(MuseumTest, BonesAreFoundBrushedAndShowered) {
    Open("Dinosaurs");
    std::string skull = "Things/Dig/Left pit/Skull";
    Take("Things/Floor/Magnifying glass");
    HoldAt(Place(skull) - Vector2(0, 0.4f), 0.3f);  // the lens shows the bone
    EXPECT_TRUE(IsThere("Dinosaurs/Found bone"));
    // The mark belongs to the lens being over the bone, so it has to go while the glass is still
    // in the hand, before the drop.
    CarryTo(OnFloor(3.5f));
    EXPECT_FALSE(IsThere("Dinosaurs/Found bone"));
    Drop();

    EXPECT_EQ(PictureOf(skull), "museum/dino_skull_0");
    Take("Things/Floor/Bone brush");
    HoldAt(Place(skull) + Vector2(0, 0.4f), 1);
    EXPECT_EQ(PictureOf(skull), "museum/dino_skull_1");
    CarryTo(OnFloor(3));
    Drop();
    OpenAgain();
    EXPECT_EQ(PictureOf(skull), "museum/dino_skull_1");

    std::string tub = "Things/Wash tub/";
    Put(skull, tub + "Tray");
    // A second in the dry tub must change nothing. This shows that it is the water, and not the
    // tray, that washes.
    Wait(1);
    EXPECT_EQ(PictureOf(tub + "Tray/Skull"), "museum/dino_skull_1") << "without water";
    Touch(tub + "Tap");
    EXPECT_TRUE(IsSeen(tub + "Water"));
    UseAnotherApp();
    EXPECT_TRUE(IsSeen(tub + "Water"));
    OpenAgain();
    EXPECT_TRUE(IsSeen(tub + "Water"));
    // The tap is left running until the picture has changed, which may take a second at most, and
    // is turned off after that.
    WaitUntil([&] { return PictureOf(tub + "Tray/Skull") == "museum/dino_skull"; }, 1);
    Touch(tub + "Tap");
    EXPECT_FALSE(IsSeen(tub + "Water"));
}

TEST_F(MuseumTest, TheRocketFliesWithWhoeverSitsInIt) {
    Open("Rocket hall");
    std::string button = "Things/Launch desk/Launch button", steps = "Things/Launch desk/Screen/Count-down/Steps/";
    std::string girl = "Things/Rocket/Window seat/Star girl", planets = "Things/PlanetsScroll";
    // A planet counts as near within 2 units of the scroll's own place. That is wide enough for
    // neighbours to be near together, as Earth, Moon and Mars are at the start.
    auto isBy = [&](const std::string& planet) {
        return Distance(Place(planets + "/RUNTIME LIST/" + planet), Place(planets)) < 2;
    };
    EXPECT_TRUE(isBy("Earth") && isBy("Moon") && isBy("Mars"));
    Put("Things/Floor/Star girl", "Things/Rocket/Window seat");
    ASSERT_TRUE(IsThere(girl));
    // Taken before the first launch. Later heights and landings are measured from here, also after
    // the reload.
    auto pad = Place("Things/Rocket");
    Touch(button);
    EXPECT_TRUE(IsSeen(button + "/On"));
    EXPECT_TRUE(IsThere(steps + "3"));
    WaitUntilThere(steps + "2", 1);
    // The second tap comes during the count-down and calls the launch off. The four seconds after
    // it give a count that ran on in secret time to show, since a whole launch below is well up
    // after five.
    Touch(button);
    EXPECT_FALSE(IsSeen(button + "/On"));
    Wait(4);
    EXPECT_EQ(Place("Things/Rocket"), pad) << "it was called off";

    Touch(button);
    Wait(5);
    EXPECT_GT(Place("Things/Rocket").y, pad.y + 2);
    EXPECT_TRUE(isBy("Venus") && !isBy("Earth"));
    EXPECT_TRUE(IsSeen(button + "/Off")) << "ready for the next one";
    EXPECT_FALSE(IsThere(steps + "Up"));
    // The reload comes in mid-flight. The rocket must stand on its pad again, with the girl still
    // in her seat.
    OpenAgain();
    EXPECT_LT(Distance(Place("Things/Rocket"), pad), 0.01f);
    ASSERT_TRUE(IsThere(girl));
    Touch(button);
    Wait(5);
    // Five seconds after a launch the button is ready while the rocket is still up. Six seconds
    // after this tap it must be high again, and after twelve it must be back on the pad.
    Touch(button);
    Wait(6);
    EXPECT_GT(Place("Things/Rocket").y, pad.y + 2) << "it was sent up again before it was back";
    Wait(6);
    EXPECT_LT(Distance(Place("Things/Rocket"), pad), 0.01f);
    Put(girl, OnFloor(-2));
    EXPECT_TRUE(IsThere("Things/Floor/Star girl"));
}

TEST_F(MuseumTest, ThreeButtonsOpenTheHatch) {
    Open("Rocket hall");
    std::string hatch = "Things/Secret hatch/";
    auto shut = Place(hatch + "Hatch");
    // The order is 1, 3, 2, so the buttons can't depend on being pressed in turn. After two of
    // them the test waits as long as an opening is allowed to take below, or a hatch that had
    // begun to move could be missed.
    Touch(hatch + "Button 1");
    Touch(hatch + "Button 3");
    Wait(2.2f);
    EXPECT_EQ(Place(hatch + "Hatch"), shut);
    Touch(hatch + "Button 2");
    WaitUntil([&] { return Place(hatch + "Hatch").y > shut.y + 1.5f; }, 2.2f);
    OpenAgain();
    EXPECT_GT(Place(hatch + "Hatch").y, shut.y + 1.5f);
    // Closing takes one button instead of three, and it must work on a hatch that was opened
    // before the reload.
    Touch(hatch + "Button 1");
    WaitUntil([&] { return Distance(Place(hatch + "Hatch"), shut) < 0.01f; }, 2.2f);
}

TEST_F(MuseumTest, TheMummyWavesAndGoesToSleep) {
    Open("Pharaohs");
    std::string lid = "Things/Sarcophagus/Lid", mummy = "Things/Sarcophagus/Mummy";
    auto shut = Place(lid);
    Touch(lid);
    Wait(2.1f);
    Touch(mummy);
    // The child 0 is there while the mummy sleeps, so its going means awake and its coming back
    // means asleep.
    WaitUntilGone(mummy + "/0", 1);  // awake
    UseAnotherApp();
    // An open lid lies 1.75 to the left of where it was shut. A pause keeps the lid open and the
    // mummy awake, while the reload below puts both back.
    EXPECT_NEAR(Place(lid).x, shut.x - 1.75f, 0.01f);
    EXPECT_FALSE(IsThere(mummy + "/0"));
    OpenAgain();  // the lid doesn't stay open
    EXPECT_LT(Distance(Place(lid), shut), 0.01f);
    EXPECT_TRUE(IsThere(mummy + "/0"));
    Touch(lid);
    Wait(2.1f);
    EXPECT_NEAR(Place(lid).x, shut.x - 1.75f, 0.01f);
    Touch(mummy);
    WaitUntilGone(mummy + "/0", 1);
    // Left alone, the mummy falls asleep within five seconds, and the lid must already be shut by
    // then.
    WaitUntilThere(mummy + "/0", 5);
    EXPECT_LT(Distance(Place(lid), shut), 0.01f);

    Touch(lid);
    Wait(2.1f);
    Touch(mummy);
    WaitUntilGone(mummy + "/0", 1);  // it wakes every time
}

TEST_F(MuseumTest, JewelsWakeWhoSleeps) {
    Open("Pharaohs", {"Museum"});
    std::string altar = "Things/Thrones/Altar/Bowls", girl = "Things/Thrones/Left throne/Seat/Little pharaoh";
    Put("Things/Floor/Little pharaoh", "Things/Thrones/Left throne/Seat");
    // The path leads through the throne's seat, so this works as long as she sits there.
    auto isAsleep = [&] { return !At<KTECharacterController>(girl)->visualData.AreEyesOpen(); };
    EXPECT_TRUE(isAsleep());
    OpenAgain();
    EXPECT_TRUE(isAsleep());
    // Going to another room and back must not wake her, so Museum is opened along with Pharaohs at
    // the top.
    KTCameraManager::Instance()->GoToRoom("Museum");
    Wait(2);
    KTCameraManager::Instance()->GoToRoom("Pharaohs");
    Wait(1);
    EXPECT_TRUE(isAsleep()) << "nobody woke her";
    Put("Things/Floor/Blue jewel", altar);
    Put("Things/Floor/Green jewel", altar);
    EXPECT_TRUE(isAsleep());

    EXPECT_FALSE(IsThere("Things/Sphinx/Mouth"));
    Touch("Things/Sphinx/Jaw");
    Wait(1.1f);
    // The reload comes with the mouth open. If it shut again, the red jewel would be out of reach
    // and the altar could not be filled.
    OpenAgain();
    ASSERT_TRUE(IsThere("Things/Sphinx/Mouth/Red jewel"));
    Put("Things/Sphinx/Mouth/Red jewel", altar);
    EXPECT_FALSE(isAsleep());
    // All three were put on the same altar path, yet they must have found their own bowls: blue
    // left, green in the middle, red right.
    for (auto* bowl : {"/Left/Blue", "/Middle/Green", "/Right/Red"}) EXPECT_TRUE(IsThere(altar + bowl + " jewel"));

    EXPECT_FALSE(IsThere("Things/Scarab/Wings"));
    Put("Things/Floor/Yellow jewel", "Things/Scarab/Back");
    Put("Things/Floor/Purple jewel", "Things/Scarab/Back");
    EXPECT_TRUE(IsThere("Things/Scarab/Wings"));
    // With one of the two jewels gone and the scene reloaded, the wings must stay, so they can't
    // depend on what lies on the back now.
    Put("Things/Scarab/Back/Right/Purple jewel", OnFloor(7));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Scarab/Wings")) << "for ever";
}

TEST_F(MuseumTest, WhatIsDrawnOnTheWallStays) {
    Open("Stone age");
    std::string wall = "Things/Cave wall/";
    Take("Things/Chalk rock/Surface/Red chalk");
    HoldAt(Middle("Things/Cave wall"), 2.5f);
    EXPECT_TRUE(IsSeen(wall + "Red/1"));
    EXPECT_TRUE(IsSeen(wall + "Red/3"));
    EXPECT_FALSE(IsSeen(wall + "Blue/1"));
    Wait(4);  // the sixth drawing takes the place of the first
    EXPECT_TRUE(IsSeen(wall + "Red/5"));
    CarryTo(OnFloor(1));
    Drop();
    // Counts the strokes that are seen, since one may be gone at this moment. The loop after the
    // reload takes one off for each it sees: four before and four after give 0, while a fifth that
    // reappears gives -1.
    int seen = 0;
    for (auto* stroke : {"1", "2", "3", "4", "5"}) seen += IsSeen(wall + "Red/" + stroke);
    OpenAgain();
    for (auto* stroke : {"1", "2", "3", "4", "5"}) {
        if (IsSeen(wall + "Red/" + stroke)) {
            --seen;
            // A stroke that was fading when the scene was left must come back in full, not half
            // faded.
            EXPECT_EQ(At<SpriteRenderer>(wall + "Red/" + stroke)->GetColor().a, 1) << stroke;
        }
    }
    EXPECT_EQ(seen, 0);

    // Twenty taps for four figures leave room for all of them to have had their turn, whatever
    // order they come in.
    for (int tap = 0; tap < 20; ++tap) Touch("Things/Dancing wall");
    for (auto* figure : {"Dancer", "Jumper", "Hunter", "Drummer"})
        EXPECT_TRUE(IsSeen(std::string("Things/Dancing wall/") + figure));
    Touch("Things/Volcano");
    // An erupting volcano can't be touched. After the pause it can, and the dancer is gone, but
    // the sound must go on.
    EXPECT_FALSE(CanTouch("Things/Volcano"));
    UseAnotherApp();
    EXPECT_FALSE(IsSeen("Things/Dancing wall/Dancer"));
    EXPECT_TRUE(CanTouch("Things/Volcano")) << "it still erupts";
    EXPECT_TRUE(IsHeard("bubbling")) << "it rumbles on";
}

TEST_F(MuseumTest, ABittenHamIsNoExhibit) {
    Open("Stone age");
    std::string top = "Things/Ham display/Top";
    Put(top + "/Oldest ham", OnFloor(1));
    Put(Lying("Oldest ham"), top);
    ASSERT_TRUE(IsThere(top + "/Oldest ham")) << "whole, it goes back";
    Take(top + "/Oldest ham");
    CarryTo("Things/Floor/Hungry visitor");
    // The ham has to stay at the visitor's hovering point for a while to be bitten. Just passing
    // by might leave it whole, and the refusal below would prove nothing.
    HoldAt(At<KTECharacterController>("Things/Floor/Hungry visitor")->Within<KTHovering>()->WorldPosition(), 1.2f);
    CarryTo(top);
    Drop();
    EXPECT_FALSE(IsThere(top + "/Oldest ham"));
    // Makes the ham whole directly, so the test needn't wait for it.
    At<KTEFoodItem>(Lying("Oldest ham"))->Reset();
    Put(Lying("Oldest ham"), top);
    EXPECT_TRUE(IsThere(top + "/Oldest ham")) << "it has grown back";
}

TEST_F(MuseumTest, TheThirdTapPays) {
    Open("Museum");
    std::string tray = "Things/Ticket cat/Tray", souvenir = "Things/Museum shop/Top/Souvenir";
    for (int tap = 0; tap < 2; ++tap) Touch("Things/Ticket cat");
    EXPECT_EQ(At<KTSocket>(tray)->Count(), 0);
    Touch("Things/Ticket cat");
    Wait(0.5f);
    EXPECT_EQ(At<KTSocket>(tray)->Count(), 1);

    std::string till = "Things/Museum shop/Top/Cash register";
    for (int tap = 0; tap < 3; ++tap) Touch(till);
    Wait(0.5f);
    EXPECT_EQ(At<KTSocket>(souvenir)->Count(), 1);
    EXPECT_TRUE(IsThere(till + "/Drawer"));
    OpenAgain();
    Wait(0.2f);
    EXPECT_TRUE(IsThere(till + "/Drawer"));
    // This tap shuts the drawer that was still open after the reload. It must not pay out as well,
    // so the count stays at 1.
    Touch(till);
    Wait(0.2f);
    EXPECT_FALSE(IsThere(till + "/Drawer"));
    EXPECT_EQ(At<KTSocket>(souvenir)->Count(), 1);

    std::string sale = "Things/Museum shop/Top/Sale sign";
    // Ten taps go once round and one further: the sign starts at 10%, climbs to 90%, goes back to
    // 10% and on to 20%.
    for (auto* percent : {"20%", "30%", "40%", "50%", "60%", "70%", "80%", "90%", "10%", "20%"}) {
        Touch(sale);
        EXPECT_EQ(At<TextMesh>(sale + "/Text")->GetText(), percent);
    }
}

TEST_F(MuseumTest, TheBalconyIsForThoseWhoOpenItsDoors) {
    Open("Caretaker's flat");
    std::string seat = "Things/Balcony/Sun chair/Seat";
    auto door = Place("Things/Balcony/Left door");
    Put("Things/Floor/Museum caretaker", seat);
    EXPECT_FALSE(IsThere(seat + "/Museum caretaker"));
    Touch(Place("Things/Balcony") + Vector2(0.2f, 3.5f));
    // The pause falls while the doors are opening. They must still get all the way, 1.78 to the
    // left.
    UseAnotherApp();
    Wait(2.2f);
    EXPECT_NEAR(Place("Things/Balcony/Left door").x, door.x - 1.78f, 0.01f);
    Put(Lying("Museum caretaker"), seat);
    EXPECT_TRUE(IsThere(seat + "/Museum caretaker"));
    OpenAgain();
    EXPECT_NEAR(Place("Things/Balcony/Left door").x, door.x - 1.78f, 0.01f);
    // The open door stands at door.x - 1.78, so this point is 0.22 to the right of where it stands
    // when shut.
    Touch(Place("Things/Balcony/Left door") + Vector2(2, 3.5f));
    OpenAgain();  // while the doors close
    EXPECT_LT(Distance(Place("Things/Balcony/Left door"), door), 0.01f);
    // The finger aims at the middle of the caretaker, but the doors are shut again and must get
    // the touch.
    Touch(Middle(seat + "/Museum caretaker"));
    Wait(2.2f);
    EXPECT_NEAR(Place("Things/Balcony/Left door").x, door.x - 1.78f, 0.01f) << "though somebody sits behind them";
    Put(seat + "/Museum caretaker", OnFloor(0));
    EXPECT_TRUE(IsThere("Things/Floor/Museum caretaker"));
}

TEST_F(MuseumTest, WhoSitsInTheOpenCarCanAlwaysGetOut) {
    Open("Museum");
    // No door is touched first: the collector has to come out of the seat just as the room begins.
    Put("Things/Old taxi/Seat/Taxi collector", OnFloor(2));
    EXPECT_TRUE(IsThere(Lying("Taxi collector")));
}

TEST_F(MuseumTest, PropsBeginAsContentSaysAndStayAsTheyAreLeft) {
    // Content sets the switch on but its lamp inactive. The switch has to win, so the lamp must be
    // there from the start.
    Open(R"({"use": "museum/Alarm", "at": [-5, 3], "KTCMuseumAlarm": {"isOn": true}},
            {"use": "museum/Projector", "at": [0, 2], "KTCMuseumProjector": {"isPlaying": true}},
            {"use": "Button", "name": "Switch", "at": [5, 3],
             "KTCFarmHouseLightSwitch": {"lights": ["Lamp"], "isOn": true},
             "children": [{"name": "Lamp", "active": false, "KTIdentifier": {}}]})");
    auto areAll = [](bool on) {
        EXPECT_EQ(IsThere("Alarm/On"), on);
        // The still picture is the opposite of the others: it shows while the projector is off.
        EXPECT_EQ(IsThere("Projector/Still"), !on);
        EXPECT_EQ(IsThere("Switch/Lamp"), on);
    };
    areAll(true);
    for (auto* prop : {"Alarm", "Projector", "Switch"}) Touch(prop);
    areAll(false);
    OpenAgain();
    areAll(false);
}

TEST_F(MuseumTest, AnOpenDoorGivesAccessToWhatContentHasSwitchedOff) {
    Open(
        R"({"use": "museum/Cupboard", "at": [-5, 2], "below": {"Left door/Hook": {"BoxCollider2D": {"enabled": false}}}},
            {"use": "cinema/Projector", "at": [4, 2.2], "below": {
                "Case": {"KTCCinemaRightFilmCase": {"isOpen": false}},
                "Case/Container": {"BoxCollider2D": {"enabled": false}}}})");
    for (auto& [door, inside] : std::map<std::string, std::string>{{"Uniform cupboard/Left door", "/Hook"},
                                                                   {"Projector/Case", "/Container"}}) {
        EXPECT_FALSE(CanTouch(door + inside));
        Touch(door);
        // The pause comes right after the tap, while the door may still be moving. Access must be
        // given all the same within the second that follows.
        UseAnotherApp();
        Wait(1);
        EXPECT_TRUE(CanTouch(door + inside));
    }
}

TEST_F(MuseumTest, PetsAndBabiesAreWelcomeInTheFlat) {
    Open("Caretaker's flat");
    std::string bed = "Things/Pet ward/Sick bed/Cushion", curve = "Things/Pet ward/Monitor/Curve";
    Wait(0.5f);
    EXPECT_TRUE(IsThere(curve)) << "the dog's heart beats";
    Put(bed + "/Poorly dog", Vector2(-5, 0.5f));
    EXPECT_FALSE(IsThere(curve));
    Put("Things/High chair/Seat/Caretaker's baby", Vector2(-7, 0.5f));
    Put("Things/Floor/Museum cat", bed);
    EXPECT_TRUE(IsThere(curve));
    OpenAgain();
    EXPECT_TRUE(IsThere(curve)) << "it still lies there";
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_TRUE(IsThere(curve)) << "also after a pause";
    // One move checks two things: the curve stops because the cat has left the bed, and the chair
    // doesn't keep the cat.
    Put(bed + "/Museum cat", "Things/High chair/Seat");
    EXPECT_FALSE(IsThere(curve));
    EXPECT_FALSE(IsThere("Things/High chair/Seat/Museum cat")) << "the chair is too small";
    Put("Things/Floor/Caretaker's baby", "Things/High chair/Seat");
    EXPECT_TRUE(IsThere("Things/High chair/Seat/Caretaker's baby"));

    std::string pump = "Things/Balloon pump/";
    Put("Things/Floor/Red balloon", pump + "Nozzle");
    // The nozzle lets go of the balloon by itself once it is full, so an empty socket is the sign
    // that it has taken off.
    WaitUntil([&] { return At<KTSocket>(pump + "Nozzle")->Count() == 0; }, 1.5f);
    EXPECT_EQ(At<KTClickSpawner>(pump + "Full balloons")->AvailItemsCount(), 2) << "one flies";
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Floor/Red balloon")) << "back for the next time";
}

}  // namespace
