/*
 * Surfaces keep the things that rest on them as child transforms, and derive the drawing order
 * from those children. A touch by a free thing first offers it to the socket in onCollisionGo, if
 * there is one, and listeners of OnCollision hear of the touch afterwards, whatever the socket
 * said. LetsPast answers beforehand whether a falling thing should pass, by rules close to those
 * of PutIntoSocket, so a change to one needs a look at the other.
 */
#include "core/objects/placement.h"

#include "core/game/utilities.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"

DESCRIBE(KTPlacementCollider, onCollisionGo, forceAddToSocket, dynamicOrder).Key("onCollisionGo", -534925637);
METHODS(KTPlacementCollider, DisableCollider, EnableCollider, UpdateOrdering);

List<KTPlacementCollider*> KTPlacementCollider::placements;

void KTPlacementCollider::Prepare() {
    // A polygon is an area to stand in, so it becomes a trigger, and IsFloor is true from here on.
    if (As<PolygonCollider2D>(Collider())) Collider()->SetTrigger(true);
    if (dynamicOrder && SortingGroup()) SortingGroup()->SetEnabled(false);
    placements.push_back(this);
}

// The list holds plain pointers, so a surface has to leave it before its memory goes.
void KTPlacementCollider::AfterDestroy() { std::erase(placements, this); }

Ref<Collider2D> KTPlacementCollider::Collider() {
    if (!eventCollider) eventCollider = Get<Collider2D>();
    return eventCollider;
}

Ref<SortingGroup> KTPlacementCollider::SortingGroup() {
    if (!sortingGroup) sortingGroup = Get<::SortingGroup>();
    return sortingGroup;
}

int KTPlacementCollider::Order() { return IsFloor() || !SortingGroup() ? 0 : SortingGroup()->SortingOrder(); }

void KTPlacementCollider::SetOrder(int order) {
    if (!IsFloor() && SortingGroup()) SortingGroup()->SetSortingOrder(order);
}

bool KTPlacementCollider::IsInside(const Collider2D& surface, Vector2 foot) {
    bool isLine = As<const EdgeCollider2D>(&surface);
    // A foot below height 0 is never inside, even where the collider contains it.
    return !isLine && foot.y >= 0 && surface.Contains(foot);
}

static bool HasLid(KTSocket& socket) { return socket.Collider() && socket.Collider()->IsLocked(); }

// With ignoreWhenFull, the socket itself switches its area off as soon as something is in it.
static bool IsSwitchedOff(KTSocket& socket) {
    // With one thing in such a socket, a disabled collider only means that it is occupied. With
    // none, it means that the socket is switched off.
    bool mayBeOff = socket.ignoreWhenFull && socket.Count() > 0;
    return socket.Collider() && !socket.Collider()->Enabled() && !mayBeOff;
}

bool KTPlacementCollider::LetsPast(KTDraggableObject* thing) {
    if (!onCollisionGo || onCollisionGo->Contains(thing)) return false;
    if (!onCollisionGo->IsFitting(thing->Physics())) return true;
    const KTSocketTag* tag = thing->ContainsSocketTag(onCollisionGo->socketTag);
    // A tag that only detects hovering counts like no tag, unless forceAddToSocket is set.
    bool isMeant = forceAddToSocket || (tag && !tag->onlyDetectHover);
    bool isSeat = onCollisionGo->socketTag.IsForPeople();
    return isMeant && isSeat && (HasLid(*onCollisionGo) || !onCollisionGo->CanRecieve(thing));
}

// Whether the thing has lain on another surface since before the last restart. It only touches this one, too.
static bool LiesBeside(const KTPlacementCollider& surface, KTDraggableObject& thing) {
    auto board = GetFrom<KTPlacementCollider>(thing.transform->Parent());
    // A thing that has a CurrentPlacementParent is not held back here. Only the transform's parent
    // tells of the other surface in the case meant.
    if (!board || board == &surface || thing.CurrentPlacementParent()) return false;
    constexpr float kTouching = 0.05f;  // the physics may announce the touch of the other surface later
    return thing.Physics()->SupportCollider()->DistanceTo(board->Collider().get()).distance < kTouching;
}

void KTPlacementCollider::OnCollisionEnter2D(const Collision2D& collision) {
    Ref<KTDraggableObject> thing = collision.otherObject->Get<KTDraggableObject>();
    bool isFree = thing && !thing->Holder() && !LiesBeside(*this, *thing);  // it may touch two such surfaces at once
    if (isFree && onCollisionGo && PutIntoSocket(thing)) OnCollisionAddToSocket(this, thing);
    OnCollision(this, collision);
}

bool KTPlacementCollider::PutIntoSocket(KTDraggableObject* thing) {
    auto& socket = *onCollisionGo;
    const KTSocketTag* tag = thing->ContainsSocketTag(socket.socketTag);
    // Declared out here because tag may point to it until Receive has returned.
    KTSocketTag forcedTag{socket.socketTag};
    if (tag && tag->onlyDetectHover) tag = nullptr;
    if (!tag && forceAddToSocket) tag = &forcedTag;
    if (!tag || IsSwitchedOff(socket) || HasLid(socket)) return false;
    // A listener that answers true refuses the thing.
    if (socket.draggableIgnoreInterogations.Invoke(thing, thing->WorldPosition())) return false;
    return socket.IsFitting(thing->Physics()) && socket.Receive(thing, tag);
}

void KTPlacementCollider::UpdateOrdering() {
    bool isArea = Collider()->IsTrigger();
    auto group = SortingGroup();
    int floorLayer = SortingLayers::Id(NameOf(SpriteLayer::S_INTERACTIVE));
    int layer = isArea || !group ? floorLayer : group->SortingLayer();
    for (int i = 0; i < transform->ChildCount(); ++i) {
        auto thing = transform->Child(i)->Within<KTDraggableObject>();
        if (!thing) continue;
        // On a board the place among the children decides: the first gets 1, and later ones lie
        // before it.
        int order = i + 1;
        if (!thing->Physics()) {
            order = thing->SortingOrder();  // its height isn't known
        } else if (IsFloor()) {
            // A thing that is still passing others on an area is sorted by the height it is
            // expected to reach, not by where its feet are now.
            bool isPassing = isArea && thing->IgnoreDropOverDragables();
            order = KTUtilities::GetOrderByY(isPassing ? thing->ExpectedHeight() : thing->Physics()->SupportBottom());
        }
        thing->UpdateSorting(order, layer);
        // Gives each thing a depth of its own: the third child, i = 2, gets -0.02.
        if (isArea) thing->SetLocalPositionZ(i * -0.01f);
    }
    OnLayerUpdate();
}

void KTPlacementCollider::DisableCollider() {
    // Off before the things are let go, or they could come to rest here again.
    Collider()->SetEnabled(false);
    for (auto* child : transform->Children())
        if (auto thing = child->Get<KTDraggableObject>()) thing->BeginDrop();
}

void KTPlacementCollider::EnableCollider() { Collider()->SetEnabled(true); }
