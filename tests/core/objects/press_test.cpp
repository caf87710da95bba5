/*
 * Plays out what fingers do to things that are pressed, handed out by spawners or thrown away, in
 * a town that each test builds in code. A Bell writes the presses it hears into one shared text,
 * and Tell returns that text and empties it, so an expectation sees only what came after the last
 * one. The spawner tests count what is left in a pool of sleeping things, and the last tests
 * follow destroyed things until they are back. Time passes only in frames, thirty to a second, and
 * new objects need a first frame before they are touched.
 */
#include <gtest/gtest.h>

#include "core/basics/touch_lock.h"
#include "core/objects/clickable.h"
#include "core/objects/spawners.h"
#include "core/persistence/sharing.h"
#include "core/town.h"
#include "wait_until.h"

namespace {

std::string story;
std::string Tell() { return std::exchange(story, ""); }

class Bell : public KTBehaviour {
    COMPONENT(Bell, KTBehaviour)
    void Start() override {
        // The Bell hears nothing until Start has run, which is why the tests let a frame pass
        // after adding it.
        auto clickable = Get<KTClickableObject>();
        Listen(clickable->OnPointerDown, &Self::Down);
        Listen(clickable->OnPointerUp, &Self::Up);
    }

    void Down() { story += "down "; }
    void Up() { story += "up "; }
};
DESCRIBE(Bell);

struct PressTest : testing::Test, Town {
    // The text is global and outlives a test. What one test left unread would otherwise turn up in
    // the next.
    PressTest() { story.clear(); }

