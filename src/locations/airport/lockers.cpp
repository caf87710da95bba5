#include "behaviours/doors/door_follower.h"
#include "locations/airport/luggage.h"

// Lockers and other doors with something behind them.
namespace {

// A luggage cabinet, in which bags are 15 percent smaller. Things that are too wide fall out; things that are too high
// fall out, too, but not suitcases.
class KTCAirportBaggageSocket : public KTResponse {
    COMPONENT(KTCAirportBaggageSocket, KTResponse)
    static constexpr float kSmaller = 0.85f;

    void OnReceivedObject(KTDraggableObject* bag) override {
        bool wasShrunkBefore = KTSocket::isQuiet && bag->Scale() != Vector2(1, 1);  // in here, before a restart
        if (!wasShrunkBefore) ScaleBag(bag, bag->Scale() * kSmaller);
        Vector2 size = bag->Physics()->DraggableCollider()->GetBounds().Size();
        Vector2 room = Socket()->Collider()->GetBounds().Size();
        bool isTooHigh = size.y > room.y && !IsSuitcase(bag);
        if (size.x > room.x || isTooHigh) Socket()->Discard(bag);
    }

    void OnRemovedObject(KTDraggableObject* bag) override {
        ScaleBag(bag, {1, 1});
        bag->SetLocalRotation(0);
    }

  private:
    static void ScaleBag(KTDraggableObject* bag, Vector2 scale) {
        bag->SetScale(scale);
        bag->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTCAirportBaggageSocket);

// The thing behind a door is shown only while the door is open.
class KTCAirportActivateWhileOpenADoor : public DoorFollower {
    COMPONENT(KTCAirportActivateWhileOpenADoor, DoorFollower)
    Ref<GameObject> whatToDeactivate;

  private:
    void Follow(bool isOpen) override { whatToDeactivate->SetActive(isOpen); }
};
DESCRIBE(KTCAirportActivateWhileOpenADoor, whatToDeactivate).NotSaved();

}  // namespace
