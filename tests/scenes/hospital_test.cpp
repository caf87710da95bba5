/*
 * Plays the hospital's rooms from the ambulance to the ward: births, X-rays, drips, masks,
 * balloons and the lift. Tests either open finished rooms, with the neighbours they walk into, or
 * lay out a few props in JSON where one prop finds another through relative paths. Then they
 * touch, carry and wait, and check paths, sockets, pictures and sounds. OpenAgain is often called
 * halfway through a process to check that it ends properly or is kept; objects are looked up anew
 * afterwards. LiftTest builds on the same fixture and adds the steps for calling and riding the
 * lift.
 */
#include "behaviours/characters/character.h"
#include "behaviours/machines/elevator.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/tools/oxygen_mask.h"
#include "behaviours/wearables/leg_cast.h"
#include "core/basics/touch_lock.h"
#include "core/game/rooms.h"
#include "core/objects/share_item.h"
#include "core/objects/spawners.h"
#include "engine/draw/text_mesh.h"
#include "engine/machine/state_machine.h"
#include "heard.h"
#include "visit.h"

namespace {

struct HospitalTest : Visit {
    // The x counts from the position of the floor object, and the drop is 0.9 above it. Something
    // has to be in the finger already.
    static void LetGoAt(float x) {
        CarryTo(Vector2(x, 0.9f) + Place("Things/Floor"));
        Drop();
    }

