/*
 * Switches a parachute between its four looks as it is put on, taken off, opened and let down.
 * Socket events handle wearing, while OpenParachute and LetDownParachute are called from outside.
 * All of them end in ShowOnly, and accessorySocket remembers where the parachute is worn.
 */
#include "behaviours/vehicles/parachute.h"

#include "behaviours/characters/character.h"
#include "core/game/utilities.h"
#include "core/script.h"

DESCRIBE(KTEParachuteFixer, dragCollider, offCharState, onCharState, groundOpenState, openState);
METHODS(KTEParachuteFixer, OpenParachute, LetDownParachute);

void KTEParachuteFixer::Start() {
    auto thing = Get<KTDraggableObject>();
    if (!thing) return;
    Listen(thing->OnOverSocketRecieve, &Self::HandleSocketReceive);
    Listen(thing->OnRemovedFromSocket, &Self::HandleSocketRemove);
    // A parachute that is worn already gets its socket here, as the listeners only hear of later
    // changes.
    bool isWorn = Above<KTECharacterController>();
    accessorySocket = isWorn ? Above<KTSocket>() : nullptr;
    SetDrawnAsOne(true);
    ShowLying();
    if (isWorn) ShowWorn();  // its cord begins anew, too
}

void KTEParachuteFixer::HandleSocketReceive(KTSocket* socket) {
    // Other sockets, such as a hand, change nothing: only the accessory socket of a character
    // counts as wearing.
    if (!socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharAccessory)) return;
    accessorySocket = socket;
    ShowWorn();
}

void KTEParachuteFixer::HandleSocketRemove(KTSocket* socket) {
    if (!socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharAccessory)) return;
    // Has to come before the socket is forgotten, because SetDrawnAsOne also switches the
    // SortingGroup of accessorySocket back on.
    SetDrawnAsOne(true);
    accessorySocket = nullptr;
    ShowLying();
}

void KTEParachuteFixer::OpenParachute() {
    SetDrawnAsOne(false);
    ShowWorn(&openState);
}
void KTEParachuteFixer::LetDownParachute() { ShowWorn(&groundOpenState); }

void KTEParachuteFixer::SetDrawnAsOne(bool on) {
    KTUtilities::ComponentSetActive<SortingGroup>(this, on);
    KTUtilities::ComponentSetActive<SortingGroup>(accessorySocket, on);
}

// Shows the looks in the list and hides the rest. They are compared by address, so the null that
// ShowWorn passes for a packed parachute matches none of them.
void KTEParachuteFixer::ShowOnly(std::initializer_list<const RGameObject*> looks) {
    for (auto* look : {&offCharState, &onCharState, &openState, &groundOpenState})
        SetShown(*look, std::ranges::find(looks, look) != looks.end());
    // The collider is switched on again after every change of look.
    if (auto collider = dragCollider.GetTarget<BoxCollider2D>()) collider->SetEnabled(true);
}
