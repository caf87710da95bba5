/*
 * Waits out a delay, lowers the alpha of a draggable's sprites frame by frame, then calls
 * DestroyMe on it. Start hooks the handlers to the draggable's events, and they begin a fade
 * through BeginFade or end one through StopFade. The handle in fading allows one fade at a time,
 * and StopFade turns the physics and colliders that the fade switched off back on.
 */
#include "behaviours/things/fade_object.h"

DESCRIBE(KTEFadeObject::mySockets, tag, fadeDelayTime, fadeTime, noFade, disableColliders);
DESCRIBE(KTEFadeObject, draggable, fadeDelayTime, fadeTime, fadeOnStart, fadeOnClick, stopOnClick, disableOnFade,
         inSocketFade);
METHODS(KTEFadeObject, StartFade, StopFade, TotallyFade);

void KTEFadeObject::Start() {
    if (!draggable) draggable = Get<KTDraggableObject>();
    if (!draggable) {
        SetEnabled(false);
        return;
    }
    Listen(draggable->OnPointerDown, &Self::HandlePressed);
    Listen(draggable->OnPointerUp, &Self::HandleLetGo);
    Listen(draggable->OnOverSocketRecieve, &Self::HandleReceived);
    Listen(draggable->OnRemovedFromSocket, &Self::HandleRemoved);
    Listen(draggable->OnDestroyEvent, &Self::HandleReturned);
    if (fadeOnStart) StartFade();
}

void KTEFadeObject::BeginFade(mySockets fade) {
    if (fade.fadeDelayTime < 0) fade.fadeDelayTime = fadeDelayTime;
    if (fade.fadeTime < 0) fade.fadeTime = fadeTime;
    // While a fade runs, a further call is ignored, so a caller that wants other times must call
    // StopFade first.
    if (!fading && gameObject->ActiveInHierarchy()) fading = StartRoutine(Fade(std::move(fade)));
}

Routine KTEFadeObject::Fade(mySockets fade) {
    co_await Seconds(fade.fadeDelayTime);
    isVanishing = true;
    if (disableOnFade) {
        draggable->Physics()->SetSimulated(false);
        isHanging = true;
    }
    for (auto* collider : draggable->gameObject->AllWithin<Collider2D>())
        if (fade.disableColliders && collider->Enabled()) {
            // Only colliders that were on are remembered, so StopFade doesn't switch on one that
            // was off before the fade.
            collider->SetEnabled(false);
            colliders.push_back(collider);
        }
    auto sprites = draggable->Sprites();
    for (float left = fade.fadeTime; left > 0; left -= Time::Delta()) {
        sprites->TintColors(sprites->MainSprite()->GetColor().WithAlpha(std::min(left / fadeTime, 1.f)));
        co_await NextFrame();
    }
    TotallyFade();
}

void KTEFadeObject::BeforeSave() {
    if (isVanishing) TotallyFade();
}

// The thing stays as transparent as it is now.
void KTEFadeObject::StopFade() {
    fading.Stop();
    isVanishing = false;
    // isHanging is set only after draggable was used, so StopFade doesn't touch a missing
    // draggable here.
    if (isHanging) draggable->Physics()->SetSimulated(true);
    isHanging = false;
    for (auto& collider : std::exchange(colliders, {}))
        if (collider) collider->SetEnabled(true);
}

void KTEFadeObject::HandlePressed() {
    if (fadeOnClick) {
        StartFade();
        return;
    }
    if (stopOnClick) StopFade();
    draggable->Sprites()->ResetColors();
}

void KTEFadeObject::HandleLetGo() {
    if (!hasSocket && fadeOnClick && fadeOnStart) StartFade();
}

void KTEFadeObject::HandleReceived(KTSocket* socket) {
    // The first entry with the socket's tag wins; without a match, a fade that already runs goes
    // on.
    for (auto& fade : inSocketFade) {
        if (fade.tag != socket->socketTag) continue;
        hasSocket = true;
        StopFade();
        if (!fade.noFade) BeginFade(fade);
        return;
    }
}

void KTEFadeObject::HandleRemoved() {
    if (fadeOnStart && !fadeOnClick) StartFade();
}

void KTEFadeObject::HandleReturned() {
    StopFade();
    draggable->Sprites()->ResetColors();
    draggable->Sprites()->EnableAll();
}