    // The town's only baby has the name `baby`, and its mother already lies in the bed.
    void OpenBirthRoom(const std::string& baby) {
        // The raw string is closed and reopened around the name, so baby goes into the JSON as it
        // is and must not contain quotes. The curtain reaches the cradle by going up two levels,
        // from itself past the bed.
        Open(R"({"use": "people/Baby", "at": [6, 0.8], "name": ")" + baby + R"("},
                {"use": "hospital/BirthBed", "at": [-4, 2.3],
                 "below": {"Curtain": {"KTCHospitalPregnant": {"RbabySocket": "../../Cradle/Place"}}}},
                {"use": "hospital/Cradle", "at": [1, 2.2]},
                {"use": "people/Woman", "name": "Mother", "at": [4, 0.8],
                 "Looks": {"wears": ["hospital/PregnantDress"]}})");
        Put("Mother", "Birth bed/Mattress");
    }
};

TEST_F(HospitalTest, APatientComesByAmbulanceAndGoesHomeInPlaster) {
    Open("Hospital", {"Waiting room", "Bone room", "Ward"});
    Take("Things/Ambulance/Stretcher/Unlucky skater");
    // The patient stays in the finger through both doors, so from here on paths begin with the
    // name of the room.
    GoThrough("Into the hospital", "Waiting room");
    GoThrough("Waiting room/To the Bone room", "Bone room");
    std::string room = "Bone room/Things/", bones = room + "Screen/Glass/Slide/Bones/Child";
    CarryTo(Place(room + "Floor") + Vector2(-0.6f, 0.2f));
    Drop();
    GoTo("Bone room", Place(room + "X-ray").x);
    // The table holds one patient already, who has to make way before the skater can lie there.
    Put(room + "X-ray/Table/Mattress/Leg patient", Place(room + "Floor") + Vector2(8.6f, 0.9f));
    Put(room + "Floor/Unlucky skater", room + "X-ray/Table/Mattress");
    ASSERT_TRUE(IsThere(room + "X-ray/Table/Mattress/Unlucky skater"));
    EXPECT_TRUE(IsThere(bones));
    OpenAgain();
    EXPECT_TRUE(IsThere(bones)) << "he still lies there";

    auto boy = At<KTECharacterController>(room + "X-ray/Table/Mattress/Unlucky skater");
    GoTo("Bone room", Place(room + "X-ray").x);
    // The leg plaster is aimed at the middle of the shoe socket, the arm plaster below at the hint
    // on the table. Both ways have to reach the patient who lies there.
    PutNext(room + "Plaster/Legs", boy->socketData.shoes->Collider()->GetBounds().center);
    ASSERT_TRUE(boy->Within<KTELegCast>()) << "no plaster where he lies";
    PutNext(room + "Plaster/Arms", Place(room + "X-ray/Table/Hint"));
    EXPECT_TRUE(boy->socketData.gloveLeft->Count()) << "nor where the hint is";
    Take(room + "X-ray/Table/Mattress/Unlucky skater");
    CarryTo(Place(room + "Floor") + Vector2(3.4f, 0.9f));
    Drop();
    // The picture belongs to whoever lies on the table and goes out as soon as he is lifted off.
    EXPECT_FALSE(IsThere(bones));

    Take(room + "Floor/Unlucky skater");
    GoThrough("Bone room/To the waiting room", "Waiting room");
    GoThrough("Waiting room/To the ambulance", "Hospital");
    LetGoAt(0.6f);  // beside the skateboard
    OpenAgain();
    EXPECT_TRUE(At("Things/Floor/Unlucky skater")->Within<KTELegCast>()) << "it has to stay on for weeks";
}

TEST_F(HospitalTest, SlippersMakeWayForPlaster) {
    Open("Bone room");
    std::string table = "Things/X-ray/Table/", patient = table + "Mattress/Leg patient";
    auto slippers = At<KTDraggableObject>(patient + "/Pictures/Shoes/Slippers");
    // The patient is out of view when the plaster is applied. The slippers that come off still
    // have to land in the room, within 4 units of the mattress.
    SlideOutOfView(At<KTECharacterController>(patient));
    PutNext("Things/Plaster/Legs", Place(table + "For legs"));
    Wait(2);
    EXPECT_EQ(RoomOf(slippers), "Bone room") << DescribePlace(slippers->WorldPosition());
    EXPECT_LT(Distance(slippers->WorldPosition(), Place(table + "Mattress")), 4);
}

TEST_F(HospitalTest, TheXrayShowsTheBonesOfEveryAge) {
    // The machine, its table, the screen and the plaster are separate props here, tied together
    // only by the relative paths in this layout. The names of the people matter: each has to match
    // a picture below Bones.
    Open(R"({"use": "hospital/XrayScreen", "at": [2, 6.9]}, {"use": "hospital/Plaster", "at": [2, 2.3]},
            {"use": "hospital/XrayMachine", "at": [-3, 2.2], "KTCHospitalXray": {"xrayscreen": "../Screen/Glass/Slide"},
             "below": {"Table": {"KTCHospitalXrayBed": {"image": "../../Screen/Glass/Slide/Bones",
                "rspawner_hand": "../../Plaster/Arms", "rspawner_leg": "../../Plaster/Legs"}}}},
            {"use": "people/Man", "name": "Man", "at": [5, 0.6]},
            {"use": "people/Woman", "name": "Woman", "at": [6.5, 0.6]},
            {"use": "people/Teenager", "name": "Teenager", "at": [8, 0.6]},
            {"use": "people/Girl", "name": "Child", "at": [9.4, 0.6]},
            {"use": "people/Baby", "name": "Baby", "at": [3.6, 0.6]})");
    std::string bones = "Screen/Glass/Slide/Bones/", table = "X-ray/Table/";
    for (std::string who : {"Man", "Woman", "Teenager", "Child", "Baby"}) {
        // Noted before the person is moved, so that each goes back to their own place and frees
        // the table for the next.
        auto home = Place(who);
        Put(who, table + "Mattress");
        int seen = 0, broken = 0;
        // ActiveSelf adds one for each picture that is switched on. Exactly one age may be shown,
        // and below it exactly one mark of a break.
        for (auto* age : At("Screen/Glass/Slide/Bones")->transform->Children()) seen += age->gameObject->ActiveSelf();
        ASSERT_TRUE(IsThere(bones + who));
        for (auto* mark : At(bones + who)->transform->Children()) broken += mark->gameObject->ActiveSelf();
        EXPECT_EQ(seen, 1) << who;
        EXPECT_EQ(broken, 1) << who;
        Put(table + "Mattress/" + who, home);
        EXPECT_FALSE(IsThere(bones + who));
    }

    // Somebody has to lie there again for the part about moving the head.
    Put("Man", table + "Mattress");
    auto head = Place("X-ray/Carriage/Head");
    auto picture = Place("Screen/Glass/Slide");
    // The button is held for one second. The head moves right and the picture on the screen rises
    // with it.
    Touch(table + "Buttons/Right", 1);
    EXPECT_GT(Place("X-ray/Carriage/Head").x, head.x + 1);
    EXPECT_GT(Place("Screen/Glass/Slide").y, picture.y + 0.3f);
    Press(Middle("X-ray/Carriage/Head"));
    // The drag goes far past the end of the rail. The picture must stop 1.2 above where it began,
    // whatever the finger does.
    Move(head + Vector2(9, 5), 10);
    Release();
    EXPECT_NEAR(Place("Screen/Glass/Slide").y, picture.y + 1.2f, 0.01f) << "as far as it goes";
}

TEST_F(HospitalTest, ABabyIsBornAndStays) {
    Open("Birth room");
    std::string bed = "Things/Birth bed/", mother = "Expecting mother", cradle = "Things/Cradle/Place/";
    // The curtain is tried three times: with an empty bed, with somebody who isn't pregnant, and
    // with the mother. Only the last may bring a child.
    Touch(bed + "Curtain");
    Wait(4);
    EXPECT_FALSE(IsThere(cradle + "Newborn")) << "nobody lies there";
    Put("Things/Floor/Midwife", bed + "Mattress");
    Touch(bed + "Curtain");
    Wait(4);
    EXPECT_FALSE(IsThere(cradle + "Newborn")) << "she expects none";
    // Frees the mattress for the mother.
    Put(bed + "Mattress/Midwife", OnFloor(-2.5f, 0.5f));

    Put("Things/Floor/" + mother, bed + "Mattress");
    Press(Middle(bed + "Curtain"));  // pulls the curtain instead of a tap
    Move(Finger() - Vector2(2, 0), 10);
    Release();
    // One second in, the child isn't there yet and both ways out are shut, so nobody can leave
    // before the birth is over.
    Wait(1);
    EXPECT_FALSE(IsThere(cradle + "Newborn"));
    EXPECT_FALSE(CanTouch("Back to the ward") || CanTouch("Out to the ambulance")) << "nobody misses it";
    OpenAgain();  // in the middle of the birth
    // Checked right after reopening, without a wait: a birth that was interrupted has to be
    // finished by then.
    ASSERT_TRUE(IsThere(cradle + "Newborn"));
    EXPECT_TRUE(IsThere("Things/Cradle/Blanket"));
    Put(cradle + "Newborn", "Things/Baby scales/Dish");
    auto weight = TextOf("Things/Baby scales/Number");
    // The number must differ from that of empty scales. The exact weight is left open, but it is
    // compared again after the last reopening, so it has to be kept.
    EXPECT_NE(weight, "000.00");

    // The mother still lies there, but a second pull must not bring another child.
    Touch(bed + "Curtain");
    Wait(4);
    EXPECT_FALSE(IsThere(cradle + "Second newborn")) << "she has hers";
    OpenAgain();
    ASSERT_TRUE(IsThere("Things/Baby scales/Dish/Newborn"));
    EXPECT_EQ(TextOf("Things/Baby scales/Number"), weight);
}

TEST_F(HospitalTest, ABirthEndsAlsoWhereNoBabyIsToBeHad) {
    OpenBirthRoom("Baby");
    // An inactive baby can't be fetched, so the birth has to end with an empty cradle and without
    // getting stuck.
    At("Baby")->SetActive(false);
    Touch("Birth bed/Curtain");
    Wait(4);
    EXPECT_EQ(At<KTSocket>("Cradle/Place")->Count(), 0);
    // The search has to include inactive objects, or it would miss the baby that was switched off
    // above.
    for (auto* person : GameObject::FindAll<KTECharacterController>(Inactive::Include))
        if (person->GetName() == "Baby") person->SetActive(true);
    // The same mother can still give birth, because the first attempt brought nobody.
    Touch("Birth bed/Curtain");
    WaitUntilThere("Cradle/Place/Baby", 4);  // from somewhere in the town
}

TEST_F(HospitalTest, AMotherBearsOneBabyInAnyBed) {
    // No hospital bed is used: bed and cot are plain places that take sleepers, and the curtain is
    // told about both by path.
    Open(R"({"use": "Place", "name": "Bed", "at": [-4, 2], "takes": "Default\\CharSleepAreaLeft", "children": [
                {"use": "people/Woman", "name": "Mother", "Looks": {"wears": ["hospital/PregnantDress"]}}]},
            {"use": "Place", "name": "Cot", "at": [2, 2], "takes": "Default\\CharSleepAreaLeft"},
            {"use": "Button", "name": "Curtain", "at": [-4, 5], "KTIdentifier": {},
             "KTCHospitalPregnant": {"RbedSocket": "../Bed", "RbabySocket": "../Cot"}},
            {"use": "people/Baby", "name": "Baby", "at": [5, 0.6]})");
    Touch("Curtain");
    WaitUntilThere("Cot/Baby", 4);
    // Lets the birth come to its end before the baby is moved and the curtain touched again.
    Wait(3);
    Put("Cot/Baby", OnFloor(5));
    // The cot is free and the mother still lies in the bed, so only her having had a child can
    // keep the cot empty.
    Touch("Curtain");
    Wait(4);
    EXPECT_FALSE(IsThere("Cot/Baby"));
}

