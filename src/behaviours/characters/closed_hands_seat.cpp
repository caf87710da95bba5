#include "behaviours/characters/closed_hands_seat.h"

#include "behaviours/characters/hands.h"
#include "core/basics/touch_lock.h"

DESCRIBE(ClosedHandsSeat);

void ClosedHandsSeat::SetHandsClosed(KTECharacterController* person, bool areClosed) {
    for (auto& hand : person->Hands()) SetHandOpen(hand, !areClosed, this);
}

void ClosedHandsSeat::Watch(const Ref<KTSocket>& seat) {
    if (!seat) return;
    Listen(seat->OnReceivedObject, &Self::HandleSit);
    Listen(seat->OnRemovedObject, &Self::HandleStand);
    Listen(seat->OnGuestSeen, &Self::HandleSit);
    Listen(seat->OnGuestHidden, &Self::HandleStand);
    for (auto& guest : std::vector(seat->DraggablesList())) HandleSit(guest);
}

void ClosedHandsSeat::HandleSit(KTDraggableObject* guest) {
    HandleStand(guest);  // after a pause the socket reports the guest again
    if (auto person = guest->Get<KTECharacterController>()) SetHandsClosed(person, true);
}

void ClosedHandsSeat::HandleStand(KTDraggableObject* guest) {
    if (auto person = guest->Get<KTECharacterController>()) SetHandsClosed(person, false);
}

namespace {

// A seat that hides people's hands, for example behind a counter or a car's door. The hands keep their things and take
// no new ones.
class HiddenHands : public ClosedHandsSeat {
    COMPONENT(HiddenHands, ClosedHandsSeat)
    void WhenLoaded() override { Watch(Get<KTSocket>()); }

  protected:
    void SetHandsClosed(KTECharacterController* person, bool areClosed) override {
        auto& lock = handLocksByOwnerId[person->InstanceID()];
        lock.Open();
        if (!areClosed) return;
        for (auto& hand : person->Hands()) lock.Close(hand);
    }

  private:
    std::map<int, TouchLock> handLocksByOwnerId;
};
DESCRIBE(HiddenHands).NotSaved();

// A seat on which people need both hands, so the hands drop their things.
class KTCCharHandDisabler : public ClosedHandsSeat {
    COMPONENT(KTCCharHandDisabler, ClosedHandsSeat)
    Ref<KTSocket> socket;
    void WhenLoaded() override { Watch(socket); }

  protected:
    void SetHandsClosed(KTECharacterController* person, bool areClosed) override {
        Super::SetHandsClosed(person, areClosed);
        if (areClosed) return;
        for (auto& hand : person->Hands())
            if (hand) hand->maxAcceptedItems = 1;  // content may have hands that take nothing until now
    }
};
DESCRIBE(KTCCharHandDisabler, socket);

}  // namespace
