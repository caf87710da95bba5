#pragma once
#include "behaviours/generic/frame_animation.h"

class KTCFireStationGarageDoorExterior;

// The door of the garage, as it is seen from inside. Its lever opens and closes both sides of it; while they are up,
// the way through is free.
class KTCFireStationInteriorDoor : public KTBehaviour {
    COMPONENT(KTCFireStationInteriorDoor, KTBehaviour)
    RGameObject garageDoor, rNavigator;  // what moves, and the way out
    Ref<KTClickableObject> lever;
    RComponent DoorExterior;
    bool isUp = false;

    void PointerDown() { Move(!isUp); }
    void Open();  // with its lever
    void Move(bool up);

    void WhenLoaded() override;

  private:
    friend class KTCFireStationGarageDoorExterior;
    void SetLever();
};
