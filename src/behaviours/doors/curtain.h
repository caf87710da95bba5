#pragma once
#include "core/script.h"

// A curtain that a finger draws open and closed.
class KTECurtainSliding : public KTInteractive {
    COMPONENT(KTECurtainSliding, KTInteractive)

    bool isLeft = true;                                              // grows to the left
    float speed = 0.05f, minFloat = 0.2f, maxFloat = 1, yScale = 1;  // of the scale; speed: its change with each move

    void OnPointerDown(Vector2 position) override;
    void OnPointerDrag(Vector2 position) override;

  private:
    Vector2 lastMousePosition;
};
