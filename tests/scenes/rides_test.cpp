/*
 * Plays the rides through simulated touches and checks what can then be seen: who sits where, how
 * far something has moved, which picture is shown. Objects are found by their path in the scene,
 * and a person's path changes when they sit down or get up, so the steps of a test build on one
 * another and can't be reordered freely. Many tests call OpenAgain halfway and look things up
 * anew, because they are about which state a restart keeps, finishes or drops. Two of the helpers
 * advance the game themselves, so calling them also uses up game time.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/things/data_holder.h"
#include "core/objects/camera_manager.h"
#include "engine/device/device.h"
#include "engine/draw/sprite.h"
#include "engine/particles/particle_system.h"
#include "locations/amusement/tickets.h"
#include "visit.h"

namespace {

// The helpers find their object by path on each call and keep nothing between calls, so they also
// work after OpenAgain, provided the path names where the object is by then.
struct RidesTest : Visit {
    static bool Sits(const std::string& person) {
        return At<KTECharacterController>(person)->charState() == CharState::Sitting;
    }

    static Ref<Sprite> SpriteOf(const std::string& path) { return At<SpriteRenderer>(path)->GetSprite(); }

    // Runs the game for the given number of frames and looks the path up after each one, so the
    // object must not change its parent meanwhile. The search starts at 0, so something that stays
    // below the ground line gives 0 and not its real height.
    static float HighestWithin(int frames, const std::string& path) {
        float highest = 0;
        for (int frame = 0; frame < frames; ++frame) {
            Frame::Advance(1);
            highest = std::max(highest, Place(path).y);
        }
        return highest;
    }

    static void TakeACall() {  // the town pauses for a frame
        Device::ReportPause(true);
        Frame::Advance();
        Device::ReportPause(false);
        // Whatever the end of the pause sets off gets time to happen before the caller checks.
        Wait(1);
    }
};

// The heights fit a circle of radius 2.7 turned by a sixth for each accepted tap. Three taps give
// 2.7 * (1 - cos 180°) = 5.4, the top, and the fourth gives 2.7 * (1 - cos 240°) = 4.05, which is
// expected after the restart.
TEST_F(RidesTest, TheWheelCarriesAndPhotographsWhoeverRides) {
    std::string wheel = "Things/Big wheel/", booth = "Things/Wheel photos/";
    Open("Wheel square");
    Put("Things/Floor/Wheel rider", wheel + "Gondola 0/Seat");
    ASSERT_TRUE(IsThere(wheel + "Gondola 0/Seat/Wheel rider"));
    EXPECT_TRUE(Sits(wheel + "Gondola 0/Seat/Wheel rider"));
    float below = Place(wheel + "Gondola 0").y;
    Touch(booth + "Fetch");
    EXPECT_FALSE(SpriteOf(booth + "Screen")) << "nobody has ridden yet";
    // Were both taps counted, six sixths would bring the gondola back to the bottom and the height
    // check below would fail. The wait has to outlast one step, or the next round's first tap
    // would be ignored too.
    for (int step = 0; step < 3; ++step) {
        Touch(wheel + "Go");
        Touch(wheel + "Go");  // the wheel ignores a second tap
        Wait(3.5f);
    }
    EXPECT_NEAR(Place(wheel + "Gondola 0").y, below + 5.4f, 0.1f) << "at the top";
    Touch(booth + "Fetch");
    auto photo = SpriteOf(booth + "Screen");
    ASSERT_TRUE(photo);
    // The screen keeps its sprite and only the sprite's name changes, so this shows that printing
    // goes by the name. The old name has to be put back before the next print, which is expected
    // to succeed.
    std::string name = std::exchange(photo->name, "transparent");
    Touch(booth + "Print");
    Wait(1);
    EXPECT_FALSE(At(booth + "Tray")->Within<KTDraggableObject>()) << "an empty screen isn't printed";
    photo->name = name;
    Touch(booth + "Print");
    Wait(1);
    auto sheets = At(booth + "Tray")->AllWithin<KTDraggableObject>();
    // Exactly one sheet also proves that the refused print didn't deliver one late.
    ASSERT_EQ(sheets.size(), 1u);
    EXPECT_EQ(sheets[0]->Sprites()->MainSprite()->GetSprite(), photo);
    Touch(wheel + "Go");
    Wait(1);
    // The restart comes one second into a step, so the wheel is saved between two resting places.
    // It must come back at the end of that step, not where it was and not where it started.
    OpenAgain();
    EXPECT_TRUE(Sits(wheel + "Gondola 0/Seat/Wheel rider"));
    // The lossy scale includes the scales of all parents, so it tells whether the person still
    // looks the same size inside the gondola, whatever their local scale is.
    EXPECT_NEAR(At<Transform>(wheel + "Gondola 0/Seat/Wheel rider")->LossyScale().x, 1, 0.01f) << "as large as before";
    EXPECT_NEAR(Place(wheel + "Gondola 0").y, below + 4.05f, 0.1f) << "it has arrived meanwhile";
    Put(wheel + "Gondola 0/Seat/Wheel rider", Vector2(1, 0.7f));
    ASSERT_TRUE(IsThere("Things/Floor/Wheel rider"));
    EXPECT_FALSE(Sits("Things/Floor/Wheel rider"));
    EXPECT_NEAR(At<Transform>("Things/Floor/Wheel rider")->LossyScale().x, 1, 0.01f);
    // Counted again after the restart: the printed sheet is kept and isn't doubled.
    EXPECT_EQ(At(booth + "Tray")->AllWithin<KTDraggableObject>().size(), 1u);
}

TEST_F(RidesTest, TheWheelShinesWhenSomebodyComesFromTheCableCar) {
    std::string wheel = "Things/Big wheel/";
    Open("Wheel square");
    Put("Things/Floor/Wheel rider", "Cable car/Seat");
    // The passenger is seated by the restart and not by a touch, so the wheel has to recognise
    // where they come from without having seen them get in.
    OpenAgain();
    EXPECT_TRUE(Sits("Cable car/Seat/Wheel rider"));

    // Read before the passenger moves, as the colour to differ from. The test doesn't settle which
    // colour the lamp takes, only that it leaves this one.
    Color rests = At<SpriteRenderer>(wheel + "Lamp")->GetColor();
    Take("Cable car/Seat/Wheel rider");
    CarryTo(wheel + "Gondola 3/Seat");
    Release();
    Frame::Advance(3);
    EXPECT_NE(At<SpriteRenderer>(wheel + "Lamp")->GetColor(), rests) << "whichever it is";
}

TEST_F(RidesTest, TheCableCarTakesWhoeverSitsInIt) {
    Open("Wheel square", {"Roller coaster"});
    Put("Things/Floor/Wheel rider", "Cable car/Seat");
    ASSERT_TRUE(Sits("Cable car/Seat/Wheel rider"));
    Touch("Cable car/Front");
    // The loop has no limit of its own: it ends when the room changes or the passenger loses the
    // seat. Checking in each frame catches someone who gets up for a moment during the departure.
    while (Room() == "Wheel square") {
        ASSERT_TRUE(Sits("Cable car/Seat/Wheel rider")) << "as long as it is seen";
        Frame::Advance();
    }
    Wait(2);
    EXPECT_EQ(Room(), "Roller coaster");
    // With two rooms open, the path starts with the room's name, which proves that the passenger
    // has moved into the other room and isn't merely out of the seat.
    EXPECT_TRUE(IsThere("Roller coaster/Things/Floor/Wheel rider"));
}

TEST_F(RidesTest, AGrownUpLeavesARideAsLargeAsBefore) {
    Open("Wheel square");
    // Each round ends with the keeper back on the floor, where the next one picks them up. The
    // restart in between makes the seated size come from the save before they get off.
    for (std::string seat : {"Cable car/Seat", "Things/Big wheel/Gondola 0/Seat"}) {
        Put("Things/Floor/Wheel keeper", seat);
        OpenAgain();
        Put(seat + "/Wheel keeper", Vector2(1, 0.7f));
        EXPECT_NEAR(At<Transform>("Things/Floor/Wheel keeper")->LossyScale().x, 1, 0.01f) << seat;
    }
}

TEST_F(RidesTest, TheCarouselHaltsAndGoesOnWhereItWas) {
    // The position of this one animal stands for the turning of the whole carousel. It is the
    // animal's path, while the passenger is the person in its saddle.
    std::string carousel = "Things/Carousel/", duck = carousel + "Animals/2";
    Open("Carousel");
    Put("Things/Floor/Duck lover", duck + "/Saddle");
    Wait(1);
    Vector2 home = Place(duck);
    EXPECT_TRUE(Sits(duck + "/Saddle/Duck lover"));
    Touch(carousel + "Post/Go");
    Wait(2);
    EXPECT_GT(Distance(Place(duck), home), 1);
    Touch(carousel + "Post/Stop");
    // A short time to come to rest, so that the noted place is where it really halts.
    Wait(0.2f);
    Vector2 halted = Place(duck);
    Touch(carousel + "Post/Lever");
    Wait(1);
    EXPECT_LT(Distance(Place(duck), halted), 0.05f) << "the lever alone doesn't start it";
    Touch(carousel + "Post/Go");
    // Looked at so soon after the start, the animal must still be near the halting place. Had the
    // carousel begun again from its first position, it would show here as a jump.
    Wait(0.1f);
    EXPECT_LT(Distance(Place(duck), halted), 1);
    Wait(1);
    OpenAgain();
    // Noted after the restart, so the distance below can only come from turning that goes on by
    // itself, without another touch of the Go button.
    Vector2 underWay = Place(duck);
    EXPECT_TRUE(Sits(duck + "/Saddle/Duck lover"));
    Wait(2);
    EXPECT_GT(Distance(Place(duck), underWay), 0.5f) << "it still turns after a restart";
    Touch(carousel + "Post/Stop");
    Wait(0.2f);
    halted = Place(duck);
    OpenAgain();
    EXPECT_LT(Distance(Place(duck), halted), 0.05f);
    Touch(carousel + "Post/Go");
    Wait(0.1f);
    EXPECT_LT(Distance(Place(duck), halted), 0.5f);
    Wait(2);
    EXPECT_GT(Distance(Place(duck), halted), 0.5f);
    Touch(carousel + "Post/Stop");
    Put(duck + "/Saddle/Duck lover", Vector2(4, 0.5f));
    EXPECT_FALSE(Sits("Things/Floor/Duck lover"));
    // A negative horizontal scale would show her mirrored, so the sign matters here and not just
    // the size.
    EXPECT_GT(At<Transform>("Things/Floor/Duck lover")->LossyScale().x, 0) << "she looks the right way";

    Touch(carousel + "Post/Go");
    auto girl = Take("Things/Floor/Duck lover");
    Vector2 end = Place("Things/Carousel") + Vector2(2.85f, 1.5f);
    CarryTo(end);
    // An animal counts as turning while it is squeezed to less than 0.4 of its width near the
    // right end, where the finger waits. The sign is dropped because the scale may lie on either
    // side of zero.
    auto isTurning = [&] { return std::abs(At(duck)->transform->LocalScale().x) < 0.4f && Place(duck).x > end.x - 1; };
    WaitUntil(isTurning, 10);
    // She is let go at the moment the animal is narrowest, when a size worked out from the
    // parent's scale is most easily wrong. Her own world scale must be 1 all the same, facing
    // either way.
    Release();
    Wait(1);
    ASSERT_TRUE(girl->HaveASocketParent());
    EXPECT_NEAR(std::abs(girl->transform->LossyScale().x), 1, 0.01f) << "also when it turned just then";
    WaitUntil(isTurning, 10);
    // Halting here puts the squeezed scale into the save, so after the restart she gets off an
    // animal that is still narrow.
    Touch(carousel + "Post/Stop");
    OpenAgain();
    Put(duck + "/Saddle/Duck lover", Vector2(4, 0.5f));
    EXPECT_NEAR(At<Transform>("Things/Floor/Duck lover")->LossyScale().x, 1, 0.01f) << "also after a restart";
}

TEST_F(RidesTest, WhatIsLetGoOnTheCarouselsRoofSlidesDown) {
    Open("Carousel");
    Vector2 roof = Place("Things/Carousel/Slope");
    for (std::string person : {"Little whale", "Duck lover"}) {
        // One spot left of the slope's middle, one near it and one to the right, so that no part
        // of the roof holds anybody. The person is found by name each time, since the path after
        // the last slide isn't certain.
        for (Vector2 beside : {Vector2(-1, 0.2f), Vector2(0.3f, 0.1f), Vector2(1, 0.8f)}) {
            Put(GameObject::Find(person)->Path(), roof + beside);
            Wait(2);
            ASSERT_LT(Place(person).y, 2) << person << " at " << beside.x << ", " << beside.y;
        }
    }
}

TEST_F(RidesTest, ABalloonThatIsLetGoRises) {
    Open("Carousel");
    auto balloon = Take("Things/Floor/Bubble popper/Pictures/Left hand/Popper's balloon");
    CarryTo(Place("Things") + Vector2(7.5f, 3.4f));
    Release();
    Wait(3);
    EXPECT_GT(balloon->WorldPosition().y, 4);
    // The speed is noted before the switch to another app, so the check below shows that coming
    // back doesn't slow the balloon down.
    float speed = balloon->Physics()->Velocity().y;
    UseAnotherApp();
    Wait(0.1f);
    EXPECT_GE(balloon->Physics()->Velocity().y, speed) << "and rises on";
}

TEST_F(RidesTest, TheCoasterBringsEverybodyBackWithAPhoto) {
    std::string seat = "Train/1/Seat/", go = "Things/Coaster/Post/Go", booth = "Things/Coaster photos/";
    Open("Roller coaster");
    Put("Things/Floor/Brave boy", "Train/1/Seat");
    ASSERT_TRUE(IsThere(seat + "Brave boy"));
    EXPECT_TRUE(Sits("Train/3/Seat/Early rider")) << "the train never starts empty";
    EXPECT_TRUE(IsThere("Station/Lit"));
    EXPECT_EQ(SpriteOf("Station/Seats")->GetName(), "rides/seats_2");
    Vector2 station = Place("Train/1");
    Touch(go);
    // The 390 frames have to cover the whole ride and not only the climb, because the next line
    // expects the train back in the station.
    EXPECT_GT(HighestWithin(13 * 30, "Train/1"), station.y + 5);
    EXPECT_LT(Distance(Place("Train/1"), station), 0.1f);
    ASSERT_TRUE(IsThere(seat + "Brave boy"));
    EXPECT_TRUE(Sits(seat + "Brave boy")) << "also after he was out of sight";
    EXPECT_TRUE(SpriteOf(booth + "Screen"));
    EXPECT_FALSE(IsThere(booth + "Smile")) << "it was taken";
    // A pause must not clear the photo or unseat anyone, whether the train stands, as here, or is
    // under way, as further down.
    TakeACall();
    EXPECT_TRUE(SpriteOf(booth + "Screen"));
    EXPECT_TRUE(Sits(seat + "Brave boy"));
    EXPECT_TRUE(IsThere("Train/3/Lantern"));
    Touch(go);
    Wait(3);
    EXPECT_TRUE(At<KTCMallSoundManager>("Train/Joy")->IsPlaying());
    TakeACall();
    EXPECT_TRUE(At<KTCMallSoundManager>("Train/Joy")->IsPlaying());
    EXPECT_GT(Distance(Place("Train/1"), station), 1) << "the ride goes on";
    // Unlike the wheel, which finishes its step, and the carousel, which keeps turning, a ride cut
    // short by a restart ends in the station with its passengers seated.
    OpenAgain();
    ASSERT_TRUE(IsThere(seat + "Brave boy"));
    EXPECT_TRUE(Sits(seat + "Brave boy"));
    EXPECT_LT(Distance(Place("Train/1"), station), 0.1f);
    // Both passengers have to leave before the last check, which expects the station's light to be
    // off once the train is empty.
    Put("Train/3/Seat/Early rider", Vector2(-5, 0.5f));
    Put(seat + "Brave boy", Vector2(2.7f, 0.5f));
    EXPECT_FALSE(Sits("Things/Floor/Brave boy"));
    EXPECT_FALSE(IsThere("Station/Lit"));
}

TEST_F(RidesTest, WhoWasThrownOutOfTheCoasterIsBackInTheirSeat) {
    Open("Roller coaster");
    // Drops her into the bin and then moves the view back to the train.
    auto throwAway = [] {
        Put("Train/3/Seat/Early rider", Middle("Things/Bin"));
        GoTo("Roller coaster", Place("Train/3").x);
    };
    throwAway();
    Wait(32);
    EXPECT_TRUE(Sits("Train/3/Seat/Early rider"));
    throwAway();
    // Her seat is filled while she is away, which forces the other outcome: she can't go back to
    // it and must turn up elsewhere in the station.
    Put("Things/Floor/Coaster fan", "Train/3/Seat");
    Wait(32);
    EXPECT_TRUE(Sits("Train/3/Seat/Coaster fan"));
    EXPECT_TRUE(IsThere("Things/Back/Early rider")) << "the seat is taken, so she stands in the station";
}

TEST_F(RidesTest, TheMascotWavesAtWhomItMeets) {
    std::string mascot = "Things/Floor/Mascot/";
    Open("Wheel square");
    Wait(2);
    // The resting height after two seconds of settling. Every later check of the gloves is
    // measured against it.
    float hangs = Place(mascot + "Left glove").y;
    auto held = Take("Things/Floor/Mascot");
    // Carrying it far to and fro swings the arms. The limits of 2.2 and 3.2 make sure that neither
    // arm nor glove is left behind.
    for (float x : {2.f, 7.f, 3.f}) {
        CarryTo(Vector2(x, 3));
        for (auto& [part, reach] : {std::pair("Left arm", 2.2f), std::pair("Left glove", 3.2f)})
            EXPECT_LT(Distance(Vector2(held->transform->FindChild(part)->Position()), held->WorldPosition()), reach)
                << "it keeps its " << part;
    }
    CarryTo(Vector2(7, 5));
    Drop();
    EXPECT_LT(held->WorldPosition().y, 2) << "it comes down";
    Put(held->gameObject->Path(), Vector2(7.9f, 1));
    Wait(2);
    EXPECT_NEAR(Place(mascot + "Left glove").y, hangs, 0.3f);
    Take("Things/Floor/Mascot's friend");
    // The friend is held just beside and below the waving spot, still on the finger, and only the
    // left hand is expected to answer.
    CarryTo(Place(mascot + "Left wave") - Vector2(0.3f, 1));
    EXPECT_GT(HighestWithin(90, mascot + "Left glove"), hangs + 1);
    EXPECT_NEAR(Place(mascot + "Right glove").y, hangs, 0.2f) << "with this hand alone";
    CarryTo(Vector2(0, 0.5f));
    Drop();
    Wait(4);
    EXPECT_NEAR(Place(mascot + "Left glove").y, hangs, 0.2f);
    OpenAgain();
    Wait(2);
    EXPECT_NEAR(Place(mascot + "Left glove").y, hangs, 0.2f) << "its arms still hang";
    Take("Things/Floor/Mascot's friend");
    CarryTo(Place(mascot + "Left wave") - Vector2(0.3f, 1));
    Wait(1);
    // Makes sure the arm is really up, as otherwise the restart wouldn't catch the mascot in the
    // middle of a wave.
    ASSERT_GT(Place(mascot + "Left glove").y, hangs + 0.5f);
    OpenAgain();  // while the mascot waves
    Wait(2);
    EXPECT_NEAR(Place(mascot + "Left glove").y, hangs, 0.2f);
    Take("Things/Floor/Mascot's friend");
    CarryTo(Place(mascot + "Left wave") - Vector2(0.3f, 1));
    // The friend stays at the waving spot while the mascot itself is lifted, so the wave ends
    // while the body is being held.
    Release();
    held = Take("Things/Floor/Mascot");
    Wait(3);  // it stops waving meanwhile
    EXPECT_LT(Distance(Vector2(held->transform->FindChild("Left glove")->Position()), held->WorldPosition()), 3.2f);
}

TEST_F(RidesTest, NobodyVanishesBehindTheMascot) {
    Open(R"({"use": "rides/Mascot", "at": [0, 1]}, {"use": "people/Boy", "at": [5, 0.6]})");
    auto boy = At<KTDraggableObject>("Boy");
    // Dropped from above onto the spot where the mascot stands, he must end up where a finger can
    // still find him.
    Put("Boy", Vector2(0, 6.5f));
    Wait(1);
    EXPECT_TRUE(TouchPlaceOf(boy.get())) << boy->WorldPosition().x;
}

TEST_F(RidesTest, NightComesEverywhereAndGoesAgain) {
    Open("Wheel square", {"Carousel", "Roller coaster", "Games street"});
    std::string ground = "Games street/Ground", tower = "Games street/Things/Tower";
    // By day these renderers have no shared material at all, so having one is enough to tell that
    // it is night.
    auto isNight = [](const std::string& path) { return bool(At<SpriteRenderer>(path)->SharedMaterial()); };
    EXPECT_FALSE(isNight(ground));
    Touch("Things/Sun and moon");
    Wait(1);
    for (auto& room : {"Wheel square/", "Carousel/", "Roller coaster/", "Games street/"}) {
        EXPECT_TRUE(IsThere(room + std::string("Lights/Sky/Moon")));
        EXPECT_FALSE(IsThere(room + std::string("Sun")));
    }
    EXPECT_TRUE(isNight(ground));
    EXPECT_TRUE(isNight(tower));
    OpenAgain();
    Wait(1);
    EXPECT_FALSE(isNight(ground));
    EXPECT_FALSE(isNight(tower)) << "a day begins by day";
    Touch("Things/Sun and moon");
    // Night is switched on in one room and off in another, which works only if the rooms share one
    // state instead of each keeping its own.
    Touch("To the carousel");
    Wait(1);
    Touch("Carousel/Things/Sun and moon");
    Wait(1);
    EXPECT_FALSE(isNight(tower));
    EXPECT_TRUE(IsThere("Wheel square/Sun"));
    EXPECT_FALSE(IsThere("Wheel square/Lights/Sky"));
    // This tap brings night, and the restart follows at once without a wait, so a half-finished
    // change could end up in the save.
    Touch("Carousel/Things/Sun and moon");
    OpenAgain();
    EXPECT_FALSE(isNight(tower)) << "also when the game is closed right after the tap";
}

TEST_F(RidesTest, AFullTrainWithItsLanternAndNothingInAnyHand) {
    std::string hand = "/Pictures/Left hand";
    Open("Roller coaster");
    // Frees the third seat, so that the three people seated below fill the train exactly.
    Put("Train/3/Seat/Early rider", Vector2(8, 0.4f));
    Touch("Train/3/Lantern");
    Touch("Things/Balloon pot");
    OpenAgain();
    Wait(2);
    EXPECT_LT(Place(PathOf("Pink balloon")).y, 1.5f) << "it waits beside the pot";
    PutNext("Things/Balloon pot", Middle("Things/Floor/Coaster fan" + hand));
    ASSERT_EQ(At<KTSocket>("Things/Floor/Coaster fan" + hand)->Count(), 1);
    EXPECT_TRUE(At<KTSocket>("Things/Floor/Coaster fan" + hand)
                    ->FirstChild()
                    ->Get<KTEDataHolder>()
                    ->strings.starts_with("\u00ff\u00d8"))
        << "how it looks is noted";
    Put("Things/Floor/Coaster fan", "Train/2/Seat");
    EXPECT_EQ(At<KTSocket>("Train/2/Seat/Coaster fan" + hand)->Count(), 0) << "she holds on";
    Put("Things/Floor/Coaster driver", "Station/Next");
    ASSERT_TRUE(IsThere("Station/Next/Coaster driver"));
    Put("Things/Floor/Brave boy", "Train/1/Seat");
    Put("Station/Next/Coaster driver", "Train/3/Seat");
    // Whether somebody can be set down at the waiting place is read from its collider. It closes
    // when seats 1, 2 and 3 are taken, stays closed over a restart and opens as soon as one
    // passenger leaves.
    auto isOpen = [] { return At<KTSocket>("Station/Next")->Collider()->Enabled(); };
    EXPECT_FALSE(isOpen()) << "nobody else can get in";
    OpenAgain();
    EXPECT_FALSE(isOpen());
    EXPECT_TRUE(IsThere("Train/3/Lantern/On"));
    Put("Train/2/Seat/Coaster fan", Vector2(-6, 0.4f));
    EXPECT_TRUE(isOpen());
    EXPECT_TRUE(At<KTSocket>("Things/Floor/Coaster fan" + hand)->Collider()->Enabled()) << "she can take things again";
}

TEST_F(RidesTest, ALightManagerBringsNightToTheRoomsWithoutOne) {
    Open(R"({"name": "Lights", "KTCVimble1LightManager": {"lightMaterial": "rides/Night"}},
            {"use": "Thing", "name": "Ball", "at": [0, 1], "picture": "toys/ball"})",
         {"Bedroom"});
    auto ball = At<KTDraggableObject>("Ball")->Sprites()->MainSprite();
    for (bool isNight : {true, false}) {
        // There is no switch to touch in this scene, so the method is called by its name. The
        // first call brings night and the second one day, also in the other room.
        At("Lights")->SendMessage("SetMaterials");
        EXPECT_EQ(bool(ball->SharedMaterial()), isNight);
        EXPECT_EQ(bool(At<SpriteRenderer>("Bedroom/Things/Shelf")->SharedMaterial()), isNight);
    }
}

TEST_F(RidesTest, AMaterialForTheDayIsThereBeforeTheFirstNight) {
    // Here a material is set for the day as well, so unlike in the tests above, having one doesn't
    // mean that it is night. Nothing is called first: it must be there from the start.
    Open(R"({"name": "Lights", "KTCVimble1LightManager": {
                "defaultMaterial": {"type": "Material", "shader": "Sprites/Default"}, "lightMaterial": "rides/Night"}},
            {"name": "Ball", "picture": "toys/ball"})");
    EXPECT_TRUE(At<SpriteRenderer>("Ball")->SharedMaterial());
}

TEST_F(RidesTest, StardustGoesWithItsRainbow) {
    Open("Carousel");
    Touch("Rain cloud");
    Wait(2);
    auto stardust = [] { return At("Rainbow")->AllWithin<ParticleSystem>().size(); };
    // The stroke begins left of the arc's middle, and the view is moved there first so that the
    // finger can reach it.
    Vector2 sky = Middle("Rainbow/Arc") - Vector2(5.5f, 0);
    GoTo("Carousel", sky.x);
    Press(sky);
    Move(sky + Vector2(0.5f, 0.5f), 10);
    EXPECT_EQ(stardust(), 1u);
    WaitUntilGone("Rainbow", 14);
    // The finger stays down until the rainbow has gone, so the stroke outlives what it was drawn
    // on. The next rainbow must still start without stardust.
    Release();
    Touch("Rain cloud");
    Wait(1);
    EXPECT_EQ(stardust(), 0u) << "nobody has drawn on this one";
}

TEST_F(RidesTest, WhoIsSetDownOnTheMatLaughsAsWhoeverFallsThere) {
    Open("Roller coaster");
    std::string mat = "Things/Soft mat/Top", fan = "/Coaster fan";
    // From 1 above she falls onto the mat, while from 0.1 below its top she is set straight onto
    // it. Both ways must have the same effect.
    for (float height : {1.f, -0.1f}) {
        auto face = At<KTECharacterController>("Things/Floor" + fan)->Face();
        // Set before each landing, because otherwise the second round could pass with the laugh
        // left over from the first.
        face->UpdateFace(KTEEmotions::Sad);
        Put("Things/Floor" + fan, Place(mat) + Vector2(0, height));
        ASSERT_TRUE(IsThere(mat + fan)) << height;
        EXPECT_EQ(face->CurrentMood(), KTEEmotions::Laugh) << "from " << height;
        EXPECT_TRUE(At(mat)->Within<ParticleSystem>()) << "no stars from " << height;
        Put(mat + fan, Vector2(-6, 0.4f));
    }
}

TEST_F(RidesTest, EveryTapShootsAStar) {
    Open("Roller coaster");
    // The stars come half a second apart and three are counted together, so each lasts longer than
    // one second. The last one must be gone 3.5 seconds after its shot.
    for (int shots = 1; shots <= 3; ++shots) {
        Touch("Things/Star cannon");
        EXPECT_EQ(At("Things/Star cannon/Muzzle")->transform->ChildCount(), shots);
        Wait(0.5f);
    }
    Wait(3);
    EXPECT_EQ(At("Things/Star cannon/Muzzle")->transform->ChildCount(), 0);
}

TEST_F(RidesTest, TheWindLiftsAndLetsDown) {
    Open("Carousel", {"Wheel square"});
    std::string seat = "Things/Wind tunnel/Seat";
    auto boy = Take("Things/Floor/Bubble popper");
    CarryTo(seat);
    Release();
    float highest = 0;
    // Follows him by pointer and not with HighestWithin, because that needs a fixed path and his
    // changes when he leaves the seat.
    for (int frames = 0; frames < 150; ++frames) {
        Frame::Advance(1);
        highest = std::max(highest, boy->WorldPosition().y);
    }
    EXPECT_GT(highest, Place(seat).y + 2.5f);
    EXPECT_EQ(At<KTSocket>(seat)->Count(), 0);
    // Asks for his path each time, since he may have landed anywhere. It relies on the pointer
    // from the beginning, so it is used only before the restart.
    auto blowAgain = [&] {
        Take(boy->gameObject->Path());
        CarryTo(seat);
        Release();
        Wait(1);
    };
    blowAgain();
    GoTo("Wheel square", Place("Wheel square").x);
    Wait(6);
    Check("going away while he flies");
    GoTo("Carousel", Place("Carousel").x);
    Wait(3);
    blowAgain();
    GoTo("Carousel", Place("Carousel").x - 12);
    for (int half = 0; half < 12; ++half) {
        Wait(0.5f);
        Check("looking at the other end while he flies");
    }
    GoTo("Carousel", Place("Carousel").x);
    Wait(3);
    EXPECT_EQ(At<KTSocket>(seat)->Count(), 0);
    blowAgain();
    // One second after he was set into the wind he is still the tunnel's concern, and the restart
    // must not leave him bound to it.
    OpenAgain();
    Wait(4);
    Put(GameObject::Find("Bubble popper")->Path(), Vector2(6, 0.5f));
    EXPECT_TRUE(IsThere("Things/Floor/Bubble popper")) << "nobody is kept by a restart";
}

TEST_F(RidesTest, AWonToyGoesHome) {
    std::string machine = "Things/Prize machine/", shelf = "Bedroom/Things/Shelf/Surface";
    Open("Prize hall", {"Games street", "Bedroom"});
    Wait(2);
    auto roll = At<KTSocket>("Games street/Things/Hoops/Panel/Roll");
    auto ticket = roll->FirstChild();
    ASSERT_TRUE(KTCVimble1GameTicket::TrySetTicketValue(ticket, 1));
    // The ticket is taken straight off the roll, without playing for it, and leaves that socket
    // before the slot receives it, so it is never in two sockets at once.
    roll->ForceRemove(ticket);
    At<KTSocket>(machine + "Slot")->Receive(ticket);
    Wait(3);
    Touch(machine + "1/Price");
    Wait(1);
    Put(machine + "Tray/Chick", shelf);
    OpenAgain();
    EXPECT_TRUE(IsThere(shelf + "/Chick"));
}

}  // namespace
