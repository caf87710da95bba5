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
    void Use(Ref<KTSocket> place, Ref<FrameAnimation> itsDoor);  // call it in Start
    bool Cook(float seconds);                                    // false when the door is open or nothing is inside
    virtual void HandleShut() {}
    virtual void HandleCooked();
    void OpenDoor() { door->PlayAnimation(); }
    bool IsDoorMoving() const { return door->isPlaying; }

    Work cooking;            // the subclass sets its signs
    bool showsHeat = false;  // the food smokes when it is done

  private:
    void HandleDoor();
    void LetReach();

    Ref<KTSocket> inside;
    Ref<FrameAnimation> door;
    TouchLock behindDoor;
};

// The base of stoves: a ring that cooks food while it burns, also in pans. This takes some seconds, but eggs fry at
// once, and a teapot steams. A subclass says in Burns whether the ring burns, and calls Burn when this changes.
class Hob : public KTInteractive {
    COMPONENT(Hob, KTInteractive)

    Event<> OnOvenCooking;  // called when food is cooked

    float cookDelay = 0;  // seconds

    void WhenLoaded() override;

  protected:
    Hob() = default;
    void Use(Ref<KTSocket> place);  // call it in Start; without a place the stove does nothing
    void Burn(bool on);
    virtual bool Burns() const = 0;
    virtual void Steam(KTDraggableObject* teapot, bool on);
    virtual void HandleFilled();  // something was put into a pan
    virtual void HandleEmptied() {}
    virtual void HandleRemoved(Object* sender, KTDraggableObject* pan);

  private:
    void HandleReceived(Object* sender, KTDraggableObject* pan);
    void ListenTo(KTDraggableObject* pan, bool on);
    void TellTeapot(KTDraggableObject* pan, bool on);
    void Cook();
    Routine YCook();

    Ref<KTSocket> ring;
};
