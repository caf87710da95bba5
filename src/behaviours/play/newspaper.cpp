/*
 * Switches a newspaper between three looks and closes the reader's hands while it is read. The tag
 * of the socket decides: ShowFor compares it with the paper's own tags and shows the matching
 * look, or the lying one if none fits. Hovering over a socket changes just the look and may play a
 * sound; the hands close when the socket receives the paper and open when it is removed.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"
#include "core/script.h"

namespace {

// A newspaper. It looks different on the ground, in a hand, and while somebody reads it. Reading takes both hands.
class KTENewspaper : public KTInteractive {
    COMPONENT(KTENewspaper, KTInteractive)
    KTSocketTag inHandRightSock, inHandLeftSock, inAccessoriesSock;
    Ref<GameObject> lying, inHand, inAccessories;  // its looks

    void OnOverSocketEnter(KTSocket* socket) override {
        if (IsRead(socket)) PlaySound(inAccessoriesSock.enterClip);
        ShowFor(socket);
    }

    void OnOverSocketExit(KTSocket*) override { ShowFor(nullptr); }
    void OnPointerUp(Vector2) override {  // content may have put it into a hand with another look
        if (auto socket = Draggable()->CurrentSocketParent())
            OnOverSocketRecieve(socket);
        else
            SetLying();
    }
    void OnOverSocketRecieve(KTSocket* socket) override {
        // The look follows any socket, but the hands close only for reading.
        ShowFor(socket);
        if (IsRead(socket)) ToggleHands(socket, false);
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        // Null gives the lying look, while the socket it came from is still needed to tell whether
        // hands must open again.
        ShowFor(nullptr);
        if (IsRead(socket)) ToggleHands(socket, true);
    }

    void SetLying() { Show(0); }
    void SetInHand() { Show(1); }
    void SetInAccesories() { Show(2); }

  private:
    bool IsRead(const KTSocket* socket) const { return socket->socketTag == inAccessoriesSock.socketTag; }
    bool IsHeld(const KTSocket* socket) const {
        return socket->socketTag == inHandRightSock.socketTag || socket->socketTag == inHandLeftSock.socketTag;
    }

    void ShowFor(const KTSocket* socket) {
        if (socket && IsRead(socket))
            SetInAccesories();
        else if (socket && IsHeld(socket))
            SetInHand();
        else
            SetLying();
    }

    void Show(int look) {
        // The index follows this order: 0 is lying, 1 in a hand, 2 being read.
        ShowOnly({lying, inHand, inAccessories}, look);
        // Another look is another set of objects, so the colliders are brought up to date after
        // the switch.
        Draggable()->Physics()->UpdateColliders();
    }

    void ToggleHands(const KTSocket* socket, bool open) {
        auto reader = socket->Above<KTECharacterController>();
        // The socket need not belong to a character, and then there are no hands to change.
        if (!reader || !reader->Enabled()) return;
        SetHandOpen(reader->socketData.leftHand, open, this);
        SetHandOpen(reader->socketData.rightHand, open, this);
    }
};
DESCRIBE(KTENewspaper, inHandRightSock, inHandLeftSock, inAccessoriesSock, lying, inHand, inAccessories);
METHODS(KTENewspaper, SetLying, SetInHand, SetInAccesories);

WITHOUT_EFFECT(KTEBrochure, KTESafe);

}  // namespace
