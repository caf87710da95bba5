/*
 * Tries the studio's things with simulated fingers and judges them by which sounds are heard,
 * which sockets are open and which pictures are shown. Studio opens the whole room, whereas tests
 * built directly on StudioTest open a small scene of their own, written as JSON. Putting a thing
 * into a socket changes its path, which is how later steps find it. Many tests call OpenAgain
 * halfway, to show that a state survives a restart as well as the moment it arose.
 */
#include "behaviours/characters/character.h"
#include "behaviours/play/instruments.h"
#include "behaviours/toolkit/effect.h"
#include "engine/draw/video.h"
#include "engine/ui/graphic.h"
#include "heard.h"
#include "visit.h"

namespace {

struct StudioTest : Visit {
    static bool HasNotes(const std::string& thing) {
        return Effect(At<KTEInstantiateParticleSystem>(thing + "/Notes")).IsPlaying();
    }

    // The order matters: girl is built from floor, which must be initialised first.
    static inline const std::string floor = "Things/Floor/", girl = floor + "Singer/Pictures/";
};

// Takes the tambourine out of the singer's left hand after opening, so that each test starts with
// that hand free.
struct Studio : StudioTest {
    void SetUp() override {
        Open("Studio");
        Put(girl + "Left hand/Tambourine", Vector2(-5.5f, 0.5f));
    }
};

TEST_F(Studio, AnInstrumentNeedsBothHandsAndSoundsWhileItIsWorn) {
    Touch(floor + "Flute");
    EXPECT_TRUE(IsHeard("pick_up")) << "whatever lies about answers a tap";
    Touch(Place("Things/Cassette player") + Vector2(0, 0.3f));
    EXPECT_TRUE(IsHeard("knock")) << "and so does what stands there";
    Put(floor + "Flute", girl + "Left hand");
    EXPECT_TRUE(IsHeard("studio/flute"));
    Vector2 mouth = Place(girl + "Mouth") - Place(girl + "Left hand/Flute");
    Vector2 up = At(girl + "Left hand/Flute")->transform->Up();
    // Both vectors have length 1, so the product is the cosine of the angle between them; 0.98
    // allows about 11 degrees.
    EXPECT_GT(up.Dot(mouth.Normalized()), 0.98f) << "it points at her mouth";

    Put(floor + "Guitar", girl + "Accessory");
    EXPECT_TRUE(IsHeard("studio/guitar"));
    EXPECT_TRUE(HasNotes(girl + "Accessory/Guitar"));
    EXPECT_FALSE(IsHeard("studio/flute")) << "it fell";
    // A hand that is needed elsewhere is closed by switching off its socket's collider, so nothing
    // can be put into it.
    EXPECT_FALSE(At<KTSocket>(girl + "Left hand")->Collider()->Enabled());

    OpenAgain();
    Wait(0.2f);
    EXPECT_TRUE(IsHeard("studio/guitar"));
    Put(girl + "Accessory/Guitar", Vector2(-4, 1));
    EXPECT_FALSE(IsHeard("studio/guitar"));
    EXPECT_TRUE(At<KTSocket>(girl + "Left hand")->Collider()->Enabled());
}

TEST_F(StudioTest, AHandIsFreeWhenNobodyNeedsItAnyMore) {
    Open(R"({"use": "people/Girl", "at": [0, 1]},
            {"use": "studio/Instrument", "name": "Guitar", "at": [-5, 1], "picture": "toys/guitar"},
            {"use": "Thing", "name": "Heavy ball", "at": [5, 1], "picture": "toys/ball", "KTETwoHandObject": {}})");
    auto isOpen = [] { return At<KTSocket>("Girl/Pictures/Left hand")->Collider()->Enabled(); };
    Put("Heavy ball", "Girl/Pictures/Right hand");
    EXPECT_FALSE(isOpen());
    Put("Guitar", "Girl/Pictures/Accessory");
    EXPECT_FALSE(IsThere("Girl/Pictures/Right hand/Heavy ball")) << "it fell";
    // The ball closed this hand first and the guitar needs it now. The falling ball must not open
    // it while the guitar is worn.
    EXPECT_FALSE(isOpen());
    Put("Girl/Pictures/Accessory/Guitar", Vector2(-5, 1));
    EXPECT_TRUE(isOpen());
}

TEST_F(StudioTest, AGuitarInAHandStaysThereAndNeedsTheOtherOne) {
    // The socket tags replace the guitar's usual place with the two hands, which makes it a thing
    // held in one hand that needs the other.
    Open(R"({"use": "people/Girl", "at": [0, 1]}, {"use": "studio/Guitar", "at": [-5, 1], "KTDraggableObject": {
               "socketTags": ["Default\\CharLeftHand", "Default\\CharRightHand"]}})");
    std::string hands = "Girl/Pictures/";
    auto isOpen = [&](const char* hand) { return At<KTSocket>(hands + hand)->Collider()->Enabled(); };
    for (auto [hand, otherHand] : {std::pair("Left hand", "Right hand"), std::pair("Right hand", "Left hand")}) {
        Put("Guitar", hands + hand);
        // Restarted while the guitar is held, so the closed hand has to be restored from the saved
        // scene.
        OpenAgain();
        ASSERT_TRUE(IsThere(hands + hand + "/Guitar"));
        EXPECT_FALSE(isOpen(otherHand));
        Put(hands + hand + "/Guitar", Vector2(-5, 1));
        EXPECT_TRUE(isOpen(hand) && isOpen(otherHand));
    }
}

