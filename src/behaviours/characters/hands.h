#pragma once
#include "core/objects/socket.h"

class KTECharacterController;

// open = false: the hand drops its things and takes no others, because `who` needs it. open = true: `who` doesn't need
// it any more. The hand opens when nobody needs it.
void OpenHand(const Ref<KTSocket>& hand, bool open, Object* who);

// The hand holds things below the face, or beside it if they would reach into the floor. Large things with a grip of
// their own, like a broom, stay at their grip and only move aside a little.
void KeepFaceFree(const Ref<KTSocket>& neck, const Ref<KTSocket>& hand);

// Puts the thing into the nearest empty hand. False when hands can't hold it, or when it lies in another socket.
bool GiveToFreeHand(const KTECharacterController& person, KTDraggableObject* thing);
