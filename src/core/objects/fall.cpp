#include "core/objects/fall.h"

#include "core/basics/saving.h"
#include "core/game/general_game_manager.h"
#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "core/objects/arrivals.h"
#include "core/objects/draggable.h"
#include "core/objects/draggable_home.h"
#include "core/objects/placement.h"
#include "core/objects/room_limits.h"
#include "core/objects/visible_place.h"
#include "engine/scene/frame.h"

void Fall::BeginDrop() {
    StopFallingPast();  // it may be falling already
    auto physics = thing.Physics();
    Landing landing = physics->PrepareFall();
    if (!landing.surface && !thing.MayStayInMenu()) {
        LiftToFloor(thing);
        landing = physics->PrepareFall();
    }
    thing.SetSortingOrder(KTUtilities::GetOrderByY(physics->getLowestPoint().y));
    if (landing.surface) {
        KTUtilities::SetParent(&thing, landing.surface);
        landing.surface->UpdateOrdering();
    }
    thing.IgnoreTriggerWhenNotDroppedOnGround = true;
    isOnCollision = false;
    // A thing on a floor stands already. If it fell, it would go through the floor.
    physics->SetKinematic(landing.isInside);
    if (landing.isInside) {
        float height = thing.WorldPosition().y;
        thing.SetWorldPosition(FindVisiblePlace(thing, *landing.surface, thing.finger.HasPutThingHere()));
        bool mayBeCovered = landing.surface->IsFloor() && !Saving::IsLoading();
        if (mayBeCovered) thing.SetWorldPosition(FindPlaceOutOfCover(thing, *landing.surface));
        bool isOnOtherSurface = thing.WorldPosition().y != height;
        if (isOnOtherSurface) BeginDrop();
        return;
    }
    if (thing.gameObject->ActiveInHierarchy())
        StartFalling();
    else
        LogWarning("You are discarding an inactive object " + thing.Describe());
}

void Fall::StartFalling() {
    isFallingOrSettling = true;
    fallingCorutine.Stop();
    fallingCorutine = thing.StartRoutine(YFalling());
}

void Fall::StopFalling() {
    fallingCorutine.Stop();
    resetOffsetCorutine.Stop();
}

void Fall::ForgetLanding() { isOnCollision = isFallingOrSettling = false; }

Routine Fall::YFalling() {
    auto physics = thing.Physics();
    co_await FrameEnd();
    while (!thing.IsMoving() && !thing.CurrentSocketParent() && physics->Simulated() && !thing.IsInMenu()) {
        if (HasPassedIgnoredSurfaces()) ignoredHeightOverDragables.reset();
        float halfHeight = physics->SupportCollider()->GetBounds().extents.y;
        Landing landing = physics->PrepareFall(halfHeight, collidersListOverDragables, CastHits::SolidOnly);
        if (auto& surface = landing.surface) {
            auto surfaceBefore = thing.CurrentPlacementParent();
            if (surfaceBefore && surface != surfaceBefore) surfaceBefore->UpdateOrdering();
            SetSurface(surface);
        } else if (physics->SupportBottom() < 0) {  // past the last floor: it would fall for ever
            RestoreIgnoredCollidersFromInterval();
            physics->SetVelocity({});
            bool isInRoom = KTGeneralGameManager::Instance()->RoomAt(thing.WorldPosition().x);
            if (!LiftAboveFloor(thing) && !isInRoom) {  // somebody in the menu strip, far outside of all rooms, lost it
                GoHome(thing, false);
                co_return;
            }
        }
        BounceOffSides(thing);
        thing.OnAir(&thing);
        co_await PhysicsStep();
    }
}

void Fall::SetSurface(KTPlacementCollider* surface) {
    bool isOffSwing = thing.transform->Parent() != surface->transform && thing.IsOnTiltedParent();
    KTUtilities::SetParent(&thing, surface);
    if (isOffSwing) thing.SetWorldRotation(0);  // the swing had turned it
    thing.SetCurrentPlacementParent(surface);
    surface->UpdateOrdering();
}

// ---- contacts

