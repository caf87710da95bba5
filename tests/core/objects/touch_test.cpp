/*
 * Checks how fingers take, carry and let go of things, and which socket, hover region or object
 * answers to them. Touches are put in at places of the world and frames are advanced by hand, so a
 * hold is measured in frames, thirty to a second. The sockets, areas and things are built by the
 * tests themselves. Where the order of calls matters, a Witness on the thing writes them into the
 * shared story, which Tell hands over and empties.
 */
#include <gtest/gtest.h>

#include "core/objects/hovering.h"
#include "core/objects/interactive.h"
#include "core/objects/room_navigator.h"
#include "core/objects/sensitive_targets.h"
#include "core/town.h"

namespace {

std::string story;  // what happened to the things below, a word each
// Gives what happened since the last Tell, in order and with a space after each word. Where the
// result is ignored, the call throws away what came before.
std::string Tell() { return std::exchange(story, ""); }

// It has to sit on the same object as the thing it watches, because the story uses that object's
// name. It only listens and changes nothing.
class Witness : public KTInteractive {
    COMPONENT(Witness, KTInteractive)
    void Say(const char* what) { story += gameObject->name + "." + what + " "; }
    void OnPointerDown(Vector2) override { Say("down"); }
    void OnPointerUp(Vector2) override { Say("up"); }
    void OnTapped(Vector2) override { Say("tapped"); }
    void OnOverSocketEnter(KTSocket*) override { Say("over"); }
    void OnOverSocketExit(KTSocket*) override { Say("off"); }
    void OnBeforeSocketReceive(KTSocket*) override { Say("before"); }
    void OnOverSocketRecieve(KTSocket*) override { Say("received"); }
    void OnRemovedFromSocket(KTSocket*) override { Say("removed"); }
    void OnOverHoverEnter(KTHovering*) override { Say("hover"); }
    void OnOverHoverExit(KTHovering*) override { Say("unhover"); }
    void OnGroundDroped(const Collision2D&) override { Say("landed"); }
    void OnGroundPlaced(Collider2D*) override { Say("placed"); }
};
DESCRIBE(Witness);

// Says yes whenever a socket asks whether to ignore a thing. Being a component, it gives the
// objection an owner that can be destroyed.
class Refusal : public KTBehaviour {
    COMPONENT(Refusal, KTBehaviour)
    bool Always() { return true; }
};
DESCRIBE(Refusal);

struct HoldTest : testing::Test, Town {
    // The story is global and outlives the fixture, so words left by one test would be told in the
    // next.
    HoldTest() { story.clear(); }
    static KTDraggableObject* Watched(KTDraggableObject* thing) {
        thing->gameObject->Add<Witness>();
        return thing;
    }
};

TEST_F(HoldTest, AThingFollowsTheFingerFromSocketToSocket) {
    auto* hook = Socket("Hook", {-4, 6}, "Cup");
    auto* hand = Socket("Hand", {4, 6}, "Cup");
    hand->GoToAnchorX = hand->GoToAnchorY = true;
    // A thing's place is that of its foot: with a height of 0.5, 5.75 puts the middle at 6, level
    // with the hook. The tag brings the offset and the angle that the cup is to have in the hand.
    auto* cup = Watched(Thing("cup", {-4, 5.75f}, {{"Cup", {0.1f, 0.2f}, 30}}, {0.5f, 0.5f}, hook->transform));
    Frame::Advance();
    EXPECT_EQ(Tell(), "cup.before cup.received ") << "what stands below a socket is in it";
    EXPECT_EQ(cup->startSocket, hook->IdentifierID());

    Press({-3.9f, 6.1f});
    Move({-3.9f, 6.1f}, {0, 5}, 10);
    // The cup's middle was at (-4, 6) when the finger took it at (-3.9, 6.1), and this gap of
    // (-0.1, -0.1) is kept all the way.
    EXPECT_LT(Distance(cup->WorldPosition(), {-0.1f, 4.9f}), 0.02f) << "it hangs where the finger took it";
    EXPECT_EQ(hook->Count(), 0);
    EXPECT_EQ(Tell(), "cup.removed cup.down cup.over cup.off ");

    Move({0, 5}, {4, 6}, 10);
    Release();
    // On release the hovering ends first, then the socket takes the cup, and the finger's up comes
    // last.
    EXPECT_EQ(Tell(), "cup.over cup.off cup.before cup.received cup.up ");
    EXPECT_EQ(hand->FirstChild(), cup);
    EXPECT_EQ(cup->transform->Parent(), hand->transform);
    EXPECT_LT(Distance(cup->LocalPosition(), {0.1f, 0.2f}), 1e-4f);
    EXPECT_NEAR(cup->LocalRotation(), 30, 1e-3f);
}

TEST_F(HoldTest, ASocketTakesOnlyWhatItWants) {
    auto* full = Socket("Full", {-4, 6}, "Cup");
    Thing("first", {-4, 5.75f}, {{"Cup"}}, {0.5f, 0.5f}, full->transform);
    auto* other = Socket("Other", {0, 6}, "Hat");
    auto* vetoed = Socket("Vetoed", {4, 6}, "Cup");
    auto* refusal = vetoed->gameObject->Add<Refusal>();
    vetoed->draggableIgnoreInterogations.Add(refusal, &Refusal::Always);
    auto* cup = Thing("cup", {-8, 1}, {{"Cup"}});
    Frame::Advance();
    // One refuses because it is full, one because of the type and one because of the objection.
    // Counts are compared with those before, since Full already holds a cup.
    for (auto* socket : {full, other, vetoed}) {
        int before = socket->Count();
        Drag(cup->WorldPosition(), socket->WorldPosition());
        EXPECT_EQ(socket->Count(), before) << socket->gameObject->name;
        EXPECT_FALSE(cup->HaveASocketParent()) << socket->gameObject->name;
        Frame::Advance(45);
        EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.2f, 0.05f) << "it falls to the floor";
    }
    Destroy(refusal);
    Frame::Advance();
    Drag(cup->WorldPosition(), vetoed->WorldPosition());
    EXPECT_EQ(vetoed->FirstChild(), cup) << "an objection leaves with its maker";
}

