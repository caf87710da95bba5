/*
 * Fries what is in the stove's socket while the flame is on. A tap flips isOn and starts or stops
 * the frying there, and the socket's events do the same for a pan that comes or goes later.
 */
#include "behaviours/machines/stove.h"

#include "behaviours/food/frying.h"
#include "engine/animate/animator.h"

DESCRIBE(KTEStove, stoveCont, stoveAnimation, animButtonOff, animButtonOn, animOnName, animOffName, isOn).NotSaved();

void KTEStove::Start() {
    if (!stoveCont) return;
    Listen(stoveCont->OnReceivedObject, &Self::HandleStoveReceive);
    Listen(stoveCont->OnRemovedObject, &Self::HandleStoveRemove);
}

void KTEStove::OnPointerDown(Vector2) {
    isOn = !isOn;
    if (auto knob = Get<Animator>()) knob->Play(isOn ? animButtonOn : animButtonOff);
    if (auto flames = GetFrom<Animator>(stoveAnimation)) flames->Play(isOn ? animOnName : animOffName);
    // Without a socket the knob and the flames still change, but nothing fries.
    if (!stoveCont) return;
    if (isOn)
        StartFrying(stoveCont->gameObject);
    else
        StopFrying(stoveCont->gameObject);
}

void KTEStove::HandleStoveReceive(KTDraggableObject* pan) {
    if (isOn) StartFrying(pan->gameObject);
}

void KTEStove::HandleStoveRemove(KTDraggableObject* pan) { StopFrying(pan->gameObject); }
