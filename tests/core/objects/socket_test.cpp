/*
 * Checks how a KTSocket accepts, places, keeps and gives up things. The tests build sockets and
 * things in the town, offer them by Receive or by a simulated Drag, let frames pass where work is
 * spread over time, and then look at the contents, the positions and whether a thing can be
 * touched. Where the order of events matters, a Doorman on the socket writes them into the shared
 * story, and Tell reads and empties it, so each check sees just what happened since the one
 * before.
 */
#include <gtest/gtest.h>

#include "core/objects/clickable.h"
#include "core/objects/response.h"
#include "core/objects/sensitive_targets.h"
#include "core/objects/share_item.h"
#include "core/town.h"

namespace {

// Global, so it outlives a single test; the constructor of SocketTest clears it to keep one test's
// events out of the next.
std::string story;
std::string Tell() { return std::exchange(story, ""); }

// Writes one mark and the thing's name for each event: + brought, - removed, ! discarded, ~
// received quietly. It can also turn away the thing whose name is in unwanted.
class Doorman : public KTResponse {
    COMPONENT(Doorman, KTResponse)
    std::string unwanted;
    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        // A refusal is given from inside the event, while the socket is still deciding, and not by
        // a return value.
        if (thing->gameObject->name == unwanted) Socket()->RemoveOnBeforeRecieveObject(thing);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        // Without this condition an ordinary entrance could be written twice, here and as a +. A
        // silent one leaves just the ~.
        if (KTSocket::isQuiet) story += "~" + thing->gameObject->name + " ";
    }

    void OnBroughtObject(KTDraggableObject* thing) override { story += "+" + thing->gameObject->name + " "; }
    void OnRemovedObject(KTDraggableObject* thing) override { story += "-" + thing->gameObject->name + " "; }
    void OnDiscardObject(KTDraggableObject* thing) override { story += "!" + thing->gameObject->name + " "; }
};
DESCRIBE(Doorman);

struct SocketTest : testing::Test, Town {
    SocketTest() { story.clear(); }
    // Returns the socket it was given, so that it can be wrapped around the call that creates one.
    static KTSocket* Watched(KTSocket* socket) {
        socket->gameObject->Add<Doorman>();
        return socket;
    }
};

TEST_F(SocketTest, ItHoldsAsMuchAsItMay) {
    auto* socket = Watched(Socket("Tray", {0, 6}, "Cup"));
    auto* a = Thing("a", {0, 5}, {{"Cup"}});
    auto* b = Thing("b", {0, 5}, {{"Cup"}});
    auto* hat = Thing("hat", {0, 5}, {{"Hat"}});
    EXPECT_TRUE(socket->Receive(a));
    EXPECT_FALSE(socket->Receive(a));
    socket->DiscardLastItem = true;
    EXPECT_FALSE(socket->Receive(b)) << "full is full";
    // With -1 no fixed number stops b, and DiscardLastItem decides instead: a is removed and
    // discarded before b is brought, and the count stays 1. Under the limit that held before, b
    // was turned away and a stayed.
    socket->maxAcceptedItems = -1;
    EXPECT_TRUE(socket->Receive(b)) << "the new one pushes the old one out";
    EXPECT_EQ(Tell(), "+a -a !a +b ");
    EXPECT_EQ(socket->Count(), 1);
    EXPECT_TRUE(a->IsFalling());
    EXPECT_FALSE(socket->Receive(hat));

    socket->DiscardLastItem = false;
    socket->Get<Doorman>()->unwanted = "a";
    // A refused thing has to keep its pose. The odd angle would show if the socket had begun to
    // arrange it before asking the Doorman.
    a->SetLocalRotation(20);
    EXPECT_FALSE(socket->Receive(a));
    EXPECT_EQ(a->LocalRotation(), 20);
    socket->Get<Doorman>()->SetEnabled(false);
    EXPECT_TRUE(socket->Receive(a));
    Destroy(b->gameObject);
    Frame::Advance();
    // The socket held a and b, and b is destroyed by now. The limit of 2 lets c in beside a just
    // because b no longer counts.
    socket->maxAcceptedItems = 2;
    EXPECT_TRUE(socket->Receive(Thing("c", {0, 5}, {{"Cup"}}))) << "the dead take no room";
    socket->DiscardAll();
    EXPECT_EQ(socket->Count(), 0);
    // The story was emptied before the refusal of a, which writes nothing, and what followed
    // happened while the Doorman was disabled.
    EXPECT_EQ(Tell(), "") << "a disabled response hears nothing";
}

