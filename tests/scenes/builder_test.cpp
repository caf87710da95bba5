/*
 * Plays through the making of people: from the salon into the mirror, changing parts on the
 * builder canvas, and back home, often followed by a restart. EnterMirror works only from the
 * salon, and GoHome and MakeTwin only inside the mirror, so tests alternate between them. Made
 * finds the people by name in whatever scene is open: in the mirror that is the one on the podium,
 * in the town all who live there. Scene changes can replace these objects, so tests call Made
 * again and keep names, colours and positions for comparing.
 */
#include <thread>

#include "behaviours/characters/builder/builder_options.h"
#include "behaviours/characters/builder/made_person.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/wearables/clothing.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/values_enumerator.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "visit.h"

namespace {

// Leads into the mirror of the salon, where people are made, and back.
struct BuilderTest : Visit {
    void SetUp() override { Open("Salon"); }

    // Taps a widget. part: 0 is its left edge, 1 its right edge.
    static void Tap(const std::string& widget, float part = 0.5f) {
        // The point is worked out in the widget's own space and then transformed. An area from x =
        // -100 with a width of 200 gives 90 for part 0.95, just inside the right edge. The press
        // lasts 2 frames, and 3 more pass before the caller looks at the result.
        auto* rect = At(widget)->Get<RectTransform>().get();
        Rect area = rect->GetRect();
        Press(rect->TransformPoint(Vector2(area.x + area.width * part, area.Center().y)));
        Frame::Advance(2);
        Release();
        Frame::Advance(3);
    }

    static void WaitFor(const std::string& object) {
        // Needs both the object and a started game. Game time alone isn't enough, so each round
        // also sleeps for 10 real milliseconds. After 1000 rounds it gives up without an error,
        // and a missing object then shows in the caller's next step.
        for (int i = 0; i < 1000 && !(GameObject::Find(object) && KTGameManager::GameStarted()); ++i) {
            Wait(0.1f);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));  // another thread reads the file meanwhile
        }
        Wait(1);
    }

    static void EnterMirror() {
        Touch("Things/Photo mirror");
        Tap("Things/Photo mirror/Lit/Canvas/Make somebody");
        WaitFor("Builder canvas");
    }

    // The first tap brings up the question for a name, the second accepts the name as it stands.
    // The twin then takes the podium.
    static void MakeTwin() {
        Tap(canvas + "Twin");
        Tap(canvas + "Twin's name/Yes");
    }

    static std::string Message() { return At(canvas + "Message")->Get<Text>()->GetText(); }
    static void GoHome() {
        Tap(canvas + "Home");
        WaitFor("Salon");
    }

    // Goes by the prefix "New " in the name, so renamed people would not be counted. The pointers
    // are good only as long as the scene's objects are; ask again after entering, leaving or
    // reopening.
    static std::vector<KTECharacterController*> Made() {
        std::vector<KTECharacterController*> made;
        for (auto* person : GameObject::FindAll<KTECharacterController>())
            if (person->GetName().starts_with("New ")) made.push_back(person);
        return made;
    }

    // Ends in a slash, so the name of a widget can be added directly.
    static inline const std::string canvas = "Builder canvas/";
};

// Other towns may have fewer parts of faces, and fewer moods.
TEST_F(BuilderTest, PeopleAreMadeOfWhatThereIs) {
    // The options are one shared instance, so they have to be emptied before the mirror opens and
    // makes its first person from them.
    auto& options = *BuilderOptions::Instance();
    for (auto* sets : {&options.hairSprites, &options.eyesSprites, &options.noseSprites, &options.eyebrowsSprites})
        sets->clear();
    for (auto* colors : {&options.hairColors, &options.lipsColors, &options.makeupColors}) colors->clear();
    options.shoes.clear();
    // With four pictures left for each mouth, the face is expected to end up with two entries.
    for (auto& mouth : options.mouthSprites) mouth.sprite.resize(4);
    EnterMirror();
    ASSERT_EQ(Made().size(), 1u);
    EXPECT_EQ(Made()[0]->Face()->datas.size(), 2u);
    // Stepping to another mouth and opening the list show that the canvas still answers with so
    // little to choose from.
    Tap(canvas + "Mouth", 0.95f);
    Tap(canvas + "List");
    EXPECT_TRUE(IsThere(canvas + "People"));
}

