#include "behaviours/characters/hands_free_seat.h"

#include "behaviours/characters/hands.h"
#include "core/objects/touch_lock.h"

DESCRIBE(HandsFreeSeat);

void HandsFreeSeat::CloseHands(KTECharacterController* who, bool close) {
    for (auto& hand : {who->socketData.leftHand, who->socketData.rightHand}) OpenHand(hand, !close, this);
}

void HandsFreeSeat::Watch(const Ref<KTSocket>& seat) {
    if (!seat) return;
    Listen(seat->OnReceivedObject, &Self::HandleSit);
    Listen(seat->OnRemovedObject, &Self::HandleStand);
    for (auto& who : std::vector(seat->DraggablesList())) HandleSit(nullptr, who);
}

void HandsFreeSeat::HandleSit(Object*, KTDraggableObject* guest) {
    auto who = guest->Get<KTECharacterController>();
    if (!who) return;
    HandleStand(nullptr, guest);  // after a pause the socket reports the guest again
    CloseHands(who, true);
    Listen(who->OnBecameVisible, &Self::HandleSeen);
    Listen(who->OnBecameInvisible, &Self::HandleHidden);
}

void HandsFreeSeat::HandleStand(Object*, KTDraggableObject* guest) {
    auto who = guest->Get<KTECharacterController>();
    if (!who) return;
    CloseHands(who, false);
    Unlisten(who->OnBecameVisible, &Self::HandleSeen);
    Unlisten(who->OnBecameInvisible, &Self::HandleHidden);
}

namespace {

// A seat that hides people's hands, for example behind a counter or a car's door. The hands keep their things and take
// no new ones.
class HiddenHands : public HandsFreeSeat {
    COMPONENT(HiddenHands, HandsFreeSeat)
    void WhenLoaded() override { Watch(Get<KTSocket>()); }

  protected:
    void CloseHands(KTECharacterController* who, bool close) override {
        auto& lock = hands[who];
        lock.Open();
        if (!close) return;
        for (auto& hand : {who->socketData.leftHand, who->socketData.rightHand}) lock.Close(hand);
    }

  private:
    std::map<const KTECharacterController*, TouchLock> hands;
};
DESCRIBE(HiddenHands)
.NotSaved();

// A seat on which people need both hands, so the hands drop their things.
class KTCCharHandDisabler : public HandsFreeSeat {
    COMPONENT(KTCCharHandDisabler, HandsFreeSeat)
    Ref<KTSocket> socket;
    void WhenLoaded() override { Watch(socket); }
};
DESCRIBE(KTCCharHandDisabler, socket);

}  // namespace