TEST_F(Studio, ADrumIsHeardWhileItsPlayerHasSticks) {
    Put(floor + "Drum", girl + "Accessory");
    EXPECT_FALSE(IsHeard("studio/drum"));
    // The drum alone is silent; the sound begins with the sticks and must end when they are taken
    // away, though the drum stays on.
    Put(floor + "Sticks", girl + "Right hand");
    EXPECT_TRUE(IsHeard("studio/drum"));
    EXPECT_TRUE(HasNotes(girl + "Accessory/Drum"));
    Put(girl + "Right hand/Sticks", Vector2(-4, 1));
    EXPECT_FALSE(IsHeard("studio/drum"));
}

TEST_F(Studio, TwoFingersPlayTogether) {
    Show(At("Piano")->transform);
    Press(Middle("Piano/C"), 0);
    Press(Middle("Piano/E"), 1);
    // Asked while both fingers are still down, so the second key must not have silenced the first.
    EXPECT_TRUE(IsHeard("studio/key_c") && IsHeard("studio/key_e"));
    Release(0);
    Release(1);
}

TEST_F(Studio, ACassettePlaysInItsPlayer) {
    std::string player = "Things/Cassette player/";
    Put(player + "Top/Waltz", player + "Slot");
    EXPECT_TRUE(IsHeard("music/kitchen"));
    Take(player + "Top/March");
    CarryTo(player + "Slot");
    Drop();
    // The march is offered to a slot that already holds the waltz; it must neither enter nor start
    // its music.
    EXPECT_FALSE(IsHeard("music/playroom")) << "there is room for one";
    OpenAgain();
    EXPECT_TRUE(IsHeard("music/kitchen")) << "it plays on";
    Put(player + "Slot/Waltz", Vector2(-4, 1));
    EXPECT_FALSE(IsHeard("music/kitchen"));
    // Out of the player, the cassette lies on the floor and must show its own picture there.
    EXPECT_EQ(At<SpriteRenderer>(floor + "Waltz/Pictures")->GetSprite()->name, "studio/cassette_waltz");
}

TEST_F(StudioTest, APlayerRefusesCassettesOfAnother) {
    Open(R"({"use": "studio/CassettePlayer", "name": "Mine", "at": [-4, 2]},
            {"use": "studio/CassettePlayer", "name": "Yours", "at": [4, 2]})");
    Put("Mine/Top/March", "Yours/Slot");
    EXPECT_FALSE(IsThere("Yours/Slot/March"));
    EXPECT_FALSE(IsHeard("music/playroom"));
}

TEST_F(Studio, AFilmFillsTheScreenAfterTwoQuickTaps) {
    std::string screen = "Things/Television table/Television/Screen";
    auto film = At<VideoPlayer>(screen);
    Touch(screen);
    EXPECT_TRUE(film->IsPlaying());
    // A pause of 1.2 seconds makes the next tap a single one, which stops the film. Taps 0.3
    // seconds apart still count as a pair.
    Wait(1.2f);
    Touch(screen);
    EXPECT_FALSE(film->IsPlaying());
    // This tap follows the stopping one at once: it starts the film again and makes it fill the
    // screen.
    Touch(screen);
    EXPECT_TRUE(film->IsPlaying());
    EXPECT_TRUE(IsThere(screen + "/Over the film"));
    Touch(Vector2(Camera::Main()->ViewportToWorld({0.95f, 0.91f})));  // the cross in the corner
    EXPECT_FALSE(IsThere(screen + "/Over the film"));
    EXPECT_TRUE(film->IsPlaying());

    Wait(1.2f);
    Touch(screen);
    Wait(0.3f);
    Touch(screen);
    EXPECT_TRUE(IsThere(screen + "/Over the film"));
    // Waits for the length of the clip and a little more; the large picture must close by itself.
    Wait(film->clip->Length() + 0.5f);
    EXPECT_FALSE(IsThere(screen + "/Over the film")) << "it is over";

    auto hidden = At<KTDraggableObject>(floor + "Drummer");
    Wait(1.2f);
    Touch(screen);
    Wait(0.3f);
    Touch(screen);
    // Presses where the drummer stands behind the film; the large picture has to keep the finger
    // from reaching him.
    Press(hidden->Physics()->DraggableCollider()->GetBounds().center);
    Move(Finger() + Vector2(0, 1), 10);
    EXPECT_FALSE(hidden->IsMoving());
    Release();
}