TEST_F(HospitalTest, ABabyInALockedCellIsntBornAnew) {
    OpenBirthRoom("Little thief");
    // Locks the touch colliders of the baby, as a cell would. The lock stays in scope until after
    // the check.
    TouchLock cell;
    cell.CloseAll(At<KTDraggableObject>("Little thief").get());
    Touch("Birth bed/Curtain");
    Wait(4);
    EXPECT_EQ(At<KTSocket>("Cradle/Place")->Count(), 0);
}

TEST_F(HospitalTest, AVisitorWhoIsBornDoesntWaitInTheMenuStripAnyMore) {
    OpenBirthRoom("Visitor");
    auto baby = At<KTECharacterController>("Visitor");
    // Makes the baby a visitor from another game. Being born has to take it out of the menu, and
    // it must lie in the cradle after reopening too.
    baby->Get<KTShareItem>()->shareInformations.currentGame = "toy.sibling";
    baby->HandleArrival(true);
    Touch("Birth bed/Curtain");
    WaitUntilThere("Cradle/Place/Visitor", 4);
    EXPECT_FALSE(baby->IsInMenu());
    OpenAgain();
    EXPECT_TRUE(IsThere("Cradle/Place/Visitor"));
}

TEST_F(HospitalTest, ACradleIsKeptForWhoIsBeingBorn) {
    // The child waits inactive below Unborn, inside the bed itself, while an active brother is
    // about who could be taken for the cradle.
    Open(R"({"use": "hospital/BirthBed", "at": [-4, 2.3],
             "below": {"Curtain": {"KTCHospitalPregnant": {"RbabySocket": "../../Cradle/Place"}},
              "Unborn": {"children": [{"use": "people/Baby", "name": "Newborn", "active": false}]}}},
            {"use": "hospital/Cradle", "at": [1, 2.2]}, {"use": "people/Baby", "name": "Brother", "at": [6, 0.8]},
            {"use": "people/Woman", "name": "Mother", "at": [4, 0.8],
             "Looks": {"wears": ["hospital/PregnantDress"]}})");
    Put("Mother", "Birth bed/Mattress");
    Touch("Birth bed/Curtain");
    // Switching to another app must not finish the birth at once, unlike OpenAgain; half a second
    // later the cradle is still empty.
    UseAnotherApp();
    Wait(0.5f);
    EXPECT_FALSE(IsThere("Cradle/Place/Newborn")) << "the birth goes on";
    // Somebody else is put into the cradle while the birth is running. The place still has to go
    // to the newborn.
    Put("Brother", "Cradle/Place");
    Wait(4);
    ASSERT_TRUE(IsThere("Cradle/Place/Newborn"));
    // Relies on FindThing throwing when a name isn't unique, so a second copy of the child would
    // fail here.
    EXPECT_NO_THROW(FindThing("Newborn")) << "there is only one";
    // Empties the cradle, so that the count of 0 at the end can only mean that no further child
    // came.
    Put("Cradle/Place/Newborn", Place("Floor") + Vector2(-7, 0.6f));
    Touch("Birth bed/Curtain");
    Wait(4);
    EXPECT_EQ(At<KTSocket>("Cradle/Place")->Count(), 0) << "a mother bears one child";
}

TEST_F(HospitalTest, ADripIsEmptiedAndChanged) {
    Open("Ward", {"Waiting room"});
    std::string stand = "Things/Drip stand/";
    // The ward is left for twenty seconds before the drip is watched for nine, and the bag has to
    // stand at exactly step 2 afterwards.
    GoTo("Waiting room", Place("Waiting room").x);
    Wait(20);
    GoTo("Ward", Place("Ward").x);
    EXPECT_TRUE(IsThere(stand + "Line/Place"));
    Wait(9);
    // Reads the step from the bag's state machine. The bag has to hang on the hook, as the path
    // leads through it.
    auto steps = [&](const std::string& bag) {
        return At<StateMachineFSM>(stand + "Hook/" + bag)->Get<FsmInt>("current");
    };
    EXPECT_EQ(steps("First bag"), 2);
    std::string look = PictureOf(stand + "Hook/First bag");
    OpenAgain();
    // Time may have gone on since, so the step may be higher, but an emptied bag must not be full
    // again. The picture has to match the saved step.
    EXPECT_GE(steps("First bag"), 2);
    EXPECT_EQ(PictureOf(stand + "Hook/First bag"), look);
    // Without a patient the line to the bed disappears.
    Put("Things/Medical bed/Lie/Mattress/Sleepy patient", OnFloor(0.2f, 0.9f));
    EXPECT_FALSE(IsThere(stand + "Line/Place"));
    // The hook is still occupied: the new bag replaces the old one and begins at step 0.
    PutNext("Things/Bag cupboard/Bags", Middle(stand + "Hook"));
    EXPECT_FALSE(IsThere(stand + "Hook/First bag"));
    EXPECT_EQ(steps("Pink bag"), 0);
}

TEST_F(HospitalTest, AUsedBagIsFullWhenItComesBack) {
    Open(R"({"use": "hospital/MedicalBed", "at": [-1, 2.2], "below": {"Lie/Mattress": {"children": [
                {"use": "people/Man", "name": "Man"}]}}},
            {"use": "hospital/DripStand", "at": [2, 2.3],
             "KTCHospitalSetIV": {"bedSocket": "../Medical bed/Lie/Mattress"}},
            {"use": "hospital/BagCupboard", "at": [-2, 6.3]}, {"use": "Bin", "at": [6, 1]})");
    std::string hook = "Drip stand/Hook";
    PutNext("Bag cupboard/Bags", Middle(hook));
    // Taken right after the bag is hung up, as the measure for a full one.
    std::string full = PictureOf(hook + "/Pink bag");
    Wait(13);
    ASSERT_NE(PictureOf(hook + "/Pink bag"), full);
    // Reopening comes before the bin, so the bag that is thrown away is one whose used state was
    // saved and loaded.
    OpenAgain();
    Put(hook + "/Pink bag", Middle("Bin"));
    // Takes three bags, so that the pink one comes round again, and lays them side by side to keep
    // them apart.
    for (float x : {-6.f, -4.f, 0.f}) PutNext("Bag cupboard/Bags", {x, 0.5f});
    EXPECT_EQ(PictureOf("Floor/Pink bag"), full);
}

