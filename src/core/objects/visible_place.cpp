#include "core/objects/visible_place.h"

#include "core/basics/saving.h"
#include "core/game/general_game_manager.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/character.h"
#include "core/objects/clickable.h"
#include "core/objects/placement.h"
#include "core/objects/scoped_pose.h"
#include "core/objects/socket.h"

float SidewaysStep(int attempt) { return float((attempt + 1) / 2) * (attempt % 2 ? 1.f : -1.f); }

// Answers a question as if the thing stood elsewhere.
template <class F>
static bool IsTrueAt(Vector2 position, KTDraggableObject& thing, F&& question) {
    ScopedPosition elsewhere(&thing, position);
    return question();
}

// The place of the thing, or else the nearest one to its sides, where the answer is true. limits: the least and the
// greatest x. step: from one place to the next; a negative step looks first on the left.
template <class F>
static std::optional<Vector2> NearestPlace(KTDraggableObject& thing, std::pair<float, float> limits, float step,
                                           int attempts, F&& question) {
    Vector2 presentPlace = thing.WorldPosition();
    for (int attempt = 0; attempt <= attempts; ++attempt) {
        Vector2 position(presentPlace.x + step * SidewaysStep(attempt), presentPlace.y);
        bool isAllowed = position.x >= limits.first && position.x <= limits.second;
        if (isAllowed && IsTrueAt(position, thing, question)) return position;
    }
    return {};
}

// ---- hidden by others

namespace {

// How many points of a thing a finger could touch, and at how many it would touch another object.
struct Visibility {
    int touchablePoints = 0, coveredPoints = 0;
    bool IsMostlyHidden() const { return 2 * touchablePoints < coveredPoints; }
    bool IsNearlyAllHidden() const { return 8 * touchablePoints < coveredPoints; }
};

enum class Extent { Collider, Pictures };  // what counts as the thing

bool IsDrawnAt(const KTDraggableObject& thing, Vector2 point) {
    return thing.gameObject->AnyWithin<SpriteRenderer>(Inactive::Skip,
                                                       [&](auto* picture) { return picture->IsSolidAt(point); });
}

Rectangle ColliderOf(KTDraggableObject& thing) {
    Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
    return {bounds.center.x, bounds.center.y, bounds.Size().x, bounds.Size().y};
}

// isCover tells which objects count as a cover.
template <class F>
Visibility VisibilityOf(KTDraggableObject& thing, Extent extent, F&& isCover) {
    bool asDrawn = extent == Extent::Pictures;
    Rectangle area = asDrawn ? KTUtilities::CalculateBoundsFromRenderers(thing.gameObject) : ColliderOf(thing);
    constexpr int kSteps = 4;  // points in each direction
    Visibility visibility;
    for (int i = 0; i < kSteps * kSteps; ++i) {
        Vector2 part((float(i % kSteps) + 0.5f) / kSteps - 0.5f, (float(i / kSteps) + 0.5f) / kSteps - 0.5f);
        Vector2 point = area.Center() + part * Vector2(area.width, area.height);
        auto* touched = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(point));
        if (!touched || (asDrawn && !IsDrawnAt(thing, point))) continue;
        auto* neighbour = As<KTDraggableObject>(touched);
        bool isLeaving = neighbour && neighbour->IsGliding();  // or two that land together would move aside for ever
        if (touched->transform->IsWithin(thing.transform) || isLeaving)
            ++visibility.touchablePoints;
        else if (!thing.transform->IsWithin(touched->transform) && isCover(touched))
            ++visibility.coveredPoints;
    }
    return visibility;
}

bool HidesSomething(KTDraggableObject& thing) {
    Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
    auto around = Physics2D::OverlapBoxAll(bounds.center, bounds.Size(), 0, LayerMask::Of("L_INTERACTIVE"));
    return std::ranges::any_of(around, [&](Collider2D* collider) {
        auto neighbour = collider->Get<KTDraggableObject>();
        if (!neighbour || neighbour == &thing) return false;
        if (neighbour->Holder() || neighbour->IsMoving() || neighbour->IsGliding()) return false;
        auto isThing = [&](Component* cover) { return cover == &thing; };
        return VisibilityOf(*neighbour, Extent::Collider, isThing).IsMostlyHidden();
    });
}

}  // namespace

// ---- inside another

static Vector2 UprightSize(KTDraggableObject& thing) {
    ScopedRotation upright(&thing, 0);
    return thing.Physics()->DraggableCollider()->GetBounds().Size();
}

// How far two such things must stand apart so that both are visible, as the thing is turned now.
static float LeastDistance(KTDraggableObject& thing) {
    return std::min(0.2f, 0.3f * thing.Physics()->DraggableCollider()->GetBounds().Size().x);
}

