#pragma once
#include "locations/garage/car.h"

// An arrow that sends a car through a door. An arrow on the road sends in the car that came to it last. An arrow inside
// sends out the car that stands at its place, as soon as no machine works on this car.
class KTCGarageEntranceButton : public KTInteractive {
    COMPONENT(KTCGarageEntranceButton, KTInteractive)
    enum room { Garage, CarWash };

    Ref<GameObject> currentCar;
    Ref<GameObject> ButtonOff;    // shown while there is no car for this arrow
    Ref<GameObject> roomSpawner;  // the car's place inside
    Ref<KTEObjectAnimation> arrowAnim;
    RGameObject targetSpawner;  // where this arrow sends cars
    RComponent outsideDoor, insideDoor;
    bool isEntrance = false;
    int selectedRoom = Garage;  // a value of the enum room
    bool hasAnimation = false;  // the car drives to the door first
    RGameObject targetRoomButtonGameObject;
    ButtonClickedEvent carRecivedEvent, carLeftEvent;

    void CarDetected(GameObject* car);  // it stands in front of this arrow
    void CarLeft(GameObject* car);
    void ActivateButton(GameObject* car);
    void DeactivateButton();
    void AnimationSetActive(bool active) { showsArrow = active; }
    void TurnButtonOn() { isHeld = false; }
    void TurnButtonOff() { isHeld = true; }  // while a machine works on the car
    bool IsSpawnerOccupied() const { return KTCGarageCarTire::FindAt(targetSpawner.Target()); }
    void SendOut(KTCGarageCarTire* car);               // at once, even if a machine works on it
    bool MoveCarAndSetPreview(KTCGarageCarTire* car);  // false when another car is there

    void WhenLoaded() override;
    void Update() override;
    void OnPointerDown(Vector2) override;

  private:
    Ref<KTCGarageEntranceButton> OtherSide() const;  // the arrow on the other side of the door
    KTCGarageCarTire::Place Destination() const;
    void ShowCar(GameObject* car);
    void OpenDoors();

    List<Ref<GameObject>> carsAtGarage;
    bool isHeld = false;
    bool showsArrow = true;  // while there is a car
    TimedWork leaving;
};
