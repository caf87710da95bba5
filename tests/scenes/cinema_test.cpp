/*
 * Plays the cinema's rooms as a visitor would, with touches, drags and waits: tickets, films,
 * popcorn, the fridge, the projector and its cans, and the light of the screening hall. A test
 * opens a room or a small scene written as text, acts through the helpers of Visit, and then looks
 * by path at what is there. Where OpenAgain stands between the act and the check, the state has to
 * outlive a restart. A moved thing gets a new path, so the tests keep references to what they
 * follow and ask for its path again.
 */
#include "behaviours/characters/character.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/fire/fire.h"
#include "behaviours/food/liquid_item.h"
#include "behaviours/food/popcorn_box.h"
#include "core/game/save_manager.h"
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/draw/video.h"
#include "heard.h"
#include "ui/daily_reward.h"
#include "ui/hearts_bar.h"
#include "ui/object_list.h"
#include "visit.h"

namespace {

struct Cinema : Visit {
    // Begins with the room, so the helpers work both when the hall was opened first and when it is
    // a further room.
    static inline const std::string screen = "Screening hall/Screen/";
    static Ref<VideoPlayer> Player() { return At<VideoPlayer>(screen + "Player"); }
    static bool IsSeen(const std::string& path) { return IsThere(path) && At<SpriteRenderer>(path)->Enabled(); }
    static Ref<Sprite> Picture(const std::string& path) { return At<SpriteRenderer>(path)->GetSprite(); }
    // Each of the two asks for both objects, so while both or neither are shown it is neither day
    // nor night.
    static bool IsDay() { return IsThere("Screening hall/Day") && !IsThere("Screening hall/Night"); }
    static bool IsNight() { return IsThere("Screening hall/Night") && !IsThere("Screening hall/Day"); }

    static void PrintTicket(const std::string& machine = "Things/Ticket machine") {
        Touch(machine, 0.1f);
        Wait(1.5f);
    }

    static size_t PicturesOnScreen(float seconds) {  // how many different ones the film shows meanwhile
        std::set<const Texture2D*> seen;
        // PicturesOnScreen(4) looks at 0, 0.7, 1.4, 2.1, 2.8 and 3.5 seconds, six times, and tells
        // the textures apart by their address.
        for (float time = 0; time < seconds; time += 0.7f) {
            Ref<Texture2D> picture = At<SpriteRenderer>(screen + "Film")->Values()->Find("_MainTex")->texture;
            seen.insert(picture.get());
            Wait(0.7f);
        }
        return seen.size();
    }

