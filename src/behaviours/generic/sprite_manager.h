/*
 * Swaps the main picture of a draggable thing as it is picked up, put down, placed in a socket or
 * destroyed. Each event picks a look with its rotation and hands it to SetMainSprite, which alone
 * decides whether it is applied. The sockets list tells which sockets and hover tags give the
 * socket look; with noStackInGivenSockets that look also forbids stacking until the thing is
 * removed.
 */
#pragma once
#include "behaviours/containers/stackable.h"
#include "behaviours/generic/tag_list.h"
#include "core/script.h"

// Gives a thing one look while it is held, one on the ground, and one in some sockets, as a towel has.
class KTESpriteManager : public KTInteractive {
    COMPONENT(KTESpriteManager, KTInteractive)
    bool setDragStateOnDestroy = false;
    Ref<Sprite> onDrag;
    float onDragRotation = 0;
    bool setGroundStateOnDestroy = false;
    Ref<Sprite> onGround;
    float onGroundRotation = 0;
    Ref<Sprite> inSocket;
    float inSocketRotation = 0;
    std::vector<SensitiveType> sockets;
    bool noStackInGivenSockets = false;

    void Start() override {
        if (auto socket = Above<KTSocket>()) OnBeforeSocketReceive(this, socket);
        Listen(Draggable()->OnDestroyEvent, &Self::DestroyHandler);
    }
    void OnPointerDown(Object*, Vector2) override { SetMainSprite(onDrag, onDragRotation); }
    void OnPointerUp(Object*, Vector2) override {
        // In a listed socket the ground look would replace the one meant for that socket.
        if (!IsListed(sockets, Above<KTSocket>())) SetMainSprite(onGround, onGroundRotation);
    }
    void OnBeforeSocketReceive(Object*, KTSocket* socket) override {
        IsListed(sockets, socket) ? ShowInSocket() : SetMainSprite(onGround, onGroundRotation);
    }
    void OnOverHoverUp(Object*, KTHovering* hover) override {
        if (IsListed(sockets, hover->hoverTag)) ShowInSocket();
    }
    void OnRemovedFromSocket(Object*, KTSocket*) override {
        SetMainSprite(onGround, onGroundRotation);
        SetCanStack(true);
    }
    void OnDestroy() override {
        // When both flags are set, the look for dragging wins.
        if (setDragStateOnDestroy)
            SetMainSprite(onDrag, onDragRotation);
        else if (setGroundStateOnDestroy)
            SetMainSprite(onGround, onGroundRotation);
    }

  private:
    // Stacking is forbidden even if inSocket is empty and the picture therefore stays as it was.
    void ShowInSocket() {
        SetMainSprite(inSocket, inSocketRotation);
        SetCanStack(false);
    }
    void SetCanStack(bool can) {
        if (auto stackable = noStackInGivenSockets ? Get<KTEStackable>() : nullptr) stackable->canStack = can;
    }
    // Takes the first look that is set, in the order ground, drag, socket, and doesn't ask the two
    // flags.
    void DestroyHandler() {
        if (onGround)
            SetMainSprite(onGround, onGroundRotation);
        else if (onDrag)
            SetMainSprite(onDrag, onDragRotation);
        else
            SetMainSprite(inSocket, inSocketRotation);
    }
    void SetMainSprite(const Ref<Sprite>& look, float rotation) {
        auto pile = Get<KTEStackable>();
        auto thing = Draggable();
        auto main = thing && thing->Sprites() ? thing->Sprites()->MainSprite() : nullptr;
        if (!main || !look || main->GetSprite() == look || (pile && !pile->stack.empty())) return;
        main->transform->SetLocalEuler({0, 0, rotation});
        ShowPicture(thing, look);
    }
};
