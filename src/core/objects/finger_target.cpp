#include "core/basics/menu.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/scenery.h"
#include "core/objects/socket.h"
#include "engine/scene/component_index.h"

// The part of the camera manager that finds out what a finger means.

namespace {
constexpr float kFinger = 0.3f;  // how far a finger reaches to its sides
constexpr float kSmall = 1;      // a thing of this size is easy to hit
}  // namespace

// The nearest thing beside a finger, because a finger is thicker than a cookie or a button. Things that are larger than
// small don't count.
template <class T, class F>
static T* NearestBeside(Vector2 position, LayerMask layer, F&& isWanted, float reach = kFinger, float small = kSmall) {
    T* nearest = nullptr;
    float nearestDistance = reach;
    for (auto* collider : Physics2D::OverlapCircleAll(position, reach, layer)) {
        auto thing = collider->IsTrigger() ? collider->Get<T>() : nullptr;
        Bounds bounds = collider->GetBounds();
        if (!thing || std::min(bounds.Size().x, bounds.Size().y) > small) continue;
        Vector2 edge = bounds.Nearest(position);
        Vector2 middle = bounds.center;
        float distance = Distance(edge, position);
        if (distance < nearestDistance && isWanted(*thing, Lerp(edge, middle, 0.1f))) {
            nearest = thing;
            nearestDistance = distance;
        }
    }
    return nearest;
}

IInput* KTCameraManager::GetObjectAtPosition(Vector2 position, const KTDraggableObject* lastThing) {
    auto* hit = GetObjectExactlyAt(position, lastThing);
    if (hit && !IsScenery(hit)) return hit;
    bool answers = hit && !IgnoresTaps(hit);  // a door or a lid: a finger must hit things behind it exactly
    auto isSeen = [&](IInput& small, Vector2 edge) { return GetObjectExactlyAt(edge, lastThing) == &small; };
    auto* thing = NearestBeside<KTDraggableObject>(position, interactiveLayer, [&](auto& thing, Vector2 edge) {
        return !(answers && thing.Holder()) && isSeen(thing, edge);
    });
    if (thing) return thing;
    if (answers) return hit;
    auto* button = NearestBeside<KTClickableObject>(position, interactiveLayer, [&](auto& button, Vector2 edge) {
        return !IgnoresTaps(&button) && isSeen(button, edge);
    });
    if (button) return button;
    if (hit || position.y > kMenuLine) return hit;
    // A finger between two people of the menu strip takes the nearer one. A sideways movement still slides the strip.
    constexpr float kGap = 0.7f, kAnySize = 100;
    auto isInMenu = [](auto& person, Vector2) {
        return IMenu::Instance && IMenu::Instance->ContainsObject("", person.gameObject);
    };
    return NearestBeside<KTDraggableObject>(position, interactiveLayer, isInMenu, kGap, kAnySize);
}

