/*
 * Hides the active pieces of the interface except one, and later shows the same ones again from
 * the list that hiding them returned.
 */
#include "ui/user_interface.h"

#include "engine/scene/game_object.h"

DESCRIBE(KTUserInterface)
.NotSaved();

std::vector<KTUserInterface*> KTUserInterface::interfaces;

std::vector<Ref<KTUserInterface>> KTUserInterface::HideOthers(const KTUserInterface* mine) {
    std::vector<Ref<KTUserInterface>> hidden;
    // Walks over a copy, so the loop holds even if hiding a piece changes the list.
    for (auto* piece : std::vector(interfaces))
        if (piece != mine && piece->gameObject->ActiveSelf())
            piece->gameObject->SetActive(false), hidden.push_back(piece);
    return hidden;
}

void KTUserInterface::Show(std::vector<Ref<KTUserInterface>>& hidden) {
    for (auto& piece : std::exchange(hidden, {}))
        if (piece) piece->gameObject->SetActive(true);
}
