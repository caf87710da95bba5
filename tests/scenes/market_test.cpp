/*
 * Tries out the props of the market street, the flat, the dentist, the library and the restaurant
 * with fingers that press, carry and let go, and with waits in between. Most fixtures open a
 * finished room; the MarketThings tests describe small scenes in JSON, to reach settings of their
 * own. Many tests open the town again or switch to another app midway, since a prop must come back
 * in a settled state. A path changes with the holder a thing is put into, so looking up a path
 * also tells where the thing lies.
 */
#include "behaviours/characters/character.h"
#include "core/objects/share_item.h"
#include "core/objects/spawners.h"
#include "engine/draw/line.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

struct MarketStreet : Visit {
    void SetUp() override { Open("Market street"); }
};

// With a rider, touches go through a cycle: one sends the scooter off, and it comes back with its
// engine running; the next turns the engine off; only then does another send it off again.
TEST_F(MarketStreet, AScooterComesBackWithItsRider) {
    std::string scooter = "Things/Scooter";
    Vector2 home = Place(scooter);
    Touch(scooter);
    Wait(2);
    EXPECT_EQ(Place(scooter), home) << "nobody drives it";
    Put("Things/Floor/Street musician", scooter + "/Seat");
    ASSERT_TRUE(IsThere(scooter + "/Seat/Street musician"));
    Touch(home + Vector2(-0.8f, 0.4f));
    Wait(2);
    EXPECT_GT(Distance(Place(scooter), home), 1);
    Wait(12);
    EXPECT_NEAR(Place(scooter).x, home.x, 0.01f);
    EXPECT_TRUE(IsThere(scooter + "/Seat/Street musician"));
    EXPECT_TRUE(IsHeard("car_idle")) << "its engine runs on";
    Touch(home + Vector2(-0.8f, 0.4f));
    EXPECT_FALSE(IsHeard("car_idle"));
    // The first round closes the town while the scooter is under way, the second after one more
    // touch on the way. Either must end at home with the rider still in the seat.
    for (bool stops : {false, true}) {
        Touch(home + Vector2(-0.8f, 0.4f));
        Wait(2);
        if (stops) Touch(Place(scooter) + Vector2(-0.8f, 0.4f));
        OpenAgain();
        EXPECT_NEAR(Place(scooter).x, home.x, 0.01f) << "closed on the way";
        EXPECT_TRUE(IsThere(scooter + "/Seat/Street musician"));
    }
}

TEST_F(MarketStreet, AFingerDrawsOnTheLightBoardAndNotBesideIt) {
    Vector2 board = Middle("Light board");
    GoTo("Market street", board.x);
    Press(board);
    Move(board + Vector2(-0.5f, 0), 6);
    // This stretch leaves the board: it ends 5 below the middle, but no point of the line may lie
    // 2 or more below it. The finger goes on moving there without drawing.
    Move(board + Vector2(-1, -5), 12);
    Release();
    auto line = At<LineRenderer>("Light board/Line")->Positions();
    EXPECT_GT(line.size(), 3u);
    for (auto& point : line) EXPECT_GT(point.y, board.y - 2);
}

TEST_F(MarketStreet, WhoeverStepsOnTheDoormatRings) {
    auto bell = At<KTClickableObject>("Things/Doorbell");
    int rung = 0;
    // Nothing here touches the bell, so a press that is counted must come from the doormat.
    // Exactly one in 2 seconds also means that standing there doesn't ring again.
    bell->OnPointerDown.Add(bell.get(), [&](Object*, Vector2) { ++rung; });
    Put("Things/Floor/Newspaper boy", "Things/Doormat/Top");
    Wait(2);
    EXPECT_EQ(rung, 1);
}

struct Flat : Visit {
    void SetUp() override { Open("Flat"); }
};

TEST_F(Flat, ADiscThatSlidesInCanBeTakenOutAgain) {
    auto disc = Take("Things/Floor/CD of the cat");
    CarryTo("Things/Television/Tray");
    Release();
    // After only four frames the disc is still on its way in, so it is grabbed in motion, at a
    // spot where it can be touched just now.
    Frame::Advance(4);
    ASSERT_TRUE(IsThere("Things/Television/Tray/CD of the cat"));
    Press(*TouchPlaceOf(disc));
    Move({1, 0.8f}, 4);
    Drop();
    EXPECT_NEAR(disc->WorldPosition().x, 1, 0.5f);

    std::string inside = "Things/Television/Tray/CD of the cat";
    Put("Things/Floor/CD of the cat", "Things/Television/Tray");
    Wait(2);
    Touch("Things/Television/Screen");
    // The touch on the screen has changed the picture, and that must outlast a switch to another
    // app. Opening the town again, in contrast, brings back music/playroom.
    UseAnotherApp();
    Wait(1);
    EXPECT_TRUE(IsHeard("music/seaside")) << "the other picture is still seen";
    // Remembered while the disc is inside. Its path stays the same when it is given back, so the
    // height alone tells the difference later.
    float in = Place(inside).y;
    OpenAgain();
    Wait(2);
    EXPECT_TRUE(IsHeard("music/playroom"));
    Touch("Things/Television/Player");
    Wait(2);
    Touch("Things/Television/Screen");
    OpenAgain();
    Wait(2);
    EXPECT_TRUE(IsThere("Things/Television/Screen/Snow"));
    EXPECT_GT(Place(inside).y, in + 0.2f) << "it was given back";
    EXPECT_FALSE(IsHeard("music/playroom") || IsHeard("music/seaside"));
}