void Fall::HandleArea(Collider2D* area) {
    auto physics = thing.Physics();
    if (thing.SocketTakesIt() || !physics->SupportCollider()->Enabled() || physics->Kinematic()) return;
    if (HasPassedIgnoredSurfaces())
        LandBesidePerson();
    else if (area->IsTrigger() && TakesAreasAsSurface())
        TakeAsSurface(area);
}

// It was let go over somebody who stands lower, and is as low as this person now.
void Fall::LandBesidePerson() {
    auto physics = thing.Physics();
    Landing landing = physics->PrepareFall();
    if (!landing.surface) return;
    physics->SetKinematic(landing.isInside);
    StopFallingPast();
    SetSurface(landing.surface);  // sorts it again, because it may land farther in front than expected
    if (!landing.isInside) return;
    thing.OnGroundPlaced(&thing, landing.surface->Collider());
    bool hasLanded = isFallingOrSettling && thing.CurrentPlacementParent() == landing.surface;
    isFallingOrSettling = false;
    if (hasLanded) ComeIntoReach(landing.surface);
}

bool Fall::TakesAreasAsSurface() const {
    bool fallsPastThem = IsFallingPast() || thing.IgnoreTriggerWhenNotDroppedOnGround;
    bool isInAir = !thing.IsMoving() && !isOnCollision && !thing.CurrentPlacementParent();
    return isInAir && !fallsPastThem;
}

// Whether the last drop sound, which goes along with the thing, isn't over yet.
static bool StillSounds(const KTDraggableObject& thing) {
    auto* drop = KTSoundManager::Instance() ? KTSoundManager::Instance()->GetDropData(thing.dropSound) : nullptr;
    return drop && std::ranges::any_of(thing.transform->Children(), [&](Transform* child) {
               auto sound = child->Get<KTAudioController>();
               return sound && sound->IsPlaying() && sound->Source()->clip == drop->clip;
           });
}

// The thing belongs to the area now, but falls on. Somebody who jumps into a pool touches many areas with many parts of
// the body, in every step: they sound like one.
void Fall::TakeAsSurface(Collider2D* area) {
    if (auto surface = area->Get<KTPlacementCollider>()) SetSurface(surface);
    if (!StillSounds(thing)) thing.PlayDropSound();
}

// The first hit is always heard, then only strong bounces, and from the fourth hit on none.
void Fall::PlayHitSound() {
    constexpr float kStrongest = 2;  // units per second upwards; faster bounces count like this one
    constexpr float kSteepness = 3.5f, kLeastHeard = 0.1f, kFade = 0.3f;
    float strength = Clamp(thing.Physics()->Velocity().y, 0, kStrongest) / kStrongest;
    float& volume = thing.dropSoundVolume;
    if (volume == 1 || std::pow(strength, kSteepness) * volume > kLeastHeard) thing.PlayDropSound();
    volume = MoveTowards(volume, 0, kFade);
}

// Each hit makes the thing slower: more drag brakes it, and less gravity speeds it up. So it soon stops bouncing.
static void BrakeAfterHit(Rigidbody2D& body) {
    constexpr float kMoreDrag = 0.5f, kLessGravity = 0.65f, kLastGravity = 1;
    body.SetDrag(body.Drag() + kMoreDrag);
    if (body.GravityScale() > 0) body.SetGravityScale(MoveTowards(body.GravityScale(), kLastGravity, kLessGravity));
}

void Fall::HandleHit(const Collision2D& collision) {
    if (thing.CurrentSocketParent()) thing.OnGroundDroped(&thing, collision);
    if (!thing.Physics()) return;
    PlayHitSound();
    BrakeAfterHit(*thing.Physics()->Body2D());
    if (auto surface = thing.CurrentPlacementParent()) surface->UpdateOrdering();
}

// The surface on which the thing lies. Only the parent tells it when the thing lay there before a restart, was put down
// because the town paused, or was let go so low that it touched the surface before YFalling began.
static Ref<KTPlacementCollider> SurfaceOf(const KTDraggableObject& thing) {
    auto surface = thing.CurrentPlacementParent();
    return surface ? surface : GetFrom<KTPlacementCollider>(thing.transform->Parent());
}

