#pragma once
#include "behaviours/animation/frame_animation.h"

// The base of scripts that react when a tap opens or closes the door, lid or screen on the same object.
class DoorFollower : public KTBehaviour {
    COMPONENT(DoorFollower, KTBehaviour)
    void WhenLoaded() override;

  protected:
    DoorFollower() = default;
    virtual void Follow(bool isOpen) = 0;

  private:
    void HandleOpen() { Follow(true); }
    void HandleClosed() { Follow(false); }
};
