/*
 * Runs a small script, a scene built from JSON and the setters of position and rotation, each in a
 * simulated town. The volcano shows the usual course of a script: Start prepares its looping
 * sound, a touch shuts the collider and a timer opens it again. Errors are caught in a log, so a
 * step that fails quietly still fails the test.
 */
#include <gtest/gtest.h>

#include "core/objects/interactive.h"
#include "core/town.h"
#include "engine/scene/content.h"

namespace {

// A script as short as those of the town should be.
class Volcano : public KTInteractive {
    COMPONENT(Volcano, KTInteractive)
    Ref<AudioClip> rumble, bang, nothing;
    float cooldown = 0.5f;
    int eruptions = 0;

    void Start() override {
        background = LoopSound(rumble, 0.5f);
        background.Play();
        // There is no clip here. Making and playing such a sound must not log an error, which the
        // count at the end of the test checks.
        LoopSound(nothing).Play();
    }

    void OnPointerDown(Vector2) override {
        ++eruptions;
        // Without its collider the volcano can't be touched, so a second touch during the cooldown
        // never reaches this method. Rest turns the collider on again.
        SetCollider(false);
        PlaySound(bang);
        After(cooldown, &Self::Rest);
    }

    void Rest() { SetCollider(true); }

    OwnSound background;
};
DESCRIBE(Volcano, rumble, bang, nothing, cooldown);

struct BehaviourTest : testing::Test, Town {
    static Ref<AudioClip> Sound(const char* name) {
        return AudioClip::FromSamples(name, 1, 8000, std::vector<float>(8000));
    }
};

TEST_F(BehaviourTest, AScriptSaysWhatItDoesAndNothingElse) {
    LogCapture log;
    auto* mountain =
        Area<KTClickableObject>("Mountain", {0, 5}, [](auto* clickable) { clickable->actAsBackground = false; });
    auto* volcano = mountain->gameObject->Add<Volcano>();
    // The clips must be set before the first frame, because Start runs in it and makes the loop
    // from rumble.
    volcano->rumble = Sound("rumble");
    volcano->bang = Sound("bang");
    // Forty frames are longer than the clip of one second, so a sound that is still playing must
    // have begun again.
    Frame::Advance(40);
    auto& background = volcano->background;
    EXPECT_TRUE(background.IsPlaying()) << "over and over";
    background.Pause();
    EXPECT_FALSE(background.IsPlaying());
    background.SetPosition(0.5f);
    Frame::Advance(3);
    EXPECT_FLOAT_EQ(background.Position(), 0.5f);
    background.Resume();
    EXPECT_TRUE(background.IsPlaying());
    background.SetClip(volcano->bang);
    EXPECT_FALSE(background.IsPlaying()) << "another clip begins when it is played";
    auto touch = [&] {
        Press({0, 5});
        Release();
    };
    touch();
    touch();
    EXPECT_EQ(volcano->eruptions, 1) << "it cools down";
    Frame::Advance(15);
    touch();
    EXPECT_EQ(volcano->eruptions, 2);
    // The collider is back after this wait, so only the disabled script can explain why the next
    // touch causes no eruption.
    Frame::Advance(15);
    volcano->SetEnabled(false);
    touch();
    EXPECT_EQ(volcano->eruptions, 2);
    EXPECT_EQ(volcano->Clickable(), mountain);
    // The mountain was made as a clickable object and has no draggable part, and asking for one
    // throws instead of returning null.
    EXPECT_THROW(volcano->Draggable(), std::runtime_error);

    Ref<Volcano> seen = volcano;
    Destroy(volcano);
    Frame::Advance(15);
    EXPECT_FALSE(seen);
    touch();
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

TEST_F(BehaviourTest, ContentMakesThings) {
    LogCapture log;
    auto* hook = Content::Build(R"({"name": "Hook", "layer": "L_INTERACTIVE", "at": [3, 5],
        "BoxCollider2D": {"isTrigger": true}, "KTIdentifier": {"ID": 1200}, "KTSocket": {"socketTag": "Home\\Plate"},
        "children": [{"name": "Cup", "layer": "L_INTERACTIVE", "KTIdentifier": {"ID": 1201},
            "Rigidbody2D": {"bodyType": "Kinematic"},
            "BoxCollider2D": [{"isTrigger": true, "size": [0.6, 0.6]}, {"size": [0.4, 0.5]}],
            "KTPhysics": {"placementLayers": ["L_FLOOR", "L_SHELF"]},
            "KTDraggableObject": {"socketTags": [{"socketTag": "Default\\CharLeftHand", "rotate": 20}, "Home\\Plate"]},
            "children": [{"name": "Pictures", "KTSprites": {}, "SpriteRenderer": {}}]}]})");
    Frame::Advance();
    auto cup = hook->Get<KTSocket>()->FirstChild();
    ASSERT_TRUE(cup) << log.All();
    Drag({3, 5}, {0, 1});
    EXPECT_EQ(hook->Get<KTSocket>()->Count(), 0);
    EXPECT_LT(Distance(cup->WorldPosition(), {0, 1}), 0.05f);
    EXPECT_EQ(cup->transform->Parent()->gameObject->name, "Floor");
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

TEST_F(BehaviourTest, PlacesChangeOneByOne) {
    auto* thing = Thing("thing", {1, 2});
    auto* parent = GameObject::Create("parent");
    parent->transform->SetPosition({5, 5, 1});
    thing->transform->SetPosition({1, 2, 3});
    // One coordinate that is not a number makes the whole call void: y doesn't become 3 either.
    thing->SetWorldPosition({std::nanf(""), 3});
    EXPECT_EQ(thing->WorldPosition3(), Vector3(1, 2, 3));
    thing->SetWorldPositionX(4);
    // The new parent leaves the thing where it is in the world. Then local z 7 below a parent at z
    // 1 gives 8, while x and y stay 4 and 2.
    thing->transform->SetParent(parent->transform);
    thing->SetLocalPositionZ(7);
    EXPECT_EQ(thing->WorldPosition3(), Vector3(4, 2, 8));
    thing->SetMirrorAngle(180);
    thing->SetLocalRotation(30);
    EXPECT_EQ(thing->transform->LocalEuler(), Vector3(0, 180, 30));
    thing->SetMirrorAngle(0);
    // The angle is the one to arrive at, not the one to add. From 30 to 120 is a quarter turn,
    // which takes the thing from (4, 2) round (4, 0) to (2, 0).
    thing->RotateAround({4, 0}, 120);
    EXPECT_NEAR(thing->LocalRotation(), 120, 1e-3f);
    EXPECT_LT(Distance(thing->WorldPosition(), {2, 0}), 1e-4f);
}

}  // namespace