// False when the thing has slid off its surface, also when it now leans against that surface.
bool Fall::IsOnItsSurface() {
    auto board = SurfaceOf(thing);
    if (!board || !board->Collider()) return false;
    auto surface = board->Collider();
    auto physics = thing.Physics();
    bool isHigh = surface->IsTrigger() || physics->SupportBottom() + 0.1f > surface->GetBounds().Max().y;
    return isHigh && physics->SupportCollider()->IsTouching(surface);
}

// How far a thing with its middle at x must move so that its middle is on the board. Over the edge, the thing would
// fall after a restart.
static float ShiftOnto(KTPlacementCollider& surface, float x) {
    if (surface.IsFloor()) return 0;
    constexpr float kEdge = 0.02f;
    Bounds board = surface.Collider()->GetBounds();
    float minX = board.Min().x + kEdge;
    float maxX = std::max(minX, board.Max().x - kEdge);
    return Clamp(x, minX, maxX) - x;
}

void Fall::HandleContact(const Collision2D& collision) {
    if (collision.points.empty() || thing.SocketTakesIt()) return;
    if (IsFalling()) StopFallingPast();
    bool isFree = !thing.IsMoving() && !thing.Physics()->Kinematic();  // false for a clip in somebody's hair
    if (isFree && !IsOnItsSurface() && thing.transform->Parent() != collision.other->transform) {
        thing.IgnoreTriggerWhenNotDroppedOnGround = false;
        if (auto surface = collision.other->Get<KTPlacementCollider>()) {
            surface->RayHitPoint = collision.points.front();
            SetSurface(surface);
            isFallingOrSettling = true;  // it may have come to rest before, on the surface that it has slid off
        }
    }
    if (!isOnCollision && !thing.IsMoving()) thing.OnGroundDroped(&thing, collision);
    isOnCollision = true;
    BounceOffSides(thing);
    constexpr float kAtRest = 0.05f;  // world units per second
    auto surface = SurfaceOf(thing);
    if (isFallingOrSettling && surface && thing.Physics()->Velocity().Length() < kAtRest) {
        isFallingOrSettling = false;
        float x = thing.Physics()->SupportCollider()->GetBounds().center.x;
        thing.SetWorldPositionX(thing.WorldPosition().x + ShiftOnto(*surface, x));
        ComeIntoReach(surface);
    }
}

// ---- after the landing

// A thing behind a car or below an arrow would be lost, so it moves forward, or else aside. It also moves when it is
// hidden by other things, or has fallen onto things and hides them.
void Fall::ComeIntoReach(KTPlacementCollider* surface) {
    Vector2 landingPlace = thing.WorldPosition();
    Vector2 reachablePlace = FindVisiblePlace(thing, *surface, thing.finger.HasPutThingHere());
    bool comesDown = reachablePlace.y != landingPlace.y;
    if (comesDown) {  // now, because the board may vanish while the thing glides
        thing.SetWorldPosition(reachablePlace);
        if (auto floor = thing.Physics()->PlacementHit().surface) KTUtilities::SetParent(&thing, floor);
    }
    if (reachablePlace == landingPlace && surface->IsFloor()) reachablePlace = FindPlaceOutOfCover(thing, *surface);
    if (reachablePlace == landingPlace) return;
    // The thing counts as put there, too. The rules for fallen things are stricter, and would send it back, for ever.
    if (thing.finger.HasPutThingHere()) thing.finger.positionWhenPointerIsUp = reachablePlace;
    if (Saving::IsPreparingSave()) {  // there is no time to glide
        thing.SetWorldPosition(reachablePlace);
        BeginDrop();
        return;
    }
    thing.Physics()->SetKinematic(true);
    StartGliding(landingPlace, reachablePlace);
}

void Fall::StartGliding(Vector2 from, Vector2 to) {
    resetOffsetCorutine.Stop();
    resetOffsetCorutine = thing.StartRoutine(YGlide(from, to));
}

