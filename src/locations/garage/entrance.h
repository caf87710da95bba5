#pragma once
#include "locations/garage/car.h"

// An arrow that takes a car through a door. Those on the road send in the car before them; those inside send out the
// one that stands at their place, as soon as nothing works on it.
class KTCGarageEntranceButton : public KTInteractive {
    COMPONENT(KTCGarageEntranceButton, KTInteractive)
    enum room { Garage, CarWash };

    Ref<GameObject> currentCar;
    Ref<GameObject> ButtonOff;    // how it looks while there is no car for it
    Ref<GameObject> roomSpawner;  // the place inside
    Ref<KTEObjectAnimation> arrowAnim;
    RGameObject targetSpawner;  // where its cars go
    RComponent outsideDoor, insideDoor;
    bool isEntrance = false;
    int selectedRoom = Garage;  // one of room
    bool hasAnimation = false;  // the car is seen to drive off
    RGameObject targetRoomButtonGameObject;
    ButtonClickedEvent carRecivedEvent, carLeftEvent;

    void CarDetected(GameObject* car);  // stands before it
    void CarLeft(GameObject* car);
    void TurnButtonOn() { isHeld = false; }
    void TurnButtonOff() { isHeld = true; }  // while a machine works on its car
    bool IsSpawnerOccupied() const { return KTCGarageCarTire::In(targetSpawner.Target()); }
    void SendOut(KTCGarageCarTire* car);               // at once, whatever is done to it
    bool MoveCarAndSetPreview(KTCGarageCarTire* car);  // false when there is no room for it

    void WhenLoaded() override;
    void Update() override;
    void OnPointerDown(Object*, Vector2) override;

  private:
    Ref<KTCGarageEntranceButton> Other() const;
    void Show(GameObject* car);
    void OpenDoors();

    std::vector<Ref<GameObject>> carsAtGarage;
    bool isHeld = false;
    Work leaving;
};
