/*
 * Plays small state machines on a box built from text and checks, frame by frame, what the
 * animator does to fields, transforms and methods. Lid and Watching write events and state
 * callbacks into the shared story, and Tell takes that text away so that the next check starts
 * empty. A frame lasts 1/30 of a second here, so a clip of 0.1 seconds shows its first moment in
 * frame one and its last in frame four.
 */
#include "engine/animate/animator.h"

#include <gtest/gtest.h>

#include "engine/draw/camera.h"
#include "engine/scene/content.h"
#include "engine/scene/curve.h"
#include "engine/scene/frame.h"

namespace {

std::string story;

class Lid : public Component {
    COMPONENT(Lid, Component)
    float open = 0;
    Color color = kWhite;
    WrapMode mode = WrapMode::Default;
    int heard = 0;  // how often it was told of a change

    void Opened() { story += "opened "; }
    void Say(std::string what) { story += what + " "; }
    void Slam() { gameObject->Get<Animator>()->Play("Closed"); }
    void OnFieldsRead() override { ++heard; }
};
// Tracks name the fields listed here, and events name the methods listed below, so both lists must
// keep up with the class. The counter heard is left out, as no clip sets it.
DESCRIBE(Lid, open, color, mode);
METHODS(Lid, Opened, Say, Slam);

class Watching : public AnimatorStateBehaviour {
    ASSET(Watching, AnimatorStateBehaviour)
    void OnStateEnter(Animator* animator) override { story += "enter:" + animator->StateName() + " "; }
    void OnStateUpdate(Animator*) override { story += "update "; }
    void OnStateExit(Animator*) override { story += "exit "; }
};
DESCRIBE(Watching);

// Switches its object off while the state is still being entered, so the animator is stopped in
// the middle of its own step.
class Hiding : public AnimatorStateBehaviour {
    ASSET(Hiding, AnimatorStateBehaviour)
    void OnStateEnter(Animator* animator) override { animator->gameObject->SetActive(false); }
};
DESCRIBE(Hiding);

// A box whose lid opens in three frames and blinks when it is tapped.
struct AnimatorTest : testing::Test {
    GameObject* box = Content::Build(R"({
        "name": "Box", "Lid": {},
        "children": [{"name": "Hinge", "children": [{"name": "Lamp", "Lid": {}}]}],
        "Animator": {"controller": {"anyState": [{"to": "Blink", "when": ["tap"]}], "states": [
            {"name": "Closed", "clip": {"tracks": [["Hinge.turn", [0, 0]], ["Hinge/Lamp.active", [0, false]]]},
             "transitions": [{"to": "Open", "when": ["open", "count > 1"]}]},
            {"name": "Open", "behaviours": ["Watching"],
             "transitions": [{"to": "Closed", "when": ["!open"], "after": 1}],
             "clip": {"tracks": [["Hinge.turn", [0, 0], [0.1, 90]], ["Lid.color.a", [0, 1], [0.1, 0]],
                                 ["Lid.open", [0, 0], [0.1, 1]], ["Lid.mode", [0, "Loop"], [0.1, "PingPong"]],
                                 ["Hinge/Lamp.active", [0.1, true]]],
                      "events": [[0, "Say", "creak"], [0.1, "Opened"]]}},
            {"name": "Blink", "speed": 2,
             "clip": {"loop": true, "length": 0.2, "tracks": [["Hinge.at", [0, [1, 0]], [0.2, [3, 0]]]],
                      "events": [[0.1, "Say", "tick"]]}},
            {"name": "Shut", "speed": -1, "transitions": [{"to": "Closed"}],
             "clip": {"tracks": [["Hinge.turn", [0, 0], [0.1, 90]]], "events": [[0.1, "Say", "down"]]}},
            {"name": "Gone", "clip": {"tracks": [["active", [0, false]], ["Hinge.turn", [0, 77]]]}},
            {"name": "Hide", "behaviours": ["Hiding"]},
            {"name": "Sneak", "transitions": [{"to": "Hide"}]},
            {"name": "Drift", "offset": "phase",
             "clip": {"length": 1, "loop": true,
                      "tracks": [["Hinge.at", [0, [0, 0]], [1, [10, 0]]], ["Hinge.turn", [0, 0]]],
                      "events": [[0.1, "Say", "drift"]]}},
            {"name": "Slam", "clip": {"events": [[0, "Slam"], [0, "Say", "never"]]}}
        ]}}
    })");
    Ref<Animator> animator = box->Get<Animator>();
    Transform* hinge = box->transform->Child(0);
    Ref<Lid> lid = box->Get<Lid>();
    // The members are set up before this body runs, box first, since the others are found through
    // it. Whatever that wrote to the story is cleared here.
    AnimatorTest() { story.clear(); }
    std::string Tell() { return std::exchange(story, ""); }
};

