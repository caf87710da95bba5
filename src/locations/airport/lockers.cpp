#include "behaviours/doors/door_follower.h"
#include "locations/airport/luggage.h"

// Lockers, trolleys and other places for luggage, and what is hidden behind a door.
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
        if (size.x <= room.x && !isTooHigh) return;
        auto* tag = bag->CurrentSocketTag();
        float turn = tag ? tag->rotate : 0;
        Socket()->Discard(bag);
        bag->SetWorldRotation(turn);  // it falls as it lay in here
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
    void Follow(bool isOpen) override { SetShown(whatToDeactivate, isOpen); }
};
DESCRIBE(KTCAirportActivateWhileOpenADoor, whatToDeactivate).NotSaved();

// Turns each thing by the angle for its name. If several names fit, the last one counts; if none fits, it is refused.
class KTCAirportRotateInSocketByName : public KTResponse {
    COMPONENT(KTCAirportRotateInSocketByName, KTResponse)
    List<std::string> namesList;
    List<float> rotateList;  // in the same order

    bool Refuses(KTDraggableObject* thing) override { return !AngleOf(thing); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (auto* angle = AngleOf(thing)) thing->SetWorldRotation(*angle);
    }

  private:
    const float* AngleOf(const KTDraggableObject* thing) const {
        for (size_t i = std::min(namesList.size(), rotateList.size()); i-- > 0;)
            if (NameContains(thing, namesList[i])) return &rotateList[i];
        return nullptr;
    }
};
DESCRIBE(KTCAirportRotateInSocketByName, namesList, rotateList);

// Things with this name can have any size. All other things must be smaller than the socket.
class KTCAirportOnBeforeReceiveByName : public KTResponse {
    COMPONENT(KTCAirportOnBeforeReceiveByName, KTResponse)
    std::string nameToReceive;

    void WhenLoaded() override { SetRefusesBigger(false); }
    void OnDraggableEnterOverMe(KTDraggableObject* thing, Vector2) override {
        SetRefusesBigger(!NameContains(thing, nameToReceive, Letters::AnyCase));
    }

    void OnDraggableExitOverMe(KTDraggableObject*, Vector2) override { SetRefusesBigger(false); }

  private:
    void SetRefusesBigger(bool on) { Socket()->RemoveIfDraggableIsBigger = on; }
};
DESCRIBE(KTCAirportOnBeforeReceiveByName, nameToReceive);

}  // namespace
