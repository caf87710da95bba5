/*
 * Runs beauty contests on three stages and plays with the salon and the prop room around them.
 * Three people who step up are enough to start a count; it shows the score boards, hides the way
 * to the street, lifts one winner and hands out prizes, and several tests break it off at
 * different points to see that nothing stays locked. Others use the hair machine, lifts, turning
 * shelves and the like. OpenAgain, GoTo and UseAnotherApp serve as interruptions, so a state may
 * not depend on its animation having ended.
 */
#include "beckons.h"
#include "behaviours/characters/character.h"
#include "behaviours/machines/elevator.h"
#include "behaviours/toolkit/effect.h"
#include "engine/scene/content.h"
#include "heard.h"
#include "visit.h"

namespace {

struct ContestTest : Visit {
    // Expects the three on the floor of the contest stage. Filling the last place starts the count
    // without a touch on Play.
    static void StepUp() {
        Put("Things/Floor/Hopeful", "Things/Contest/Left/Platform/Place");
        Put("Things/Floor/Shy one", "Things/Contest/Middle/Platform/Place");
        Put("Things/Floor/Show-off", "Things/Contest/Right/Platform/Place");
    }

    static constexpr const char* kStages[] = {"Left", "Middle", "Right"};
    // The path includes the room, so this also answers while the visitor is on the street.
    static bool IsCounting() { return IsThere("Contest stage/Things/Contest/Boards"); }
    static int Prizes() {
        int prizes = 0;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
            // Looks at the beginning of the name, so Crown with something after it counts, while
            // the plain Crown doesn't.
            for (auto* prize : {"Crown", "Trophy", "Bouquet", "Blue sash", "Pink sash"})
                prizes += thing->GetName().starts_with(prize) && thing->GetName() != "Crown" &&
                          thing->gameObject->ActiveInHierarchy();
        }
        return prizes;
    }
};

TEST_F(ContestTest, ThreeStepUpAndOneIsCrowned) {
    Open("Contest stage", {"Beauty street", "Prop room"});
    EXPECT_EQ(Prizes(), 0);
    // With empty stages Play starts nothing; the platform beckons instead.
    Touch("Things/Contest/Play");
    EXPECT_TRUE(Beckons(At("Things/Contest/Left/Platform"))) << "somebody has to stand there";
    std::vector<Ref<KTDraggableObject>> props;
    for (std::string path :
         {"Floor/Announcer/Pictures/Right hand/Announcer's bow", "Floor/Announcer", "Prize table/Surface/Fresh flowers",
          "Prize table/Surface/Stage microphone", "Prize table/Surface/Rehearsal crown",
          "Floor/Shy one/Pictures/Left hand/Shy one's teddy", "Floor/Hopeful/Pictures/Left hand/Hopeful's flower"}) {
        // size() is asked after push_back, so the things go from 2.9 to 5.3 right of the floor's
        // place, in steps of 0.4. The contest then has to move them to between x = 6 and 11.5.
        props.push_back(At<KTDraggableObject>("Things/" + path));
        Put("Things/" + path, Place("Things/Floor") + Vector2(2.5f + 0.4f * float(props.size()), 0.3f));
    }
    StepUp();
    Wait(6);
    EXPECT_TRUE(IsCounting());
    EXPECT_NE(TextOf("Things/Contest/Boards/1/Score"), "???");
    for (auto& prop : props) {
        float x = PlaceOf(prop)->Position().x;
        EXPECT_GT(x, 6) << prop->GetName() << " is before them";
        EXPECT_LT(x, 11.5f) << prop->GetName() << " has left the room";
    }
    EXPECT_FALSE(IsThere("To the street"));
    // True while the effect on a trophy plays. WaitUntil asks this again and again, because the
    // effect begins some time after the boards are up.
    auto shines = [] {
        auto things = GameObject::FindAll<KTDraggableObject>();
        return std::ranges::any_of(things, [](auto* thing) {
            return thing->GetName().starts_with("Trophy") &&
                   Effect(thing->template Within<KTEInstantiateParticleSystem>()).IsPlaying();
        });
    };
    WaitUntil(shines, 10);
    Wait(12);
    EXPECT_FALSE(IsCounting());
    EXPECT_GE(Prizes(), 3) << "crown, cup and flowers";
    // During the count people can't be dragged off their stages, as
    // AContestKeepsItsPeopleAndNeedsThree checks.
    Put("Things/Contest/Left/Platform/Place/Hopeful", Vector2(-5.6f, 0.3f));
    EXPECT_TRUE(IsThere("Things/Floor/Hopeful")) << "who took part may go";
}