TEST_F(Flat, ATrapDoorIsFoundBelowTheRug) {
    std::string door = "Things/Rug/Trap door", crown = door + "/Open/Hole/Secret crown";
    std::string disc = "Things/Floor/CD of the cat";
    Vector2 rug = Place("Things/Rug");
    Press(Middle(disc));
    Wait(0.5f);
    Move(rug + Vector2(0, 0.65f), 10);
    // The last 0.4 upwards happen in a single frame, so the disc is still fast when it is let go.
    Move(rug + Vector2(0, 1.05f), 1);
    Release();
    Wait(1);  // until the CD, which is thrown up a little, lies on the rug
    ASSERT_TRUE(IsThere("Things/Rug/On the rug/CD of the cat"));
    Touch(rug + Vector2(1.9f, 0.4f));
    Wait(1);
    // The path in disc lies below the floor, so this also needs the CD to have left the rug for
    // the floor. It is laid 0.7 to the left, and the touch that follows lands 0.6 to the right, on
    // the door and not on the CD.
    Put(disc, Middle(door) + Vector2(-0.7f, 0));
    Touch(Middle(door) + Vector2(0.6f, 0));
    Wait(1);
    EXPECT_TRUE(IsThere(crown));
    EXPECT_LT(Place(disc).y, Place(door).y) << "it doesn't hang over the hole";
    OpenAgain();
    EXPECT_TRUE(IsThere(crown));
    Put(crown, Vector2(-4, 0.6f));
    EXPECT_TRUE(IsThere("Things/Floor/Secret crown"));
}

TEST_F(Flat, AStickerMarksItsDayOfTheCalendarForEver) {
    std::string firstDay = "Things/Calendar/1", secondDay = "Things/Calendar/2";
    Put("Things/Floor/Sticker", firstDay);
    // The time is counted anew for each day. If these 20 seconds counted for the second day too,
    // it would have 20 + 17 = 37 at the first check and be marked already; in fact it has 17 then,
    // and 36 at the second check.
    Wait(20);
    Put(firstDay + "/Sticker", secondDay);
    Wait(17);
    EXPECT_EQ(PictureOf(secondDay), "") << "it has only just been stuck there";
    Wait(19);
    EXPECT_EQ(PictureOf(secondDay), "signs/party_2");
    OpenAgain();
    EXPECT_EQ(PictureOf(secondDay), "signs/party_2");
}

TEST_F(Flat, ATapOnTheJarLeavesACookieBeforeIt) {
    std::string jar = "Things/Table/Cookie jar";
    Touch(jar);
    Wait(1.5f);
    auto cookie = At<KTClickSpawner>(jar)->SpawnedDraggable();
    ASSERT_TRUE(cookie && cookie->ActiveAndEnabled());
    // The path is asked of the cookie itself, since the jar decides where it comes out. Back at
    // the lid it must be switched off, not merely moved.
    Put(cookie->gameObject->Path(), jar + "/Lid");
    EXPECT_FALSE(cookie->ActiveAndEnabled()) << "it is in the jar again";
}

TEST_F(Flat, ARobotClearsItsMatOfThingsAlone) {
    auto sticker = At<KTDraggableObject>("Things/Floor/Sticker");
    auto woman = At<KTDraggableObject>("Things/Floor/Violinist");
    // Read before the sticker is carried to the mat, because the robot must bring it back to
    // exactly this point. A character on the same mat has to stay where she stands.
    Vector2 home = sticker->WorldPosition();
    Vector2 mat = Place("Things/Clean corner/Mat");
    Put("Things/Floor/Violinist", mat);
    Put("Things/Floor/Sticker", mat - Vector2(1, 0));
    Wait(6);
    EXPECT_EQ(sticker->WorldPosition(), home) << "it is back where it belongs";
    EXPECT_NEAR(woman->WorldPosition().x, mat.x, 0.1f);
}

struct Dentist : Visit {
    void SetUp() override { Open("Dentist", {"Market street"}); }
};

TEST_F(Dentist, TheScannerIsAlwaysWithinReach) {
    std::string head = "Scanner/Head";
    // The pulls go up, to the left and to the right. The first would lift the head by 6 if nothing
    // held it back, yet it must stay below the origin of the scanner after each of them.
    for (Vector2 pull : {Vector2(0.3f, 6), Vector2(-5, 1), Vector2(4, 0.5f)}) {
        Press(Middle(head));
        Move(Middle(head) + pull, 20);
        Release();
        EXPECT_LT(Place(head).y, Place("Scanner").y);
    }
}

TEST_F(Dentist, TheXRayOfAPatientStaysOffDuringAPause) {
    Put("Things/Floor/Boy with a loose tooth", "Things/Chair/Seat");
    ASSERT_TRUE(IsThere("Things/X-ray/Screen"));
    // The screen came on by itself when the patient sat down. It was switched off by hand since,
    // and coming back from another app must not take the seated patient as a reason to light it
    // again.
    Touch("Things/X-ray/Off");
    UseAnotherApp();
    Wait(1);
    EXPECT_FALSE(IsThere("Things/X-ray/Screen"));
}

TEST_F(Dentist, ACupboardStaysOpenForWhoeverIsStillBeforeIt) {
    std::string door = "Things/Cupboard/Left";
    GoTo("Dentist", 5);
    float shut = Place(door).x;
    auto boy = At<KTDraggableObject>("Things/Floor/Boy with a loose tooth");
    // Finger 0 holds the nurse, finger 1 the boy. He comes and goes while she stays, so the door
    // must not shut at the first who leaves. It slides to the left, hence the smaller x while it
    // is open.
    Take("Things/Floor/Dental nurse");
    Move(Middle("Things/Cupboard"), 8);
    Press(Tour::Middle(boy), 1);
    Frame::Advance(5);
    Move(Middle("Things/Cupboard"), 8, 1);
    Move({8, 1}, 8, 1);
    Wait(4);
    EXPECT_LT(Place(door).x, shut - 1);
    Move({3, 0.8f}, 8);
    Wait(4);
    EXPECT_EQ(Place(door).x, shut);
    Release(1);
    Drop();
}

