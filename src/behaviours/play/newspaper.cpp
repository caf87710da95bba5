#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"

namespace {

// A newspaper. It looks different on the ground, in a hand, and while somebody reads it. Reading takes both hands.
class KTENewspaper : public KTInteractive {
    COMPONENT(KTENewspaper, KTInteractive)
    KTSocketTag inHandRightSock, inHandLeftSock, inAccessoriesSock;
    Ref<GameObject> lying, inHand, inAccessories;  // its looks

    void OnOverSocketEnter(Object*, KTSocket* socket) override {
        if (IsRead(socket)) PlaySound(inAccessoriesSock.enterClip);
        ShowFor(socket);
    }

    void OnOverSocketExit(Object*, KTSocket*) override { ShowFor(nullptr); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        ShowFor(socket);
        if (IsRead(socket)) ToggleHands(socket, false);
    }

    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        ShowFor(nullptr);
        if (IsRead(socket)) ToggleHands(socket, true);
    }

  private:
    bool IsRead(const KTSocket* socket) const { return socket->socketTag == inAccessoriesSock.socketTag; }
    bool IsHeld(const KTSocket* socket) const {
        return socket->socketTag == inHandRightSock.socketTag || socket->socketTag == inHandLeftSock.socketTag;
    }

    void ShowFor(const KTSocket* socket) {
        ShowOnly({lying, inHand, inAccessories}, !socket ? 0 : IsRead(socket) ? 2 : IsHeld(socket) ? 1 : 0);
        Draggable()->Physics()->UpdateDragCollider();
        Draggable()->Physics()->UpdateSupportCollider();
    }

    void ToggleHands(const KTSocket* socket, bool enable) {
        auto reader = socket->Above<KTECharacterController>();
        if (!reader || !reader->Enabled()) return;
        OpenHand(reader->socketData.leftHand, enable, this);
        OpenHand(reader->socketData.rightHand, enable, this);
    }
};
DESCRIBE(KTENewspaper, inHandRightSock, inHandLeftSock, inAccessoriesSock, lying, inHand, inAccessories);

}  // namespace
