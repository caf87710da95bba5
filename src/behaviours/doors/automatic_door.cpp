/*
 * Opens and closes a door by a frame animation, after a wait that a newer call cancels. The
 * detector keeps a list of the people over its socket, opens the door for the first and closes it
 * after the last.
 */
#include "behaviours/doors/automatic_door.h"

#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"

DESCRIBE(KTCMallPlayObjectAnimation, anim, delay).NotSaved();
METHODS(KTCMallPlayObjectAnimation, PlayAnimation, PlayInverseAnimation);

bool KTCMallPlayObjectAnimation::PlayLater(float wait, State needed) {
    // This comes before the test, so a refused call cancels too: if a closed door waits to open, a
    // call to close it returns false, and the door stays closed.
    StopAllRoutines();
    if (!anim || Now() != needed) return false;
    StartRoutine(Play(wait < 0 ? delay : wait, needed));
    return true;
}

Routine KTCMallPlayObjectAnimation::Play(float wait, State needed) {
    co_await Seconds(wait);
    if (Now() == needed) anim->PlayAnimation();  // it may have moved meanwhile
}

void KTCMallPlayObjectAnimation::OnPointerDown(Vector2) {
    // A false result means closed or no animation, so anim is tested again.
    if (!PlayInverseAnimation() && anim) anim->PlayAnimation();
}

DESCRIBE(KTCMallDetectCharacter, socket, anim, characters).NotSaved();
EVENTS(KTCMallDetectCharacter, OnCharacterDetected);

void KTCMallDetectCharacter::WhenLoaded() {
    characters.clear();
    auto region = socket.GetTarget<KTSocket>();
    if (!region) return;
    Listen(region->OnDraggableDragOverMe, &Self::Socket_OnDraggableDragOverMe);
    Listen(region->OnDraggableExitOverMe, &Self::Socket_OnDraggableExitOverMe);
}

static constexpr float kSoon = 0.5f;  // seconds

void KTCMallDetectCharacter::Socket_OnDraggableDragOverMe(KTDraggableObject* thing, Vector2) {
    auto person = thing->Get<KTECharacterController>();
    if (!person) return;
    OnCharacterDetected(person);
    // Asked before the person is listed. Without this test, repeated calls during a drag would
    // restart the wait each time.
    if (characters.empty() && anim) anim->PlayAnimation(kSoon);
    if (!IsListed(characters, person)) characters.push_back(person);
}

void KTCMallDetectCharacter::Socket_OnDraggableExitOverMe(KTDraggableObject* thing, Vector2) {
    auto person = thing->Get<KTECharacterController>();
    bool wasHere = person && std::erase(characters, person) > 0;
    if (wasHere && characters.empty() && anim) anim->PlayInverseAnimation(kSoon);
}
