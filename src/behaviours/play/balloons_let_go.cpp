#include "behaviours/play/floating_balloon.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"

// Ceilings where balloons disappear, and elevators that don't take them along. Each knows its balloons by their kind.
namespace {

// A region, mostly under the ceiling. Balloons that touch it go back to the place where they came from.
class KTCBalloonDestroy : public KTBehaviour, public IContacts {
    COMPONENT(KTCBalloonDestroy, KTBehaviour)
    List<int> ids;  // kinds of balloons

    void OnTriggerEnter2D(Collider2D* collider) override {
        auto balloon = collider->Get<KTDraggableObject>();
        if (std::ranges::any_of(ids, [&](int kind) { return FloatingBalloon::IsOfKind(balloon, kind); }))
            balloon->DestroyMe();
    }
};
DESCRIBE(KTCBalloonDestroy, ids);

// Takes a balloon out of its socket. The balloon becomes a child of the floor at once, because a full one never lands.
// One that can't rise by itself stays where it is, or it would fall back into the elevator.
void FreeBalloon(KTDraggableObject* balloon, KTPlacementCollider* floor) {
    balloon->LeaveSocket();
    balloon->SetActive(true);
    balloon->BeginDrop();
    if (!balloon->Get<FloatingBalloon>()) {
        balloon->StopFalling();
        balloon->Physics()->SetKinematic(true);
        balloon->SetCurrentPlacementParent(floor);
    }
    KTUtilities::SetParent(balloon, floor->transform);
    balloon->OnAir(balloon);
}

// An elevator to which balloons can be tied. It lets all of them go at once.
class KTCElevatorBalloon : public KTBehaviour {
    COMPONENT(KTCElevatorBalloon, KTBehaviour)
    int id = 0;               // the kind of these balloons
    RComponent someCollider;  // the floor to which free balloons belong
    int order = 1000;         // the drawing order of free balloons; 0: as of all things at their height

    void RemoveBalloon() {
        auto floor = someCollider.GetTarget<KTPlacementCollider>();
        if (!floor) return;
        for (auto* balloon : gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) {
            auto socket = balloon->CurrentSocketParent();
            bool isTiedHere = !socket || socket->transform->Parent() == transform;
            if (!isTiedHere || !FloatingBalloon::IsOfKind(balloon, id)) continue;
            FreeBalloon(balloon, floor.get());
            if (order != 0) balloon->UpdateSorting(order, SpriteLayer::S_INTERACTIVE);
        }
    }
};
DESCRIBE(KTCElevatorBalloon, id, someCollider, order).ContentOnly({"order"});
METHODS(KTCElevatorBalloon, RemoveBalloon);

// The cabin of an elevator that takes no balloons along. When a button is pressed, the balloons stay in the room that
// is shown.
class KTCRemoveElevatorBallon : public KTBehaviour {
    COMPONENT(KTCRemoveElevatorBallon, KTBehaviour)
    int ballonID = 0;                // the kind of these balloons
    List<std::string> roomnames;     // each contains the name of a room
    List<RComponent> roomcolliders;  // the floor of each of these rooms
    bool hasButtons = false;
    List<RComponent> elevatorButtons;

    void WhenLoaded() override {
        for (auto* socket : gameObject->AllOwn<KTSocket>(Inactive::Include)) {
            for (auto& balloon : std::vector(socket->DraggablesList())) HandleRecieve(balloon);
            Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        }
        if (!hasButtons) return;
        for (auto& elevatorButton : elevatorButtons) {
            if (auto button = elevatorButton.GetTarget<KTClickableObject>())
                Listen(button->OnPointerDown, &Self::HandleClick);
        }
    }

  private:
    void HandleClick() {
        for (auto* floor : gameObject->AllWithin<KTPlacementCollider>(Inactive::Include)) {
            for (auto* thing : floor->gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) HandleRecieve(thing);
        }
    }

    void HandleRecieve(KTDraggableObject* balloon) {
        auto& camera = KTCameraManager::Instance();
        bool isUnclear = roomnames.empty() || roomnames.size() != roomcolliders.size();  // which floor is whose
        if (!camera || isUnclear) {
            LogWarning(camera ? "empty list" : "no camera", this);
            return;
        }
        if (!FloatingBalloon::IsOfKind(balloon, ballonID)) return;
        const std::string& room = camera->CurrentRoom()->RoomName;
        for (size_t i = 0; i < roomnames.size(); ++i) {
            if (roomnames[i].find(room) == std::string::npos) continue;
            auto floor = roomcolliders[i].GetTarget<KTPlacementCollider>();
            if (!floor) return;
            LogInfo("found " + GetName() + " remove to" + floor->GetName(), this);
            FreeBalloon(balloon, floor.get());
            return;
        }
    }
};
DESCRIBE(KTCRemoveElevatorBallon, ballonID, roomnames, roomcolliders, hasButtons, elevatorButtons);

}  // namespace
