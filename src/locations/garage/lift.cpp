#include "behaviours/animation/frame_animation.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/entrance.h"

// The lifts for cars.
namespace {

// The base of lifts. A lever lifts the car on the lift. The car can't come down before it has both its wheels again.
class CarLift : public KTBehaviour {
    COMPONENT(CarLift, KTBehaviour)

    void WhenLoaded() override {
        auto lever = Lever();
        Listen(lever->onEndAnimReached, &Self::HandleUp);
        Listen(lever->onStartAnimReached, &Self::HandleDown);
        bool up = lever->IsAtEnd() && Car();
        PutAtStartOrEnd(lever, up);
        Platform()->SetLocalPosition({0, up ? kHeight : 0, 0});
        auto* car = Car();
        if (!car) return;
        if (up)
            car->Lift();
        else
            car->Unlift();
    }

    void Update() override {
        auto* car = Car();
        if (!car && !Lever()->isPlaying && Lever()->IsAtEnd()) LowerAgain();
        bool isWaiting = car && car->IsLifted() && !(car->wheelSocket1->Count() && car->wheelSocket2->Count());
        if (!isWaiting)
            lock.Open();
        else if (!lock)
            lock.Close(Lever());
    }

  protected:
    CarLift() = default;
    virtual Ref<KTEClickObjectAnimation> Lever() const = 0;
    virtual Transform* Platform() const = 0;
    virtual KTCGarageCarTire* Car() const = 0;
    virtual void HandleMoved(bool /*up*/) {}

  private:
    static constexpr float kHeight = 0.8f;

    void HandleUp() {
        auto* car = Car();
        if (!car) return;
        car->Lift();
        SetPlatformUp(true);
    }

    void HandleDown() {
        if (auto* car = Car()) car->Unlift();
        SetPlatformUp(false);
    }

    // Lowers the lift when it is up without a car, because the car was taken away.
    void LowerAgain() {
        PutAtStart(Lever());
        SetPlatformUp(false);
    }

    void SetPlatformUp(bool up) {
        Tween::MoveTo(Platform(), {0, up ? kHeight : 0}, 0.5f).Local();
        HandleMoved(up);
    }

    TouchLock lock;
};
DESCRIBE(CarLift);

// The lift for cars that the tow truck brings.
class KTCGaragePullUpMachine : public CarLift {
    COMPONENT(KTCGaragePullUpMachine, CarLift)
    RGameObject machine;
    Ref<KTCGarageCarTire> car;
    RComponent rlewer;
    bool isUp = false;

  private:
    Ref<KTEClickObjectAnimation> Lever() const override { return rlewer.GetTarget<KTEClickObjectAnimation>(); }
    Transform* Platform() const override { return machine.Target()->transform; }
    KTCGarageCarTire* Car() const override { return KTCGarageCarTire::FindAt(machine.Target()); }
    void HandleMoved(bool up) override {
        isUp = up;
        car = Car();
    }
};
DESCRIBE_WITH_UNUSED(KTCGaragePullUpMachine, machine, car, rlewer, UNUSED_FIELD(Ref<KTEClickObjectAnimation>, lewer),
                     isUp);

// The lift for cars that drive in.
class KTCGaragePullUpMachineNew : public CarLift {
    COMPONENT(KTCGaragePullUpMachineNew, CarLift)
    RGameObject clickableGameObject;  // the lever
    Ref<GameObject> carSpawner;       // the place on the platform
    RGameObject rPlatform;
    Ref<KTCGarageEntranceButton> button;  // the way out

  private:
    Ref<KTEClickObjectAnimation> Lever() const override {
        return clickableGameObject.Target()->Get<KTEClickObjectAnimation>();
    }

    Transform* Platform() const override { return rPlatform.Target()->transform; }
    KTCGarageCarTire* Car() const override { return KTCGarageCarTire::FindAt(carSpawner); }
    void HandleMoved(bool up) override {
        if (up)
            button->TurnButtonOff();
        else
            button->TurnButtonOn();
    }
};
DESCRIBE(KTCGaragePullUpMachineNew, clickableGameObject, carSpawner, rPlatform, button);

}  // namespace
