/*
 * Fades a thing out and then disposes of it through its draggable. A routine waits, lowers the
 * alpha of the sprites frame by frame and ends in DestroyMe; touches and sockets begin it or cut
 * it short. When the draggable reports its disposal, colours and sprites are put back.
 */
#include "behaviours/generic/fade_object.h"

DESCRIBE(KTEFadeObject::mySockets, tag, fadeDelayTime, fadeTime, noFade, disableColliders);
DESCRIBE(KTEFadeObject, draggable, fadeDelayTime, fadeTime, fadeOnStart, fadeOnClick, stopOnClick, disableOnFade,
         inSocketFade);

void KTEFadeObject::Start() {
    if (!draggable) draggable = Get<KTDraggableObject>();
    if (!draggable) return SetEnabled(false);
    Listen(draggable->OnDestroyEvent, &Self::HandleReturned);
    if (fadeOnStart) StartFade();
}

// Does nothing while a fade is waiting or running, so a caller that wants other times must stop
// that one first, as OnOverSocketRecieve does.
void KTEFadeObject::Begin(float delay, float seconds, bool disableColliders) {
    if (!fading && gameObject->ActiveInHierarchy()) fading = StartRoutine(Fade(delay, seconds, disableColliders));
}

Routine KTEFadeObject::Fade(float delay, float seconds, bool disableColliders) {
    co_await Seconds(delay);
    if (disableOnFade) draggable->Physics()->SetSimulated(false);
    if (disableColliders) SwitchColliders(false);
    auto sprites = draggable->Sprites();
    for (float left = seconds; left > 0; left -= Time::Delta()) {
        sprites->TintColors(sprites->MainSprite()->GetColor().WithAlpha(std::min(left / fadeTime, 1.f)));
        co_await NextFrame();
    }
    // Begin refuses as long as this handle is set, so it is emptied before the thing is disposed
    // of.
    fading = {};
    draggable->DestroyMe();
    if (disableOnFade) draggable->Physics()->SetSimulated(true);
    if (disableColliders) SwitchColliders(true);
}

void KTEFadeObject::SwitchColliders(bool on) {
    for (auto* collider : draggable->gameObject->AllBelow<Collider2D>()) collider->SetEnabled(on);
}

void KTEFadeObject::OnPointerDown(Object*, Vector2) {
    // This wins over stopOnClick, and the colours are then left as they are.
    if (fadeOnClick) return StartFade();
    if (stopOnClick) StopFade();
    draggable->Sprites()->ResetColors();
}

void KTEFadeObject::OnPointerUp(Object*, Vector2) {
    if (!hasSocket && fadeOnClick && fadeOnStart) StartFade();
}

void KTEFadeObject::OnOverSocketRecieve(Object*, KTSocket* socket) {
    // The first entry with the socket's tag decides. With noFade it only ends a running fade; a
    // socket that isn't listed leaves the fade going.
    for (auto& how : inSocketFade) {
        if (how.tag != socket->socketTag) continue;
        hasSocket = true;
        StopFade();
        if (!how.noFade) Begin(how.fadeDelayTime, how.fadeTime, how.disableColliders);
        return;
    }
}

void KTEFadeObject::OnRemovedFromSocket(Object*, KTSocket*) {
    if (fadeOnStart && !fadeOnClick) StartFade();
}

void KTEFadeObject::HandleReturned() {
    StopFade();
    draggable->Sprites()->ResetColors();
    draggable->Sprites()->EnableAll();
}