    // Some things with numbers, asleep below a new object.
    static GameObject* Pool(const char* name, int count) {
        auto* pool = GameObject::Create(name);
        // Every item accepts the tag Plate, so it also fits a socket with that tag.
        for (int i = 0; i < count; ++i) Thing("item", {0, 1}, {{"Plate"}}, {0.5f, 0.5f}, pool->transform);
        return pool;
    }
};

TEST_F(PressTest, AClickIsShortOrStill) {
    auto* bell = Area<KTClickableObject>("Bell", {0, 5}, [](auto*) {});
    bell->gameObject->Add<Bell>();
    Frame::Advance();
    Press({0, 5});
    // The bell counts as background by default, where a press may be the start of a slide. It is
    // told only when the finger lifts or has rested for a while.
    EXPECT_EQ(Tell(), "");
    Release();
    EXPECT_EQ(Tell(), "down up ") << "lifted at once";
    Press({0, 5});
    Move({0, 5}, {0.6f, 5.6f}, 3);
    Release();
    EXPECT_EQ(Tell(), "down up ") << "a small finger slips";
    Press({0, 5});
    // Nine frames, about a third of a second, are enough to count as resting, so the press is told
    // before the finger lifts.
    Frame::Advance(9);
    EXPECT_EQ(Tell(), "down ") << "resting";
    Release();
    EXPECT_EQ(Tell(), "up ");
    Press({0, 5});
    Frame::Advance(9);
    Move({0, 5}, {0.1f, 5}, 3);  // a finger is never quite still
    Press({0, 5}, 1);
    Release(1);
    Frame::Advance(9);
    // The first word belongs to the resting finger, the other two to the tapping one. The resting
    // finger gets its own "up" when it lifts, below.
    EXPECT_EQ(Tell(), "down down up ") << "another finger taps it, and the one that rests there doesn't press it anew";
    Release();
    EXPECT_EQ(Tell(), "up ");

    float before = camera->transform->Position().x;
    Press({0, 5});
    Move({0, 5}, {-4, 5}, 20);
    Release();
    EXPECT_EQ(Tell(), "") << "a finger that slides the room presses nothing";
    EXPECT_GT(camera->transform->Position().x, before + 0.5f);

    Vector2 place = bell->WorldPosition();
    before = camera->transform->Position().x;
    Press(place);
    Move(place, place + Vector2(2, 0), 4);
    Release();
    Frame::Advance(30);
    EXPECT_EQ(Tell(), "") << "nor does a quick swipe";
    EXPECT_NEAR(camera->transform->Position().x, before - 2, 0.3f) << "after which the room goes as far";
    place = bell->WorldPosition();
    Press(place);
    Move(place, place + Vector2(3, 0), 20);
    Press(place, 1);
    Release(1);
    Release();
    EXPECT_EQ(Tell(), "down up ") << "a second finger taps while the first one slides";
    Frame::Advance(60);
    Press(bell->WorldPosition());
    Release();
    EXPECT_EQ(Tell(), "down up ");

    Press(place = bell->WorldPosition());
    Frame::Advance(9);
    before = camera->transform->Position().x;
    Press(place, 1);
    Move(place, place + Vector2(2, 0), 10, 1);
    EXPECT_LT(camera->transform->Position().x, before - 0.5f) << "a palm that rests there holds no other finger";
    Release(1);
    EXPECT_EQ(Tell(), "down ") << "which presses nothing";
    Release();
    // The "up" of the palm is of no interest here, but left unread it would spoil the next
    // expectation.
    Tell();
    Frame::Advance(60);

    Press(bell->WorldPosition());
    Frame::Advance(9);
    bell->SetActive(false);  // while the finger touches it
    Frame::Advance();
    Release();
    bell->SetActive(true);
    // Hiding the bell ends the press without an "up", and lifting the finger afterwards adds none.
    EXPECT_EQ(Tell(), "down ");
    Press(bell->WorldPosition());
    EXPECT_EQ(Tell(), "") << "it has forgotten that finger";
    Release();
    EXPECT_EQ(Tell(), "down up ");

    // Outside the background no slide has to be ruled out, so the press is told at once, without a
    // frame in between.
    bell->actAsBackground = false;
    Press(bell->WorldPosition());
    EXPECT_EQ(Tell(), "down ");
}

TEST_F(PressTest, TheNextFingerPressesOnlyWhatIsStillOpen) {
    auto* lever = Area<KTClickableObject>("Lever", {0, 5}, [](auto* clickable) { clickable->actAsBackground = false; });
    lever->gameObject->Add<Bell>();
    Frame::Advance();
    auto pressWithTwoFingers = [this] {
        Press({0, 5});
        Press({0, 5}, 1);
    };
    pressWithTwoFingers();
    Release();
    // Only one finger presses the lever at a time. The second one waits, and its "down" comes as
    // soon as the first has lifted.
    EXPECT_EQ(Tell(), "down up down ");
    Release(1);
    EXPECT_EQ(Tell(), "up ");
    pressWithTwoFingers();
    TouchLock atWork;
    // The lock comes when the first finger has already pressed. That finger still gets its "up",
    // but the waiting one finds the lever shut and presses nothing.
    atWork.Close(lever);
    Release();
    Release(1);
    EXPECT_EQ(Tell(), "down up ");
    atWork.Open();
    pressWithTwoFingers();
    lever->SetActive(false);
    Release();
    Release(1);
    EXPECT_EQ(Tell(), "down up ") << "a hidden lever is shut, too";
}

TEST_F(PressTest, ASpawnerHandsOutAndTakesBack) {
    auto* pool = Pool("Pool", 2);
    auto* roll = Area<KTClickableObject>("Roll", {0, 5}, [](auto* clickable) { clickable->actAsBackground = false; });
    pool->transform->SetParent(roll->transform);
    auto* spawner = roll->gameObject->Add<KTClickSpawner>();
    spawner->generateInPointer = true;
    // Without a pause between items, the direct calls of GenerateNewItem below depend only on what
    // is left.
    spawner->TimeBetweenSpawnsEnd = 0;
    Frame::Advance();
    EXPECT_EQ(spawner->AvailItemsCount(), 2);

    Press({0, 5});
    auto sheet = spawner->SpawnedDraggable();
    ASSERT_TRUE(sheet);
    EXPECT_TRUE(sheet->IsMoving()) << "it is in the finger that pressed";
    Move({0, 5}, {4, 6}, 5);
    EXPECT_LT(Distance(sheet->WorldPosition(), {4, 6}), 0.05f);
    Release();
    Frame::Advance(30);
    EXPECT_EQ(spawner->AvailItemsCount(), 1);
    int left = -1;
    // The listener runs inside GenerateNewItem, so the count must already be lowered when the
    // event is sent: it reads 0 and not 1.
    spawner->OnRanOutOfItems.Add(spawner, [&](Object*) { left = spawner->AvailItemsCount(); });
    EXPECT_TRUE(spawner->GenerateNewItem());
    EXPECT_EQ(left, 0) << "whoever is told can count";
    EXPECT_FALSE(spawner->GenerateNewItem());

    sheet->DestroyMe();
    // A spawned thing doesn't grow back where it lay. It goes to sleep in its pool again and can
    // be handed out once more.
    EXPECT_EQ(sheet->transform->Parent(), pool->transform);
    EXPECT_FALSE(sheet->Active());
    // The sheet is in the pool, but this limit alone stops the spawner. Refill(1) then allows one
    // more, which must be that same sheet.
    spawner->itemsLeft = 0;
    EXPECT_FALSE(spawner->GenerateNewItem());
    spawner->Refill(1);
    EXPECT_TRUE(spawner->GenerateNewItem());
    EXPECT_EQ(spawner->SpawnedDraggable(), sheet);
}

TEST_F(PressTest, WhatASpawnerGaveCanBePutBackBeforeItGivesMore) {
    auto* pool = Pool("Pool", 2);
    auto* box = Area<KTClickableObject>("Box", {0, 5}, [](auto* clickable) { clickable->actAsBackground = false; });
    pool->transform->SetParent(box->transform);
    box->gameObject->Add<KTSocket>()->socketTag = "Sheet";
    auto* spawner = box->gameObject->Add<KTClickSpawner>();
    spawner->generateInPointer = true;
    spawner->TimeBetweenSpawnsStart = spawner->TimeBetweenSpawnsEnd = 5;
    // The sheets are asleep, so they are found only when inactive objects are included. They need
    // the tag of the box to be taken back by it.
    for (auto* sheet : pool->AllWithin<KTDraggableObject>(Inactive::Include)) sheet->socketTags = {{"Sheet"}};
    Frame::Advance();
    Press({0, 5});
    Move({0, 5}, {4, 6}, 10);
    Move({4, 6}, {0, 5}, 10);
    Release();
    // The way out and back takes some twenty frames, far less than the pause of five seconds. The
    // box therefore gets its sheet back before another is due, and both are there again.
    EXPECT_EQ(spawner->AvailItemsCount(), 2);
}

TEST_F(PressTest, AConstantSpawnerKeepsItsPlacesFull) {
    auto* pool = Pool("Pool", 5);
    // The host sleeps until its pool and places are set, because the spawner would otherwise start
    // without them.
    auto* host = GameObject::CreateAsleep("Stand");
    pool->transform->SetParent(host->transform);
    auto* spawner = host->Add<KTConstantSpawner>();
    for (float x : {-2.f, 0.f, 2.f}) {
        auto* place = GameObject::Create("Place");
        place->transform->SetPosition({x, 6});
        spawner->spawnTargets.push_back(place->transform);
    }
    spawner->lastSpawnIndex = -3;  // a damaged room may have such an index
    host->WakeUp();
    auto full = [&] {
        return std::ranges::count_if(spawner->spawnTargets, [](auto& t) { return t->ChildCount() == 1; });
    };
    Frame::Advance(2);
    EXPECT_EQ(full(), 0);
    Frame::Advance();
    EXPECT_EQ(full(), 3) << "at the end of the third frame";
    auto balloon = spawner->spawnTargets[1]->Child(0)->Get<KTDraggableObject>();
    EXPECT_LT(balloon->Scale().x, 0.5f);
    Frame::Advance(20);
    EXPECT_EQ(balloon->Scale(), Vector2(1, 1)) << "it has popped up";

    Drag({0, 6}, {5, 4});
    Frame::Advance(5);
    EXPECT_EQ(full(), 3) << "another one takes its place";
    // Of five balloons, three stand on their places and one was dragged away, which leaves one.
    EXPECT_EQ(pool->transform->ChildCount(), 1);

    Press({0, 6});
    Move({0, 6}, {-5, 4}, 5);
    // The finger still holds the balloon it took while the last one of the pool fills the gap. A
    // place is free as soon as its thing is taken, not when it is dropped.
    WaitUntil([&] { return full() == 3; }, 1);
    Release();
    auto last = spawner->spawnTargets[1]->Child(0)->Get<KTDraggableObject>();
    EXPECT_LT(last->Scale().x, 0.5f);
    Drag({0, 6}, {-4, 4});
    // Taking it must finish the growth at once, or it would stay small in the room.
    EXPECT_EQ(last->Scale(), Vector2(1, 1)) << "taken while it popped up";
}

TEST_F(PressTest, ThingsOfOneKindMayShareANumber) {
    auto* pool = Pool("Pool", 3);
    for (auto* identifier : pool->AllWithin<KTIdentifier>(Inactive::Include)) identifier->ID = 77;
    auto* host = GameObject::CreateAsleep("Stand");
    pool->transform->SetParent(host->transform);
    auto* spawner = host->Add<KTConstantSpawner>();
    for (int i = 0; i < 2; ++i) spawner->spawnTargets.push_back(GameObject::Create("Place")->transform);
    host->WakeUp();
    Frame::Advance(3);
    // Both places are filled although the things share the number 77, so an equal ID must not make
    // two things count as one.
    for (auto& place : spawner->spawnTargets) EXPECT_EQ(place->ChildCount(), 1);
    EXPECT_EQ(spawner->AvailItemsCount(), 1);
}

TEST_F(PressTest, ASoundTakesNoPlaceOfASpawner) {
    auto* pool = Pool("Pool", 2);
    auto* plate = Socket("Plate", {0, 6}, "Plate");
    plate->GoToAnchorX = plate->GoToAnchorY = true;
    plate->recieveClip = AudioClip::FromSamples("clink", 1, 8000, std::vector<float>(800));
    auto* host = GameObject::CreateAsleep("Cook");
    pool->transform->SetParent(host->transform);
    auto* spawner = host->Add<KTConstantSpawner>();
    spawner->randomSpawnTarget = true;
    spawner->spawnTargets = {plate->transform};
    host->WakeUp();
    Frame::Advance(30);
    auto first = plate->FirstChild();
    plate->Remove(first);
    plate->Receive(first);  // with a sound, which is a child of the plate from now on
    Drag({0, 6}, {5, 1});
    Frame::Advance(5);
    // The sound is still a child of the plate when the first thing is dragged away. If the spawner
    // took any child for an occupant, the plate would stay empty.
    EXPECT_EQ(plate->Count(), 1);
    EXPECT_NE(plate->FirstChild(), first);
}

TEST_F(PressTest, WhatIsThrownAwayGrowsBackWhereItBelongs) {
    auto* hook = Socket("Hook", {4, 6}, "Cup");
    auto* cup = Thing("cup", {4, 5.75f}, {{"Cup"}}, {0.5f, 0.5f}, hook->transform);
    auto* bin = Socket("Bin", {-4, 1}, "Miscs\\TrashCan");
    cup->socketTags[0].flipping = KTSocketTag::FlipDirection::FlipX;
    Frame::Advance();
    // The cup is destroyed from within the bin's own event, so the bin must cope with losing a
    // thing while it is still reporting it.
    bin->OnReceivedObject.Add(bin, std::function<void(Object*, KTDraggableObject*)>(
                                       [](Object*, KTDraggableObject* thing) { thing->DestroyMe(); }));
    Drag({4, 6}, {-4, 1});
    EXPECT_EQ(bin->Count(), 0);
    // The cup is back on its hook at once and holds the place. Only its pictures stay hidden until
    // it has grown.
    EXPECT_EQ(hook->FirstChild(), cup);
    EXPECT_EQ(cup->Scale(), Vector2(-1, 1)) << "the other way round, as it hangs there";
    EXPECT_FALSE(cup->Sprites()->Active());
    // After 29 seconds it is still unseen. The 60 frames that follow make it 31, past the half
    // minute and the growing.
    Frame::Advance(29 * 30);
    EXPECT_FALSE(cup->Sprites()->Active());
    Frame::Advance(60);
    EXPECT_EQ(cup->Sprites()->Scale(), Vector2(1, 1));
    Drag({4, 6}, {0, 1});
    EXPECT_EQ(hook->Count(), 0) << "and can be taken again";

    cup->DestroyMe();
    // Saving may come at any moment of the wait, so this event ends it early: full size, visible,
    // and with a collider that fingers can grasp.
    KTSharing::Instance()->onBeforeSave();
    EXPECT_EQ(cup->Sprites()->Scale(), Vector2(1, 1)) << "nothing is saved half grown";
    EXPECT_TRUE(cup->Sprites()->Active());
    EXPECT_TRUE(cup->Physics()->DraggableCollider()->Enabled());
}

// However often and wherever a thing is thrown away, it grows back once. That is also true while a finger rests on it,
// which puts things back by itself.
TEST_F(PressTest, AThingGrowsBackOnceAndAtHome) {
    auto* ball = Thing("ball", {0, 1});
    Frame::Advance();
    Vector2 home = ball->WorldPosition();
    Drag(home, {4, 1});
    Press(ball->WorldPosition());
    ball->DestroyMe();
    Frame::Advance(10);
    // The finger was on the ball where it had been dragged. Ten frames later it must not have
    // pulled the ball back there.
    EXPECT_EQ(ball->WorldPosition(), home);
    Frame::Advance(20 * 30);
    // Being destroyed again after 20 seconds starts the wait anew. At 40 seconds in all the ball
    // is still hidden, and it is back only after 31 from this call.
    ball->DestroyMe();
    Frame::Advance(20 * 30);
    EXPECT_FALSE(ball->Sprites()->Active()) << "half a minute from the last time";
    Frame::Advance(11 * 30);
    EXPECT_EQ(ball->Sprites()->Scale(), Vector2(1, 1));
    EXPECT_EQ(ball->WorldPosition(), home);
}

// Things on the tray go with it, because they would hang in the air otherwise. Until the tray is back, nothing can be
// put there.
TEST_F(PressTest, ATrayIsThrownAwayWithItsLoad) {
    auto* tray = Thing("tray", {0, 1}, {}, {2, 0.5f});
    auto* top = Shelf({0, 1.6f}, 2);
    top->transform->SetParent(tray->transform);
    auto* cup = Thing("cup", {5, 1});
    Frame::Advance();
    Vector2 home = cup->WorldPosition();
    Drag(home, {0, 3});
    Frame::Advance(30);
    ASSERT_EQ(cup->transform->Parent(), top->transform);
    tray->DestroyMe();
    EXPECT_FALSE(cup->Sprites()->Active());
    // The cup goes to its own home and not with the tray, so the two grow back apart from each
    // other.
    EXPECT_EQ(cup->WorldPosition(), home);
    EXPECT_FALSE(top->Collider()->Enabled());
    // A second call while the tray is already gone must neither keep it away for good nor leave
    // its top shut.
    tray->DestroyMe();
    Frame::Advance(32 * 30);
    EXPECT_TRUE(top->Collider()->Enabled());
    EXPECT_TRUE(cup->Sprites()->Active());
}

// A finger holds the thing over a socket when it is destroyed. The finger drops it into the socket first.
TEST_F(PressTest, ADestroyedThingBlocksNoSocket) {
    auto* hook = Socket("Hook", {4, 6}, "Cup");
    auto* cup = Thing("cup", {0, 1}, {{"Cup"}});
    Frame::Advance();
    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {4, 6}, 5);
    cup->DestroyMe();
    // The cup didn't come from this hook. If it stayed in there after the drop, an unseen thing
    // would keep others out.
    EXPECT_EQ(hook->Count(), 0);
    EXPECT_FALSE(cup->IsMoving());
}

}  // namespace