    static void StartFilm() {
        Touch(screen + "Start/Button");
        // Covers the time between the touch and the running film; NoFilmBeginsForNobody leaves the
        // room within it.
        Wait(3.3f);
    }
};

TEST_F(Cinema, AnEvening) {
    Open("Cinema", {"Snack bar", "Screening hall"});
    std::string machine = "Things/Ticket machine/", hall = "Screening hall/",
                tray = "Snack bar/Things/Popcorn machine/Tray";
    // This choice decides the clip that is expected further down, cinema/cake.
    Touch(machine + "Right");
    PrintTicket();
    ASSERT_TRUE(IsThere(machine + "Slot/Ticket"));
    auto boy = At<KTECharacterController>("Things/Floor/Duck fan");
    Put(machine + "Slot/Ticket", Vector2(boy->socketData.leftHand->Collider()->GetBounds().center));
    EXPECT_EQ(boy->socketData.leftHand->Count(), 1);

    Put("Snack bar/Things/Snack table/Surface/Popcorn box", tray);
    Touch("Snack bar/Things/Popcorn machine/Red");
    Wait(6);
    Touch(tray + "/Popcorn box/Red");
    // A full box has level 5, as PopcornComesInThreeColours shows, and the touch on it took one
    // piece: 5 - 1 = 4.
    EXPECT_EQ(At<KTEPopcornBox>(tray + "/Popcorn box")->currLevel, 4) << "he has taken a piece";

    GoTo("Cinema", Place("Things/Floor").x);
    Wait(1);
    // He stays on the finger from here to the seat, so going through the door has to bring along
    // what is held.
    Take("Things/Floor/Duck fan");
    GoThrough("To the film", "Screening hall");
    CarryTo(hall + "Things/First seat/Seat");
    Drop();
    EXPECT_TRUE(IsThere(hall + "Things/First seat/Seat/Duck fan"));
    EXPECT_TRUE(IsNight());
    StartFilm();
    EXPECT_TRUE(Player()->IsPlaying());
    EXPECT_EQ(Player()->clip->name, "cinema/cake");
    EXPECT_GT(PicturesOnScreen(4), 3u) << "the pictures move";
    WaitUntil([&] { return !Player()->IsPlaying(); }, 7);
    EXPECT_FALSE(CanTouch(hall + "Things/Left cannon")) << "it has fired";
    Touch(hall + "Things/Light lever");
    Wait(2);
    EXPECT_TRUE(IsDay());

    OpenAgain();
    EXPECT_TRUE(IsDay());
    EXPECT_TRUE(IsThere(hall + "Things/First seat/Seat/Duck fan"));
    StartFilm();
    EXPECT_EQ(Player()->clip->name, "cinema/cake") << "as it was chosen";
}

TEST_F(Cinema, AFilmIsStoppedAndGoesOn) {
    Open("Screening hall", {"Cinema"});
    StartFilm();
    Wait(2);
    EXPECT_FALSE(IsSeen(screen + "Still"));
    Touch(screen + "Large");
    EXPECT_TRUE(IsThere(screen + "Over the film"));
    // Losing the focus ends the film: the controls go, and the next start begins anew. A pause,
    // further down, goes on from its position instead.
    Device::onFocus(false);
    EXPECT_FALSE(IsThere(screen + "Over the film"));
    EXPECT_FALSE(Player()->IsPlaying());
    StartFilm();
    EXPECT_LT(Player()->Position(), 1) << "from the beginning";
    Wait(2);
    Touch(screen + "Pause");
    float position = Player()->Position();
    EXPECT_TRUE(IsSeen(screen + "Still"));
    Wait(1);
    Touch(screen + "Start/Button");
    Wait(0.5f);
    EXPECT_GT(Player()->Position(), position) << "from where it was";
    Touch("To the tickets");
    Wait(1);
    EXPECT_FALSE(Player()->IsPlaying()) << "nobody watches it";

    // Choosing another film drops the old position and changes the still picture.
    Touch("Cinema/Things/Ticket machine/Left");
    EXPECT_EQ(Player()->Position(), 0);
    EXPECT_EQ(Picture(screen + "Still")->GetName(), "cinema/dance_1");
    // With this little memory the film must not play, yet the button has to come back. The
    // pretence is ended before the checks because it belongs to Device, not to the fixture.
    Device::PretendMemorySizeMB(512);
    StartFilm();
    Device::PretendMemorySizeMB(-1);
    EXPECT_FALSE(Player()->IsPlaying());
    EXPECT_TRUE(CanTouch(screen + "Start/Button")) << "one may try again";
}

TEST_F(Cinema, EverybodyGetsATicket) {
    Open("Cinema");
    std::string slot = "Things/Ticket machine/Slot";
    for (int guest : {0, 1, 2}) {
        PrintTicket();
        ASSERT_EQ(At<KTSocket>(slot)->Count(), 1) << guest;
        // Empties the slot for the next guest; the tickets go to x = 3, 4.5 and 6.
        Put(At<KTSocket>(slot)->FirstChild()->gameObject->Path(), OnFloor(3 + 1.5f * float(guest)));
    }
    Touch("Things/Ticket machine", 0.1f);
    auto ticket = At<KTSocket>(slot)->FirstChild();
    Wait(0.5f);
    // The second touch comes half a second after the first, well before the 1.5 seconds that
    // PrintTicket allows for a ticket. The one under way must not drop through the floor.
    Touch("Things/Ticket machine", 0.1f);
    Wait(3);
    EXPECT_GE(ticket->WorldPosition().y, Place("Things/Floor").y) << "somebody was in a hurry";
}

TEST_F(Cinema, NoFilmBeginsForNobody) {
    Open("Screening hall", {"Cinema"});
    StartFilm();
    Wait(2);
    Device::onFocus(false);
    Touch("Screen/Start/Button");
    Wait(1);
    EXPECT_FALSE(IsSeen("Screen/Still")) << "it is dark";
    GoTo("Cinema", Place("Cinema").x);
    // Longer than the 3.3 seconds of StartFilm, so a film that still began after the room was left
    // would be caught.
    Wait(4);
    EXPECT_FALSE(Player()->IsPlaying());
    GoTo("Screening hall", Place("Screening hall").x);
    Touch("Screen/Start/Button");
    Wait(1);
    EXPECT_TRUE(Player()->IsPlaying());
    EXPECT_LT(Player()->Position(), 1.5f) << "from the beginning";
}

TEST_F(Cinema, DoorsLampsAndPostersStayAsTheyAreLeft) {
    Open("Cinema", {"Snack bar"});
    std::string fridge = "Snack bar/Things/Cinema fridge/Left";
    int order = At<SortingGroup>(fridge)->SortingOrder();
    Touch("Things/Posters/Poster");
    auto poster = Picture("Things/Posters/Poster");
    Touch("Things/Gate lights");
    EXPECT_TRUE(IsThere("Things/Gate lights/Left light"));
    Touch(fridge);
    std::string candy = "Snack bar/Things/Candy machine/";
    Touch(candy + "Flap");
    Wait(1);
    OpenAgain();
    // Unlike the poster and the gate lights, the flap is shut again after a restart.
    EXPECT_FALSE(CanTouch(candy + "Candy"));
    Touch(candy + "Flap");
    EXPECT_TRUE(CanTouch(candy + "Candy"));
    EXPECT_EQ(Picture("Things/Posters/Poster"), poster);
    EXPECT_TRUE(IsThere("Things/Gate lights/Left light"));
    EXPECT_EQ(At<SortingGroup>(fridge)->SortingOrder(), order) << "shut, it is no farther in front than before";
}

TEST_F(Cinema, ABoxThatWasThrownAwayIsntFilledUnseen) {
    // In such a text "use" names a template and "below" reaches parts of it by their path; here
    // the tray gets a box of its own.
    Open(R"({"use": "stores/Popcorn", "name": "Machine", "at": [-4, 2.1],
             "below": {"Tray": {"children": [{"use": "kitchen/PopcornBox"}]}}},
            {"use": "Bin", "at": [6, 1]})");
    Put("Machine/Tray/Popcorn box", Middle("Bin"));
    Touch("Machine/Button");
    EXPECT_FALSE(IsThere("Machine/On"));
    // After this time the box is back in its tray, as things that were thrown away return to their
    // first place, and the machine runs again.
    Wait(33);
    Touch("Machine/Button");
    EXPECT_TRUE(IsThere("Machine/On"));
}