TEST_F(HospitalTest, TheBackOfABedGoesUpWithItsPatient) {
    Open("Ward", {"Waiting room"});
    std::string bed = "Things/Medical bed/";
    Touch(bed + "Frame/0/Up");
    Wait(1.5f);
    EXPECT_TRUE(IsThere(bed + "Frame/2"));
    // The mattress is tilted by 22 degrees; the angle counts from 0 to 360, so it reads 338.
    EXPECT_NEAR(At<KTSocket>(bed + "Lie/Mattress")->LocalRotation(), 338, 1);
    OpenAgain();
    EXPECT_NEAR(At<KTSocket>(bed + "Lie/Mattress")->LocalRotation(), 338, 1);
    // With the patient gone, the raised back has to come down without a touch. Another touch on
    // the button then leaves it down, as raising needs somebody in the bed.
    Put(bed + "Lie/Mattress/Sleepy patient", OnFloor(0.2f, 0.9f));
    Wait(1.5f);
    EXPECT_TRUE(IsThere(bed + "Frame/0")) << "it goes down by itself";
    EXPECT_TRUE(IsThere(bed + "Folded"));
    Touch(bed + "Frame/0/Up");
    Wait(1.5f);
    EXPECT_TRUE(IsThere(bed + "Frame/0")) << "there is nobody to sit up";
}

TEST_F(HospitalTest, NothingTreatsPatientsWhoStillGrowBack) {
    Open("Ward", {"Waiting room"});
    std::string bed = "Things/Medical bed/", treadmill = "Things/Treadmill/", drip = "Things/Drip stand/Line/Place";
    // Both patients are gone at once and grow back later. Until then the mask, the drip and the
    // treadmill have to treat their places as empty.
    for (auto& patient : {bed + "Lie/Mattress/Sleepy patient", treadmill + "On the belt/Belt/Running grandma"})
        At<KTDraggableObject>(patient)->DestroyMe();
    // The mask is let go just where the face would be, but must not attach to anybody.
    Put("Things/Oxygen/Holder/Mask", Place(bed + "Face"));
    EXPECT_FALSE(At<KTCHospitalMask>("Things/Oxygen/Tube")->isEquiped);
    EXPECT_TRUE(IsThere(bed + "Folded"));
    EXPECT_FALSE(IsThere(drip) || IsThere(treadmill + "Masks/Mask"));
    // The folded state ends when the patient is back; the drip and the treadmill's mask have to
    // return without a touch.
    WaitUntilGone(bed + "Folded", 32);
    EXPECT_TRUE(IsThere(drip) && IsThere(treadmill + "Masks/Mask")) << "they go on by themselves";
}

TEST_F(HospitalTest, APatientGetsAirAndIsWatched) {
    Open("Ward", {"Waiting room"});
    std::string tank = "Things/Oxygen/", monitor = "Things/Bedside monitor",
                patient = "Things/Medical bed/Lie/Mattress/Sleepy patient";
    Take(tank + "Holder/Mask");
    // Aims at the mouth socket and not at a spot of the bed, so the test also holds if the
    // patient's pose changes.
    CarryTo(Vector2(At<KTECharacterController>(patient)->socketData.mouth->WorldPosition()));
    Release();
    // The mask counts as worn before it has arrived: after 0.3 seconds it is still on its way, so
    // the sound of its landing must not be heard yet.
    Wait(0.3f);
    ASSERT_TRUE(At<KTCHospitalMask>(tank + "Tube")->isEquiped) << "where the mouth is";
    EXPECT_FALSE(IsHeard("squeak")) << "it isn't there yet";
    Wait(0.5f);
    // The mask is still found below its holder while it is worn; only its position follows the
    // mouth.
    EXPECT_LT(Distance(Vector2(At<KTECharacterController>(patient)->socketData.mouth->WorldPosition()),
                       Middle(tank + "Holder/Mask")),
              0.1f);
    EXPECT_TRUE(IsHeard("breath"));
    // The valve stops the breathing sound and its position is saved. The second touch shows that
    // the mask was still on all the time.
    Touch(tank + "Valve");
    EXPECT_FALSE(IsHeard("breath"));
    OpenAgain();
    EXPECT_FALSE(IsHeard("breath")) << "the valve is still shut";
    Touch(tank + "Valve");
    EXPECT_TRUE(IsHeard("breath"));

    Touch(monitor);
    EXPECT_TRUE(IsHeard("machines/heartbeat"));
    // The sound button only mutes the monitor, which stays switched on.
    Touch(monitor + "/Sound");
    EXPECT_FALSE(IsHeard("machines/heartbeat"));
    EXPECT_TRUE(At<SwitchedProp>(monitor)->isOn) << "it is only silent";
}

TEST_F(HospitalTest, ADogLiesInABedAsItDoesAnywhere) {
    Open(R"({"use": "hospital/MedicalBed", "at": [-3, 2.2]}, {"use": "pets/Dog", "name": "Dog", "at": [3, 0.8]})");
    Put("Dog", "Medical bed/Lie/Mattress");
    EXPECT_EQ(At("Medical bed/Lie/Mattress/Dog")->transform->LocalEuler().z, 0) << "and not on its side";
}

TEST_F(HospitalTest, ProbesSeeWhatIsInPeopleAndFlyBack) {
    // Covers a standing man, a standing mother and one who lies in a bed with the sickbed tag,
    // since a probe has to work on all of them.
    Open(R"({"use": "hospital/ProbeMachine", "at": [-3, 2.2]},
            {"use": "people/Man", "name": "Man", "at": [2, 0.8], "Looks": {"wears": ["Patient"]}},
            {"use": "people/Woman", "name": "Mother", "at": [5, 0.8], "Looks": {"wears": ["hospital/PregnantDress"]}},
            {"use": "Bed", "at": [7, 2.3], "below": {"Mattress": {"tag": "sickbed",
               "children": [{"use": "people/Woman", "name": "Lying mother",
                 "Looks": {"wears": ["hospital/PregnantDress"]}}]}}})");
    std::string holder = "Probe machine/Holder/", screens = "Probe machine/Screens/";
    auto clothes = [](const std::string& person) {
        // The point 0.6 below the outfit is taken in its own space, so it turns along with
        // somebody who lies down.
        return At<KTECharacterController>(person)->socketData.outfit->transform->TransformPoint({0, -0.6f, 0});
    };
    // Each row names a probe, who is examined, and the screen that has to light up. The baby probe
    // shows only noise on the man, but the baby on both mothers.
    for (auto& [probe, patient, screen] :
         std::vector<std::array<std::string, 3>>{{"Heart probe", "Man", "Heart"},
                                                 {"Baby probe", "Man", "Noise"},
                                                 {"Baby probe", "Mother", "Baby"},
                                                 {"Baby probe", "Bed/Mattress/Lying mother", "Baby"}}) {
        auto home = Place(holder + probe);
        auto held = Take(holder + probe);
        CarryTo(Vector2(clothes(patient)) - Vector2(0, 0.3f));
        // The screen is checked while the probe is still held; letting go sends the probe home and
        // turns the screen off.
        EXPECT_TRUE(IsThere(screens + screen)) << probe << " on " << patient;
        Drop();
        Wait(0.5f);
        EXPECT_LT(Distance(Place(holder + probe), home), 0.05f);
        EXPECT_FALSE(IsThere(screens + screen));
    }
}