TEST_F(ContestTest, TheMusicGivesWayAndThreeVoicesAreHeard) {
    Open("Contest stage", {"Beauty street", "Prop room"});
    // The loudest source that plays in the room; 0 means silence, whether the sources have stopped
    // or are turned down.
    auto music = [] {
        float loudest = 0;
        for (auto* source : At("Contest stage")->GetAll<AudioSource>())
            if (source->IsPlaying()) loudest = std::max(loudest, source->volume);
        return loudest;
    };
    StepUp();
    float usual = music();
    EXPECT_GT(usual, 0);
    WaitUntil([&] { return music() == 0; }, 5);
    std::set<std::string> voices;
    // Looks at each of 300 frames, because a voice may be heard in just a few of them; the set
    // keeps each voice once. Since the giggle has to be one of the three, two of the other four
    // must be heard with it.
    for (int i = 0; i < 300; ++i, Frame::Advance()) {
        for (auto* voice : {"giggle", "people/angry", "people/content", "people/sad", "people/surprised"})
            if (IsHeard(voice)) voices.insert(voice);
    }
    EXPECT_EQ(voices.size(), 3u);
    EXPECT_TRUE(voices.contains("giggle")) << "the winner laughs";
    EXPECT_EQ(music(), 0);
    Wait(8);
    EXPECT_FLOAT_EQ(music(), usual);
    Touch("Things/Contest/Play");
    WaitUntil([&] { return music() == 0; }, 5);
    GoTo("Beauty street", 0);
    Wait(1);
    EXPECT_EQ(music(), 0) << "it isn't heard on the street";
    // Coming back breaks the contest off, so the music is at its usual volume at once, without a
    // wait.
    GoTo("Contest stage", 0);
    EXPECT_FLOAT_EQ(music(), usual);
    Touch("Things/Contest/Play");
    WaitUntil([&] { return music() == 0; }, 5);
    // The same break, now caused by leaving the app while the music is down.
    UseAnotherApp();
    GoTo("Contest stage", 0);
    Wait(1);
    EXPECT_FLOAT_EQ(music(), usual) << "somebody looked at another app";
}

TEST_F(ContestTest, EveryWinnerIsCrowned) {
    Open("Contest stage", {"Beauty street", "Prop room"});
    StepUp();
    for (auto* stage : kStages)  // they wear capes, which hide a sash below them
        At("Things/Contest/" + std::string(stage) + "/Platform/Place")
            ->Within<KTECharacterController>()
            ->socketData.neck->Receive(Instantiate(Content::Template("salon/Cape"))->Get<KTDraggableObject>());
    // Play is not touched in any round; a restart and 1 + 13.5 seconds have to be enough for the
    // next crowned winner.
    for (int contest = 0; contest < 3; ++contest) {  // although there are only two crowns
        Wait(13.5f);
        std::string stages = "Things/Contest/";
        // The ring marks the winner's stage; find_if gives the end when no stage has one.
        auto winner = std::find_if(std::begin(kStages), std::end(kStages),
                                   [&](auto& stage) { return IsThere(stages + stage + "/Platform/Ring"); });
        ASSERT_NE(winner, std::end(kStages));
        auto* person = At(stages + *winner + "/Platform/Place")->Within<KTECharacterController>().get();
        EXPECT_TRUE(person->socketData.hat->Count()) << "nothing for winner " << contest;
        auto sash = person->socketData.accesory->Within<SpriteRenderer>();
        ASSERT_TRUE(sash) << "no sash for winner " << contest;
        // The lower edge of the head. The sash's middle has to be below it to be seen.
        float chin = At<SpriteRenderer>(person->gameObject->Path() + "/Pictures/Head")->GetBounds().Min().y;
        EXPECT_LT(sash->GetBounds().center.y, chin) << "the head hides it";
        OpenAgain();
        Wait(1);
    }
}

TEST_F(ContestTest, AContestKeepsItsPeopleAndNeedsThree) {
    Open("Contest stage", {"Beauty street", "Prop room"});
    StepUp();
    Wait(7);
    ASSERT_TRUE(IsCounting());
    std::string places = "Things/Contest/";
    for (std::string stage : kStages) {
        // A drag of 3 downwards, which would take a person off the stage if nothing held them.
        Vector2 from = Middle(places + stage + "/Platform/Place");
        Press(from);
        Move(from + Vector2(0, -3), 9);
        Release();
        EXPECT_EQ(At<KTSocket>(places + stage + "/Platform/Place")->Count(), 1) << stage;
    }
    EXPECT_TRUE(IsCounting());
    // Without this object the people can be taken off during the count, which leads to the empty
    // stage below.
    At(places + "Hush")->SetActive(false);  // like in a town from before this object existed
    Put(places + "Left/Platform/Place/Hopeful", Vector2(-5.6f, 0.3f));
    Wait(1);
    EXPECT_FALSE(IsCounting()) << "an empty stage can't win";
    Put(places + "Middle/Platform/Place/Shy one", Vector2(-1.6f, 0.3f));
    Put(places + "Right/Platform/Place/Show-off", Vector2(1.6f, 0.3f));
    // Longer than the 13.5 seconds after which EveryWinnerIsCrowned expects a crown, so a late
    // prize would be caught.
    Wait(15);
    EXPECT_EQ(Prizes(), 0);
    Touch("To the street");
    Wait(1);
    EXPECT_EQ(Room(), "Beauty street");
}

TEST_F(ContestTest, NothingStaysHiddenOrLockedWhenItIsBrokenOff) {
    Open("Contest stage", {"Beauty street", "Prop room"});
    StepUp();
    Wait(7);
    ASSERT_TRUE(IsCounting());
    // The restart breaks the count off, but the three stay on their stages, so Play alone begins
    // it again.
    OpenAgain();
    EXPECT_FALSE(IsCounting());
    Touch("Things/Contest/Play");
    Wait(8);
    ASSERT_TRUE(IsCounting());
    // The way to the street is hidden during a count, so GoTo changes the room.
    GoTo("Beauty street", 0);
    Wait(1);
    GoTo("Contest stage", 0);
    Wait(0.5f);
    EXPECT_FALSE(IsCounting());
    Put("Things/Contest/Middle/Platform/Place/Shy one", Vector2(-1.6f, 0.3f));
    EXPECT_TRUE(IsThere("Things/Floor/Shy one"));
    Put("Things/Floor/Shy one", "Things/Contest/Middle/Platform/Place");
    Touch("Things/Contest/Play");
    // Touched at once after Play, before the count has hidden this way.
    Touch("To the street");
    Wait(4);
    EXPECT_EQ(Room(), "Beauty street") << "nobody is fetched back";
    EXPECT_FALSE(IsCounting());
}

