#include "behaviours/generic/frame_animation.h"
#include "behaviours/vehicles/called_car.h"
#include "core/persistence/sharing.h"
#include "engine/scene/scene.h"

namespace {

// The taxi.
class KTCHomeTaxiCar : public PassengerCar {
    COMPONENT(KTCHomeTaxiCar, PassengerCar)
    Ref<KTEClickObjectAnimation> door;

    void CloseDoor() override {
        if (door && door->index > 0) door->PlayAnimation(false);
    }
};
DESCRIBE(KTCHomeTaxiCar, frontSeat, backSeat, door, wheels, smokePart)
.NotSaved();

// Calls the taxi. When it has left, the ride is seen.
class KTCHomeTaxiCall : public CarCall {
    COMPONENT(KTCHomeTaxiCall, CarCall)
    Ref<KTCHomeTaxiCar> car;
    float mapDelay = 1;  // seconds until then

  private:
    Ref<PassengerCar> Car() const override { return car; }
    void HandleSentOff() override { After(mapDelay, &Self::Leave); }
    void Leave() {
        if (!IsRoomShown()) return;  // whoever called it has gone elsewhere
        if (KTSharing::Instance()->SaveToLeave()) Scene::Load(kRide);
    }
    static constexpr int kRide = 2;  // in the list of scenes
};
DESCRIBE(KTCHomeTaxiCall, lightSprite, sprite1, sprite2, arriveSound, departSound, delay, button, startoffset,
         stopoffset, startoffset2, speed, car, rbellboy, mapDelay)
.NotSaved();

// The button with which it is called has two looks.
class KTCHomeTaxiButton : public KTInteractive {
    COMPONENT(KTCHomeTaxiButton, KTInteractive)
    Ref<SpriteRenderer> button;
    Ref<Sprite> onButton, offButton;
    bool isOn = false;

    void OnPointerDown(Object*, Vector2) override {
        isOn = !isOn;
        button->SetSprite(isOn ? onButton : offButton);
    }
};
DESCRIBE(KTCHomeTaxiButton, button, onButton, offButton, isOn)
.NotSaved();

// What is seen while they ride. Then they are in town again.
class TaxiRide : public KTBehaviour {
    COMPONENT(TaxiRide, KTBehaviour)
    float seconds = 4;

    void Start() override {
        After(seconds, [] { Scene::Load("Town"); });
    }
};
DESCRIBE(TaxiRide, seconds)
.NotSaved();

}  // namespace