TEST_F(Dentist, WhoHoldsATicketKeepsIt) {
    std::string machine = "Things/Tickets";
    auto hand = At<KTECharacterController>("Things/Floor/Dental nurse")->socketData.rightHand;
    Vector2 place = hand->Collider()->GetBounds().center;
    // The first ticket goes into the hand, the other six to places on the floor from x = 4.6 to
    // 7.6. The count must stay at 1: a new ticket may neither take the old one out of the hand nor
    // join it there.
    for (int i = 0; i < 7; ++i, place = OnFloor(4 + float(i) * 0.6f, 0.4f)) {
        Touch(machine);
        Wait(0.5f);
        PutNext(machine + "/Slot", place);
        ASSERT_EQ(hand->Count(), 1) << i;
    }
}

TEST_F(Dentist, WhatMovedWhenTheAppWasClosedIsAtRestAgain) {
    std::string door = "Things/Cupboard/Left", machine = "Things/Tickets";
    float shut = Place(door).x;
    Touch(door);
    Touch(machine);
    Wait(1);
    EXPECT_NE(Place(door).x, shut);
    OpenAgain();
    EXPECT_EQ(Place(door).x, shut);
    // The town is closed in the middle of a print. The ticket may not lie there half out
    // afterwards, and the machine must not stay blocked either: the next touch brings a ticket
    // within a second.
    Touch(machine);
    OpenAgain();  // while a ticket comes out
    Wait(1);
    EXPECT_FALSE(IsThere(machine + "/Ticket/Out")) << "nobody could take this ticket";
    Touch(machine);
    WaitUntilThere(machine + "/Ticket/Out", 1);
}

TEST_F(Dentist, LaughingGasStaysBesideItsChair) {
    std::string holder = "Things/Gas/Holder/", chair = "Things/Chair/Seat/Boy with a loose tooth";
    Put(holder + "Gas mask", Place("Things/Cupboard"));
    EXPECT_TRUE(IsThere(holder + "Gas mask")) << "its hose is short";
    Put("Things/Floor/Boy with a loose tooth", "Things/Chair/Seat");
    ASSERT_TRUE(IsThere(chair));
    auto boy = At<KTECharacterController>(chair);
    Put(holder + "Gas mask", Vector2(boy->socketData.mask->WorldPosition()) - Vector2(0, 0.3f));
    EXPECT_EQ(boy->socketData.mask->Count(), 1);
    OpenAgain();
    // Looked up again, since the characters are loaded anew with the town and the earlier
    // reference belongs to the old ones.
    boy = At<KTECharacterController>(chair);
    EXPECT_EQ(boy->socketData.mask->Count(), 1);
    UseAnotherApp();
    Wait(0.5f);
    EXPECT_FALSE(IsHeard("giggle")) << "he wore it before";
    Wait(0.5f);
    EXPECT_EQ(boy->socketData.mask->Count(), 1);
    // Leaving the room sends the mask to its holder, though the boy keeps his seat. He wears it
    // again when the town is opened or the room is entered anew, so the bond between them has to
    // be remembered apart from where the mask hangs.
    KTCameraManager::Instance()->GoToRoom("Market street");
    WaitUntilThere(holder + "Gas mask", 2);  // nobody breathes gas out of sight
    EXPECT_TRUE(boy->Get<KTShareItem>()->ThingsTakenSinceSave().empty()) << "the other app would have the mask, too";
    OpenAgain();
    Wait(1);
    boy = At<KTECharacterController>(chair);
    EXPECT_EQ(boy->socketData.mask->Count(), 1) << "it was saved in its holder";
    KTCameraManager::Instance()->GoToRoom("Market street");
    WaitUntilThere(holder + "Gas mask", 2);
    KTCameraManager::Instance()->GoToRoom("Dentist");
    Wait(1);
    EXPECT_EQ(boy->socketData.mask->Count(), 1) << "he still sits there";
    // Taking him off the seat ends the bond: the mask is back in its holder without any wait.
    Put(chair, Vector2(Place("Things/Chair").x, 0.7f));
    EXPECT_TRUE(IsThere(holder + "Gas mask"));
}

struct Library : Visit {
    void SetUp() override { Open("Library"); }
};