// These questions are asked before a thing gets into a socket: see socket.h.
TEST_F(SocketTest, EachQuestionCanKeepAThingOut) {
    // In these chains the answer true means that the thing is kept out.
    struct Guard : KTBehaviour {
        bool Refuse() { return true; }
    } guard;
    auto addLid = [](KTSocket* tray) {
        auto* lid = Area<KTClickableObject>("Lid", tray->WorldPosition(), [](auto*) {}, {1.8f, 1.8f});
        lid->SetSortingOrder(5);
    };
    // This refusal comes through the event that precedes the entrance, not through a chain of
    // questions.
    auto refuseLate = [](KTSocket* tray) {
        tray->OnBeforeReceivedObject.Add(
            tray, [tray](Object*, KTDraggableObject* cup) { tray->RemoveOnBeforeRecieveObject(cup); });
    };
    struct Row {
        const char* answer;
        std::function<void(KTSocket*, KTDraggableObject*)> prepare;
        bool isIn = false;
    };
    // Each row puts one obstacle into a setup that otherwise works. The first row has none and
    // shows that the drag itself succeeds, so a failure in the others comes from their obstacle.
    const Row rows[] = {
        {"nothing is against it", [](auto*, auto*) {}, true},
        {"a script of the thing refuses",
         [&](auto*, auto* cup) { cup->socketIgnoreInterogations.Add(&guard, &Guard::Refuse); }},
        {"a script of the socket refuses",
         [&](auto* tray, auto*) { tray->draggableIgnoreInterogations.Add(&guard, &Guard::Refuse); }},
        {"a lid lies in front", [&](auto* tray, auto*) { addLid(tray); }},
        {"the thing has no tag", [](auto*, auto* cup) { cup->socketTags.clear(); }},
        {"the thing is too large",
         [](KTSocket* tray, auto*) {
             tray->RemoveIfDraggableIsBigger = true;
             // The cup is half a unit large, so it can't fit into 0.2.
             tray->Get<BoxCollider2D>()->SetSize({0.2f, 0.2f});
         }},
        {"the socket is full", [](auto* tray, auto*) { tray->maxAcceptedItems = 0; }},
        {"a listener refuses", [&](auto* tray, auto*) { refuseLate(tray); }},
    };
    // Each row gets its own tray, since the earlier ones stay in the town. Eight trays 1.9 apart
    // reach from -6.65 to 6.65, and a lid of 1.8 covers 0.9 to each side, short of the middle of
    // the next tray.
    float x = -6.65f;
    for (auto& row : rows) {
        auto* tray = Socket("Tray", {x, 6}, "Cup");
        auto* cup = Thing("cup", {x, 1}, {{"Cup"}});
        row.prepare(tray, cup);
        Frame::Advance();
        Drag(cup->WorldPosition(), {x, 6});
        EXPECT_EQ(tray->Contains(cup), row.isIn) << row.answer;
        x += 1.9f;
    }
}

// After a restart a socket holds things before its scripts look for their parts.
TEST_F(SocketTest, WhatItHoldsIsNoPartOfIt) {
    auto* tray = Socket("Tray", {0, 6}, "Cup");
    auto* cup = Thing("cup", {0, 5}, {{"Cup"}});
    auto handle = cup->Within<SpriteRenderer>();
    ASSERT_TRUE(tray->Receive(cup));
    // A held cup hangs below the tray in the hierarchy, so a plain search would take its sprite
    // for the tray's. Own leaves held things out. Within falls back on them while the tray has
    // nothing itself, and so its answer changes from the cup's sprite to the rim once there is a
    // rim.
    EXPECT_FALSE(tray->Own<SpriteRenderer>());
    EXPECT_EQ(tray->Within<SpriteRenderer>(), handle);
    auto* rim = GameObject::Create("Rim", tray->transform)->Add<SpriteRenderer>();
    EXPECT_EQ(tray->Within<SpriteRenderer>(), rim);
    EXPECT_EQ(tray->gameObject->AllOwn<SpriteRenderer>(), std::vector{rim});
    EXPECT_EQ(cup->Own<SpriteRenderer>(), handle);
}