// Scripts that fill or wash a thing bit by bit count on it.
TEST_F(HoldTest, ASocketWithRoomHearsOfTheThingTwiceInAFrame) {
    auto* sink = Socket("Sink", {0, 6}, "Cup");
    auto* shelf = Socket("Shelf", {4, 6}, "Cup");
    shelf->maxAcceptedItems = 0;
    shelf->RemoveIfDraggableIsBigger = true;
    int calls = 0;
    for (auto* socket : {sink, shelf})
        socket->OnDraggableHoldOverMe.Add(socket, [&](Object*, KTDraggableObject*, Vector2) { ++calls; });
    auto* cup = Thing("cup", {0, 1}, {{"Cup"}}, {2, 2});
    Frame::Advance();
    Press(cup->WorldPosition());
    // In three frames the sink should call 6 times and the shelf 3 times. The hover time grows
    // with each call, so over the sink it runs twice as fast as the clock.
    for (auto [socket, perFrame] : {std::pair(sink, 2), {shelf, 1}}) {
        Move(cup->WorldPosition(), socket->WorldPosition(), 10);
        Frame::Advance(2);
        calls = 0;
        float hoverTime = socket->GetHoverTime(cup);
        Frame::Advance(3);
        EXPECT_EQ(calls, 3 * perFrame) << socket->GetName();
        EXPECT_NEAR(socket->GetHoverTime(cup) - hoverTime, 3 * perFrame * Time::kFrame, 1e-4f);
    }
    Release();
}