TEST_F(Library, AMagicBookTellsItsPicture) {
    Put("Things/Floor/Librarian", "Things/Armchair/Seat");
    ASSERT_TRUE(IsThere("Things/Armchair/Seat/Librarian"));
    auto reader = At<KTECharacterController>("Things/Armchair/Seat/Librarian");
    // The picture needs a reader in the chair with the book in hand. It has to be there again
    // after the town is opened anew, and to go when the reader leaves the chair with the book.
    Put("Things/Floor/Magicbook of the witch", Vector2(reader->socketData.leftHand->WorldPosition()));
    EXPECT_TRUE(IsThere("Witch"));
    EXPECT_FALSE(IsThere("Elephant"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Witch"));
    Put("Things/Armchair/Seat/Librarian", Place("Things/Armchair") + Vector2(-3, -1.4f));
    EXPECT_FALSE(IsThere("Witch"));
}

TEST_F(Library, ItsOnlyCardComesBack) {
    std::string card = "Things/Card box/Slot/Library card";
    // A lost card is back after 32 seconds at the latest, but not after 1. The second round opens
    // the town again in between, which must not lose the card for good. The first return is
    // checked at the start of that round, the second behind the loop.
    for (bool again : {false, true}) {
        ASSERT_TRUE(IsThere(card));
        At<KTDraggableObject>(card)->DestroyMe();
        Wait(1);
        EXPECT_FALSE(IsThere(card));
        if (again) OpenAgain();
        Wait(31);
    }
    EXPECT_TRUE(IsThere(card));
}

TEST_F(Library, TheSlotAlsoTakesItsOtherCards) {
    std::string slot = "Things/Card box/Slot";
    // The new name makes it a different card from the one the slot began with. It has to go out
    // and in again under that name.
    At(slot + "/Library card")->name = "Library pass";
    Put(slot + "/Library pass", OnFloor(8));
    ASSERT_FALSE(IsThere(slot + "/Library pass"));
    Put("Things/Floor/Library pass", slot);
    EXPECT_TRUE(IsThere(slot + "/Library pass"));

    std::string lamp = "Things/Reader/Red";
    Take(slot + "/Library pass");
    CarryTo("Things/Reader");
    EXPECT_EQ(PictureOf(lamp), "signs/lamp_red");
    // The card is still held at the reader, and the town closes while the lamp is red. The red
    // belongs to a passing blink and must not be kept.
    OpenAgain();
    EXPECT_EQ(PictureOf(lamp), "") << "the reader only blinks";
}

TEST_F(Library, BooksThatMovedWhenTheAppWasClosedAreAtRestAgain) {
    // A set drops the order of the books and merges equal heights. That is enough here: a book
    // caught in motion would bring a height that wasn't there before.
    auto heights = [] {
        std::set<float> all;
        for (auto* book : At("Things/Bookcase")->transform->Children()) all.insert(book->LocalPosition().y);
        return all;
    };
    auto before = heights();
    Touch("Things/Bookcase");
    Wait(0.3f);
    OpenAgain();
    EXPECT_EQ(heights(), before);
}

struct Restaurant : Visit {
    void SetUp() override { Open("Restaurant"); }
};

// Otherwise the basket would come out locked, and nobody could take it before the oven is opened again.
TEST_F(Restaurant, WhatAnotherFingerHasShutInStaysInTheOven) {
    std::string oven = "Things/Brick oven/", basket = oven + "Inside/Dimsum basket";
    Touch(oven + "Door");
    Wait(1);
    Put("Things/Floor/Dimsum basket", oven + "Inside");
    ASSERT_TRUE(IsThere(basket));
    // Finger 0 already holds the basket when finger 1 shuts the door. The pull that follows must
    // come to nothing; the basket can leave only after the door has been opened again.
    Press(Middle(basket));
    Press(Middle(oven + "Door"), 1);
    Release(1);
    Wait(1);
    Move(Finger() + Vector2(2, 0), 5);
    Release();
    EXPECT_TRUE(IsThere(basket));
    Wait(6);
    Touch(oven + "Door");
    Wait(1);
    Put(basket, Vector2(Place("Things").x, 0.5f));
    EXPECT_FALSE(IsThere(basket));
}

TEST_F(Restaurant, PuddlesDryWhenNoWaterRunsAnyMore) {
    std::string machine = "Things/Drinks machine/";
    // Three puddles of full size add up to 3 and dry ones to 0, so the sum spares the test from
    // knowing which drink feeds which puddle.
    auto size = [&](const std::string& puddle) { return At(machine + puddle)->transform->LocalScale().y; };
    Touch(machine + "Red");
    Wait(2);
    Touch(machine + "Yellow");
    Wait(2);
    Touch(machine + "Blue");
    Wait(2);
    EXPECT_EQ(size("Flood") + size("Dribble") + size("Trickle"), 3);
    // One touch on the last drink is enough to dry all three, so the two before it must no longer
    // run by now.
    Touch(machine + "Blue");
    Wait(2.5f);
    EXPECT_EQ(size("Flood") + size("Dribble") + size("Trickle"), 0);
}

TEST_F(Restaurant, AGongIsStruckWhereverTheMalletIsHeldToIt) {
    // The mallet is held to the gong once low and once high, and must be caught both times.
    // lockPosition has to fall back to false when the finger moves off to x = -5, or the mallet
    // would stay stuck at the gong.
    for (float height : {0.6f, 2.2f}) {
        auto mallet = Take("Things/Floor/Mallet");
        Move(Place("Things/Gong") + Vector2(0.1f, height), 10);
        Wait(1);
        EXPECT_TRUE(mallet->lockPosition) << height;
        Move({-5, 1}, 10);
        EXPECT_FALSE(mallet->lockPosition) << "it is taken away";
        Drop();
    }
}

TEST_F(Restaurant, TheSteamerMakesWhatTheDishIsFor) {
    std::string steamer = "Things/Steamer/", dish = steamer + "Counter/Dimsum basket";
    Put("Things/Floor/Dimsum basket", steamer + "Counter");
    ASSERT_TRUE(IsThere(dish));
    EXPECT_EQ(PictureOf(steamer + "Preview/Dim sum"), "") << "nothing is chosen yet";
    Touch(steamer + "Right");
    EXPECT_EQ(PictureOf(steamer + "Preview/Dim sum"), "market/dumpling");
    // The dish was chosen before the switch to another app and is cooked after it, so the choice
    // has to be kept.
    UseAnotherApp();
    Wait(1);
    Touch(steamer + "Cook");
    // The lamp is off 1.5 seconds after the touch; 5 seconds after it, the dumpling lies in the
    // dish and the lamp shines again. A later touch leaves the lamp on, because a full dish isn't
    // cooked for.
    Wait(1.5f);
    EXPECT_FALSE(IsThere(steamer + "Lamps/1"));
    Wait(3.5f);
    EXPECT_TRUE(IsThere(dish + "/Pictures/Inside/dumpling"));
    EXPECT_TRUE(IsThere(steamer + "Lamps/1"));
    WaitUntilGone(steamer + "Steam", 5);
    Touch(steamer + "Cook");
    Wait(1);
    EXPECT_TRUE(IsThere(steamer + "Lamps/1")) << "there is food in it already";
}

TEST_F(Restaurant, AWindowBreaksAfterSixQuickTaps) {
    auto pane = At<SpriteRenderer>("Things/Window/Pane");
    // Five taps, a second of rest and one more are six taps as well, but not quick ones, so the
    // pane must hold. The rest starts the count anew.
    for (int i = 0; i < 5; ++i) Touch("Things/Window");
    Wait(1);
    Touch("Things/Window");
    EXPECT_TRUE(pane->Enabled());
    Wait(1);
    for (int i = 0; i < 6; ++i) Touch("Things/Window");
    // The switch follows the sixth tap at once, and the pane must be gone half a second later all
    // the same. The bun can then be taken out of the window, and after another 61 seconds the pane
    // is whole again.
    UseAnotherApp();
    Wait(0.5f);
    EXPECT_FALSE(pane->Enabled());
    Put("Things/Window/Left/bun", Vector2(Place("Things/Steamer").x, 0.8f));
    EXPECT_FALSE(IsThere("Things/Window/Left/bun"));
    Wait(61);
    EXPECT_TRUE(pane->Enabled());
}

struct MarketThings : Visit {};

TEST_F(MarketThings, ARecordPlaysOnceAlsoOnTheSecondDay) {
    // The record lies in the player from the start, as it does when a saved town is loaded. Its
    // own source doesn't play on awake, so the player has to start the music, and to stop it when
    // the record is taken away.
    Open(R"({"use": "Place", "name": "Player", "at": [0, 2], "takes": "Street\\Record", "KTCStreetMuicPlayer": {},
             "children": [{"use": "Thing", "name": "Record", "picture": "toys/book", "fits": ["Street\\Record"],
                           "AudioSource": {"clip": "music/playroom", "playOnAwake": false}}]})");
    EXPECT_TRUE(IsHeard("music/playroom"));
    Put("Player/Record", OnFloor(5));
    EXPECT_FALSE(IsHeard("music/playroom"));
}

TEST_F(MarketThings, APlateThatComesOffAPileInTheRackTakesFood) {
    Open(R"({"use": "family/StackedPlate", "name": "Lower", "at": [-3, 1]},
            {"use": "family/StackedPlate", "name": "Upper", "at": [-6, 1]},
            {"use": "Food", "name": "Apple", "picture": "food/apple", "at": [6, 1]}, {
                "use": "Place", "name": "Rack", "at": [2, 4], "BoxCollider2D": {"size": [2, 1], "offset": [0, 0.3]},
                "KTSocket": {"socketTag": "Street\\Plate rack"}, "KTCStreetPlateInSocketDisabler": {}})");
    // The lower plate is put into the rack with the upper one on it, which therefore never sits in
    // the rack's own socket. What is switched off in a plate there must still be switched on again
    // when the upper one leaves the pile, or it would refuse the apple.
    Put("Upper", Place("Lower") + Vector2(0, 0.3f));
    Put("Lower", "Rack");
    ASSERT_TRUE(IsThere("Rack/Lower/Pictures/Upper"));
    Put("Rack/Lower/Pictures/Upper", Vector2(-6, 1));
    Put("Apple", "Upper/Pictures/Food");
    EXPECT_TRUE(IsThere("Upper/Pictures/Food/Apple"));
}

TEST_F(MarketThings, TheRobotLeavesABoardToItsRider) {
    Open(R"({"name": "Corner", "at": [5, 0.5], "KTCStreetRoomba": {"theRoomba": "Robot"},
             "children": [{"use": "Surface", "name": "Mat", "BoxCollider2D": {"size": [3.6, 0.1]},
               "KTCStreetRoombaCollider": {}}, {"name": "Robot", "at": [2.4, 0.1], "picture": "family/robot"}]},
            {"use": "beach/Surfboard", "name": "Board", "at": [-3, 0.6]},
            {"use": "people/Boy", "name": "Boy", "at": [-7, 0.6]})");
    // With someone on it, the board counts as taken and must not be fetched. The wait of 6 seconds
    // is as long as the robot in the flat gets to bring a sticker home.
    Put("Boy", "Board/Top");
    ASSERT_TRUE(IsThere("Board/Top/Boy"));
    auto board = Take("Board", Vector2(0.8f, 0.1f));
    CarryTo("Corner/Mat");
    Drop();
    auto place = board->WorldPosition();
    Wait(6);
    EXPECT_EQ(board->WorldPosition(), place);
}

