#include "behaviours/food/egg.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/fill_in.h"
#include "core/objects/hovering.h"

namespace {

// A fork. It takes pieces of a fried egg from a plate, and gives them to the person or pet at whose mouth it is held.
class KTEFork : public KTInteractive {
    COMPONENT(KTEFork, KTInteractive)
    Ref<Transform> egg;  // the piece on it
    KTSocketTag plateSocket;
    KTHoverTag charMouthHover, petMouthHover;

    void Start() override {
        if (!egg) {
            FillIn(egg, this);
            Empty();
        }
        Listen(Draggable()->OnDestroyEvent, &Self::Empty);
    }
    void OnOverSocketHold(KTSocket* socket) override {
        if (socket->socketTag == Food::kTrash) {
            Empty();
            return;
        }
        auto friedEgg = socket->socketTag == plateSocket.socketTag ? socket->Within<KTEEgg>() : nullptr;
        if (!friedEgg || !friedEgg->isCooked || egg->gameObject->ActiveSelf()) return;
        if (!TakeHoldTime(Draggable(), Food::kSocketSecond)) return;
        egg->gameObject->SetActive(true);
        friedEgg->ChangeState();
    }

    void OnOverHoverHold(KTHovering* hover) override {
        if (hover->hoverTag == charMouthHover.hoverTag || hover->hoverTag == petMouthHover.hoverTag) Empty();
    }

  private:
    void Empty() { egg->gameObject->SetActive(false); }
};
DESCRIBE(KTEFork, egg, plateSocket, charMouthHover, petMouthHover).NotSaved();

}  // namespace