TEST_F(SocketTest, WhatStandsBesideAnotherIsStillInThere) {
    auto* basket = Socket("Basket", {0, 6}, "Cup", {1.5f, 1});
    basket->maxAcceptedItems = -1;
    basket->GoToAnchorX = basket->GoToAnchorY = true;
    for (int i = 0; i < 12; ++i) {
        auto* cup = Thing("cup", {0, 5}, {{"Cup"}});
        ASSERT_TRUE(basket->Receive(cup));
        // Twelve cups of 0.5 would need 6 units side by side, but the basket is 1.5 wide. Whatever
        // is moved aside for the others must still have its middle within 0.75 of the center.
        EXPECT_LE(std::abs(cup->WorldPosition().x), 0.75f);
    }
}

TEST_F(SocketTest, AHookWithoutAColliderHoldsThingsToo) {
    auto* hook = Socket("Hook", {0, 6}, "Cup");
    DestroyNow(hook->Collider().get());
    auto* cup = Thing("cup", {0, 5}, {{"Cup"}});
    cup->startSocket = hook->IdentifierID();
    EXPECT_TRUE(hook->Receive(cup));
    // DestroyMe doesn't end the object, unlike Destroy on its gameObject: the cup returns to the
    // socket named by startSocket, here one that has no collider to find it by.
    cup->DestroyMe();
    EXPECT_TRUE(hook->Contains(cup)) << "it grows back there";
}

TEST_F(SocketTest, TheNewHatOfSomebodyWhoLeavesStays) {
    // A Ref can be asked whether its object is still alive, which a plain pointer can't tell after
    // the destruction. Both Anna and the hat need that below.
    Ref anna = Thing("Anna", {0, 2});
    auto* traveller = anna->gameObject->Add<KTShareItem>();
    traveller->MarkAsSaved();
    auto* head = Area<KTSocket>(
        "Head", {0, 3}, [](auto* socket) { socket->socketTag = "Hat"; }, {1, 1}, anna->transform);
    Ref hat = Thing("hat", {5, 2}, {{"Hat"}});
    Frame::Advance();
    // The hat now belongs to a socket that goes away with Anna. It must neither be destroyed along
    // with her nor wait for that head, but return to x = 5, where it was made.
    hat->startSocket = head->IdentifierID();
    ASSERT_TRUE(head->Receive(hat));
    traveller->ProperDestroy();
    Frame::Advance();
    EXPECT_FALSE(anna);
    ASSERT_TRUE(hat);
    EXPECT_NEAR(hat->WorldPosition().x, 5, 0.1f);
}

TEST_F(SocketTest, WhatComesBackThrowsNobodyOut) {
    auto* head = Socket("Head", {0, 6}, "Hat");
    head->DiscardLastItem = true;
    head->maxAcceptedItems = -1;
    // Made as a child of the head, so the socket holds it after the first frame without a call to
    // Receive, and the head is its initial place.
    auto* old = Thing("old", {0, 6}, {{"Hat"}}, {0.5f, 0.5f}, head->transform);
    auto* fresh = Thing("fresh", {3, 5}, {{"Hat"}});
    Frame::Advance();
    EXPECT_TRUE(head->Receive(fresh));
    EXPECT_FALSE(head->Contains(old));
    // The head would let a newcomer push out the last hat, as fresh has just done. A return home
    // must not use that right: old stays outside until DiscardAll has emptied the head, and then
    // gets in at once.
    old->ResetToInitialPosition();
    Frame::Advance(30);
    EXPECT_TRUE(head->Contains(fresh));
    EXPECT_FALSE(head->Contains(old));
    head->DiscardAll();
    old->ResetToInitialPosition();
    EXPECT_TRUE(head->Contains(old));
}

