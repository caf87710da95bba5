#pragma once
#include "locations/garage/entrance.h"

// Fetches a car, hangs it on its hook and pulls it to the garage. When the town is closed meanwhile, it has arrived.
class KTCGarageTowTruck : public KTBehaviour {
    COMPONENT(KTCGarageTowTruck, KTBehaviour)
    Ref<GameObject> craneUp, craneDown;

    void CraneDown();
    void CraneUp();
    // To that x; a truck that is on its way takes no second one.
    bool Fetch(KTCGarageCarTire* car, float to, std::function<void()> arrived);
    bool IsOut() const { return bool(towing); }

    void WhenLoaded() override;
    void BeforeSave() override;

  private:
    Routine Drive(Ref<KTCGarageCarTire> car, float to);
    void HandleArrived();

    Vector2 home;
    bool knowsHome = false;
    Ref<KTCGarageCarTire> hooked;
    float target = 0, ground = 0;  // of the car that it has
    std::function<void()> deliver;
    Work towing;
};

// A lamp that blinks when a car has broken down. A tap sends the truck for it, and it comes straight onto the lift.
class KTCGarageCallTruck : public KTInteractive {
    COMPONENT(KTCGarageCallTruck, KTInteractive)
    RGameObject garage;  // the place on the lift
    Ref<GameObject> car, truck;
    bool buttonOn = false;
    Ref<GameObject> blibker;            // the light
    Ref<Transform> exterior;            // where the truck puts cars down
    std::vector<Ref<GameObject>> cars;  // that wait, the oldest first

    void Call(KTCGarageCarTire* broken);

    void Update() override;
    void OnPointerDown(Object*, Vector2) override;

  private:
    void Deliver();
};

// Sends the truck for whichever car stands before it.
class KTCGarageCallTruckNew : public KTInteractive {
    COMPONENT(KTCGarageCallTruckNew, KTInteractive)
    Ref<GameObject> activeButton, truck;
    Ref<KTCGarageEntranceButton> entranceButton;

    void CarDetected(GameObject* car);
    void CarLeft(GameObject* car) { std::erase(carsAtButton, car); }

    void Update() override;
    void OnPointerDown(Object*, Vector2) override;

  private:
    std::vector<Ref<GameObject>> carsAtButton;
};
