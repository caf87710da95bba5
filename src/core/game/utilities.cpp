#include "core/game/utilities.h"

#include "core/game/camera_bounds.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"
#include "engine/device/touch.h"

namespace KTUtilities {

// ---- drawing order

int GetOrderByY(float y) {
    constexpr float kFloor = 31000;
    if (y < 0) return int(kFloor);
    float halfHeight = KTCameraBounds::Instance()->GameCamera()->orthographicSize;
    return int(((y + 0.001f) / (-2 * halfHeight) + 1) * kFloor);
}

namespace {

struct Place {
    int order;
    float z;
};
template <class T>
Place PlaceOf(const T* drawn) {
    return {drawn->SortingOrder(), drawn->transform->Position().z};
}

template <class A, class B>
bool InFront(const A* a, const B* b) {
    if (b->transform->IsBelow(a->transform)) return false;
    if (a->transform->IsBelow(b->transform)) return true;
    // The sorting groups around a and b, the outermost last. An object without more groups is compared itself.
    auto groupsA = a->gameObject->template AllAbove<SortingGroup>(Inactive::Skip);
    auto groupsB = b->gameObject->template AllAbove<SortingGroup>(Inactive::Skip);
    for (;;) {
        bool hasGroupA = !groupsA.empty();
        bool hasGroupB = !groupsB.empty();
        Place placeA = hasGroupA ? PlaceOf(groupsA.back()) : PlaceOf(a);
        Place placeB = hasGroupB ? PlaceOf(groupsB.back()) : PlaceOf(b);
        if (placeA.order != placeB.order) return placeA.order > placeB.order;
        if (placeA.z != placeB.z) return placeA.z < placeB.z;
        if (!hasGroupA || !hasGroupB) return hasGroupA;
        groupsA.pop_back();
        groupsB.pop_back();
    }
}

}  // namespace

bool IsAInFront(const SortingGroup* a, const SortingGroup* b) { return InFront(a, b); }
bool IsAInFront(const Renderer* a, const Renderer* b) { return InFront(a, b); }
bool IsAInFront(const SortingGroup* a, const Renderer* b) { return InFront(a, b); }
bool IsAInFront(const Renderer* a, const SortingGroup* b) { return InFront(a, b); }

void QuickSort(SortingGroup* group, int order) {
    if (!group) return;
    group->SetSortingLayer("S_INTERACTIVE");
    group->SetSortingOrder(order);
}

float GetDepth(const Transform* node) {
    constexpr float kFar = 10;  // an object that is farther away doesn't count
    float greatestDepth = 0;
    for (auto* below : node->gameObject->AllBelow<Transform>()) {
        float depth = std::abs(node->Position().z - below->Position().z);
        if (depth <= kFar) greatestDepth = std::max(greatestDepth, depth);
    }
    return greatestDepth;
}

// ---- identifiers, hierarchy

Ref<KTIdentifier> GetIdentifier(const GameObject* object) {
    auto identifier = object->Get<KTIdentifier>();
    if (!identifier) LogInfo(object->Path() + " is missing a KTIdentifier!");
    return identifier;
}
Ref<KTIdentifier> GetIdentifier(const Component* component) { return GetIdentifier(component->gameObject); }

void FreeTransform(const Component* component) { component->transform->SetParent(nullptr); }
void SetParent(const Component* object, const Component* parent) {
    object->transform->SetParent(parent ? parent->transform : nullptr);
}
bool HasParent(const Component* component) { return component && component->transform->Parent(); }
bool IsChildOf(const Component* object, const Component* target) {
    return object->transform->IsBelow(target->transform);
}

Transform* FindParent(Transform* node, std::string_view name) {
    while (node && node->gameObject->name != name) node = node->Parent();
    return node;
}

// ---- measures

namespace {

// The matrix of a node below owner, as if owner had no parent and scale 1.
Matrix Freed(const Transform* owner, const Transform* node) {
    if (node == owner) return Matrix::Of(owner->Position(), owner->Rotation(), {1, 1, 1});
    auto local = Matrix::Of(node->LocalPosition(), node->LocalRotation(), node->LocalScale());
    return node->Parent() ? Freed(owner, node->Parent()) * local : local;
}

enum class Pictures { Enabled, All };

Rectangle BoundsOf(const GameObject* owner, const SpriteRenderer* only, Pictures counted) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    Vector2 lo{kInfinity, kInfinity}, hi = -lo;
    auto include = [&](Vector2 p) {
        lo = {std::min(lo.x, p.x), std::min(lo.y, p.y)};
        hi = {std::max(hi.x, p.x), std::max(hi.y, p.y)};
    };
    auto measure = [&](const SpriteRenderer& renderer) {
        auto place = Freed(owner->transform, renderer.transform);
        include(place.origin);
        if (auto sprite = renderer.GetSprite())
            for (Vector2 corner : sprite->Outline()) {
                if (renderer.FlipX()) corner.x = -corner.x;
                if (renderer.FlipY()) corner.y = -corner.y;
                include(place.Point(corner));
            }
    };
    constexpr int kOverlay = 1;
    int ignored = Layers::Number("L_IGNOREBOUNDS");
    if (only)
        measure(*only);
    else
        owner->EachBelow<SpriteRenderer>(Inactive::Skip, [&](auto* renderer) {
            int layer = renderer->gameObject->Layer();
            if (layer != ignored && layer != kOverlay && renderer->GetSprite() &&
                (counted == Pictures::All || renderer->Enabled()))
                measure(*renderer);
            return false;
        });
    if (lo.x > hi.x) return {};  // nothing to measure
    return {(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, hi.x - lo.x, hi.y - lo.y};
}

}  // namespace

Rectangle CalculateBoundsFromRenderers(const GameObject* object, const SpriteRenderer* customSpriteRenderer) {
    return BoundsOf(object, customSpriteRenderer, Pictures::Enabled);
}
Rectangle CalculateBoundsFromRenderers(const Component* component, const SpriteRenderer* customSpriteRenderer) {
    return BoundsOf(component->gameObject, customSpriteRenderer, Pictures::All);
}

void SocketTagTransform(KTSocket* socket, KTDraggableObject* draggable, bool disableDragCollider) {
    if (!socket || !draggable) return;
    auto* tag = draggable->ContainsSocketTag(socket->socketTag);
    if (!tag)
        LogError("Something gone horribly wrong with KTUtilities.SocketTagTransform(socket, draggable) on " +
                 draggable->gameObject->name);
    if (disableDragCollider) draggable->Physics()->DraggableCollider()->SetEnabled(false);
    if (!tag) return;
    Vector2 place = draggable->LocalPosition();
    Vector2 offset = tag->offset;
    if (socket->CalcFromBase) offset.y += draggable->WorldPosition().y - draggable->Physics()->SupportBottom();
    if (socket->GoToAnchorX) place.x = offset.x;
    if (socket->GoToAnchorY) place.y = offset.y;
    draggable->SetLocalPosition(place);
    draggable->SetLocalRotation(tag->rotate);
    draggable->Sprites()->SetMirror(tag->flipping);
}

Vector2 PointerWorldPosition() {
    auto& touches = Input::Touches();
    if (touches.empty()) return {};
    return Camera::Main()->ScreenToWorld(touches[0].position);
}

}  // namespace KTUtilities