TEST_F(Studio, ATelephoneSpeaksAtAnEar) {
    for (auto& phone : {"Telephone table/Telephone/Cradle/Receiver", "Telephone table/Charger/Cradle/Mobile phone",
                        "Wall phone/Cradle/Receiver"}) {
        // Either voice will do, as the test asks only whether the telephone speaks.
        auto speaks = [] { return IsHeard("studio/talking_low") || IsHeard("studio/talking_high"); };
        Take(std::string("Things/") + phone);
        EXPECT_FALSE(speaks()) << phone;
        // The receiver is merely held at her head here; it has to fall silent as soon as it is
        // dropped.
        CarryTo(girl + "Hat");
        EXPECT_TRUE(speaks()) << phone;
        Drop();
        EXPECT_FALSE(speaks()) << phone;
    }
}

TEST_F(Studio, APhotoShowsWhomTheCameraSawAlsoAfterARestart) {
    std::string camera = floor + "Camera", photo = "Things/Back/Photo";
    // Carries the camera to the singer's head and on to an empty place, then lets it go. The
    // newest photo is then expected at the same path each time.
    auto takePhoto = [&] {
        Take(camera);
        CarryTo(girl + "Hat");
        CarryTo(Vector2(-4, 1));
        Drop();
    };
    auto shown = [&] { return At<SpriteRenderer>(photo + "/Pictures/View")->GetSprite(); };
    takePhoto();
    // A picture taken during the game has no file, unlike those that come with the town.
    ASSERT_TRUE(shown()->texture->File().empty()) << "it is none of the town's pictures";
    Vector2 size = shown()->Size();
    // Leaving the app saves the scene without building it again, so the photo on show must survive
    // the saving.
    UseAnotherApp();
    EXPECT_TRUE(shown()) << "it was saved, but not loaded";
    OpenAgain();
    ASSERT_TRUE(shown());
    EXPECT_EQ(shown()->Size(), size);

    Put(photo, girl + "Left hand");
    // Seven rounds use up the stock, so photos lying about have to be used again, while the one in
    // her hand must stay.
    for (int i = 0; i < 7; ++i) {  // more photos than there are
        takePhoto();
        EXPECT_EQ(shown()->Size(), size);
        Put(photo, Vector2(-7, 1));
    }
    EXPECT_TRUE(IsThere(girl + "Left hand/Photo")) << "only what lies about comes out anew";
}

TEST_F(Studio, WhatSomebodyLetsFallOnThePianoAfterARestartStaysThere) {
    std::string conductor = "/Conductor/Pictures/Right hand";
    auto phone = FindThing("Mobile phone");
    // The phone is handed over by code instead of a finger: it must leave its old socket before
    // the hand can receive it.
    phone->LeaveSocket();
    ASSERT_TRUE(At<KTSocket>("Things/Floor" + conductor)->Receive(phone));
    Put("Things/Floor/Conductor", Place("Piano/Top") + Vector2(0, 1));
    OpenAgain();
    // The scene was built anew, so the earlier pointer is replaced before the phone is let fall.
    phone = At<KTDraggableObject>("Piano/Top" + conductor + "/Mobile phone").get();
    phone->LeaveSocket();
    phone->BeginDrop();
    Wait(1);
    OpenAgain();
    EXPECT_TRUE(IsThere("Piano/Top/Mobile phone"));
}

TEST_F(Studio, AClapperClapsEverySecondTime) {
    // DeltaAngle turns an angle such as 359.9 into -0.1, and rounding makes that 0, so a closed
    // lid is not mistaken for an open one.
    auto lid = [] { return std::round(DeltaAngle(0, At(floor + "Clapper/Pictures/Lid")->transform->LocalEuler().z)); };
    for (bool isOpen : {true, false, true}) {
        Touch(floor + "Clapper");
        EXPECT_EQ(lid() != 0, isOpen);
    }
}

TEST_F(Studio, TheBoardKeepsWhatIsDrawnUntilItIsWiped) {
    auto colour = [] { return At<RawImage>("Blackboard/Drawing/Canvas/Picture")->GetTexture()->PixelAt(150, 100); };
    // Draws one stroke through the middle, across the pixel that colour reads. With the sponge
    // chosen, the same stroke wipes.
    auto draw = [] {
        Vector2 middle = Middle("Blackboard/Drawing");
        Press(middle - Vector2(1, 0));
        Move(middle + Vector2(1, 0), 10);
        Release();
        Wait(0.5f);
    };
    Touch("Blackboard/Pink");
    Wait(0.5f);
    draw();
    EXPECT_GT(colour().r, 100);
    OpenAgain();
    EXPECT_GT(colour().r, 100);
    Touch("Blackboard/Sponge");
    Wait(0.5f);
    draw();
    EXPECT_EQ(colour(), Color32(kBlack));

    Touch("Blackboard/White");
    Wait(0.5f);
    // Finger 0 starts at the left and finger 1 at the right, and both then move straight up in
    // turn. A last point shared between them would draw a line through the middle.
    for (int finger : {0, 1}) Press(Middle("Blackboard/Drawing") + Vector2(finger ? 1 : -1, 0), finger);
    for (int finger : {0, 1, 0, 1}) Move(Finger(finger) + Vector2(0, 0.2f), 2, finger);
    for (int finger : {1, 0}) Release(finger);
    EXPECT_EQ(colour(), Color32(kBlack)) << "two fingers draw no line between them";
}

}  // namespace
