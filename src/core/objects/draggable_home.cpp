#include "core/objects/draggable_home.h"

#include "core/basics/saving.h"
#include "core/game/general_game_manager.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/draggable.h"
#include "core/objects/placement.h"
#include "core/objects/share_item.h"
#include "core/objects/socket.h"

// Whether the place where the thing began is in this town. What was made in play begins in some room, too: cakes in a
// machine, people before a mirror.
static bool HasHomeHere(const KTDraggableObject& thing) {
    auto& origin = thing.gameObject->sceneOrigin;
    if (origin.IsInScene()) return Origin::Find({origin.file});
    auto item = thing.Get<KTShareItem>();
    bool isFromOtherApp = item && item->HasRecord() && !item->IsFromThisGame();
    return !isFromOtherApp && KTGeneralGameManager::Instance()->RoomAt(thing.startXPos);
}

Vector2 MiddleOfRoom(Origin part) {
    auto& town = *KTGeneralGameManager::Instance();
    const RoomInformations* found = nullptr;
    for (auto& room : town.rooms) {
        if (!room.room || !room.room->SaveHierarchy || room.IsMap()) continue;
        bool isItsRoom = room.room->gameObject->sceneOrigin.file == part.file;
        if (!found || town.IsStartRoom(found) || isItsRoom) found = &room;
    }
    return found ? Vector2((found->leftLimit + found->rightLimit) / 2, 0) : Vector2();
}

void GoHome(KTDraggableObject& thing, bool intoSocket) {
    bool isInRoom = KTGeneralGameManager::Instance()->RoomAt(thing.WorldPosition().x);
    if (!HasHomeHere(thing))
        thing.ResetTo(isInRoom ? thing.WorldPosition() : MiddleOfRoom());
    else if (intoSocket)
        thing.ResetToInitialPosition();
    else
        thing.ResetTo({thing.startXPos, thing.startYPos});
    if (!Saving::IsLoading()) return;
    // Somebody else may stand there now. Nobody moves aside before the town is loaded.
    thing.After(0, [thing = &thing] {
        if (!thing->Holder() && !thing->IsMoving()) thing->FallFromStart();
    });
}

void KTDraggableObject::FindStartSocket() {
    startSocket = -1;
    auto parent = transform->Parent();
    if (!parent) return;
    auto socket = parent->Above<KTSocket>();  // the parent is the socket or one of its hooks
    if (!socket || socket->DraggableParent() != parent->Above<KTDraggableObject>()) return;
    auto identifier = socket->Identifier();
    if (identifier && identifier->ID) startSocket = identifier->ID;
    dropSoundVolume = 1;
}

void KTDraggableObject::ResetToInitialPosition() {
    if (MoveAndSwitchOn({startXPos, startYPos}) && !ReturnToStartSocket()) FallFromStart();
}

void KTDraggableObject::ResetTo(Vector2 position) {
    if (MoveAndSwitchOn(position)) FallFromStart();
}

// Moves the thing and switches its colliders on. False when it is destroyed or switched off.
bool KTDraggableObject::MoveAndSwitchOn(Vector2 position) {
    if (!IsAlive() || !Enabled() || !Physics()) return false;
    StopFalling();
    SetWorldPosition(position);
    Physics()->DraggableCollider()->SetEnabled(true);
    Physics()->SupportCollider()->SetEnabled(true);
    return true;
}

// The thing's home board, when it is behind a shut door and switched off, so that things fall past it. Otherwise null.
static KTPlacementCollider* ShutHomeOf(KTDraggableObject* thing) {
    constexpr float kNear = 0.2f;  // the board may have driven away
    Vector2 feet(thing->WorldPosition().x, thing->Physics()->SupportBottom());
    for (auto* board : GameObject::FindAll<KTPlacementCollider>(Inactive::Include)) {
        if (board->IsFloor() || !board->gameObject->IsOriginalParentOf(*thing->gameObject)) continue;
        Bounds bounds = board->Collider()->GetBounds();
        bool isOverBoard = bounds.Min().x < feet.x && feet.x < bounds.Max().x;
        bool isOnBoard = isOverBoard && std::abs(bounds.Max().y - feet.y) < kNear;
        return isOnBoard && !board->Collider()->ActiveAndEnabled() ? board : nullptr;
    }
    return nullptr;
}

void KTDraggableObject::FallFromStart() {
    dropSoundVolume = 0;
    if (auto* board = ShutHomeOf(this)) {
        StopFalling();  // while it was falling, the door has shut
        KTUtilities::SetParent(this, board);
        Physics()->SetKinematic(true);
        board->UpdateOrdering();
    } else {
        BeginDrop();
    }
    SetLocalRotation(0);
}

// False when the thing has no home socket, or when the socket would have to throw out another thing. When the socket
// refuses the thing, the thing falls, and the answer is true.
bool KTDraggableObject::ReturnToStartSocket() {
    if (startSocket == -1) return false;
    auto socket = GetFrom<KTSocket>(KTIdentifier::WithID(startSocket));
    auto* tag = socket ? ContainsSocketTag(socket->socketTag) : nullptr;
    if (!tag || (socket->DiscardLastItem && socket->Count() > 0)) return false;
    transform->SetLocalScale({1, 1, 1});
    Vector2 pictureScale = Sprites()->Scale();
    Sprites()->SetScale({1, 1});
    auto parent = transform->Parent();
    Vector2 presentPosition = WorldPosition();
    if (auto region = socket->Collider())  // the socket may have been carried elsewhere
        SetWorldPosition(region->GetBounds().Nearest(presentPosition));
    ScopedBool anySize(socket->RemoveIfDraggableIsBigger, false);  // a thing that began there fits
    if (!socket->Receive(this, tag, KTSocket::Entrance::AtOnce) && transform->Parent() == parent) {
        SetWorldPosition(presentPosition);
        FallFromStart();
    }
    Vector3 scale = transform->LocalScale();  // some sockets mirror their things
    transform->SetLocalScale({std::copysign(1.f, scale.x), std::copysign(1.f, scale.y), 1});
    if (Sprites()->Scale() == Vector2(1, 1)) Sprites()->SetScale(pictureScale);  // or else the socket has resized it
    return true;
}