TEST_F(Cinema, AShutFridgeTakesNothing) {
    Open("Snack bar");
    std::string fridge = "Things/Cinema fridge/", shelf = fridge + "Middle shelf";
    for (auto* fruit : {"apple", "pear"})
        EXPECT_FALSE(TouchPlaceOf(At<KTDraggableObject>(fridge + "Lower shelf/" + fruit)));
    auto box = At<KTDraggableObject>("Things/Snack table/Surface/Popcorn box");
    Put(box->gameObject->Path(), Place(shelf) + Vector2(0, 0.1f));
    EXPECT_FALSE(box->transform->IsWithin(At("Things/Cinema fridge")->transform)) << "behind its doors";
    Touch(fridge + "Left");
    Wait(1);
    Take(box->gameObject->Path());
    CarryTo(Place(shelf) + Vector2(-0.5f, 0.6f));
    Release();
    // Shuts the door right after the release 0.6 above the shelf, while the box may still fall: it
    // has to go on down to the floor and must not rest on a hidden shelf.
    Touch(fridge + "Left");
    Wait(2);
    EXPECT_LT(box->WorldPosition().y, 2) << "it doesn't hang in the air";
    Touch(fridge + "Left");
    Wait(1);
    Put(box->gameObject->Path(), Place(shelf) + Vector2(-0.5f, 0.1f));
    EXPECT_TRUE(IsThere(shelf + "/Popcorn box"));
    auto place = Place(shelf + "/Popcorn box");
    OpenAgain();
    EXPECT_EQ(Place(shelf + "/Popcorn box"), place);
}

TEST_F(Cinema, WhatSlidesOffAShelfFallsOnWhenTheFridgeShuts) {
    Open(R"({"use": "cinema/Fridge", "at": [0, 2]},
            {"use": "Toy", "name": "Drum", "picture": "toys/drum", "at": [4, 1]})");
    Touch("Cinema fridge/Left");
    Wait(1);
    auto toy = Take("Drum");
    float shelf = Place("Cinema fridge/Upper shelf").y;
    CarryTo(Vector2(2.5f, shelf));
    // The toy is thrown, not laid down: the finger moves 1.6 to the left and 0.8 up just before it
    // lets go. The door shuts once the toy has sunk 0.1 below the shelf.
    Move(Finger() + Vector2(-1.6f, 0.8f), 2);
    Release();
    WaitUntil([&] { return toy->WorldPosition().y < shelf - 0.1f; }, 1);
    Touch("Cinema fridge/Left");
    Wait(2);
    EXPECT_LT(toy->WorldPosition().y, 2);
}

