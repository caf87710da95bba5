/*
 * Brings a released thing down to a surface and settles it there. BeginDrop either puts it at rest
 * at once, with a kinematic body, or starts YFalling, which looks for the surface below at each
 * physics step while the physics engine moves the body. The trigger and collision callbacks end
 * that fall, and SetGround records the surface as parent, as currentPlacementParent and in the
 * sorting. isLanding stays set from StartFalling until the thing has come to rest, so that
 * ComeIntoReach runs once for a landing. Surfaces that it falls past are kept in
 * collidersListOverDragables and must be made solid again when that fall ends.
 */
#include "core/basics/menu.h"
#include "core/basics/saving.h"
#include "core/game/camera_bounds.h"
#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/free_place.h"
#include "core/objects/placement.h"
#include "core/objects/room_limits.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

// How a draggable falls, and what it touches on the way.

void KTDraggableObject::BeginDrop() {
    StopFallingPast();  // it may be falling already
    // A person dropped while the menu is open isn't lifted to a floor, so surface may stay null
    // from here on.
    bool staysInMenu = Get<ICharacter>() && IMenu::Instance && IMenu::Instance->IsVisible();
    Ref<KTPlacementCollider> surface = Physics()->PlacementHit();
    if (!surface && !staysInMenu) {
        LiftToFloor(*this);
        surface = Physics()->PlacementHit();
    }
    // A first order from the height alone, which also serves when there is no surface;
    // UpdateOrdering then sorts the thing among the others on its surface.
    SetSortingOrder(KTUtilities::GetOrderByY(Physics()->getLowestPoint().y));
    if (surface) {
        KTUtilities::SetParent(this, surface);
        surface->UpdateOrdering();
    }
    // Until OnCollisionStay2D or IgnoreTo clears this, the trigger areas on the way down can't
    // become its surface.
    IgnoreTriggerWhenNotDroppedOnGround = true;
    isOnCollision = false;
    // A thing on a floor stands already. If it fell, it would go through the floor.
    Physics()->SetKinematic(surface && surface->IsRayOriginPointOverlapedCollHit());
    if (Physics()->Kinematic()) {
        float height = WorldPosition().y;
        Vector2 place = PlaceBeside(*this, *surface, IsPutByFinger());
        SetWorldPosition(place);
        // A step aside keeps the height. Another height means that the thing has left this
        // surface, so the drop begins again to find the ground there.
        bool isOnOtherGround = place.y != height;
        if (isOnOtherGround) BeginDrop();
        return;
    }
    if (gameObject->ActiveInHierarchy())
        StartFalling();
    else
        LogInfo("You are discarding an inactive object " + Describe());
}

void KTDraggableObject::StartFalling() {
    // Set before the routine runs, because the contact that ends the fall may be the one that
    // finds the thing at rest.
    isLanding = true;
    fallingCorutine.Stop();
    fallingCorutine = StartRoutine(YFalling());
}

// Ends by itself when a finger or a socket takes the thing, when its body is no longer simulated,
// or in the menu. Otherwise StopFallingPast ends it from a contact.
Routine KTDraggableObject::YFalling() {
    co_await FrameEnd();
    while (!isMoving && !currentSocketParent && Physics()->Simulated() && !IsInMenu()) {
        if (HasPassedIgnored()) ignoreDropOverDragables = false;
        float halfHeight = Physics()->SupportCollider()->GetBounds().extents.y;
        Ref<KTPlacementCollider> surface;
        {
            // The setting is shared by all queries, so the block gives it back before OnAir runs
            // listeners and before the routine waits.
            ScopedBool solidOnly(Physics2D::queriesHitTriggers, false);
            // The ignored colliders are passed along, or the thing would get a surface as its
            // ground that it is falling through.
            surface = Physics()->PlacementHit(halfHeight, collidersListOverDragables);
        }
        if (surface) {
            if (currentPlacementParent && surface != currentPlacementParent) currentPlacementParent->UpdateOrdering();
            SetGround(surface);
        } else if (Physics()->SupportBottom() < 0) {  // past the last floor: it would fall for ever
            // The surfaces become solid again before the lift, or it would fall through them once
            // more. Its speed is cleared too, and the loop goes on from the new height.
            RestoreIgnoredCollidersFromInterval();
            ignoreDropOverDragables = false;
            Physics()->SetVelocity({});
            LiftAboveFloor(*this);
        }
        BounceOffSides(*this);
        OnAir(this);
        co_await PhysicsStep();
    }
}

