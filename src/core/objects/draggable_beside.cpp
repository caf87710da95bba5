#include "core/game/camera_manager.h"
#include "core/game/general_game_manager.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/inside.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "core/objects/unit_scale.h"
#include "core/persistence/sharing.h"

static bool IsDrawnAt(const KTDraggableObject& thing, Vector2 place) {
    return thing.gameObject->EachBelow<SpriteRenderer>(Inactive::Skip,
                                                       [&](auto* picture) { return picture->IsSolidAt(place); });
}

// Whether other objects, of those that count, hide most of the thing. A greater weight means: nearly all of the thing.
// asDrawn measures the thing's pictures instead of its pointer collider.
template <class F>
static bool IsHidden(KTDraggableObject& thing, F&& counts, bool asDrawn = false, int weight = 2) {
    const Bounds region = thing.Physics()->DraggableCollider()->GetBounds();
    Rectangle area(region.center.x, region.center.y, region.Size().x, region.Size().y);
    if (asDrawn) area = KTUtilities::CalculateBoundsFromRenderers(thing.gameObject);
    constexpr int kSteps = 4;  // places in each direction
    int free = 0, covered = 0;
    for (int i = 0; i < kSteps * kSteps; ++i) {
        Vector2 part((float(i % kSteps) + 0.5f) / kSteps - 0.5f, (float(i / kSteps) + 0.5f) / kSteps - 0.5f);
        const Vector2 place = area.Center() + part * Vector2(area.width, area.height);
        auto* met = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(place));
        if (!met || (asDrawn && !IsDrawnAt(thing, place))) continue;
        const bool isOwn = met->transform->IsBelow(thing.transform);
        free += isOwn;
        covered += !isOwn && !thing.transform->IsBelow(met->transform) && counts(met);
    }
    return weight * free < covered;
}

static bool HidesSomething(KTDraggableObject& thing) {
    const Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
    auto around = Physics2D::OverlapBoxAll(bounds.center, bounds.Size(), 0, LayerMask::Of("L_INTERACTIVE"));
    return std::any_of(around.begin(), around.end(), [&](auto* collider) {
        auto other = collider->template Get<KTDraggableObject>();
        return other && other != &thing && !other->HaveASocketParent() && !other->IsMoving() && !other->IsGliding() &&
               IsHidden(*other, [&](auto* cover) { return cover == &thing; });
    });
}

static Vector2 SizeOf(KTDraggableObject* thing) {
    Turned upright(thing, 0);
    return thing->Physics()->DraggableCollider()->GetBounds().Size();
}

// How far two such things must stand apart so that both are visible, as the thing is turned now.
static float Apart(KTDraggableObject& thing) {
    return std::min(0.2f, 0.3f * thing.Physics()->DraggableCollider()->GetBounds().Size().x);
}

bool IsInsideAnother(KTDraggableObject& thing) {
    const float apart = Apart(thing);
    const auto around = thing.transform->Parent()->Children();
    return std::any_of(around.begin(), around.end(), [&](auto* one) {
        auto other = one->template Get<KTDraggableObject>();
        if (!other || other == &thing || Distance(other->WorldPosition(), thing.WorldPosition()) > apart) return false;
        const bool isSeen = other->Active() && other->Sprites() && other->Sprites()->Active();
        return isSeen && !other->IsMoving() && !other->IsGliding() &&
               Distance(SizeOf(other.get()), SizeOf(&thing)) < apart;
    });
}

Vector2 PlaceOutside(KTDraggableObject& thing, float first, float last) {
    constexpr int kPlaces = 20;
    const Vector2 from = thing.WorldPosition();
    const float step = 1.25f * Apart(thing);
    Vector2 found = from;
    bool isInside = IsInsideAnother(thing);
    for (int i = 2; i < kPlaces && isInside; ++i) {
        found.x = from.x + step * float(i / 2) * (i % 2 ? -1.f : 1.f);
        if (found.x < first || found.x > last) continue;
        thing.SetWorldPosition(found);
        isInside = IsInsideAnother(thing);
    }
    thing.SetWorldPosition(from);
    return isInside ? from : found;
}

