/*
 * Passes each arrival or removal at a socket on to a list of other objects. Both events end in
 * SetItems, which drives the sound first, then each item's visibility or collider, and last the
 * effects of its switch. Start connects the events and colours the effects for a thing that is
 * already inside.
 */
#include "behaviours/sockets/switching_socket.h"

#include "behaviours/taps/tap_switch.h"

DESCRIBE(KTCHomeOnReceiveObject, items, disableObject, colorPs, soundController, negateCurrentValue,
         disableFirstReceive);

// Gives the effects of a switch the colour of a thing. Only things whose own picture is invisible (alpha 0) give one.
void KTCHomeOnReceiveObject::ColorPs(const KTCHomeOnClickObject* tapSwitch, const KTDraggableObject* thing) {
    auto picture = thing->Get<SpriteRenderer>();
    if (!tapSwitch || !picture || picture->GetColor().a != 0) return;
    for (auto& driven : tapSwitch->gameobjects) {
        auto* system = Effect(GetFrom<KTEInstantiateParticleSystem>(driven)).System();
        // The alpha stays that of the effect, because the picture's is 0 here: (1, 0, 0, 0) on an
        // effect with alpha 0.5 gives (1, 0, 0, 0.5).
        if (system) system->startColor = picture->GetColor().WithAlpha(system->startColor.min.a);
    }
}

void KTCHomeOnReceiveObject::Start() {
    auto socket = Get<KTSocket>();
    if (!socket) return;
    Listen(socket->OnReceivedObject, &Self::HandleOnReceivedObject);
    Listen(socket->OnRemovedObject, &Self::HandeRemovedObject);
    auto inside = socket->Within<KTDraggableObject>();
    if (!inside) return;
    for (auto& item : items) ColorPs(GetFrom<KTCHomeOnClickObject>(item.Target()), inside);
}

void KTCHomeOnReceiveObject::SetItems(bool on, const KTDraggableObject* thing) {
    bool isFirst = disableFirstReceive;
    // The first change uses up the flag, be it an arrival or a removal; isFirst remembers it for
    // this call.
    disableFirstReceive = false;
    if (soundController && !isFirst) soundController->HandleSound(on);
    for (auto& reference : items) {
        auto item = reference.Target();
        if (!item) continue;
        if (disableObject) {
            item->SetActive(on);
            continue;
        }
        // With negateCurrentValue the value of on doesn't count: an enabled collider goes off with
        // the first change and on again with the second.
        if (auto box = item->Get<BoxCollider2D>()) box->SetEnabled(negateCurrentValue ? !box->Enabled() : on);
        if (!isFirst) SwitchEffects(item, on, thing);
    }
}

void KTCHomeOnReceiveObject::SwitchEffects(const GameObject* item, bool on, const KTDraggableObject* thing) const {
    auto tapSwitch = item->Get<KTCHomeOnClickObject>();
    if (!tapSwitch) return;
    tapSwitch->isActive = on;  // the next tap switches it the other way
    if (on && colorPs) ColorPs(tapSwitch, thing);
    for (auto& driven : tapSwitch->gameobjects) tapSwitch->SetPs(GetFrom<KTEInstantiateParticleSystem>(driven));
}
