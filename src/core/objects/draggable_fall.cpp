#include "core/game/camera_bounds.h"
#include "core/game/debug_log.h"
#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "core/objects/draggable.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

// How a draggable falls, and its contacts on the way.

Routine KTDraggableObject::Falling() {
    co_await FrameEnd();
    while (!isMoving && !currentSocketParent && Physics()->Simulated() && !IsInMenu()) {
        if (HasPassedIgnored()) ignoreDropOverDragables = false;
        float halfHeight = Physics()->SupportCollider()->GetBounds().extents.y;
        Ref<KTPlacementCollider> surface;
        {
            ScopedBool solidOnly(Physics2D::queriesHitTriggers, false);
            surface = Physics()->PlacementHit(halfHeight, collidersListOverDragables);
        }
        if (surface) {
            if (currentPlacementParent && surface != currentPlacementParent) currentPlacementParent->UpdateOrdering();
            LandOn(surface);
        } else if (Physics()->SupportBottom() < 0) {  // past the last floor: it would fall for ever
            RestoreIgnoredCollidersFromInterval();
            ignoreDropOverDragables = false;
            Physics()->SetVelocity({});
            LiftToFloor(true);
        }
        BounceOffSides();
        OnAir(this);
        co_await PhysicsStep();
    }
}

void KTDraggableObject::StopFallingPast() {
    fallingCorutine.Stop();
    RestoreIgnoredCollidersFromInterval();
    ignoreDropOverDragables = false;
}

bool KTDraggableObject::HasPassedIgnored() {
    return ignoreDropOverDragables && ignoredHeightOverDragables > Physics()->SupportBottom();
}

// ----------------------------------------------------------------------------------------------------------- contacts

void KTDraggableObject::OnTriggerEnter2D(Collider2D* other) { OnTriggerStay2D(other); }

void KTDraggableObject::OnTriggerStay2D(Collider2D* other) {
    if (BelongsToSocket() || !Physics()->SupportCollider()->Enabled() || Physics()->Kinematic()) return;
    bool mayLand = !isMoving && !isOnCollision && other->IsTrigger() && !ignoreDropOverDragables &&
                   !currentPlacementParent && !IgnoreTriggerWhenNotDroppedOnGround;
    if (HasPassedIgnored()) {
        Ref<KTPlacementCollider> surface = Physics()->PlacementHit();
        if (!surface) return;
        Physics()->SetKinematic(surface->IsRayOriginPointOverlapedCollHit());
        StopFallingPast();
        LandOn(surface);  // sorts it again, because it may land farther in front than expected
        if (!Physics()->Kinematic()) return;
        OnGroundPlaced(this, surface->Collider());
        if (!std::exchange(isLanding, false) || currentPlacementParent != surface) return;
        ComeIntoReach(surface);
    } else if (mayLand) {
        if (auto surface = other->Get<KTPlacementCollider>()) LandOn(surface);
        PlayDropSound();
    }
}

void KTDraggableObject::LandOn(KTPlacementCollider* surface) {
    auto* left = transform->Parent();
    bool isOffSwing = left && left != surface->transform && std::abs(DeltaAngle(0, left->Euler().z)) > 0.1f;
    KTUtilities::SetParent(this, surface);
    if (isOffSwing) SetWorldRotation(0);  // the swing had turned it
    currentPlacementParent = surface;
    surface->UpdateOrdering();
}

void KTDraggableObject::PlayDropSound() {
    auto& sounds = KTSoundManager::Instance();
    auto controller = sounds ? sounds->Play(dropSound, 1, 0, false, true, transform) : nullptr;
    if (!controller) return;
    controller->SetPitch(dropPitch);
    controller->SetWorldPositionZ(KTCameraBounds::Instance()->WorldPosition3().z);
}

void KTDraggableObject::OnCollisionEnter2D(const Collision2D& collision) {
    if (currentSocketParent) OnGroundDroped(this, collision);
    if (!Physics()) return;
    float speed = Clamp(Physics()->Velocity().y, 0, 2) * 0.5f;
    if (dropSoundVolume == 1 || std::pow(speed, 3.5f) * dropSoundVolume > 0.1f) PlayDropSound();
    dropSoundVolume = MoveTowards(dropSoundVolume, 0, 0.3f);
    auto body = Physics()->Body2D();
    body->SetDrag(body->Drag() + 0.5f);
    if (body->GravityScale() > 0) body->SetGravityScale(MoveTowards(body->GravityScale(), 1, 0.65f));
    if (currentPlacementParent) currentPlacementParent->UpdateOrdering();
}

// False when the thing has slid off its surface, also when it now leans against that surface.
bool KTDraggableObject::IsOnItsSurface() {
    if (!currentPlacementParent) return false;
    auto surface = currentPlacementParent->Collider();
    if (!surface) return false;
    bool isHigh = surface->IsTrigger() || Physics()->SupportBottom() + 0.1f > surface->GetBounds().Max().y;
    return isHigh && Physics()->SupportCollider()->IsTouching(surface);
}

