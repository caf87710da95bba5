#include "behaviours/machines/elevator.h"

#include "core/objects/placement.h"

DESCRIBE(Elevator);

void Elevator::WhenLoaded() {
    isOpen = false;
    SetFloor(false);
    Show(false);
}

bool Elevator::HasCabin() const { return CabinFloor() && Place() && CabinFloor()->Parent() == Place(); }

void Elevator::Open() {
    auto* floor = CabinFloor();
    if (!floor || isOpen) return;
    if (!HasCabin()) {
        if (auto other = floor->Above<Elevator>()) other->Shut();
        floor->SetParent(Place());
        floor->SetLocalPosition({});
    }
    isOpen = true;
    SetFloor(true);
    Show(true);
    CancelAfter(&Self::Shut);
    After(kStaysOpen, &Self::Shut);
}

void Elevator::Shut() {
    if (!std::exchange(isOpen, false)) return;
    CancelAfter(&Self::Shut);
    SetFloor(false);
    Show(false);
}

void Elevator::RideTo(Elevator* other) {
    Shut();
    next = other;
    After(kRides, &Self::HandleArrived);
}

void Elevator::HandleArrived() {
    if (auto other = std::exchange(next, nullptr)) other->Open();
}

// Behind shut doors nothing new lands in the cabin; what stands there stays.
void Elevator::SetFloor(bool solid) {
    if (!HasCabin()) return;
    if (auto surface = CabinFloor()->Below<KTPlacementCollider>(Inactive::Include))
        surface->Collider()->SetEnabled(solid);
}