TEST_F(HoldTest, OfSeveralRegionsTheRightOneAnswers) {
    // Two sockets of one face. The one behind is chosen when only its type fits.
    auto* face = GameObject::Create("Face");
    auto* hat = Area<KTSocket>(
        "Hat", {0, 6}, [](auto* s) { s->socketTag = "Hat"; }, {1, 1}, face->transform);
    auto* mask = Area<KTSocket>(
        "Mask", {0, 6}, [](auto* s) { s->socketTag = "Mask"; }, {1, 1}, face->transform);
    hat->SetSortingOrder(5);
    // A wall that only notices brushes; and a bed with one place, at its right end.
    auto* wall = Area<KTHovering>("Wall", {-5, 6}, [](auto* h) { h->hoverTag = "Brush"; });
    auto* bed = Area<KTSocket>("Bed", {6, 6},
                               [](KTSocket* socket) {
                                   socket->socketTag = "Bed";
                                   auto* pillow = GameObject::Create("Pillow", socket->transform);
                                   pillow->transform->SetPosition({7.5f, 6});
                                   auto* target = pillow->Add<KTTaggedSensitiveTarget>();
                                   target->tagName = "Bed";
                                   target->targets = KTSensitiveTargetBase::SensitiveTarget::Socket;
                               },
                               {4, 1});
    auto* doll = Watched(Thing("doll", {0, 1}, {{"Mask"}, {"Bed"}}));
    doll->hoverTags = {{"Brush"}};
    doll->Physics()->sweepType = KTPhysics::SweepType::RaycastFromMouse;
    Frame::Advance();

    Drag(doll->WorldPosition(), {0, 6});
    EXPECT_EQ(mask->FirstChild(), doll);
    Tell();
    Drag({0, 6}, {-5, 6});
    // The over and off belong to the mask that the doll leaves. At a hover region the up comes
    // before the unhover, whereas a socket's off comes before the up.
    EXPECT_EQ(Tell(), "doll.removed doll.down doll.over doll.off doll.hover doll.up doll.unhover ");
    EXPECT_TRUE(wall->GetSensedObjects().empty());

    Frame::Advance(40);
    // The bed reaches from x = 4 to 8 and its pillow is at 7.5. At 5 the doll is over the bed but
    // 2.5 away from the pillow; at 7.4 it is 0.1 away and is taken.
    Drag(doll->WorldPosition(), {5, 6});
    EXPECT_EQ(bed->Count(), 0) << "the bed only answers at its pillow";
    Frame::Advance(40);
    Drag(doll->WorldPosition(), {7.4f, 6});
    EXPECT_EQ(bed->FirstChild(), doll);
    // The bed counts the doll as its child, although in the hierarchy it hangs below the pillow.
    EXPECT_EQ(doll->transform->Parent()->gameObject->name, "Pillow");
}

// A plate in front of a bin doesn't hide the bin from a peel, but a cupboard does. The order in which they are found
// doesn't matter.
TEST_F(HoldTest, WhatLiesAboutHidesNoPlace) {
    auto* tray = Thing("tray", {0, 5}, {}, {1, 1});
    auto* bin = Socket("Bin", {0, 6}, "Peel");
    auto* cupboard = Socket("Cupboard", {0, 6}, "Book");
    auto* plate = Area<KTSocket>(
        "Plate", {0, 6}, [](auto* s) { s->socketTag = "Cake"; }, {1, 1}, tray->transform);
    auto* peel = Thing("peel", {4, 1}, {{"Peel"}});
    // The cupboard gets a parent too, so what sets the plate apart isn't having one, but that its
    // parent is a thing that can be carried.
    cupboard->transform->SetParent(GameObject::Create("Wall")->transform);
    int order = 0;
    for (auto* region : {bin, cupboard, plate}) region->SetSortingOrder(++order);
    for (ISensitive* front : {cupboard, bin}) {
        std::vector<ISensitive*> met{bin, cupboard, plate};
        // next_permutation goes upwards and stops after the highest order, so it must start from
        // the sorted one to try all six.
        std::ranges::sort(met);
        do EXPECT_EQ(ISensitive::GetSensitive(peel, {0, 6}, met), front);
        while (std::ranges::next_permutation(met).found);
        cupboard->SetEnabled(false);
    }
}

TEST_F(HoldTest, AShortTouchIsATap) {
    auto* duck = Watched(Thing("duck", {0, 1}));
    Frame::Advance();
    Press(duck->WorldPosition());
    Frame::Advance(4);
    Release();
    EXPECT_EQ(Tell(), "duck.tapped ");
    EXPECT_EQ(duck->WorldPosition(), Vector2(0, 1.25f));

    Press(duck->WorldPosition());
    // Seven frames are 0.23 seconds and eight are 0.27, on either side of the quarter.
    Frame::Advance(7);
    Release();
    EXPECT_EQ(Tell(), "") << "too long for a tap, too short to lift it";
    // Even with no frame between press and release it is a tap.
    Press(duck->WorldPosition());
    Release();
    EXPECT_EQ(Tell(), "duck.tapped ");

    Press(duck->WorldPosition());
    Frame::Advance(8);
    EXPECT_EQ(Tell(), "duck.down ") << "held for a quarter of a second, it is lifted";
    Release();
    EXPECT_EQ(Tell(), "duck.placed duck.up ");
}