void KTDraggableObject::StopFallingPast() {
    fallingCorutine.Stop();
    RestoreIgnoredCollidersFromInterval();
    ignoreDropOverDragables = false;
}

// With an ignored height of 1.51, a bottom at 1.6 is still on its way and one at 1.5 has passed.
// The flag comes first, because the height keeps its old value after a fall.
bool KTDraggableObject::HasPassedIgnored() {
    return ignoreDropOverDragables && ignoredHeightOverDragables > Physics()->SupportBottom();
}

// ----------------------------------------------------------------------------------------------------------- contacts

void KTDraggableObject::OnTriggerEnter2D(Collider2D* area) { OnTriggerStay2D(area); }

void KTDraggableObject::OnTriggerStay2D(Collider2D* area) {
    if (BelongsToSocket() || !Physics()->SupportCollider()->Enabled() || Physics()->Kinematic()) return;
    bool mayLand = !isMoving && !isOnCollision && area->IsTrigger() && !ignoreDropOverDragables &&
                   !currentPlacementParent && !IgnoreTriggerWhenNotDroppedOnGround;
    if (HasPassedIgnored()) {  // it was let go over somebody who stands lower, and is as low as this person now
        Ref<KTPlacementCollider> surface = Physics()->PlacementHit();
        if (!surface) return;
        Physics()->SetKinematic(surface->IsRayOriginPointOverlapedCollHit());
        StopFallingPast();
        SetGround(surface);  // sorts it again, because it may land farther in front than expected
        // Not down on the surface yet: the body goes on falling without the routine, and
        // OnCollisionStay2D completes the landing.
        if (!Physics()->Kinematic()) return;
        OnGroundPlaced(this, surface->Collider());
        // Checked after OnGroundPlaced, because a listener may have moved the thing elsewhere.
        bool hasLanded = isLanding && currentPlacementParent == surface;
        isLanding = false;
        if (hasLanded) ComeIntoReach(surface);
    } else if (mayLand) {
        if (auto surface = area->Get<KTPlacementCollider>()) SetGround(surface);
        PlayDropSound();
    }
}

void KTDraggableObject::SetGround(KTPlacementCollider* surface) {
    auto* parent = transform->Parent();
    // Must be read before SetParent replaces the parent. DeltaAngle takes the short way round, so
    // 359.95 degrees counts as 0.05 and not as tilted. On the same swing, the thing keeps its
    // turn.
    bool isOffSwing = parent && parent != surface->transform && std::abs(DeltaAngle(0, parent->Euler().z)) > 0.1f;
    KTUtilities::SetParent(this, surface);
    if (isOffSwing) SetWorldRotation(0);  // the swing had turned it
    currentPlacementParent = surface;
    surface->UpdateOrdering();
}

void KTDraggableObject::PlayDropSound() {
    auto& sounds = KTSoundManager::Instance();
    auto controller = sounds ? sounds->Play(dropSound, 1, {.source = transform}) : nullptr;
    if (!controller) return;
    controller->SetPitch(dropPitch);
    controller->SetWorldPositionZ(KTCameraBounds::Instance()->WorldPosition3().z);
}

void KTDraggableObject::OnCollisionEnter2D(const Collision2D& collision) {
    if (currentSocketParent) OnGroundDroped(this, collision);
    if (!Physics()) return;
    // Only upward speed counts, as after a bounce, and 2 or more gives 1. With dropSoundVolume at
    // 0.7, a speed of 1.2 gives 0.6, then about 0.17 * 0.7 = 0.12, which is heard; a speed of 1
    // gives about 0.06 and is silent.
    float speed = Clamp(Physics()->Velocity().y, 0, 2) * 0.5f;
    if (dropSoundVolume == 1 || std::pow(speed, 3.5f) * dropSoundVolume > 0.1f) PlayDropSound();
    dropSoundVolume = MoveTowards(dropSoundVolume, 0, 0.3f);
    auto body = Physics()->Body2D();
    // More drag and a gravity nearer to 1 at each hit let the bouncing die out: a scale of 3
    // becomes 2.35, then 1.7. A scale of 0 stays, so a thing without gravity doesn't begin to
    // fall.
    body->SetDrag(body->Drag() + 0.5f);
    if (body->GravityScale() > 0) body->SetGravityScale(MoveTowards(body->GravityScale(), 1, 0.65f));
    if (currentPlacementParent) currentPlacementParent->UpdateOrdering();
}