TEST_F(MarketThings, TheRobotCleansTheWholeDepthOfItsFloor) {
    Open(R"({"name": "Corner", "at": [5, 0], "KTCStreetRoomba": {"theRoomba": "Robot"},
             "children": [{"name": "Strip", "layer": "L_FLOOR", "KTPlacementCollider": {}, "KTCStreetRoombaCollider": {},
                "PolygonCollider2D": {"points": [[-3, 0], [3, 0], [3, 1.9], [-3, 1.9]]}}, {"name": "Robot"}]},
            {"use": "Cup", "at": [-2, 1]})");
    // Without the common floor only the strip can catch the cup. The strip is 1.9 deep and the cup
    // is let go at a height of 0.7, so a robot that looks only along the lower edge would miss it.
    At("Floor")->SetActive(false);
    Put("Cup", Vector2(5, 0.7f));
    ASSERT_TRUE(IsThere("Corner/Strip/Cup"));
    WaitUntilGone("Corner/Strip/Cup", 5);
}

TEST_F(MarketThings, TheRobotFetchesOneThingAfterAnother) {
    Open(R"({"name": "Corner", "at": [5, 0.5], "KTCStreetRoomba": {"theRoomba": "Robot", "speed": 1},
             "children": [{"use": "Surface", "name": "Mat", "BoxCollider2D": {"size": [3.6, 0.1]},
               "KTCStreetRoombaCollider": {}}, {"name": "Robot", "at": [2.4, 0.1]}]},
            {"use": "Cup", "name": "One", "at": [-4, 1]}, {"use": "Cup", "name": "Two", "at": [-3, 1]},
            {"use": "Cup", "name": "Three", "at": [-2, 1]})");
    Put("One", Vector2(3.8f, 0.7f));
    Put("Two", Vector2(4.8f, 0.7f));
    Put("Three", Vector2(5.8f, 0.7f));
    // The mat reaches from 5 - 1.8 = 3.2 to 6.8 and the cups began left of 0, so a negative x
    // means that a cup was fetched. The order of the names doesn't matter, as a cup that is home
    // stays there. FindThing goes by name, since the path changes on the way.
    for (auto* cup : {"One", "Two", "Three"})  // each grows back where it began
        WaitUntil([&] { return FindThing(cup)->WorldPosition().x < 0; }, 6);
    Wait(2);
    // The corner is at 5 and the robot began 2.4 beside it, so its home is at 7.4.
    EXPECT_NEAR(Place("Corner/Robot").x, 7.4f, 0.01f) << "it is at home again";
}