TEST_F(BuilderTest, ATextTellsWhatWasChosen) {
    EnterMirror();
    // Sends the enumerator's text to the message line, where the test can read it. One step to the
    // right leads from the first nose to the one with index 1.
    At<KTValuesEnumerator>(canvas + "Nose")->targetObject = At<Text>(canvas + "Message");
    Tap(canvas + "Nose", 0.95f);
    EXPECT_EQ(Message(), "Nose:" + BuilderOptions::Instance()->noseSprites[1].name);
}

TEST_F(BuilderTest, WhoIsMadeLivesInTheTown) {
    EnterMirror();
    ASSERT_EQ(Made().size(), 1u);
    auto before = Made()[0]->visualData.hairSprite;
    Tap(canvas + "Hair", 0.95f);
    ASSERT_EQ(Made().size(), 1u);
    // The name is kept instead of the sprite, because it is compared again after leaving the
    // mirror and after a restart.
    auto hair = Made()[0]->visualData.hairSprite->GetName();
    EXPECT_NE(hair, before->GetName());
    // Back undoes the last choice and On repeats it, so the hair goes from new to old and to new
    // again.
    Tap(canvas + "Hair/Back");
    EXPECT_EQ(Made()[0]->visualData.hairSprite->GetName(), before->GetName());
    Tap(canvas + "Hair/On");
    EXPECT_EQ(Made()[0]->visualData.hairSprite->GetName(), hair);
    // One step to the left makes a teenager, and the person's name has to follow. The step back to
    // the right must not cost the chosen hair.
    Tap(canvas + "Age", 0.05f);
    EXPECT_EQ(Made()[0]->bodyType, CharacterBodyType::Teenager);
    EXPECT_TRUE(Made()[0]->GetName().ends_with("Teenager")) << Made()[0]->GetName();
    Tap(canvas + "Age", 0.95f);
    EXPECT_EQ(Made()[0]->visualData.hairSprite->GetName(), hair);

    GoHome();
    EXPECT_EQ(Room(), "Salon");
    // A failed ASSERT leaves only this lambda, not the test. Being below a KTRoom shows that the
    // person really lives in a room and isn't left over somewhere else in the scene.
    auto check = [&] {
        ASSERT_EQ(Made().size(), 1u);
        EXPECT_EQ(Made()[0]->visualData.hairSprite->GetName(), hair);
        EXPECT_TRUE(Made()[0]->Above<KTRoom>());
    };
    check();
    Vector2 place = Made()[0]->WorldPosition();
    OpenAgain();
    check();
    EXPECT_LT(Distance(Made()[0]->WorldPosition(), place), 0.2f);

    // The second visit begins with a person who already lives in the salon. The change has to
    // reach that same person: the count stays 1 and the place stays within 0.2.
    EnterMirror();
    Tap(canvas + "Hair colour", 0.95f);
    Color color = Made()[0]->visualData.hairRenderer->GetColor();
    GoHome();
    check();
    EXPECT_EQ(Made()[0]->visualData.hairRenderer->GetColor(), color) << "who is there changes";
    EXPECT_LT(Distance(Made()[0]->WorldPosition(), place), 0.2f) << "and stays in place";
}

// The bin of the strip deletes people that a child has made. Their things go home.
TEST_F(BuilderTest, WhoWasMadeCanBeThrownAway) {
    EnterMirror();
    GoHome();
    ASSERT_EQ(Made().size(), 1u);
    std::string rollers = "Things/Floor/hair_rollers";
    std::string hand = Made()[0]->gameObject->Path() + "/Pictures/Left hand";
    Vector2 home = Place(rollers);
    Put(rollers, hand);
    ASSERT_TRUE(IsThere(hand + "/hair_rollers"));
    // The first button opens the strip with the people, the second turns to its bin. Both need a
    // moment before the drags begin.
    for (auto* button : {"OverlayCanvas/People", "OverlayCanvas/People/Row/Bin"}) {
        TapWidget(button);
        Wait(1);
    }
    // Mother gets the same drag as the made person, to show that the bin deletes only the latter.
    // The list is filled before the first drag, so the deleted person isn't looked up afterwards.
    for (auto* person : {Made()[0]->gameObject, At("Things/Floor/Mother")}) {
        Press(*TouchPlaceOf(person->Get<KTDraggableObject>()));
        Move({Finger().x, -1.5f}, 10);
        Release();
        Wait(1);
    }
    EXPECT_EQ(Made().size(), 0u);
    // The records outlive the bodies. Without the mark, an empty salon would prove little.
    for (auto& person : MadePerson::All()) EXPECT_TRUE(person.isGone) << "the mirror makes them anew";
    EXPECT_TRUE(GameObject::Find("Mother"));
    EXPECT_LT(Distance(Place(rollers), home), 0.5f);
    OpenAgain();
    EXPECT_EQ(Made().size(), 0u);
    EXPECT_LT(Distance(Place(rollers), home), 0.5f);
}

