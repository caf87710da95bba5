/*
 * Keeps a list of the marked parts and switches them off and on again for scripts that need the
 * screen.
 */
#include "core/basics/user_interface.h"

#include "engine/ui/canvas.h"

DESCRIBE(KTUserInterface).NotSaved();

List<KTUserInterface*> KTUserInterface::interfaces;

// A hidden canvas only becomes invisible and keeps working. Any other part is switched off.
static bool SetShown(KTUserInterface* piece, bool shown) {
    auto canvas = piece->Get<Canvas>();
    // False means that nothing changed. So HideOthers lists only parts that it hid itself, and
    // Show doesn't reveal those that were hidden before.
    if (shown == (canvas ? canvas->Enabled() : piece->gameObject->ActiveSelf())) return false;
    if (canvas)
        canvas->SetEnabled(shown);
    else
        piece->gameObject->SetActive(shown);
    return true;
}

void KTUserInterface::HideOthers(List<Ref<KTUserInterface>>& hidden, const KTUserInterface* visible) {
    // Goes through a copy, because switching a part off can run code that makes or destroys parts
    // and so changes the list.
    for (auto* piece : std::vector(interfaces))
        if (piece != visible && SetShown(piece, false)) hidden.push_back(piece);
}

void KTUserInterface::Show(List<Ref<KTUserInterface>>& hidden) {
    for (auto& piece : std::exchange(hidden, {}))
        if (piece) SetShown(piece, true);
}
