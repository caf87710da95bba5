/*
 * Widens or narrows a curtain by one fixed step for each drag call; the finger's direction counts,
 * not how far it moved.
 */
#include "behaviours/doors/curtain.h"

DESCRIBE(KTECurtainSliding, isLeft, speed, minFloat, maxFloat, yScale).Needs<KTClickableObject>();

void KTECurtainSliding::OnPointerDown(Vector2 position) { lastMousePosition = position; }

void KTECurtainSliding::OnPointerDrag(Vector2 position) {
    bool grows = isLeft ? position.x < lastMousePosition.x : position.x > lastMousePosition.x;
    SetScale({Clamp(Scale().x + (grows ? speed : -speed), minFloat, maxFloat), yScale});
    lastMousePosition = position;
}