bool IsInsideAnother(KTDraggableObject& thing) {
    float ownDistance = LeastDistance(thing);
    auto siblings = thing.transform->Parent()->Children();
    return std::ranges::any_of(siblings, [&](Transform* sibling) {
        auto neighbour = sibling->Get<KTDraggableObject>();
        if (!neighbour || neighbour == &thing) return false;
        float distance = Distance(neighbour->WorldPosition(), thing.WorldPosition());
        if (distance > ownDistance) return false;
        bool isSeen = neighbour->Active() && neighbour->Sprites() && neighbour->Sprites()->Active();
        if (!isSeen || neighbour->IsMoving() || neighbour->IsGliding()) return false;
        // The answer is the same for both of them. Otherwise a restart, which asks for each, would move the other one.
        float leastDistance = std::min(ownDistance, LeastDistance(*neighbour));
        return distance <= leastDistance && Distance(UprightSize(*neighbour), UprightSize(thing)) < leastDistance;
    });
}

Vector2 FindPlaceOutsideOthers(KTDraggableObject& thing, float minX, float maxX) {
    constexpr int kAttempts = 18;
    Vector2 presentPlace = thing.WorldPosition();
    if (!IsInsideAnother(thing)) return presentPlace;
    float step = 1.25f * LeastDistance(thing);
    auto isOutside = [&] { return !IsInsideAnother(thing); };
    return NearestPlace(thing, {minX, maxX}, step, kAttempts, isOutside).value_or(presentPlace);
}

// ---- beside others

// The clickable in front of the thing, when it hides the thing from fingers and can't be moved away. Otherwise null.
static KTClickableObject* CoverOf(KTDraggableObject& thing) {
    if (!thing.Physics()->DraggableCollider()->Enabled() || !thing.Enabled()) return nullptr;
    // The pictures count, not the pointer collider: that of a crayon is larger than the crayon. But the pictures of
    // people and surfboards include what they hold, and a finger may take that away.
    bool isHolding =
        thing.gameObject->AnyWithin<KTDraggableObject>(Inactive::Skip, [&](auto* held) { return held != &thing; });
    Rectangle area = thing.Get<ICharacter>() || isHolding
                         ? ColliderOf(thing)
                         : KTUtilities::CalculateBoundsFromRenderers(thing.gameObject, thing.Physics()->customBounds);
    constexpr int kSteps = 3, kEnough = 3;  // points in each direction; how many must be free
    int freePoints = kSteps * kSteps;
    KTClickableObject* cover = nullptr;
    for (int i = 0; i < kSteps * kSteps; ++i) {
        Vector2 part(float(i % kSteps + 1) / (kSteps + 1) - 0.5f, float(i / kSteps + 1) / (kSteps + 1) - 0.5f);
        Vector2 point = area.Center() + part * Vector2(area.width, area.height);
        auto* clickable = As<KTClickableObject>(KTCameraManager::Instance()->GetObjectAtPosition(point, &thing));
        bool isItsOwn = clickable && clickable->transform->IsWithin(thing.transform);  // the slices of a cake
        if (clickable && !isItsOwn) {
            cover = clickable;
            --freePoints;
        }
    }
    return freePoints < kEnough ? cover : nullptr;
}

namespace {

// Whether a cover is in the way of a thing. People and things are, and on a table the machine that stands there.
bool IsInWay(Component* cover, bool isOnBoard) {
    return isOnBoard || As<KTDraggableObject>(cover) || cover->Above<ICharacter>();
}

// People only move out from behind things, but not from behind other people and what these wear.
bool IsPersonSeen(KTDraggableObject& person) {
    auto isThingInWay = [](Component* cover) { return As<KTDraggableObject>(cover) && !cover->Above<ICharacter>(); };
    return !VisibilityOf(person, Extent::Collider, isThingInWay).IsMostlyHidden();
}

// A thing that a finger put here stays, unless a person hides it, or hardly a corner of it is visible.
bool IsPutThingSeen(KTDraggableObject& thing, bool isOnBoard) {
    auto isInWay = [=](Component* cover) { return IsInWay(cover, isOnBoard); };
    auto isPersonInWay = [=](Component* cover) { return isInWay(cover) && cover->Above<ICharacter>(); };
    return !VisibilityOf(thing, Extent::Pictures, isPersonInWay).IsMostlyHidden() &&
           !VisibilityOf(thing, Extent::Pictures, isInWay).IsNearlyAllHidden();
}

bool CanBeTaken(KTDraggableObject& thing, bool isOnBoard) {
    auto isInWay = [=](Component* cover) { return IsInWay(cover, isOnBoard); };
    return !VisibilityOf(thing, Extent::Collider, isInWay).IsMostlyHidden();
}

// The least and the greatest x at which the thing is on the surface, and all of it stays in sight.
std::pair<float, float> LimitsOn(KTPlacementCollider& surface, KTDraggableObject& thing) {
    Bounds area = surface.Collider()->GetBounds();
    Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
    float x = thing.WorldPosition().x;
    auto* room = KTGeneralGameManager::Instance()->RoomAt(x);
    if (!room) return {area.Min().x, area.Max().x};
    return {std::max(area.Min().x, room->leftLimit + x - bounds.Min().x),
            std::min(area.Max().x, room->rightLimit + x - bounds.Max().x)};
}

}  // namespace

