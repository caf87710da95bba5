/*
 * Opens a room with a girl, a man and a bed, and drives the bubble of portraits by which a
 * person's mood is chosen. Taps or a direct HandleBegin open a bubble, a press on a portrait sets
 * the mood, and the tests then check the face, the bubble's parent and what is left of it. Further
 * cases cover a bubble left alone, one open during a save, one whose owner is destroyed, and one
 * whose owner falls asleep. Objects have to be looked up again after OpenAgain.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "core/objects/clickable.h"
#include "engine/scene/content.h"
#include "visit.h"

namespace {

struct MoodsTest : Visit {
    void SetUp() override {
        // The girl stands left of the middle and Father right of it, so the tests can tell to
        // which side a bubble opens: to larger x for her, to smaller x for him.
        Open(R"({"use": "people/Girl", "at": [-4, 1]}, {"use": "people/Man", "name": "Father", "at": [5, 1]},
                {"use": "Bed", "at": [0, 2.4]})");
        girl = At<KTECharacterController>("Girl")->Face();
        father = At<KTECharacterController>("Father")->Face();
    }

    // Holds each press for two frames and leaves one frame after each release, so that the second
    // tap counts as a press of its own.
    static void TapTwice(const std::string& person) {
        Show(At(person)->transform);
        for (int taps = 0; taps < 2; ++taps) {
            Press(Place(person) + Vector2(0, 1));
            Frame::Advance(2);
            Release();
            Frame::Advance();
        }
    }

    static GameObject* Bubble(const Ref<KTEEmotions>& face) { return face->emotionsObjects.objectUI.get(); }
    // The mood is the index into the list, so the order of the positions has to match the mood
    // values.
    static Vector2 Portrait(const Ref<KTEEmotions>& face, int mood) {
        return face->emotionsObjects.postitions[mood]->Position();
    }

    Ref<KTEEmotions> girl, father;
};

TEST_F(MoodsTest, AreChosenFromPortraitsAfterTwoTaps) {
    TapTwice("Girl");
    Wait(1.2f);
    ASSERT_TRUE(Bubble(girl)->ActiveInHierarchy());
    EXPECT_GT(Bubble(girl)->transform->Position().x, girl->WorldPosition().x) << "it opens towards the middle";
    EXPECT_EQ(girl->CurrentMood(), KTEEmotions::Normal);
    // Compares pixels, not names: two portraits with the same picture would fall together in the
    // set and give fewer than six.
    std::set<std::vector<uint8_t>> faces;
    for (auto* portrait : Bubble(girl)->AllWithin<SpriteRenderer>())
        if (portrait->GetName() == "Portrait") faces.insert(portrait->GetSprite()->texture->Pixels());
    EXPECT_EQ(faces.size(), 6u) << "each shows another mood";

    father->HandleBegin();
    EXPECT_FALSE(father->IsActive()) << "one is enough";

    Press(Portrait(girl, KTEEmotions::Sad));
    Release();
    EXPECT_EQ(girl->CurrentMood(), KTEEmotions::Sad);
    EXPECT_TRUE(girl->cry->Enabled());
    Wait(0.5f);
    EXPECT_FALSE(Bubble(girl)->ActiveSelf());
    EXPECT_TRUE(Bubble(girl)->transform->IsWithin(girl->transform));
    // The bubble is inactive by now, so the search has to include inactive objects.
    EXPECT_EQ(Bubble(girl)->AllWithin<SpriteRenderer>(Inactive::Include).size(), 1u) << "the portraits are gone";
}

// Content of other towns has the bubble's touch area on the face.
TEST_F(MoodsTest, AreChosenWhereOnlyTheFaceHasATouchArea) {
    // Created asleep so that the touch area is moved from the bubble to the face before WakeUp
    // starts the scripts.
    auto* cradle = GameObject::CreateAsleep("Cradle", At("Girl")->transform->Parent().get());
    auto face = Instantiate(Content::Template("people/Boy"), cradle->transform)->Within<KTEEmotions>(Inactive::Include);
    auto* area = face->gameObject->Add<BoxCollider2D>();
    area->SetTrigger(true);
    area->SetSize({5, 3.5f});
    face->gameObject->Add<KTClickableObject>();
    face->spriteCollider = area;
    DestroyNow(Bubble(face)->Get<KTClickableObject>());
    DestroyNow(Bubble(face)->Get<BoxCollider2D>());
    DestroyNow(Bubble(face)->Get<SortingGroup>());
    cradle->WakeUp();
    Wait(0.2f);
    face->HandleBegin();
    Wait(1.2f);
    Press(Portrait(face, KTEEmotions::Sad));
    Release();
    EXPECT_EQ(face->CurrentMood(), KTEEmotions::Sad);
}

TEST_F(MoodsTest, AreChosenAlsoBeforeABed) {
    At<KTDraggableObject>("Girl")->SetCurrentSocketParent(At<KTSocket>("Bed/Mattress"));  // her state before a touch
    // Only the socket is set and she isn't asleep, so the bed alone mustn't keep the bubble shut.
    girl->HandleBegin();
    EXPECT_TRUE(girl->IsActive());
}

TEST_F(MoodsTest, TheBubbleClosesByItselfAndForASave) {
    TapTwice("Father");
    Wait(1.2f);
    EXPECT_LT(Bubble(father)->transform->Position().x, father->WorldPosition().x);
    Wait(3.5f);
    EXPECT_FALSE(Bubble(father)->ActiveSelf());

    TapTwice("Father");
    Wait(1.2f);
    ASSERT_TRUE(father->IsActive());
    // The bubble is open while the room is saved, yet it has to come back under the face and open
    // again.
    OpenAgain();
    father = At<KTECharacterController>("Father")->Face();
    ASSERT_TRUE(Bubble(father));
    EXPECT_TRUE(Bubble(father)->transform->IsWithin(father->transform));
    TapTwice("Father");
    Wait(1.2f);
    EXPECT_TRUE(father->IsActive());
    DestroyNow(At("Father"));
    Frame::Advance(3);
    for (auto* left : GameObject::FindAll<KTClickableObject>()) EXPECT_NE(left->GetName(), "Moods");
}

TEST_F(MoodsTest, WhoIsSavedInAFallIsntStartledForEver) {
    Take("Girl");
    CarryTo(Vector2(-4, 6));
    Release();
    // Opens the room again the moment she looks surprised, so that this mood is the one at the
    // time of the save.
    WaitUntil([&] { return girl->CurrentMood() == KTEEmotions::Surprise; }, 2);
    OpenAgain();
    Wait(2);
    EXPECT_EQ(At<KTECharacterController>("Girl")->Face()->CurrentMood(), KTEEmotions::Normal);
}

TEST_F(MoodsTest, WhoSleepsHasNone) {
    TapTwice("Girl");
    Wait(1.2f);
    // Her bubble is still open here: falling asleep has to close it, and the next HandleBegin must
    // not open another.
    Put("Girl", Middle("Bed"));
    auto sleeper = girl->Above<KTECharacterController>();
    ASSERT_EQ(sleeper->charState(), CharState::Sleeping);
    EXPECT_FALSE(girl->IsActive());
    girl->HandleBegin();
    EXPECT_FALSE(girl->IsActive());
}

}  // namespace