Routine Fall::YGlide(Vector2 from, Vector2 to) {
    Arrival arrival([glidingThing = Ref(&thing), to] {
        if (glidingThing) glidingThing->SetWorldPosition(to);
    });
    for (float progress = 0; progress < 1 && !thing.CurrentSocketParent();) {
        progress = NextProgress(progress);
        thing.SetWorldPosition(Lerp(from, to, progress));
        co_await NextFrame();
    }
    resetOffsetCorutine = {};  // it has arrived: where it hides another thing now, it can't stay
    if (thing.Physics()->Kinematic() && !thing.CurrentSocketParent()) BeginDrop();  // it may have settled on the way
}

// ---- falling past surfaces

static void SetIgnored(KTPhysics& physics, Collider2D* surface, bool isIgnored) {
    Physics2D::IgnoreCollision(physics.SupportCollider(), surface, isIgnored);
    Physics2D::IgnoreCollision(physics.DraggableCollider(), surface, isIgnored);
}

bool Fall::IgnoreHeightInterval(float start, float end, KTDraggableObject* over) {
    if (end <= 0 || start <= end) return false;
    constexpr float kAboveAll = 99;
    auto hits = Physics2D::BoxCastAll({thing.WorldPosition().x, start + kAboveAll}, {0.055f, 0.1f}, 0, {0, -1},
                                      Physics2D::kFar, LayerMask::Of("L_FLOOR", "L_SHELF", "L_NON_FLOOR"));
    auto bottom = [](const RaycastHit2D& hit) { return hit.collider->GetBounds().Min().y; };
    auto lowestHit = std::ranges::min_element(hits, [&](auto& a, auto& b) { return bottom(a) < bottom(b); });
    for (auto& hit : hits) {
        bool isAboveEnd = hit.point.y - 0.05f >= end;
        bool isInRoom = hit.collider->transform->Position().y >= 0;
        bool isBoard = As<EdgeCollider2D>(hit.collider) || As<BoxCollider2D>(hit.collider);
        auto surface = hit.collider->Get<KTPlacementCollider>();
        if (!surface || !isAboveEnd || !isInRoom || !isBoard || hit.collider == lowestHit->collider) continue;
        auto group = surface->SortingGroup();
        if (group && KTUtilities::IsAInFront(group, over->SortingGroup())) continue;  // it will catch the object
        SetIgnored(*thing.Physics(), hit.collider, true);
        collidersListOverDragables.push_back(hit.collider);
    }
    ignoredHeightOverDragables = end + (over->IsOnFloor() ? 0.01f : 0);
    return true;
}

bool Fall::HasPassedIgnoredSurfaces() {
    return ignoredHeightOverDragables && *ignoredHeightOverDragables > thing.Physics()->SupportBottom();
}

void Fall::StopFallingPast() {
    fallingCorutine.Stop();
    RestoreIgnoredCollidersFromInterval();
}

void Fall::RestoreIgnoredCollidersFromInterval() {
    for (auto& surface : collidersListOverDragables)
        if (surface) SetIgnored(*thing.Physics(), surface, false);
    collidersListOverDragables.clear();
    ignoredHeightOverDragables.reset();
}

Ref<KTPlacementCollider> Fall::ExpectLanding(float offset, CastHits hits) {
    Landing landing = thing.Physics()->PrepareFall(offset, {}, hits);
    expectedHeight = landing.bottom;
    return landing.surface;
}

void Fall::IgnoreTo(float endY, KTDraggableObject* over) {
    if (!over) {
        LogWarning("IgnoreTo.over is null!!", &thing);
        return;
    }
    if (endY >= thing.WorldPosition().y) return;
    float start = thing.Physics()->SupportBottom();
    KTUtilities::FreeTransform(&thing);
    thing.IgnoreTriggerWhenNotDroppedOnGround = false;
    thing.SetCurrentPlacementParent(nullptr);
    fallingCorutine.Stop();
    if (!IgnoreHeightInterval(start, endY, over)) return;
    auto surface = ExpectLanding(endY - start, over->IsOnFloor() ? CastHits::All : CastHits::SolidOnly);
    if (!surface) return;
    KTUtilities::SetParent(&thing, surface);
    surface->UpdateOrdering();
}