TEST_F(ContestTest, NobodyIsLockedOutWhenPartsAreMissing) {
    Open("Contest stage", {"Beauty street", "Prop room"});
    asksOnlyToGoOn = true;
    // With the score boards destroyed the contest can't be shown in full; the way out still has to
    // come back within 5 seconds after it vanished.
    DestroyNow(At("Things/Contest")->transform->FindChild("Boards")->gameObject);
    StepUp();
    WaitUntilGone("To the street", 5);
    WaitUntilThere("To the street", 5);
}

TEST_F(ContestTest, HairIsWashed) {
    Open("Beauty salon", {"Beauty street", "Prop room", "Contest stage"});
    Put("Things/Floor/Shaggy boy", "Things/Basin/Seat");
    auto* boy = At("Things/Basin/Seat/Shaggy boy")->Get<KTECharacterController>().get();
    Take("Things/Shelf/Surface/Salon shampoo");
    // The middle of the hat's place stands for the hair; a second of holding the bottle there puts
    // on the shampoo.
    CarryTo(Vector2(boy->socketData.hat->Collider()->GetBounds().center));
    Wait(1);
    CarryTo(Vector2(5, 1));
    Drop();
    ASSERT_TRUE(boy->hasShampooPS());
    Touch("Things/Basin/Tap");
    Wait(1);
    // Rinsing takes time: the shampoo is still there after 1 second and has to be gone after 3 at
    // most.
    EXPECT_TRUE(boy->hasShampooPS());
    WaitUntil([&] { return !boy->hasShampooPS(); }, 2);
}

TEST_F(ContestTest, TheHoodChangesHair) {
    Open("Beauty salon", {"Beauty street", "Prop room", "Contest stage"});
    // Looked up anew at each call, since the boy is another object after a restart.
    auto hair = [] {
        return At<KTECharacterController>("Things/Hair machine/Seat/Shaggy boy")->visualData.hairRenderer->GetSprite();
    };
    Put("Things/Floor/Shaggy boy", "Things/Hair machine/Seat");
    auto before = hair();
    Touch("Things/Hair machine/Down");
    Wait(1.2f);
    Touch("Things/Hair machine/Next");
    Wait(0.3f);
    auto chosen = hair();
    EXPECT_NE(chosen, before);
    EXPECT_TRUE(chosen->name.ends_with("_child")) << chosen->name;
    auto hat = At<KTECharacterController>("Things/Hair machine/Seat/Shaggy boy")->socketData.hat;
    hat->SetEnabled(false);  // as content may ship it
    // Two touches raise the hood and lower it again, which has to switch the hat's socket back on;
    // the Next touches below need the hood down.
    for (int i = 0; i < 2; ++i) {
        Touch("Things/Hair machine/Down");
        Wait(1.2f);
    }
    EXPECT_TRUE(hat->Enabled());
    std::set<std::string> offered;
    // Twenty steps go through the offer, which must still hold the haircut the boy came with.
    for (int i = 0; i < 20; ++i) {
        Touch("Things/Hair machine/Next");
        Wait(0.1f);
        offered.insert(hair()->name);
    }
    EXPECT_TRUE(offered.contains(before->name)) << "though nobody wears it now";
    chosen = hair();
    OpenAgain();
    // The restart leaves the hood up, so he can be taken off the seat without a touch on Down.
    EXPECT_EQ(hair(), chosen) << "it stays, and the hood is up";
    Put("Things/Hair machine/Seat/Shaggy boy", Vector2(2.4f, 0.2f));
    EXPECT_TRUE(IsThere("Things/Floor/Shaggy boy"));
}

TEST_F(ContestTest, ABaldManWithNewHairHasSomeBelowACap) {
    Open(R"({"use": "people/Man", "name": "Man", "at": [-8, 0.6], "Looks": {"hair": "bald"}},
            {"use": "wear/Cap", "name": "Cap", "at": [8, 0.6]})",
         {"Beauty salon"});
    std::string machine = "Beauty salon/Things/Hair machine/", hair = "Man/Pictures/Head/Hair";
    Put("Man", machine + "Seat");
    Touch(machine + "Down");
    Wait(1.2f);
    Touch(machine + "Next");
    // The hood goes up again before he leaves the seat.
    Touch(machine + "Down");
    Wait(1.2f);
    Put(machine + "Seat/Man", Vector2(-8, 0.6f));
    // Under a cap hair is drawn flat. A man who stayed bald would have no such picture, so this
    // shows that the new hair was taken over.
    Put("Cap", "Man/Pictures/Hat");
    EXPECT_EQ(PictureOf(hair), "characters/hair/flat");
}

TEST_F(ContestTest, TheHoodAlwaysComesBackToItsPlace) {
    Open("Beauty salon", {"Beauty street", "Prop room", "Contest stage"});
    float up = Place("Things/Hair machine/Hood").y;
    Put("Things/Floor/Shaggy boy", "Things/Hair machine/Seat");
    Touch("Things/Hair machine/Down");
    Wait(1.2f);
    Touch("Things/Hair machine/Down");
    Wait(0.2f);
    OpenAgain();  // while the hood rises
    // The height in between must not be kept as the place where the hood belongs.
    EXPECT_FLOAT_EQ(Place("Things/Hair machine/Hood").y, up);
}