TEST_F(MarketThings, APlateThatGlidesIntoTheDishwasherStandsOnItsEdge) {
    Open(R"({"use": "Place", "name": "Rack", "at": [-2, 3], "BoxCollider2D": {"size": [2, 1]}, "takes": "Home\\Plate"},
            {"use": "Touch", "name": "Washer", "at": [3, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCStreetWashingMachine": {"socket": "../Rack", "doorColl": "", "timeToWash": 2}},
            {"use": "family/StackedPlate", "at": [-6, 1], "fits": [{"socketTag": "Home\\Plate", "offset": [0, 0.2]}]})");
    Put("Plate", "Rack");
    // The offset of 0.2 from the plate's own entry in fits must be added to the height it gets by
    // standing on its edge, not replaced by it. The second round checks that loading leads to the
    // same place.
    for (bool isAgain : {false, true}) {
        if (isAgain) OpenAgain();
        EXPECT_EQ(At<KTDraggableObject>("Rack/Plate")->LocalRotation(), 90);
        EXPECT_FLOAT_EQ(At<KTDraggableObject>("Rack/Plate")->LocalPosition().y, 0.2f + 0.39f) << isAgain;
    }
}

TEST_F(MarketThings, TheFirstThingLeavesThePlaceOfItsStock) {
    // The spawner's usual target is the hatch, but the very first bun must go to the shelf,
    // without any touch. The hatch has to stay empty, otherwise the first bun came out the usual
    // way.
    Open(R"({"use": "Place", "name": "Hatch", "at": [-3, 3], "takes": "Home\\Plate"},
            {"use": "Place", "name": "Shelf", "at": [3, 3], "takes": "Home\\Plate"},
            {"use": "SpawnerWithPool", "name": "Stock", "at": [6, 1],
             "KTClickSpawner": {"spawnTarget": "../Hatch", "generateInPointer": false},
             "KTCStreetSpawnTheFirstTime": {"spawner": ".", "target": "../Shelf"},
             "below": {"Pool": {"children": [{"use": "Food", "name": "Bun", "picture": "market/bun"}]}}})");
    Wait(1);
    EXPECT_TRUE(IsThere("Shelf/Bun"));
    EXPECT_EQ(At<KTSocket>("Hatch")->Count(), 0);
}

TEST_F(MarketThings, AMalletStrikesFromBesideTheGong) {
    Open(R"({"use": "street/Gong", "at": [0, 1], "KTCStreetGong": {"malletPosition": [2.5, 1]}},
            {"use": "Thing", "name": "Mallet", "at": [-6, 1], "picture": "market/mallet", "fits": ["Street\\Gong"]})");
    auto mallet = Take("Mallet");
    // The finger holds the mallet at x = 0.1, almost on the gong. malletPosition puts it 2.5
    // beside the gong, so an x above 2 shows that the gong leads the mallet and not the finger.
    CarryTo(Place("Gong") + Vector2(0.1f, 1.4f));
    Wait(1);
    EXPECT_TRUE(mallet->lockPosition);
    EXPECT_GT(mallet->WorldPosition().x, 2);
}

TEST_F(MarketThings, ThingsLieHiddenBelowARug) {
    Open(R"({"use": "Touch", "name": "Rug", "at": [0, 0.6], "BoxCollider2D": {"size": [4, 1]},
             "KTEClickObjectAnimation": {"objects": ["Flat", "Folded"]},
             "KTCStreetBedroomRugColliderHandler": {"belowRugCollider": {"target": "Bare floor"}},
             "children": [{"name": "Flat"}, {"name": "Folded", "active": false},
                {"use": "Surface", "name": "Bare floor", "KTIdentifier": {}, "BoxCollider2D": {"size": [4, 0.1]},
                 "children": [{"use": "Cup"}]}]})");
    // The cup lies on the bare floor from the start but must not be there for the player until the
    // touch at the end of the first round has folded the rug.
    for (bool isSeen : {false, true}) {
        EXPECT_EQ(IsThere("Rug/Bare floor/Cup"), isSeen);
        Touch("Rug");
        Wait(1);
    }
}

TEST_F(MarketThings, WhoSitsOnAStepStaysSmall) {
    Open(R"({"use": "Seat", "name": "Step", "at": [-3, 2], "KTCStreetWaitingRoomStairSit": {"scale": 0.8}},
            {"use": "people/Boy", "name": "Boy", "at": [-6, 0.6]})");
    Put("Boy", "Step");
    // The smaller size must also hold after loading, when nobody puts the boy on the step again.
    // The short wait gives the scene time to settle before the scale is read.
    OpenAgain();
    Wait(0.2f);
    EXPECT_FLOAT_EQ(At("Step/Boy")->transform->LocalScale().x, 0.8f);
}

TEST_F(MarketThings, AnOvenWithoutADoorBakesAfterEverySecondTap) {
    Open(R"({"use": "Place", "name": "Inside", "at": [-3, 3], "takes": "Home\\Plate",
             "children": [{"use": "Food", "name": "Bun", "picture": "market/bun"}]},
            {"name": "Glow", "KTIdentifier": {}},
            {"use": "Touch", "name": "Oven", "at": [3, 3], "BoxCollider2D": {"size": [2, 2]},
             "KTCStreetKitchenOven": {"socket": "../Inside", "glowLight": "../Glow", "timeToWash": 1}})");
    // With no door to tell open from shut, the oven has to count the taps: the first and third
    // start nothing, the second and fourth bake. timeToWash is 1, so the glow is out after 1.5
    // seconds.
    for (bool bakes : {false, true, false, true}) {
        Touch("Oven");
        EXPECT_EQ(IsThere("Glow"), bakes);
        Wait(1.5f);
        EXPECT_FALSE(IsThere("Glow"));
    }
}