TEST_F(HospitalTest, TheScannerSeesThoughts) {
    Open("Bone room");
    std::string scanner = "Things/Scanner/", patient = scanner + "Bed/Mattress/Curious visitor";
    Put("Things/Floor/Curious visitor", scanner + "Bed/Mattress");
    // The resting position, against which each later move of the bed is measured.
    auto out = Place(scanner + "Bed").x;
    // Without power the bed may not move at all, hence the exact comparison.
    Touch(scanner + "In", 1);
    EXPECT_EQ(Place(scanner + "Bed").x, out) << "it has no power";
    Touch(scanner + "Power");
    Touch(scanner + "In", 1);
    WaitUntilThere(scanner + "Screen/On", 2);
    EXPECT_GT(Place(scanner + "Bed").x, out + 2);
    auto visitor = At<KTECharacterController>(patient);
    // Asks the visitor's own collider, which tells whether a finger could pull them out of the
    // tunnel.
    auto isLocked = [&] { return visitor->DraggableObject()->Physics()->DraggableCollider()->IsLocked(); };
    EXPECT_TRUE(isLocked()) << "in the tunnel";
    // Somebody out of view has to be free to be fetched from elsewhere, so the lock follows the
    // view. The two frames give it time to change.
    SlideOutOfView(visitor);
    Frame::Advance(2);
    EXPECT_FALSE(isLocked()) << "they can be called from the strip";
    SlideIntoView(visitor);
    Frame::Advance(2);
    EXPECT_TRUE(isLocked());
    OpenAgain();
    // Both the bed in the tunnel and the lit screen have to be kept, though the button is no
    // longer held.
    EXPECT_GT(Place(scanner + "Bed").x, out + 2);
    EXPECT_TRUE(IsThere(scanner + "Screen/On"));
    Touch(scanner + "Out", 1);
    Wait(2);
    EXPECT_NEAR(Place(scanner + "Bed").x, out, 0.01f);
    // The screen goes off only when the visitor leaves the bed, not when the bed comes out.
    Put(patient, OnFloor(0.6f));
    EXPECT_FALSE(IsThere(scanner + "Screen/On"));
}

TEST_F(HospitalTest, GlassesForWhoIsScannedAreSeenWhenTheyGetUp) {
    Open(R"({"use": "hospital/Scanner", "at": [0, 2.2]}, {"use": "people/Man", "name": "Man", "at": [-8, 0.6]},
            {"use": "wear/Glasses", "name": "Glasses", "at": [8, 0.6]})");
    std::string patient = "Scanner/Bed/Mattress/Man", face = "/Pictures/Glasses/";
    Put("Man", "Scanner/Bed/Mattress");
    Put("Glasses", Vector2(At<KTECharacterController>(patient)->socketData.glasses->Collider()->GetBounds().center));
    // The glasses are accepted but stay hidden while he lies there; they have to appear on his
    // face once he is up.
    EXPECT_FALSE(IsThere(patient + face + "Glasses"));
    Put(patient, Place("Floor") + Vector2(-6, 0.6f));
    EXPECT_TRUE(IsThere("Floor/Man" + face + "Glasses"));
}

TEST_F(HospitalTest, BalloonsAreFilledAndFlyAway) {
    Open("Hospital");
    Wait(3);
    std::string tank = "Things/Balloon tank/";
    // The first balloon takes a moment to appear at the nozzle, so the test waits before it opens
    // the tank.
    ASSERT_TRUE(IsThere(tank + "Nozzle/Red balloon"));
    Touch("Things/Balloon tank");
    Wait(0.5f);
    UseAnotherApp();
    Wait(0.5f);
    EXPECT_TRUE(IsThere(tank + "Open")) << "it goes on";
    OpenAgain();  // after that the balloon is full at once
    // The full balloon has left the nozzle and lies directly below Things, which tells it from one
    // that is still being filled.
    EXPECT_TRUE(IsThere("Things/Red balloon"));
    Wait(3);
    // Any child at the nozzle will do, as the next balloon may have another name.
    EXPECT_TRUE(At(tank + "Nozzle")->transform->ChildCount()) << "here comes the next";

    Touch("Things/Blower/Button");
    // The blower is already running when the balloon is put on, so it has to fly off within half a
    // second.
    PutNext("Things/Balloon box/Box", Middle("Things/Blower/Spout"));
    WaitUntil([] { return At<KTSocket>("Things/Blower/Spout")->Count() == 0; }, 0.5f);  // it flies
}

TEST_F(HospitalTest, WhatCameBackToASleeperStaysThere) {
    Open("Ward", {"Waiting room"});
    std::string bed = "Things/Medical bed/Lie/Mattress", sleeper = bed + "/Sleepy patient";
    // Each row is a place, a person there and a thing they hold or wear. The thing is destroyed
    // and grows back while its owner lies in the bed.
    for (auto [place, person, thing] :
         {std::tuple("Things/Floor", "/Balloon visitor", "/Pictures/Left hand/Get-well balloon"),
          std::tuple("Things/Treadmill/On the belt/Belt", "/Running grandma", "/Pictures/Glasses/Glasses")}) {
        auto fallen = At<KTDraggableObject>(place + std::string(person) + thing);
        // The bed holds one sleeper, so the last one leaves first. The path must still be the old
        // one here; it is set to the new guest only on the next line.
        Put(sleeper, OnFloor(3));
        sleeper = bed + person;
        Put(place + std::string(person), bed);
        EXPECT_FALSE(IsThere(sleeper + thing));
        fallen->DestroyMe();
        // Being there isn't enough: the thing also has to be fully grown before the look
        // elsewhere, or the checks would catch it halfway.
        WaitUntil([&] { return IsThere(sleeper + thing) && !fallen->IsGrowingBack(); }, 60);
        auto guest = At<KTECharacterController>(sleeper);
        SlideOutOfView(guest);
        SlideIntoView(guest);
        Wait(1);
        EXPECT_TRUE(IsThere(sleeper + thing)) << "after a look elsewhere";
        OpenAgain();
        Wait(1);
        EXPECT_TRUE(IsThere(sleeper + thing));
    }
}