// A magnet was thrown away and grows back on its hook. Meanwhile somebody tries to hang a spanner there.
TEST_F(SocketTest, WhatIsRefusedTakesNobodysPlace) {
    auto* hook = Watched(Socket("Hook", {0, 6}, "Tool"));
    hook->Get<Doorman>()->unwanted = "spanner";
    auto* magnet = Thing("magnet", {0, 6}, {{"Tool"}}, {0.5f, 0.5f}, hook->transform);
    auto* spanner = Thing("spanner", {3, 5}, {{"Tool"}});
    Frame::Advance();
    magnet->DestroyMe();
    // The hook is kept for the magnet from DestroyMe on. An attempt that fails must not use up
    // this claim, or the magnet would have no place in the next frame.
    EXPECT_FALSE(hook->Receive(spanner));
    Frame::Advance();
    EXPECT_TRUE(hook->Contains(magnet));
    EXPECT_FALSE(magnet->Sprites()->Active());
    EXPECT_FALSE(magnet->Physics()->DraggableCollider()->Enabled()) << "nobody can touch what nobody sees";
}

TEST_F(SocketTest, ThingsStandWhereTheirTagSays) {
    auto* socket = Socket("Seat", {0, 6}, "Seat", {4, 2});
    socket->transform->SetLocalScale({2, 2, 1});
    auto* cup = Thing("cup", {1, 5.5f}, {{"Seat", {0.5f, 0.25f}, 0, KTSocketTag::FlipDirection::FlipX}});
    // Empties the socket and puts the cup back to the same spot, so that each result depends on
    // the flags alone.
    auto sit = [&] {
        socket->RemoveAll();
        cup->SetWorldPosition({1, 5.75f});
        EXPECT_TRUE(socket->Receive(cup));
        return cup->LocalPosition();
    };
    // The socket is at (0, 6) with scale 2, so the world position (1, 5.75) becomes (1 / 2, -0.25
    // / 2) = (0.5, -0.125). The tag's x is 0.5 too, so GoToAnchorX changes nothing here, while
    // GoToAnchorY moves y from -0.125 to the tag's 0.25.
    EXPECT_LT(Distance(sit(), {0.5f, -0.125f}), 1e-4f) << "where it was dropped";
    socket->GoToAnchorX = true;
    EXPECT_LT(Distance(sit(), {0.5f, -0.125f}), 1e-4f);
    socket->GoToAnchorY = true;
    EXPECT_LT(Distance(sit(), {0.5f, 0.25f}), 1e-4f);
    socket->CalcFromBase = true;
    // The lowest edge is now at 0.25, and half of the cup's height of 0.5 lies between it and the
    // middle: 0.25 + 0.25 = 0.5.
    EXPECT_LT(Distance(sit(), {0.5f, 0.5f}), 1e-4f) << "the anchor is for its lowest edge";
    EXPECT_LT(cup->Scale().x, 0) << "turned over";
    socket->GoToAnchorX = socket->GoToAnchorY = socket->CalcFromBase = false;
    socket->MakeShureIsInsideCollider = true;
    socket->Remove(cup);
    // The flip belongs to the stay in the socket and is undone when the cup leaves.
    EXPECT_GT(cup->Scale().x, 0);
    // World x = 4 is local 2, right on the edge of a collider that is 4 wide. To be inside with
    // its whole width, the cup has to be moved inwards.
    cup->SetWorldPosition({4, 6});
    socket->Receive(cup);
    EXPECT_LT(cup->LocalPosition().x, 2);
    // The function has the last word on the local position, whatever the drop point and the tag
    // say.
    socket->OvverideDraggableLocalPosition = [](Vector2) { return Vector2(-1, 0); };
    socket->MakeShureIsInsideCollider = false;
    EXPECT_EQ(sit(), Vector2(-1, 0));
}