Vector2 FindVisiblePlace(KTDraggableObject& thing, KTPlacementCollider& surface, bool isPutByFinger) {
    constexpr float kLarge = 1.5f;  // width; a wider thing is never lost in a heap
    Vector2 presentPlace = thing.WorldPosition();
    if (Saving::IsPreparingSave() || Saving::IsLoading()) return presentPlace;

    auto [minX, maxX] = LimitsOn(surface, thing);
    float width = thing.Physics()->DraggableCollider()->GetBounds().Size().x;
    bool isPerson = thing.Get<ICharacter>();
    bool growsBack = !thing.Physics()->DraggableCollider()->Enabled();  // it would seem hidden
    bool isBoard = !surface.IsFloor();
    surface.UpdateOrdering();  // decides what is in front, now that the thing lies here
    auto isUncovered = [&] { return !isBoard || !CoverOf(thing); };  // FindPlaceOutOfCover looks after floors
    bool isSafeInHeap = !isPerson && !isPutByFinger && width > kLarge;
    if (growsBack || (isSafeInHeap && isUncovered())) return FindPlaceOutsideOthers(thing, minX, maxX);

    auto isSeen = [&] {
        if (isPerson) return IsPersonSeen(thing);
        if (isPutByFinger) return IsPutThingSeen(thing, isBoard);
        // It fell, maybe out of a machine.
        return isUncovered() && CanBeTaken(thing, isBoard) && !HidesSomething(thing);
    };
    auto isGood = [&] { return !IsInsideAnother(thing) && isSeen(); };
    if (isGood()) return presentPlace;

    constexpr int kAttempts = 10;
    float step = Clamp(0.6f * width, 0.3f, 0.9f);  // limited, so that a wide thing doesn't fly too far
    auto isFree = [&] {
        if (!isGood()) return false;
        if (!isBoard) return !CoverOf(thing);  // or it would come out and go back, for ever
        return !isPutByFinger || isPerson || CanBeTaken(thing, isBoard);
    };
    auto findPlace = [&](auto&& isRight) { return NearestPlace(thing, {minX, maxX}, -step, kAttempts, isRight); };
    if (auto place = findPlace(isFree)) return *place;

    // What falls onto a full board may lie behind other things, because fingers take these away, but not behind a
    // machine.
    Vector2 outside = FindPlaceOutsideOthers(thing, minX, maxX);
    if (!isPutByFinger && !IsTrueAt(outside, thing, isUncovered)) {
        auto place = findPlace([&] { return !IsInsideAnother(thing) && isUncovered(); });
        if (!place) place = findPlace([&] { return !IsInsideAnother(thing) && CanBeTaken(thing, isBoard); });
        if (!place) place = findPlace(isUncovered);
        return place.value_or(outside);
    }

    // When a thing on a full board, or behind a shut door, would stay hidden, it comes down to the floor in front.
    constexpr float kFront = 0.5f;                 // height of a place at the front of the floor
    bool isHigh = presentPlace.y > kFront + 0.1f;  // a thing at the front must not come down again
    bool mayComeDown = isPutByFinger && !isPerson && isBoard && isHigh;
    return mayComeDown && !IsTrueAt(outside, thing, isSeen) ? Vector2(presentPlace.x, kFront) : outside;
}

// ---- behind a car or below an arrow

Vector2 FindPlaceOutOfCover(KTDraggableObject& thing, KTPlacementCollider& floor) {
    constexpr float kGap = 0.1f, kFront = 0.1f;  // kFront: height of the floor's front edge
    constexpr int kAttempts = 4;                 // behind one cover there may be another one
    Vector2 presentPlace = thing.WorldPosition();
    auto& town = KTGeneralGameManager::Instance();
    auto* room = town->RoomAt(presentPlace.x);
    auto* cover = CoverOf(thing);
    if (!cover) return presentPlace;
    for (int attempt = 0; cover && attempt < kAttempts; ++attempt, cover = CoverOf(thing)) {
        Ref<::SortingGroup> outermostGroup = cover->SortingGroup();
        for (auto* whole : cover->gameObject->AllAbove<::SortingGroup>(Inactive::Skip)) outermostGroup = whole;
        float bottom = thing.Physics()->SupportBottom();
        float inFront = outermostGroup->transform->Position().y - kGap;
        if (inFront >= kFront && inFront < bottom - 0.01f) {
            thing.SetWorldPositionY(thing.WorldPosition().y + inFront - bottom);
        } else {
            auto region = cover->EventCollider();
            if (!region) break;
            Bounds coverBounds = region->GetBounds();
            Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
            bool toRight = room && coverBounds.center.x < (room->leftLimit + room->rightLimit) / 2;
            float toRightSide = coverBounds.Max().x + kGap - bounds.Min().x;
            float toLeftSide = coverBounds.Min().x - kGap - bounds.Max().x;
            thing.SetWorldPositionX(thing.WorldPosition().x + (toRight ? toRightSide : toLeftSide));
        }
        thing.SetSortingOrder(KTUtilities::GetOrderByY(thing.Physics()->SupportBottom()));
    }
    Vector2 position = thing.WorldPosition();
    thing.SetWorldPosition(presentPlace);
    if (!cover && town->RoomAt(position.x) == room) return position;  // a wide cover may push it out of the room
    floor.UpdateOrdering();
    return presentPlace;
}
