#include "behaviours/vehicles/called_car.h"
#include "core/game/rooms.h"
#include "locations/garage/car.h"

namespace {

// The button for the next customer's car, which comes along the road and has all possible faults. While a customer's
// car stands on the road, a tap sends this car away instead.
class KTCGarageCallCar : public KTInteractive {
    COMPONENT(KTCGarageCallCar, KTInteractive)
    List<RGameObject> cars;
    Ref<GameObject> redButton;  // shown when there is no car to call
    bool carIsUp = false;       // the car with the number carNum was called, and hasn't been sent away
    int carNum = 0;

    void OnPointerDown(Vector2) override {
        if (drive) return;
        auto calledCar = carIsUp ? CarWithNumber(carNum) : nullptr;
        if (calledCar && IsOnRoad(calledCar)) {
            SendAway(calledCar);
            return;
        }
        int awayCar = FindNumber(&Self::IsAway);
        carIsUp = awayCar != kNone;
        if (carIsUp) {
            carNum = awayCar;
            Bring(CarWithNumber(carNum));
            return;
        }
        int mendedCar = FindNumber(&Self::IsOnRoad);  // it has come out of a workshop
        if (mendedCar != kNone)
            SendAway(CarWithNumber(mendedCar));
        else if (redButton)
            redButton->SetActive(true);
    }

    void Update() override {
        if (redButton && redButton->ActiveSelf() && FindNumber(&Self::IsOnRoad) != kNone) redButton->SetActive(false);
    }

  private:
    static constexpr float kCarLength = 4.4f;
    static constexpr int kNone = -1;

    // The x at which a car is out of sight, at both ends of the road.
    std::pair<float, float> EndsOfRoad() const {
        constexpr float kNear = 11;
        float x = WorldPosition().x;
        auto* room = KTGeneralGameManager::Instance()->RoomAt(x);
        if (!room) return {x - kNear - kCarLength, x + kNear + kCarLength};
        return {room->leftLimit - kCarLength, room->rightLimit + kCarLength};
    }

    Ref<KTCGarageCarTire> CarWithNumber(int number) const {
        auto car = number < int(cars.size()) ? cars[number].Target() : nullptr;
        return GetFrom<KTCGarageCarTire>(car);
    }

    // Cars that wait for their call are switched off, or stand somewhere out of sight.
    bool IsAway(const Ref<KTCGarageCarTire>& car) const {
        auto [left, right] = EndsOfRoad();
        float x = car->WorldPosition().x;
        bool isOutside = x <= left || x >= right || IsBelowRoom(car);
        return !car->gameObject->ActiveSelf() || (isOutside && !IsInWorkshop(car));
    }

    bool IsBelowRoom(const Ref<KTCGarageCarTire>& car) const {
        constexpr float kBelow = -2;  // from the bottom of the room
        auto room = Above<KTRoom>();
        return room && car->WorldPosition().y < room->WorldPosition().y + kBelow;
    }

    bool IsOnRoad(const Ref<KTCGarageCarTire>& car) const { return !IsAway(car) && !IsInWorkshop(car); }
    static bool IsInWorkshop(const Ref<KTCGarageCarTire>& car) {
        return car->inGarage || car->inCarWash || car->IsTowed();
    }

    // The number of the first car that is wanted, or kNone.
    int FindNumber(bool (Self::*isWanted)(const Ref<KTCGarageCarTire>&) const) const {
        for (int number = 0; number < int(cars.size()); ++number) {
            auto car = CarWithNumber(number);
            if (car && (this->*isWanted)(car)) return number;
        }
        return kNone;
    }

    // The x beside the button, or the nearest one that other cars leave free.
    float FreePlaceFor(const Ref<KTCGarageCarTire>& car) const {
        constexpr float kBeside = 1.95f, kFarthest = 13.6f, kStep = 0.2f;
        auto allCars = GameObject::FindAll<KTCGarageCarTire>();
        auto isFree = [&](float x) {
            return std::ranges::none_of(allCars, [&](auto* otherCar) {
                return otherCar != car.get() && IsOnRoad(otherCar) &&
                       std::abs(otherCar->WorldPosition().x - x) < kCarLength;
            });
        };
        float wantedX = WorldPosition().x + kBeside;
        for (float distance = 0; distance < kFarthest; distance += kStep)
            if (isFree(wantedX - distance)) return wantedX - distance;
        return wantedX;
    }

    void Bring(Ref<KTCGarageCarTire> car) {
        constexpr float kRoadHeight = 0.8f;  // above the bottom of the room
        if (IsBelowRoom(car)) car->SetWorldPositionY(Above<KTRoom>()->WorldPosition().y + kRoadHeight);
        car->SetActive(true);
        car->SetScale({1, 1});
        car->SetCarForRepair();
        car->SetTowed(true);
        drive.Go(this, car, EndsOfRoad().second, FreePlaceFor(car), 1, [car] { car->SetTowed(false); });
    }

    void SendAway(Ref<KTCGarageCarTire> car) {
        car->DropTools();
        car->SetTowed(true);
        drive.Go(this, car, car->WorldPosition().x, EndsOfRoad().second, 1.2f, [this, car] {
            car->SetTowed(false);
            car->SetActive(false);
            carIsUp = false;
            SetShown(redButton, false);
        });
        constexpr auto kRoofSocket = "Top";  // for toys
        for (auto* socket : car->gameObject->AllOwn<KTSocket>()) {
            bool isForPeopleOrToys = !IsForGarageThings(socket) || socket->GetName() == kRoofSocket;
            if (!isForPeopleOrToys) continue;
            socket->DiscardAll();  // they stay here
            drive.lock.Close(socket);
        }
        car->SetScale({-1, 1});
    }

    CarDrive drive;
};
DESCRIBE(KTCGarageCallCar, cars, redButton, carIsUp, carNum);

}  // namespace
