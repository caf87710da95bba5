#pragma once
#include "core/game/behaviour.h"
#include "engine/draw/renderer.h"
#include "engine/physics/colliders.h"

// A surface on which released things come to rest, as its children. On a trigger surface (a room's floor) the lower
// things are in front; on a solid one (a shelf) the later ones.
class KTPlacementCollider : public KTBehaviour, public IContacts {
    COMPONENT(KTPlacementCollider, KTBehaviour)

    static std::vector<KTPlacementCollider*> placements;  // all that exist

    DelegateCollision OnCollision;             // something solid touched the surface
    DelegateDraggable OnCollisionAddToSocket;  // a thing that landed went into onCollisionGo
    Event<> OnLayerUpdate;                     // after every UpdateOrdering
    Ref<KTSocket> onCollisionGo;               // the socket that takes things which land here, or null
    bool forceAddToSocket = false;             // onCollisionGo also takes things without a tag for it
    bool dynamicOrder = false;                 // a solid surface that sorts like a floor

    // What KTPhysics::PlacementHit measured when it last found this surface, for whichever thing. Don't read it: the
    // Landing that PlacementHit returns belongs to one thing.
    Vector2 RayOriginPoint, RayHitPoint;  // the thing's foot; where it meets the surface
    Ref<Collider2D> RayColliderHit;
    bool IsRayOriginPointOverlapedCollHit() const;  // Landing::isInside

    Ref<Collider2D> Collider();
    Ref<::SortingGroup> SortingGroup();
    void SetSortingGroup(Ref<::SortingGroup> group) { sortingGroup = std::move(group); }
    // Whether the thing falls past this surface, because onCollisionGo should take it but is locked or has no room.
    bool LetsPast(KTDraggableObject* thing);
    bool IsFloor() { return Collider()->IsTrigger() || dynamicOrder; }  // false for boards, like a shelf
    int Order();
    void SetOrder(int order);

    void UpdateOrdering();   // sorts the things that rest here
    void DisableCollider();  // and lets all of it fall
    void EnableCollider();

    void Start() override { UpdateOrdering(); }
    void OnCollisionEnter2D(const Collision2D& collision) override;

  protected:
    void Prepare() override;
    void AfterDestroy() override;

  private:
    bool PutIntoSocket(KTDraggableObject* thing);  // into onCollisionGo; false when that refuses the thing

    Ref<Collider2D> eventCollider;
    Ref<::SortingGroup> sortingGroup;
};
