#pragma once
#include "core/objects/socket.h"

class KTECharacterController;

// Empties a hand and closes it for who needs it, or gives it back. It opens when nobody needs it any more.
void OpenHand(const Ref<KTSocket>& hand, bool open, Object* who);

// Lets the hand hold things below the face, or beside it if they would reach into the floor. What is large and has a grip
// of its own, as a broom, stays in it, and only gives way a little.
void KeepFaceFree(const Ref<KTSocket>& neck, const Ref<KTSocket>& hand);

// The nearer of the hands that have nothing takes it, if it is for hands and lies in no other place.
bool GiveToFreeHand(const KTECharacterController& person, KTDraggableObject* thing);