TEST_F(ContestTest, TheHoodStaysOnWhenSomebodyElseGoes) {
    Open(R"({"use": "people/Man", "name": "Man", "at": [-8, 0.6]},
            {"use": "people/Woman", "name": "Woman", "at": [8, 0.6]})",
         {"Beauty salon"});
    std::string machine = "Beauty salon/Things/Hair machine/";
    auto shaggyBoy = At<KTECharacterController>("Beauty salon/Things/Floor/Shaggy boy");
    // Seats a guest and lowers the hood; it stays down until Down is touched again.
    auto cut = [&](const std::string& guest) {
        Put(guest, machine + "Seat");
        Touch(machine + "Down");
        Wait(1.2f);
    };
    float up = Place(machine + "Hood").y;
    cut("Beauty salon/Things/Floor/Shaggy boy");
    Touch(machine + "Down");
    Wait(1);
    Put(machine + "Seat/Shaggy boy", Place("Beauty salon/Things/Floor") + Vector2(2.4f, 0.3f));
    cut("Beauty salon/Things/Floor/Star hairdresser");
    // The former guest now vanishes while somebody else sits there; the hood must not take that
    // for its present guest leaving.
    SlideOutOfView(shaggyBoy);
    Wait(0.3f);
    EXPECT_LT(Place(machine + "Hood").y, up - 0.5f);
}

TEST_F(ContestTest, TheWaterBarWaitsForACup) {
    Open("Beauty salon", {"Beauty street", "Prop room", "Contest stage"});
    // Blue can't be touched until a cup stands in the tray; the pouring sound tells that it then
    // works.
    EXPECT_FALSE(CanTouch("Things/Water bar/Blue"));
    Put("Things/Shelf/Surface/Salon glass", "Things/Water bar/Tray");
    Touch("Things/Water bar/Blue");
    EXPECT_TRUE(IsHeard("pour"));
}

TEST_F(ContestTest, ARestartFindsThingsAsTheyWereLeft) {
    Open("Contest stage", {"Beauty street", "Prop room", "Beauty salon"});
    Touch("Things/Umbrella/Handle");
    Touch("Things/Umbrella/Lamp");
    GoTo("Prop room", -3);
    Touch("Prop room/Things/Closet/Left side");
    Wait(0.3f);
    Touch("Prop room/Things/Desk/Screen");
    auto cloth = [] { return PictureOf("Prop room/Things/Photo corner/Cloth"); };
    auto chosen = cloth();
    GoTo("Beauty salon", 4);
    Touch("Beauty salon/Things/Dressing table/Shut");
    Put("Beauty salon/Things/Floor/Duchess", "Beauty salon/Things/Pet stool/Cushion");
    const char* changed[] = {"Contest stage/Things/Umbrella/Lit", "Prop room/Things/Closet/Left drape",
                             "Beauty salon/Things/Dressing table/Open",
                             "Beauty salon/Things/Pet stool/Cushion/Duchess"};
    // The same list is checked before and after the restart; the first check shows that the
    // touches changed anything at all.
    for (auto* thing : changed) EXPECT_TRUE(IsThere(thing)) << thing;
    Vector2 seat = Place(PathOf("Duchess"));
    std::string sign = "Beauty street/Things/Salon sign";
    GoTo("Beauty street", Place(sign).x);
    Touch(sign);
    Wait(0.8f);
    Touch(sign);
    Wait(0.3f);
    OpenAgain();  // while the sign's scissors cut
    for (auto* thing : changed) EXPECT_TRUE(IsThere(thing)) << thing;
    EXPECT_EQ(Place(PathOf("Duchess")), seat);
    EXPECT_EQ(cloth(), chosen);
    // The blade has to be back at its angle of 15 and not at one from the middle of the cut.
    EXPECT_FLOAT_EQ(At<Transform>(sign + "/Blade 1")->LocalEuler().z, 15);
}

TEST_F(ContestTest, CurtainsMeetAlsoWhenTheTownWasClosedMeanwhile) {
    Open("Prop room", {"Contest stage", "Beauty salon"});
    Touch("Things/Closet/Left side");
    UseAnotherApp();
    // A fifth of a second catches the drape on its way; after the restart it must be at its goal.
    Wait(0.2f);
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Closet/Left drape"));
    EXPECT_NEAR(Place("Things/Closet/Left drape").x, Place("Things/Closet/Left goal").x, 0.01f);
}