TEST_F(AnimatorTest, PlaysAStateAndCallsItsEvents) {
    EXPECT_TRUE(animator->IsInState("Closed"));
    Frame::Advance();
    EXPECT_FALSE(hinge->Child(0)->gameObject->ActiveSelf());

    animator->Play("Base Layer.Open");
    // Play counts at once, before any frame. The layer's name in front may be left out, as later
    // calls do.
    EXPECT_TRUE(animator->IsInState("Open"));
    EXPECT_FLOAT_EQ(animator->StateLength(), 0.1f);
    int heard = lid->heard;
    Frame::Advance(2);
    // The first frame shows time 0 and the second 1/30 s, a third of the way: 30 of 90 degrees,
    // with 2/3 of the alpha left. A mode cannot be blended, so it stays Loop until the key at 0.1.
    EXPECT_NEAR(hinge->LocalEuler().z, 30, 0.01f);
    EXPECT_FLOAT_EQ(lid->color.a, 2 / 3.f);
    EXPECT_EQ(lid->mode, WrapMode::Loop);
    EXPECT_GT(lid->heard, heard);
    EXPECT_EQ(Tell(), "enter:Open update creak update ");
    Frame::Advance(2);
    EXPECT_EQ(hinge->LocalEuler().z, 90);
    EXPECT_EQ(lid->color, Color(1, 1, 1, 0));
    EXPECT_EQ(lid->mode, WrapMode::PingPong);
    EXPECT_TRUE(hinge->Child(0)->gameObject->ActiveSelf());
    EXPECT_EQ(animator->NormalizedTime(), 1);
    EXPECT_EQ(Tell(), "update update opened ");
}

TEST_F(AnimatorTest, FollowsItsParameters) {
    animator->SetBool("open", true);
    Frame::Advance(2);
    EXPECT_TRUE(animator->IsInState("Closed"));
    animator->SetInteger("count", 2);
    Frame::Advance();
    EXPECT_TRUE(animator->IsInState("Open"));
    animator->SetBool("open", false);
    // The transition has "after": 1, so it is not enough that open is false: three frames go by
    // and the fourth leaves.
    Frame::Advance(3);
    EXPECT_TRUE(animator->IsInState("Open")) << "not before its end";
    Frame::Advance();
    EXPECT_TRUE(animator->IsInState("Closed"));

    Frame::Advance(10);
    // A trigger that is set and taken back before a frame has run starts nothing.
    animator->ResetTrigger("tap");
    animator->SetTrigger("tap");
    animator->ResetTrigger("tap");
    Frame::Advance();
    EXPECT_TRUE(animator->IsInState("Closed"));
    animator->SetTrigger("tap");
    Frame::Advance();
    EXPECT_TRUE(animator->IsInState("Blink"));
    EXPECT_FALSE(animator->GetBool("tap")) << "taken";
    Tell();
    Frame::Advance(6);
    // At speed 2 the clip of 0.2 s takes three frames, so six frames are two rounds. The time goes
    // on counting past 1, and each round ticks once.
    EXPECT_NEAR(animator->NormalizedTime(), 2, 1e-4f);
    EXPECT_EQ(Tell(), "tick tick ");
    animator->Play("Shut");
    Frame::Advance(2);
    // Shut runs backwards from its end: 90 in the first frame, 60 in the second. Its transition
    // has no condition, yet it waits for the clip.
    EXPECT_NEAR(hinge->LocalEuler().z, 60, 0.01f);
    Frame::Advance(3);
    EXPECT_TRUE(animator->IsInState("Closed"));
    EXPECT_EQ(Tell(), "down ");
}

