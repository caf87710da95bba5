/*
 * Finds the interface named OverlayCanvas in the shared list, and switches its canvas together
 * with the hearts bar.
 */
#include "behaviours/town/menus.h"

#include "core/script.h"
#include "engine/ui/canvas.h"

KTUserInterface* FindOverlayCanvas() {
    for (auto* piece : KTUserInterface::interfaces)
        if (piece->gameObject->name == "OverlayCanvas") return piece;
    return nullptr;
}

void ShowMenus(const Ref<KTHeartsUI>& hearts, const Ref<KTUserInterface>& canvas, bool on) {
    SetShown(hearts, on);
    // Only the Canvas component is switched, not its object.
    if (auto shown = GetFrom<Canvas>(canvas)) shown->SetEnabled(on);
}