TEST_F(Cinema, WhatWasEatenIsInTheShutFridgeAgain) {
    Open("Snack bar");
    std::string fridge = "Things/Cinema fridge/", orange = fridge + "Middle shelf/orange";
    Vector2 place = Place(orange);
    At<KTDraggableObject>(orange)->DestroyMe();
    // Enough time for the orange to come back by itself, to within 0.1 of its old place.
    Wait(31);
    EXPECT_LT(Distance(Place(orange), place), 0.1f);
    EXPECT_FALSE(TouchPlaceOf(At<KTDraggableObject>(orange)));
    Touch(fridge + "Left");
    Wait(1);
    EXPECT_TRUE(TouchPlaceOf(At<KTDraggableObject>(orange)));
}

TEST_F(Cinema, PopcornComesInThreeColours) {
    Open("Snack bar");
    std::string machine = "Things/Popcorn machine/", box = machine + "Tray/Popcorn box",
                table = "Things/Snack table/Surface/";
    Touch(machine + "Lid");
    Touch(machine + "Blue");
    EXPECT_EQ(At<KTEPopcornBox>(table + "Popcorn box")->currLevel, 0) << "nothing stands there";
    Put(table + "Popcorn box", machine + "Tray");
    Touch(machine + "Blue");
    Wait(1.2f);
    // The machine is busy with blue, so red changes nothing: the heap is blue at the end, and no
    // red piece can be taken.
    Touch(machine + "Red");
    EXPECT_EQ(At<KTEPopcornBox>(box)->currLevel, 2);
    EXPECT_TRUE(IsHeard("popcorn"));
    EXPECT_FALSE(CanTouch(box)) << "it stays until it is full";
    OpenAgain();  // while the machine fills the box
    // The level was 2 before the restart and is 5 at once after it, so the filling is completed
    // and not broken off.
    EXPECT_EQ(At<KTEPopcornBox>(box)->currLevel, 5);
    EXPECT_EQ(Picture(box + "/Pictures/Heap")->GetName(), "cinema/heap_blue");
    EXPECT_TRUE(CanTouch(box) && CanTouch(box + "/Blue") && !CanTouch(box + "/Red"));
    for (int piece = 0; piece < 5; ++piece) {
        Touch(box + "/Blue");
        Wait(1);
    }
    EXPECT_EQ(At<KTEPopcornBox>(box)->currLevel, 0);
    Touch(machine + "Yellow");
    WaitUntil([&] { return CanTouch(box + "/Yellow") && !CanTouch(box + "/Blue"); }, 5.5f);
}

TEST_F(Cinema, ATankOfDrinksRunsDryAndFillsAgain) {
    // One glass empties this tank, as refills is 1, and it is full again 8 seconds later.
    Open(R"({"use": "cinema/Drinks", "at": [0, 2.3],
             "below": {"Tap": {"KTCCinemaWaterFiller": {"refills": 1, "refillInterval": 8}}}},
            {"use": "kitchen/Glass", "at": [3, 0.8]}, {"use": "kitchen/Glass", "name": "Second", "at": [5, 0.8]},
            {"use": "Ball", "name": "Ball", "at": [-3, 0.8]})");
    // The height of the level's picture: 1 is full and 0 is empty.
    auto level = [] { return At("Drinks/Level")->transform->LocalScale().y; };
    Put("Ball", "Drinks/Glass");
    EXPECT_FALSE(IsThere("Drinks/Glass/Ball")) << "no ball belongs there";
    Touch("Drinks/Tap");
    Wait(1.5f);
    EXPECT_EQ(level(), 1) << "what ran away doesn't count";
    Put("Glass", "Drinks/Glass");
    Touch("Drinks/Tap");
    Wait(3);
    EXPECT_TRUE(At<KTELiquidItem>("Drinks/Glass/Glass")->IsFilled());
    EXPECT_EQ(level(), 0);
    Put("Drinks/Glass/Glass", OnFloor(-5));
    Put("Second", "Drinks/Glass");
    Touch("Drinks/Tap");
    Wait(1);
    EXPECT_TRUE(At<KTELiquidItem>("Drinks/Glass/Second")->IsEmpty());
    // The waits since the first glass make 3 + 1 + 6 = 10 seconds, more than the interval of 8.
    Wait(6);
    EXPECT_EQ(level(), 1);
}

