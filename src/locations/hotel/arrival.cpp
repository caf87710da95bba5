#include "behaviours/generic/door.h"
#include "behaviours/vehicles/called_car.h"
#include "engine/object/kept.h"

namespace {

// The car of the hotel. Its front seats are reached through the door.
class KTCHotelCar : public PassengerCar {
    COMPONENT(KTCHotelCar, PassengerCar)
    Ref<KTEDoor> door;

    void WhenLoaded() override {
        if (!door) return;
        Listen(door->onOpening, &Self::HandleDoorOpen);
        Listen(door->onClosing, &Self::HandleDoorClose);
        for (auto& seat : frontSeat)
            if (seat) Listen(seat->OnReceivedObject, &Self::HandleSeated);
        SetFrontSeats(door->isOpen());
    }
    void CloseDoor() override {
        if (door && door->isOpen()) door->Close(true);
    }

  private:
    void HandleDoorOpen() { SetFrontSeats(true); }
    void HandleDoorClose() { SetFrontSeats(false); }
    void HandleSeated() { SetFrontSeats(door->isOpen()); }
    void SetFrontSeats(bool open) {  // who sits there already isn't thrown out by a tap
        for (auto& seat : frontSeat)
            if (seat) seat->SetCollider(open || seat->Count() > 0);
    }
};
DESCRIBE(KTCHotelCar, frontSeat, backSeat, door, wheels, smokePart);

// The bell at the entrance calls it, and sends it off.
class KTCCallCar : public CarCall {
    COMPONENT(KTCCallCar, CarCall)
    Ref<KTCHotelCar> car;

  private:
    Ref<PassengerCar> Car() const override { return car; }
};
DESCRIBE_WITH_KEPT(KTCCallCar, lightSprite, arriveSound, departSound, sprite1, sprite2, KEPT(Color, glow1),
                   KEPT(Color, glow2), delay, button, startoffset, stopoffset, startoffset2, speed, car, rbellboy);

}  // namespace
