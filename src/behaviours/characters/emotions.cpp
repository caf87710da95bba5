/*
 * Draws a face for a mood number and remembers that number in lastEmotion, so that a later call
 * can show the same mood again. UpdateFace does the drawing, and Express adds the sound. Awake
 * enters the face in the shared list and makes it listen to its owner, whose falling asleep closes
 * the bubble and brings back the Normal mood.
 */
#include "behaviours/characters/emotions.h"

#include "behaviours/characters/character.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEEmotions, emotionsObjects, spriteCollider, selectClip, showUIClip,
                     UNUSED_FIELD(std::string, eyes, "OnCharacterController"), eyebrowsRenderer, cry, noseRenderer,
                     exterior, interior, UNUSED_FIELD(std::string, eyebrowsSpriteSetID),
                     UNUSED_FIELD(std::string, mouthSpriteSetID), angryEyebrow, normalEyebrow, sadEyebrow, offsetMouths,
                     offsetEyes, offsetTears, offsetEyebrows, offsetNose, datas, maskSprite);
METHODS(KTEEmotions, Personality, HandleBeginForced);
METHOD_AS(KTEEmotions, UpdateFace,
          [](KTEEmotions& face, std::optional<int> mood) { face.UpdateFace(mood.value_or(-1)); });
METHOD_AS(KTEEmotions, HandleBegin, [](KTEEmotions& face) { face.HandleBegin(); });
DESCRIBE(KTEEmotions::EmotionsObjects, objectUI, postitions);
DESCRIBE(KTEEmotions::EmotionData, exterior, interior, clip);

List<KTEEmotions*> KTEEmotions::emotions;

void KTEEmotions::Awake() {
    emotions.push_back(this);
    if (auto owner = Character()) Listen(owner->OnStateChanged, &Self::HandleCharacterStatehanged);
    if (emotionsObjects.objectUI) ListenForBubble();
}

void KTEEmotions::HandleCharacterStatehanged(CharState state) {
    if (state != CharState::Sleeping) return;
    StartClosing();
    UpdateFace(Normal);
}

// Learns the present mood from the mouth that the face already shows. When two moods share a
// mouth, the lower index counts.
void KTEEmotions::Start() {
    for (size_t i = 0; i < datas.size(); ++i) {
        if (interior && datas[i].interior == interior->GetSprite()) {
            lastEmotion = int(i);
            break;
        }
    }
    if (lastEmotion < 0) lastEmotion = Normal;  // for a mouth that belongs to no mood
}

Ref<KTECharacterController> KTEEmotions::Character() {
    if (!character) character = Above<KTECharacterController>();
    return character;
}

void KTEEmotions::UpdateFace(int index) {
    if (index == -1) index = lastEmotion;
    // Any index out of range becomes Normal, which is 2. A face with fewer than three entries in
    // datas doesn't have that one either, so the next line leaves it as it is.
    if (index < 0 || index >= int(datas.size())) index = Normal;
    if (index >= int(datas.size())) return;
    lastEmotion = index;
    if (interior) interior->SetSprite(datas[index].interior);
    if (exterior) exterior->SetSprite(datas[index].exterior);

    // The name of the mouth's picture decides about eyes and brows, not the index: content may give a face any mouths.
    std::string mouth = datas[index].interior ? datas[index].interior->GetName() : "";
    auto is = [&](const char* mood) { return mouth.find(mood) != std::string::npos; };
    if (auto owner = Character()) {
        owner->visualData.LaughingEyes(is("laugh"));
        // This comes after LaughingEyes, so that closing has the last word on a sleeper.
        if (owner->charState() == CharState::Sleeping) owner->visualData.CloseEyes();
    }
    // The later test wins: a mouth whose name contains both "angry" and "sad" gets the sad brows.
    auto eyebrow = normalEyebrow;
    if (is("angry")) eyebrow = angryEyebrow;
    if (is("sad")) eyebrow = sadEyebrow;
    if (eyebrowsRenderer) eyebrowsRenderer->SetSprite(eyebrow);
    if (cry) cry->SetEnabled(is("sad"));
}

void KTEEmotions::Express(int index) {
    UpdateFace(index);
    // Tests the index as it was passed, not the one UpdateFace settled on: Express(-1) redraws the
    // present mood silently.
    if (index >= 0 && index < int(datas.size())) PlaySound(datas[index].clip);
}

void KTEEmotions::Personality() {
    auto lift = [](const Ref<SpriteRenderer>& part, float usualHeight, float offset) {
        if (!part) return;
        part->transform->SetLocalPosition(PersonalityShifter(part->transform->LocalPosition(), usualHeight, offset));
    };
    lift(eyebrowsRenderer, 0.45f, offsetEyebrows);
    lift(noseRenderer, 0.2f, offsetNose);
    auto eyes = Character() ? Character()->visualData.eyesOpenRenderer : nullptr;
    if (cry && eyes) cry->transform->SetPosition(eyes->transform->Position() + Vector3(0, offsetTears));
}
