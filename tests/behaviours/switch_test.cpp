/*
 * Taps switches, lamps and machines in small scenes and in whole rooms, and checks what is then
 * shown, saved or heard. The tests about saving change something, call OpenAgain to load the place
 * from what was kept, and look at the same path once more. The tests about sound ask which clip is
 * playing right after a touch, so the order of the touches matters there.
 */
#include "behaviours/taps/tap_switch.h"
#include "engine/audio/audio.h"
#include "engine/particles/particle_system.h"
#include "heard.h"
#include "visit.h"

namespace {

struct SwitchTest : Visit {};

TEST_F(SwitchTest, ASwitchIsTurnedByATapAndStaysSo) {
    Open(R"({"use": "Switch", "name": "Lamp", "at": [0, 2],
             "below": {"Off": {"picture": "street/street_lamp"}, "On": {"picture": "street/street_lamp_on"}}},
            {"use": "Furniture", "at": [4, 2], "picture": "furniture/table", "name": "Table",
             "children": [{"use": "Surface", "at": [0, 1.15], "BoxCollider2D": {"size": [3, 0.3]},
               "children": [{"use": "Cup"}]}]})");
    EXPECT_FALSE(IsThere("Lamp/On"));
    Touch("Lamp");
    EXPECT_TRUE(IsThere("Lamp/On"));
    // The cup leaves its table before the restart, so that the lamp is not the only change that
    // has to be kept. It is found below Floor afterwards.
    Put("Table/Surface/Cup", Vector2(-4, 1));
    OpenAgain();
    EXPECT_TRUE(IsThere("Lamp/On"));
    EXPECT_TRUE(IsThere("Floor/Cup"));
}

TEST_F(SwitchTest, WhatFadedAwayIsSeenWhereItStartsSwitchedOn) {
    Open(R"({"use": "Button", "name": "Lamp", "at": [0, 3], "KTCClickObjectEnabler": {
                "startEnabled": true, "objectsToSet": ["Light"], "toFadeOut": true, "fadeOutTime": 0.2},
             "children": [{"name": "Light", "KTIdentifier": {}, "picture": "street/street_lamp_on"}]})");
    // The wait runs after each tap, the last one too. Its 0.5 is longer than the fade of 0.2, so
    // no fade is still under way at the next tap or at the check.
    for (int tap = 0; tap < 2; ++tap, Wait(0.5f)) Touch("Lamp");
    EXPECT_FALSE(IsThere("Lamp/Light"));
    OpenAgain();
    // Being active is not enough: an alpha left low by the fade would keep the light unseen after
    // the restart.
    EXPECT_EQ(At<SpriteRenderer>("Lamp/Light")->GetColor().a, 1);
}

TEST_F(SwitchTest, WhatASoapHasSwitchedOnGoesOnBlowing) {
    Open(R"({"use": "family/BubbleWhale", "name": "Whale", "at": [0, 2]},
            {"use": "family/Soap", "name": "Soap", "picture": "family/soap", "at": [5, 1]})");
    Put("Soap", "Whale/Soap place");
    // The first round looks at the whale just after the soap was placed, the second after a
    // restart without touching the soap again.
    for (int day = 0; day < 2; ++day, OpenAgain()) {
        Wait(2);
        auto bubbles = At("Whale/Bubbles")->Within<ParticleSystem>();
        EXPECT_GT(bubbles->Particles().size(), 3u) << "on day " << day;
    }
}

struct Lamp {
    std::string room, button, light;
};
struct LampTest : Visit, testing::WithParamInterface<Lamp> {
    // A room may show its light by an active object or by an enabled picture, so both are asked. A
    // light without a SpriteRenderer counts as lit as soon as it is there.
    static bool IsLit() {
        if (!IsThere(GetParam().light)) return false;
        auto picture = At(GetParam().light)->Get<SpriteRenderer>();
        return !picture || picture->Enabled();
    }
};

TEST_P(LampTest, IsFoundAsItWasLeft) {
    Open(GetParam().room);
    // The state at the start is measured, not assumed, so the same test serves lamps that begin
    // lit and lamps that begin dark.
    bool before = IsLit();
    Touch(GetParam().button);
    EXPECT_NE(IsLit(), before);
    OpenAgain();
    EXPECT_NE(IsLit(), before) << "after a restart";
}

