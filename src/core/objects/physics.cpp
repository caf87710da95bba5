/*
 * Sets up the 2D body of a thing and finds out what lies around and below it. Sweep collects the
 * hits from which the regions and inputs are picked. FindSurfaceUnder casts down from both feet,
 * and SurfacesUnder repeats that until something holds the thing. The trigger collider serves the
 * sweeps and the solid one stands on surfaces; both are looked up at first use. Ignored collisions
 * outlast a call: IgnoreColliders and SurfacesUnder switch pairs off, and PrepareFall can switch
 * the last one on again.
 */
#include "core/objects/physics.h"

#include "core/basics/saving.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/placement.h"
#include "core/objects/scoped_pose.h"
#include "core/objects/socket.h"

DESCRIBE(KTPhysics, placementLayers, dropToSuportCollider, sweepType, boxSize, boxOffset, customBounds,
         draggableCollider, supportCollider)
    .Private({"draggableCollider", "supportCollider"})
    .Key("draggableCollider", -2015120478)  // saved rooms know them by these numbers
    .Key("supportCollider", -287654108);
METHODS(KTPhysics, UpdateSupportCollider, ResetDefaultValues);
METHOD_AS(KTPhysics, Kinematic, [](KTPhysics& physics, bool on) { physics.SetKinematic(on); });
METHOD_AS(KTPhysics, Simulated, [](KTPhysics& physics, bool on) { physics.SetSimulated(on); });
METHOD_AS(KTPhysics, AddForce, [](KTPhysics& physics, Vector3 force) { physics.AddForce(force); });
METHOD_AS(KTPhysics, UpdateDragCollider, [](KTPhysics& physics) { physics.UpdateDragCollider(); });

void KTPhysics::Prepare() {
    // The reverse of the placement layers: if those are 3 and 5, all bits except 3 and 5 are set.
    // IgnoreColliders reads this copy, so a later change of placementLayers doesn't reach it.
    ignoredLayers = ~uint32_t(placementLayers.value);
    Body2D()->SetFreezeRotation(true);
    // Continuous detection keeps a fast fall from skipping a thin surface between two physics
    // steps.
    Body2D()->SetContinuous(true);
    ResetDefaultValues();
}

static bool IsInAir(KTPhysics& physics) {
    constexpr float kGap = 0.03f;  // a thing that lies on its surface is nearer
    auto parent = physics.transform->Parent();
    auto surface = parent ? parent->Get<KTPlacementCollider>() : nullptr;
    bool falls = !physics.Kinematic() && physics.Body2D()->GravityScale() > 0;  // balloons rise
    // With the top of the surface at 2.0, a bottom at 2.02 still lies on it and one at 2.05 is in
    // the air. Without a parent that is a surface, the answer is false.
    return surface && falls && physics.SupportBottom() > surface->Collider()->GetBounds().Max().y + kGap;
}

void KTPhysics::Start() {
    auto thing = Get<KTDraggableObject>();
    // A thing that is being moved stays out of the simulation, where gravity would work against
    // the movement.
    if (!Simulated() && !(thing && thing->IsMoving())) SetSimulated(true);
    // Only a dynamic body falls, so the others need neither ignored surfaces nor a drop.
    if (Body2D()->BodyType() != RigidbodyType2D::Dynamic) return;
    IgnoreColliders();
    if (!thing || !Saving::IsLoading() || !IsInAir(*this)) return;
    // A thing that was saved in the air falls on, unless a script puts it down in WhenLoaded, as an elevator does. When
    // the thing lands behind somebody, it comes out beside them.
    After(0, [this] {
        if (!IsInAir(*this)) return;
        auto thing = Get<KTDraggableObject>();
        thing->IgnoreSamePositionCheck();  // it comes into reach like a thing that a finger has moved here
        thing->BeginDrop();
    });
}

// Content can call this too, to undo changed values. The positive gravity makes IsInAir count a
// body that isn't kinematic as falling.
void KTPhysics::ResetDefaultValues() {
    Body2D()->SetDrag(0.1f);
    Body2D()->SetGravityScale(3.5f);
}

Ref<Rigidbody2D> KTPhysics::Body2D() {
    if (!body2D) body2D = Get<Rigidbody2D>();
    return body2D;
}

