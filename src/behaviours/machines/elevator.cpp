#include "behaviours/machines/elevator.h"

#include "core/game/camera_manager.h"
#include "core/objects/placement.h"

DESCRIBE(Elevator);

void Elevator::WhenLoaded() {
    isOpen = false;
    SetFloor(false);
    Show(false);
}

bool Elevator::HasCabin() const { return CabinFloor() && Place() && CabinFloor()->Parent() == Place(); }

void Elevator::Fetch() {
    auto* floor = CabinFloor();
    if (!floor || HasCabin()) return;
    if (auto other = floor->Above<Elevator>()) other->Shut();
    floor->SetParent(Place());
    floor->SetLocalPosition({});
}

void Elevator::Open() {
    if (isOpen || !CabinFloor()) return;
    Fetch();
    isOpen = true;
    SetFloor(true);
    Show(true);
    PlayDoors(true);
    After(kStaysOpen, &Self::ShutInTime);
}

void Elevator::ShutInTime() {
    bool isBusy = KTCameraManager::Instance()->GetNumberOfInputs() > 0;  // somebody may be on the way in
    isBusy ? After(1, &Self::ShutInTime) : Shut();
}

void Elevator::Shut() {
    if (!std::exchange(isOpen, false)) return;
    CancelAfter(&Self::ShutInTime);
    SetFloor(false);
    Show(false);
    PlayDoors(false);
}

void Elevator::RideTo(Elevator* other) {
    if (!isOpen) return;
    Shut();
    next = other;
    After(kDoors, &Self::HandleShut);
}

void Elevator::HandleShut() {
    if (isOpen || !next) return;  // somebody was quicker
    next->Fetch();
    After(kRides, &Self::HandleArrived);
}

void Elevator::HandleArrived() {
    if (auto other = std::exchange(next, nullptr)) other->Open();
}

// Behind shut doors nothing new lands in the cabin; what stands there stays.
void Elevator::SetFloor(bool solid) {
    if (!HasCabin()) return;
    auto surface = CabinFloor()->Below<KTPlacementCollider>(Inactive::Include);
    if (!surface) return;
    surface->Collider()->SetEnabled(solid);
    if (solid) return;
    const float ground = surface->Collider()->GetBounds().Max().y;
    for (auto* child : surface->transform->Children()) {
        auto thing = child->gameObject->Get<KTDraggableObject>();
        if (!thing || thing->IsFalling()) continue;
        thing->Physics()->SetKinematic(true);  // or it would fall with the next start
        float above = thing->Physics()->SupportBottom() - ground;
        constexpr float kStands = 0.1f;  // higher up it was falling when the town was closed
        if (above > kStands) thing->SetWorldPositionY(thing->WorldPosition().y - above);
    }
}