TEST_F(ContestTest, NothingFallsFromTheShelvesThatTurn) {
    Open("Prop room", {"Contest stage", "Beauty salon"});
    std::string cupboard = "Things/Gift cupboard/";
    // Needs the Baskets in front, which they are at the start.
    Put("Things/Floor/fizzorin_backward", cupboard + "Baskets/Surface");
    for (std::string thing : {"Wraps/Surface/Paper 1", "Boxes/Surface/Box 2", "Bows/Surface/Bow 1",
                              "Baskets/Surface/Basket 1", "Baskets/Surface/fizzorin_backward"}) {
        // Next goes from Baskets to Wraps, Boxes, Bows and back to Baskets. Two things of the same
        // shelf need one turn, so it is touched only when the thing isn't there.
        if (!IsThere(cupboard + thing)) Touch(cupboard + "Next");
        Wait(1);
        EXPECT_TRUE(IsThere(cupboard + thing)) << thing;
    }
    // Baskets is in front now, so its x is the place of the shelf that is shown.
    float shelf = Place(cupboard + "Baskets").x;
    Touch(cupboard + "Next");
    Wait(0.1f);
    EXPECT_LT(Place(cupboard + "Baskets").x, shelf - 0.3f) << "one slides away, and the next one comes";
    EXPECT_GT(Place(cupboard + "Wraps").x, shelf + 0.3f);
    UseAnotherApp();
    Wait(0.2f);
    OpenAgain();
    EXPECT_FLOAT_EQ(Place(cupboard + "Wraps").x, shelf);
    EXPECT_TRUE(IsThere(cupboard + "Wraps/Surface/Paper 1"));
}

TEST_F(ContestTest, NobodyLandsOnAShelfThatSlidesAway) {
    Open("Prop room", {"Contest stage", "Beauty salon"});
    std::string cupboard = "Things/Gift cupboard/", shelf = cupboard + "Baskets/Surface";
    Take("Things/Floor/fizzorin_backward");
    // The person is held 2.6 to the left, where the shelf passes on its way out. A second finger
    // presses Next meanwhile.
    CarryTo(Middle(shelf) + Vector2(-2.6f, 2));
    Press(Middle(cupboard + "Next"), 1);
    Wait(0.4f);  // now the shelf is below the person, where nobody sees it
    Release();
    Release(1);
    Wait(2);
    EXPECT_TRUE(IsThere("Things/Floor/fizzorin_backward"));

    Take("Things/Floor/fizzorin_backward");
    CarryTo(Middle(cupboard + "Wraps/Surface") + Vector2(0, 2));
    Release();
    // While the person falls from 2 above the shelf, the shelf is sent away; they must not end up
    // inside the cupboard.
    Touch(cupboard + "Next");
    Wait(2);
    auto person = FindThing("fizzorin_backward");
    EXPECT_FALSE(person->transform->IsWithin(At("Things/Gift cupboard")->transform));
    EXPECT_FALSE(person->Within<SpriteRenderer>()->SharedMaterial()) << "seen only in front of the cupboard";
}

TEST_F(ContestTest, AGiftIsPackedIntoABasketWithABow) {
    Open("Prop room", {"Contest stage", "Beauty salon"});
    std::string cupboard = "Things/Gift cupboard/", basket = "Things/Floor/Basket 1/";
    // The basket leaves the cupboard first, since its shelf turns away when the box and the bow
    // are fetched.
    Put(cupboard + "Baskets/Surface/Basket 1", Vector2(2, 0.5f));
    auto turnTo = [&](const std::string& shelf) {
        // The four shelves come round after four turns, so the loop ends even if the shelf never
        // shows.
        for (int turns = 0; turns < 4 && !IsThere(cupboard + shelf); ++turns) {
            Touch(cupboard + "Next");
            Wait(1);
        }
    };
    turnTo("Boxes");
    Put(cupboard + "Boxes/Surface/Box 1", basket + "Inside");
    turnTo("Bows");
    Put(cupboard + "Bows/Surface/Bow 1", basket + "Bow");
    OpenAgain();
    EXPECT_TRUE(IsThere(basket + "Inside/Box 1"));
    EXPECT_TRUE(IsThere(basket + "Bow/Bow 1"));
}

TEST_F(ContestTest, APosterIsPrintedAndHung) {
    Open("Prop room", {"Contest stage", "Beauty salon"});
    Put("Things/Floor/Gift wrapper", "Things/Photo corner/Spot");
    EXPECT_EQ(At<KTSocket>("Things/Photo corner/Spot")->Count(), 1);
    Take("Things/Floor/photo_camera_bc");
    CarryTo(Middle("Things/Photo corner/Front") + Vector2(3, 0));
    Move(Middle("Things/Photo corner/Front"), 3);
    std::map<std::string, int> since;
    for (int frame = 1; frame < 75; ++frame, Frame::Advance()) {
        for (auto* sound : {"studio/shutter", "airport/printing"})
            if (IsHeard(sound)) since.emplace(sound, frame);
    }
    EXPECT_TRUE(since.contains("studio/shutter"));
    // emplace kept the first frame in which each sound was heard. If the printing was never heard,
    // the lookup gives 0 and the comparison fails too.
    EXPECT_GT(since["airport/printing"], since["studio/shutter"] + 20) << "the poster comes out later";
    CarryTo(Vector2(0.5f, 0.3f));
    Drop();
    Wait(1);
    // Found by the beginning of its name, because the poster is made during the test; null if
    // there is none.
    auto poster = [] {
        for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
            if (thing->GetName().starts_with("Contest poster") && thing->gameObject->ActiveInHierarchy()) return thing;
        }
        // The cast gives both returns of the lambda the same type.
        return static_cast<KTDraggableObject*>(nullptr);
    };
    ASSERT_TRUE(poster()) << "no poster was printed";
    Put(poster()->gameObject->Path(), "Things/Poster wall/Frame 2");
    OpenAgain();
    EXPECT_EQ(At<KTSocket>("Things/Poster wall/Frame 2")->Count(), 1);
}

