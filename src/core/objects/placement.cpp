#include "core/objects/placement.h"

#include "core/game/utilities.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"

DESCRIBE(KTPlacementCollider, onCollisionGo, forceAddToSocket, dynamicOrder).Key("onCollisionGo", -534925637);

std::vector<KTPlacementCollider*> KTPlacementCollider::placements;

void KTPlacementCollider::Prepare() {
    if (As<PolygonCollider2D>(Collider())) Collider()->SetTrigger(true);
    if (dynamicOrder && SortingGroup()) SortingGroup()->SetEnabled(false);
    placements.push_back(this);
}

void KTPlacementCollider::Retire() { std::erase(placements, this); }

Ref<Collider2D> KTPlacementCollider::Collider() {
    if (!eventCollider) eventCollider = Get<Collider2D>();
    return eventCollider;
}

Ref<SortingGroup> KTPlacementCollider::SortingGroup() {
    if (!sortingGroup) sortingGroup = Get<::SortingGroup>();
    return sortingGroup;
}

int KTPlacementCollider::Order() { return IsFloor() ? 0 : SortingGroup()->SortingOrder(); }

void KTPlacementCollider::SetOrder(int order) {
    if (!IsFloor()) SortingGroup()->SetSortingOrder(order);
}

bool KTPlacementCollider::IsRayOriginPointOverlapedCollHit() const {
    if (As<EdgeCollider2D>(RayColliderHit) || RayOriginPoint.y < 0) return false;
    return RayColliderHit->Contains(RayOriginPoint);
}

bool KTPlacementCollider::LetsPast(KTDraggableObject* draggable) {
    if (!onCollisionGo || onCollisionGo->Contains(draggable)) return false;
    bool isFree = !onCollisionGo->Collider()->IsLocked() && onCollisionGo->CanRecieve(draggable);
    const KTSocketTag* tag = draggable->ContainsSocketTag(onCollisionGo->socketTag);
    bool isMeant = forceAddToSocket || (tag && !tag->onlyDetectHover);
    return isMeant ? !isFree : !onCollisionGo->IsFitting(draggable->Physics());
}

void KTPlacementCollider::OnCollisionEnter2D(const Collision2D& collision) {
    Ref<KTDraggableObject> draggable = collision.gameObject->Get<KTDraggableObject>();
    bool isFree = draggable && !draggable->Holder();  // it may touch two such surfaces at once
    if (isFree && onCollisionGo && PutIntoSocket(draggable)) OnCollisionAddToSocket(this, draggable);
    OnCollision(this, collision);
}

bool KTPlacementCollider::PutIntoSocket(KTDraggableObject* draggable) {
    auto& socket = *onCollisionGo;
    const KTSocketTag* tag = draggable->ContainsSocketTag(socket.socketTag);
    KTSocketTag forcedTag{socket.socketTag};
    if (tag && tag->onlyDetectHover) tag = nullptr;
    if (!tag && forceAddToSocket) tag = &forcedTag;
    bool isOpen = socket.Collider()->Enabled() && !socket.Collider()->IsLocked();  // no lid is on it
    if (!tag || !isOpen) return false;
    if (socket.draggableIgnoreInterogations.Invoke(draggable, draggable->WorldPosition())) return false;
    return socket.IsFitting(draggable->Physics()) && socket.Receive(draggable, tag);
}

void KTPlacementCollider::UpdateOrdering() {
    bool isArea = Collider()->IsTrigger();
    auto group = SortingGroup();
    int floorLayer = SortingLayers::Id(NameOf(SpriteLayer::S_INTERACTIVE));
    int layer = isArea || !group ? floorLayer : group->SortingLayer();
    for (int i = 0; i < transform->ChildCount(); ++i) {
        auto draggable = transform->Child(i)->Below<KTDraggableObject>();
        if (!draggable) continue;
        int order = i + 1;
        if (IsFloor()) {
            bool isPassing = isArea && draggable->IgnoreDropOverDragables();
            order = KTUtilities::GetOrderByY(isPassing ? draggable->ExpectedHeight()
                                                       : draggable->Physics()->SupportBottom());
        }
        draggable->UpdateSorting(order, layer);
        if (isArea) draggable->SetLocalPositionZ(i * -0.01f);
    }
    OnLayerUpdate();
}

void KTPlacementCollider::DisableCollider() {
    Collider()->SetEnabled(false);
    for (auto* child : transform->Children())
        if (auto draggable = child->Get<KTDraggableObject>()) draggable->BeginDrop();
}

void KTPlacementCollider::EnableCollider() { Collider()->SetEnabled(true); }
