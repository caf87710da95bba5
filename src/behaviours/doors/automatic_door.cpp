#include "behaviours/doors/automatic_door.h"

#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"

DESCRIBE(KTCMallPlayObjectAnimation, anim, delay)
.NotSaved();

bool KTCMallPlayObjectAnimation::PlayLater(float wait, bool isClosed) {
    StopAllRoutines();
    if (!anim || (anim->index == 0) != isClosed) return false;
    StartRoutine(Play(wait < 0 ? delay : wait));
    return true;
}

Routine KTCMallPlayObjectAnimation::Play(float wait) {
    co_await Seconds(wait);
    anim->PlayAnimation();
}

void KTCMallPlayObjectAnimation::OnPointerDown(Object*, Vector2) {
    if (!PlayInverseAnimation() && anim) anim->PlayAnimation();
}

DESCRIBE(KTCMallDetectCharacter, socket, anim, characters)
.NotSaved();

void KTCMallDetectCharacter::WhenLoaded() {
    characters.clear();
    auto region = socket.GetTarget<KTSocket>();
    if (!region) return;
    Listen(region->OnDraggableDragOverMe, &Self::Socket_OnDraggableDragOverMe);
    Listen(region->OnDraggableExitOverMe, &Self::Socket_OnDraggableExitOverMe);
}

static constexpr float kSoon = 0.5f;  // seconds

void KTCMallDetectCharacter::Socket_OnDraggableDragOverMe(Object*, KTDraggableObject* draggable, Vector2) {
    auto who = draggable->Get<KTECharacterController>();
    if (!who) return;
    OnCharacterDetected(who);
    if (characters.empty() && anim) anim->PlayAnimation(kSoon);
    if (!IsListed(characters, who)) characters.push_back(who);
}

void KTCMallDetectCharacter::Socket_OnDraggableExitOverMe(Object*, KTDraggableObject* draggable, Vector2) {
    auto who = draggable->Get<KTECharacterController>();
    if (who && std::erase(characters, who) && characters.empty() && anim) anim->PlayInverseAnimation(kSoon);
}