TEST_F(HospitalTest, ABalloonRisesAlsoWhereItIsLetGoOnTheFloor) {
    Open("Hospital");
    Wait(3);
    Touch("Things/Balloon tank");
    Wait(2.5f);
    for (bool isLetGo : {true, false}) {  // when the town closes
        // Asks for the path, since the balloon lies somewhere else in the second round than in the
        // first.
        Take(PathOf("Red balloon"));
        CarryTo(OnFloor(2));
        // In the second round the balloon is still in the finger when the town closes, and has to
        // rise after reopening all the same.
        if (isLetGo) Release();
        Wait(0.5f);
        OpenAgain();
        Wait(1.5f);
        EXPECT_GT(FindThing("Red balloon")->WorldPosition().y, 2) << isLetGo;
    }
}

TEST_F(HospitalTest, TheLightBoxIsSwitchedThoughTheTownClosesAtOnce) {
    Open(R"({"use": "hospital/LightBox", "at": [0, 5]})");
    // The state at the start isn't assumed; the test only asks that it has changed. There is no
    // wait after the touch, so the switch has to be saved at once and not when some movement ends.
    bool wasDark = IsThere("Light box/Dark");
    Touch("Light box/Switch plate/Switch");
    OpenAgain();
    EXPECT_NE(IsThere("Light box/Dark"), wasDark);
}

TEST_F(HospitalTest, ABalloonComesBackFromAnyRoom) {
    Open("Hospital", {"Waiting room", "Ward"});
    Wait(3);
    Touch("Things/Balloon tank");
    Wait(2.5f);
    auto balloon = Take("Things/Red balloon");
    GoThrough("Into the hospital", "Waiting room");
    CarryTo(Vector2(0, 4) + Place("Waiting room/Things/Floor"));
    Drop();
    Wait(15);
    // Found through the reference, because the balloon has changed rooms. Being below its spawner
    // again means it went home from a room where nobody fetched it.
    EXPECT_TRUE(balloon->Above<KTConstantSpawner>()) << balloon->Describe();
}

TEST_F(HospitalTest, ABalloonOnTheAmbulanceFliesOffWithTheSiren) {
    Open("Hospital", {"Waiting room", "Ward"});
    PutNext("Things/Balloon box/Box", Middle("Things/Ambulance/Roof"));
    ASSERT_EQ(At<KTSocket>("Things/Ambulance/Roof")->Count(), 1);
    Touch("Things/Ambulance/Light");
    Wait(0.5f);
    EXPECT_EQ(At<KTSocket>("Things/Ambulance/Roof")->Count(), 0);
    // The light is still on for this second balloon, which has to stay. So it is switching the
    // light on that sends a balloon off, not the light being on, and reopening must not count as
    // switching.
    PutNext("Things/Balloon box/Box", Middle("Things/Ambulance/Roof"));
    OpenAgain();
    EXPECT_EQ(At<KTSocket>("Things/Ambulance/Roof")->Count(), 1) << "the light was on already";
}

TEST_F(HospitalTest, TheBellCallsAllSmallBalloonsBack) {
    Open("Hospital", {"Waiting room", "Ward"});
    auto* box = At<KTClickSpawner>("Things/Balloon box/Box").get();
    // Five balloons are laid out side by side, so that the bell has several to choose from.
    for (float x : {-8.f, -6.f, -4.f, -2.f, 0.f}) PutNext("Things/Balloon box/Box", OnFloor(x, 0.5f));
    EXPECT_LT(box->AvailItemsCount(), int(box->prefabsToSpawn.size()));
    Touch("Things/Balloon box/Bell");
    Wait(0.7f);
    PutNext("Things/Balloon box/Box", OnFloor(2, 0.5f));
    // The newest balloon. The next ring has to call an older one, so this one must still be out
    // afterwards.
    auto calledBefore = box->SpawnedDraggable();
    Touch("Things/Balloon box/Bell");
    Wait(0.7f);
    EXPECT_TRUE(calledBefore->gameObject->ActiveInHierarchy()) << "now it is another one's turn";
    // Six balloons have left the box and the bell has rung twice, so five more rings are enough to
    // bring back the rest, one at a time.
    for (int i = 0; i < 5; ++i) {
        Touch("Things/Balloon box/Bell");
        Wait(0.7f);
    }
    EXPECT_EQ(box->AvailItemsCount(), int(box->prefabsToSpawn.size()));

    PutNext("Things/Balloon box/Box", Middle("Things/Blower/Spout"));
    Touch("Things/Blower/Button");
    Touch("Things/Balloon box/Bell");  // while the balloon grows
    PutNext("Things/Balloon box/Box", OnFloor(-3, 0.5f));
    // A balloon taken after the bell has interrupted the blower must still be small; the growth
    // must not go on in the one that comes out of the box next.
    EXPECT_LT(box->SpawnedDraggable()->Scale().x, 1) << "only the blower fills it";
}

TEST_F(HospitalTest, TheTelevisionShowsAnAmbulance) {
    Open("Waiting room", {"Hospital", "Ward", "Bone room"});
    Touch("Things/Television");
    Wait(8);
    EXPECT_TRUE(IsThere("Things/Television/Film"));
    EXPECT_TRUE(IsHeard("firestation/ambulance"));
    // The film and the noise both have to be over at the same moment, within five seconds.
    WaitUntil([] { return !(IsThere("Things/Television/Film") || IsHeard("hospital/static")); }, 5);
}

TEST_F(HospitalTest, TheSnackMachineHasAlwaysAnotherJuice) {
    Open("Waiting room", {"Hospital", "Ward", "Bone room"});
    std::string machine = "Things/Snack machine/";
    // The juice is two rows down from where the machine begins.
    for (int row = 0; row < 2; ++row) Touch(machine + "Down");
    auto take = [&] {
        Touch(machine + "Take");
        Wait(2);
    };
    for (float x : {-4.f, -3.f, -2.f}) {
        take();
        Put(machine + "Tray/Juice", OnFloor(x, 0.3f));
    }
    // All three have the same name, so the same path finds one that is left each time. With them
    // in the bin, the machine still has to give another.
    for (int i = 0; i < 3; ++i) Put("Things/Floor/Juice", Middle("Things/Bin"));
    take();
    EXPECT_TRUE(IsThere(machine + "Tray/Juice"));
}

struct LiftTest : HospitalTest {
    // Makes sure that the doors are open in the given room, changing rooms only if needed. When
    // they are open already nothing is touched; either way a second passes before the next step.
    static void Call(const std::string& room) {
        if (Room() != room) GoTo(room, Place(room + lift).x);
        if (!At<Elevator>(room + lift)->IsOpen()) {
            WaitUntilThere(room + lift + "/Call", 1);  // it comes back after the doors have begun to shut
            Touch(room + lift + "/Call");
        }
        Wait(1);
    }

    // Opens the doors first if necessary, since the button for the ride is inside the cabin. It
    // returns right after the touch, so callers can act while the doors close.
    static void Ride(const std::string& from) {
        Call(from);  // the doors may be shutting just now
        Touch(from + lift + "/First");
    }