TEST_F(Cinema, PropsGoOnWithoutSomeOfTheirParts) {
    // Null references and an empty film list stand for props whose content lacks these parts; the
    // rest has to work on.
    Open(R"({"use": "cinema/TicketMachine", "at": [-5, 2],
             "KTCCinemaTicketMachine": {"screen": null, "leftButton": null, "Videos": []}},
            {"use": "cinema/Fridge", "at": [0, 2], "KTCCinemaFridgeDoors": {"leftDoor": null}},
            {"use": "haunted/Spellbook", "at": [5, 2], "KTCCinemaSpellController": {
                "sets": [null, "Pages/Stars", "Pages/Cloud"], "image1": null, "leftButton": null}})");
    PrintTicket("Ticket machine");
    EXPECT_EQ(At<KTSocket>("Ticket machine/Slot")->Count(), 1);
    Touch("Cinema fridge/Right");
    // The sets are null, Stars, Cloud. From Stars, Next leads to Cloud; from Cloud it has to pass
    // over the null entry to reach Stars.
    std::string page = IsThere("Spellbook/Pages/Stars") ? "Cloud" : "Stars";
    Touch("Spellbook/Next");
    EXPECT_TRUE(IsThere("Spellbook/Pages/" + page));
}

TEST_F(Cinema, NoTicketComesWhileTheSlotIsBlocked) {
    Open(R"({"use": "cinema/TicketMachine", "below": {"Slot": {"children": [{"name": "Gum"}]}}})");
    PrintTicket("Ticket machine");
    // The gum is no draggable thing, so it doesn't count itself: 0 means that no ticket came.
    EXPECT_EQ(At<KTSocket>("Ticket machine/Slot")->Count(), 0);
}

TEST_F(Cinema, AProjectorNeedsAnOpenCanAndAClosedCase) {
    Open("Projector room");
    std::string projector = "Things/Projector/", can = "Things/Film shelf/Lower board/Film about a duck",
                container = projector + "Case/Container";
    Touch(projector + "Body");
    Wait(1);
    EXPECT_FALSE(IsSeen(projector + "Beam"));
    EXPECT_FALSE(IsThere(can + "/Film/Film")) << "below its lid";
    auto film = At<KTDraggableObject>(can);
    // The can still has its lid on and is refused, so it ends up on the floor; its new path is
    // read from the reference.
    Put(can, container);
    EXPECT_EQ(At<KTSocket>(container)->Count(), 0) << "it is closed";
    std::string onFloor = film->gameObject->Path();
    Put(onFloor + "/Lid/Lid", OnFloor(7));
    EXPECT_TRUE(IsThere(onFloor + "/Film/Film"));
    Put(onFloor + "/Film/Film", OnFloor(-2));
    Put(onFloor, container);
    EXPECT_EQ(At<KTSocket>(container)->Count(), 0) << "there is no film in it";
    // The can is taken once it is open and has its film again.
    Put("Things/Floor/Film", film->gameObject->Path() + "/Film");
    Put(film->gameObject->Path(), container);
    ASSERT_EQ(At<KTSocket>(container)->Count(), 1);
    Touch(container + "/Film about a duck");
    EXPECT_FALSE(CanTouch(container + "/Film about a duck")) << "the case has closed";
    Touch(projector + "Body");
    EXPECT_TRUE(IsSeen(projector + "Beam"));
    OpenAgain();
    EXPECT_TRUE(IsSeen(projector + "Beam")) << "it runs on";
    Touch(projector + "Case");
    EXPECT_FALSE(IsSeen(projector + "Beam"));
}

TEST_F(Cinema, APlainCanRunsWhenItsLidIsOff) {
    // alsoFits gives the can the kind that the container takes; the doubled backslash is JSON's
    // escape for a single one.
    Open(R"({"use": "cinema/Projector", "at": [0, 2.2]},
            {"use": "Thing", "name": "Plain can", "at": [6, 1], "picture": "cinema/can", "alsoFits": ["Cinema\\Can"],
             "children": [{"name": "Part", "KTIdentifier": {}, "KTClickableObject": {},
                           "children": [{"name": "Lid"}]}]})");
    std::string container = "Projector/Case/Container";
    auto can = At<KTDraggableObject>("Plain can");
    Put("Plain can", container);
    EXPECT_EQ(At<KTSocket>(container)->Count(), 0);
    // With the lid gone the same can is accepted, although it holds no film.
    DestroyNow(At(can->gameObject->Path() + "/Part/Lid"));
    Put(can->gameObject->Path(), container);
    Touch("Projector/Case");
    Touch("Projector/Body");
    EXPECT_TRUE(IsSeen("Projector/Beam"));
}

