#pragma once
#include "core/script.h"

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