TEST_F(BuilderTest, AWholeFaceIsChosenAndStays) {
    // Collects names and colours as plain values, so that faces from before and after a restart
    // can be compared as a whole.
    auto face = [] {
        auto& look = Made()[0]->visualData;
        auto face = Made()[0]->Face();
        return std::tuple(look.headRenderer->GetSprite()->GetName(), face->interior->GetSprite()->GetName(),
                          look.makeupRenderer->GetColor(), face->eyebrowsRenderer->GetColor());
    };
    EnterMirror();
    auto [head, mouth, makeup, brows] = face();
    for (auto* part : {"Head", "Mouth", "Make-up", "Eyebrow colour"}) Tap(canvas + part, 0.95f);
    auto chosen = face();
    EXPECT_NE(std::get<0>(chosen), head);
    EXPECT_NE(std::get<1>(chosen), mouth);
    EXPECT_NE(std::get<2>(chosen), makeup);
    EXPECT_NE(std::get<3>(chosen), brows);
    // The eyebrows must have a colour of their own and not simply that of the hair.
    EXPECT_NE(std::get<3>(chosen), Made()[0]->visualData.hairRenderer->GetColor());
    GoHome();
    EXPECT_EQ(face(), chosen);
    OpenAgain();
    EXPECT_EQ(face(), chosen);
}

TEST_F(BuilderTest, WhoIsMadeABabyHasClothesThatFit) {
    EnterMirror();
    // From the age people start with, one step to the right gives a baby.
    Tap(canvas + "Age", 0.95f);
    auto wears = [] { return Made().at(0)->socketData.outfit->FirstChild()->GetName(); };
    std::string firstClothes = wears();
    // Steps to the next clothes while the person is already a baby; the choice must find something
    // to put on and not end in a "not found" message.
    Tap(canvas + "Clothes/On");
    EXPECT_NE(wears(), firstClothes);
    EXPECT_EQ(Message().find("not found"), std::string::npos) << Message();
    GoHome();
    ASSERT_EQ(Made().size(), 1u);
    ASSERT_EQ(Made()[0]->bodyType, CharacterBodyType::Baby);
    EXPECT_TRUE(Made()[0]->socketData.outfit->FirstChild()->Get<KTEClothing>()->babySize);
}

TEST_F(BuilderTest, ClosingTheGameInsideLosesNothing) {
    EnterMirror();
    int mood = Made()[0]->Face()->CurrentMood();
    Tap(canvas + "Mood");
    // The mood was changed just before, so a new person who took it over would differ from the
    // mood noted at the start.
    Tap(canvas + "New");
    EXPECT_EQ(Made()[0]->Face()->CurrentMood(), mood) << "a new person doesn't cry with the last one";
    MakeTwin();
    EXPECT_EQ(Made().size(), 1u) << "one stands on the podium";
    Tap(canvas + "List");
    // A set drops duplicates, so 3 means that the first person, the new one and the twin have
    // different names.
    std::set<std::string> names;
    for (auto* row : At(canvas + "People/View/Content")->transform->Children())
        names.insert(row->FindChild("Name")->gameObject->Get<Text>()->GetText());
    EXPECT_EQ(names.size(), 3u) << "each has a name of its own";
    Tap(canvas + "List");
    // Opens the game again straight from the mirror, without going home first. All three must be
    // in the salon even so.
    OpenAgain();
    EXPECT_EQ(Made().size(), 3u);

    EnterMirror();
    std::vector<std::string> open;
    // Each of the three buttons brings up its own panel, and none is closed by the test. Only the
    // question of the last one, the bin, may still be open.
    for (auto* button : {"Guests", "Twin", "Bin"}) Tap(canvas + button);
    for (auto* panel : {"People", "Twin's name", "Really"})
        if (IsThere(canvas + panel)) open.push_back(panel);
    EXPECT_EQ(open, std::vector<std::string>{"Really"}) << "they would cover each other";
    // Deletes the one on the podium, so 3 become 2, and it must stay so after a restart.
    Tap(canvas + "Really/Yes");
    EXPECT_NE(Message().find("was deleted."), std::string::npos) << Message();
    GoHome();
    EXPECT_EQ(Made().size(), 2u);
    OpenAgain();
    EXPECT_EQ(Made().size(), 2u);
}