void KTPhysics::SetKinematic(bool on) {
    // Cleared first, so that the body neither drifts on while kinematic nor takes up an old speed
    // when it becomes dynamic again.
    SetVelocity({});
    Body2D()->SetKinematic(on);
}

enum class ColliderKind { Trigger, Solid };

static Ref<Collider2D> FirstCollider(const GameObject* object, ColliderKind kind) {
    for (auto* collider : object->GetAll<Collider2D>())
        if (collider->IsTrigger() == (kind == ColliderKind::Trigger)) return collider;
    return nullptr;
}

// A collider set in the content or in a saved room wins. Otherwise the first trigger on the object
// is taken, so with several of them their order decides.
Ref<Collider2D> KTPhysics::DraggableCollider() {
    if (!draggableCollider) draggableCollider = FirstCollider(gameObject, ColliderKind::Trigger);
    return draggableCollider;
}

Ref<Collider2D> KTPhysics::SupportCollider() {
    if (!supportCollider) supportCollider = FirstCollider(gameObject, ColliderKind::Solid);
    return supportCollider;
}

// The thing needs both a trigger and a solid collider here, because neither is tested for null.
void KTPhysics::SwitchOn() {
    SetSimulated(true);
    SupportCollider()->SetEnabled(true);
    DraggableCollider()->SetEnabled(true);
}

bool KTPhysics::IsOnGround() { return SupportCollider()->IsTouchingLayers(placementLayers); }

// ---- regions and things below

bool KTPhysics::IsMine(const Collider2D* collider) const { return collider->transform->IsWithin(transform); }

List<RaycastHit2D> KTPhysics::Sweep(Vector2 position, SweepType type, float radius) {
    constexpr Vector2 kHere;
    LayerMask mask = KTCameraManager::Instance()->interactiveLayer;
    // Only RaycastFromMouse uses the caller's position. The pivot sweep replaces it, and the box
    // sweeps take their place from the collider or the transform and ignore the radius too.
    switch (type) {
        case SweepType::PhysicsCast: {
            Bounds bounds = DraggableCollider()->GetBounds();
            return Physics2D::BoxCastAll(bounds.center, bounds.Size(), 0, kHere, Physics2D::kFar, mask);
        }
        case SweepType::UseCustom:
            return Physics2D::BoxCastAll(WorldPosition() + boxOffset, boxSize, 0, kHere, Physics2D::kFar, mask);
        case SweepType::RaycastFromPivot: position = WorldPosition(); [[fallthrough]];
        case SweepType::RaycastFromMouse:
            return Physics2D::CircleCastAll(position, radius, kHere, Physics2D::kFar, mask);
    }
    return {};
}

List<ISensitive*> KTPhysics::GetSensitivesUnderMe(Vector2 position, bool forceRaycastFromPosition, float radius) {
    List<ISensitive*> regions;
    // Forcing replaces the thing's own sweep type with a circle at the given position. A region is
    // listed once for each of its colliders that is hit.
    for (auto& hit : Sweep(position, forceRaycastFromPosition ? SweepType::RaycastFromMouse : sweepType, radius)) {
        if (IsMine(hit.collider)) continue;
        if (auto region = hit.collider->Get<ISensitive>()) regions.push_back(region);
    }
    return regions;
}

Ref<ISensitive> KTPhysics::GetSensitiveUnderMe(Object* caller, Vector2 position, bool forceRaycastFromPosition,
                                               float radius) {
    return ISensitive::GetSensitive(caller, position, GetSensitivesUnderMe(position, forceRaycastFromPosition, radius));
}

List<IRequireOrderAndLayerUpdate*> KTPhysics::InputsUnder(Vector2 position, SweepType type) {
    List<IRequireOrderAndLayerUpdate*> inputs;
    for (auto& hit : Sweep(position, type, 0.02f)) {
        if (!hit.collider->IsTrigger()) continue;
        auto input = hit.collider->Get<IRequireOrderAndLayerUpdate>();
        // The collider may sit on a child, while the input sits on the object with the body.
        if (!input && hit.rigidbody) input = hit.rigidbody->Get<IRequireOrderAndLayerUpdate>();
        // Drops what can't take a finger, and also the thing itself with its parts. IsOverIInput
        // relies on this when it casts the first entry to IInput.
        if (!input || !As<IInput>(input) || input->gameObject == gameObject || IsMine(hit.collider)) continue;
        // Not with std::sort, because IsAInFront isn't a strict ordering.
        auto isBehind = [&](auto* other) {
            return KTUtilities::IsAInFront(input->SortingGroup(), other->SortingGroup());
        };
        // Goes in before the first entry that it lies in front of, so the list runs from front to
        // back. If B is in front of C but not of A, the list A, C becomes A, B, C.
        inputs.insert(std::ranges::find_if(inputs, isBehind), input);
    }
    return inputs;
}

