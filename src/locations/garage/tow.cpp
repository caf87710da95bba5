/*
 * Brings broken or waiting cars to the garage with a tow truck. Both calls pick a car in Update,
 * light up only while the truck is free, and on a tap hand the car to FetchCar with a function to
 * run on arrival. FetchCar starts a timer and the routine TowCar side by side: the routine only
 * plays the drive, while the timer's HandleArrived sets the final place and runs that function.
 * One call then puts the car on the lift, the other passes it to the entrance button.
 */
#include "locations/garage/tow.h"

#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "core/objects/room_navigator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/lift.h"

DESCRIBE(KTCGarageTowTruck, craneUp, craneDown, hook, lift, tilt).ContentOnly({"hook", "lift", "tilt"});
METHODS(KTCGarageTowTruck, CraneUp, CraneDown);

void KTCGarageTowTruck::ShowCrane(bool isUp) {
    SetShown(craneUp, isUp);
    SetShown(craneDown, !isUp);
}

void KTCGarageTowTruck::Start() {
    home = LocalPosition();
    CraneUp();
}

bool KTCGarageTowTruck::FetchCar(KTCGarageCarTire* car, float toX, std::function<void()> arrived) {
    // This must cover all of TowCar, because HandleArrived stops that routine. Its fixed steps
    // take 2 + 1 + 1.5 + 0.5 = 5 seconds, and the tilting of the car comes on top. Whoever makes a
    // step longer must raise this too.
    constexpr float kWholeWay = 6.6f;
    // A refusal comes before any field is changed, so the tow under way keeps its car, goal and
    // function.
    if (towing) return false;
    towedCar = car;
    targetX = toX;
    // Read before the hook lifts the car, so that HandleArrived can put it down at the height of
    // the road.
    groundY = car->WorldPosition().y;
    whenArrived = std::move(arrived);
    car->SetTowed(true);
    towing.Begin(this, kWholeWay, &Self::HandleArrived);
    StartRoutine(TowCar(car, toX));
    return true;
}

Routine KTCGarageTowTruck::TowCar(Ref<KTCGarageCarTire> car, float toX) {
    // With hook 2.68 and a car at x 10, the truck stops at 12.68.
    co_await Tween::MoveTo(this, OnlyX(car->WorldPosition().x + hook), 2).Ease(Ease::InOutSine);
    CraneDown();
    co_await Seconds(1);
    CraneUp();
    Tween::MoveBy(car, lift);
    co_await Tween::RotateTo(car, tilt);
    // Car and truck start together with the same time and easing, so their distance stays the
    // same. With the default values the car, moved by 0.6, is 2.68 - 0.6 = 2.08 from the truck,
    // and the two goals are 2.08 apart as well.
    Tween::MoveTo(car, OnlyX(toX + lift.x), 1.5f).Ease(Ease::InOutSine);
    co_await Tween::MoveTo(this, OnlyX(toX + hook), 1.5f).Ease(Ease::InOutSine);
    CraneDown();
    Tween::RotateTo(car, 0, 0.5f);
}

void KTCGarageTowTruck::HandleArrived() {
    // The routine and the car's own movements must end first, or they would go on moving the car
    // after it is put down. If the car no longer exists, the function is not called, but the truck
    // still drives home.
    StopAllRoutines();
    CraneUp();
    if (towedCar) {
        Tween::Stop(towedCar);
        towedCar->SetLocalRotation(0);
        towedCar->SetWorldPosition({targetX, groundY});
        towedCar->SetTowed(false);
        whenArrived();
    }
    Tween::MoveTo(this, {home.x, home.y}).Local().Ease(Ease::InOutSine);
}

// ---- the call for broken cars

DESCRIBE_WITH_UNUSED(KTCGarageCallTruck, lewer, garage, car, truck, buttonOn, blibker, exterior, cars,
                     UNUSED_FIELD(Ref<KTRoomNavigator>, navToGarage), UNUSED_FIELD(Ref<KTRoomNavigator>, navToStreet));

void KTCGarageCallTruck::WhenLoaded() {
    if (auto lift = GetFrom<CarLift>(lewer.Target())) lift->Carry(garage.Target());
}

