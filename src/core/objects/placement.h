#pragma once
#include "core/game/behaviour.h"
#include "engine/draw/renderer.h"
#include "engine/physics/colliders.h"

// A surface on which released things come to rest, as its children. On a trigger surface (a room's floor) the lower
// things are in front; on a solid one (a shelf) the later ones.
class KTPlacementCollider : public KTBehaviour, public IContacts {
    COMPONENT(KTPlacementCollider, KTBehaviour)

    static List<KTPlacementCollider*> placements;  // all that exist

    DelegateCollision OnCollision;             // something solid touched the surface
    DelegateDraggable OnCollisionAddToSocket;  // a thing that landed went into onCollisionGo
    Event<> OnLayerUpdate;                     // after every UpdateOrdering
    Ref<KTSocket> onCollisionGo;               // takes the things that land here; null: nothing does
    bool forceAddToSocket = false;             // onCollisionGo also takes things without a tag for it
    bool dynamicOrder = false;                 // a solid surface that sorts like a floor

    // The foot of the last thing, whichever it was, that KTPhysics::PlacementHit found above this surface, and where it
    // meets the surface.
    Vector2 RayOriginPoint, RayHitPoint;
    Ref<Collider2D> RayColliderHit;
    bool IsRayOriginPointOverlapedCollHit() const { return IsInside(*RayColliderHit, RayOriginPoint); }

    // Whether a thing with its foot there stands in the collider of a surface. Nothing stands inside of a line.
    static bool IsInside(const Collider2D& surface, Vector2 foot);

    Ref<Collider2D> Collider();
    Ref<::SortingGroup> SortingGroup();
    void SetSortingGroup(Ref<::SortingGroup> group) { sortingGroup = std::move(group); }
    // Whether the thing falls past this surface, because onCollisionGo has no place of its size. Who would sit, stand
    // or lie in there also falls past when onCollisionGo is locked or full. Nobody lands on a lap.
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
