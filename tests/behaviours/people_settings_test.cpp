/*
 * Opens small scenes written as JSON in each test and checks how people, and the builder that
 * makes them, behave with unusual settings. Open sets the scene up, Put, Wait and SendMessage act
 * on it, and At finds things by their path. A thing that gets another parent also gets another
 * path, so later steps have to use the new one. After OpenAgain everything is looked up afresh,
 * because those tests are about what survives a restart.
 */
#include "behaviours/characters/builder/made_person.h"
#include "behaviours/characters/character.h"
#include "engine/scene/content.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "visit.h"

namespace {

// People, and places for them, whose content sets them up in another way than the rooms of our town.
struct PeopleSettings : Visit {};

TEST_F(PeopleSettings, PeopleAreMadeOfWhatTheBuilderItselfLists) {
    isSecondDay = false;  // the builder isn't in a room that is saved
    // The model is an inactive child of the builder and lacks a wig socket and two of its
    // renderers, so the builder has to make a person without them.
    Open(R"({"name": "Builder", "KTBuilderUI": {
                "selectedCharacterPosition": "Place", "characterTemplate": "Model",
                "hairSprites": [{"name": "own", "sprite": ["characters/hair/curls"]}], "closedEye": "toys/ball",
                "clothes": ["template:wear/Hoodie"]
             }, "children": [{"name": "Place", "at": [0, 2]},
                {"use": "people/Girl", "name": "Model", "active": false, "KTECharacterController": {
                    "socketData": {"wig": null}, "visualData": {"makeupRenderer": null, "eyesOpenRenderer": null}}}]})");
    // The made person hangs below the object that selectedCharacterPosition names.
    auto made = At("Builder/Place")->Within<KTECharacterController>();
    ASSERT_TRUE(made);
    EXPECT_EQ(made->visualData.hairSprite->GetName(), "characters/hair/curls");
    EXPECT_EQ(made->visualData.eyesCloseRenderer->GetSprite()->GetName(), "toys/ball");
    EXPECT_EQ(made->socketData.outfit->FirstChild()->GetName(), "Hoodie");

    // The model goes together with the builder, its parent. Whoever is created after this can rely
    // only on what MadePerson keeps, and back() is the last entry there.
    DestroyNow(At("Builder"));
    auto* inTown = MadePerson::All().back().Create(GameObject::Create("Town")->transform, {});
    EXPECT_EQ(inTown->visualData.hairSprite->GetName(), "characters/hair/curls") << "the model has gone";
}

TEST_F(PeopleSettings, WhoeverAMachineSeatsOutOfSightSitsThere) {
    Open(R"({"use": "Chair", "at": [0, 1]}, {"use": "Shelf", "at": [4, 3]}, {"use": "people/Woman", "at": [-4, 1]})");
    auto woman = At<KTECharacterController>("Woman");
    Put("Woman", Place("Shelf") + Vector2(0, 1));
    ASSERT_TRUE(IsThere("Shelf/Surface/Woman"));
    SlideOutOfView(woman);
    ASSERT_TRUE(woman->IsInMenu());
    // The chair gets her straight through Receive, with no finger involved and while she still
    // counts as being in the menu. Her pose is checked only once she has slid back into view.
    At<KTSocket>("Chair/Seat")->Receive(woman->Draggable());
    SlideIntoView(woman);
    Wait(1);
    EXPECT_TRUE(IsThere("Chair/Seat/Woman"));
    EXPECT_EQ(woman->charState(), CharState::Sitting);
    // Her origin belongs 0.74 below the seat, so a seat at a height of 2 would put her at 1.26.
    EXPECT_NEAR(woman->WorldPosition().y, Place("Chair/Seat").y - 0.74f, 0.01f);
}

