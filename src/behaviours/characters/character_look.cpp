/*
 * Changes hair colour, wig, face and shampoo through the renderers and sockets a person has, and
 * skips steps whose part is missing. For the face, Personality applies the layout for the pose,
 * then shifts mouth and eyes by the offsets of the face, and last brings mask and glasses to the
 * eyes. Shampoo is a copied particle system below the hair; hasShampooPS looks for it there
 * instead of reading a flag.
 */
#include "behaviours/characters/character_data_holder.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/wearables/head_items.h"
#include "core/script.h"
#include "engine/particles/particle_system.h"

// The look of a person: hair, face, and shampoo in the hair.

void KTECharacterController::ChangeHairColor(Color color) {
    if (visualData.hairRenderer) visualData.hairRenderer->SetColor(color);
}

void KTECharacterController::SetWigActive(bool isActive) { SetShown(socketData.wig, isActive); }

void KTECharacterController::HideCharacter() {
    // Set before the person goes inactive, so that a visibility change arriving meanwhile is
    // ignored. ShowCharacter clears it last for the same reason.
    forcedHidden = true;
    SetActive(false);
}

void KTECharacterController::ShowCharacter() {
    SetActive(true);
    forcedHidden = false;
}

// ---- face

Ref<KTEEmotions> KTECharacterController::Face(Inactive inactive) const { return Within<KTEEmotions>(inactive); }

// Shifts the parent in height only, which takes the part along and keeps its local offset.
static void MoveParent(const Ref<SpriteRenderer>& part, float worldY) {
    auto anchor = part ? part->transform->Parent() : nullptr;
    if (anchor) anchor->SetPosition({anchor->Position().x, worldY, anchor->Position().z});
}

static void SetLocalZ(Transform* part, float z) { part->SetLocalPosition({Vector2(part->LocalPosition()), z}); }

void KTECharacterController::MouthOffset(KTEEmotions* emotions) {
    if (!emotions || !socketData.mouth) return;
    // Adds to the present height: with an offset of 0.1, two calls without a new layout in between
    // raise the mouth by 0.2. So Personality applies the layout first.
    socketData.mouth->SetLocalPositionY(socketData.mouth->LocalPosition().y + emotions->offsetMouths);
    MoveParent(emotions->interior, socketData.mouth->WorldPosition().y);
}

void KTECharacterController::SetFaceRenderersPosition() {
    auto& mouth = socketData.mouth;
    if (mouth)
        if (auto box = mouth->Get<BoxCollider2D>()) box->SetOffset({});
    auto eyes = visualData.eyesOpenRenderer ? visualData.eyesOpenRenderer->transform->Parent() : nullptr;
    for (auto& socket : {socketData.mask, socketData.glasses})
        if (socket && eyes) socket->SetWorldPosition(eyes->Position());
    auto face = Face(Inactive::Include);
    if (!face) return;
    if (face->noseRenderer) {
        if (auto anchor = face->noseRenderer->transform->Parent()) anchor->SetLocalPosition({0, 0, -0.01f});
        // With the anchor at -0.01, the nose lies at -0.06 as seen from the anchor's parent, if
        // the anchor isn't scaled.
        SetLocalZ(face->noseRenderer->transform, -0.05f);
    }
    if (mouth) MoveParent(face->exterior, mouth->WorldPosition().y);
    if (face->exterior) SetLocalZ(face->exterior->transform->Parent(), -0.01f);
    for (auto& part : {face->eyebrowsRenderer, face->cry})
        if (part) SetLocalZ(part->transform, -0.01f);
}

void KTECharacterController::Personality() {
    auto& layout = KTECharacterDataHolder::Instance();
    if (layout) layout->GetData(this);
    auto face = Face();
    MouthOffset(face);
    if (!face || !visualData.eyesOpenRenderer) return;
    auto eyes = visualData.eyesOpenRenderer->transform;
    eyes->Parent()->SetLocalPosition(
        face->PersonalityShifter(eyes->LocalPosition(), face->GetEyesDefaultPosition(), face->offsetEyes));
    // The eyes' parent has just moved, so both sockets must be placed after it.
    for (auto& socket : {socketData.mask, socketData.glasses})
        if (socket) socket->SetWorldPosition(eyes->Parent()->Position());
}

// ---- shampoo

bool KTECharacterController::hasShampooPS() const {
    return visualData.hairRenderer && visualData.hairRenderer->Within<ParticleSystem>(Inactive::Include);
}

void KTECharacterController::addShampoo(const GameObject* bubbles, const Ref<AudioClip>& bubbleSound,
                                        float resetAfter) {
    if (!visualData.hairRenderer) return;
    auto* copy = Instantiate(bubbles, visualData.hairRenderer->transform);
    copy->hideFlags |= GameObject::DontSave;
    copy->transform->SetLocalPosition({});
    copy->SetActive(true);  // the template may be hidden in the room
    if (!shampooSound) shampooSound = LoopSound(bubbleSound);
    shampooSound.Play();
    auto particles = copy->Within<ParticleSystem>();
    // The shorter time wins: 10 seconds with particles that last 4 end after 4.
    if (particles) resetAfter = std::min(resetAfter, particles->duration);
    auto wigGroup = socketData.wig ? socketData.wig->SortingGroup() : nullptr;
    // One above the wig's order, so that the wig doesn't cover the bubbles.
    if (auto group = copy->Get<SortingGroup>(); group && wigGroup) group->SetSortingOrder(wigGroup->SortingOrder() + 1);
    Postpone(resetAfter, &KTECharacterController::removeShampooPS);
}

void KTECharacterController::removeShampooPS() {
    // Shampoo can also go early, when a hat, mask or wig is sorted. The timer must go with it, or
    // it would end the next shampoo too soon.
    CancelAfter(&Self::removeShampooPS);
    if (hasShampooPS()) Destroy(visualData.hairRenderer->Within<ParticleSystem>(Inactive::Include)->gameObject);
    shampooSound.Stop();
}
