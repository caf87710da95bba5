/*
 * Opens three kinds of doors, leaves the town and comes back, to check that a door left open is
 * still open and that what it hides can be reached. The doors are added to the town before it is
 * opened, and share the same children.
 */
#include "behaviours/animation/frame_animation.h"
#include "core/persistence/saved_town.h"

namespace {

struct DoorsTest : SavedTown {
    static bool IsInReach(const std::string& place) { return GameObject::Find(place)->Get<Collider2D>()->Enabled(); }
};

// Doors outside of the rooms start before the saved town is there.
TEST_F(DoorsTest, WhatIsBehindADoorIsInReachWhenTheDoorWasLeftOpen) {
    // The collider inside is off in the content, so only an open door can have switched it on.
    const std::string leaves = R"("children": [{"name": "Shut"}, {"name": "Open", "active": false},
        {"name": "Inside", "KTIdentifier": {}, "BoxCollider2D": {"enabled": false}}])";
    const std::string door = R"("KTEClickObjectAnimation": {"objects": ["Shut", "Open"], "frameSpeed": 0.03})";
    Add(R"({"name": "Locker", )" + door + R"(, "ClickObjectAnimationSaver": {"ID": 2},
            "KTCAirportDisableAComponentWithObjectAnimation": {"colliderToDeactivate": "Inside"}, )" +
        leaves + R"(},
        {"name": "Gate", )" +
        door + R"(, "ClickObjectAnimationSaver": {"ID": 3},
            "KTCMallPlayObjectAnimation": {"anim": ".", "delay": 1}, )" +
        leaves + R"(},
        {"name": "Toilet", "KTCFireStationBathroomSlideDoor": {"leftCollider": "Inside", "delay": 0.1},
            "KTComponentSaver": {"ID": 4, "component": ":KTCFireStationBathroomSlideDoor"}, )" +
        leaves + "}");
    Open();
    for (auto* name : {"Locker", "Gate", "Toilet"}) GameObject::Find(name)->Get<KTInteractive>()->OnPointerDown({});
    Frame::Advance(15);
    EXPECT_TRUE(IsInReach("Locker/Inside"));
    EXPECT_TRUE(IsInReach("Toilet/Inside"));
    // From here on, the checks see doors that were restored, not touched.
    Pause();
    OpenAgain();
    EXPECT_TRUE(IsInReach("Locker/Inside"));
    EXPECT_TRUE(IsInReach("Toilet/Inside"));
    EXPECT_TRUE(GameObject::Find("Gate/Open"));
    Frame::Advance(40);
    // Find passes over inactive objects, so finding no Open means that the gate shows its shut
    // picture.
    EXPECT_FALSE(GameObject::Find("Gate/Open")) << "it falls shut by itself";
}

}  // namespace
