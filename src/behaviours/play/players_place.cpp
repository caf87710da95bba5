/*
 * Remembers the character who takes this place and listens to that character's hands until the
 * place is left. Arrivals, departures, loading, regrowth and hand changes that pass IsForGame lead
 * to Play, which a derived class fills in.
 */
#include "behaviours/play/players_place.h"

#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "core/persistence/sharing.h"

DESCRIBE(PlayersPlace);

bool PlayersPlace::HasPlayer() const {
    auto probe = character && !character->Draggable()->IsGrowingBack() ? character->Visibility() : nullptr;
    return probe && probe->isVisibleStatus != KTEVisibility::VisibleStatus::Invisible;
}

void PlayersPlace::Start() {
    Listen(KTSharing::Instance()->onAfterLoad, &Self::Play);
    Listen(Socket()->OnGrownBack, &Self::Play);
}

void PlayersPlace::OnReceivedObject(KTDraggableObject* player) {
    character = player->Get<KTECharacterController>();
    if (character) {
        for (auto& hand : character->Hands()) {
            Listen(hand->OnReceivedObject, &Self::HandleHandUpdate);
            Listen(hand->OnRemovedObject, &Self::HandleHandUpdate);
            Listen(hand->OnGrownBack, &Self::HandleHandUpdate);
        }
    }
    Play();
}

void PlayersPlace::OnRemovedObject(KTDraggableObject*) {
    if (character) {
        // Otherwise things put into the hands of somebody who has left would still call Play here.
        for (auto& hand : character->Hands()) {
            Unlisten(hand->OnReceivedObject, &Self::HandleHandUpdate);
            Unlisten(hand->OnRemovedObject, &Self::HandleHandUpdate);
            Unlisten(hand->OnGrownBack, &Self::HandleHandUpdate);
        }
    }
    // Cleared before Play, so that HasPlayer is already false when the derived class asks.
    character = nullptr;
    Play();
}
