#include "behaviours/vehicles/parachute.h"

#include "behaviours/characters/character.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/utilities.h"

DESCRIBE(KTEParachuteFixer, dragCollider, offCharState, onCharState, groundOpenState, openState);
METHODS(KTEParachuteFixer, OpenParachute, LetDownParachute);

void KTEParachuteFixer::Start() {
    auto draggable = Get<KTDraggableObject>();
    Listen(draggable->OnOverSocketRecieve, &Self::HandleSocketReceive);
    Listen(draggable->OnRemovedFromSocket, &Self::HandleSocketRemove);
}
void KTEParachuteFixer::WhenLoaded() {
    bool isWorn = Above<KTECharacterController>();
    accessorySocket = isWorn ? Above<KTSocket>() : nullptr;
    SetGroups(true);
    Show(false);
    Show(isWorn);  // its cord begins anew, too
}
void KTEParachuteFixer::HandleSocketReceive(Object*, KTSocket* socket) {
    if (!socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharAccessory)) return;
    accessorySocket = socket;
    Show(true);
}
void KTEParachuteFixer::HandleSocketRemove(Object*, KTSocket* socket) {
    if (!socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharAccessory)) return;
    SetGroups(true);
    accessorySocket = nullptr;
    Show(false);
}
void KTEParachuteFixer::OpenParachute() {
    SetGroups(false);
    Show(true, &openState);
}
void KTEParachuteFixer::LetDownParachute() { Show(true, &groundOpenState); }

void KTEParachuteFixer::SetGroups(bool on) {
    KTUtilities::ComponentSetActive<SortingGroup>(this, on);
    KTUtilities::ComponentSetActive<SortingGroup>(accessorySocket, on);
}
void KTEParachuteFixer::Show(bool isWorn, const RGameObject* alsoOpen) {
    SetShown(offCharState, !isWorn);
    SetShown(onCharState, isWorn);
    SetShown(openState, alsoOpen == &openState);
    SetShown(groundOpenState, alsoOpen == &groundOpenState);
    if (auto collider = dragCollider.GetTarget<BoxCollider2D>()) collider->SetEnabled(true);
}