namespace {

using Touchable = IRequireOrderAndLayerUpdate;

// A finger on the middle of a person takes the person, even if a large thing in the person's hand covers that place.
Touchable* HolderAt(Vector2 position, Touchable* front) {
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    auto* held = As<KTDraggableObject>(front);
    auto hand = held ? held->CurrentSocketParent() : nullptr;
    if (!hand || !(hand->HasTag(Tag::CharLeftHand) || hand->HasTag(Tag::CharRightHand))) return front;
    auto holder = hand->DraggableParent();
    if (!holder || !holder->Get<ICharacter>()) return front;
    float middle = holder->WorldPosition().x;
    float reach = std::abs(hand->WorldPosition().x - middle) / 2;
    bool isMiddle = std::abs(position.x - middle) < reach;
    return isMiddle && holder->Physics()->DraggableCollider()->Contains(position) ? holder.get() : front;
}

// Whether a finger finds a before b. With equal orders, the later one in the hierarchy is in front, as DrawList draws
// them; KTUtilities::IsAInFront doesn't know which one is later. But sorting layers don't count: a door may be on a
// higher one than its handle.
bool IsInFront(Touchable* a, Touchable* b) {
    auto groupA = a->SortingGroup();  // makes missing groups, which AllAbove needs
    auto groupB = b->SortingGroup();
    if (a->transform->IsWithin(b->transform) || b->transform->IsWithin(a->transform))
        return KTUtilities::IsAInFront(groupA, groupB);
    auto groupsA = a->gameObject->AllAbove<SortingGroup>(Inactive::Skip);
    auto groupsB = b->gameObject->AllAbove<SortingGroup>(Inactive::Skip);
    while (groupsA.size() > 1 && groupsB.size() > 1 && groupsA.back() == groupsB.back()) {
        groupsA.pop_back();
        groupsB.pop_back();
    }
    auto* outerA = groupsA.back();
    auto* outerB = groupsB.back();
    if (outerA->SortingOrder() != outerB->SortingOrder()) return outerA->SortingOrder() > outerB->SortingOrder();
    float depthA = outerA->transform->Position().z;
    float depthB = outerB->transform->Position().z;
    return depthA != depthB ? depthA < depthB : ComponentIndex::IsBefore(outerB, outerA);
}

bool Covers(const SpriteRenderer& picture, Vector2 position) {
    auto sprite = picture.GetSprite();
    if (!picture.Enabled() || !sprite || picture.GetColor().a < 0.1f) return false;
    Bounds bounds = picture.GetBounds();
    if (!Rect::MinMax(bounds.Min(), bounds.Max()).Contains(position)) return false;
    Vector2 drawnSize = picture.Size();
    Vector2 spriteSize = sprite->Size();
    if (drawnSize.x <= 0 || drawnSize.y <= 0) return false;
    Vector2 local = picture.transform->InverseTransformPoint(position);
    local.x *= (picture.FlipX() ? -spriteSize.x : spriteSize.x) / drawnSize.x;
    local.y *= (picture.FlipY() ? -spriteSize.y : spriteSize.y) / drawnSize.y;
    auto& outline = sprite->Outline();
    for (size_t i = 0; i < outline.size(); ++i) {
        Vector2 from = outline[i];
        Vector2 side = outline[(i + 1) % outline.size()] - from;
        Vector2 to = local - from;
        if (side.x * to.y < side.y * to.x) return false;
    }
    return !outline.empty();
}

// Whether the thing's pictures cover the position. A thing without its own pictures counts as visible everywhere.
bool IsSeenAt(Touchable* touchable, Vector2 position) {
    bool hasPicture = false;
    bool isSeen = touchable->gameObject->AnyWithin<SpriteRenderer>(Inactive::Skip, [&](auto* picture) {
        if (picture->template Above<Touchable>() != touchable) return false;
        hasPicture = true;
        return Covers(*picture, position);
    });
    return isSeen || !hasPicture;
}

bool IsSolidAt(Touchable* touchable, Vector2 position) {
    return touchable->gameObject->AnyWithin<SpriteRenderer>(Inactive::Skip, [&](auto* picture) {
        return picture->template Above<Touchable>() == touchable && picture->IsSolidAt(position);
    });
}

// All things that take a finger at position, the front one first. A person also counts when only the hair is there,
// because hair reaches beyond the person's collider.
List<Touchable*> TakersAt(Vector2 position, LayerMask layer) {
    List<Touchable*> takers;
    auto add = [&](Touchable* taker) {
        if (std::ranges::find(takers, taker) != takers.end()) return;
        takers.insert(std::ranges::find_if(takers, [&](auto* behind) { return IsInFront(taker, behind); }), taker);
    };
    for (auto* collider : Physics2D::OverlapPointAll(position, layer)) {
        if (!collider->IsTrigger()) continue;
        Touchable* taker = collider->Get<Touchable>();
        if (!taker && collider->Body()) taker = collider->Body()->Get<Touchable>();
        if (!taker || !taker->Enabled() || !As<IInput>(taker)) continue;
        if (taker->SortingOrder() == Touchable::kTakesNextFinger) return {taker};
        add(taker);
    }
    constexpr float kHair = 0.8f;
    for (auto* collider : Physics2D::OverlapCircleAll(position, kHair, layer)) {
        auto person = collider->IsTrigger() ? collider->Get<KTDraggableObject>() : nullptr;
        if (person && person->Enabled() && person->Get<ICharacter>() && IsSolidAt(person, position)) add(person);
    }
    return takers;
}

}  // namespace

// The front object at position. If only an empty edge of it is there, and another thing is visible at position, the
// other thing counts. Objects that react to taps keep their whole area.
IInput* KTCameraManager::GetObjectExactlyAt(Vector2 position, const KTDraggableObject* lastThing) {
    auto takers = TakersAt(position, interactiveLayer);
    if (lastThing)
        std::erase_if(takers, [&](auto* taker) { return taker != lastThing && As<KTDraggableObject>(taker); });
    if (takers.empty()) return nullptr;
    auto* taker = takers.front();
    bool isThing = As<KTDraggableObject>(taker);
    if (takers.size() > 1 && (isThing || IgnoresTaps(taker))) {
        auto seen = std::ranges::find_if(takers, [&](auto* thing) { return IsSeenAt(thing, position); });
        if (seen != takers.end() && (!isThing || As<KTDraggableObject>(*seen))) taker = *seen;
    }
    return As<IInput>(HolderAt(position, taker));
}