TEST_F(ContestTest, TheLiftCarriesWhoeverStandsInIt) {
    Open("Prop room", {"Contest stage", "Beauty salon"});
    Touch("Things/Lift/Button");
    Wait(0.6f);
    Put("Things/Floor/Gift wrapper", "Things/Lift/Cabin/Cabin floor/Floor");
    Wait(1);
    Vector2 lift = Place("Things/Lift");
    Touch("Things/Lift/Ride");
    // Room names are added from here, as the visitor changes rooms with the lift.
    WaitUntil([&] { return Place("Prop room/Things/Lift").y > lift.y + 1; }, 0.7f);  // it rises
    // The lift of the room they left has to return to exactly where it was.
    WaitUntil([&] { return Place("Prop room/Things/Lift") == lift; }, 4);
    EXPECT_EQ(Room(), "Contest stage");
    std::string inside = "Contest stage/Things/Lift/Cabin/Cabin floor/Floor/Gift wrapper";
    EXPECT_TRUE(IsThere(inside)) << "nobody arrived";

    auto press = [] {
        Touch("Contest stage/Things/Lift/Button");
        Wait(4);
    };
    // The doors may have shut since the arrival; this opens them, so that the next press sends the
    // lift off.
    if (!At<Elevator>("Contest stage/Things/Lift")->IsOpen()) press();
    press();
    EXPECT_EQ(Room(), "Contest stage") << "who presses the button stays";
    EXPECT_FALSE(IsThere(inside));
    press();
    EXPECT_TRUE(IsThere(inside)) << "called back";

    // The room is left right after the start of the ride, and on the way back the lift must stand
    // as if it had not moved.
    Vector2 home = Place("Contest stage/Things/Lift");
    Touch("Contest stage/Things/Lift/Ride");
    GoTo("Beauty salon", 0);
    Wait(0.6f);
    GoTo("Contest stage", 8);
    EXPECT_EQ(Place("Contest stage/Things/Lift"), home) << "nobody saw it go";
}

// With this script alone, one press sends the lift: no doors, no arrows.
TEST_F(ContestTest, APlainLiftTakesPeopleFromRoomToRoom) {
    // Both cabins begin at their upper positions, Upper at y = 4 and Lower at y = 6. The contents
    // exist once, as Inside, and move between the two cabins, so the girl's path tells which cabin
    // holds them.
    Open(R"({"name": "Lift", "KTCBeautyContestElevator": {
                "elevatorMoveDurationStage": 0.5, "elevatorMoveDurationProp": 0.5,
                "elevatorStage": "Upper", "elevatorProproom": "Lower", "goToProp": "Way down",
                "rElevatorPositionUpStage": "Upper up", "rElevatorPositionDownStage": "Upper down",
                "rElevatorPositionUpProp": "Lower up", "rElevatorPositionDownProp": "Lower down",
                "rElevatorContentsPlaceholderStage": "Upper", "rElevatorContentsPlaceholderProp": "Lower",
                "rElevatorContents": "Upper/Inside", "rButtonStage": "Upper button", "rButtonProproom": "Lower button"},
             "children": [
                {"name": "Upper up", "KTIdentifier": {}, "at": [-6, 4]},
                {"name": "Upper down", "KTIdentifier": {}, "at": [-6, 2]},
                {"name": "Lower up", "KTIdentifier": {}, "at": [3, 6]},
                {"name": "Lower down", "KTIdentifier": {}, "at": [3, 3]},
                {"name": "Way down", "KTIdentifier": {}},
                {"name": "Upper", "KTIdentifier": {}, "at": [-6, 4], "children": [
                    {"name": "Inside", "KTIdentifier": {}, "children": [
                        {"use": "Surface", "name": "Floor", "BoxCollider2D": {"size": [3, 0.3]}, "children": [
                            {"use": "people/Girl", "name": "Girl", "at": [1, 0]}
                        ]}
                    ]}
                ]},
                {"name": "Lower", "KTIdentifier": {}, "at": [3, 6]},
                {"use": "Button", "name": "Upper button", "KTIdentifier": {}, "at": [-9, 4]},
                {"use": "Button", "name": "Lower button", "KTIdentifier": {}, "at": [7, 4]}
             ]})");
    std::string inUpper = "Lift/Upper/Inside/Floor/Girl", inLower = "Lift/Lower/Inside/Floor/Girl";
    EXPECT_FALSE(IsThere("Lift/Way down"));
    Touch("Lift/Lower button");
    // At the touch the contents change to Lower at once; both cabins then go down in half a
    // second, Lower to y = 3 and Upper to y = 2.
    EXPECT_TRUE(IsThere(inLower)) << "she comes down with the cabin that is seen";
    Wait(1);
    EXPECT_FLOAT_EQ(Place("Lift/Lower").y, Place("Lift/Lower down").y);
    EXPECT_FLOAT_EQ(Place("Lift/Upper").y, Place("Lift/Upper down").y);
    // She stood 1 to the right of the middle and is moved to it.
    EXPECT_NEAR(Place(inLower).x, Place("Lift/Lower").x, 0.01f) << "people stand in the middle";
    EXPECT_TRUE(IsThere("Lift/Way down"));
    Touch("Lift/Lower button");
    // On the way back she stays in Lower while it leaves, and is found in Upper after the ride.
    EXPECT_TRUE(IsThere(inLower)) << "she leaves with it";
    Wait(1);
    ASSERT_TRUE(IsThere(inUpper));
    EXPECT_NEAR(Place(inUpper).y, Place("Lift/Upper up").y, 0.3f);
    Touch("Lift/Upper button");
    OpenAgain();  // while it moves
    Wait(1);
    EXPECT_TRUE(IsThere(inUpper) || IsThere(inLower));
}

