#include "behaviours/animation/frame_animation.h"
#include "behaviours/vehicles/called_car.h"
#include "core/persistence/sharing.h"
#include "engine/scene/scene.h"

namespace {

// A taxi, whose door closes before it leaves.
class KTCHomeTaxiCar : public PassengerCar {
    COMPONENT(KTCHomeTaxiCar, PassengerCar)
    Ref<KTEClickObjectAnimation> door;

    void CloseDoor() override {
        if (door && door->index > 0) door->PlayAnimation(FrameAnimation::Twins::Stay);
    }
};
DESCRIBE(KTCHomeTaxiCar, frontSeat, backSeat, door, wheels, smokePart).NotSaved();

// The button that calls the taxi. After the taxi has left, the scene of the ride is shown.
class KTCHomeTaxiCall : public PassengerCarStop {
    COMPONENT(KTCHomeTaxiCall, PassengerCarStop)
    Ref<KTCHomeTaxiCar> car;
    float mapDelay = 1;  // seconds from the taxi's departure to this scene

    void CallTaxi(bool onlyCall) { CallCar(onlyCall); }

  private:
    Ref<PassengerCar> Car() const override { return car; }
    void HandleSentOff() override { After(mapDelay, &Self::LeaveTown); }
    void LeaveTown() {
        if (!IsRoomShown()) return;  // the player has gone to another room
        if (KTSharing::Instance()->SaveBeforeLeaving()) Scene::Load(kRide);
    }

    static constexpr int kRide = 2;  // index in the list of scenes
};
DESCRIBE(KTCHomeTaxiCall, lightSprite, sprite1, sprite2, arriveSound, departSound, delay, button, startoffset,
         stopoffset, startoffset2, speed, car, rbellboy, mapDelay)
    .NotSaved()
    .Ignores({"switchlights"});
METHODS(KTCHomeTaxiCall, CallTaxi);

// The picture of the taxi's button: every tap changes it between on and off.
class KTCHomeTaxiButton : public KTInteractive {
    COMPONENT(KTCHomeTaxiButton, KTInteractive)
    Ref<SpriteRenderer> button;
    Ref<Sprite> onButton, offButton;
    bool isOn = false;

    void OnPointerDown(Vector2) override { CallTaxi(); }
    void CallTaxi() {
        isOn = !isOn;
        button->SetSprite(isOn ? onButton : offButton);
    }
};
DESCRIBE(KTCHomeTaxiButton, button, onButton, offButton, isOn).NotSaved();
METHODS(KTCHomeTaxiButton, CallTaxi);

// The scene that is shown during the taxi ride. After it, the town is shown again.
class TaxiRide : public KTBehaviour {
    COMPONENT(TaxiRide, KTBehaviour)
    float seconds = 4;

    void Start() override {
        After(seconds, [] { Scene::Load("Town"); });
    }
};
DESCRIBE(TaxiRide, seconds).NotSaved();

}  // namespace
