#pragma once
#include "behaviours/generic/frame_animation.h"
#include "behaviours/generic/work.h"

// The base of ovens and microwaves: a place behind a door. While the door is open things go in and out; shut, it cooks
// all food that is inside, also on dishes. The door is an animation from shut to open.
class Oven : public KTBehaviour {
    COMPONENT(Oven, KTBehaviour)

    bool isOpen = false;  // the door; a subclass that saves it names it in DESCRIBE

    void WhenLoaded() override;

  protected:
    Oven() = default;
    void Use(Ref<KTSocket> place, Ref<FrameAnimation> itsDoor);  // in Start
    bool Cook(float seconds);                                    // false when the door is open or nothing is inside
    virtual void HandleShut() {}
    virtual void HandleCooked();
    void OpenDoor() { door->PlayAnimation(); }
    bool IsDoorMoving() const { return door->isPlaying; }

    Work cooking;            // its signs are the subclass's
    bool showsHeat = false;  // the food smokes when it is done

  private:
    void HandleDoor();
    void LetReach();

    Ref<KTSocket> inside;
    Ref<FrameAnimation> door;
    TouchLock behindDoor;
};

// The base of stoves: a ring that cooks the food on it while it burns, also in pans, some seconds after it came. Eggs
// fry at once, and a teapot steams there. A subclass says whether it burns, and calls Burn when that changes.
class Hob : public KTInteractive {
    COMPONENT(Hob, KTInteractive)

    Event<> OnOvenCooking;  // there was food

    float cookDelay = 0;  // seconds

    void WhenLoaded() override;

  protected:
    Hob() = default;
    void Use(Ref<KTSocket> place);  // in Start; none does nothing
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
