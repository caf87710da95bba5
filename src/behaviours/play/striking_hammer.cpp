/*
 * Holds a hammer in place while its pictures swing, and gives it back when the object is
 * destroyed.
 */
#include "behaviours/play/striking_hammer.h"

StrikingHammer::StrikingHammer(Ref<KTDraggableObject> held, Vector2 position, Vector2 grip)
    : hammer(std::move(held)), grip(grip) {
    // Turning about the grip moves the pictures as well as rotating them, so the destructor needs
    // both values.
    restPlace = hammer->Sprites()->LocalPosition();
    restAngle = hammer->Sprites()->LocalRotation();
    hammer->lockPosition = true;
    hammer->SetWorldPosition(position);
}

StrikingHammer::~StrikingHammer() {
    if (!hammer) return;
    hammer->Sprites()->SetLocalPosition(restPlace);
    hammer->Sprites()->SetLocalRotation(restAngle);
    hammer->lockPosition = false;
    // A hammer that is held again or lies in a socket must not be dropped.
    if (isLetGo && !hammer->IsMoving() && !hammer->HaveASocketParent()) hammer->BeginDrop();
}

Routine StrikingHammer::Swing(float degrees, float seconds, Ease ease) {
    if (!hammer) co_return;
    float from = hammer->Sprites()->LocalRotation();
    co_await Over(seconds, [=, this](float part) {
        if (!hammer) return;
        hammer->Sprites()->RotateAround(grip, LerpAngle(from, degrees, Eased(ease, part)));
        // Falling means that the finger has let go; the hammer is held up until the destructor
        // drops it.
        if (!hammer->IsFalling()) return;
        isLetGo = true;
        hammer->StopFalling();
        hammer->Physics()->SetKinematic(true);
    });
}
