/*
 * Lets a button call a car to a stop and send it away again. CallCar flips carcalled, and the
 * sound, the direction, the lamp and the arrival all follow from that flag. CarDrive moves the car
 * with a tween and ends the trip with a timer, which then calls HandleThere. While a drive is
 * running, further calls are ignored. The wheels and the blinking lamp run as routines of their
 * own beside it.
 */
#include "behaviours/vehicles/called_car.h"

#include "behaviours/characters/figure.h"
#include "core/basics/saving.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

DESCRIBE(PassengerCar);
METHODS(PassengerCar, StartCar, StopCar, ResetParticle, CloseDoor);
DESCRIBE(PassengerCarStop);
METHODS(PassengerCarStop, PlayArriveSound, PlayDepartSound);

void CarDrive::Go(KTBehaviour* caller, KTBehaviour* car, float from, float to, float seconds,
                  std::function<void()> arrived) {
    car->SetWorldPositionX(from);
    Tween::MoveTo(car, OnlyX(to), seconds).Ease(Ease::InOutSine);
    Begin(caller, seconds, [car = Ref(car), to, arrived = std::move(arrived)] {
        if (!car) return;
        // Timer and tween end separately, so a tween with a step left is stopped before the car is
        // set to its exact goal.
        Tween::Stop(car, TweenKind::Move);
        car->SetWorldPositionX(to);
        arrived();
    });
}

void PassengerCar::StartCar() {
    Smoke(80);
    // A second routine would turn the wheels twice as fast.
    if (!turning) turning = StartRoutine(TurnWheels());
}

void PassengerCar::StopCar() { turning.Stop(); }

void PassengerCar::Smoke(float rate) {
    if (auto* smoke = smokePart.System()) smoke->rate = rate;
}

Routine PassengerCar::TurnWheels() {
    constexpr float kTurn = 450;  // degrees a second
    for (float before = WorldPosition().x;; co_await NextFrame()) {
        float x = WorldPosition().x;
        // At 60 frames a second this is 7.5 degrees a frame. A car that hasn't moved since the
        // last frame turns its wheels as if driving left.
        float turn = (x > before ? -kTurn : kTurn) * Time::Delta();
        before = x;
        for (auto& wheel : wheels)
            if (wheel) wheel->transform->SetLocalEuler({0, 0, wheel->transform->LocalEuler().z + turn});
    }
}

void PassengerCarStop::WhenLoaded() {
    constexpr float kHere = 0.1f;
    if (!Car() || drive) return;  // after a pause, a car on its way drives on
    if (button) {
        button->SetCollider(true);
        Listen(button->OnPointerUp, &Self::HandleClick);
    }
    // With the stop at 10 and a stopoffset of 2, a car saved at 12.05 is 0.05 off and counts as
    // called.
    if (Saving::IsLoading())  // the saved car tells whether it was called
        carcalled = std::abs(Car()->WorldPosition().x - WorldPosition().x - stopoffset) < kHere;
    PlaceCar(carcalled ? stopoffset : startoffset);
    ShowLamp(sprite1);
    if (!carcalled && !blinking) blinking = StartRoutine(Blink());
}

void PassengerCarStop::CallCar(bool onlyCall) {
    if (!Car() || drive || (onlyCall && carcalled)) return;
    // The flag changes first, because everything below reads it, and so does Blink.
    carcalled = !carcalled;
    PlayAtCar(carcalled ? arriveSound : departSound);
    SeatDriver();
    Car()->StartCar();  // the wheels turn both ways: else an arriving car would slide
    float x = WorldPosition().x;
    if (carcalled) {
        Car()->ResetParticle();
        // The speed is in trips a second: 0.25 takes 4 seconds, however long the way is.
        drive.Go(this, Car(), x + startoffset, x + stopoffset, 1 / speed, &Self::HandleThere);
    } else {
        // About half of the departures are quicker: a speed of 0.25 becomes 0.4, and the trip
        // takes 2.5 seconds.
        float hurry = Random::Index(2) ? 0.15f : 0;
        Car()->CloseDoor();
        HandleSentOff();
        // An earlier Blink may still be in its wait. It then finds the flag false again and simply
        // goes on.
        if (!blinking) blinking = StartRoutine(Blink());
        drive.Go(this, Car(), x + stopoffset, x + startoffset2, 1 / (speed + hurry), &Self::HandleThere);
    }
    drive.lock.Close(button);
}

void PassengerCarStop::PlayAtCar(const Ref<AudioClip>& sound) {
    if (sound && Car()) Car()->PlaySoundHere(sound);
}

void PassengerCarStop::HandleThere() {
    Car()->StopCar();
    // The car left towards startoffset2, and is put back to where the next call begins.
    if (!carcalled) PlaceCar(startoffset);
}

void PassengerCarStop::SeatDriver() {
    auto seat = Car()->frontSeat.empty() ? nullptr : Car()->frontSeat.front();
    auto driver = rbellboy.GetTarget<KTDraggableObject>();
    // The driver gets in only if the front seat is free and takes his kind.
    if (!seat || !driver || seat->Count() || !driver->ContainsSocketTag(seat->socketTag)) return;
    auto person = driver->Get<Figure>();
    if (driver->IsMoving() || (person && person->IsInMenu())) return;  // held by a finger, or in the menu strip
    driver->LeaveSocket();
    seat->Receive(driver);
}

Routine PassengerCarStop::Blink() {
    for (bool on = true; !carcalled; on = !on) {
        ShowLamp(on ? sprite1 : sprite2);
        co_await Seconds(delay);
    }
    // The loop may end on sprite2, so the resting look is set once more.
    ShowLamp(sprite1);
}

void PassengerCarStop::ShowLamp(const Ref<Sprite>& look) {
    if (lightSprite) lightSprite->SetSprite(look);
}
