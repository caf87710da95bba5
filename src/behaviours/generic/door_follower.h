#pragma once
#include "behaviours/generic/frame_animation.h"

// Heeds the door, lid or screen on its own object, which a tap opens and closes.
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