    // They begin with a slash because they are appended to the name of a room: ground + cabin
    // gives "Waiting room/Things/Lift/Here/Cabin/Floor". As cabin is built from lift, lift has to
    // be declared first.
    static inline const std::string lift = "/Things/Lift", cabin = lift + "/Here/Cabin/Floor", floor = "/Things/Floor/";
    static inline const std::string ground = "Waiting room", upstairs = "Ward";
};

TEST_F(LiftTest, APatientIsWheeledUpToTheWardAndTheDoctorWalksDown) {
    Open("Hospital", {ground, upstairs});
    std::string bed = "Rolling bed", patient = bed + "/Bed/Unlucky skater", doctor = "Ward doctor";
    // The skater lies on the rolling bed and moves with it, so this path holds below whichever
    // place the bed stands on.
    Put("Things/Ambulance/Stretcher/Unlucky skater", "Things/Floor/Rolling bed/Bed");
    Take("Things/Floor/" + bed);
    GoThrough("Into the hospital", ground);
    CarryTo(Place(ground + "/Things/Floor") + Vector2(-7, 0.4f));
    Drop();
    Call(ground);
    Put(ground + floor + bed, ground + cabin);
    ASSERT_TRUE(IsThere(ground + cabin + "/" + patient));
    Ride(ground);
    Wait(0.8f);
    OpenAgain();  // while the lift is between the floors
    // Only the position is kept, because the button may be gone when it is pressed later, while
    // the doors close.
    Vector2 button = Place(upstairs + lift + "/Call");
    Call(upstairs);
    Put(upstairs + cabin + "/" + bed, Place(upstairs + "/Things/Floor") + Vector2(-1, 0.3f));
    EXPECT_TRUE(IsThere(upstairs + floor + patient));

    Call(upstairs);
    // Half a unit below the cabin floor still has to count as inside.
    Put(upstairs + floor + doctor, Place(upstairs + cabin) - Vector2(0, 0.5f));  // on the sill
    Ride(upstairs);
    // A press outside at this moment must not hold up or turn back the ride that has begun; the
    // doctor still arrives below.
    Press(button);  // while the doors close
    Release();
    Wait(4);
    EXPECT_EQ(Room(), ground);
    Put(ground + cabin + "/" + doctor, Place(ground + "/Things/Floor") + Vector2(-7, 0.6f));
    EXPECT_TRUE(IsThere(ground + floor + doctor));
}

TEST_F(LiftTest, BalloonsStayOnTheirFloor) {
    Open("Hospital", {ground, upstairs});
    Wait(3);
    Touch("Things/Balloon tank");
    Wait(2.5f);
    auto balloon = Take("Things/Red balloon");
    GoThrough("Into the hospital", ground);
    std::string girl = "Waiting girl";
    // The balloon goes into the lift in the girl's hand, not by itself, so the lift has to find it
    // below a passenger.
    CarryTo(ground + floor + girl + "/Pictures/Right hand");
    Release();
    Wait(0.5f);
    Call(ground);
    // A flower rides along to show that only balloons are taken out.
    Put(ground + "/Things/Reception/Surface/Rose", ground + cabin);
    Put(ground + floor + girl, ground + cabin);
    ASSERT_TRUE(balloon->transform->IsWithin(At(ground + cabin + "/" + girl)->transform)) << balloon->Describe();
    Ride(ground);
    Wait(1.5f);
    // Checked during the ride, 1.5 seconds after the touch: the balloon has left the hand and
    // belongs to the room below, while girl and flower go on up.
    EXPECT_EQ(balloon->Above<KTRoom>()->Name(), ground);
    EXPECT_FALSE(balloon->CurrentSocketParent()) << "it flies";
    Wait(2.5f);
    EXPECT_TRUE(IsThere(upstairs + cabin + "/" + girl));
    EXPECT_TRUE(IsThere(upstairs + cabin + "/Rose")) << "and no flower flies";

    std::string balloonName = "Get-well balloon", visitor = upstairs + floor + "Balloon visitor/Pictures/Left hand/";
    OpenAgain();
    Call(upstairs);
    balloon = Take(visitor + balloonName);
    // Now the balloon is let go in front of the cabin without a passenger. It must not get caught
    // anywhere in the lift.
    CarryTo(Place(upstairs + cabin) + Vector2(1.1f, 2));
    Release();
    Wait(0.2f);
    EXPECT_FALSE(balloon->transform->IsWithin(At(upstairs + lift)->transform))
        << balloon->Describe() << " would ride along";
}

TEST_F(HospitalTest, ABalloonThatCantRiseStaysOutsideOfTheElevator) {
    // The cabin accepts the balloon by its kind, but its number 7 equals ballonID, so it is passed
    // on to the shelf that is given for the room.
    Open(R"({"use": "Place", "name": "Cabin", "at": [0, 2], "takes": "Hospital\\Balloon", "KTCRemoveElevatorBallon": {
                "ballonID": 7, "roomnames": ["Small room"], "roomcolliders": ["../Shelf"]}},
            {"use": "Surface", "name": "Shelf", "at": [5, 2], "KTIdentifier": {}},
            {"use": "Thing", "name": "Balloon", "at": [-6, 0.6], "picture": "toys/ball", "fits": ["Hospital\\Balloon"],
             "KTEDataHolder": {"ints": 7}})");
    Put("Balloon", "Cabin");
    EXPECT_TRUE(IsThere("Shelf/Balloon"));
    // On the shelf it has to be an ordinary thing again that can be taken away.
    Put("Shelf/Balloon", OnFloor(-6));
    EXPECT_TRUE(IsThere("Floor/Balloon"));
}

TEST_F(HospitalTest, ABalloonIsHeldByItsString) {
    Open("Ward", {"Waiting room"});
    std::string hand = "Things/Floor/Balloon visitor/Pictures/Left hand", balloon = hand + "/Get-well balloon";
    // The balloon floats more than one unit above the hand that holds it. Taking it and putting it
    // back has to give the same picture.
    EXPECT_GT(Place(balloon).y, Place(hand).y + 1);
    Take(balloon);
    CarryTo(hand);
    Drop();
    EXPECT_GT(Place(balloon).y, Place(hand).y + 1);
}

