#pragma once
#include "behaviours/animation/frame_animation.h"

// The garage door, as it is seen from inside. Its lever moves this door and the same door as it is seen from outside.
// While the door is up, the way out is free.
class KTCFireStationInteriorDoor : public KTBehaviour {
    COMPONENT(KTCFireStationInteriorDoor, KTBehaviour)
    RGameObject garageDoor, rNavigator;  // the part that moves, and the arrow that leads out
    Ref<KTClickableObject> lever;
    RComponent DoorExterior;
    bool isUp = false;

    void PointerDown() { SetRaised(!isUp); }
    void MoveUp() { SetRaised(true); }
    void MoveDown() { SetRaised(false); }
    void Open();             // also moves the lever
    void SetLever(bool up);  // puts only the lever where it is while the doors are up or down
    void SetRaised(bool up);

    void Start() override;
};
