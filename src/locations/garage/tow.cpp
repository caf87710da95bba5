#include "locations/garage/tow.h"

#include "behaviours/toolkit/lists.h"
#include "behaviours/vehicles/called_car.h"
#include "core/game/camera_manager.h"
#include "core/game/room_navigator.h"
#include "core/game/rooms.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"

DESCRIBE(KTCGarageTowTruck, craneUp, craneDown);

void KTCGarageTowTruck::CraneDown() {
    craneUp->SetActive(false);
    craneDown->SetActive(true);
}
void KTCGarageTowTruck::CraneUp() {
    craneDown->SetActive(false);
    craneUp->SetActive(true);
}

void KTCGarageTowTruck::WhenLoaded() {
    if (!std::exchange(knowsHome, true)) home = LocalPosition();
    CraneUp();
}
void KTCGarageTowTruck::BeforeSave() {
    if (!knowsHome) return;
    Tween::Stop(this);
    SetLocalPosition(home);
}

bool KTCGarageTowTruck::Fetch(KTCGarageCarTire* car, float to, std::function<void()> arrived) {
    constexpr float kWholeWay = 7;
    if (towing) return false;
    hooked = car;
    target = to;
    ground = car->WorldPosition().y;
    deliver = std::move(arrived);
    car->Tow(true);
    towing.Begin(this, kWholeWay, &Self::HandleArrived);
    StartRoutine(Drive(car, to));
    return true;
}
Routine KTCGarageTowTruck::Drive(Ref<KTCGarageCarTire> car, float to) {
    constexpr float kHook = 3.9f, kTilt = -9;  // from the truck to the car that hangs on it; degrees
    co_await Tween::MoveTo(this, OnlyX(car->WorldPosition().x + kHook), 2).Ease(Ease::InOutSine);
    CraneDown();
    co_await Seconds(0.8f);
    CraneUp();
    Tween::MoveBy(car, {0, 0.5f}, 0.6f);
    co_await Tween::RotateTo(car, kTilt, 0.6f);
    Tween::MoveTo(car, OnlyX(to), 2).Ease(Ease::InOutSine);
    co_await Tween::MoveTo(this, OnlyX(to + kHook), 2).Ease(Ease::InOutSine);
    CraneDown();
    Tween::RotateTo(car, 0, 0.5f);
}
void KTCGarageTowTruck::HandleArrived() {
    StopAllRoutines();
    CraneUp();
    if (hooked) {
        Tween::Stop(hooked);
        hooked->SetLocalRotation(0);
        hooked->SetWorldPosition({target, ground});
        hooked->Tow(false);
        deliver();
    }
    Tween::MoveTo(this, {home.x, home.y}, 2).Local().Ease(Ease::InOutSine);
}

// --------------------------------------------------------------------------------------- the call for broken cars

DESCRIBE_WITH_KEPT(KTCGarageCallTruck, KEPT(RGameObject, lewer), garage, car, truck, buttonOn, blibker, exterior, cars,
                   KEPT(Ref<KTRoomNavigator>, navToGarage), KEPT(Ref<KTRoomNavigator>, navToStreet));

void KTCGarageCallTruck::Call(KTCGarageCarTire* broken) {
    if (!IsListed(cars, broken->gameObject)) cars.emplace_back(broken->gameObject);
}
void KTCGarageCallTruck::Update() {
    std::erase_if(cars, [](auto& each) {
        auto waiting = each ? each->template Get<KTCGarageCarTire>() : nullptr;
        return !waiting || !waiting->Active() || waiting->inGarage || waiting->inCarWash || waiting->IsWhole();
    });
    car = cars.empty() ? nullptr : cars.front();
    buttonOn = car && !truck->Get<KTCGarageTowTruck>()->IsOut();
    blibker->SetActive(buttonOn && int(Time::Now() * 2) % 2 == 0);
    SetCollider(buttonOn);
}
void KTCGarageCallTruck::OnPointerDown(Object*, Vector2) {
    if (!buttonOn) return;
    auto broken = car->Get<KTCGarageCarTire>();
    broken->Get<KTCGarageCarRepairTool>()->DroppAllRepairTools();
    truck->Get<KTCGarageTowTruck>()->Fetch(broken, exterior->Position().x, [this, broken] { Deliver(broken); });
}
// While another car is on the lift, the towed car waits beside the garage, and the lamp goes on blinking.
void KTCGarageCallTruck::Deliver(const Ref<KTCGarageCarTire>& towed) {
    auto place = garage.Target();
    if (KTCGarageCarTire::In(place)) return;
    bool isWatched = IsRoomShown();
    towed->StandAt(place->transform->Position(), place->transform);
    towed->SetWhere(true, false);
    if (isWatched) KTCameraManager::Instance()->GoToRoom(towed->Above<KTRoom>()->Name(), 0.2f);
}

// ----------------------------------------------------------------------------------------- the call for other cars