// A spawner puts things there like this. Nobody hears of a new thing, also when it glides to its place.
TEST_F(SocketTest, WhatComesInByItselfIsNothingNew) {
    auto* socket = Watched(Socket("Shelf", {0, 6}, "Cup"));
    auto* cup = Thing("cup", {0, 5}, {{"Cup"}});
    for (bool glides : {false, true}) {
        socket->MoveAnimation = glides;
        EXPECT_TRUE(socket->Receive(cup, KTSocket::Entrance::Silent));
        // Long enough for a glide to end, so a late + would be in the story by now.
        Frame::Advance(31);
        EXPECT_EQ(Tell(), "~cup ");
        socket->Remove(cup);
        // Throws away the mark of the removal, which would otherwise spoil the next round.
        Tell();
    }
}

// Different things interrupt a thing on its way into a socket. It can always be touched again, and nobody hears that it
// arrived.
TEST_F(SocketTest, AnEndedEntranceLeavesNoTrace) {
    auto* socket = Watched(Socket("Oven", {0, 6}, "Cup"));
    socket->MoveAnimation = socket->GoToAnchorX = socket->GoToAnchorY = true;
    auto* cup = Thing("cup", {0, 5}, {{"Cup"}});
    EXPECT_TRUE(socket->Receive(cup));
    // The collider is off during the glide, so that no finger catches the cup halfway. Each way
    // out of the glide has to switch it on again: the arrival, a removal and the end of the
    // socket.
    EXPECT_FALSE(cup->Physics()->DraggableCollider()->Enabled());
    Frame::Advance(31);
    EXPECT_EQ(Tell(), "+cup ");
    EXPECT_EQ(cup->LocalPosition(), Vector2());
    EXPECT_TRUE(cup->Physics()->DraggableCollider()->Enabled());

    socket->Remove(cup);
    cup->SetWorldPosition({0.2f, 5});
    EXPECT_TRUE(socket->Receive(cup));
    // Five frames are too few to arrive, so the removal interrupts the glide.
    Frame::Advance(5);
    socket->Remove(cup);
    Vector2 place = cup->WorldPosition();
    EXPECT_TRUE(cup->Physics()->DraggableCollider()->Enabled());
    Frame::Advance(40);
    // The two marks are the removal before this entrance and the one during it. A + between them
    // would mean that the arrival was told though it never happened. The 40 frames outlast a whole
    // glide, so a movement that went on would also have shifted the cup.
    EXPECT_EQ(Tell(), "-cup -cup ");
    EXPECT_EQ(cup->WorldPosition(), place);

    EXPECT_TRUE(socket->Receive(cup));
    // Just the component is destroyed, in the middle of a glide. It can't finish the entrance any
    // more, but the cup must not stay untouchable.
    Destroy(socket);
    Frame::Advance(40);
    EXPECT_TRUE(cup->Physics()->DraggableCollider()->Enabled());
}

TEST_F(SocketTest, OnABenchEverybodyFindsAPlace) {
    // A bench 3 wide with 3 splits has places 1 wide, with their middles at -1, 0 and 1. A doll at
    // 0.1 takes the middle one, 1.2 the right one and -1.3 the left one.
    auto* bench = Area<KTSocket>("Bench", {0, 5},
                                 [](auto* socket) {
                                     socket->socketTag = KTTagsDefinitions::DefaultSocketTags::CharSitArea;
                                     socket->maxAcceptedItems = -1;
                                     socket->objectsSplits = 3;
                                 },
                                 {3, 1});
    auto sit = [&](float x) { return bench->Receive(Thing("doll", {x, 4.75f}, {{"Default\\CharSitArea"}})); };
    EXPECT_TRUE(sit(0.1f));
    EXPECT_FALSE(sit(0.5f)) << "on another's lap";
    EXPECT_TRUE(sit(1.2f));
    EXPECT_TRUE(sit(-1.3f));
    EXPECT_FALSE(sit(3)) << "no place is left";
    bench->SortCharacters();
    Frame::Advance(20);
    // In the order of arrival, not from left to right. Sorting moves each doll to the exact middle
    // of its place.
    float places[] = {0, 1, -1};
    for (int i = 0; i < 3; ++i) EXPECT_EQ(bench->GetDraggableAtIndex(i)->WorldPosition().x, places[i]);

    bench->Discard(bench->FirstChild());
    // The middle place ends at 0.5, so 0.6 belongs to the right one, which is still taken, while
    // 0.3 is within the free one.
    EXPECT_FALSE(sit(0.6f));
    EXPECT_TRUE(sit(0.3f)) << "the place in the middle is free";
}