INSTANTIATE_TEST_SUITE_P(, LampTest,
                         testing::Values(Lamp{"Preschool", "Things/Light switch", "Things/Lights"},
                                         Lamp{"Crew room", "Things/Light switch", "Lamplight"},
                                         Lamp{"Family bedroom", "Things/Moon lamp", "Things/Moon lamp/Glow"},
                                         Lamp{"Cot room", "Things/Moon lamp", "Things/Moon lamp/Light"}));

TEST_F(SwitchTest, WhatHasNoAnswerKnocks) {
    Open(R"({"use": "Standing", "at": [0, 2], "picture": "street/street_lamp"})");
    auto knocks = [] {
        auto sounds = GameObject::FindAll<AudioSource>();
        // A source may have no clip, so that is checked before its name is read.
        return std::ranges::any_of(
            sounds, [](auto* sound) { return sound->IsPlaying() && sound->clip && sound->clip->GetName() == "knock"; });
    };
    // The silent places come first, since a knock from the post might still be playing when they
    // are checked.
    for (Vector2 wall : {Vector2(3, 4), {0.7f, 2.5f}}) {  // the second place is beside the post
        Touch(wall);
        EXPECT_FALSE(knocks());
    }
    Touch(Vector2(0, 4));
    EXPECT_TRUE(knocks());
}

TEST_F(SwitchTest, WhatItSetsInMotionIsHeard) {
    Open(R"({"use": "Button", "name": "Speaker", "at": [0, 3], "KTCPoliceSpeaker": {},
             "KTEObjectAnimation": {"objects": ["In", "Out"], "loop": true, "clickSound": "gas"},
             "children": [{"name": "In", "picture": "parts/button"}, {"name": "Out", "picture": "parts/button"}]})");
    EXPECT_FALSE(IsHeard("gas"));
    Touch("Speaker");
    EXPECT_TRUE(IsHeard("gas"));
}

// A tap beside the machine's button counts as a tap on the button.
TEST_F(SwitchTest, AMachineIsTappedAnywhere) {
    // The button sits 0.5 above the post's own place at height 2, while the tap lands at height 5.
    // Only the button's state machine can show the star, so the star proves that the tap was
    // passed on.
    for (std::string body : {"Standing", "Furniture"}) {
        Open(R"({"use": ")" + body + R"(", "name": "Post", "at": [0, 2], "picture": "street/street_lamp", "children": [
            {"name": "Star", "active": false, "picture": "parts/button"},
            {"use": "Touch", "name": "Button", "at": [0, 0.5], "picture": "parts/button", "StateMachineFSM": {"fsm": {
                "states": [{"name": "Off", "transitions": [["OnPointerDown", "On"]]}, {"name": "On", "actions": [
                    {"type": "ActivateAction", "gameObject": "../Star"}]}]}}}]})");
        Touch(Vector2(0, 5));
        EXPECT_TRUE(IsThere("Post/Star")) << body;
    }
}

// The sound is turned once per listed object. The first tap has one object and turns it on; the
// second has two, so it goes off and on again. A single turn per tap would leave it silent at the
// end.
TEST_F(SwitchTest, ASwitchTurnsItsSoundOnceForEachThing) {
    Open(R"({"use": "Button", "at": [0, 3], "KTCHomeOnClickObject": {"gameobjects": ["1"], "soundController": "Sound"},
             "children": [{"name": "1"}, {"name": "2"},
                          {"name": "Sound", "KTCHomeSoundController": {"sound": "machines/hum", "loopSound": true}}]})");
    auto things = At<KTCHomeOnClickObject>("Button");
    Touch("Button");
    EXPECT_TRUE(IsHeard("machines/hum"));
    // The list grows between the taps, so the second tap makes an even number of turns.
    things->gameobjects.push_back(At("Button/2"));
    Touch("Button");
    EXPECT_TRUE(IsHeard("machines/hum")) << "off and on again";
}

}  // namespace
