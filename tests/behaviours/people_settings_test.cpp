#include "behaviours/characters/character.h"
#include "visit.h"

namespace {

// People, and places for them, whose content sets them up in another way than the rooms of our town.
struct PeopleSettings : Visit {};

TEST_F(PeopleSettings, PeopleAreMadeOfWhatTheBuilderItselfLists) {
    isSecondDay = false;  // the builder isn't in a room that is saved
    Open(R"({"name": "Builder", "KTBuilderUI": {
                "selectedCharacterPosition": "Place", "characterTemplate": "template:people/Girl",
                "hairSprites": [{"name": "own", "sprite": ["characters/hair/curls"]}], "closedEye": "toys/ball",
                "clothes": ["template:wear/Hoodie"]
             }, "children": [{"name": "Place", "at": [0, 2]}]})");
    auto made = At("Builder/Place")->Within<KTECharacterController>();
    ASSERT_TRUE(made);
    EXPECT_EQ(made->visualData.hairSprite->GetName(), "characters/hair/curls");
    EXPECT_EQ(made->visualData.eyesCloseRenderer->GetSprite()->GetName(), "toys/ball");
    EXPECT_EQ(made->socketData.outfit->FirstChild()->GetName(), "Hoodie");
}

TEST_F(PeopleSettings, PeopleSitAsideAlsoAfterARestart) {
    Open(R"({"use": "people/Man", "name": "Man", "at": [0, 1]},
            {"use": "Seat", "at": [4, 1.5], "KTCSetCharacterInSocket": {"adultMaleOffset": [0.5, 0.2]}},
            {"use": "Seat", "name": "Free seat", "at": [-4, 1.5], "KTSocket": {"GoToAnchorX": false, "GoToAnchorY": false},
             "KTCSetCharacterInSocket": {"adultMaleOffset": [0.5, 0.2]}})");
    for (auto* seat : {"Seat", "Free seat"}) {
        Put(PathOf("Man"), seat);
        Wait(1);
        Vector2 place = FindThing("Man")->LocalPosition();
        OpenAgain();
        EXPECT_LT(Distance(FindThing("Man")->LocalPosition(), place), 0.01f) << seat;
    }
}

TEST_F(PeopleSettings, AMouthIsFreeWhenItsDummyIsThrownAway) {
    Open(R"({"use": "people/Baby", "name": "Baby", "at": [0, 1]},
            {"use": "Thing", "name": "Dummy", "picture": "toys/ball", "at": [-5, 1],
             "KTDraggableObject": {"hoverTags": ["DefaultHover\\CharMouth"]},
             "KTEOnHoverUpAttach": {"hoverTags": ["DefaultHover\\CharMouth"], "setParentBoxCollider": true}})");
    auto mouth = At<KTECharacterController>("Baby")->socketData.mouth;
    Put("Dummy", mouth->WorldPosition());
    ASSERT_FALSE(mouth->Get<BoxCollider2D>()->Enabled());
    FindThing("Dummy")->DestroyMe();
    EXPECT_TRUE(mouth->Get<BoxCollider2D>()->Enabled());
}

}  // namespace