TEST_F(Cinema, AProjectorThatRunsTooFastBurnsAndIsPutOut) {
    Open("Projector room");
    std::string projector = "Things/Projector/";
    Put("Things/Film shelf/Upper board/Film about a dance/Film/Film", projector + "Case/Container");
    Touch(projector + "Case");
    Touch(projector + "Body");
    // The first touch on the speed does no harm for 4 seconds; the second one, with the same wait,
    // makes the projector burn.
    Touch(projector + "Speed");
    Wait(4);
    EXPECT_TRUE(IsSeen(projector + "Beam"));
    Touch(projector + "Speed");
    Wait(4);
    EXPECT_FALSE(IsSeen(projector + "Beam")) << "too hot";
    EXPECT_TRUE(At<KTEFire>(projector + "Fire")->IsBurning());
    Take("Things/Floor/Extinguisher");
    CarryTo(Place(projector + "Fire") + Vector2(0.9f, -0.4f));
    Wait(6);
    EXPECT_FALSE(At<KTEFire>(projector + "Fire")->IsBurning());
    Drop();
}

TEST_F(Cinema, AFilmBringsItsCanAlong) {
    Open("Projector room");
    std::string container = "Things/Projector/Case/Container", can = "Film about a dance";
    Put("Things/Film shelf/Upper board/" + can + "/Film/Film", container);
    // The film was dragged, but the whole can has arrived with the film in it.
    ASSERT_TRUE(IsThere(container + "/" + can + "/Film/Film"));
    auto area = At<KTDraggableObject>(container + "/" + can)->Physics()->DraggableCollider()->GetBounds();
    EXPECT_LT(area.Size().x, 2) << "a finger beside the projector doesn't get the can";
    Touch("Things/Projector/Case");
    Touch("Things/Projector/Body");
    EXPECT_TRUE(IsSeen("Things/Projector/Beam"));
}

TEST_F(Cinema, OfAPileOnlyTheLowestCanGoesIntoTheProjector) {
    Open("Projector room");
    std::string container = "Things/Projector/Case/Container", lowest = "Film about a cake";
    auto upper = At<KTEStackable>("Things/Film shelf/Upper board/Film about a dance");
    Put(PathOf(lowest) + "/Lid/Blue lid", OnFloor(3));
    // Once by the can itself and once by the film in it: both ways of dragging have to leave the
    // upper can behind.
    for (auto& grip : {"", "/Film/Film"}) {
        // In the second round this takes the can out of the container again, so its path is asked
        // for each time.
        Put(PathOf(lowest), OnFloor(-2));
        Put(upper->gameObject->Path(), Place(PathOf(lowest)) + Vector2(0, 0.3f));
        ASSERT_TRUE(upper->IsMember());
        Put(PathOf(lowest) + grip, container);
        EXPECT_TRUE(IsThere(container + "/" + lowest)) << grip;
        WaitUntilStill(upper->Draggable());
        // Off the pile, and in no socket either: the upper can must not have gone along into the
        // projector.
        EXPECT_FALSE(upper->IsMember() || upper->Above<KTSocket>()) << upper->gameObject->Path();
    }
}

TEST_F(Cinema, ACanThatIsGoneFromAPileDoesNotDisturbTheProjector) {
    Open("Projector room");
    std::string container = "Things/Projector/Case/Container", lowest = "Film about a dance";
    auto upper = At("Things/Film shelf/Middle board/Film about a cake");
    Put(PathOf(lowest), OnFloor(-2));
    Put(upper->Path(), Place(PathOf(lowest)) + Vector2(0, 0.3f));
    ASSERT_TRUE(upper->Get<KTEStackable>()->IsMember());
    DestroyNow(upper);  // as when a town is read that has it elsewhere
    Put(PathOf(lowest), container);
    EXPECT_TRUE(IsThere(container + "/" + lowest));
}

