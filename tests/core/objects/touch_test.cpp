#include "core/objects/hovering.h"
#include "core/objects/interactive.h"
#include "core/town.h"

namespace {

std::string story;  // what happened to the things below, a word each
std::string Tell() { return std::exchange(story, ""); }

// On a draggable: tells what it hears.
class Witness : public KTInteractive {
    COMPONENT(Witness, KTInteractive)
    void Say(const char* what) { story += gameObject->name + "." + what + " "; }
    void OnPointerDown(Object*, Vector2) override { Say("down"); }
    void OnPointerUp(Object*, Vector2) override { Say("up"); }
    void OnTapped(Object*, Vector2) override { Say("tapped"); }
    void OnOverSocketEnter(Object*, KTSocket*) override { Say("over"); }
    void OnOverSocketExit(Object*, KTSocket*) override { Say("off"); }
    void OnBeforeSocketReceive(Object*, KTSocket*) override { Say("before"); }
    void OnOverSocketRecieve(Object*, KTSocket*) override { Say("received"); }
    void OnRemovedFromSocket(Object*, KTSocket*) override { Say("removed"); }
    void OnOverHoverEnter(Object*, KTHovering*) override { Say("hover"); }
    void OnOverHoverExit(Object*, KTHovering*) override { Say("unhover"); }
    void OnGroundDroped(Object*, const Collision2D&) override { Say("landed"); }
    void OnGroundPlaced(Object*, Collider2D*) override { Say("placed"); }
};
DESCRIBE(Witness);

class Refusal : public KTBehaviour {
    COMPONENT(Refusal, KTBehaviour)
    bool Always(KTDraggableObject*, Vector2) { return true; }
};
DESCRIBE(Refusal);

struct HoldTest : TownTest {
    HoldTest() { story.clear(); }
};

TEST_F(HoldTest, AThingFollowsTheFingerFromSocketToSocket) {
    auto* hook = Socket("Hook", {-4, 6}, "Cup");
    auto* hand = Socket("Hand", {4, 6}, "Cup");
    hand->GoToAnchorX = hand->GoToAnchorY = true;
    auto* cup = Thing("cup", {-4, 5.75f}, {{"Cup", {0.1f, 0.2f}, 30}}, {0.5f, 0.5f}, hook->transform);
    cup->gameObject->Add<Witness>();
    Frame::Advance();
    EXPECT_EQ(Tell(), "cup.before cup.received ");
    EXPECT_EQ(hook->FirstChild(), cup) << "what stands below a socket is in it";
    EXPECT_EQ(cup->startSocket, hook->IdentifierID());

    Press({-3.9f, 6.1f});
    Move({-3.9f, 6.1f}, {0, 5}, 10);
    EXPECT_LT(Distance(cup->WorldPosition(), {-0.1f, 4.9f}), 0.02f) << "it hangs where the finger took it";
    EXPECT_EQ(hook->Count(), 0);
    EXPECT_EQ(Tell(), "cup.removed cup.down cup.over cup.off ");

    Move({0, 5}, {4, 6}, 10);
    Release();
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
    for (auto* socket : {full, other, vetoed}) {
        int before = socket->Count();
        Drag(cup->WorldPosition(), socket->WorldPosition());
        EXPECT_EQ(socket->Count(), before) << socket->gameObject->name;
        EXPECT_FALSE(cup->HaveASocketParent()) << socket->gameObject->name;
        Frame::Advance(45);
        EXPECT_NEAR(cup->Physics()->SupportBottom(), 2, 0.05f) << "it falls to the floor";
    }
    Destroy(refusal);
    Frame::Advance();
    Drag(cup->WorldPosition(), vetoed->WorldPosition());
    EXPECT_EQ(vetoed->FirstChild(), cup) << "an objection leaves with its maker";
}

}  // namespace
