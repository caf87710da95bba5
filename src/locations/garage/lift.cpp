#include "locations/garage/lift.h"

#include "behaviours/toolkit/settle.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/entrance.h"

DESCRIBE(CarLift);

void CarLift::Start() {
    if (!CanMove()) return;
    ground = Platform()->transform->LocalPosition().y;
    if (Lever()->IsAtEnd()) ground -= way;  // the lift was saved with a car on it
}

void CarLift::WhenLoaded() {
    if (!CanMove()) return;
    auto lever = Lever();
    Listen(lever->onEndAnimReached, &Self::HandleUp);
    Listen(lever->onStartAnimReached, &Self::HandleDown);
    if (lever->isPlaying) return;
    auto* car = Car();
    bool up = lever->IsAtEnd() && car;
    PutAtStartOrEnd(lever, up);
    Settle(Platform(), OnlyY(Height(up)));
    if (!car) return;
    if (up)
        car->Lift();
    else
        car->Unlift();
}

void CarLift::BeforeSave() {
    if (CanMove()) Settle(Platform(), OnlyY(Height(Lever()->IsAtEnd())));
}

void CarLift::Carry(GameObject* place) {
    if (!place || !CanMove() || place->transform->IsWithin(Platform()->transform)) return;
    float height = Platform()->transform->LocalPosition().y;
    Settle(Platform(), OnlyY(ground));
    place->transform->SetParent(Platform()->transform);
    PlaceAt(Platform(), OnlyY(height));
}

void CarLift::Update() {
    if (!CanMove()) return;
    auto* car = Car();
    if (!car && !Lever()->isPlaying && Lever()->IsAtEnd()) LowerAgain();
    if (car) SwitchLeverOn();
    if (!car || !car->IsLifted() || !car->LacksWheel())
        lock.Open();
    else if (!lock)
        lock.Close(Lever());
}

// Content may have switched the lever off, as long as there is no car.
void CarLift::SwitchLeverOn() {
    Lever()->SetEnabled(true);
    if (auto handle = Lever()->Get<KTClickableObject>()) handle->SetEnabled(true);
}

void CarLift::HandleUp() {
    auto* car = Car();
    if (!car) return;
    car->Lift();
    SetPlatformUp(true);
}

void CarLift::HandleDown() {
    if (auto* car = Car()) car->Unlift();
    SetPlatformUp(false);
}

// Lowers the lift when it is up without a car, because the car was taken away.
void CarLift::LowerAgain() {
    PutAtStart(Lever());
    SetPlatformUp(false);
}

void CarLift::SetPlatformUp(bool up) {
    Tween::MoveTo(Platform(), OnlyY(Height(up)), seconds).Local().Ease(Ease::Linear);
    HandleMoved(up);
}

namespace {

// The lift for cars that the tow truck brings.
class KTCGaragePullUpMachine : public CarLift {
    COMPONENT(KTCGaragePullUpMachine, CarLift)
    RGameObject machine;
    Ref<KTCGarageCarTire> car;  // content may name a car that stands on the lift, but isn't below the machine
    RComponent rlewer;
    bool isUp = false;

    void WhenLoaded() override {
        constexpr float kNear = 2;  // an older save may name a car that has left
        if (car && std::abs(car->WorldPosition().x - WorldPosition().x) < kNear) Carry(car->gameObject);
        Super::WhenLoaded();
    }

  private:
    Ref<KTEClickObjectAnimation> Lever() const override { return rlewer.GetTarget<KTEClickObjectAnimation>(); }
    GameObject* Platform() const override { return machine.Target(); }
    void HandleMoved(bool up) override {
        isUp = up;
        car = Car();
    }
};
DESCRIBE_WITH_UNUSED(KTCGaragePullUpMachine, machine, car, rlewer, UNUSED_FIELD(Ref<KTEClickObjectAnimation>, lewer),
                     isUp, way)
    .ContentOnly({"way"});

// The lift for cars that drive in.
class KTCGaragePullUpMachineNew : public CarLift {
    COMPONENT(KTCGaragePullUpMachineNew, CarLift)
    KTCGaragePullUpMachineNew() {
        way = 0.5f;
        seconds = 0.3f;
    }

    RGameObject clickableGameObject;  // the lever
    Ref<GameObject> carSpawner;       // the place on the platform
    RGameObject rPlatform;
    Ref<KTCGarageEntranceButton> button;  // the way out

    void WhenLoaded() override {
        Carry(carSpawner);
        Super::WhenLoaded();
    }

  private:
    Ref<KTEClickObjectAnimation> Lever() const override {
        return GetFrom<KTEClickObjectAnimation>(clickableGameObject.Target());
    }

    GameObject* Platform() const override { return rPlatform.Target(); }
    void HandleMoved(bool up) override {
        if (!button) return;
        if (up)
            button->TurnButtonOff();
        else
            button->TurnButtonOn();
    }
};
DESCRIBE(KTCGaragePullUpMachineNew, clickableGameObject, carSpawner, rPlatform, button, way).ContentOnly({"way"});

}  // namespace