// How far the thing must move in x so that its middle is on the board. Over the edge, it would fall after a restart.
static float WayOnto(KTPlacementCollider& surface, float x) {
    if (surface.IsFloor()) return 0;
    constexpr float kEdge = 0.02f;
    const Bounds board = surface.Collider()->GetBounds();
    const float least = board.Min().x + kEdge;
    return std::clamp(x, least, std::max(least, board.Max().x - kEdge)) - x;
}

void KTDraggableObject::OnCollisionStay2D(const Collision2D& collision) {
    if (collision.points.empty() || BelongsToSocket()) return;
    if (IsFalling()) StopFallingPast();
    if (!isMoving && !IsOnItsSurface() && transform->Parent() != collision.collider->transform) {
        IgnoreTriggerWhenNotDroppedOnGround = false;
        if (auto surface = collision.collider->Get<KTPlacementCollider>()) {
            surface->RayHitPoint = collision.points.front();
            LandOn(surface);
        }
    }
    if (!isOnCollision && !isMoving) OnGroundDroped(this, collision);
    isOnCollision = true;
    BounceOffSides();
    constexpr float kAtRest = 0.05f;  // world units per second
    if (isLanding && currentPlacementParent && Physics()->Velocity().Length() < kAtRest) {
        isLanding = false;
        float x = Physics()->SupportCollider()->GetBounds().center.x;
        SetWorldPositionX(WorldPosition().x + WayOnto(*currentPlacementParent, x));
        ComeIntoReach(currentPlacementParent);
    }
}

// ------------------------------------------------------------------------------------------- falling past surfaces

bool KTDraggableObject::IgnoreHeightInterval(float start, float end, KTDraggableObject* over) {
    if (end <= 0 || start <= end) return false;
    ignoreDropOverDragables = true;
    auto hits = Physics2D::BoxCastAll({WorldPosition().x, start + 99}, {0.055f, 0.1f}, 0, {0, -1}, 9999,
                                      LayerMask::Of("L_FLOOR", "L_SHELF", "L_NON_FLOOR"));
    auto bottom = [](const RaycastHit2D& hit) { return hit.collider->GetBounds().Min().y; };
    auto lowest = std::min_element(hits.begin(), hits.end(), [&](auto& a, auto& b) { return bottom(a) < bottom(b); });
    for (auto& hit : hits) {
        bool isLine = As<EdgeCollider2D>(hit.collider) || As<BoxCollider2D>(hit.collider);
        if (hit.point.y - 0.05f < end || hit.collider->transform->Position().y < 0 || !isLine) continue;
        auto surface = hit.collider->Get<KTPlacementCollider>();
        if (hit.collider == lowest->collider || !surface) continue;
        auto group = surface->SortingGroup();
        if (group && KTUtilities::IsAInFront(group, over->SortingGroup())) continue;  // it will catch the object
        IgnoreSurface(hit.collider, true);
        collidersListOverDragables.push_back(hit.collider);
    }
    ignoredHeightOverDragables = end + (over->IsOnFloor() ? 0.01f : 0);
    return true;
}

bool KTDraggableObject::IsOnFloor() const {
    return currentPlacementParent && As<PolygonCollider2D>(currentPlacementParent->Collider());
}

void KTDraggableObject::IgnoreSurface(Collider2D* surface, bool ignore) {
    Physics2D::IgnoreCollision(Physics()->SupportCollider(), surface, ignore);
    Physics2D::IgnoreCollision(Physics()->DraggableCollider(), surface, ignore);
}

void KTDraggableObject::RestoreIgnoredCollidersFromInterval() {
    for (auto& surface : collidersListOverDragables)
        if (surface) IgnoreSurface(surface, false);
    collidersListOverDragables.clear();
}

void KTDraggableObject::IgnoreTo(float endY, KTDraggableObject* over) {
    if (!over) {
        KTCDebugLogDisplayer::OwnPrinter("IgnoreTo.over is null!!", this);
        return;
    }
    if (endY >= WorldPosition().y) return;
    float start = Physics()->SupportBottom();
    KTUtilities::FreeTransform(this);
    IgnoreTriggerWhenNotDroppedOnGround = false;
    currentPlacementParent = nullptr;
    fallingCorutine.Stop();
    if (!IgnoreHeightInterval(start, endY, over)) return;
    ScopedBool floorsToo(Physics2D::queriesHitTriggers, over->IsOnFloor());
    auto surface = Physics()->PlacementHit(endY - start);
    expectedHeight = Physics()->LastBottomPoint();
    if (!surface) return;
    KTUtilities::SetParent(this, surface);
    surface->UpdateOrdering();
}
