/*
 * Plays through the dance rooms as a player would: it opens a room or a small scene written as
 * text, taps, drags and waits, and then checks where things are, what is shown and which colour it
 * has. Things are found by paths of names, so whatever has been moved must be looked up under its
 * new parent. OpenAgain and UseAnotherApp often come in the middle of a movement, to check what a
 * restart or a pause keeps, finishes or drops. The steps of a test build on each other, so neither
 * their order nor the waits between them can be changed freely.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/play/disc.h"
#include "behaviours/toolkit/effect.h"
#include "core/basics/user_interface.h"
#include "heard.h"
#include "visit.h"

namespace {

// The helpers hold no state of their own; a test keeps its paths and earlier measurements in local
// variables.
struct DanceTest : Visit {
    // The raw pointer owns nothing, and it can be null when no clothes are worn, so the caller
    // asserts it before it reads the name.
    static KTDraggableObject* Worn(const std::string& person) {
        return At<KTECharacterController>(person)->socketData.outfit->FirstChild().get();
    }

    // Aims at the centre of the outfit's collider and not at the person's own place, so that the
    // clothes are dropped on the spot that takes them.
    static void Dress(const std::string& clothes, const std::string& person) {
        Put(clothes, Vector2(At<KTECharacterController>(person)->socketData.outfit->Collider()->GetBounds().center));
    }

    // The moon carries the disc jockey's table. In the middle of its show, a message comes, and then the town closes.
    void LetTheMoonDown(const std::string& stage) {
        // The heights below are measured from this one, which must be read before the lever is
        // touched. If it is 10, the moon has to be below 7 after five seconds, still above 4 just
        // after the pause, and below 2 after the restart.
        float up = Place(stage + "Behind/Moon").y;
        Touch(stage + "Lever");
        Wait(5);
        EXPECT_TRUE(At<ParticleSystem>(stage + "Behind/Moon/Stars")->IsEmitting());
        EXPECT_LT(Place(stage + "Behind/Moon").y, up - 3);
        // A pause holds the show where it is: a moment later the stars still come and the moon has
        // not jumped to its lowest place.
        UseAnotherApp();
        Wait(0.1f);
        EXPECT_TRUE(At<ParticleSystem>(stage + "Behind/Moon/Stars")->IsEmitting());
        EXPECT_GT(Place(stage + "Behind/Moon").y, up - 6);
        // A restart does the opposite of a pause and finishes the way down at once. No wait
        // follows it, so the moon must already be low and the stars must have ended.
        OpenAgain();
        EXPECT_LT(Place(stage + "Behind/Moon").y, up - 8);
        EXPECT_FALSE(At<ParticleSystem>(stage + "Behind/Moon/Stars")->IsEmitting());
    }
};

TEST_F(DanceTest, ThreeLooksAreShownToTheMusicThatAChildChose) {
    Open("Dance hall", {"Sewing room"});
    // The stage path ends in a slash because parts are appended to it directly, while the podium
    // path needs one added. The judge stands beside the podium's moving part, not on it, and so
    // stays in reach when it rises.
    std::string stage = "Things/Disc jockey's stage/", podium = "Things/Judged podium/Height/Podium",
                judge = "Things/Judged podium/Judge";
    std::vector<std::pair<std::string, std::string>> looks{
        {"Disco dancer", "Left"}, {"Waltz queen", "Middle"}, {"Samba king", "Right"}};
    // After this loop a dancer's path is podium, place, name. The check after the moon's show and
    // the later step behind the table both rely on that.
    for (auto& [dancer, place] : looks) Put("Things/Floor/" + dancer, podium + "/" + place);

    LetTheMoonDown(stage);
    for (auto& [dancer, place] : looks) EXPECT_TRUE(IsThere(podium + "/" + place + "/" + dancer)) << dancer;

    // The record's own light chooses the pink party here. A later test takes that light away from
    // the same record and gets green.
    Put("Things/Floor/Waltz record", stage + "Player/Turntable");
    EXPECT_TRUE(IsThere(stage + "Party/Pink"));
    EXPECT_TRUE(IsThere(stage + "Party/Ball"));
    OpenAgain();
    EXPECT_TRUE(IsThere(stage + "Party/Pink")) << "it still plays";

    // The resting height is read before the judge is touched. The podium must rise by more than
    // 0.7, and after the second touch and a restart it must be back within 0.01 without any wait.
    float low = Place(podium).y;
    Touch(judge);
    EXPECT_TRUE(IsThere(judge + "/Tick"));
    WaitUntil([&] { return Place(podium).y > low + 0.7f; }, 3);
    Touch(judge);
    OpenAgain();  // before the judge's sign has sunk
    EXPECT_TRUE(IsThere(judge + "/Cross"));
    EXPECT_NEAR(Place(podium).y, low, 0.01f);

    // The moon is still down from the first part, so this touch sends it up again, and that ends
    // the party.
    Touch(stage + "Lever");
    Wait(1.5f);
    EXPECT_FALSE(IsThere(stage + "Party/Ball")) << "the record has fallen out";
    Put("Things/Floor/Samba record", OnFloor(3));
    Touch(stage + "Lever");
    // The moon's way down takes longer than five seconds: in LetTheMoonDown it is still less than
    // 6 below its start after that time, though it ends more than 8 below. The dancer can only be
    // put behind the table once it has arrived.
    Wait(11);
    Put(podium + "/Left/Disco dancer", stage + "Behind/Moon/Behind the table");
    EXPECT_TRUE(IsThere(stage + "Behind/Moon/Behind the table/Disco dancer"));
    Touch(stage + "Lever");
    // Two seconds are enough for the dancer to leave the rising table. The first check only asks
    // that some character is still found in the room, the second that this one no longer sits
    // there.
    Wait(2);
    EXPECT_TRUE(At("Things")->Within<KTECharacterController>());
    EXPECT_FALSE(IsThere(stage + "Behind/Moon/Behind the table/Disco dancer")) << "got off in time";
}

TEST_F(DanceTest, APlaceOnAStageMayBeSwitchedOffUntilTheStageIsDown) {
    // The content switches off the collider of the place behind the table. The stage has to switch
    // it on when the moon is down, or the girl would find nothing there that takes her.
    Open(R"({"use": "dance/DjStage", "name": "Stage", "at": [0, 0.6], "below": {"Behind/Moon/Behind the table": {
             "BoxCollider2D": {"enabled": false}}}},
            {"use": "people/Girl", "name": "Girl", "at": [6, 0.6]})");
    Touch("Stage/Lever");
    Wait(11);
    Put("Girl", "Stage/Behind/Moon/Behind the table");
    EXPECT_TRUE(IsThere("Stage/Behind/Moon/Behind the table/Girl"));
}

TEST_F(DanceTest, WhoSitsAtTheHarpPlays) {
    Open("Dance school");
    std::string stage = "Things/Harp stage/", seat = stage + "Cloud/Seat";
    // Looks the particles up anew on each call, so that it can be used before and after a restart
    // without holding on to an old object.
    auto plays = [&] { return At(stage + "Cloud/Strings")->Within<ParticleSystem>()->IsPlaying(); };
    // The seat is given as a point and not as a path, so the swan is simply let go at that height.
    // She must end up at the back of the room, and the next step picks her up from there.
    Put("Things/Floor/Little swan", Place(seat));
    ASSERT_TRUE(IsThere("Things/Back/Little swan")) << "nobody gets onto it while it hangs in the sky";
    // Brings her from the back to the floor, because the later step looks for her under
    // Things/Floor.
    Put("Things/Back/Little swan", Place("Things/Floor") + Vector2(1, 0.5f));
    float hung = Place(stage + "Cloud").y;
    Touch(stage + "Lever");
    // Checked directly after the touch: the cloud has to start from where it hung, within 0.2, and
    // must not jump to another height first.
    EXPECT_NEAR(Place(stage + "Cloud").y, hung, 0.2f) << "it comes from there";
    Wait(11);
    Put("Things/Floor/Little swan", seat);
    ASSERT_TRUE(IsThere(seat + "/Little swan"));
    EXPECT_TRUE(plays());
    OpenAgain();
    EXPECT_TRUE(plays());
    // The second touch takes the cloud up. Within 1.5 seconds the music has to stop and nobody may
    // be left on it, otherwise she would be carried out of reach.
    Touch(stage + "Lever");
    Wait(1.5f);
    EXPECT_FALSE(plays()) << "she got off";
    EXPECT_FALSE(At(stage + "Cloud")->Within<KTECharacterController>()) << "nobody rides up with it";

    auto pianoPlays = [] { return At("Things/Piano/Left speaker/Notes")->Within<ParticleSystem>()->IsPlaying(); };
    EXPECT_TRUE(pianoPlays());
    // The bin takes the pianist away for a while. One second later the piano is silent, and after
    // 31 more seconds he must sit there again and play without anybody's help.
    Put("Things/Piano/Stool/Seat/Ballet pianist", Middle("Things/Bin"));
    Wait(1);
    EXPECT_FALSE(pianoPlays()) << "nobody is seen there";
    Wait(31);
    EXPECT_TRUE(pianoPlays()) << "he is back";
}

TEST_F(DanceTest, HairTakesTheColourThatIsPoured) {
    Open("Dressing room");
    std::string machine = "Things/Conditioner", star = "Things/Floor/Star of tonight";
    // Takes the path as a parameter because the person's path changes when he sits down in the
    // machine and again when he leaves it.
    auto hair = [&](const std::string& person) {
        return At<KTECharacterController>(person)->visualData.hairRenderer->GetColor();
    };
    Color before = hair(star);
    // The dye stays in the finger above the funnel, and the stream runs only meanwhile: it must be
    // gone directly after the drop, with no wait. The liquid keeps the blue.
    Take("Things/Shelf of dyes/Surface/Dye in blue");
    Move(Middle(machine + "/Funnel"), 12);
    Wait(2);
    EXPECT_TRUE(IsThere(machine + "/Stream/Flow"));
    Drop();
    EXPECT_FALSE(IsThere(machine + "/Stream/Flow"));
    EXPECT_GT(At<SpriteRenderer>(machine + "/Liquid")->GetColor().b, 0.9f);

    Put(star, machine + "/Seat");
    std::string sitting = machine + "/Seat/Star of tonight";
    Touch(machine);
    // The hair is still unchanged 1.5 seconds after the touch and coloured after 3.5. A check
    // before the colour changes is needed to show that the machine takes its time.
    Wait(1.5f);
    EXPECT_TRUE(IsThere(machine + "/On"));
    EXPECT_EQ(hair(sitting), before) << "it takes a while";
    Wait(2);
    Color blue = hair(sitting);
    // Compares two channels, because a light colour has much blue as well. White has 1 in both and
    // fails, since 1 is not above 1.5; a blue of 0.9 with a red of 0.2 passes.
    EXPECT_GT(blue.b, blue.r + 0.5f);
    // A pause leaves the machine running, while a restart switches it off and keeps the colour
    // that the hair has already taken.
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(IsThere(machine + "/On"));
    OpenAgain();  // while he sits below the hood
    EXPECT_EQ(hair(sitting), blue);
    EXPECT_TRUE(IsThere(machine + "/Off"));
    // Back on the floor the person is found under the first path again, which the next step uses.
    // The tiara then shows that the hat's place, which may have been shut below the hood, takes
    // things again.
    Put(sitting, OnFloor(0.4f));
    Put("Things/Vanity/On the cushion/Tiara",
        Vector2(At<KTECharacterController>(star)->socketData.hat->Collider()->GetBounds().center));
    EXPECT_TRUE(At<KTECharacterController>(star)->socketData.hat->Count()) << "nothing of her stays closed";
}

TEST_F(DanceTest, WhatSlidesOutOfTheClosetComesDownThoughItTurns) {
    Open("Dressing room");
    std::string closet = "Things/Closet/";
    // The pointer is kept to the end, which works because this test doesn't restart.
    auto tiara = Take("Things/Vanity/On the cushion/Tiara");
    CarryTo(Place(closet + "Shelves/Hats/Upper") + Vector2(-0.5f, 0.1f));
    Frame::Advance(9);  // so that the tiara isn't thrown
    Release();
    // The closet has to turn while the tiara is still gliding to its shelf. Touched earlier or
    // later, the closet would not meet it on its way.
    WaitUntil([&] { return tiara->IsGliding(); }, 2);  // the shut door would hide it
    Touch(closet + "On");
    Wait(2);
    EXPECT_TRUE(IsThere("Things/Floor/Tiara")) << tiara->Describe();
}

TEST_F(DanceTest, WheelsLoseNoClothes) {
    Open("Dressing room");
    // A multiset keeps duplicates, so the loss of one of two hats with the same name is noticed.
    // Inactive things are counted too, because shelves and sets that are turned away are hidden
    // but must keep their clothes.
    auto clothes = [] {
        std::multiset<std::string> names;
        for (auto* thing : At("Things")->AllWithin<KTDraggableObject>(Inactive::Include))
            names.insert(thing->GetName());
        return names;
    };
    auto before = clothes();
    std::string closet = "Things/Closet/", mannequins = "Things/Mannequins/";
    Touch(closet + "Door");
    Wait(0.5f);
    Touch(mannequins + "Wheel");
    WaitUntilThere(closet + "Door/Shut", 0.2f);  // out of their way
    WaitUntilThere(closet + "Door/Open", 1);
    // Moving the hat to the floor doesn't change the count, which covers the whole room and knows
    // only names, so the earlier list stays valid.
    Put(closet + "Shelves/Hats/Upper/TopHat", OnFloor(1.8f));
    for (std::string turn : {"On", "Wheel", "Back", "Back"}) {
        Touch(closet + turn);
        // The restart follows the touch directly and so falls into the turn. The clothes must be
        // complete and the door open again afterwards, just as after an undisturbed turn.
        if (turn == "Wheel") OpenAgain();  // while the closet turns
        Wait(1.2f);
        EXPECT_EQ(clothes(), before) << turn;
        EXPECT_TRUE(IsThere(closet + "Door/Open")) << turn;
    }
    EXPECT_TRUE(IsThere(closet + "Shelves/Hats/Upper/SunHat")) << "once round";

    // Together with the touch before the closet's turns this makes three turns of the mannequins.
    // There are three sets, so the one with the hearts has to stand there again with its gown. The
    // second turn is cut by a restart after 0.1 seconds.
    for (int turn = 0; turn < 2; ++turn) {
        Touch(mannequins + "Wheel");
        Wait(0.1f);
        if (turn == 1) OpenAgain();
        Wait(1);
        EXPECT_EQ(clothes(), before);
    }
    EXPECT_TRUE(IsThere(mannequins + "Hearts/Tall one/Body/Outfit/Gown"));
}

TEST_F(DanceTest, MannequinsMayWaitOutOfSight) {
    // Two sets are left active by the content but wait at a height of 99. A turn has to bring the
    // chosen set down to the mannequins' own place, and not only switch it on.
    Open(R"({"use": "dance/Mannequins", "at": [0, 0.6],
             "below": {"Stars": {"active": true, "at": [0, 99]}, "Flowers": {"active": true, "at": [0, 99]}}})");
    // This is the order in which the wheel shows them, beginning after the hearts. After each turn
    // one set is visible and the other two are not.
    for (std::string set : {"Stars", "Flowers", "Hearts"}) {
        Touch("Mannequins/Wheel");
        Wait(1);
        for (std::string other : {"Stars", "Flowers", "Hearts"})
            EXPECT_EQ(IsThere("Mannequins/" + other), other == set) << other;
        EXPECT_EQ(Place("Mannequins/" + set), Place("Mannequins"));
    }
}

TEST_F(DanceTest, ADressIsSewnAndWorn) {
    Open("Sewing room", {"Dance hall"});
    std::string plate = "Things/Sewing table/Plate", frock = "Things/Hook rail/1/Frock";
    // Collects the names of the pieces that are switched on below any part named Decorations.
    // Poses that show the same piece add one name: two poses with a ribbon give a size of 1, a
    // ribbon and a star give 2. ActiveSelf is asked because a piece may belong to a pose that is
    // hidden at the moment.
    auto sewn = [](const std::string& thing) {
        std::set<std::string> seen;
        for (auto* part : At(thing)->AllWithin<Transform>(Inactive::Include)) {
            if (part->GetName() == "Decorations")
                for (auto* piece : part->Children())
                    if (piece->gameObject->ActiveSelf()) seen.insert(piece->GetName());
        }
        return seen;
    };
    Put(frock, plate);
    // The restart comes right after the frock was laid down, and no wait follows, so the pattern
    // has to be sewn by then.
    OpenAgain();
    auto firstPattern = sewn(plate + "/Frock");
    EXPECT_EQ(firstPattern.size(), 1u) << "the same with every pose";
    // Lifting the frock off and laying it down again asks for the next pattern, which must differ
    // from the first.
    Put(plate + "/Frock", OnFloor(-8, 1.2f));
    Put("Things/Floor/Frock", plate);
    WaitUntil([&] { return sewn(plate + "/Frock") != firstPattern; }, 1.5f);
    Dress(plate + "/Frock", "Things/Floor/Dressmaker");
    ASSERT_TRUE(Worn("Things/Floor/Dressmaker"));
    EXPECT_EQ(Worn("Things/Floor/Dressmaker")->GetName(), "Frock");

    // Without thread the bonnet stays plain, however long it lies there. Once the thread is back
    // on its pin, the bonnet must be sewn without being laid down again.
    Put("Things/Sewing table/Pin/Thread", OnFloor(-9));
    Put("Things/Floor/Bonnet", plate);
    Wait(1.5f);
    EXPECT_TRUE(sewn(plate + "/Bonnet").empty()) << "there is no thread";
    Put("Things/Floor/Thread", "Things/Sewing table/Pin");
    WaitUntil([&] { return sewn(plate + "/Bonnet").size() == 1u; }, 1.5f);
    EXPECT_TRUE(IsThere(plate + "/Bonnet/Pictures/Ribbon"));
    auto firstDecoration = sewn(plate + "/Bonnet");
    Put(plate + "/Bonnet", OnFloor(-8, 1.2f));
    // The bonnet still wears its first decoration when it is laid down, and there is no thread.
    // The next decoration can come only after new thread has grown, hence the long limit.
    At<KTDraggableObject>("Things/Sewing table/Pin/Thread")->DestroyMe();
    Put("Things/Floor/Bonnet", plate);
    WaitUntil([&] { return sewn(plate + "/Bonnet") != firstDecoration; }, 32);  // the thread grows back
}

TEST_F(DanceTest, TheTrolleyBringsItsRiderToTheHall) {
    Open("Sewing room", {"Dance hall"});
    std::string rider = "Fashion photographer", trolley = "Dance hall/Things/Rails/Trolley";
    Put("Things/Floor/" + rider, "Things/Rails/Trolley/Seat");
    // Counts the parts of the user interface that are visible now. Comparing numbers is enough to
    // see that some are hidden during the ride and that they come back.
    auto buttons = [] {
        return std::count_if(KTUserInterface::interfaces.begin(), KTUserInterface::interfaces.end(),
                             [](auto* button) { return button->gameObject->ActiveInHierarchy(); });
    };
    auto before = buttons();
    Touch("Things/Rails/Trolley");
    Wait(1);
    EXPECT_LT(buttons(), before);
    WaitUntil([] { return Room() == "Dance hall"; }, 3);
    Wait(3);
    EXPECT_EQ(buttons(), before);
    EXPECT_TRUE(IsThere(trolley + "/Seat/" + rider));
    OpenAgain();
    // After the restart the test goes to the hall itself and measures the trolley's place there,
    // so that it doesn't depend on the room that is shown first.
    GoTo("Dance hall", Place(trolley).x);
    float home = Place(trolley).x;
    Touch(trolley);
    Wait(1);
    // The pause falls into the ride. With no wait after it, the trolley must be exactly at home
    // again and the buttons visible, or the player would be left without them.
    UseAnotherApp();
    EXPECT_EQ(Place(trolley).x, home);
    EXPECT_EQ(buttons(), before);
    Touch(trolley);
    Wait(1);
    OpenAgain();  // while the trolley comes back
    EXPECT_TRUE(IsThere(trolley + "/Seat/" + rider));
    EXPECT_EQ(buttons(), before);
}

TEST_F(DanceTest, WhatLiesOnTheTrolleyComesAlong) {
    Open("Sewing room", {"Dance hall"});
    Put("Things/Floor/Teal thread", "Things/Rails/Trolley/Seat/Surface");
    Touch("Things/Rails/Trolley");
    Wait(7);
    // The thread must lie on the same surface in the other room, and above a height of 1, so that
    // it has not dropped to the floor on the way.
    EXPECT_TRUE(IsThere("Dance hall/Things/Rails/Trolley/Seat/Surface/Teal thread"));
    EXPECT_GT(Place("Teal thread").y, 1);
}

TEST_F(DanceTest, ColouredRecordsColourTheStage) {
    Open("Fashion show");
    std::string deck = "Things/Deck/";
    auto light = [] { return At<SpriteRenderer>("Things/Stage lights/Middle")->GetColor(); };
    for (auto& [record, button] : {std::pair("Show waltz", "Green"), std::pair("Show samba", "Blue")}) {
        Put("Things/Floor/" + std::string(record), deck + "Turntable");
        // A button whose own picture is switched off counts as pressed. The slider has to move
        // soon afterwards, which shows that the deck is playing.
        EXPECT_FALSE(At<SpriteRenderer>(deck + "Buttons/" + button)->Enabled()) << record;
        auto before = Place(deck + "First slider").x;
        WaitUntil([&] { return Place(deck + "First slider").x != before; }, 0.4f);
    }
    EXPECT_EQ(At<KTSocket>(deck + "Turntable")->Count(), 1) << "one makes room for the next";
    auto played = At(deck + "Turntable")->Within<KTDraggableObject>()->Sprites()->MainSprite();
    // Compares edges: with the deck's upper edge at 2, a record whose lower edge is at 1.9 stands
    // on it, and one at 2.1 would float.
    EXPECT_LT(played->GetBounds().Min().y, At<SpriteRenderer>("Things/Deck")->GetBounds().Max().y)
        << "it stands on the deck";
    // The record is taken off first, so the colour that is read next is the one the lamp keeps
    // without it. The red button has to raise its red, and so it must still be after the show.
    Put(deck + "Turntable/Show samba", OnFloor(-8.6f));
    Color blue = light();
    Touch(deck + "Press red");
    EXPECT_GT(light().r, blue.r);

    std::string lever = "Things/Show desk/Lever";
    // The lever has three stages: the first touch lights the red lamp, the second goes live and
    // fills the screens, the third ends the show and darkens them. The restart falls into the
    // second and must not leave it.
    Touch(lever);
    EXPECT_TRUE(IsThere("Things/Show desk/Red light"));
    Touch(lever);
    EXPECT_TRUE(IsThere("Things/Live"));
    EXPECT_FALSE(IsThere("Things/Left screen/Pictures/Dark"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Things/Live")) << "the show goes on";
    EXPECT_FALSE(IsThere("Things/Left screen/Pictures/Dark"));
    Touch(lever);
    EXPECT_FALSE(IsThere("Things/Live"));
    EXPECT_TRUE(IsThere("Things/Left screen/Pictures/Dark"));
    EXPECT_GT(light().r, blue.r);
}

TEST_F(DanceTest, RecordsWithoutALightAreKnownByNumberOrColour) {
    // The name is changed last, because both lines find the record by its old path. From then on
    // it has to be addressed by the new name.
    auto rename = [](const std::string& record, const char* name) {
        At<MusicDisc>(record)->light = MusicDisc::Light::None;
        At(record)->name = name;
    };
    Open("Dance hall");
    // With no light of its own, the record is judged by its name. This one gives green, although
    // the word red is in it as well.
    rename("Things/Floor/Waltz record", "Red 214 or 215");
    Put("Things/Floor/Red 214 or 215", "Things/Disc jockey's stage/Player/Turntable");
    EXPECT_TRUE(IsThere("Things/Disc jockey's stage/Party/Green"));
    EXPECT_FALSE(IsThere("Things/Disc jockey's stage/Party/Pink"));

    Open("Fashion show");
    rename("Things/Floor/Show samba", "Show samba in blue 215");
    Put("Things/Floor/Show samba in blue 215", "Things/Deck/Turntable");
    EXPECT_FALSE(At<SpriteRenderer>("Things/Deck/Buttons/Blue")->Enabled()) << "it is pressed";
}

TEST_F(DanceTest, TheDriverGetsInByTheDoorAlone) {
    Open("Stage door");
    std::string van = "Things/Van/", driver = "Van driver";
    // The van's door is shut, so the driver is refused at the doorstep with a sound and must not
    // reach his seat. Only after the door has been touched may the same seat take him.
    Take("Things/Floor/" + driver);
    CarryTo(van + "Doorstep");
    Release();
    EXPECT_TRUE(IsHeard("door")) << "it is shut";
    Wait(2);
    EXPECT_FALSE(IsThere(van + "Driver's seat/" + driver));
    if (!IsThere("Things/Floor/" + driver)) return;
    Touch(van + "Door");
    Wait(0.5f);
    Put("Things/Floor/" + driver, van + "Driver's seat");
    ASSERT_TRUE(IsThere(van + "Driver's seat/" + driver));
    Touch(van + "Door");
    Wait(0.5f);
    Touch(van + "Door/Window");
    Wait(1);
    // Read after the window has been opened, with the door shut again. The restart must keep this
    // height, and the next touch lifts the pane by 0.8: from 1.2, for example, to 2.
    float down = Place(van + "Door/Window/Pane").y;
    float sits = Place(van + "Driver's seat/" + driver).y;
    OpenAgain();
    EXPECT_NEAR(Place(van + "Driver's seat/" + driver).y, sits, 0.01f) << "his cap is below the roof";
    EXPECT_NEAR(Place(van + "Door/Window/Pane").y, down, 0.01f);
    Touch(van + "Door/Window");
    Wait(1);
    EXPECT_NEAR(Place(van + "Door/Window/Pane").y, down + 0.8f, 0.01f);
}

TEST_F(DanceTest, LightsAreAsTheyWereAfterARestart) {
    Open("Fashion show");
    // Gives one character for each bulb in the order of the children, such as "*..*", so two
    // moments can be compared as a whole pattern.
    auto bulbs = [] {
        std::string lit;
        for (auto* bulb : At("Things/Entrance/Bulbs")->transform->Children())
            lit += bulb->gameObject->ActiveSelf() ? '*' : '.';
        return lit;
    };
    // Adds up three truth values, so the result runs from 0 to 3.
    auto flashes = [] {
        return IsThere("Things/Photographers/Bear's flash") + IsThere("Things/Photographers/Cat's flash") +
               IsThere("Things/Photographers/Frog's flash");
    };
    // The stage lamp comes first, so the panels of the catwalk begin at index 1. The comparison of
    // 1 and 2 is therefore one of the first two panels.
    auto colors = [] {
        std::vector<Color> seen{At<SpriteRenderer>("Things/Stage lights/Middle")->GetColor()};
        for (auto* panel : At("Things/Catwalk")->transform->Children())
            seen.push_back(panel->gameObject->Get<SpriteRenderer>()->GetColor());
        return seen;
    };
    auto panels = colors();
    EXPECT_NE(panels[1], panels[2]) << "each has its own from the start";
    Put("Things/Floor/Show disco", "Things/Deck/Turntable");
    Touch("Things/Deck/Press blue");
    Touch("Things/Catwalk");
    Touch("Things/Entrance/Bulbs");
    Touch("Things/Photographers");
    // The photographers' own flashes must be over before they are all asked at once, or the count
    // of three would prove nothing. A restart then keeps the colours but not the flashes.
    Wait(3);
    auto before = colors();
    ASSERT_EQ(flashes(), 0);
    Touch("Things/Photographers/Everybody!");
    ASSERT_EQ(flashes(), 3);
    OpenAgain();
    EXPECT_EQ(colors(), before);
    EXPECT_EQ(flashes(), 0);
    // Taken after the restart, so a change within a second shows that the bulbs run on without
    // another touch.
    auto lit = bulbs();
    WaitUntil([&] { return bulbs() != lit; }, 1);
}

TEST_F(DanceTest, MusicGoesOnAfterARestart) {
    Open("Stage door", {"Dance school"});
    std::string boombox = "Stage door/Things/Costume trunk/Boombox/",
                girl = "Stage door/Things/Van/Middle seat/Smallest acrobat";
    Touch(boombox + "Play");
    // The girl stays seated in the van, and the record is dropped at the centre of her hand. What
    // she holds must survive both the change of room and the restart.
    Put("Things/Floor/Party record",
        Vector2(At<KTECharacterController>(girl)->socketData.leftHand->Collider()->GetBounds().center));
    ASSERT_TRUE(At<KTECharacterController>(girl)->socketData.leftHand->Count());
    GoTo("Dance school", 7);
    std::string chest = "Dance school/Things/Chest/Top/";
    Touch(chest + "Musical box");
    Touch(chest + "Magic flower");
    // The colour is read 1.2 seconds after the touch, and again 1.2 seconds after the restart, so
    // that both readings come at the same distance from their start.
    Wait(1.2f);
    auto color = [&] { return At<SpriteRenderer>(chest + "Magic flower/Blossom")->GetColor(); };
    Color flower = color();
    OpenAgain();
    Wait(1.2f);
    EXPECT_EQ(color(), flower);
    EXPECT_TRUE(At<KTEObjectAnimation>(chest + "Musical box")->isPlaying);
    EXPECT_TRUE(IsHeard("music_box"));
    EXPECT_TRUE(IsThere(boombox + "Cones"));
    EXPECT_TRUE(Effect(At<KTEInstantiateParticleSystem>(boombox + "Notes")).IsPlaying());
    EXPECT_TRUE(At<KTECharacterController>(girl)->socketData.leftHand->Count())
        << "she may keep what she got in the van";
}

TEST_F(DanceTest, AClipStaysInTheHairOfWhoeverTouchesATrampoline) {
    Open(R"({"use": "dance/Trampoline", "at": [-4, 0.6]}, {"use": "people/Girl", "at": [0, 0.6]},
            {"use": "salon/Clip", "name": "Clip", "at": [4, 1], "picture": "salon/clip_star"})");
    Put("Clip", "Girl/Pictures/Hat");
    Take("Girl");
    CarryTo(Vector2(0, 3));
    // The trampoline is moved to the girl while the finger still holds her, so it meets the clip
    // in her hair. The clip must stay among her pictures and not pass to the cloth.
    FindThing("Trampoline")->ResetTo({0.4f, 5});
    Wait(1);
    EXPECT_EQ(PathOf("Clip"), "Girl/Pictures/Clip");
}

TEST_F(DanceTest, ATrampolineIsCarriedAwayWithoutItsJumper) {
    Open("Stage door");
    std::string trampoline = "Things/Floor/Trampoline", jumper = "Somersaulter",
                jumping = trampoline + "/Cloth/" + jumper;
    // Let go 2.5 above the trampoline, the jumper lands on its cloth. The same drop is repeated
    // after the restart, to show that the cloth still takes somebody after it was carried away
    // with a jumper on it.
    Put("Things/Floor/" + jumper, Place(trampoline) + Vector2(0, 2.5f));
    ASSERT_TRUE(IsThere(jumping));
    Put(trampoline, OnFloor(-3, 0.5f));
    ASSERT_TRUE(IsThere("Things/Back/" + jumper)) << "got off";
    OpenAgain();
    Put("Things/Back/" + jumper, Place(trampoline) + Vector2(0, 2.5f));
    EXPECT_TRUE(IsThere(jumping)) << "it still works";
}

TEST_F(DanceTest, WhatContentLeavesOutIsNotMissed) {
    // Each entry names only the few fields that bring up the child called New, and leaves the
    // others out. A prop that needs one of those would fail here.
    struct {
        std::string name, script;
    } props[] = {
        {"Umbrella", R"("KTCFashionShowPhotoUmbrella": {"umbrellaOn": "New"})"},
        {"Reflector", R"("KTCFashionShowReflectorRotating": {"lightt": "New"})"},
        {"Curtain", R"("KTCFashionShowChangeBackground": {"backgrounds": ["Old", "New"]})"},
        {"Closet", R"("KTCDanceSchoolClosetChanger": {"wheelClick": ".", "cabinets": ["Old", "New"]})"},
        {"Lever", R"("KTCFashionShowLever": {"redLight": "New"})"},
    };
    std::string objects;
    float x = -8;
    // The position is raised before it is used, so the props stand at -5.5, -3, -0.5, 2 and 4.5,
    // between the girl at -9 and the conditioner at 8. Each object ends in a comma because the
    // next text is appended directly.
    for (auto& prop : props)
        objects += R"({"use": "Knob", "name": ")" + prop.name + R"(", "at": [)" + std::to_string(x += 2.5f) +
                   R"(, 3], "picture": "parts/button", )" + prop.script + R"(, "children": [
                       {"name": "Old", "KTIdentifier": {}, "picture": "parts/button"},
                       {"name": "New", "KTIdentifier": {}, "active": false, "picture": "parts/button"}]},)";
    Open(objects + R"({"use": "people/Girl", "name": "Girl", "at": [-9, 0.6]}, {
        "use": "dance/Conditioner", "at": [8, 0.6], "KTCFashionShowHairConditionerMachine": {"top": null}})");
    for (auto& prop : props) {
        Touch(prop.name);
        Wait(1.2f);
        EXPECT_TRUE(IsThere(prop.name + "/New")) << prop.name;
    }
    Put("Girl", "Conditioner/Seat");
    // The first touch switches the machine on and the second off, even though its top is missing.
    for (bool on : {true, false}) {
        Touch("Conditioner");
        Wait(1);
        EXPECT_EQ(IsThere("Conditioner/On"), on);
    }
}

TEST_F(DanceTest, SwitchedOffDoorsWorkAfterTheFirstMove) {
    Open(R"({"use": "dance/MirrorDoors", "name": "Doors", "at": [-5, 0.6],
             "below": {"Right": {"BoxCollider2D": {"enabled": false}}}},
            {"use": "dance/Closet", "at": [4, 0.6], "below": {"On": {"BoxCollider2D": {"enabled": false}}}})");
    // Makes sure that the collider really starts switched off; otherwise the last check would pass
    // without any movement.
    EXPECT_FALSE(At<Collider2D>("Closet/On")->Enabled());
    Touch("Doors/Left");
    Touch("Closet/Back");
    Wait(7);
    for (auto* part : {"Doors/Right", "Closet/On"}) EXPECT_TRUE(At<Collider2D>(part)->Enabled()) << part;
}

}  // namespace
