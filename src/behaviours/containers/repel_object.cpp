/*
 * Pushes loose things sideways out of a trigger area, a little with each physics step in which
 * they touch it.
 */
#include "behaviours/containers/repel_object.h"

#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/lists.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTERepelObject, power, UNUSED_FIELD(bool, interactive), UNUSED_FIELD(bool, affectDraggables, true),
                     excludeDraggables)
    .NotSaved();

void KTERepelObject::Awake() {
    gameObject->SetLayer(PhysicsLayer::L_NON_FLOOR());
    Get<Collider2D>()->SetTrigger(true);
}

void KTERepelObject::OnTriggerStay2D(Collider2D* other) {
    auto thing = other->gameObject->Get<KTDraggableObject>();
    if (!thing || thing->HaveASocketParent() || thing->IsMoving()) return;
    if (IsListed(excludeDraggables, thing)) return;
    auto pile = thing->Get<KTEStackable>();
    if (pile && pile->IsMember()) return;  // it moves with the lowest thing of its pile
    auto area = Get<Collider2D>()->GetBounds();
    float side = thing->WorldPosition().x > area.center.x ? 1.f : -1.f;
    // The step is a share of half the area's width: 2 units wide with power 0.1 gives 0.1 units. A
    // thing exactly at the center goes left.
    thing->SetWorldPositionX(thing->WorldPosition().x + side * area.extents.x * power);
}
