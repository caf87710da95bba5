#pragma once
#include "core/objects/socket.h"

// Lets its socket take only one thing at a time, when several fingers hold some over it. Every socket of a character
// gets one.
class KTELimitSocketInteractionToOne : public Component {
    COMPONENT(KTELimitSocketInteractionToOne, Component)
    bool limiting = false;  // its last answer

    void Awake() override;

  private:
    bool CheckSocketForIgnore(KTDraggableObject* draggable, Vector2 position);
};