TEST_F(AnimatorTest, HaltsAndForgets) {
    animator->Play("Blink", 0.5f);
    animator->SetSpeed(0);
    Frame::Advance(5);
    EXPECT_FLOAT_EQ(hinge->LocalPosition().x, 2) << "the first moment shows even at a standstill";
    animator->SetSpeed(1);
    Frame::Advance();
    EXPECT_GT(hinge->LocalPosition().x, 2);
    float x = hinge->LocalPosition().x;
    animator->SetEnabled(false);
    Frame::Advance(2);
    EXPECT_EQ(hinge->LocalPosition().x, x);
    animator->SetEnabled(true);
    EXPECT_TRUE(animator->IsInState("Blink"));
    // Switching the whole object off loses the state, and it begins again with Closed. Switching
    // off only the animator, as above, kept Blink.
    box->SetActive(false);
    Frame::Advance();
    EXPECT_EQ(hinge->LocalPosition().x, x);
    box->SetActive(true);
    EXPECT_TRUE(animator->IsInState("Closed"));

    Tell();
    // Both events are due at time 0. The first one leaves the state, so the second must not be
    // called.
    animator->Play("Slam");
    Frame::Advance();
    EXPECT_TRUE(animator->IsInState("Closed"));
    EXPECT_EQ(Tell(), "") << "a state that was left says no more";

    // The track for active comes first in the clip, so the turn to 77 after it is not applied.
    animator->Play("Gone");
    Frame::Advance(2);
    EXPECT_FALSE(box->ActiveSelf());
    EXPECT_EQ(hinge->LocalEuler().z, 0) << "it switched itself off before that";

    box->SetActive(true);
    animator->Play("Sneak");
    Frame::Advance(2);
    EXPECT_FALSE(box->ActiveSelf());
    box->SetActive(true);
    animator->Play("Drift");
    // Setting phase after Play is early enough, as no frame has run yet. Starting at 0.5 puts the
    // hinge at 0.5 * 10 = 5 and passes over the event at 0.1.
    animator->SetFloat("phase", 0.5f);
    Frame::Advance();
    EXPECT_NEAR(hinge->LocalPosition().x, 5, 0.01f) << "it begins in the middle";
    EXPECT_EQ(Tell(), "");

    LogCapture log;
    animator->Play("Opn");
    Property(box, "Hinge/Lampe.active");
    Property(box, "Lid.colour");
    EXPECT_TRUE(log.Has("Animator on Box has no state Opn; did you mean Open?")) << log.All();
    EXPECT_TRUE(log.Has("nothing at Hinge/Lampe")) << log.All();
    EXPECT_TRUE(log.Has("Lid has no field colour")) << log.All();
}

TEST_F(AnimatorTest, MayHaltWhileNobodyLooks) {
    auto* mill = Content::Build(R"({"name": "Mill", "at": [99, 0], "SpriteRenderer": {},
                                    "Animator": {"cullingMode": "CullCompletely",
                                     "controller": {"states": [{"name": "Turning",
                                        "clip": {"loop": true, "tracks": [["turn", [0, 10], [1, 370]]]}}]}}})");
    GameObject::Create("camera")->Add<Camera>();
    Frame::Advance(3);
    // The track begins at 10, so 0 shows that not even its first moment was applied.
    EXPECT_EQ(mill->transform->LocalEuler().z, 0);
    mill->transform->SetPosition({1, 0, 0});
    Frame::Advance(3);
    EXPECT_GT(mill->transform->LocalEuler().z, 0);
}

TEST_F(AnimatorTest, ACopyPlaysOnItsOwn) {
    auto copy = Instantiate(box)->Get<Animator>();
    animator->Play("Open");
    Frame::Advance(4);
    // Opening the box must not move the copy, which has its own state and its own hinge.
    EXPECT_TRUE(copy->IsInState("Closed"));
    copy->Play("Open");
    Frame::Advance(4);
    EXPECT_EQ(copy->transform->Child(0)->LocalEuler().z, 90);
}

}  // namespace
