#pragma once
#include "behaviours/toolkit/town_opening.h"
#include "core/script.h"

// The base of most stoves: a ring that cooks food while its flame is on, also in pans. This takes some seconds, but
// eggs fry at once, and a teapot steams. A subclass says in IsBurning whether the flame is on, and calls SetBurning
// when this changes.
class CookingRing : public KTInteractive {
    COMPONENT(CookingRing, KTInteractive)

    Event<> OnOvenCooking;  // called when food is cooked

    float cookDelay = 0;  // seconds

    void WhenLoaded() override;

  protected:
    CookingRing() = default;
    void UseRing(Ref<KTSocket> socket);  // call it in Start; without a ring the stove does nothing
    void SetBurning(bool burns);
    virtual bool IsBurning() const = 0;
    virtual void SetSteaming(KTDraggableObject* teapot, bool steams);
    virtual void HandleFilled(KTDraggableObject* thing);   // was put into a pan, or into a holder for teapots
    virtual void HandleEmptied(KTDraggableObject* thing);  // was taken out of it
    virtual void HandleRemoved(KTDraggableObject* pan);

  private:
    void HandleReceived(KTDraggableObject* pan);
    void StopListeningTo(KTDraggableObject* pan);
    void Cook();
    Routine YCook();

    Ref<KTSocket> ring;
    TownOpening opening;
};
