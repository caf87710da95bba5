#pragma once
#include "behaviours/characters/character.h"

// The base of seats on which hands are closed. Whoever waits in the menu strip has them free.
class HandsFreeSeat : public KTBehaviour {
    COMPONENT(HandsFreeSeat, KTBehaviour)

  protected:
    HandsFreeSeat() = default;
    virtual void CloseHands(KTECharacterController* who, bool close);  // they are emptied, unless a subclass does else
    void Watch(const Ref<KTSocket>& seat);                             // in WhenLoaded

  private:
    void HandleSit(Object*, KTDraggableObject* guest);
    void HandleStand(Object*, KTDraggableObject* guest);
    void HandleSeen(Object* who) { CloseHands(As<KTECharacterController>(who), true); }
    void HandleHidden(Object* who) { CloseHands(As<KTECharacterController>(who), false); }
};