DESCRIBE_WITH_KEPT(KTCGarageCallTruckNew, activeButton, truck, entranceButton, KEPT(RComponent, outsideDoor),
                   KEPT(RComponent, insideDoor));

void KTCGarageCallTruckNew::CarDetected(GameObject* car) {
    if (!IsListed(carsAtButton, car)) carsAtButton.emplace_back(car);
}
void KTCGarageCallTruckNew::Update() {
    std::erase_if(carsAtButton, [](auto& car) { return !car || !car->ActiveInHierarchy(); });
    bool isLit = !carsAtButton.empty() && !truck->Get<KTCGarageTowTruck>()->IsOut();
    activeButton->SetActive(isLit);
    SetCollider(isLit);
}
void KTCGarageCallTruckNew::OnPointerDown(Object*, Vector2) {
    if (carsAtButton.empty()) return;
    auto car = carsAtButton.back()->Get<KTCGarageCarTire>();
    car->Get<KTCGarageCarRepairTool>()->DroppAllRepairTools();
    truck->Get<KTCGarageTowTruck>()->Fetch(car, entranceButton->WorldPosition().x, [this, car] {
        if (car) entranceButton->MoveCarAndSetPreview(car);
    });
}

namespace {

// The button for the next customer's car, which comes along the road and has all possible faults. If the last car is
// still on the road, a tap sends this car away instead.
class KTCGarageCallCar : public KTInteractive {
    COMPONENT(KTCGarageCallCar, KTInteractive)
    std::vector<RGameObject> cars;
    Ref<GameObject> redButton;  // shown when there is no car to call
    bool carIsUp = false;
    int carNum = 0;

    void OnPointerDown(Object*, Vector2) override {
        if (drive) return;
        auto last = carIsUp ? Car(carNum) : nullptr;
        if (last && IsOnRoad(last)) {
            SendAway(last);
            return;
        }
        carIsUp = Find([](auto& car) { return !car->gameObject->ActiveSelf(); });
        if (carIsUp) {
            Bring(Car(carNum));
            return;
        }
        if (Find(IsOnRoad)) {  // this car was in a workshop before
            SendAway(Car(carNum));
            return;
        }
        redButton->SetActive(true);
    }

    void Update() override {
        if (redButton->ActiveSelf() && Find(IsOnRoad)) redButton->SetActive(false);  // a car has come out of a workshop
    }

  private:
    static constexpr float kAway = 15, kArrives = 6.8f;  // from the middle of the room

    Ref<KTCGarageCarTire> Car(int number) const {
        auto car = number < int(cars.size()) ? cars[size_t(number)].Target() : nullptr;
        return GetFrom<KTCGarageCarTire>(car);
    }

    static bool IsOnRoad(const Ref<KTCGarageCarTire>& car) {
        return car->gameObject->ActiveSelf() && !car->inGarage && !car->inCarWash && !car->IsTowed();
    }

    template <class F>
    bool Find(F&& isWanted) {
        for (int i = 0; i < int(cars.size()); ++i) {
            if (auto car = Car(i); car && isWanted(car)) {
                carNum = i;
                return true;
            }
        }
        return false;
    }

    float Middle() const { return Above<KTRoom>()->WorldPosition().x; }

    // The x in front of the car wash, or the nearest one that other cars leave free.
    float PlaceFor(const Ref<KTCGarageCarTire>& car) const {
        constexpr float kLength = 4.4f, kStep = 0.2f;
        auto all = GameObject::FindAll<KTCGarageCarTire>();
        auto isFree = [&](float x) {
            return std::none_of(all.begin(), all.end(), [&](auto* other) {
                return other != car.get() && IsOnRoad(other) && std::abs(other->WorldPosition().x - x) < kLength;
            });
        };
        float nearest = Middle() + kArrives;
        for (float way = 0; way < 2 * kArrives; way += kStep)
            if (isFree(nearest - way)) return nearest - way;
        return nearest;
    }

    void Bring(Ref<KTCGarageCarTire> car) {
        car->SetActive(true);
        car->SetScale({1, 1});
        car->SetCarForRepair();
        car->Tow(true);
        drive.Go(this, car, Middle() + kAway, PlaceFor(car), 1.5f, [car] { car->Tow(false); });
    }

    void SendAway(Ref<KTCGarageCarTire> car) {
        car->Get<KTCGarageCarRepairTool>()->DroppAllRepairTools();
        car->Tow(true);
        drive.Go(this, car, car->WorldPosition().x, Middle() + kAway, 1.5f, [this, car] {
            car->Tow(false);
            car->SetActive(false);
            carIsUp = false;
            redButton->SetActive(false);
        });
        for (auto* place : car->gameObject->AllOwn<KTSocket>()) {
            if (NameContains(place, "seat") || place->GetName() == "Top")  // people and toys stay here
            {
                place->DiscardAll();
                drive.lock.Close(place);
            }
        }
        car->SetScale({-1, 1});
    }

    CalledCar drive;
};
DESCRIBE(KTCGarageCallCar, cars, redButton, carIsUp, carNum);

}  // namespace