TEST_F(ContestTest, HairBehindTheHeadGoesOnlyWithOnesOwnHaircut) {
    Open(R"({"use": "people/Boy", "name": "Boy", "at": [-8, 0.6], "Looks": {"hair": "crop"}},
            {"use": "people/Woman", "name": "Woman", "at": [8, 0.6], "Looks": {"hair": "long"}},
            {"name": "Machine", "at": [0, 1], "KTCBeautyContestHairChanger": {
                "rMyTransform": "Hood", "rHairTemplate": "Hood/Shown", "rSittingSocket": "Seat", "rLeftButton": "Back",
                "rRightButton": "Next", "rDownButton": "Down", "moveDuration": 0.2},
             "children": [
                {"name": "Hood", "KTIdentifier": {}, "at": [0, 5], "children": [
                    {"name": "Shown", "KTIdentifier": {}, "active": false, "SpriteRenderer": {}}]},
                {"use": "Seat", "KTIdentifier": {}},
                {"use": "Button", "name": "Back", "KTIdentifier": {}, "at": [3, 1]},
                {"use": "Button", "name": "Next", "KTIdentifier": {}, "at": [4.5, 1]},
                {"use": "Button", "name": "Down", "KTIdentifier": {}, "at": [6, 1]}
             ]})");
    // A copy of the woman's looks, while boy below is a reference and so follows the changes of
    // the machine.
    auto longHair = At<KTECharacterController>("Woman")->visualData;
    ASSERT_TRUE(longHair.hairRenderer2->GetSprite());
    Put("Boy", "Machine/Seat");
    auto& boy = At<KTECharacterController>("Machine/Seat/Boy")->visualData;
    Touch("Machine/Down");
    Wait(0.5f);
    EXPECT_TRUE(IsThere("Machine/Hood/Shown"));
    // At most five steps, so the loop ends also when the haircut isn't offered; the check after it
    // then fails.
    for (int steps = 0; steps < 5 && boy.hairSprite != longHair.hairSprite; ++steps) Touch("Machine/Next");
    EXPECT_EQ(boy.hairSprite, longHair.hairSprite) << "a child gets every haircut";
    // The woman's cut has a second part behind her head; the boy gets the front alone.
    EXPECT_FALSE(boy.hairRenderer2->GetSprite());
}

// ---- plain content: none of the settings that the town's own rooms add

TEST_F(ContestTest, PlainPropsBeginAnewAfterARestart) {
    // The content shows A, C and the open drawer, but the scripts decide at the start: page 1 is
    // B, moved from y = 200 to 0, and the drawer is shut.
    Open(R"({"name": "Lights", "use": "Button", "at": [-8, 2], "KTCBeautyContestLightSequence": {
                "lights": ["1", null, "2"], "startSequenceIndex": 1,
                "sequences": [{}, {"isAlternated": true, "delayBeforeReset": 9}]},
             "children": [{"name": "1", "KTIdentifier": {}}, {"name": "2", "KTIdentifier": {}}]},
            {"name": "Stickers", "KTIdentifier": {}, "KTCBeautyContestStickerCabinet": {
                "leftArrow": "Left", "rightArrow": "Right", "pagesToScroll": ["A", "B", "C"], "pageToStartOn": 1},
             "children": [{"use": "Button", "name": "Left", "at": [-6, 2]},
                {"use": "Button", "name": "Right", "at": [-4, 2]}, {"name": "A", "KTIdentifier": {}},
                {"name": "B", "KTIdentifier": {}, "at": [0, 200]},
                {"name": "C", "KTIdentifier": {}}]},
            {"name": "Desk", "KTIdentifier": {}, "KTCBeautyContestSalonDrawer": {"drawerClosedClickable": "Shut",
                "drawerOpenedClickable": "Open", "closedDrawerGO": "Shut", "openedDrawerGO": "Open"},
             "children": [{"use": "Button", "name": "Shut", "at": [-2, 2], "KTIdentifier": {}, "active": false},
                {"use": "Button", "name": "Open", "KTIdentifier": {}, "at": [0, 2]}]},
            {"name": "Umbrella", "KTIdentifier": {}, "KTCBeautyContestUmbrellaLight": {"lightClickable": "Lamp",
                "closeClickable": "Handle", "umbrellaLightOn": "Lit", "umbrellaLightOff": "Dark",
                "umbrellaClosed": "Shut"},
             "children": [{"name": "Lit", "KTIdentifier": {}}, {"name": "Dark", "KTIdentifier": {}},
                {"name": "Shut", "KTIdentifier": {}, "active": false}, {"use": "Button", "name": "Lamp", "at": [2, 2]},
                {"use": "Button", "name": "Handle", "at": [4, 2]}]})");
    asksOnlyToGoOn = true;  // the drawer has no sounds
    // Names what is shown in a fixed order, so one comparison covers all four props.
    auto seen = [] {
        std::string all;
        for (auto* thing : {"Lights/1", "Lights/2", "Stickers/A", "Stickers/B", "Stickers/C", "Desk/Shut", "Desk/Open",
                            "Umbrella/Lit", "Umbrella/Dark", "Umbrella/Shut"})
            if (IsThere(thing)) all += std::string(thing) + " ";
        return all;
    };
    std::string start = seen();
    EXPECT_EQ(start, "Stickers/B Desk/Shut Umbrella/Shut ");
    EXPECT_FLOAT_EQ(Place("Stickers/B").y, 0);
    Touch("Stickers/Right");
    Touch("Desk/Shut");
    Touch("Umbrella/Handle");
    Touch("Umbrella/Lamp");
    Touch("Lights");
    Touch("Lights");
    Wait(0.2f);
    EXPECT_EQ(seen(), "Lights/1 Lights/2 Stickers/C Desk/Open Umbrella/Lit ");
    OpenAgain();
    // These props keep nothing: the restart brings back the first state, unlike in
    // ARestartFindsThingsAsTheyWereLeft.
    EXPECT_EQ(seen(), start);
}