TEST_F(Cinema, OpenCansArePiledUp) {
    Open("Projector room");
    std::string shelf = "Things/Film shelf/", pile = shelf + "Pile/Film about a dance";
    auto cake = At<KTEStackable>(shelf + "Middle board/Film about a cake");
    // This can is refused for its lid; the other one lies open and becomes the base of the pile.
    Put(cake->gameObject->Path(), shelf + "Pile");
    EXPECT_FALSE(IsThere(shelf + "Pile/Film about a cake")) << "it has its lid on";
    Put(shelf + "Upper board/Film about a dance", shelf + "Pile");
    ASSERT_TRUE(IsThere(pile));
    Put(cake->gameObject->Path() + "/Lid/Blue lid", OnFloor(3));
    Put(cake->gameObject->Path(), Place(pile) + Vector2(0, 0.3f));
    EXPECT_TRUE(cake->IsMember());
    OpenAgain();
    // The lowest can's stack holds those on top of it and not itself, so two cans make a size of
    // 1.
    EXPECT_EQ(At<KTEStackable>(pile)->stack.size(), 1u);
}

TEST_F(Cinema, WhoSitsBehindTheClothIsAShadow) {
    Open("Screening hall");
    std::string seat = "Things/Shadow booth/Seat", girl = seat + "/Front row girl";
    auto person = At<KTECharacterController>("Things/Floor/Front row girl");
    auto usual = person->visualData.bodyRenderer->SharedMaterial();
    Put("Things/Floor/Front row girl", seat);
    Wait(0.5f);
    EXPECT_NE(person->visualData.bodyRenderer->SharedMaterial(), usual);
    // The shoes can't be grabbed from a shadow: their collider is either off or locked.
    EXPECT_FALSE(person->socketData.shoes->FirstChild()->Physics()->DraggableCollider()->Enabled() &&
                 !person->socketData.shoes->FirstChild()->Physics()->DraggableCollider()->IsLocked());
    UseAnotherApp();
    Wait(0.2f);
    EXPECT_NE(person->visualData.bodyRenderer->SharedMaterial(), usual);
    OpenAgain();
    Wait(0.5f);
    // The restart builds the people anew, so the reference is fetched again; usual can still be
    // compared, because the material is shared.
    person = At<KTECharacterController>(girl);
    EXPECT_NE(person->visualData.bodyRenderer->SharedMaterial(), usual);
    Put(girl, OnFloor(3));
    EXPECT_EQ(person->visualData.bodyRenderer->SharedMaterial(), usual);
}

TEST_F(Cinema, TheLightIsAsItWasChosenAfterARestartInBetween) {
    Open("Screening hall");
    Put("Things/Night shelf/Board/Top/Glow-worm", OnFloor(-2.5f));
    Touch("Things/Light lever");
    // Comes right after the lever, without a wait, so the change of light can still be under way
    // when the town is closed.
    OpenAgain();
    EXPECT_TRUE(IsDay());
    EXPECT_TRUE(IsThere("Things/Day shelf") && !IsThere("Things/Night shelf"));
    EXPECT_TRUE(IsThere("Things/Floor/Glow-worm")) << "it was taken out before";
    // Inactive ones are included, as it is day now and the gift belongs to the night.
    for (auto* gift : GameObject::FindAll<KTDayGiftItem>(Inactive::Include)) gift->AllocateGift();
    Wait(0.2f);
    EXPECT_TRUE(IsNight()) << "there the gift is seen";
    EXPECT_TRUE(IsThere("Things/Floor/Golden rocket"));
    Touch("Things/Light lever");
    WaitUntilThere("Day", 2);
}

TEST_F(Cinema, WhoStandsInTheOtherLightIsThereAgain) {
    Open("Screening hall");
    std::string top = "Things/Night shelf/Board/Top", actress = top + "/Leading actress";
    Take("Things/Floor/Leading actress");
    CarryTo(Place(top) + Vector2(0, 1));
    Drop();
    float height = Place(actress).y;
    Touch("Things/Light lever");
    Wait(4);
    // She is saved once while her shelf is hidden and once while it is shown.
    OpenAgain();
    Touch("Things/Light lever");
    Wait(4);
    OpenAgain();
    ASSERT_TRUE(IsThere(actress));
    EXPECT_NEAR(Place(actress).y, height, 0.1f);
}

