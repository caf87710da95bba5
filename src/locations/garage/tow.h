#pragma once
#include "locations/garage/entrance.h"

// The tow truck. It hangs a car on its hook and pulls it to the garage. After a restart on the way, the car is there.
class KTCGarageTowTruck : public KTBehaviour {
    COMPONENT(KTCGarageTowTruck, KTBehaviour)
    Ref<GameObject> craneUp, craneDown;
    float hook = 2.68f;     // x from the truck's place to that of the car
    Vector2 lift{0.6f, 1};  // how far the hook moves the car
    float tilt = 20;        // of the car on the hook, in degrees

    void CraneDown() { ShowCrane(false); }
    void CraneUp() { ShowCrane(true); }
    // Pulls the car to this x, and then calls arrived. False while the truck is on its way with another car.
    bool FetchCar(KTCGarageCarTire* car, float toX, std::function<void()> arrived);
    bool IsOut() const { return bool(towing); }

    void Start() override;

  private:
    void ShowCrane(bool isUp);
    Routine TowCar(Ref<KTCGarageCarTire> car, float toX);
    void HandleArrived();

    Vector2 home;
    Ref<KTCGarageCarTire> towedCar;
    float targetX = 0, groundY = 0;  // where it puts the car down
    std::function<void()> whenArrived;
    TimedWork towing;
};

// A lamp that blinks when a car has broken down. A tap sends the tow truck, which brings this car onto the lift.
class KTCGarageCallTruck : public KTInteractive {
    COMPONENT(KTCGarageCallTruck, KTInteractive)
    RGameObject lewer, garage;  // the lift; the place on it
    Ref<GameObject> car, truck;
    bool buttonOn = false;
    Ref<GameObject> blibker;     // the light
    Ref<Transform> exterior;     // where the truck puts cars down; if it is missing, beside this lamp
    List<Ref<GameObject>> cars;  // broken cars that wait, the oldest first

    void ReportBroken(KTCGarageCarTire* broken);

    void WhenLoaded() override;
    void Update() override;
    void OnPointerDown(Vector2) override;

  private:
    void DeliverCar(const Ref<KTCGarageCarTire>& towed);
    void PutOnLift(KTCGarageCarTire& towed);
    Ref<KTCGarageCarTire> waitingCar;  // beside the garage, until the lift is free
};

// A button that sends the tow truck for the car in front of it.
class KTCGarageCallTruckNew : public KTInteractive {
    COMPONENT(KTCGarageCallTruckNew, KTInteractive)
    Ref<GameObject> activeButton, truck;
    Ref<KTCGarageEntranceButton> entranceButton;
    RComponent outsideDoor, insideDoor;  // open for the truck; may be missing

    void CarDetected(GameObject* car);
    void CarLeft(GameObject* car) { std::erase(carsAtButton, car); }
    void ActivateButton(GameObject* car) { CarDetected(car); }
    void DeactivateButton() { carsAtButton.clear(); }

    void Update() override;
    void OnPointerDown(Vector2) override;

  private:
    List<Ref<GameObject>> carsAtButton;
};