TEST_F(BuilderTest, WhoIsReadyMadeIsBroughtInOnce) {
    EnterMirror();
    std::string rows = canvas + "People/View/Content";
    Tap(canvas + "Guests");
    int left = At(rows)->transform->ChildCount();
    EXPECT_GT(left, 2);
    // Takes the first row each time and taps Guests again for the shortened list. With 3 guests,
    // the rows count 3, 2 and 1; the tap after the last one finds nobody, so a message comes and
    // no list opens.
    for (; left > 0; --left) {
        ASSERT_EQ(At(rows)->transform->ChildCount(), left);
        auto* row = At(rows)->transform->Child(0);
        auto name = row->FindChild("Name")->gameObject->Get<Text>()->GetText();
        TapWidget(row->gameObject->Path());
        EXPECT_NE(Message().find("New character created:"), std::string::npos) << Message();
        EXPECT_NE(Message().find(name), std::string::npos) << Message();
        Tap(canvas + "Guests");
    }
    EXPECT_NE(Message().find("Nothing to import!"), std::string::npos) << Message();
    EXPECT_FALSE(IsThere(canvas + "People"));
}

TEST_F(BuilderTest, AnUprightWindowShowsWhoIsMade) {
    EnterMirror();
    // The screen size belongs to the device and not to the scene, so it is put back at the end.
    // The checks between are EXPECTs, which go on after a failure and can't skip that.
    auto usual = Device::ScreenSize();
    Device::SetScreenSize({500, 900});
    Frame::Advance(2);
    auto head = Made()[0]->visualData.headRenderer->GetBounds();
    auto& camera = KTGameManager::Instance()->gameCamera;
    // Two opposite corners of the head stand for the whole: both must be in the camera's view,
    // with no widget in front of them.
    for (Vector2 corner : {head.Min(), head.Max()}) {
        EXPECT_TRUE(camera->View().Contains(corner));
        EXPECT_FALSE(Canvas::FrontGraphicAt(camera->WorldToScreen(corner))) << "a button covers the head";
    }
    Device::SetScreenSize(usual);
}

TEST_F(BuilderTest, AFaceIsArrangedWithTheJoystick) {
    EnterMirror();
    auto nose = [] {
        auto face = Made()[0]->Face();
        return Vector2(face->noseRenderer->transform->LocalPosition());
    };
    // Choosing the nose first makes it the part that the joystick moves.
    Tap(canvas + "Nose");
    Vector2 before = nose();
    auto* knob = At(canvas + "Joystick")->transform;
    Press(knob->Position());
    // Pulls the knob 300 up in its own space and holds it there. The nose keeps moving during the
    // wait and stops at 0.4 above its start, so the wait has to be long enough to reach that
    // limit.
    Move(knob->TransformPoint(Vector2(0, 300)), 5);
    Wait(3);
    Release();
    EXPECT_NEAR(Distance(nose(), before + Vector2(0, 0.4f)), 0, 0.01f) << "as far as it goes";
    GoHome();
    EXPECT_NEAR(Distance(nose(), before + Vector2(0, 0.4f)), 0, 0.01f);
    OpenAgain();
    // A change of pose must not put the nose back in its usual place.
    Made()[0]->ChangeToSit();
    EXPECT_NEAR(Distance(nose(), before + Vector2(0, 0.4f)), 0, 0.01f);
}