List<IRequireOrderAndLayerUpdate*> KTPhysics::IsOverIInputs(Vector2 position) {
    return InputsUnder(position, sweepType);
}

Ref<IInput> KTPhysics::IsOverIInput(Vector2 position, SweepType type) {
    auto inputs = InputsUnder(position, type);
    return inputs.empty() ? nullptr : As<IInput>(inputs.front());
}

// ---- colliders and pictures

void KTPhysics::UpdateDragCollider(bool updateWidth, bool updateHeight) {
    auto* box = As<BoxCollider2D>(DraggableCollider());
    if (!box || (!updateWidth && !updateHeight)) return;
    Rectangle pictures;
    {
        // Measured upright, because the bounds follow the world's axes: a picture of 2 by 1,
        // turned by 90 degrees, would measure 1 by 2. The block ends early so that the rotation is
        // back before the box changes.
        ScopedEuler upright(transform, {});
        pictures = KTUtilities::CalculateBoundsFromRenderers(gameObject, customBounds);
    }

    Vector2 offset = box->Offset();
    Vector2 size = box->Size();
    // The offset counts from the pivot: pictures centred at (5, 3) with the pivot at (5, 2) give
    // (0, 1).
    Vector2 newOffset = pictures.Center() - WorldPosition();
    if (updateWidth) {
        size.x = pictures.width;
        offset.x = newOffset.x;
    }
    if (updateHeight) {
        size.y = pictures.height;
        offset.y = newOffset.y;
    }
    bool isSeen = pictures.width > 0;  // a thing that grows back is hidden for a while
    if (!isSeen || !std::isfinite(size.x) || !std::isfinite(size.y)) return;
    box->SetSize(size);
    box->SetOffset(offset);
}

void KTPhysics::UpdateSupportCollider() {
    if (Saving::IsLoading()) return;
    // The offset is in local units, so the thing's own scale is taken out while measuring.
    ScopedLocalScale unscaled(transform, {1, 1, 1});
    ScopedEuler upright(transform, {});
    Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(gameObject);
    if (pictures.width > 0 && std::isfinite(pictures.x) && std::isfinite(pictures.y)) {
        float halfHeight = SupportCollider()->GetBounds().extents.y;
        // Puts the collider's lower edge on that of the pictures. With the pictures' bottom at
        // 1.0, the pivot at 2.0 and a half height of 0.25, the offset is -0.75, and the collider
        // reaches from 1.0 to 1.5.
        SupportCollider()->SetOffset(pictures.Bottom() - WorldPosition() + Vector2(0, halfHeight));
    }
}

// ---- surfaces

// The nearest hit straight down, looking through some objects.
static RaycastHit2D FindHitUnder(Vector2 origin, LayerMask layers, const List<GameObject*>& ignoredObjects,
                                 CastHits hits) {
    if (ignoredObjects.empty()) return Physics2D::Raycast(origin, {0, -1}, Physics2D::kFar, layers, hits);
    // Relies on the hits coming in order of distance, so that the first one left over is the
    // nearest.
    for (auto& hit : Physics2D::RaycastAll(origin, {0, -1}, Physics2D::kFar, layers, hits))
        if (std::find(ignoredObjects.begin(), ignoredObjects.end(), hit.GetGameObject()) == ignoredObjects.end())
            return hit;
    return {};
}

