#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/town_opening.h"

// The base of scripts that react when a tap opens or closes a door, lid or screen.
class DoorFollower : public KTBehaviour {
    COMPONENT(DoorFollower, KTBehaviour)
    void WhenLoaded() override;

  protected:
    DoorFollower() = default;
    virtual Ref<KTEClickObjectAnimation> Door() const { return Get<KTEClickObjectAnimation>(); }  // may be null
    virtual void Follow(bool isOpen) = 0;

  private:
    void HandleOpen() { Follow(true); }
    void HandleClosed() { Follow(false); }
    Ref<KTEClickObjectAnimation> followedDoor;
    TownOpening opening;
};
