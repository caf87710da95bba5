#pragma once
#include "locations/garage/car.h"

// An arrow that sends a car through a door. An arrow on the road sends in the car that came to it last. An arrow inside
// sends out the car that stands at its place, as soon as no machine works on this car.
class KTCGarageEntranceButton : public KTInteractive {
    COMPONENT(KTCGarageEntranceButton, KTInteractive)
    enum room : int32_t { Garage, CarWash };

    Ref<GameObject> currentCar;
    Ref<GameObject> ButtonOff;    // shown while there is no car for this arrow
    Ref<GameObject> roomSpawner;  // the car's place inside; null: where the arrow on the other side sends cars
    Ref<KTEObjectAnimation> arrowAnim;
    RGameObject targetSpawner;  // where this arrow sends cars
    RComponent outsideDoor, insideDoor;
    bool isEntrance = false;
    room selectedRoom = Garage;
    bool hasAnimation = false;  // the car drives away first
    bool drivesToDoor = false;  // to the outside door; otherwise to the left, out of sight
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
    KTCGarageCarTire* CarInside() const;               // of an arrow inside: the car that stands at its place, or null
    void NotePlace(KTCGarageCarTire& car) const;       // tells the car that it stands inside
    void SendOut(KTCGarageCarTire* car);               // at once, even if a machine works on it
    bool MoveCarAndSetPreview(KTCGarageCarTire* car);  // false when another car is there
    void Buffer();                                     // sends the car that stands here now
    static void OpenDoor(const RComponent& door);      // if there is one, and it is shut

    void WhenLoaded() override;
    void Update() override;
    void OnPointerDown(Vector2) override;

  private:
    Ref<KTCGarageEntranceButton> OtherSide() const;  // the arrow on the other side of the door
    void ShowCar(GameObject* car);

    List<Ref<GameObject>> carsAtGarage;
    bool isHeld = false;
    bool showsArrow = true;  // while there is a car
    TimedWork leaving;
};
