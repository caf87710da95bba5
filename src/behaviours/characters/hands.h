#pragma once
#include "core/objects/socket.h"

class KTECharacterController;

inline bool IsHand(const KTSocket* socket) {  // of a person or a mannequin
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    return socket->socketTag.IsEqual(Tag::CharLeftHand) || socket->socketTag.IsEqual(Tag::CharRightHand);
}

// Closed: the hand drops its things and takes no others, because this user needs it. Open: this user doesn't need the
// hand any more. It opens when it has no users left.
void SetHandOpen(const Ref<KTSocket>& hand, bool isOpen, Object* user);

// The hand holds things below the face, or beside it if they would reach into the floor. Large things with a grip of
// their own, like a broom, stay at their grip and only move aside a little.
void KeepFaceFree(const Ref<KTSocket>& neck, const Ref<KTSocket>& hand);

// Puts the thing into the nearest empty hand. False when hands can't hold it, or when it lies in another socket.
bool GiveToFreeHand(const KTECharacterController& person, KTDraggableObject* thing);