TEST_F(MarketThings, ATeapotAlsoSteamsInAHolderOnTheStove) {
    Open(R"({"use": "Touch", "name": "Stove", "at": [3, 3], "BoxCollider2D": {"size": [2, 1]},
             "KTCStreetOven": {"rSocket": "../Ring"}},
            {"use": "Place", "name": "Ring", "at": [-3, 3], "takes": "Home\\Plate", "children": [
                {"use": "Thing", "name": "Holder", "picture": "kitchen/plate_blue", "fits": ["Home\\Plate"], "children": [
                    {"use": "Place", "name": "Inside", "at": [0, 0.5], "takes": "Kitchen\\Hob"}]}]},
            {"use": "family/Teapot", "at": [0, 1]})");
    // The stove is on before the teapot arrives. The teapot stands in a place inside the holder
    // and not in the ring itself, so the stove must look deeper than the socket it was given, to
    // start the steam as well as to stop it.
    Touch("Stove");
    Put("teapot", "Ring/Holder/Inside");
    auto steam = At("Ring/Holder/Inside/teapot")->Within<ParticleSystem>();
    EXPECT_TRUE(steam->IsPlaying());
    Touch("Stove");
    EXPECT_FALSE(steam->IsPlaying());
}

TEST_F(MarketThings, AnOldTicketComesBackBeforeTheyRunOut) {
    Open(R"({"use": "Touch", "name": "Slot", "at": [0, 4], "BoxCollider2D": {"size": [1, 1]},
             "KTClickSpawner": {"poolTransform": "Pool", "runsOut": true},
             "KTCStreetTicketMachineSpawner": {"poolChildren": ["Pool/1", "Pool/2", "Pool/3"]},
             "children": [{"name": "Pool", "active": false, "children": [
                {"use": "street/Ticket", "name": "1"}, {"use": "street/Ticket", "name": "2"},
                {"use": "street/Ticket", "name": "3"}]}]})");
    // Three tickets are in the pool and none is taken away, so the fourth print can only succeed
    // if an old ticket has gone back. Exactly one draggable may be found after each print, so the
    // old one goes as soon as the new one comes.
    for (int print = 1; print <= 5; ++print) {
        ASSERT_TRUE(At<KTClickSpawner>("Slot")->GenerateNewItem()) << print;
        Wait(1);
        EXPECT_EQ(GameObject::FindAll<KTDraggableObject>().size(), 1u) << print;
    }
}

TEST_F(MarketThings, SignsMayShipWithoutTheirColliders) {
    // Both colliders are switched off in the data, and the touches must work nevertheless, so the
    // signs have to switch them on themselves. The wait of 1.3 seconds passes the hanger's delay
    // of 1 once, which brings up its second picture.
    Open(R"({"use": "Touch", "name": "Noodles", "at": [-3, 3], "BoxCollider2D": {"size": [1, 1], "enabled": false},
             "KTCStreetNoodleSoupSign": {"sticks": "Sticks", "posToGo": [0, 1]}, "children": [{"name": "Sticks"}]},
            {"use": "Touch", "name": "Hanger", "at": [3, 3], "BoxCollider2D": {"size": [1, 1], "enabled": false},
             "KTCStreetHangerSign": {"gos": ["1", "2"], "delay": 1}, "children": [{"name": "1"}, {"name": "2"}]})");
    for (auto* sign : {"Noodles", "Hanger"}) Touch(sign);
    Wait(1.3f);
    EXPECT_NE(Place("Noodles/Sticks"), Place("Noodles"));
    EXPECT_TRUE(IsThere("Hanger/2"));
}

TEST_F(MarketThings, ALampThatShinesFromTheStartGoesOutFirst) {
    Open(
        R"({"use": "Touch", "name": "Lamp", "at": [0, 3], "picture": "signs/lantern", "BoxCollider2D": {"size": [2, 2]},
             "KTCStreetLight": {}})");
    // The sprite is enabled in the scene, so the lamp counts as lit at the start. If it took
    // itself for dark, the first touch would change nothing that is seen.
    for (bool shines : {true, false, true}) {
        EXPECT_EQ(At<SpriteRenderer>("Lamp")->Enabled(), shines);
        Touch("Lamp");
    }
}