// False when the thing has slid off its surface, also when it now leans against that surface.
bool KTDraggableObject::IsOnItsSurface() {
    if (!currentPlacementParent) return false;
    auto surface = currentPlacementParent->Collider();
    if (!surface) return false;
    // On a solid board with its top at 2, a bottom at 1.95 stands on it, while one at 1.8 merely
    // leans against its side. For trigger areas the height isn't compared.
    bool isHigh = surface->IsTrigger() || Physics()->SupportBottom() + 0.1f > surface->GetBounds().Max().y;
    return isHigh && Physics()->SupportCollider()->IsTouching(surface);
}

// How far a thing with its middle at x must move so that its middle is on the board. Over the edge, the thing would
// fall after a restart.
static float ShiftOnto(KTPlacementCollider& surface, float x) {
    if (surface.IsFloor()) return 0;
    constexpr float kEdge = 0.02f;
    Bounds board = surface.Collider()->GetBounds();
    float minX = board.Min().x + kEdge;
    // On a board narrower than both edges together, the limits would cross, and std::clamp needs
    // them in order.
    float maxX = std::max(minX, board.Max().x - kEdge);
    // For a board from 1 to 3, a middle at 3.1 is limited to 2.98, so the result is -0.12.
    return std::clamp(x, minX, maxX) - x;
}

void KTDraggableObject::OnCollisionStay2D(const Collision2D& collision) {
    // Without a contact point, front() below would be undefined.
    if (collision.points.empty() || BelongsToSocket()) return;
    if (IsFalling()) StopFallingPast();
    if (!isMoving && !IsOnItsSurface() && transform->Parent() != collision.collider->transform) {
        IgnoreTriggerWhenNotDroppedOnGround = false;
        if (auto surface = collision.collider->Get<KTPlacementCollider>()) {
            surface->RayHitPoint = collision.points.front();
            SetGround(surface);
        }
    }
    // Reported at the first contact of a drop; BeginDrop clears isOnCollision for the next one.
    if (!isOnCollision && !isMoving) OnGroundDroped(this, collision);
    isOnCollision = true;
    BounceOffSides(*this);
    constexpr float kAtRest = 0.05f;  // world units per second
    if (isLanding && currentPlacementParent && Physics()->Velocity().Length() < kAtRest) {
        isLanding = false;
        // The middle of the collider may differ from the thing's position, so the shift is
        // measured at the one and added to the other.
        float x = Physics()->SupportCollider()->GetBounds().center.x;
        SetWorldPositionX(WorldPosition().x + ShiftOnto(*currentPlacementParent, x));
        ComeIntoReach(currentPlacementParent);
    }
}

// ------------------------------------------------------------------------------------------------ after the landing

bool KTDraggableObject::IsPutByFinger() const {
    bool wasCarried = pointerUpPosition != pointerDownPosition;
    // Let go at x = 3, a thing at 3.15 still counts as put there, but one at 3.3 has rolled or
    // bounced away.
    return wasCarried && std::abs(WorldPosition().x - positionWhenPointerIsUp.x) < 0.2f;  // it may slide a little
}

// A thing behind a car or below an arrow would be lost, so it moves forward, or else aside. It also moves when it is
// hidden by other things, or has fallen onto things and hides them.
void KTDraggableObject::ComeIntoReach(KTPlacementCollider* ground) {
    Vector2 from = WorldPosition();
    Vector2 place = PlaceBeside(*this, *ground, IsPutByFinger());
    if (place.y != from.y) {  // to the floor; it leaves the board now, because the board may vanish meanwhile
        // The search for the floor starts from the new place. The old one is kept in from, where
        // the glide begins.
        SetWorldPosition(place);
        if (auto floor = Physics()->PlacementHit()) KTUtilities::SetParent(this, floor);
    }
    if (place == from && ground->IsFloor()) place = PlaceOutOfCover(*this, *ground);
    if (place == from) return;
    if (Saving::IsRunning()) {  // there is no time to glide
        SetWorldPosition(place);
        BeginDrop();
        return;
    }
    // Keeps gravity from pulling at it during the glide, and makes OnTriggerStay2D pass over it.
    Physics()->SetKinematic(true);
    resetOffsetCorutine.Stop();
    resetOffsetCorutine = StartRoutine(Glide(from, place, true));
}