TEST_F(HoldTest, AShortTouchIsATapAlsoAfterAYear) {
    // That is 946,080,000 frames, which a 32-bit int still holds. In a float, a year's 31,536,000
    // seconds could only grow in steps of 2, too coarse to tell 4 frames from 7.
    Frame::Skip(365 * 24 * 60 * 60 * 30);
    auto* duck = Watched(Thing("duck", {0, 1}));
    for (auto [frames, told] : {std::pair(4, "duck.tapped "), std::pair(7, "")}) {
        Frame::Advance(40);
        Press(duck->WorldPosition());
        Frame::Advance(frames);
        Release();
        EXPECT_EQ(Tell(), told);
    }
}

TEST_F(HoldTest, TwoFingersHoldTwoThings) {
    auto* left = Thing("left", {-2, 1});
    auto* right = Thing("right", {2, 1});
    Frame::Advance();
    Press(left->WorldPosition(), 3);
    Press(right->WorldPosition(), 7);
    // Both fingers are moved before the frame advances, which the Move helper can't do for two.
    // They end at the same place, so only the order of drawing tells the things apart.
    for (int i = 1; i <= 10; ++i) {
        Input::Move(3, camera->WorldToScreen({-2 + i * 0.2f, 5}));
        Input::Move(7, camera->WorldToScreen({2 - i * 0.2f, 5}));
        Frame::Advance();
    }
    EXPECT_LT(Distance(left->WorldPosition(), {0, 5}), 0.02f);
    EXPECT_LT(Distance(right->WorldPosition(), {0, 5}), 0.02f);
    EXPECT_GT(right->SortingOrder(), left->SortingOrder()) << "the later finger's is in front";
    Release(3);
    Frame::Advance(30);
    EXPECT_FALSE(left->IsMoving());
    EXPECT_TRUE(right->IsMoving());
    EXPECT_LT(Distance(right->WorldPosition(), {0, 5}), 0.02f);
}

TEST_F(HoldTest, AFingerIsThickerThanACookie) {
    auto* scenery = Area<KTClickableObject>("Scenery", {0, 3}, [](auto*) {}, {10, 5});
    auto* cookie = Thing("cookie", {-2, 3});
    auto* crumb = Thing("crumb", {-1.3f, 3});
    auto* chest = Thing("chest", {2, 3}, {}, {2, 2});
    auto* button =
        Area<KTClickableObject>("Button", {-2, 4.5f}, [](auto* it) { it->actAsBackground = false; }, {0.4f, 0.4f});
    button->SetSortingOrder(1);
    for (auto* thing : {cookie, crumb, chest}) thing->SetSortingOrder(1);
    Frame::Advance();
    // Things are 0.5 wide, so the cookie spans -2.25 to -1.75 and the crumb -1.55 to -1.05. A
    // finger 0.25 beside the cookie still takes it, one 0.35 beside it doesn't. At -1.7 the cookie
    // is 0.05 away and the crumb 0.15, so the nearer one wins; at -1.6 it is the other way round.
    // The big chest begins at 1 and gets no such margin: 0.8 misses it.
    struct {
        Vector2 finger;
        IRequireOrderAndLayerUpdate* taken;  // null: the scenery
    } touches[] = {{{-2.5f, 3.2f}, cookie}, {{-2, 2.75f}, cookie},   {{-2.6f, 3.2f}, nullptr},
                   {{-1.7f, 3.2f}, cookie}, {{-1.6f, 3.2f}, crumb},  {{0.8f, 4}, nullptr},
                   {{1.1f, 4}, chest},      {{-2.4f, 4.5f}, button}, {{-2.6f, 4.5f}, nullptr}};
    // Both sides are turned into Object pointers, because the two come as pointers to different
    // base types.
    for (auto& [finger, taken] : touches)
        EXPECT_EQ(As<Object>(KTCameraManager::Instance()->GetObjectAtPosition(finger)),
                  taken ? static_cast<Object*>(taken) : scenery)
            << finger.x << " " << finger.y;
}