TEST_F(ContestTest, AThingInASocketIsTouchedWhereItIsSeen) {
    Open(R"({"use": "Place", "name": "Shelf", "at": [0, 3], "takes": "Home\\Plate",
             "KTCBeautyContestFixSocketEnterDragCollider": {}},
            {"use": "Thing", "name": "Cup", "at": [4, 1], "picture": "toys/drum", "BoxCollider2D": {"size": [5, 5]}})");
    auto cup = At<KTDraggableObject>("Cup");
    KTSocketTag tag;
    At<KTSocket>("Shelf")->Receive(cup, &tag);
    // extents are half sizes, hence the factor 2.
    auto width = [&] { return cup->Physics()->DraggableCollider()->GetBounds().extents.x * 2; };
    // The collider keeps its large width for the first 4 seconds in the socket and has shrunk to
    // the cup that is seen by the sixth.
    Wait(4);
    EXPECT_GT(width(), 4);
    Wait(2);
    EXPECT_LT(width(), 2);
}

TEST_F(ContestTest, WorksWithOneCrownAndNoLights) {
    // A single crown in a pool that runs out, three stages and no lights. characterCooldownTime is
    // the rest between two contests.
    Open(R"({"name": "Contest", "KTIdentifier": {}, "at": [0, 1], "KTCBeautyContestStageContestManager": {
                "playButton1": "Play", "scoreCalculateTime": 0.5, "characterCooldownTime": 12, "scoreCanvas": "Boards",
                "stageLeft": {"stageGameObject": "Left/Platform", "bottomPosition": "Left/Low",
                              "topPosition": "Left/High", "characterHolderSocket": "Left/Platform/Place"},
                "stageMiddle": {"stageGameObject": "Middle/Platform", "bottomPosition": "Middle/Low",
                                "topPosition": "Middle/High", "characterHolderSocket": "Middle/Platform/Place"},
                "stageRight": {"stageGameObject": "Right/Platform", "bottomPosition": "Right/Low",
                               "topPosition": "Right/High", "characterHolderSocket": "Right/Platform/Place"},
                "goldStageSprite": "contest/stage_gold", "silverStageSprite": "contest/stage_silver",
                "crownClickSpawner": "Crowns"},
             "children": [
                {"use": "contest/Stage", "name": "Left", "at": [-4, 0]},
                {"use": "contest/Stage", "name": "Middle"},
                {"use": "contest/Stage", "name": "Right", "at": [4, 0]},
                {"name": "Boards", "KTIdentifier": {}, "active": false},
                {"name": "Crowns", "KTClickSpawner": {"runsOut": true}, "children": [
                    {"name": "Pool", "children": [{"use": "wear/Crown", "name": "Only crown"}]}]},
                {"use": "Button", "name": "Play", "KTIdentifier": {}, "at": [8, 2]}
             ]},
            {"use": "people/Girl", "at": [-8, 1]}, {"use": "people/Boy", "at": [-7, 1]},
            {"use": "people/Man", "at": [7, 1]})");
    asksOnlyToGoOn = true;  // it is silent
    Put("Girl", "Contest/Left/Platform/Place");
    Put("Boy", "Contest/Middle/Platform/Place");
    Put("Man", "Contest/Right/Platform/Place");
    // A platform exactly at High is the winner's.
    auto isLifted = [] {
        return std::ranges::any_of(kStages, [](std::string stage) {
            return Place("Contest/" + stage + "/Platform") == Place("Contest/" + stage + "/High");
        });
    };
    auto isCrowned = [] {
        return std::ranges::any_of(kStages, [](std::string stage) {
            auto person = At("Contest/" + stage + "/Platform/Place")->Within<KTECharacterController>();
            return Place("Contest/" + stage + "/Platform") == Place("Contest/" + stage + "/High") &&
                   person->socketData.hat->Count();
        });
    };
    WaitUntil(isLifted, 12);
    EXPECT_TRUE(isCrowned());
    // Silver is the colour while the people rest, and a touch on Play must start nothing then;
    // gold, further down, tells that a contest can begin.
    WaitUntil([] { return PictureOf("Contest/Left/Platform") == "contest/stage_silver"; }, 8);
    Touch("Contest/Play");
    Wait(4);
    EXPECT_FALSE(IsThere("Contest/Boards")) << "they rest";
    WaitUntil([] { return PictureOf("Contest/Left/Platform") == "contest/stage_gold"; }, 10);
    Touch("Contest/Play");
    WaitUntil(isLifted, 12);
    // The pool is empty by now, so the crown has to come from the head of the last winner.
    EXPECT_TRUE(isCrowned()) << "the crown goes to the new winner";
}

}  // namespace
