#pragma once
#include "core/objects/socket.h"

// For this frame only: the socket has room for `capacity` things, and a new thing doesn't push out an old one.
// Call it when a finger lets go of a thing over the socket.
void OpenForADrop(KTSocket* socket, int capacity);

// When several fingers hold things over the same socket, only one of these things can go in. Every socket of a person
// has this script.
class KTELimitSocketInteractionToOne : public Component {
    COMPONENT(KTELimitSocketInteractionToOne, Component)
    bool limiting = false;  // the last answer: true means that the socket refused a thing

    void Awake() override;

  private:
    bool CheckSocketForIgnore();
};

// Things that don't fit into this socket ignore it, and reach what is behind it. Sockets on a body need this because
// they are larger than they look.
class OnlyForItsOwn : public Component {
    COMPONENT(OnlyForItsOwn, Component)
    void Awake() override;

  private:
    bool RefusesForeignThing(KTDraggableObject* thing);
};