TEST_F(HoldTest, OneFingerIsEnoughForAThing) {
    auto* doll = Watched(Thing("doll", {0, 1}, {}, {2, 2}));
    Frame::Advance();
    Press({-0.5f, 2}, 1);
    Press({0.5f, 2}, 2);
    // The fingers go apart, so the doll can't follow both. The first goes 2 to the left in ten
    // steps, and the doll must do the same.
    for (int i = 1; i <= 10; ++i) {
        Input::Move(1, camera->WorldToScreen({-0.5f - i * 0.2f, 4}));
        Input::Move(2, camera->WorldToScreen({0.5f + i * 0.2f, 6}));
        Frame::Advance();
        EXPECT_NEAR(doll->WorldPosition().x, -i * 0.2f, 0.02f) << "it hangs on the first one";
    }
    Release(2);
    EXPECT_TRUE(doll->IsMoving());
    Release(1);
    EXPECT_EQ(Tell(), "doll.down doll.up ");
}

// A touch may be so short that the finger is gone before it has held anything.
TEST_F(HoldTest, ATouchTakesNothingOutOfItsPlace) {
    auto* hook = Socket("Hook", {-4, 6}, "Cup");
    auto* cup = Thing("cup", {-4, 5.75f}, {{"Cup"}}, {0.5f, 0.5f}, hook->transform);
    Frame::Advance();
    Press({-4, 6});
    Release();
    EXPECT_EQ(hook->FirstChild(), cup);
    Frame::Advance(30);
    EXPECT_LT(Distance(cup->WorldPosition(), {-4, 6}), 0.01f);
}

TEST_F(HoldTest, WhatIsSwitchedOffInTheHandStaysInTheRoom) {
    auto* cup = Thing("cup", {0, 1});
    Frame::Advance();
    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {4, 6}, 5);
    cup->SetActive(false);
    // The hold ends within this frame, although the finger stays down until Release.
    Frame::Advance();
    EXPECT_FALSE(cup->IsMoving());
    ASSERT_TRUE(cup->transform->Parent()) << "or it wouldn't be saved";
    EXPECT_TRUE(cup->transform->Parent()->Get<KTPlacementCollider>());
    Release();
    cup->SetActive(true);
    Frame::Advance(45);
    EXPECT_NEAR(cup->Physics()->SupportBottom(), 0.2f, 0.05f);
}

TEST_F(HoldTest, AThingComesUprightOffATiltedTable) {
    auto* table = Shelf({0, 4}, 4);
    auto* cup = Thing("cup", {0, 4}, {}, {0.5f, 0.5f}, table->transform);
    Frame::Advance();
    // The table is tilted only now, when the cup already stands on it, so the cup leans along as
    // its child and has to straighten when lifted.
    table->SetWorldRotation(20);
    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {0, 6}, 5);
    EXPECT_NEAR(cup->WorldRotation(), 0, 0.01f);
}

TEST_F(HoldTest, WhatDiesUnderTheFingerLeavesNothingBehind) {
    LogCapture log;
    auto* hook = Socket("Hook", {4, 6}, "Cup");
    auto* cup = Thing("cup", {0, 1}, {{"Cup"}});
    auto* second = Thing("second", {-2, 1}, {{"Cup"}});
    Frame::Advance();
    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {4, 6}, 5);
    Destroy(cup->gameObject);
    Frame::Advance(2);
    // The finger is still down, but without its thing it no longer counts as an input.
    EXPECT_EQ(KTCameraManager::Instance()->GetNumberOfInputs(), 0);
    Release();

    Drag(second->WorldPosition(), {4, 6});
    EXPECT_EQ(hook->FirstChild(), second) << "the dead one takes no room";
    Press({4, 6});
    Destroy(hook->gameObject);  // with the things in it, one of which a finger is about to take
    Frame::Advance(3);
    Release();
    // The list is static, so a dead socket left in it would outlast this test.
    EXPECT_TRUE(KTSocket::sockets.empty());

    auto* third = Thing("third", {0, 1}, {{"Cup"}});
    auto* away = Socket("Away", {4, 6}, "Cup");
    Frame::Advance();
    Press(third->WorldPosition());
    Move(third->WorldPosition(), {4, 6}, 5);
    Destroy(away->gameObject);  // while a finger holds a thing over it
    Frame::Advance(2);
    Release();
    Frame::Advance(40);
    EXPECT_NEAR(third->Physics()->SupportBottom(), 0.2f, 0.05f);
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

