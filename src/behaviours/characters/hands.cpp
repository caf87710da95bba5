#include "behaviours/characters/hands.h"

namespace {

// On a hand that is closed.
class ClosedHand : public KTBehaviour {
    COMPONENT(ClosedHand, KTBehaviour)
    std::vector<Ref<Object>> neededBy;
};
DESCRIBE(ClosedHand)
.NotSaved().NotPlaced("code makes it");

}  // namespace

void OpenHand(const Ref<KTSocket>& hand, bool open, Object* who) {
    if (!hand) return;
    Ref<ClosedHand> closed = hand->Get<ClosedHand>();
    if (!open) {
        if (!closed) closed = hand->gameObject->Add<ClosedHand>();
        std::erase(closed->neededBy, who);
        closed->neededBy.push_back(who);
        hand->DiscardAll();
    } else if (closed) {
        std::erase_if(closed->neededBy, [who](auto& other) { return !other || other == who; });
        if (!closed->neededBy.empty()) return;
        DestroyNow(closed);
    }
    hand->Collider()->SetEnabled(open);
}
