#pragma once
#include "behaviours/characters/character.h"

// The base of seats on which people can't use their hands. While they wait in the menu strip, their hands are free.
class HandsFreeSeat : public KTBehaviour {
    COMPONENT(HandsFreeSeat, KTBehaviour)

  protected:
    HandsFreeSeat() = default;
    virtual void CloseHands(KTECharacterController* who, bool close);  // here: closed hands drop their things
    void Watch(const Ref<KTSocket>& seat);                             // call it in WhenLoaded

  private:
    void HandleSit(Object*, KTDraggableObject* guest);
    void HandleStand(Object*, KTDraggableObject* guest);
    void HandleSeen(Object* who) { CloseHands(As<KTECharacterController>(who), true); }
    void HandleHidden(Object* who) { CloseHands(As<KTECharacterController>(who), false); }
};
