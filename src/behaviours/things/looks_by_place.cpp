/*
 * Picks a sprite and a rotation for the main picture when the thing is pressed, let go, put in a
 * socket, taken out or destroyed. The handlers end in SetMainSprite, which makes the change or
 * declines it. With noStackInGivenSockets, a listed socket also turns stacking off, and removal
 * turns it on again.
 */
#include "behaviours/things/looks_by_place.h"

#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/hovering.h"

DESCRIBE(KTESpriteManager, setDragStateOnDestroy, onDrag, onDragRotation, setGroundStateOnDestroy, onGround,
         onGroundRotation, inSocket, inSocketRotation, sockets, noStackInGivenSockets);
METHOD_AS(KTESpriteManager, SetMainSprite,
          [](KTESpriteManager& thing, Ref<Sprite> look) { thing.SetMainSprite(look, 0); });

void KTESpriteManager::Start() {
    if (auto socket = Above<KTSocket>()) OnBeforeSocketReceive(socket);
    if (auto thing = Get<KTDraggableObject>()) Listen(thing->OnDestroyEvent, &Self::DestroyHandler);
}

void KTESpriteManager::OnPointerUp(Vector2) {
    // A thing let go while it is in a listed socket keeps its look.
    if (!IsListed(sockets, Above<KTSocket>())) ShowOnGround();
}

void KTESpriteManager::OnBeforeSocketReceive(KTSocket* socket) {
    if (IsListed(sockets, socket))
        ShowInSocket();
    else
        ShowOnGround();
}

void KTESpriteManager::OnOverHoverUp(KTHovering* hover) {
    if (IsListed(sockets, hover->hoverTag)) ShowInSocket();
}

void KTESpriteManager::OnRemovedFromSocket(KTSocket*) {
    ShowOnGround();
    SetCanStack(true);
}

void KTESpriteManager::OnDestroy() {
    if (setDragStateOnDestroy)
        ShowHeld();
    else if (setGroundStateOnDestroy)
        ShowOnGround();
}

void KTESpriteManager::ShowInSocket() {
    SetMainSprite(inSocket, inSocketRotation);
    SetCanStack(false);
}

void KTESpriteManager::SetCanStack(bool can) {
    if (auto stackable = noStackInGivenSockets ? Get<KTEStackable>() : nullptr) stackable->canStack = can;
}

void KTESpriteManager::DestroyHandler() {
    // Goes by which sprites are set, not by the two flags: ground first, then held, then socket.
    if (onGround)
        ShowOnGround();
    else if (onDrag)
        ShowHeld();
    else
        SetMainSprite(inSocket, inSocketRotation);
}

void KTESpriteManager::SetMainSprite(const Ref<Sprite>& look, float rotation) {
    auto pile = Get<KTEStackable>();
    auto thing = Get<KTDraggableObject>();
    auto main = thing && thing->Sprites() ? thing->Sprites()->MainSprite() : nullptr;
    // Declining leaves the rotation alone too: a missing sprite, a look that is shown already or a
    // pile with things in it changes nothing.
    if (!main || !look || main->GetSprite() == look || (pile && !pile->stack.empty())) return;
    main->transform->SetLocalEuler({0, 0, rotation});
    ShowPicture(thing, look);
}
