/*
 * Switches a thing between three looks: lying, in a hand, or before somebody's eyes. The tag of
 * the socket that receives it picks the look, and a touch or leaving the socket brings back the
 * lying one. All of this goes through ShowOnly, which also ends the blinking.
 */
#include "behaviours/toolkit/lists.h"
#include "core/script.h"
#include "engine/animate/animator.h"

namespace {

// Binoculars. Before somebody's eyes they show the eyes large, and the eyes blink.
class KTEBinocular : public KTInteractive {
    COMPONENT(KTEBinocular, KTInteractive)
    KTSocketTag inGlassSocket, inHandLeftSocket, inHandRightSocket;
    Ref<Transform> disableThis, enableThis;  // while it isn't before the eyes, and while it is
    Ref<Transform> lying, inhand;

    void OnPointerDown(Vector2) override { ShowLying(); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        bool isHeld =
            socket->socketTag == inHandLeftSocket.socketTag || socket->socketTag == inHandRightSocket.socketTag;
        if (socket->socketTag == inGlassSocket.socketTag)
            ShowAtEyes();
        else if (isHeld)
            ShowHeld();
    }

    void OnRemovedFromSocket(KTSocket*) override { ShowLying(); }

  private:
    void ShowLying() { ShowOnly({lying, disableThis}); }
    void ShowHeld() { ShowOnly({inhand}); }
    void ShowAtEyes() {
        ShowOnly({lying, enableThis});
        // Must come after ShowOnly, which cancels Blinking and would end this timer at once.
        Every(4, 5, &Self::Blinking);
    }

    void ShowOnly(const List<Ref<Transform>>& looks) {
        CancelAfter(&Self::Blinking);
        // Goes through all four parts, so a part that isn't listed gets hidden: ShowHeld leaves
        // only inhand.
        for (auto& look : {inhand, lying, enableThis, disableThis}) SetShown(look, IsListed(looks, look));
    }

    void Blinking() {
        if (auto eyes = GetFrom<Animator>(enableThis)) eyes->Play("Blinking");
    }
};
DESCRIBE(KTEBinocular, inGlassSocket, inHandLeftSocket, inHandRightSocket, disableThis, enableThis, lying, inhand);

}  // namespace