TEST_F(BuilderTest, AHeadTakesItsHatAlong) {
    EnterMirror();
    auto places = [] {
        auto& person = *Made()[0];
        // Both places are local, so walking about or standing elsewhere doesn't change them, and
        // the shift by the joystick can be seen alone.
        return std::pair(Vector2(person.visualData.headRenderer->transform->LocalPosition()),
                         person.socketData.hat->LocalPosition());
    };
    const auto [head, hat] = places();
    // The starting places are copied into the lambda, so the later checks compare with the values
    // from before the first move.
    auto check = [&, head = head, hat = hat](const char* when) {
        EXPECT_NEAR(Distance(places().first, head + Vector2(0.4f, 0)), 0, 0.01f) << when;
        EXPECT_NEAR(Distance(places().second, hat + Vector2(0.4f, 0)), 0, 0.01f) << when;
    };
    Tap(canvas + "Head");
    auto* knob = At(canvas + "Joystick")->transform;
    Press(knob->Position());
    Move(knob->TransformPoint(Vector2(300, 0)), 5);
    Wait(3);
    Release();
    check("in the mirror");
    GoHome();
    OpenAgain();
    // Sitting down and standing up again sets the pose twice; head and hat must both come out of
    // it with their shift of 0.4.
    Made()[0]->ChangeToSit();
    Made()[0]->ChangeToStanding();
    check("after a restart, and a rest");
}

TEST_F(BuilderTest, WhatTheyGotInTheTownIsntLostInTheMirror) {
    EnterMirror();
    GoHome();
    auto& sockets = Made()[0]->socketData;
    std::vector<std::pair<Ref<KTSocket>, std::string>> presents = {
        {sockets.outfit, "wear/Dress"}, {sockets.gloveLeft, "wear/Mittens"}, {sockets.hat, "salon/Clip"}};
    for (auto& [socket, name] : presents) {
        auto thing = Instantiate(Content::Template(name))->Get<KTDraggableObject>();
        // One common name makes the presents easy to count later, wherever they have ended up.
        thing->gameObject->name = "My present";
        Frame::Advance(2);
        ASSERT_TRUE(socket->Receive(thing)) << name;
    }
    Wait(1);
    EnterMirror();
    // Changes the person, so that coming home has something to carry over to the one in the town.
    Tap(canvas + "Hair colour", 0.95f);
    GoHome();
    int presentsInRooms = 0;
    // Counts a present whether it is still worn or lies about, as long as it is in a room. All
    // three have to turn up, and none twice.
    for (auto* thing : GameObject::FindAll<KTDraggableObject>())
        if (thing->GetName() == "My present" && thing->Above<KTRoom>()) ++presentsInRooms;
    EXPECT_EQ(presentsInRooms, int(presents.size()));
}

TEST_F(BuilderTest, WhoSitsStaysSeatedAndNobodyHidesAnother) {
    std::string chair = "Things/Hairdresser's chair/Seat";
    EnterMirror();
    GoHome();
    Put(Made()[0]->gameObject->Path(), chair);
    ASSERT_EQ(At<KTSocket>(chair)->Count(), 1);

    EnterMirror();
    Tap(canvas + "Hair colour", 0.95f);
    // The seated person and 12 twins make 13. The two visits below add one twin each, which gives
    // 15.
    for (int more = 0; more < 12; ++more) MakeTwin();
    GoHome();
    ASSERT_EQ(At<KTSocket>(chair)->Count(), 1);
    EXPECT_EQ(At<KTSocket>(chair)->FirstChild()->Get<KTECharacterController>()->charState(), CharState::Sitting);
    ASSERT_EQ(Made().size(), 13u);
    // Coming home twice more also tests places found when the salon is already crowded.
    for (int visits = 0; visits < 2; ++visits) {
        EnterMirror();
        MakeTwin();
        GoHome();
    }
    auto people = Made();
    ASSERT_EQ(people.size(), 15u);
    for (auto* person : people) {
        for (auto* neighbour : people) {
            if (person == neighbour) continue;
            // Compares each person with all the others, the seated one included, so that nobody
            // stands closer than 0.6 to another.
            EXPECT_GT(Distance(person->WorldPosition(), neighbour->WorldPosition()), 0.6f);
        }
    }
}

}  // namespace
