/*
 * Finds out by trial whether a finger would meet a thing where it lies. ReachOf asks the camera
 * manager what is met at a grid of points on the thing's pointer collider. PlaceBeside judges the
 * present place by that, and then moves the thing to others in turn. The thing is back where it
 * was on return, so the caller has to apply the result.
 */
#include "core/objects/place_beside.h"

#include "core/game/camera_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "core/persistence/sharing.h"

// Whether a finger finds it where it is; if not, whether others lie before it that count.
enum class Reach { Free, BehindOthers, Behind };
template <class F>
static Reach ReachOf(KTDraggableObject& thing, F&& counts) {
    const Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
    constexpr int kSteps = 4;  // places in each direction
    int free = 0, covered = 0, behind = 0;
    for (int i = 0; i < kSteps * kSteps; ++i) {
        // The middle of a cell, as a share of the size from the centre: i = 6 is column 2, row 1,
        // so (0.125, -0.125). No point lies on the edge, because the outermost are at 0.375.
        Vector2 part((float(i % kSteps) + 0.5f) / kSteps - 0.5f, (float(i / kSteps) + 0.5f) / kSteps - 0.5f);
        const Vector2 place = bounds.center + part * Vector2(bounds.Size());
        auto* met = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(place));
        if (!met) continue;
        auto* other = thing.transform->IsBelow(met->transform) ? nullptr : As<KTDraggableObject>(met);
        // What contains the thing, like a ground that is its parent, is tallied as behind, and so
        // is a cover that counts refuses.
        ++(met->transform->IsBelow(thing.transform) ? free : other && counts(other) ? covered : behind);
    }
    // 3 free points against 7 covered ones are too few, 4 against 8 are enough. Where nothing is
    // met at all, the thing is Free.
    if (2 * free < covered) return Reach::BehindOthers;
    return free == 0 && behind > 0 ? Reach::Behind : Reach::Free;
}

static bool HidesSomething(KTDraggableObject& thing) {
    const Bounds bounds = thing.Physics()->DraggableCollider()->GetBounds();
    auto around = Physics2D::OverlapBoxAll(bounds.center, bounds.Size(), 0, LayerMask::Of("L_INTERACTIVE"));
    return std::any_of(around.begin(), around.end(), [&](auto* collider) {
        auto other = collider->template Get<KTDraggableObject>();
        return other && other != &thing && !other->HaveASocketParent() && !other->IsMoving() &&
               ReachOf(*other, [&](auto* cover) { return cover == &thing; }) == Reach::BehindOthers;
    });
}

Vector2 PlaceBeside(KTDraggableObject& thing, KTPlacementCollider& ground, Vector2 carried, Vector2 letGoAt) {
    constexpr float kLarge = 1.5f;  // from here on it is no piece of something, and never lost
    const Vector2 from = thing.WorldPosition();
    const float width = thing.Physics()->DraggableCollider()->GetBounds().Size().x;
    auto& saving = *KTSharing::Instance();
    if (saving.BeforeSave() || saving.IsLoading() || thing.Get<ICharacter>() || width > kLarge) return from;
    const bool isChosen = carried != Vector2() && std::abs(from.x - letGoAt.x) < 0.1f;
    auto counts = [isChosen](KTDraggableObject* other) { return !isChosen || other->Get<ICharacter>(); };
    ground.UpdateOrdering();  // who is before whom, now that it lies here
    const Reach reach = ReachOf(thing, counts);
    const bool isBoard = !ground.Collider()->IsTrigger() && !ground.dynamicOrder;
    // Being Behind without a cover that counts matters only on a board, and not for what a finger
    // has put there.
    const bool isHidden = reach == Reach::BehindOthers || (reach == Reach::Behind && isBoard && !isChosen);
    if (!isHidden && (isChosen || !HidesSomething(thing))) return from;

    constexpr int kPlaces = 10;
    const Bounds board = ground.Collider()->GetBounds();
    const float step = std::max(0.3f, 0.6f * width);
    Vector2 found = from;
    for (int i = 2; i < kPlaces + 2 && found == from; ++i) {
        // Left first, then right, then farther out: a step of 0.6 gives -0.6, 0.6, -1.2 and so on,
        // up to 3 at i = 11. i starts at 2 because i / 2 must not be 0.
        const Vector2 place = from + Vector2(step * float(i / 2) * (i % 2 ? 1.f : -1.f), 0);
        if (place.x < board.Min().x || place.x > board.Max().x) continue;
        thing.SetWorldPosition(place);
        if (ReachOf(thing, counts) == Reach::Free && (isChosen || !HidesSomething(thing))) found = place;
    }
    thing.SetWorldPosition(from);
    return found;
}