// ------------------------------------------------------------------------------------------- falling past surfaces

static void SetIgnored(KTPhysics& physics, Collider2D* surface, bool isIgnored) {
    Physics2D::IgnoreCollision(physics.SupportCollider(), surface, isIgnored);
    Physics2D::IgnoreCollision(physics.DraggableCollider(), surface, isIgnored);
}

bool KTDraggableObject::IgnoreHeightInterval(float start, float end, KTDraggableObject* over) {
    // Refused before anything is changed, so after false there is nothing to restore.
    if (end <= 0 || start <= end) return false;
    ignoreDropOverDragables = true;
    auto hits = Physics2D::BoxCastAll({WorldPosition().x, start + 99}, {0.055f, 0.1f}, 0, {0, -1}, 9999,
                                      LayerMask::Of("L_FLOOR", "L_SHELF", "L_NON_FLOOR"));
    auto bottom = [](const RaycastHit2D& hit) { return hit.collider->GetBounds().Min().y; };
    // The lowest surface always stays solid, to catch the thing in the end. Without hits this is
    // the end iterator, but then the loop doesn't read it.
    auto lowest = std::ranges::min_element(hits, [&](auto& a, auto& b) { return bottom(a) < bottom(b); });
    for (auto& hit : hits) {
        bool isLine = As<EdgeCollider2D>(hit.collider) || As<BoxCollider2D>(hit.collider);
        // With end at 1.5, a surface hit at 1.54 stays solid and one at 1.6 may be ignored. Shapes
        // other than edges and boxes, such as the polygons of floors, stay solid too.
        if (hit.point.y - 0.05f < end || hit.collider->transform->Position().y < 0 || !isLine) continue;
        auto surface = hit.collider->Get<KTPlacementCollider>();
        if (hit.collider == lowest->collider || !surface) continue;
        auto group = surface->SortingGroup();
        if (group && KTUtilities::IsAInFront(group, over->SortingGroup())) continue;  // it will catch the object
        SetIgnored(*Physics(), hit.collider, true);
        collidersListOverDragables.push_back(hit.collider);
    }
    // On a floor the fall past surfaces counts as over slightly higher: 0.51 for an end of 0.5.
    ignoredHeightOverDragables = end + (over->IsOnFloor() ? 0.01f : 0);
    return true;
}

bool KTDraggableObject::IsOnFloor() const {
    return currentPlacementParent && As<PolygonCollider2D>(currentPlacementParent->Collider());
}

void KTDraggableObject::RestoreIgnoredCollidersFromInterval() {
    for (auto& surface : collidersListOverDragables)
        if (surface) SetIgnored(*Physics(), surface, false);
    collidersListOverDragables.clear();
}

void KTDraggableObject::IgnoreTo(float endY, KTDraggableObject* over) {
    if (!over) {
        LogInfo("IgnoreTo.over is null!!", this);
        return;
    }
    if (endY >= WorldPosition().y) return;
    float start = Physics()->SupportBottom();
    KTUtilities::FreeTransform(this);
    IgnoreTriggerWhenNotDroppedOnGround = false;
    // Cleared so that the old surface isn't taken for the one it lands on. IsOnFloor is false from
    // here on.
    currentPlacementParent = nullptr;
    fallingCorutine.Stop();
    if (!IgnoreHeightInterval(start, endY, over)) return;
    ScopedBool floorsToo(Physics2D::queriesHitTriggers, over->IsOnFloor());
    // The distance is negative, since start is above endY here: from 3 to 1 it is -2.
    auto surface = Physics()->PlacementHit(endY - start);
    expectedHeight = Physics()->LastBottomPoint();
    if (!surface) return;
    // Parent and sorting are set ahead of the landing, but currentPlacementParent stays null until
    // a contact or YFalling calls SetGround.
    KTUtilities::SetParent(this, surface);
    surface->UpdateOrdering();
}