TEST_F(MarketThings, MagnetsMakeRoomForADoorThatIsSeenMoving) {
    Open(R"({"name": "Fridge", "KTCStreetFridgeMagnets": {
                "fridgeSocket1": "Upper", "fridgeSocket2": "Lower", "socket": "Magnet", "scale": 0.5},
             "children": [{"use": "Place", "name": "Upper", "at": [0, 5]}, {"use": "Place", "name": "Lower", "at": [0, 3]},
                {"use": "Place", "name": "Magnet", "at": [3, 3]},
                {"name": "Moving door", "active": false, "KTCStreetFridgeDoor": {"magnetScript": ".."}}]})");
    auto* magnets = At("Fridge/Magnet");
    // The moving door is active only while it moves, so both standstills look alike: the first
    // after the start means open, the second shut. The fridge's own places work only in between,
    // and the place for magnets is hidden then. It keeps half its width until the door is fully
    // shut.
    struct {
        const char* door;
        bool isSeenMoving, isOpen;
        float width;  // of the place for magnets
    } steps[] = {{"opens", true, false, 0.5f},
                 {"open", false, true, 0.5f},
                 {"shuts", true, false, 0.5f},
                 {"shut", false, false, 1}};
    for (auto& step : steps) {
        At("Fridge")->transform->FindChild("Moving door")->gameObject->SetActive(step.isSeenMoving);
        EXPECT_EQ(At<Collider2D>("Fridge/Upper")->Enabled(), step.isOpen) << step.door;
        EXPECT_EQ(magnets->ActiveSelf(), !step.isOpen) << step.door;
        EXPECT_FLOAT_EQ(magnets->transform->LocalScale().x, step.width) << step.door;
    }
}

TEST_F(MarketThings, PropsWorkWithSomeOfTheirParts) {
    // In each prop some references are empty or left out, as for a scooter without a seat or a
    // wall with a single door. A touch must do what is possible with the rest, and a missing part
    // must not stop it.
    Open(R"({"use": "Touch", "name": "Magnet board", "at": [-6, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCStreetFridgeMagnets": {"fridgeSocket1": "Shelf"}, "children": [{"use": "Place", "name": "Shelf"}]},
            {"use": "Touch", "name": "Scooter", "at": [-4, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCStreetScooter": {"leftPos": -9}},
            {"use": "Touch", "name": "Viewer", "at": [-2, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCStreetXRayMachine": {"onBtn": ""}, "KTCStreetPC": {"monitor": ""}},
            {"name": "Wall", "KTSocket": {}, "KTCStreetDoors": {"leftDoor": "Leaf", "openedLeftX": -1}, "children": [
                {"use": "Touch", "name": "Leaf", "at": [1, 3], "BoxCollider2D": {"size": [1, 1]}}]},
            {"use": "Touch", "name": "Steamer", "at": [4, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCStreetFoodieFood": {"door": ""}, "KTCStreetDVDPlayer": {"tvClickable": "", "wrongImage": {"target": "Snow"}},
             "children": [{"name": "Snow", "KTIdentifier": {}}]})");
    EXPECT_FALSE(IsThere("Steamer/Snow"));
    for (auto* prop : {"Magnet board", "Scooter", "Viewer", "Wall/Leaf", "Steamer"}) Touch(prop);
    Wait(1);
    // The leaf began at 1 and has to reach openedLeftX, though the wall has no right door. The
    // snow was hidden at the start and must come up although no screen is given to touch.
    EXPECT_EQ(Place("Wall/Leaf").x, -1);
    EXPECT_TRUE(IsThere("Steamer/Snow"));
}

// The grey sky may hang behind the others.
TEST_F(MarketThings, OnlyTheGreySkyIsSeenWhileItRains) {
    // A rainChance of 1 makes it rain at every draw, so the result doesn't depend on luck. The 7
    // seconds leave room for a waitTime of 2 and for the skies to fade; then only the grey one may
    // be opaque.
    Open(R"({"name": "Window", "children": [{"name": "Grey", "picture": "signs/rain_view"},
                {"name": "Day", "picture": "signs/day_view"}, {"name": "Night", "picture": "signs/night_view"}],
             "KCTStreetBedroomWeather": {"dayCycles": ["Day", "Night"], "rainBg": "Grey", "waitTime": 2, "rainChance": 1}})");
    Wait(7);
    for (auto& [sky, alpha] : {std::pair("Grey", 1.f), std::pair("Day", 0.f), std::pair("Night", 0.f)})
        EXPECT_NEAR(At<SpriteRenderer>(std::string("Window/") + sky)->GetColor().a, alpha, 0.01f) << sky;
}

TEST_F(MarketThings, NoodlesComeIntoEveryBowlOnTheCounter) {
    // The two bowls are built differently: one has its place for food directly below it, the other
    // a level deeper, in Dish/Plate. The counter must find either and fill it with exactly one
    // portion.
    Open(R"({"use": "kitchen/Bowl"}, {"use": "kitchen/Dish", "name": "Dish", "at": [3, 1]})", {"Restaurant"});
    std::string counter = "Restaurant/Things/Counter/Waiter";
    Put("Bowl", counter);
    Wait(1);
    EXPECT_EQ(At<KTSocket>(counter + "/Bowl/Inside")->Count(), 1);
    // One portion was taken for the bowl. After these 31 seconds and a new start the spawner must
    // offer three again, neither short of the one taken nor with one too many.
    Wait(31);
    OpenAgain();
    EXPECT_EQ(At<KTClickSpawner>(counter + "/Soups")->AvailItemsCount(), 3) << "it is full";
    Put(counter + "/Bowl", Vector2(-3, 1));
    Put("Dish", counter);
    Wait(1);
    EXPECT_EQ(At<KTSocket>(counter + "/Dish/Dish/Plate")->Count(), 1);
}

}  // namespace