TEST_F(HospitalTest, TheBlowerFillsABalloonAgain) {
    Open("Hospital");
    std::string box = "Things/Balloon box/";
    // Three rounds, each with a reopening and the bell at its end, show that a balloon that was
    // filled once is small when it is used again.
    for (std::string time : {"first", "second", "third"}) {
        auto hand = At<KTECharacterController>("Things/Floor/Balloon fan")->socketData.rightHand;
        PutNext(box + "Box", hand->Collider()->GetBounds().center);
        ASSERT_EQ(hand->Count(), 1) << time;
        // The path is asked from the hand, because the box may hand out a different balloon in
        // each round.
        Put(hand->FirstChild()->gameObject->Path(), "Things/Blower/Spout");
        ASSERT_EQ(At<KTSocket>("Things/Blower/Spout")->Count(), 1) << time << ": it is still small";
        Touch("Things/Blower/Button");
        // Kept from before the wait, so that the size can be read even if the filled balloon has
        // left the spout by then.
        auto held = At<KTSocket>("Things/Blower/Spout")->FirstChild();
        Wait(1.5f);
        EXPECT_EQ(held->Scale().x, 1) << time << ": " << held->Describe();
        OpenAgain();
        Touch(box + "Bell");  // the bell calls the balloon back
    }
}

TEST_F(HospitalTest, WhoBathesLetsTheDuckSwim) {
    Open("Birth room");
    std::string tub = "Things/Tub/", father = "Things/Floor/Nervous father";
    Put("Things/Floor/Hospital duck",
        Vector2(At<KTECharacterController>(father)->socketData.rightHand->Collider()->GetBounds().center));
    // Without the duck in his hand the check below would say nothing about bathing.
    ASSERT_TRUE(At<KTECharacterController>(father)->socketData.rightHand->Count());
    // Sitting down in the tub moves the duck from his hand to its own place in the water.
    Put(father, tub + "Seat");
    EXPECT_TRUE(IsThere(tub + "Duck/Hospital duck"));
    Touch(tub + "Tap");
    WaitUntilThere(tub + "Tap/Flow/Jet", 0.5f);
    auto home = Place(tub + "Hand shower/Head");
    Press(Middle(tub + "Hand shower/Head"));
    Move(home + Vector2(-1.5f, -0.5f), 10);
    // The head follows the finger, though not necessarily all of the 1.5 units, and returns by
    // itself within a second of being let go.
    EXPECT_LT(Place(tub + "Hand shower/Head").x, home.x - 1);
    Release();
    WaitUntil([&] { return Distance(Place(tub + "Hand shower/Head"), home) < 0.01f; }, 1);
    Press(Middle(tub + "Hand shower/Head"));
    Move(home + Vector2(-1.5f, -0.5f), 10);
    // The shower head is still held when the room is saved; it has to hang at home afterwards and
    // not where the finger was.
    OpenAgain();
    EXPECT_LT(Distance(Place(tub + "Hand shower/Head"), home), 0.01f) << "saved in the finger";
}

TEST_F(HospitalTest, HandsStayEmptyAsLongAsTheirOwnerBathes) {
    // The tub is its own socket, given as ".", and has room for two, so that one can get out while
    // the other stays.
    Open(R"({"use": "Place", "name": "Tub", "at": [0, 2], "takes": "Default\\CharSitArea",
             "KTSocket": {"maxAcceptedItems": 2}, "BoxCollider2D": {"size": [6, 2]},
             "KTCHospitalTub": {"socket": "."}},
            {"use": "people/Boy", "name": "Boy", "at": [-6, 1]}, {"use": "people/Girl", "name": "Girl", "at": [6, 1]})");
    Put("Boy", "Tub");
    Put("Girl", "Tub");
    // Searches by name, as the paths of both change when they get in and out.
    auto isLocked = [](const char* name) {
        return FindThing(name)->Get<KTECharacterController>()->socketData.leftHand->Collider()->IsLocked();
    };
    EXPECT_TRUE(isLocked("Boy") && isLocked("Girl"));
    // Only the hands of the one who leaves may be unlocked.
    Put("Tub/Boy", Vector2(-6, 1));
    EXPECT_FALSE(isLocked("Boy"));
    EXPECT_TRUE(isLocked("Girl"));
}

TEST_F(HospitalTest, ABlowerKnowsBalloonsByTheirNumber) {
    // Both things fit the same kind of socket and start at scale 0.6; only their numbers differ,
    // 60 and 1. The spout has to take the first and refuse the second.
    Open(R"({"use": "hospital/Blower", "at": [0, 2]},
            {"use": "Thing", "name": "Balloon", "picture": "toys/ball", "scale": 0.6, "at": [-4, 1],
             "fits": ["Hospital\\Balloon"], "KTEDataHolder": {"ints": 60}},
            {"use": "Thing", "name": "Rose", "picture": "toys/ball", "scale": 0.6, "at": [4, 1],
             "fits": ["Hospital\\Balloon"], "KTEDataHolder": {"ints": 1}})");
    Put("Rose", "Blower/Spout");
    EXPECT_FALSE(IsThere("Blower/Spout/Rose"));
    Put("Balloon", "Blower/Spout");
    ASSERT_TRUE(IsThere("Blower/Spout/Balloon"));
    auto balloon = At<KTDraggableObject>("Blower/Spout/Balloon");
    Touch("Blower/Button");
    // A full balloon leaves the spout by itself, and by then it has grown from 0.6 to exactly 1.
    WaitUntil([&] { return !balloon->CurrentSocketParent(); }, 2);
    EXPECT_EQ(balloon->Scale(), Vector2(1, 1));
}

TEST_F(HospitalTest, AnXrayHeadMayHangBesideItsCarriage) {
    // The head hangs 0.6 beside and 0.8 above its carriage. The area is 4 wide around the middle,
    // so the head may go from -2 to 2.
    Open(R"({"name": "X-ray", "at": [0, 2], "KTIdentifier": {},
             "KTCHospitalXray": {"leftBut": "Left", "rightBut": "Right", "rhead": "Carriage/Head", "area": "Area"},
             "children": [
                {"name": "Area", "at": [0, 3], "BoxCollider2D": {"enabled": false, "size": [4, 0.5]}},
                {"use": "Button", "name": "Left", "at": [-1, 0]}, {"use": "Button", "name": "Right", "at": [1, 0]},
                {"name": "Carriage", "at": [0, 3], "children": [
                    {"use": "Touch", "name": "Head", "at": [0.6, 0.8], "picture": "hospital/xray_head"}]}]})");
    auto head = Place("X-ray/Carriage/Head");
    Touch("X-ray/Left", 0.5f);
    // Half a second of pressing moves it by 0.75, from 0.6 to about -0.15, and leaves its height
    // alone.
    EXPECT_NEAR(Place("X-ray/Carriage/Head").x, head.x - 0.75f, 0.1f);
    EXPECT_EQ(Place("X-ray/Carriage/Head").y, head.y);
    // Five seconds at that speed would be 7.5 units, but the head itself, not its carriage, has to
    // stop at 2.
    Touch("X-ray/Right", 5);
    EXPECT_NEAR(Place("X-ray/Carriage/Head").x, Place("X-ray").x + 2, 0.06f) << "the end of its region";
}

}  // namespace
