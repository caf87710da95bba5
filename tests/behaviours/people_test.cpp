/*
 * Puts people from the templates into a bare town and checks how they sit, sleep, blink, answer a
 * tap, get dressed and hold things. The fixture creates them and lets a few frames pass, and then
 * the tests either move a finger with Press, Move, Release and Drag or call the sockets directly.
 * Effects show only after Frame::Advance, and the tests count 30 frames as a second. The last two
 * tests also lay people out in a grid, check the bounds of what they wear or hold, and save a
 * picture.
 */
#include <gtest/gtest.h>

#include "behaviours/characters/emotions.h"
#include "behaviours/wearables/clothing.h"
#include "core/game/utilities.h"
#include "core/town.h"
#include "engine/scene/content.h"

namespace {

using enum CharacterBodyType;
using enum CharState;

struct PeopleTest : testing::Test, Town {
    static GameObject* Place(const std::string& name, Vector2 place) {
        return Instantiate(Content::Template(name), Vector3(place));
    }

    // Three frames pass before the person is handed over, so its first updates are done when a
    // test starts to work with it.
    static KTECharacterController* Person(const std::string& name, Vector2 place) {
        auto* person = Place("people/" + name, place)->Get<KTECharacterController>().get();
        Frame::Advance(3);
        return person;
    }

