#pragma once
#include "core/objects/touch_lock.h"
#include "core/script.h"

// Empties a hand and closes it for who needs it, or gives it back. It opens when nobody needs it any more.
void OpenHand(const Ref<KTSocket>& hand, bool open, Object* who);

// Lets the hand hold things below the face, or beside it if they would reach into the floor. Only what is large and has
// a grip of its own, as a broom, is held as its tag says.
void KeepFaceFree(const Ref<KTSocket>& neck, const Ref<KTSocket>& hand);

// A seat or a bed. Who is here lets go what they hold, and takes nothing until they leave.
class EmptyHands : public KTResponse {
    COMPONENT(EmptyHands, KTResponse)
    void WhenLoaded() override;
    void OnReceivedObject(Object*, KTDraggableObject* who) override;
    void OnRemovedObject(Object*, KTDraggableObject*) override { hands.Open(); }

  protected:
    EmptyHands() = default;

  private:
    TouchLock hands;
};