// After a restart, things that were in the socket are in it again, even if there is no room for them beside the others.
TEST_F(SocketTest, WhatStandsInItFromTheStartNeedsNoRoom) {
    auto* bench = Area<KTSocket>("Bench", {0, 5},
                                 [](KTSocket* socket) {
                                     socket->socketTag = KTTagsDefinitions::DefaultSocketTags::CharSitArea;
                                     socket->maxAcceptedItems = -1;
                                     socket->objectsSplits = 3;
                                     // The dolls are children before the socket's first frame and
                                     // have no tag. They are 0.9 apart where a place is 1 wide,
                                     // and still all three have to be counted.
                                     for (float x : {-0.9f, 0.f, 0.9f})
                                         Thing("doll", {x, 4.75f}, {}, {0.5f, 0.5f}, socket->transform);
                                 },
                                 {3, 1});
    Frame::Advance();
    EXPECT_EQ(bench->Count(), 3);
}

TEST_F(SocketTest, ANewOnePushesOutTheLastButNotWhatThatOneHolds) {
    KTTaggedSensitiveTarget* pillow = nullptr;
    auto* bed = Area<KTSocket>("Bed", {0, 6}, [&](KTSocket* socket) {
        socket->socketTag = "Bed";
        socket->maxAcceptedItems = -1;
        pillow = GameObject::Create("Pillow", socket->transform)->Add<KTTaggedSensitiveTarget>();
        pillow->transform->SetLocalPosition({});
        pillow->tagName = "Bed";
        pillow->targets = KTSensitiveTargetBase::SensitiveTarget::Socket;
        // The bed doesn't set DiscardLastItem itself. The pillow inside it brings this right along
        // when a thing is dropped on it.
        pillow->discardLast = true;
    });
    auto* first = Thing("first", {-4, 1}, {{"Bed"}});
    auto* second = Thing("second", {4, 1}, {{"Bed"}});
    auto* hand = Area<KTSocket>(
        "Hand", {-4.5f, 1.2f}, [](auto* s) { s->socketTag = "Cup"; }, {0.3f, 0.3f}, first->transform);
    // The cup is in the hand of first, so it also ends up below the bed in the hierarchy. Making
    // room for second must release first alone and leave the cup in the hand.
    auto* cup = Thing("cup", {-4.5f, 1.1f}, {{"Cup"}}, {0.2f, 0.2f}, hand->transform);
    Frame::Advance();
    Drag({-4, 1.25f}, {0, 6});
    EXPECT_EQ(bed->FirstChild(), first);
    Drag({4, 1.25f}, {0, 6});
    EXPECT_EQ(bed->Count(), 1);
    EXPECT_EQ(bed->FirstChild(), second);
    EXPECT_EQ(cup->transform->Parent(), hand->transform);
}

// Two hands let go of a surfer and of his board at once, each over the other. If both held each other, the search for
// the last holder would never end.
TEST_F(SocketTest, NothingIsHeldByWhatItHolds) {
    auto* board = Thing("board", {-4, 1}, {{"Hand"}});
    auto* surfer = Thing("surfer", {4, 1}, {{"Board"}});
    auto place = [](const char* type, KTDraggableObject* on) {
        return Area<KTSocket>(
            type, on->WorldPosition(), [=](auto* s) { s->socketTag = type; }, {1, 1}, on->transform);
    };
    auto *top = place("Board", board), *hand = place("Hand", surfer);
    // The surfer now hangs below the board, and his hand with him. If the hand took the board,
    // each would be an ancestor of the other, so the second call has to fail and leave nothing
    // behind.
    EXPECT_TRUE(top->Receive(surfer));
    EXPECT_FALSE(hand->Receive(board));
    EXPECT_FALSE(board->HaveASocketParent());
    EXPECT_EQ(hand->Count(), 0);
}

