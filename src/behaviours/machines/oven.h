#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/work.h"

// The base of ovens and microwaves: a place behind a door. While the door is open, things go in and out. Behind the
// shut door, all food is cooked, also on dishes. The door is an animation from shut to open.
class Oven : public KTBehaviour {
    COMPONENT(Oven, KTBehaviour)

    bool isOpen = false;  // the door is open; a subclass that saves this lists it in DESCRIBE

    void WhenLoaded() override;

  protected:
    Oven() = default;
    // Call it in Start. Without an animation of the door, the subclass sets isOpen.
    void UsePlace(Ref<KTSocket> behindDoor, Ref<FrameAnimation> itsDoor);
    bool Cook(float seconds);  // false when the door is open or nothing is inside
    virtual void HandleShut() {}
    virtual void HandleCooked();
    void OpenDoor() {
        if (door) door->PlayAnimation();
    }
    bool IsDoorMoving() const { return door && door->isPlaying; }

    TimedWork cooking;       // the subclass sets its signs
    bool showsHeat = false;  // the food smokes when it is done

  private:
    void HandleDoor();
    void UpdateFoodLock();

    Ref<KTSocket> inside;
    Ref<FrameAnimation> door;
    TouchLock lockedFood;  // behind the shut door
};
