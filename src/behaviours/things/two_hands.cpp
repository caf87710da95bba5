#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"

namespace {

// A thing that needs both hands: while one hand holds it, the other hand is empty and closed.
class KTETwoHandObject : public KTInteractive {
    COMPONENT(KTETwoHandObject, KTInteractive)
    void OnOverSocketRecieve(KTSocket* socket) override { SetHandOpen(OtherHand(socket), false, this); }
    void OnRemovedFromSocket(KTSocket* socket) override { SetHandOpen(OtherHand(socket), true, this); }

  private:
    static Ref<KTSocket> OtherHand(KTSocket* hand) {
        auto person = hand->Above<KTECharacterController>();
        if (!person) return nullptr;
        auto& hands = person->socketData;
        if (hand == hands.leftHand) return hands.rightHand;
        if (hand == hands.rightHand) return hands.leftHand;
        return nullptr;
    }
};
DESCRIBE(KTETwoHandObject).NotSaved();

}  // namespace