// A thing that falls out of a machine moves aside when it hides other things or is hidden. A thing that a finger put
// here stays, unless a person hides it, an equal thing stands exactly there, or hardly a corner of it is visible.
// People only move out from behind things. When a thing on a full board, or behind a shut door, would stay hidden, it
// comes down to the floor in front.
Vector2 KTDraggableObject::PlaceBeside(KTPlacementCollider& ground) {
    constexpr float kLarge = 1.5f;  // width; a wider thing is never lost in a heap
    const Vector2 from = WorldPosition();
    const Bounds mine = Physics()->DraggableCollider()->GetBounds();
    const Bounds board = ground.Collider()->GetBounds();
    const float width = mine.Size().x;
    float first = board.Min().x;
    float last = board.Max().x;
    if (auto* room = KTGeneralGameManager::Instance()->RoomAt(from.x)) {  // all of it stays in sight
        first = std::max(first, room->leftLimit + from.x - mine.Min().x);
        last = std::min(last, room->rightLimit + from.x - mine.Max().x);
    }
    auto& saving = *KTSharing::Instance();
    const bool isPerson = Get<ICharacter>();
    const bool isCarried = pointerUpPosition != pointerDownPosition;
    const bool isChosen = isCarried && std::abs(from.x - positionWhenPointerIsUp.x) < 0.2f;  // it may slide a little
    if (saving.BeforeSave() || saving.IsLoading()) return from;
    const bool growsBack = !Physics()->DraggableCollider()->Enabled();  // its collider is off, so it would seem hidden
    if (growsBack || (!isPerson && !isChosen && width > kLarge)) return PlaceOutside(*this, first, last);
    const bool isBoard = !ground.IsFloor();
    // People and things are in the way, and on a table the machine that stands there.
    auto isInWay = [=](Component* cover) {
        auto* other = As<KTDraggableObject>(cover);
        if (other && other->IsGliding()) return false;              // it is moving away itself
        if (isPerson) return other && !cover->Above<ICharacter>();  // things that people wear don't count
        return isBoard || other || cover->Above<ICharacter>();
    };
    auto isSomebody = [=](Component* cover) { return isInWay(cover) && cover->Above<ICharacter>(); };
    auto isSeen = [&] {
        if (isPerson) return !IsHidden(*this, isInWay);
        if (isChosen) return !IsHidden(*this, isSomebody, true) && !IsHidden(*this, isInWay, true, 8);
        return !IsHidden(*this, isInWay) && !HidesSomething(*this);
    };
    auto isGood = [&] { return !IsInsideAnother(*this) && isSeen(); };
    ground.UpdateOrdering();  // decides what is in front, now that the thing lies here
    if (isGood()) return from;

    constexpr int kPlaces = 10;
    const float step = std::clamp(0.6f * width, 0.3f, 0.9f);  // limited, so that a wide thing doesn't fly too far
    Vector2 found = from;
    for (int i = 2; i < kPlaces + 2 && found == from; ++i) {
        const Vector2 place = from + Vector2(step * float(i / 2) * (i % 2 ? 1.f : -1.f), 0);
        if (place.x < first || place.x > last) continue;
        SetWorldPosition(place);
        if (isGood() && (isBoard || !isChosen || !Cover())) found = place;
    }
    SetWorldPosition(from);
    if (found != from) return found;

    found = PlaceOutside(*this, first, last);
    SetWorldPosition(found);
    constexpr float kFront = 0.5f;               // height of a place at the front of the floor
    const bool isHigh = from.y > kFront + 0.1f;  // a thing at the front must not come down again
    const bool isLost = isChosen && !isPerson && isBoard && isHigh && !isSeen();
    SetWorldPosition(from);
    return isLost ? Vector2(from.x, kFront) : found;
}