void KTCGarageCallTruck::ReportBroken(KTCGarageCarTire* broken) {
    // A car can be reported more than once but is listed once, so it keeps its turn.
    if (!IsListed(cars, broken->gameObject)) cars.emplace_back(broken->gameObject);
}

void KTCGarageCallTruck::Update() {
    auto waitsOnRoad = [](auto& object) {
        auto broken = GetFrom<KTCGarageCarTire>(object);
        return broken && broken->Active() && !broken->inGarage && !broken->inCarWash && !broken->IsWhole();
    };
    // The order matters: a delivered car that no longer waits is forgotten before the lift is
    // tried, and the list is cleared of such cars before its front becomes the next one to fetch.
    if (waitingCar && !waitsOnRoad(waitingCar->gameObject)) waitingCar = nullptr;
    if (waitingCar && !waitingCar->IsTowed() && !KTCGarageCarTire::FindAt(garage.Target())) PutOnLift(*waitingCar);
    std::erase_if(cars, [&](auto& object) { return !waitsOnRoad(object); });
    car = cars.empty() ? nullptr : cars.front();
    auto tow = GetFrom<KTCGarageTowTruck>(truck);
    buttonOn = car && tow && !tow->IsOut();
    // The light is on during even seconds and off during odd ones: on at 4.7, off at 5.2.
    SetShown(blibker, buttonOn && int(Time::Now()) % 2 == 0);
    SetCollider(buttonOn);
}

void KTCGarageCallTruck::OnPointerDown(Vector2) {
    if (!buttonOn) return;
    auto broken = car->Get<KTCGarageCarTire>();
    broken->DropTools();
    float goal = exterior ? exterior->Position().x : WorldPosition().x;
    truck->Get<KTCGarageTowTruck>()->FetchCar(broken, goal, [this, broken] { DeliverCar(broken); });
}

void KTCGarageCallTruck::DeliverCar(const Ref<KTCGarageCarTire>& towed) {
    // If another car took the place during the drive, this one stays where the truck left it, and
    // Update moves it when the place is free.
    if (KTCGarageCarTire::FindAt(garage.Target())) {
        waitingCar = towed;
        return;
    }
    bool isWatched = IsRoomShown();
    PutOnLift(*towed);
    // The room is looked up after the move, so that it is the one with the lift. The camera
    // follows only if the player was looking at this lamp's room.
    if (auto room = towed->Above<KTRoom>(); room && isWatched)
        KTCameraManager::Instance()->GoToRoom(room->Name(), 0.2f);
}

void KTCGarageCallTruck::PutOnLift(KTCGarageCarTire& towed) {
    auto* lift = garage.Target()->transform;
    towed.StandAt(lift->Position(), lift);
    towed.SetPlace(KTCGarageCarTire::Garage);
}

// ---- the call for other cars

DESCRIBE(KTCGarageCallTruckNew, activeButton, truck, entranceButton, outsideDoor, insideDoor);
METHODS(KTCGarageCallTruckNew, CarDetected, CarLeft, ActivateButton, DeactivateButton);

void KTCGarageCallTruckNew::CarDetected(GameObject* car) {
    if (!IsListed(carsAtButton, car)) carsAtButton.emplace_back(car);
}

void KTCGarageCallTruckNew::Update() {
    // Cars that are destroyed or switched off are dropped here, even if CarLeft is not called for
    // them.
    std::erase_if(carsAtButton, [](auto& car) { return !car || !car->ActiveInHierarchy(); });
    auto tow = GetFrom<KTCGarageTowTruck>(truck);
    bool isLit = !carsAtButton.empty() && tow && !tow->IsOut();
    SetShown(activeButton, isLit);
    SetCollider(isLit);
}

void KTCGarageCallTruckNew::OnPointerDown(Vector2) {
    if (carsAtButton.empty() || !entranceButton) return;
    // The car that came last is taken, whereas the call for broken cars takes the oldest.
    auto car = carsAtButton.back()->Get<KTCGarageCarTire>();
    car->DropTools();
    truck->Get<KTCGarageTowTruck>()->FetchCar(car, entranceButton->WorldPosition().x, [this, car] {
        for (auto* door : {&outsideDoor, &insideDoor}) KTCGarageEntranceButton::OpenDoor(*door);
        if (!car) return;
        MakeTouchable(car);
        entranceButton->MoveCarAndSetPreview(car);
    });
}
