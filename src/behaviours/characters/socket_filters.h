#pragma once
#include "core/objects/socket.h"

// For what is let go here now, a socket has room for so many things, and nothing has to leave it. In the next frame it
// is as before.
void OpenForADrop(KTSocket* socket, int capacity);

// Lets its socket take only one thing at a time, when several fingers hold some over it. Every socket of a character
// gets one.
class KTELimitSocketInteractionToOne : public Component {
    COMPONENT(KTELimitSocketInteractionToOne, Component)
    bool limiting = false;  // its last answer

    void Awake() override;

  private:
    bool CheckSocketForIgnore(KTDraggableObject* draggable, Vector2 position);
};

// What can't go into its socket meets what is behind it: places on a body are larger than they look.
class OnlyForItsOwn : public Component {
    COMPONENT(OnlyForItsOwn, Component)
    void Awake() override;

  private:
    bool IsForeign(KTDraggableObject* draggable, Vector2 position);
};
