/*
 * Functions without state of their own that answer questions about objects in the scene: which one
 * is in front, what they hang below, and how much room their pictures take. A few also change a
 * parent or a sorting order. The bounds functions all lead to BoundsOf, which places each picture
 * with MatrixWithin and grows one rectangle around the corners.
 */
#include "core/game/utilities.h"

#include "core/game/camera_bounds.h"
#include "engine/device/touch.h"

namespace KTUtilities {

// ---- drawing order

int GetOrderByY(float y) {
    constexpr float kFloor = 31000;
    // Below the floor line the order stays at its maximum. The formula would go beyond it: with a
    // half height of 5, y = -1 would give 34096.
    if (y < 0) return int(kFloor);
    float halfHeight = KTCameraBounds::Instance()->GameCamera()->orthographicSize;
    // With a half height of 5, y = 0 gives 30996, y = 5 gives 15496 and y = 10 gives -3, so the
    // order falls as things stand higher.
    return int(((y + 0.001f) / (-2 * halfHeight) + 1) * kFloor);
}

bool IsAInFront(const Sorted* a, const Sorted* b) {
    // Something that hangs below the other is in front of it, whatever their orders and depths
    // are.
    if (b->transform->IsWithin(a->transform)) return false;
    if (a->transform->IsWithin(b->transform)) return true;
    // The sorting groups around a and b, the outermost last. An object without more groups is compared itself.
    auto groupsA = a->gameObject->AllAbove<SortingGroup>(Inactive::Skip);
    auto groupsB = b->gameObject->AllAbove<SortingGroup>(Inactive::Skip);
    // Two objects in the same outer group tie there, and the next round compares them one level
    // further in. With orders 5 and 3 inwards for a, and 5 and 2 for b, the 5s tie and a wins by 3
    // against 2.
    for (;;) {
        bool hasGroupA = !groupsA.empty();
        bool hasGroupB = !groupsB.empty();
        const Sorted* outerA = hasGroupA ? groupsA.back() : a;
        const Sorted* outerB = hasGroupB ? groupsB.back() : b;
        if (outerA->SortingOrder() != outerB->SortingOrder()) return outerA->SortingOrder() > outerB->SortingOrder();
        float depthA = outerA->transform->Position().z;
        float depthB = outerB->transform->Position().z;
        // The smaller z is nearer to the viewer.
        if (depthA != depthB) return depthA < depthB;
        // After a tie with one side out of groups, the side that still has one is in front. If
        // both are out, the answer is false. This also keeps pop_back away from an empty list.
        if (!hasGroupA || !hasGroupB) return hasGroupA;
        groupsA.pop_back();
        groupsB.pop_back();
    }
}

void QuickSort(SortingGroup* group, int order) {
    if (!group) return;
    group->SetSortingLayer("S_INTERACTIVE");
    group->SetSortingOrder(order);
}

float GetDepth(const Transform* node) {
    constexpr float kFarthest = 10;
    float greatest = 0;
    for (auto* part : node->gameObject->AllWithin<Transform>()) {
        float distance = std::abs(part->Position().z - node->Position().z);
        // Parts beyond the limit are skipped, not cut down to it: distances of 0.5, 3 and 12 give
        // 3.
        if (distance <= kFarthest) greatest = std::max(greatest, distance);
    }
    return greatest;
}

// ---- identifiers, hierarchy

Ref<KTIdentifier> GetIdentifier(const GameObject* object) {
    auto identifier = object->Get<KTIdentifier>();
    if (!identifier) LogWarning(object->name + " is missing a KTIdentifier!", object);
    return identifier;
}
Ref<KTIdentifier> GetIdentifier(const Component* component) { return GetIdentifier(component->gameObject); }

void FreeTransform(const Component* component) { component->transform->SetParent(nullptr); }
void SetParent(const Component* object, const Component* parent) {
    object->transform->SetParent(parent ? parent->transform : nullptr);
}
bool HasParent(const Component* component) { return component && component->transform->Parent(); }
bool IsChildOf(const Component* object, const Component* target) {
    return target && object->transform->IsWithin(target->transform);
}

Transform* FindParent(Transform* node, std::string_view name) {
    while (node && node->GetName() != name) node = node->Parent();
    return node;
}

// ---- measures

namespace {

// The matrix of a node below owner, as if owner had no parent and scale 1.
Matrix MatrixWithin(const Transform* owner, const Transform* node) {
    // The owner keeps its position and rotation in the world, so the measures come out in world
    // coordinates, and only its scale is left out.
    if (node == owner) return Matrix::Of(owner->Position(), owner->Rotation(), {1, 1, 1});
    auto local = Matrix::Of(node->LocalPosition(), node->LocalRotation(), node->LocalScale());
    // The parent's matrix stands on the left, so a point first goes through the node's own
    // placement and then through those above. If owner isn't among the parents, the recursion ends
    // at the root.
    return node->Parent() ? MatrixWithin(owner, node->Parent()) * local : local;
}

Rectangle BoundsOf(const GameObject* owner, const SpriteRenderer* onlyPicture, Pictures counted) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    // Starts inside out, so that the first point sets both corners.
    Vector2 lo{kInfinity, kInfinity}, hi = -lo;
    auto include = [&](Vector2 p) {
        lo = {std::min(lo.x, p.x), std::min(lo.y, p.y)};
        hi = {std::max(hi.x, p.x), std::max(hi.y, p.y)};
    };
    auto measure = [&](const SpriteRenderer& renderer) {
        auto placement = MatrixWithin(owner->transform, renderer.transform);
        // The origin counts even without a sprite. A single picture without one gives a rectangle
        // of size zero at its place.
        include(placement.origin);
        if (auto sprite = renderer.GetSprite())
            for (Vector2 corner : sprite->Outline()) {
                // A flip mirrors the outline around the sprite's own origin, so it comes before
                // the placement.
                if (renderer.FlipX()) corner.x = -corner.x;
                if (renderer.FlipY()) corner.y = -corner.y;
                include(placement.Point(corner));
            }
    };
    LayerMask ignored = LayerMask::Of("L_IGNOREBOUNDS", "Overlay");
    // A picture that is asked for by itself is measured even when it is switched off or on an
    // ignored layer.
    if (onlyPicture)
        measure(*onlyPicture);
    else
        owner->AnyWithin<SpriteRenderer>(Inactive::Skip, [&](auto* renderer) {
            if (!ignored.Has(renderer->gameObject->Layer()) && renderer->GetSprite() &&
                (counted == Pictures::All || renderer->Enabled()))
                measure(*renderer);
            // Answering false keeps the search going, so that it reaches all the renderers.
            return false;
        });
    if (lo.x > hi.x) return {};  // nothing to measure
    // The first two values are the centre, not a corner: from (1, 2) to (5, 4) gives 3, 3, 4, 2.
    return {(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, hi.x - lo.x, hi.y - lo.y};
}

}  // namespace

Rectangle CalculateBoundsFromRenderers(const GameObject* object, Pictures pictures) {
    return BoundsOf(object, nullptr, pictures);
}
Rectangle CalculateBoundsFromRenderers(const GameObject* object, const SpriteRenderer* onlyPicture) {
    // The last argument matters only when onlyPicture is null.
    return BoundsOf(object, onlyPicture, Pictures::Enabled);
}
Rectangle CalculateBoundsFromRenderers(const Component* component, const SpriteRenderer* onlyPicture) {
    return BoundsOf(component->gameObject, onlyPicture, Pictures::All);
}

Vector2 PointerWorldPosition() {
    auto& touches = Input::Touches();
    // Without a finger on the screen the answer is the origin of the world.
    if (touches.empty()) return {};
    return Camera::Main()->ScreenToWorld(touches[0].position);
}

}  // namespace KTUtilities
