#pragma once
#include "core/objects/behaviour.h"
#include "engine/draw/renderer.h"
#include "engine/physics/colliders.h"

// A surface on which released things come to rest, as its children. On a trigger surface (a room's floor) the lower
// things are in front; on a solid one (a shelf) the later ones.
class KTPlacementCollider : public KTBehaviour, public IContacts {
    COMPONENT(KTPlacementCollider, KTBehaviour)

    static std::vector<KTPlacementCollider*> placements;  // all there are

    DelegateCollision OnCollision;             // something solid touched the surface
    DelegateDraggable OnCollisionAddToSocket;  // what landed went into onCollisionGo
    Event<> OnLayerUpdate;                     // after every UpdateOrdering
    Ref<KTSocket> onCollisionGo;               // takes what lands here
    bool forceAddToSocket = false;             // also what has no tag for it
    bool dynamicOrder = false;                 // a solid surface that sorts like a floor

    // What the last placement that chose this surface saw.
    Vector2 RayOriginPoint, RayHitPoint;
    Ref<Collider2D> RayColliderHit;
    bool IsRayOriginPointOverlapedCollHit() const;

    Ref<Collider2D> Collider();
    Ref<::SortingGroup> SortingGroup();
    void SetSortingGroup(Ref<::SortingGroup> group) { sortingGroup = std::move(group); }
    // Whether it falls past, as it would go into the socket, but that is locked or has no room for it.
    bool LetsPast(KTDraggableObject* draggable);
    bool IsFloor() { return Collider()->IsTrigger() || dynamicOrder; }  // and no board
    int Order();
    void SetOrder(int order);

    void UpdateOrdering();   // sorts what rests here
    void DisableCollider();  // and lets all of it fall
    void EnableCollider();

    void Start() override { UpdateOrdering(); }
    void OnCollisionEnter2D(const Collision2D& collision) override;

  protected:
    void Prepare() override;
    void Retire() override;

  private:
    Ref<Collider2D> eventCollider;
    Ref<::SortingGroup> sortingGroup;
};
