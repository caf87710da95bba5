#include "behaviours/doors/door.h"
#include "behaviours/vehicles/called_car.h"
#include "engine/object/unused_fields.h"

namespace {

// The hotel's car. Its door opens and closes the way to the front seats.
class KTCHotelCar : public PassengerCar {
    COMPONENT(KTCHotelCar, PassengerCar)
    Ref<KTEDoor> door;
    bool beginsShut = false;  // the front seats wait for the first time that the door opens

    void WhenLoaded() override {
        if (!door) return;
        Listen(door->onOpening, &Self::HandleDoorOpen);
        Listen(door->onClosing, &Self::HandleDoorClose);
        if (!beginsShut) return;
        for (auto& seat : frontSeat)
            if (seat) Listen(seat->OnReceivedObject, &Self::HandleSeated);
        SetFrontSeats(door->isOpen());
    }

    void CloseDoor() override {
        if (door && door->isOpen()) door->Close();
    }

  private:
    void HandleDoorOpen() { SetFrontSeats(true); }
    void HandleDoorClose() { SetFrontSeats(false); }
    void HandleSeated() { SetFrontSeats(door->isOpen()); }
    void SetFrontSeats(bool open) {  // a taken seat keeps its collider, else a tap throws its guest out
        for (auto& seat : frontSeat)
            if (seat) seat->SetCollider(open || seat->Count() > 0);
    }
};
DESCRIBE(KTCHotelCar, frontSeat, backSeat, door, wheels, smokePart, beginsShut).ContentOnly({"beginsShut"});

// The bell at the entrance. It calls the hotel's car, and sends it off.
class KTCCallCar : public PassengerCarStop {
    COMPONENT(KTCCallCar, PassengerCarStop)
    Ref<KTCHotelCar> car;

  private:
    Ref<PassengerCar> Car() const override { return car; }
};
DESCRIBE_WITH_UNUSED(KTCCallCar, lightSprite, arriveSound, departSound, sprite1, sprite2, UNUSED_FIELD(Color, glow1),
                     UNUSED_FIELD(Color, glow2), delay, button, startoffset, stopoffset, startoffset2, speed, car,
                     rbellboy, carcalled)
    .ContentOnly({"carcalled"});

}  // namespace
