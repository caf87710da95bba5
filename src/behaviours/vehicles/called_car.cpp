#include "behaviours/vehicles/called_car.h"

void CalledCar::Go(KTBehaviour* caller, KTBehaviour* car, float from, float to, float seconds,
                   std::function<void()> arrived) {
    car->SetWorldPositionX(from);
    Tween::MoveTo(car, OnlyX(to), seconds).Ease(Ease::InOutSine);
    Begin(caller, seconds, [car = Ref(car), to, arrived = std::move(arrived)] {
        if (!car) return;
        Tween::Stop(car, TweenKind::Move);
        car->SetWorldPositionX(to);
        arrived();
    });
}
