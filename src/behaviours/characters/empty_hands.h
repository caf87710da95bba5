#pragma once
#include "core/basics/touch_lock.h"
#include "core/script.h"

class KTECharacterController;

// Both hands of the person drop what they hold, and take nothing until the lock opens.
void EmptyAndLockHands(const KTECharacterController& person, TouchLock& hands);

// The base of sockets in which people drop what they hold, and can't hold anything until they leave or wait in the menu
// strip.
class EmptyHands : public KTResponse {
    COMPONENT(EmptyHands, KTResponse)

    void WhenLoaded() override { LockHands(); }
    void OnReceivedObject(KTDraggableObject*) override { LockHands(); }
    void OnRemovedObject(KTDraggableObject* guest) override;
    void OnGuestHidden(KTDraggableObject*) override { LockHands(); }

  protected:
    EmptyHands() = default;
    void LockHands();  // of everybody who is here, and not in the menu strip

  private:
    TouchLock hands;
};
