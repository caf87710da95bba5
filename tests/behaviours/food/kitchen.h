/*
 * Lets tests build kitchen things from templates and move them as a player would, by pressing,
 * dragging and releasing at points in the world. A thing is added with AddThing, then carried with
 * Take and CarryTo, or with Put, which does both and lets go. Take stores where the finger is and
 * how the thing hangs from it, and CarryTo relies on that, so Take must come first. A logged error
 * fails the test at its end.
 */
#pragma once
#include <gtest/gtest.h>

#include "behaviours/food/food_item.h"
#include "core/objects/hovering.h"
#include "core/town.h"
#include "engine/animate/property.h"
#include "engine/scene/content.h"

// An empty room into which things of the kitchen are put, and one finger that carries them about.
struct KitchenTest : testing::Test, Town {
    KitchenTest() {
        auto& sounds = KTSoundManager::Instance();
        // Gives the managers a default sound and a particle effect for eating, before a test adds
        // anything that can be eaten.
        sounds->consumingSounds = {{.name = "Default", .audio = Assets::Load<AudioClip>("bite")}};
        KTPoolManager::Instance()->foodParticle = Content::Template("effects/Bite");
    }

    // Catches errors that were logged although the expectations of the test held, and prints the
    // log with them.
    void TearDown() override { EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All(); }

    // The copy is made below a sleeping parent so that its components don't wake before they have
    // their own IDs. Two copies of one template would otherwise share them.
    static GameObject* AddThing(const std::string& name, Vector2 place) {
        auto* asleep = GameObject::CreateAsleep("Asleep");
        auto* thing = Instantiate(Content::Template(name), Vector3(place), {}, asleep->transform);
        for (auto* identifier : thing->AllWithin<KTIdentifier>(Inactive::Include)) identifier->ID = ++identifiers;
        // Leaving the sleeping parent wakes the thing. It has to happen before the parent is
        // destroyed, which would take its children along.
        thing->transform->SetParent(nullptr);
        DestroyNow(asleep);
        Frame::Advance(3);
        return thing;
    }

    // A wrong path ends the test with the names of the thing and the path, instead of a crash on
    // null.
    static GameObject* PartOf(GameObject* thing, const char* path) {
        auto part = thing->transform->FindChild(path);
        if (!part) throw std::runtime_error(thing->GetName() + " has no " + path);
        return part->gameObject;
    }

    static KTHovering* Mouth(Vector2 place) {
        return Area<KTHovering>("Mouth", place, [](auto* mouth) { mouth->hoverTag = "DefaultHover\\CharMouth"; });
    }

    // Only the first component is returned, so of a vector or colour this compares x or red.
    static float Value(GameObject* thing, const char* property) { return Property(thing, property).Get()[0]; }
    static bool IsAway(GameObject* thing) { return !thing->Get<KTDraggableObject>()->Sprites()->Active(); }
    static std::string PictureOf(GameObject* thing) { return PictureNameOf(thing->Get<KTDraggableObject>()); }

    void Take(GameObject* thing) {
        auto physics = thing->Get<KTPhysics>();
        finger = physics->DraggableCollider()->GetBounds().center;
        bool byFinger = physics->sweepType == KTPhysics::SweepType::RaycastFromMouse;
        // Grip leads from the finger to the point with which the thing looks for places. With the
        // thing at (1, 1), a box offset of (0, -0.5) and the collider's middle at (1, 1.25), it is
        // (0, -0.75), and CarryTo (4, 2) brings the finger to (4, 2.75).
        grip = byFinger ? Vector2() : Vector2(thing->transform->Position()) + physics->boxOffset - finger;
        Press(finger);
        Move(finger, finger + Vector2(0, 0.1f), 2);  // also lifts things that wait for a tap first
        Frame::Advance(9);
    }

    // Carries the thing until the point with which it looks for places is there.
    void CarryTo(Vector2 place) {
        Move(finger, place - grip, 8);
        finger = place - grip;
        Frame::Advance();
    }

    void Put(GameObject* thing, Vector2 place) {
        Take(thing);
        CarryTo(place);
        // The thing gets two frames to notice the place before it is let go, and twenty to settle
        // there.
        Frame::Advance(2);
        Release();
        Frame::Advance(20);
    }

    void Put(GameObject* thing, GameObject* region) { Put(thing, Middle(region)); }
    static Vector2 Middle(GameObject* region) { return region->Get<Collider2D>()->GetBounds().center; }
    void Tap(GameObject* button) {
        Press(Middle(button));
        Release();
    }

    // Counts 30 frames to a second and drops the fraction: 0.5 seconds are 15 frames, and 0.03
    // seconds are none.
    static void Wait(float seconds) { Frame::Advance(int(seconds * 30)); }

    LogCapture log;

  private:
    Vector2 finger, grip;
};
