/*
 * Lets things fade by themselves, in a socket or on demand, and looks at them at chosen moments.
 * The waits are set between the delays and times in the content, so a change of one needs a look
 * at the other. Further tests cover what is left when a button vanishes, and what a town opened
 * again makes of a fade that was under way.
 */
#include "behaviours/things/fade_object.h"

#include "visit.h"

namespace {

struct FadeObject : Visit {
    static float Alpha(const std::string& thing) {
        return At<KTDraggableObject>(thing)->Sprites()->MainSprite()->GetColor().a;
    }

    // Fading ends by switching the pictures off, so this tells the end of it, while Alpha tells
    // how far it has come.
    static bool IsSeen(const std::string& thing) { return At<KTDraggableObject>(thing)->Sprites()->Active(); }
};

TEST_F(FadeObject, FadesInASocketAsElsewhereIfThatSaysNoTimes) {
    Open(R"({"use": "Place", "name": "Sink", "at": [0, 3], "KTSocket": {"socketTag": "Home\\Plate"}},
            {"use": "Thing", "name": "Soap", "picture": "toys/ball", "at": [4, 1],
             "KTEFadeObject": {"fadeDelayTime": 2, "fadeTime": 2,
              "inSocketFade": [{"tag": "Home\\Plate", "fadeDelayTime": -1, "fadeTime": -1}]}})");
    Put("Soap", "Sink");
    auto soap = At<KTDraggableObject>("Sink/Soap");
    // The -1 in the socket stands for the thing's own times. A delay of 2 and a fade of 2 end
    // after 4 seconds: the soap is there at 2.5 and gone at 4.5.
    Wait(2.5f);
    EXPECT_TRUE(soap->Sprites()->Active());
    Wait(2);
    EXPECT_FALSE(soap->Sprites()->Active());
}

TEST_F(FadeObject, FadesByItselfOrWhereItWasPut) {
    Open(R"({"use": "Thing", "name": "Tissue", "picture": "toys/ball", "at": [-4, 1],
             "KTEFadeObject": {"fadeDelayTime": 3, "fadeTime": 1, "fadeOnStart": true}},
            {"use": "Place", "name": "Sink", "at": [0, 3], "KTSocket": {"socketTag": "Home\\Plate"}},
            {"use": "Thing", "name": "Soap", "picture": "toys/ball", "at": [4, 1],
             "KTEFadeObject": {"fadeTime": 1,
              "inSocketFade": [{"tag": "Home\\Plate", "fadeDelayTime": 1, "fadeTime": 2,
                "disableColliders": true}]}})");
    Put("Soap", "Sink");
    Wait(1.2f);
    EXPECT_FALSE(IsSeen("Tissue"));
    EXPECT_FLOAT_EQ(Alpha("Sink/Soap"), 1) << "only the last second is seen";

    // The soap's room is hidden meanwhile.
    auto soap = At<KTDraggableObject>("Sink/Soap");
    EXPECT_FALSE(soap->Physics()->DraggableCollider()->Enabled());
    // Hiding the soap breaks the fade off and gives its collider back. Otherwise it would stay out
    // of reach when the room is shown again.
    soap->SetActive(false);
    soap->SetActive(true);
    EXPECT_TRUE(soap->Physics()->DraggableCollider()->Enabled());
    soap->Get<KTEFadeObject>()->StartFade();
    // The delay of 1 and the fade of 2 make 3 seconds: at 2.5 the soap is pale, at 3.5 it is gone.
    Wait(2.5f);
    EXPECT_LT(soap->Sprites()->MainSprite()->GetColor().a, 0.6f);
    Wait(1);
    EXPECT_FALSE(soap->Sprites()->Active());
    Wait(33);  // until the soap has grown back
    EXPECT_FLOAT_EQ(soap->Sprites()->MainSprite()->GetColor().a, 1);
}

TEST_F(FadeObject, AButtonLeavesAPuffAsAThingDoes) {
    Open(R"({"use": "Button", "name": "Mine", "at": [0, 2],
             "KTEDestroyEffect": {"countdown": 2, "effectGO": "Bang", "effectDuration": 1},
             "children": [{"name": "Bang", "picture": "toys/ball"}]})");
    // Looks for the beginning of the name, so a copy with something added to its name is found as
    // well.
    auto isSeen = [] {
        return std::ranges::any_of(GameObject::FindAll<SpriteRenderer>(),
                                   [](auto* picture) { return picture->GetName().starts_with("Bang"); });
    };
    EXPECT_FALSE(isSeen());
    // The limits leave a second to spare: the countdown takes 2 of the 3 seconds, the puff 1 of 2.
    WaitUntilGone("Mine", 3);
    EXPECT_TRUE(isSeen());
    WaitUntil([&] { return !isSeen(); }, 2);
}

TEST_F(FadeObject, WhatFadesAtNightIsWholeInTheMorning) {
    Open(R"({"use": "Toy", "name": "Bubble", "picture": "toys/ball", "at": [-4, 1],
             "KTEFadeObject": {"fadeTime": 5, "inSocketFade": [{"tag": "Home\\Plate", "fadeTime": 5, "disableColliders": true}]}},
            {"use": "Place", "name": "Plate", "at": [0, 3], "takes": "Home\\Plate"},
            {"use": "Touch", "name": "Switch", "at": [4, 3], "BoxCollider2D": {"size": [1, 1]},
             "KTCClickObjectEnablerNonR": {"objectsToSet": ["Light"], "startEnabled": true, "toFadeOut": true, "fadeOutTime": 5},
             "children": [{"name": "Light", "picture": "toys/ball"}]})");
    // Looks the bubble up at each call, so it also works after the town was opened again.
    auto bubble = [] { return FindThing("Bubble")->Sprites()->MainSprite()->GetColor().a; };
    Put("Bubble", "Plate");
    for (int tap = 0; tap < 2; ++tap) Touch("Switch");
    Wait(1);
    // Both must be half-way by now, or the checks after opening again would prove nothing.
    ASSERT_LT(bubble(), 0.9f);
    ASSERT_LT(At<SpriteRenderer>("Switch/Light")->GetColor().a, 0.9f);
    OpenAgain();
    EXPECT_EQ(bubble(), 1);
    EXPECT_EQ(At<SpriteRenderer>("Switch/Light")->GetColor().a, 1);
}

}  // namespace
