#pragma once
#include "behaviours/characters/character.h"

// The base of seats on which people can't use their hands. While they wait in the menu strip, their hands are free.
class ClosedHandsSeat : public KTBehaviour {
    COMPONENT(ClosedHandsSeat, KTBehaviour)

  protected:
    ClosedHandsSeat() = default;
    // Unless a subclass overrides it, closed hands drop their things.
    virtual void SetHandsClosed(KTECharacterController* person, bool areClosed);
    void Watch(const Ref<KTSocket>& seat);  // call it in WhenLoaded

  private:
    void HandleSit(KTDraggableObject* guest);
    void HandleStand(KTDraggableObject* guest);
};
