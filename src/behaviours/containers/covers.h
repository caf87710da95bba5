#pragma once
#include <map>

#include "behaviours/things/standing.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"

// Hides the things in sockets, for example behind a closed door or in the sand. Fingers can't touch them then, or put
// anything there.
//
//     SocketCovers covers{this};  // a member of the script
class SocketCovers {
  public:
    explicit SocketCovers(Component* owner) : owner(owner) {}
    void SetHidden(KTSocket* socket, bool isHidden) {
        auto& lock = locksBySocketId[socket->InstanceID()];
        lock.Open();
        for (auto& thing : socket->DraggablesList())
            if (thing && thing->Sprites()) thing->Sprites()->SetActive(!isHidden);
        socket->SetCollider(!isHidden);
        socket->OnGrownBack.RemoveAll(owner);
        if (!isHidden) {
            for (auto& thing : socket->DraggablesList()) MakeTouchable(thing);  // content may have it off until then
            return;
        }
        for (auto& thing : socket->DraggablesList()) lock.CloseAll(thing.get());
        socket->OnGrownBack.Add(owner, [this, socket](auto...) { SetHidden(socket, true); });
    }

  private:
    Component* owner;
    std::map<int, TouchLock> locksBySocketId;
};

// Makes a surface solid, or lets the things on it fall, if there is this surface.
inline void SetSolid(const Ref<KTPlacementCollider>& surface, bool isSolid) {
    if (surface && isSolid) surface->EnableCollider();
    if (surface && !isSolid) surface->DisableCollider();
}

// Turns the boards of a cupboard on or off. They are off while its doors are closed: things that are dropped at the
// doors fall to the floor, and things inside stay. Boards above `top`, a height in the world, are always on.
inline void SetBoardsEnabled(const GameObject* cupboard, bool isInReach,
                             float top = std::numeric_limits<float>::infinity()) {
    for (auto* board : cupboard->AllWithin<KTPlacementCollider>()) {
        if (board->WorldPosition().y > top) continue;
        for (auto* thing : board->gameObject->AllWithin<KTDraggableObject>())
            if (!thing->IsFalling() && IsAboveBoard(thing, board)) thing->Physics()->SetKinematic(true);
        board->Collider()->SetEnabled(isInReach);
    }
    if (isInReach) return;
    for (auto* thing : cupboard->AllWithin<KTDraggableObject>())  // those in the air belong to the floor now
        if (thing->IsFalling() || thing->Physics()->Velocity() != Vector2()) thing->BeginDrop();
}