    // The first child of the outfit socket counts as what is worn. A preview copy can hang there
    // as well, so tests that need the old outfit during a preview keep a pointer to it.
    static KTEClothing* Outfit(const KTECharacterController* person) {
        auto worn = person->socketData.outfit->FirstChild();
        return GetFrom<KTEClothing>(worn).get();
    }
};

TEST_F(PeopleTest, SitOnSeatsSleepInBedsAndWakeWhenTheyAreTaken) {
    auto* father = Person("Man", {-4, 1});
    auto* seat = Socket("Seat", {0, 2}, "Default\\CharSitArea");
    auto* bed = Socket("Bed", {6, 2}, "Default\\CharSleepAreaLeft");
    auto* cup = Place("Cup", {-8, 1})->Get<KTDraggableObject>().get();
    std::vector<std::pair<CharState, CharState>> told;  // state during OnSit, OnSleep or OnStand; state after it
    // The three events store the state in force while they run, and OnStateChanged then pairs it
    // with the new one. A pair of Standing and Sitting thus means that OnSit came while he still
    // stood.
    CharState before{};
    for (auto* event : {&father->OnSit, &father->OnSleep, &father->OnStand})
        event->Add(father, [&](Object*) { before = father->charState(); });
    father->OnStateChanged.Add(father, [&](CharState state) { told.emplace_back(before, state); });

    ASSERT_TRUE(father->socketData.leftHand->Receive(cup));
    Frame::Advance(20);
    EXPECT_EQ(PictureNameOf(Outfit(father)), "outfits/sweater/standing");
    Drag({-4, 2.2f}, {0, 2.5f});
    EXPECT_TRUE(seat->Contains(father->DraggableObject()));
    EXPECT_EQ(father->charState(), Sitting);
    EXPECT_EQ(PictureNameOf(Outfit(father)), "outfits/sweater/sitting");
    EXPECT_TRUE(father->socketData.leftHand->Contains(cup));

    // Sitting down has moved him, so the place to grab him is worked out from where he is now.
    Vector2 hips = father->WorldPosition() + Vector2(0, 1.2f);
    Drag(hips, Vector2(6, 2.5f));
    EXPECT_TRUE(bed->Contains(father->DraggableObject()));
    EXPECT_EQ(father->charState(), Sleeping);
    // Sitting left the cup in his hand, but lying down must empty it.
    EXPECT_FALSE(father->socketData.leftHand->Contains(cup));
    EXPECT_FALSE(father->visualData.AreEyesOpen());
    EXPECT_FALSE(Outfit(father)->gameObject->ActiveInHierarchy());
    // Twelve seconds are longer than the usual gap between two blinks, so a sleeper who went on
    // blinking would probably be caught here.
    Frame::Advance(30 * 12);
    EXPECT_FALSE(father->visualData.AreEyesOpen()) << "in its sleep";

    // Taking him out of the socket by hand doesn't replace the change of state, which is asked for
    // separately.
    bed->Remove(father->DraggableObject());
    father->ChangeToStanding();
    EXPECT_EQ(PictureNameOf(Outfit(father)), "outfits/sweater/standing");
    EXPECT_TRUE(father->visualData.AreEyesOpen());
    // The way from the seat to the bed takes three changes: he stands up, sits once more and only
    // then sleeps. With the first sitting down and the last getting up, that makes five pairs.
    std::vector<std::pair<CharState, CharState>> expected = {
        {Standing, Sitting}, {Sitting, Standing}, {Standing, Sitting}, {Sitting, Sleeping}, {Sleeping, Standing}};
    EXPECT_EQ(told, expected);
}

TEST_F(PeopleTest, AreTakenByTheirHair) {
    auto* girl = Person("Girl", {0, 1});
    auto takenAt = [&](float x) {
        return KTCameraManager::Instance()->GetObjectAtPosition(girl->WorldPosition() + Vector2(x, 1.4f));
    };
    // With side at -1 and 1, the points lie 0.85 to the left and right of her, which must hit, and
    // then 1.3, which must miss. The area for touching may be neither too narrow nor too wide.
    for (float side : {-1.f, 1.f}) {
        EXPECT_EQ(takenAt(side * 0.85f), girl->DraggableObject().get()) << "by her bunches";
        EXPECT_FALSE(takenAt(side * 1.3f)) << "beside them";
    }
}

TEST_F(PeopleTest, AnswerATap) {
    auto* boy = Person("Boy", {0, 1});
    auto says = [] {
        for (auto* sound : GameObject::FindAll<KTAudioController>())
            if (sound->IsPlaying() && sound->Source()->clip->name == "giggle") return true;
        return false;
    };
    Frame::Advance(5);
    Vector2 middle = boy->DraggableObject()->Physics()->DraggableCollider()->GetBounds().center;
    // Being dragged along by one unit is not a tap, so he must keep quiet.
    Drag(middle, middle + Vector2(1, 0));
    EXPECT_FALSE(says());
    // He now stands one unit further to the right, so the tap has to follow him. Press and Release
    // with no Move between them make a tap.
    Press(middle + Vector2(1, 0));
    Release();
    EXPECT_TRUE(says());
}

TEST_F(PeopleTest, BlinkUnlessTheirEyesAreLocked) {
    auto* girl = Person("Girl", {0, 1});
    auto blinks = [&](int seconds) {
        int count = 0;
        for (bool wereOpen = true; seconds * 30 > 0;) {
            for (int frame = 0; frame < seconds * 30; ++frame) {
                Frame::Advance();
                bool open = girl->visualData.AreEyesOpen();
                // Only the step from open to closed counts, so a blink that lasts several frames
                // is one blink: open, closed, closed, open adds 1.
                count += wereOpen && !open;
                wereOpen = open;
            }
            break;
        }
        return count;
    };
    int first = blinks(60);
    EXPECT_GE(first, 6);
    EXPECT_LE(first, 12);
    // Switching her off and on must not leave an extra round of blinking behind each time. Six
    // rounds at once, with at least 6 blinks a minute each, would give about 36 and break the
    // limit of 12.
    for (int i = 0; i < 5; ++i) {
        girl->SetActive(false);
        girl->SetActive(true);
    }
    EXPECT_LE(blinks(60), 12) << "switched on again, it blinks faster";
    // With true, the eyes are locked open, so not a single blink may follow in half a minute.
    girl->OpenCharacterEyes(true);
    EXPECT_EQ(blinks(30), 0);
}

TEST_F(PeopleTest, ChangeClothesUnderAFinger) {
    auto* mother = Person("Woman", {-3, 1});
    auto* romper = Place("wear/Romper", {3, 1})->Get<KTEClothing>().get();
    auto* sweater = Place("wear/Sweater", {0, 1})->Get<KTEClothing>().get();
    auto* dress = Outfit(mother);
    Frame::Advance(5);
    EXPECT_EQ(PictureNameOf(sweater), "wear/sweater");
    Vector2 chest = mother->WorldPosition() + Vector2(0, 1.2f);

    Press(sweater->WorldPosition() + Vector2(0, 0.3f));
    Move({0, 1.3f}, chest, 10);
    Frame::Advance(10);
    auto* shown = mother->socketData.outfit->transform;
    // The two children are the dress, still worn but with its picture off, and the copy of the
    // sweater.
    ASSERT_EQ(shown->ChildCount(), 2) << "a copy shows how it would look";
    EXPECT_FALSE(Picture(dress)->Enabled());
    // Carrying the sweater away without letting go must undo the preview completely: the copy goes
    // and the dress shows again.
    Move(chest, {0, 1.3f}, 10);
    Frame::Advance(3);
    EXPECT_EQ(shown->ChildCount(), 1);
    EXPECT_TRUE(Picture(dress)->Enabled());
    Move({0, 1.3f}, chest, 10);
    Release();
    Frame::Advance(20);
    EXPECT_EQ(Outfit(mother), sweater);
    EXPECT_EQ(shown->ChildCount(), 1);
    EXPECT_EQ(PictureNameOf(sweater), "outfits/sweater/standing");
    // Nothing of the preview may stick to the real sweater, so it has to be fully opaque.
    EXPECT_EQ(Picture(sweater)->GetColor().a, 1);
    EXPECT_EQ(PictureNameOf(dress), "wear/dress") << "what she wore lies folded on the floor";
    Frame::Advance(60);
    EXPECT_LT(dress->WorldPosition().y, 2.1f);
    // The dress can be picked up again only if its collider is switched on.
    EXPECT_TRUE(dress->DraggableObject()->Physics()->DraggableCollider()->Enabled());

    Drag(romper->WorldPosition() + Vector2(0, 0.2f), chest);
    EXPECT_EQ(Outfit(mother), sweater) << "a romper is for babies";
}

// The place where this body wears the thing, unless something is there already.
static KTSocket* PlaceFor(const KTECharacterController* person, KTDraggableObject* thing) {
    // Hands are left out because they would hold the thing and not wear it. A place is free if its
    // collider is on and nothing is in it, and the first free one whose tag the thing carries is
    // taken. With null, the caller keeps the thing for another person.
    for (auto* socket : person->gameObject->AllWithin<KTSocket>(Inactive::Include)) {
        bool isHand = socket == person->socketData.leftHand || socket == person->socketData.rightHand;
        bool isFree = socket->Collider()->Enabled() && socket->Count() == 0;
        if (!isHand && isFree && thing->ContainsTagType(socket->socketTag.name)) return socket;
    }
    return nullptr;
}

// Saves a picture in the build folder: all ages in both poses, with everything from templates/wear.
TEST_F(PeopleTest, ClothesFitEveryBodyInEveryPose) {
    std::vector<std::string> clothes, others;
    for (auto& name : Content::NamesIn("templates/wear", ".json")) {
        auto* thing = Content::Template("wear/" + name);
        bool isSeen = false;  // false for a mere pattern, which nobody wears
        for (auto* picture : thing->AllWithin<SpriteRenderer>(Inactive::Include)) isSeen |= bool(picture->GetSprite());
        // What has KTEClothing goes to the outfit socket in the first part, and the rest, such as
        // things for the head or feet, is spread over the other sockets in the second.
        if (isSeen) (thing->Get<KTEClothing>() ? clothes : others).push_back("wear/" + name);
    }
    ASSERT_GT(clothes.size(), 5u);
    constexpr float kLeft = -18, kRight = 34, kRow = 3.7f, kTop = 80;
    Vector2 place{kLeft, kTop};
    auto goOn = [&](float width) {
        // Moves on to the right and starts a new row once the edge is passed. With a width of 2.1,
        // the 25th person stands at 32.4, and the next would be at 34.5, beyond 34, so it starts
        // the row 3.7 below.
        if ((place.x += width) > kRight) place = {kLeft, place.y - kRow};
    };
    for (auto* name : {"Man", "Teenager", "Girl", "Baby"}) {
        for (auto& wear : clothes) {
            for (auto pose : {Standing, Sitting}) {
                auto* person = Person(name, place);
                auto* outfit = Place(wear, place)->Get<KTEClothing>().get();
                auto socket = person->socketData.outfit;
                // Both are removed at once and no place in the grid is used up, so clothes for
                // another body leave no gap in the picture.
                if (outfit->ShouldIgnoreSocket(socket)) {
                    DestroyNow(person->gameObject);
                    DestroyNow(outfit->gameObject);
                    continue;
                }
                // The person comes dressed, so the socket has to be emptied before it can take the
                // outfit to be tested.
                socket->RemoveAll();
                ASSERT_TRUE(socket->Receive(outfit->DraggableObject()));
                person->ChangeState(pose, true);
                Frame::Advance(20);
                auto* worn = Picture(outfit);
                auto* body = person->visualData.bodyRenderer.get();
                ASSERT_TRUE(worn) << wear << " on " << name;
                // The picture of an outfit must lie exactly over the body and have the same size,
                // in either pose. An outfit that is off in one pose fails here under its own name.
                EXPECT_LT(Distance(worn->transform->Position(), body->transform->Position()), 0.01f)
                    << PictureNameOf(outfit);
                EXPECT_LT(Distance(worn->GetBounds().Size(), body->GetBounds().Size()), 0.01f) << PictureNameOf(outfit);
                goOn(2.1f);
            }
        }
        // Each round dresses a new person in as much as there are places for. If three hats are
        // left, the first person wears one and the other two wait in later for the next rounds.
        for (auto left = others; !left.empty();) {
            std::vector<std::string> later;
            for (auto pose : {Standing, Sitting}) {
                auto* person = Person(name, place);
                if (auto shoes = person->socketData.shoes->FirstChild()) DestroyNow(shoes->gameObject);
                // The destroyed shoes would still count as an entry in the socket, and PlaceFor
                // would then not see it as free.
                person->socketData.shoes->RemoveNulls();
                // Measured barefoot and before dressing, so that the check below shows whether
                // shoes or the pose change the height at which the body rests.
                float ground = person->DraggableObject()->Physics()->SupportBottom();
                // Both poses go through the same list, so it is filled afresh for each and not
                // doubled.
                later.clear();
                for (auto& wear : left) {
                    auto* thing = Place(wear, place)->Get<KTDraggableObject>().get();
                    auto* socket = PlaceFor(person, thing);
                    if (socket) {
                        EXPECT_TRUE(socket->Receive(thing)) << wear << " on " << name;
                        EXPECT_TRUE(thing->transform->IsWithin(person->transform)) << wear << " on " << name;
                    } else {
                        later.push_back(wear);
                        DestroyNow(thing->gameObject);
                    }
                }
                // Each round has to use up at least one thing, otherwise the loop would never end.
                // When this fails, later is as long as left, so it has a front to name.
                ASSERT_LT(later.size(), left.size()) << later.front() << " is worn nowhere";
                person->ChangeState(pose, true);
                Frame::Advance(20);
                EXPECT_NEAR(person->DraggableObject()->Physics()->SupportBottom(), ground, 0.02f) << name;
                goOn(2.3f);
            }
            left = later;
        }
        place = {kLeft, place.y - kRow};
    }
    // The upper edge of the picture lies at 83.2, which is 3.2 above the first row, whatever the
    // number of rows. From its middle at 8, the width of 54 reaches from -19 to 35, one unit
    // beyond the grid on both sides.
    float height = kTop - place.y;
    Photograph("People", {8, kTop + 3.2f - height / 2}, {54, height}, 40);
}

// Saves a picture of it in the build folder.
TEST_F(PeopleTest, HeldThingsLeaveTheFaceFree) {
    constexpr float kLeft = -18, kTop = 60;
    Vector2 place{kLeft, kTop};
    for (auto* name : {"Man", "Teenager", "Girl", "Baby"}) {
        for (std::string toy :
             {"Cup", "Ball", "picnic/Cone", "tools/Broom", "salon/Doll", "pets/Cat", "pets/Dog", "people/Baby"}) {
            // A baby isn't asked to hold pets or another baby.
            if (name == std::string("Baby") && (toy.starts_with("pets/") || toy.starts_with("people/"))) continue;
            auto* person = Person(name, place);
            // The first hand stays full while the second gets its own copy, so both are tested on
            // one person.
            for (auto& hand : {person->socketData.leftHand, person->socketData.rightHand}) {
                auto* thing = Place(toy, place)->Get<KTDraggableObject>().get();
                Frame::Advance(2);
                ASSERT_TRUE(hand->Receive(thing));
                Frame::Advance(20);
                auto held = KTUtilities::CalculateBoundsFromRenderers(thing->Sprites()->gameObject);
                auto mouth = person->socketData.mouth->WorldPosition();
                if (toy == "tools/Broom") continue;  // its stick is narrow
                // A thing may reach above the mouth only if it is more than 0.3 to one side of it.
                // With the mouth at x = 0, one from 0.4 to 1 may be as tall as it likes, but one
                // from -0.2 to 0.2 must end below the mouth.
                bool isBeside = held.xMin() > mouth.x + 0.3f || held.xMax() < mouth.x - 0.3f;
                EXPECT_TRUE(isBeside || held.yMax() < mouth.y) << toy << " before the face of " << name;
            }
            place.x += 4.5f;
        }
        place = {kLeft, place.y - 3.7f};
    }
    // Eight things at steps of 4.5 reach from -18 to 13.5, and four rows go down from 60 to 48.9.
    // The picture covers -21 to 19 and 48 to 64, so it must grow if either list does.
    Photograph("Held things", {-1, kTop - 4}, {40, 16}, 40);
}

}  // namespace