// Fingers don't notice this socket while it holds something. They notice it again, whatever happened to the thing.
TEST_F(SocketTest, AnEatenMealLeavesThePlateFree) {
    auto* plate = Socket("Plate", {0, 6}, "Food");
    plate->ignoreWhenFull = true;
    // The food is eaten inside the event, while the socket is still busy receiving it. The second
    // round shows that the plate doesn't count as full afterwards: its food has to be noticed by
    // the drag and eaten too.
    plate->OnReceivedObject.Add(plate, [](Object*, KTDraggableObject* food) { food->DestroyMe(); });
    for (float x : {-4.f, 4.f}) {
        auto* food = Thing("food", {x, 1}, {{"Food"}});
        Frame::Advance();
        Drag(food->WorldPosition(), {0, 6});
        EXPECT_FALSE(food->Sprites()->Active()) << "eaten";
    }
}

TEST_F(SocketTest, ForgetsWhatIsDestroyedInIt) {
    auto* plate = Socket("Plate", {0, 6}, "Food");
    auto* food = Thing("food", {0, 6}, {{"Food"}}, {1, 1}, plate->transform);
    Frame::Advance();
    ASSERT_EQ(plate->FirstChild(), food);
    Destroy(food->gameObject);
    Frame::Advance();
    EXPECT_EQ(plate->Count(), 0);
}

TEST_F(SocketTest, WhatHasLostItsBodyTakesNobodysPlace) {
    auto* tray = Socket("Tray", {0, 6}, "Cup", {4, 4});
    tray->maxAcceptedItems = -1;
    KTDraggableObject* things[4];
    for (auto& thing : things) thing = Thing("cup", {0, 6}, {{"Cup"}}, {0.5f, 0.5f}, tray->transform);
    // Two cups lose their parts before the first frame, so the socket meets them already
    // incomplete when it collects its children. It has to pass over them and still take the two
    // whole ones.
    DestroyNow(things[0]->Get<KTPhysics>());
    for (auto* collider : things[1]->gameObject->GetAll<Collider2D>()) DestroyNow(collider);
    LogCapture log;
    Frame::Advance(2);
    EXPECT_EQ(things[2]->CurrentSocketParent(), tray);
    EXPECT_EQ(things[3]->CurrentSocketParent(), tray);
}

// While a chain of questions runs, one listener leaves it, and takes others along.
TEST_F(SocketTest, AVetoMayEndWhileItIsAsked) {
    struct Moody : KTBehaviour {
        ObjectInterogation<int>* chain = nullptr;
        int asked = 0;
        // Removes itself and Other from the chain that is calling it, so the chain's list changes
        // in the middle of a run.
        bool Leave() {
            ++asked;
            chain->Remove(this, &Moody::Leave);
            chain->Remove(this, &Moody::Other);
            return false;
        }

        bool Other() {
            ++asked;
            return false;
        }

        bool Refuse(int number) {
            ++asked;
            return number > 0;
        }
    };
    ObjectInterogation<int> chain;
    Moody moody;
    moody.chain = &chain;
    // Adding the same pair twice must not make a second entry, or more than three answers would be
    // counted.
    for (int i = 0; i < 2; ++i) {
        chain.Add(&moody, &Moody::Leave);
        chain.Add(&moody, &Moody::Other);
    }
    chain.Add(&moody, &Moody::Refuse);
    EXPECT_FALSE(chain.Invoke(0));
    // Leave, Other and Refuse are each asked once: a run still asks those who were in the chain at
    // its start, even Other, who has been taken out meanwhile. In the next run just Refuse is
    // left, and its true for 1 becomes the answer of the chain.
    EXPECT_EQ(std::exchange(moody.asked, 0), 3) << "each is in the chain once";
    EXPECT_TRUE(chain.Invoke(1));
    EXPECT_EQ(moody.asked, 1);
}

}  // namespace