TEST_F(PeopleSettings, NewPeopleLookLikeTheTemplate) {
    isSecondDay = false;
    Open(R"({"name": "Builder", "KTBuilderUI": {
                "selectedCharacterPosition": "Place", "characterTemplate": "template:people/Woman",
                "prefabDirectory": "people", "charListPanel": "People", "charListParent": "People",
                "templCharListItem": "template:builder/ListRow"
             }, "children": [{"name": "Place", "at": [0, 2]}, {"name": "People", "RectTransform": {}},
                {"use": "people/Girl", "name": "Ida", "at": [3, 1]}]})");
    // Looked up anew on each call, since the person on the podium is replaced several times below.
    auto shown = [] { return At("Builder/Place")->Within<KTECharacterController>(); };
    // Compares the person on the podium with the template of that name in body, hair, hair colour
    // and outfit. The short wait lets the change take effect before anything is read.
    auto looksLike = [&](const std::string& name) {
        Wait(0.1f);
        auto& model = *Content::Template("people/" + name)->Get<KTECharacterController>();
        EXPECT_EQ(shown()->bodyType, model.bodyType);
        EXPECT_EQ(shown()->visualData.hairSprite, model.visualData.hairSprite);
        EXPECT_EQ(shown()->visualData.hairRenderer->GetColor(), model.visualData.hairRenderer->GetColor());
        auto outfit = model.socketData.outfit->Within<KTDraggableObject>(Inactive::Include);
        EXPECT_EQ(shown()->socketData.outfit->FirstChild()->GetName(), outfit->GetName());
    };
    ASSERT_TRUE(shown());
    EXPECT_EQ(shown()->GetName(), "Ida");
    EXPECT_FALSE(IsThere("Builder/Ida")) << "she is on the podium";
    looksLike("Girl");
    // A new person has to follow characterTemplate, the woman here, and keep nothing of Ida, who
    // stood there before.
    At("Builder")->SendMessage("CreateCharacter");
    EXPECT_EQ(shown()->GetName(), "New Female Adult");
    looksLike("Woman");
    At("Builder")->SendMessage("ToggleImport");
    // The first row of the import list is the baby from prefabDirectory. Its click handler is
    // called directly, so no finger has to hit the row.
    At("Builder/People")->transform->Child(0)->Get<Button>()->onClick();
    EXPECT_EQ(shown()->GetName(), "Baby");
    looksLike("Baby");
}

TEST_F(PeopleSettings, ABuilderCanHaveAConsoleAndButtonsThatRenameAndSave) {
    isSecondDay = false;
    Open(R"({"name": "Builder", "KTBuilderUI": {
                "selectedCharacterPosition": "Place", "characterTemplate": "template:people/Man",
                "txtConsole": "Console/Text", "nameInput": "Name", "butSave": "Save", "charListPanel": "People",
                "charListParent": "People", "templCharListItem": "template:builder/ListRow",
                "characterNoseSpriteEnumerator": "Nose",
                "noseSprites": [{"name": "for babies", "compatibleChars": [{"type": "Baby"}]}]
             }, "children": [
                {"name": "Nose", "Text": {"text": "a nose"}, "KTValuesEnumerator": {"targetObject": ".:Text"}},
                {"name": "Place", "at": [0, 2]}, {"use": "ui/InputField", "name": "Name"},
                {"name": "Console", "active": false, "children": [{"name": "Text", "Text": {}}]},
                {"name": "Save", "Image": {}, "Button": {}}, {"name": "People", "RectTransform": {}}]})");
    auto message = [] { return At<Text>("Builder/Console/Text")->GetText(); };
    // The scene has the console switched off, so the builder's first message must have switched it
    // on.
    EXPECT_TRUE(IsThere("Builder/Console"));
    // The only nose is for babies and the template is a man, so the text "a nose" from the scene
    // has to be cleared.
    EXPECT_EQ(At<Text>("Builder/Nose")->GetText(), "") << "there is none for him";
    EXPECT_NE(message().find("New Male Adult"), std::string::npos) << message();
    // RenameCharacter takes the name from this field, so the text has to be there before the
    // button is pressed.
    At<InputField>("Builder/Name")->SetText("Otto");
    auto press = [](const char* method) { At("Builder")->SendMessage(method); };
    press("RenameCharacter");
    press("ToggleList");
    // Fetches the first row each time, because the list may have made new rows since the last
    // look.
    auto background = [] { return At("Builder/People")->transform->Child(0)->Get<Image>()->GetColor(); };
    EXPECT_EQ(background(), Color(1, 0, 0, 1)) << "not saved yet";
    press("SaveCharacter");
    // The text searched for begins with a line break, so the message must start a line of its own
    // below the earlier ones.
    EXPECT_NE(message().find("\n<color=yellow>Otto</color> <color=#00ff00>is saved."), std::string::npos) << message();
    // This closes the list. After a moment for the old rows to go, the next press opens it again,
    // and the row then shows that Otto is saved.
    press("ToggleList");
    Wait(0.1f);
    press("ToggleList");
    EXPECT_EQ(background(), kWhite);
    Wait(20);
    EXPECT_FALSE(IsThere("Builder/Console"));
}