// The thing is eaten at the mouth to which the finger holds it. Then nobody hears more of it, and it is back where it
// grows.
TEST_F(HoldTest, WhatIsTakenOutOfTheFingerIsLeftAlone) {
    auto* mouth = Area<KTHovering>("Mouth", {0, 6}, [](auto* h) { h->hoverTag = "Food"; });
    auto* tree = Socket("Tree", {4, 6}, "Apple");
    auto* apple = Watched(Thing("apple", {4, 5.75f}, {{"Apple"}}, {0.5f, 0.5f}, tree->transform));
    apple->hoverTags = {{"Food"}};
    // The apple is destroyed inside the very call that reports it, so whoever holds it must cope
    // with losing it midway.
    mouth->OnDraggableHoldHover.Add(mouth, [](Object*, KTDraggableObject* food, Vector2) { food->DestroyMe(); });
    Frame::Advance();
    Press({4, 6});
    Move({4, 6}, {2, 6}, 5);
    // Drops the words of the way there, so that only what happens at the mouth is compared.
    Tell();
    Move({2, 6}, {0, 6}, 5);
    EXPECT_EQ(Tell(), "apple.hover apple.up apple.unhover apple.before apple.received ");
    EXPECT_EQ(tree->FirstChild(), apple);
    EXPECT_TRUE(apple->CurrentSocketTag());
    EXPECT_TRUE(mouth->GetSensedObjects().empty());

    auto* coin = Watched(Thing("coin", {-4, 1}));
    // This comes earlier still, in the call that tells of the taking itself.
    coin->OnPointerDown.Add(coin, [&](Object*, Vector2) { coin->DestroyMe(); });
    Vector2 home = coin->WorldPosition();
    Press(home);
    Move(home, {0, 4}, 5);
    EXPECT_EQ(Tell(), "coin.down coin.placed coin.up ") << "once";
    EXPECT_EQ(coin->WorldPosition(), home);
    EXPECT_EQ(coin->SortingLayerID(), SortingLayers::Id("S_INTERACTIVE"));
}

TEST_F(HoldTest, AThingStaysInViewAndGoesWithTheRoom) {
    auto arrow = [](const char* room, Vector2 place) {
        Area<KTRoomNavigator>(room, place, [&](auto* navigator) { navigator->goToRoom.RoomName = room; });
    };
    arrow("Cellar", {7, 5});
    arrow("Home", {34, 5});
    auto* cup = Thing("cup", {0, 1});
    Frame::Advance();
    Press(cup->WorldPosition());
    Move(cup->WorldPosition(), {7.9f, 8}, 10);
    EXPECT_NEAR(cup->WorldPosition().x, 8 - 0.25f, 0.01f) << "it doesn't leave the picture";
    Move({7.9f, 8}, {7, 5}, 10);
    // The change takes about 30 frames over the arrow: after 25 the room is still the old one,
    // after 25 + 8 = 33 it is the new one.
    Frame::Advance(25);
    EXPECT_EQ(KTCameraManager::Instance()->CurrentRoom()->RoomName, "Home");
    Frame::Advance(8);
    EXPECT_EQ(KTCameraManager::Instance()->CurrentRoom()->RoomName, "Cellar") << "after a second";
    EXPECT_TRUE(cup->IsMoving());
    EXPECT_GT(cup->WorldPosition().x, 20) << "it came along";

    // The camera now shows another room, so the finger's unchanged place on the screen is a
    // different one in the world, and the next move has to start from there.
    Vector2 finger = camera->ScreenToWorld(Input::Touches()[0].position);
    Move(finger, {34, 5}, 10);
    Frame::Advance(35);
    EXPECT_EQ(KTCameraManager::Instance()->CurrentRoom()->RoomName, "Home");
    EXPECT_FALSE(cup->IsMoving()) << "nothing is carried into the first room";
    // Beyond 20 is the Cellar's side, so the cup has stayed there while the view went Home.
    EXPECT_GT(cup->WorldPosition().x, 20);
}

}  // namespace
