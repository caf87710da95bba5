/*
 * Decides whether a place inside a region wants a held thing. Accepts compares the kind of region
 * first, then ValidateDraggable of the derived class checks the tag or ID and leaves the distance
 * to IsDraggableInRadius. How that distance is measured depends on the thing's sweepType. A tagged
 * target also listens to its socket, so that a newly received thing can push out the others.
 */
#include "core/objects/sensitive_targets.h"

#include "core/game/utilities.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/socket.h"

DESCRIBE(KTSensitiveTargetBase, targets, animate, yOffset, radius);
DESCRIBE(KTTaggedSensitiveTarget, tagName, discardLast).NotSaved();

void KTSensitiveTargetBase::Prepare() {
    if (!Above<ISensitive>()) LogWarning(Describe() + " needs a sensitive in parent!");
}

bool KTSensitiveTargetBase::ShouldValidate(const ISensitive* region) const {
    auto* type = &region->GetType();
    if (type == &TypeOf<KTSocket>()) return IsComppatibleWith(SensitiveTarget::Socket);
    return type == &TypeOf<KTHovering>() && IsComppatibleWith(SensitiveTarget::Hover);
}

bool KTSensitiveTargetBase::Accepts(KTDraggableObject* thing, const ISensitive& region, Vector2 position) {
    return ShouldValidate(&region) && ValidateDraggable(thing, position);
}

List<KTDraggableObject*> KTSensitiveTargetBase::DraggablesList() const {
    return gameObject->AllWithin<KTDraggableObject>();
}

static bool TouchesCircle(KTPhysics* physics, Vector2 centre, float radius) {
    bool wasSimulated = physics->Simulated();
    physics->SetSimulated(true);  // otherwise the search misses a thing that a finger holds
    // The direction is zero, so the circle doesn't travel and the cast only finds what touches it
    // in place.
    auto hits = Physics2D::CircleCastAll(centre, radius, {}, Physics2D::kFar, LayerMask::Of("L_INTERACTIVE"));
    // The old state returns before the hits are examined, so a held thing doesn't remain in the
    // simulation.
    physics->SetSimulated(wasSimulated);
    return std::ranges::any_of(hits, [&](auto& hit) { return hit.collider == physics->DraggableCollider(); });
}

bool KTSensitiveTargetBase::IsDraggableInRadius(KTDraggableObject* thing, Vector2 pointerPosition) const {
    // A disabled target refuses everything, even with radius 0.
    if (!ActiveAndEnabled()) return false;
    if (radius == 0) return true;
    auto physics = thing->Physics();
    switch (physics->sweepType) {
        case KTPhysics::SweepType::PhysicsCast: return TouchesCircle(physics, Centre(), radius);
        // A distance of exactly the radius is outside, unlike in Intersects, where touching
        // counts.
        case KTPhysics::SweepType::RaycastFromPivot: return Distance(Centre(), thing->WorldPosition()) < radius;
        case KTPhysics::SweepType::RaycastFromMouse: return Distance(Centre(), pointerPosition) < radius;
        case KTPhysics::SweepType::UseCustom:
            return Intersects(Centre(), physics->boxSize, thing->WorldPosition() + physics->boxOffset);
    }
    throw std::logic_error("This should not happen!!!");
}

bool KTSensitiveTargetBase::Intersects(Vector2 circlePos, Vector2 boxSize, Vector2 boxPos) const {
    // The distances run from the circle's centre to the sides of the box, and are negative between
    // them.
    float dx = std::abs(circlePos.x - boxPos.x) - boxSize.x / 2;
    float dy = std::abs(circlePos.y - boxPos.y) - boxSize.y / 2;
    if (dx > radius || dy > radius) return false;
    // Beyond both sides the corner is nearest. With radius 0.5 and distances of 0.4 and 0.4, the
    // sum 0.32 exceeds 0.25, so the circle misses although each distance alone is small enough.
    // With 0.3 and 0.3 the sum is 0.18 and it touches.
    return dx <= 0 || dy <= 0 || dx * dx + dy * dy <= radius * radius;
}

void KTTaggedSensitiveTarget::Prepare() {
    Super::Prepare();
    parentSocket = Above<KTSocket>();
    // The event comes before the socket receives the thing, while OnReceivedObject can still read
    // its hover record. A target without a socket above it never listens.
    if (parentSocket) Listen(parentSocket->OnBeforeReceivedObject, &Self::OnReceivedObject);
}

bool KTTaggedSensitiveTarget::ValidateDraggable(KTDraggableObject* thing, Vector2 pointerPosition) {
    // A target with both bits takes a thing that has either tag, whichever kind of region asks.
    bool hasTag = (IsComppatibleWith(SensitiveTarget::Hover) && thing->ContainsHoverTag(tagName)) ||
                  (IsComppatibleWith(SensitiveTarget::Socket) && thing->ContainsSocketTag(tagName));
    return hasTag && IsDraggableInRadius(thing, pointerPosition);
}

void KTTaggedSensitiveTarget::OnReceivedObject(KTDraggableObject* thing) {
    auto* data = parentSocket->GetHoverData(thing);
    // Several targets may share one socket. Only the one that the thing was held over makes room
    // for it.
    if (!discardLast || !data || data->activeTarget != this) return;
    // The list is a separate copy, so discarding things doesn't disturb the loop.
    for (auto* sibling : DraggablesList()) {
        bool isNested = !parentSocket->Contains(sibling);  // it lies in or on one of the things
        if (sibling != thing && !isNested) parentSocket->Discard(sibling);
    }
}

bool KTSimpleSensitiveTarget::ValidateDraggable(KTDraggableObject* thing, Vector2 pointerPosition) {
    // A thing without an identifier is refused.
    auto identifier = thing->Identifier();
    return identifier && identifier->ID == ID.ID() && IsDraggableInRadius(thing, pointerPosition);
}
DESCRIBE(KTSimpleSensitiveTarget, ID).Key("ID", 2062643019);