Landing KTPhysics::FindSurfaceUnder(float offset, const List<GameObject*>& ignoredObjects, CastHits hits) {
    Bounds feet = SupportCollider()->GetBounds();
    Vector2 leftFoot = feet.Min() + Vector3(0, offset);
    Vector2 rightFoot{feet.Max().x, leftFoot.y};
    RaycastHit2D leftHit = FindHitUnder(leftFoot, placementLayers, ignoredObjects, hits);
    RaycastHit2D rightHit = FindHitUnder(rightFoot, placementLayers, ignoredObjects, hits);
    // Both feet must find something. If one ray hits nothing, the result is an empty landing, even
    // if the other foot is above a surface.
    if (!leftHit || !rightHit) return {};

    // Both rays start at the same height, so the nearer hit is the higher surface, which the thing
    // touches first. From feet at 3.0, hits at 1.0 and 1.6 are 2.0 and 1.4 away, and the second
    // one counts.
    bool isLeftNearer = (leftHit.point - leftFoot).SqrLength() < (rightHit.point - rightFoot).SqrLength();
    const RaycastHit2D& hit = isLeftNearer ? leftHit : rightHit;
    auto surface = hit.collider->Get<KTPlacementCollider>();
    if (!surface) return {.bottom = hit.point.y};
    // These fields are the input of IsRayOriginPointOverlapedCollHit, so they must be written
    // before that call. They live on the surface, and the next query that picks it overwrites
    // them.
    surface->RayOriginPoint = isLeftNearer ? leftFoot : rightFoot;
    surface->RayHitPoint = hit.point;
    surface->RayColliderHit = hit.collider;
    return {surface, surface->IsRayOriginPointOverlapedCollHit(), hit.point.y};
}

// The surfaces below the thing, from the first one to the one on which it will rest. Its body passes the others.
List<Landing> KTPhysics::SurfacesUnder(float offset, const List<Ref<Collider2D>>& ignore, CastHits hits) {
    List<GameObject*> ignoredObjects;
    for (auto& collider : ignore)
        if (collider) ignoredObjects.push_back(collider->gameObject);
    IgnoreColliders();
    auto thing = Get<KTDraggableObject>();
    List<Landing> landings;
    while (true) {
        Landing landing = FindSurfaceUnder(offset, ignoredObjects, hits);
        auto& surface = landing.surface;
        bool isMine = surface && IsMine(surface->Collider());  // for example the cloth of a small trampoline
        if (!isMine) landings.push_back(landing);
        bool fallsPast = isMine || (surface && thing && surface->LetsPast(thing));
        if (!fallsPast) break;
        if (!isMine) Physics2D::IgnoreCollision(SupportCollider(), surface->Collider());
        // Each round hides one more surface from the rays, so the next one finds what lies below.
        // A landing without a surface ends the loop.
        ignoredObjects.push_back(surface->gameObject);
    }
    // The list can't be empty, because the loop ends only at a landing that isn't the thing's own,
    // and that one was added. The first landing gets the final height: with surfaces at 3, 2 and
    // 0, of which the first two let the thing past, its bottom is 0.
    landings.front().bottom = landings.back().bottom;
    return landings;
}

// Not a pure query: through SurfacesUnder it also switches off the collisions with the surfaces
// that the thing will pass.
Landing KTPhysics::PlacementHit(float offset, const List<Ref<Collider2D>>& ignore, CastHits hits) {
    return SurfacesUnder(offset, ignore, hits).front();
}

Landing KTPhysics::PrepareFall(float offset, const List<Ref<Collider2D>>& ignore, CastHits hits) {
    auto landings = SurfacesUnder(offset, ignore, hits);
    auto& last = landings.back().surface;
    // An earlier call may have switched this pair off, when the surface still let the thing past.
    // Without switching it on again, the body would fall through.
    if (last && last->onCollisionGo) Physics2D::IgnoreCollision(SupportCollider(), last->Collider(), false);
    return landings.front();
}

void KTPhysics::IgnoreColliders() {
    if (!SupportCollider()->Enabled()) return;
    for (auto* surface : KTPlacementCollider::placements) {
        // The shift comes before the &, so this tests the bit of the surface's layer. For layer 5
        // that is bit 5, which is set when 5 isn't a placement layer.
        if (ignoredLayers >> surface->gameObject->Layer() & 1)
            Physics2D::IgnoreCollision(SupportCollider(), surface->Collider());
    }
}

Vector3 KTPhysics::getLowestPoint() {
    return SupportCollider()->transform->Position() + Vector3(SupportCollider()->Offset()) + Vector3(0, 0.05f);
}