TEST_F(Cinema, PatienceIsRewardedInTheLobby) {
    Open("Cinema");
    std::string till = "Things/Cash desk/Top/Till", safe = "Things/Safe/",
                computer = "Things/Cash desk/Top/Computer/Screen";
    for (int tap : {1, 2, 3}) {
        // The checks come before the tap, so the third round shows that two taps aren't enough,
        // and the checks after the loop that three are.
        EXPECT_FALSE(IsThere(till + "/Fan/Money")) << tap;
        EXPECT_FALSE(IsThere(safe + "Inside")) << tap;
        Touch(till);
        Touch(safe + "Door");
        Wait(0.6f);
    }
    EXPECT_TRUE(IsThere(till + "/Fan/Money"));
    EXPECT_TRUE(IsThere(safe + "Inside/Golden prize"));
    OpenAgain();
    EXPECT_TRUE(IsThere(safe + "Inside/Golden prize"));
    // The open door is touched 0.95 beside its usual place, and one touch shuts the safe.
    Touch(Place(safe + "Door") + Vector2(0.95f, 0));
    EXPECT_FALSE(IsThere(safe + "Inside"));

    Touch(computer);
    auto picture = Picture(computer);
    for (int tap = 0; tap < 3; ++tap) Touch(computer);
    EXPECT_NE(Picture(computer), picture);
    Wait(10.5f);
    EXPECT_FALSE(IsSeen(computer));
}

TEST_F(Cinema, AMagazineIsReadUntilTheHandsHaveToBeFree) {
    Open("Cinema", {"Snack bar"});
    auto usher = At<KTECharacterController>("Things/Floor/Usher");
    auto hand = usher->socketData.leftHand;
    PutNext("Things/Magazine rack/Take one", hand->Collider()->GetBounds().center);
    ASSERT_EQ(hand->Count(), 1);
    auto magazine = hand->FirstChild();
    // The picture's name tells whether the magazine is open: the same name without _open is the
    // closed one.
    auto look = [&] { return magazine->Sprites()->MainSprite()->GetSprite()->GetName(); };
    auto open = look();
    EXPECT_TRUE(open.ends_with("_open")) << open;
    Take("Things/Floor/Usher");
    CarryTo("To the snacks");
    Wait(1.2f);
    CarryTo("Snack bar/Things/Where hands are free");
    Drop();
    Wait(1);
    EXPECT_EQ(hand->Count(), 0);
    EXPECT_EQ(look() + "_open", open);
}

TEST_F(Cinema, TheCabinetShowsWhatWasWon) {
    Open("Snack bar");
    std::string cabinet = "Things/Gift cabinet", list = cabinet + "/RUNTIME LIST/", star = list + "1/1/Golden star",
                duck = list + "3/3/Golden duck";
    // A prize counts as seen when it exists, lies within 1 of the cabinet and can be reached by a
    // touch; one on a page that isn't shown fails this.
    auto isSeen = [&](const std::string& prize) {
        return IsThere(prize) && Distance(Place(prize), Place(cabinet)) < 1 &&
               TouchPlaceOf(At<KTDraggableObject>(prize));
    };
    // The first gift leaves one of the two prizes missing and the second brings it, so the same
    // prize must not be won twice here.
    for (bool isLast : {false, true}) {
        KTSaveManager::Instance()->commonData.SetHearts(KTHeartsUI::heartsRequiredForGift);
        BuyGift();
        Wait(3);
        EXPECT_NE(isSeen(star), isSeen(duck)) << "on the page of the one that was won";
        EXPECT_EQ(IsThere(star) && IsThere(duck), isLast);
    }
    // In an older build the places had the opposite order, and a won thing got lost on the way there.
    KTSharing::Instance()->onBeforeSave.Add(At(cabinet), [&] {
        // Each place in turn goes to the end, so with these four as the children the order becomes
        // 1, 2, 3, 4 whatever it was before.
        for (auto* name : {"1", "2", "3", "4"}) {
            auto* place = At(cabinet + "/Gifts/" + name)->transform;
            place->SetSiblingIndex(3);
            if (place->ChildCount()) place->Child(0)->SetLocalPosition({0, -9999, 0});
        }
    });
    OpenAgain();
    Wait(0.5f);
    // Either page may be open after the restart; one step of Next has to swap what is seen.
    bool sawDuck = isSeen(duck);
    TakePicture("Prizes", kPhone);
    EXPECT_NE(isSeen(star), sawDuck);
    Touch(cabinet + "/Next");
    Wait(1.3f);
    EXPECT_EQ(isSeen(star), sawDuck);
    EXPECT_NE(isSeen(duck), sawDuck);
}

}  // namespace
