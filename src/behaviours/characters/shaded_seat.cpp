/*
 * Darkens the person on a seat by exchanging the materials of their pictures, and gives the old
 * ones back when they leave. Darken runs after a delay, so it checks again that the guest is still
 * there. The list of darkened pictures also shows whether the work has been done.
 */
#include "behaviours/characters/shaded_seat.h"

#include "behaviours/characters/emotions.h"
#include "behaviours/characters/hands.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/camera_manager.h"
#include "engine/draw/material.h"

DESCRIBE(ShadedSeat);

void ShadedSeat::WhenLoaded() {
    auto guest = Socket()->FirstChild();
    if (guest && darkenedPictures.empty()) OnReceivedObject(guest);
}

void ShadedSeat::OnReceivedObject(KTDraggableObject* guest) {
    // Clears what is left of an earlier guest, including a Darken that is still due, before the
    // new one is stored.
    OnRemovedObject(nullptr);
    characterInSocket = guest->Get<KTECharacterController>();
    if (characterInSocket) After(Delay(), &Self::Darken);
}

void ShadedSeat::OnRemovedObject(KTDraggableObject*) {
    CancelAfter(&Self::Darken);
    Lighten();
    if (!characterInSocket) return;
    if (ClosesHands())
        for (auto& hand : characterInSocket->Hands()) SetHandOpen(hand, true, this);
    characterInSocket = nullptr;
}

void ShadedSeat::Darken() {
    // Meanwhile the guest may have moved to another socket, and a second run would remember the
    // dark material as the original.
    if (!characterInSocket || !darkenedPictures.empty() || characterInSocket->Above<KTSocket>() != Socket()) return;
    for (auto* picture : characterInSocket->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) {
        if (picture->Above<KTEEmotions>()) continue;
        darkenedPictures.emplace_back(picture, picture->SharedMaterial());
        picture->SetSharedMaterial(shader);
    }
    if (ClosesHands())
        for (auto& hand : characterInSocket->Hands()) worn.Close(hand);
    auto touched = KTCameraManager::Instance()->GetCurrentObjects();  // a finger may be taking a worn thing now
    for (auto* socket : characterInSocket->gameObject->AllWithin<KTSocket>()) {
        for (auto& thing : socket->DraggablesList())
            if (!IsListed(touched, static_cast<IInput*>(thing.get()))) worn.CloseAll(thing);
    }
}

void ShadedSeat::Lighten() {
    worn.Open();
    // Emptying the list first makes a second call harmless. Pictures destroyed in the meantime are
    // skipped.
    for (auto& [picture, material] : std::exchange(darkenedPictures, {}))
        if (picture) picture->SetSharedMaterial(material);
}

namespace {

// A seat in the shade. People on it can still take things.
class KTEShadingCharacters : public ShadedSeat {
    COMPONENT(KTEShadingCharacters, ShadedSeat)
};
DESCRIBE(KTEShadingCharacters, shader).NotSaved();

}  // namespace
