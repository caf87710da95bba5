/*
 * Plays scenes with spells, potions, ghosts and slippery stairs through touches, drags and waits,
 * then checks where things ended up and which particle effects run. Objects are addressed by path,
 * and a path changes as soon as its object is moved, so the tests either build the new path or
 * keep a reference from before the move. References are not used across OpenAgain; after it,
 * everything is looked up anew. Several tests call OpenAgain or UseAnotherApp in the middle of an
 * action, to tell what has to be kept from what has to end.
 */
#include "behaviours/characters/character.h"
#include "behaviours/food/potion.h"
#include "engine/particles/particle_system.h"
#include "red_car.h"
#include "visit.h"

namespace {

struct HauntedHouse : Visit {
    // What Within returns is used unchecked, so the path has to lead to an object where it finds a
    // particle system.
    static bool IsPlaying(const std::string& effect) { return At(effect)->Within<ParticleSystem>()->IsPlaying(); }
    // Carries the potion to the mouth socket of the drinker and returns the object that stands for
    // them while forcedHidden is set. The potion is looked up before Take, because its path no
    // longer holds once it is carried. Failed checks in here don't stop the calling test.
    static Ref<KTDraggableObject> Drink(const std::string& path, const Ref<KTECharacterController>& drinker) {
        auto potion = At<KTEPotion>(path);
        Take(path);
        CarryTo(drinker->gameObject->Path() + "/Pictures/Mouth");
        // The finger keeps holding the potion at the mouth for five seconds; the two seconds after
        // the release belong to the change itself.
        Wait(5);
        Release();
        Wait(2);
        EXPECT_TRUE(drinker->forcedHidden) << "a duck now";
        EXPECT_TRUE(potion->objectToSpawn->gameObject->ActiveInHierarchy());
        return potion->objectToSpawn;
    }
    // Tests call this between Take and CarryTo, so that what the finger holds in one room can be
    // put down in another.
    static void ShowRoom(const char* room) {
        KTCameraManager::Instance()->GoToRoom(room);
        Wait(2);
    }
};

TEST_F(HauntedHouse, EverySpellDoesWhatItsPagePromises) {
    Open("Ghost library");
    std::string book = "Things/Spellbook/", pages = book + "Pages/";
    // An arrow refuses touches right after it was used. The second of waiting lets the page
    // settle, or the next touch in the test would find the book still locked.
    auto turn = [&](const std::string& arrow) {
        Touch(book + arrow);
        EXPECT_FALSE(CanTouch(book + arrow)) << "one page at a time";
        Wait(1);
    };
    Touch(pages + "Stars/Shower");
    EXPECT_TRUE(IsPlaying(pages + "Stars/Shower/Burst"));
    struct Spell {
        std::string page, place, effect;
    };
    // Both place and effect are appended to the path of the page: place is what the finger
    // presses, effect is what has to play. The Cloud page has two places that set off the same
    // storm.
    for (auto& [page, place, effect] : std::vector<Spell>{{"Dragon", "/Head", "/Head/Mouth"},
                                                          {"Cloud", "/Thunder", "/Storm"},
                                                          {"Cloud", "/Bolt", "/Storm"},
                                                          {"Fish", "/Blower", "/Blower/Mouth"}}) {
        // The rows follow the order of the pages, since one turn at most is made per row. From
        // Stars the book goes to Dragon, Cloud and Fish in three turns; the second Cloud row finds
        // its page open already. A row out of order would end the test at the ASSERT below.
        if (!IsThere(pages + page)) turn("Next");
        ASSERT_TRUE(IsThere(pages + page));
        // For the second Cloud row this also shows that the storm of the first row has ended.
        EXPECT_FALSE(IsPlaying(pages + page + effect)) << page;
        Press(Middle(pages + page + place));
        Wait(0.5f);
        EXPECT_TRUE(IsPlaying(pages + page + effect)) << page;
        EXPECT_FALSE(CanTouch(book + "Next")) << "not below the finger";
        if (page == "Dragon") {
            // The finger slides 1.5 units aside without being lifted. The effect has to end from
            // that alone, and the release afterwards must not start it again.
            Move(Finger() + Vector2(1.5f, 0), 5);
            Frame::Advance(2);
            EXPECT_FALSE(IsPlaying(pages + page + effect)) << "it is left alone";
        }
        Release();
        Wait(0.2f);
        EXPECT_FALSE(IsPlaying(pages + page + effect)) << page;
        EXPECT_TRUE(CanTouch(book + "Next"));
    }
    // The fourth turn, after three within the loop, closes the circle.
    turn("Next");
    EXPECT_TRUE(IsThere(pages + "Stars")) << "after the last page comes the first";
}

TEST_F(HauntedHouse, TheSpellbookLiesOpenAsItWasLeft) {
    Open("Ghost library");
    std::string book = "Things/Spellbook/", pages = book + "Pages/";
    Touch(book + "Back");
    EXPECT_FALSE(CanTouch(book + "Back")) << "one page at a time";
    Wait(1);
    // Going back from the first page has led to Fish, the last one. The finger is still down when
    // the book is reopened: the page has to be kept, but neither the running effect nor the lock
    // on the arrows.
    Press(Middle(pages + "Fish/Blower"));
    OpenAgain();
    EXPECT_TRUE(IsThere(pages + "Fish")) << "the book lies open as it did";
    EXPECT_FALSE(IsPlaying(pages + "Fish/Blower/Mouth"));
    EXPECT_TRUE(CanTouch(book + "Next"));
}

TEST_F(HauntedHouse, AShyGhostFloatsWhereItIsLeft) {
    Open("Haunted house");
    std::string chest = "Things/Ghost chest", home = chest + "/Home/Ghost";
    EXPECT_FALSE(IsThere(home));
    Touch(chest);
    Wait(3);
    ASSERT_TRUE(IsThere(home));
    // The path in home leads nowhere once the ghost is carried off, so the later checks go through
    // this reference.
    auto ghost = At<KTDraggableObject>(home);
    Take(home);
    CarryTo(Place("Things/Floor") + Vector2(3, 5));
    Release();
    Wait(4);
    // It was let go 5 above the floor and may hover anywhere from 3.4 to 5.6 above it.
    EXPECT_NEAR(ghost->WorldPosition().y, Place("Things/Floor").y + 4.5f, 1.1f) << "it doesn't fall";
    Put("Things/Ghost", OnFloor(3, 0.2f));
    // The wait is in the loop's step, so the height is checked at once and then after one, two and
    // three seconds, with the second ghost near.
    for (int seconds = 0; seconds < 4; ++seconds, Wait(1)) EXPECT_GE(ghost->WorldPosition().y, Place("Things/Floor").y);
    // One touch calls the ghost back into the chest, the next lets it out again. It has to be out
    // before UseAnotherApp, or the last check would prove nothing.
    Touch(chest);
    Wait(3);
    EXPECT_FALSE(ghost->gameObject->ActiveInHierarchy());
    Touch(chest);
    Wait(3);
    EXPECT_TRUE(ghost->gameObject->ActiveInHierarchy());
    UseAnotherApp();
    EXPECT_FALSE(ghost->gameObject->ActiveInHierarchy()) << "it went home";
}

TEST_F(HauntedHouse, AGhostGoesHomeAlsoFromAHandThatNobodySees) {
    Open("Haunted house");
    std::string chest = "Things/Ghost chest", home = chest + "/Home/Ghost";
    Touch(chest);
    Wait(3);
    ASSERT_TRUE(IsThere(home));
    auto ghost = At<KTDraggableObject>(home);
    std::string visitor = "Things/Floor/Brave visitor", hand = visitor + "/Pictures/Left hand";
    Put(visitor, OnFloor(10.6f, 0.2f));
    Take(home);
    CarryTo(Middle(hand));
    Drop();
    ASSERT_TRUE(IsThere(hand + "/Ghost"));
    // The view moves to the chest while the ghost stays in the visitor's hand, so the chest has to
    // reach it there.
    GoTo("Haunted house", Place(chest).x);
    Wait(2);
    // The first tap calls the ghost home and the second lets it out, which is why it is expected
    // outside after both.
    for (int tap = 0; tap < 2; ++tap) {
        Tap(Place(chest) + Vector2(0, 0.5f));
        Wait(3);
    }
    ASSERT_TRUE(IsThere(home));
    EXPECT_TRUE(TouchPlaceOf(ghost)) << "nobody holds it now";
    // Unlike an open page of the spellbook, a ghost that is out isn't kept out: reopening puts it
    // back to sleep, and a touch has to wake it as before.
    OpenAgain();
    EXPECT_FALSE(IsThere(home)) << "it sleeps in its chest";
    EXPECT_TRUE(IsThere(chest + "/Lid/1"));
    Touch(chest);
    Wait(3);
    EXPECT_TRUE(IsThere(home));
}

TEST_F(HauntedHouse, ACrystalBallHidesNobody) {
    Open("Ghost library", {"Haunted house"});
    Vector2 ball = Place("Things/Magic table/Crystal ball");
    auto witch = Take("Haunted house/Things/Floor/Little witch");
    GoTo("Ghost library", 0);
    // She is let go one unit above the ball, and has to end on the table's surface with a spot
    // left where a finger can reach her.
    CarryTo(ball + Vector2(0, 1));
    Drop();
    EXPECT_TRUE(witch->transform->IsWithin(At("Things/Magic table/Surface")->transform));
    EXPECT_TRUE(TouchPlaceOf(witch));
}

TEST_F(HauntedHouse, ACrystalBallEndsWhatAPotionDid) {
    Open("Ghost library");
    std::string table = "Things/Magic table/", press = "Things/Potion press/";
    ASSERT_TRUE(IsThere(press + "Tray/Duck potion"));
    auto witch = At<KTECharacterController>("Things/Floor/Keeper of the spells");
    Drink(table + "Surface/Old potion", witch);
    Touch(table + "Crystal ball");
    Wait(1);
    EXPECT_FALSE(witch->forcedHidden);
    // Pulls one and two are always made, which tests that the tray is cleared; pulls three to five
    // follow only while no unicorn potion has come. The ASSERT after the loop catches the case
    // that five weren't enough.
    for (int pulls = 1; pulls < 3 || (pulls < 6 && !IsThere(press + "Tray/Unicorn potion")); ++pulls) {
        Touch(press + "Lever");
        Wait(2);
        EXPECT_EQ(At(press + "Tray")->AllWithin<KTDraggableObject>().size(), 1u) << "the last one makes room " << pulls;
    }
    ASSERT_TRUE(IsThere(press + "Tray/Unicorn potion"));
    Drink(press + "Tray/Unicorn potion", witch);
    Touch(table + "Crystal ball");
    Wait(1);
    EXPECT_FALSE(witch->forcedHidden) << "a unicorn";
    OpenAgain();
    // The unicorn potion left the tray when it was drunk, yet after reopening exactly one thing
    // lies there.
    EXPECT_EQ(At<KTSocket>(press + "Tray")->Count(), 1);
}

TEST_F(HauntedHouse, NobodyStaysADuck) {
    Open("Ghost library", {"Haunted house"});
    auto witch = At<KTECharacterController>("Things/Floor/Keeper of the spells");
    auto duck = Drink("Things/Magic table/Surface/Old potion", witch);
    // The duck is asked for its own path, since it was spawned by the potion and isn't part of the
    // opened room. Being held is what matters here: the spell ends inside a hand.
    Put(duck->gameObject->Path(), Middle("Things/Floor/Young magician/Pictures/Left hand"));
    ASSERT_TRUE(duck->HaveASocketParent());
    KTCameraManager::Instance()->GoToRoom("Haunted house");
    // Long enough for the spell to end by itself, while another room is shown.
    Wait(120);
    EXPECT_FALSE(witch->forcedHidden);
    EXPECT_EQ(RoomOf(witch.get()), "Ghost library") << "beside who had her in his hand";

    auto girl = At<KTECharacterController>("Haunted house/Things/Floor/Little witch");
    Drink("Haunted house/Things/Green fire/Mantelpiece/Duck potion", girl);
    // The lever of the stage ends a spell at once, as the crystal ball does in the test before.
    Touch("Haunted house/Things/Small stage/Lever");
    Wait(1);
    EXPECT_FALSE(girl->forcedHidden);
}

// The hands of passengers are out of sight, far above the car.
TEST_F(HauntedHouse, ASpellThatEndsInACarDropsNobodyFromTheSky) {
    Open("Street", {"Haunted house", "GPS"});
    CallRedCar();
    auto house = [](const std::string& potion) { return "Haunted house/Things/Green fire/Mantelpiece/" + potion; };
    ShowRoom("Haunted house");
    auto girl = At<KTECharacterController>("Haunted house/Things/Floor/Little witch");
    Take(Drink(house("Duck potion"), girl)->gameObject->Path());
    ShowRoom("Street");
    CarryTo("Things/Floor/Boy/Pictures/Right hand");
    Drop();
    Put("Things/Floor/Dog", "Things/Floor/Boy/Pictures/Left hand");
    // Takes the second socket that is found in the car, so the choice depends on the order of its
    // sockets.
    auto seat = At("GPS/Things/Convertible")->AllWithin<KTSocket>()[1];
    auto boy = Take("Things/Floor/Boy");
    CarryTo(seat->gameObject->Path());
    Drop();
    ASSERT_TRUE(boy->HaveASocketParent());
    Wait(120);
    EXPECT_EQ(RoomOf(girl.get()), "Street") << "beside the car";

    // Now the passenger himself changes. The steps of Drink are spelled out because the potion is
    // in another room than its drinker, and his path is asked from him because he has moved into
    // the car.
    ShowRoom("Haunted house");
    Take(house("Second duck potion"));
    ShowRoom("Street");
    CarryTo(boy->gameObject->Path() + "/Pictures/Mouth");
    Wait(5);
    Release();
    Wait(2);
    ASSERT_TRUE(boy->Get<KTECharacterController>()->forcedHidden);
    EXPECT_EQ(RoomOf(FindThing("Dog")), "Street") << "he has let it go";
}

TEST_F(HauntedHouse, ASpellThatEndsOnAHiddenPageOfACabinetKeepsNobodyThere) {
    Open("Snack bar", {"Haunted house"});
    ShowRoom("Haunted house");
    auto girl = At<KTECharacterController>("Haunted house/Things/Floor/Little witch");
    auto duck = Drink("Haunted house/Things/Green fire/Mantelpiece/Duck potion", girl);
    Take(duck->gameObject->Path());
    ShowRoom("Snack bar");
    std::string cabinet = "Things/Gift cabinet/";
    CarryTo(cabinet + "RUNTIME LIST/2/2");
    Drop();
    ASSERT_TRUE(duck->HaveASocketParent());
    // Turning the page hides the place with the duck before the spell ends, so the girl has to
    // come back somewhere else in the room.
    Touch(cabinet + "Next");
    Wait(120);
    EXPECT_EQ(RoomOf(girl.get()), "Snack bar");
}

TEST_F(HauntedHouse, ThereAreFishInTheBathtub) {
    Open("Witch's chamber");
    std::string tub = "Things/Old tub/", seat = tub + "Seat/Witch at home";
    Put("Things/Floor/Witch at home", tub + "Seat");
    auto witch = At<KTECharacterController>(seat);
    Put("Things/Floor/fishing_rod_0", Vector2(witch->socketData.rightHand->Collider()->GetBounds().center));
    ASSERT_EQ(witch->socketData.rightHand->Count(), 1);
    // The rod now hangs below the witch's hand, and its path is asked anew from there.
    auto rod = witch->socketData.rightHand->FirstChild()->gameObject->Path();
    auto hook = rod + "/Pictures/Hook";
    // Counts what hangs on the hook at the moment of the call, so it can be used before and after
    // each catch.
    auto fish = [&] { return At(hook)->transform->ChildCount(); };
    Touch(rod);
    Wait(3);
    EXPECT_EQ(fish(), 0) << "the tub is dry";
    Touch(tub + "Tap");
    Wait(1.5f);
    Touch(rod);
    EXPECT_FALSE(CanTouch(rod)) << "something is on the hook";
    // Leaves in the middle of a catch. Within three seconds the rod and the witch have to be free
    // again, with the fish on the hook.
    UseAnotherApp();
    WaitUntil([&] { return CanTouch(rod) && CanTouch(seat); }, 3);
    EXPECT_EQ(fish(), 1);
    Put(hook + "/Goldfish", OnFloor(-0.9f));
    Touch(rod);
    Wait(1);
    OpenAgain();  // while the rod is out
    EXPECT_TRUE(CanTouch(rod) && CanTouch(seat));
    for (int more = 0; more < 3; ++more) {
        // Clears the hook before the next cast and lays the fish apart, at 5, 7 and 9.
        if (fish()) Put(At(hook)->transform->Child(0)->gameObject->Path(), OnFloor(2.0f * float(more) + 5));
        Touch(rod);
        Wait(3);
    }
    EXPECT_EQ(fish(), 1) << "there is always another one";
    EXPECT_TRUE(CanTouch(rod) && CanTouch(seat));
}

TEST_F(HauntedHouse, NothingStaysOnTheSlipperyStairs) {
    Open(R"({"use": "haunted/Stairs", "at": [0, 2.2]}, {"use": "Ball", "name": "Ball", "at": [-6, 0.8]})");
    // Four runs with one ball, which is taken each time from where the last run left it. After 0.7
    // seconds it is still on its way, so reopening then must not leave it lying on a step.
    for (float height : {0.6f, -0.1f}) {  // the ball is dropped, or set down
        for (bool isClosedMeanwhile : {false, true}) {
            Take("Ball");
            CarryTo(Place("Sliding stairs/1") + Vector2(0, height));
            Release();
            Wait(0.7f);
            if (isClosedMeanwhile) OpenAgain();
            Wait(5);
            EXPECT_GT(Place("Ball").x, Place("Sliding stairs/5").x) << height << isClosedMeanwhile;
            EXPECT_LT(Place("Ball").y, Place("Sliding stairs").y + 0.1f) << height << isClosedMeanwhile;
        }
    }
}

TEST_F(HauntedHouse, OnlyAPartOfAStepIsSlippery) {
    Open(R"({"use": "Surface", "name": "Step", "at": [0, 3], "BoxCollider2D": {"size": [8, 0.1]},
             "KTCHauntedHousePushFromStairs": {"xLimit": 1}},
            {"use": "Cup", "name": "Cup", "at": [8, 1]})");
    // The step reaches from -4 to 4 and pushes only up to xLimit. A cup put at -1 is moved to 1,
    // while one put at 2 is past the limit and stays.
    for (auto [from, to] : {std::pair(-1.f, 1.f), {2.f, 2.f}}) {
        Put(PathOf("Cup"), Place("Step") + Vector2(from, 1));
        Wait(2);
        EXPECT_NEAR(FindThing("Cup")->LocalPosition().x, to, 0.1f);
    }
}