TEST_F(PeopleSettings, PeopleSitAsideAlsoAfterARestart) {
    Open(R"({"use": "people/Man", "name": "Man", "at": [0, 1]},
            {"use": "Seat", "at": [4, 1.5], "KTCSetCharacterInSocket": {"adultMaleOffset": [0.5, 0.2]}},
            {"use": "Seat", "name": "Free seat", "at": [-4, 1.5], "KTSocket": {"GoToAnchorX": false, "GoToAnchorY": false},
             "KTCSetCharacterInSocket": {"adultMaleOffset": [0.5, 0.2]}})");
    // The same man goes from the first seat to the second, so PathOf has to find where he is in
    // each round.
    for (auto* seat : {"Seat", "Free seat"}) {
        Put(PathOf("Man"), seat);
        Wait(1);
        // This is his place relative to the seat. If the offset of (0.5, 0.2) were added once more
        // on loading, he would be about 0.54 away, far beyond the 0.01 allowed.
        Vector2 place = FindThing("Man")->LocalPosition();
        OpenAgain();
        EXPECT_LT(Distance(FindThing("Man")->LocalPosition(), place), 0.01f) << seat;
    }
}

TEST_F(PeopleSettings, AHatThatWasPutOnLaterStaysAfterARestart) {
    Open(R"({"use": "people/Girl", "name": "Girl", "at": [-3, 1]}, {"use": "wear/Cap", "name": "Cap", "at": [0, 1]},
            {"use": "Toy", "name": "Comb", "at": [4, 1], "picture": "toys/ball", "KTECharacterReceiveLimiter": {
                "targetSocketTag": "Default\\CharLeftHand", "checkSocketTags": ["Default\\CharHat"]}})");
    Put("Cap", "Girl/Pictures/Hat");
    Put("Comb", "Girl/Pictures/Left hand");
    // The comb may not go to her left hand while there is something in the hat socket.
    EXPECT_FALSE(IsThere("Girl/Pictures/Left hand/Comb")) << "she can't comb her hair now";
    Put("Girl/Pictures/Hat/Cap", Vector2(0, 1));
    Put("Comb", "Girl/Pictures/Left hand");
    ASSERT_TRUE(IsThere("Girl/Pictures/Left hand/Comb"));
    // The other order is allowed: with the comb already in her hand, the cap may follow. The saved
    // scene therefore holds a pair that the comb's rule would refuse if the cap came first, and
    // loading must still keep the cap.
    Put("Cap", "Girl/Pictures/Hat");
    ASSERT_TRUE(IsThere("Girl/Pictures/Hat/Cap"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Girl/Pictures/Hat/Cap"));
}

TEST_F(PeopleSettings, AMouthIsFreeWhenItsDummyIsThrownAway) {
    Open(R"({"use": "people/Baby", "name": "Baby", "at": [0, 1]},
            {"use": "Thing", "name": "Dummy", "picture": "toys/ball", "at": [-5, 1],
             "KTDraggableObject": {"hoverTags": ["DefaultHover\\CharMouth"]},
             "KTEOnHoverUpAttach": {"hoverTags": ["DefaultHover\\CharMouth"], "setParentBoxCollider": true}})");
    auto mouth = At<KTECharacterController>("Baby")->socketData.mouth;
    Put("Dummy", mouth->WorldPosition());
    // The attached dummy has switched off the collider of the mouth, so nothing else can go there.
    ASSERT_FALSE(mouth->Get<BoxCollider2D>()->Enabled());
    FindThing("Dummy")->DestroyMe();
    // No frame passes after DestroyMe, so the collider must come back within that call.
    EXPECT_TRUE(mouth->Get<BoxCollider2D>()->Enabled());
}

}  // namespace