TEST_F(HauntedHouse, NoWagonIsCoupledIntoTheLocomotive) {
    Open("Witch's chamber");
    std::string train = "Things/Toy train", wagons = train + "/Wagons/";
    Wait(2);  // until the wagons are coupled
    Put(wagons + "Green wagon", Place(train) + Vector2(-2.7f, 1));
    // Moves the locomotive from Front to among the wagons, so its path changes to the Wagons
    // branch. After reopening, coupling must still leave more than 0.9 between it and each wagon.
    Put(train + "/Front/Locomotive", Place(train) + Vector2(0.5f, 1));
    ASSERT_TRUE(IsThere(wagons + "Locomotive")) << "where the wagons stand";
    OpenAgain();
    Wait(2);
    for (auto wagon : {"Green wagon", "Yellow wagon", "Pink wagon"})
        EXPECT_GT(std::abs(Place(wagons + wagon).x - Place(wagons + "Locomotive").x), 0.9f) << wagon;
}

TEST_F(HauntedHouse, AFireStaysOut) {
    Open("Haunted house");
    std::string fire = "Things/Green fire";
    EXPECT_TRUE(IsPlaying(fire + "/Flames")) << "it burns for the first guests";
    Touch(fire);
    OpenAgain();
    EXPECT_FALSE(IsPlaying(fire + "/Flames"));
    Touch("Things/Small stage/Lever");
    Wait(1);
    // The curtain is drawn to less than half its width after one second and is back at exactly
    // full width after three.
    EXPECT_LT(At("Things/Small stage/Curtain/Left")->transform->LocalScale().x, 0.5f);
    Wait(2);
    EXPECT_EQ(At("Things/Small stage/Curtain/Left")->transform->LocalScale().x, 1);
}

}  // namespace
