#include "behaviours/characters/bed.h"
#include "behaviours/characters/character.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"

namespace {

// What stands in the room, with all that belongs to it or lies on it.
Transform* FurnitureOf(KTSocket* place) {
    auto isGround = [](Transform* parent) {
        auto surface = parent->Get<KTPlacementCollider>();
        return (surface && surface->IsFloor()) || parent->Get<KTRoom>() ||
               (parent->Parent() && parent->Parent()->Get<KTRoom>());
    };
    Transform* furniture = place->transform;
    while (furniture->Parent() && !isGround(furniture->Parent())) furniture = furniture->Parent();
    return furniture;
}

// Any part of the furniture that the place belongs to, with nothing else in front.
bool IsSeenAt(KTSocket* place, Vector2 point, IRequireOrderAndLayerUpdate* touched) {
    auto* furniture = FurnitureOf(place);
    bool isCovered = touched && !touched->transform->IsBelow(furniture) &&
                     KTUtilities::IsAInFront(touched->SortingGroup(), place->SortingGroup());
    auto pictures = furniture->gameObject->AllBelow<SpriteRenderer>();
    return !isCovered &&
           std::any_of(pictures.begin(), pictures.end(), [&](auto* one) { return one->IsSolidAt(point); });
}

Vector2 Nearest(KTSocket* place, Vector2 from) { return place->Collider()->GetBounds().Nearest(from); }

// Lets people be put on whatever is seen of a seat, a bed or a ride. Regions notice them by their hips, which hang
// below the finger; so who would stand before it is put in, unless nobody has carried them anywhere.
class Seating : public KTInteractive {
    COMPONENT(Seating, KTInteractive)

    void OnPointerDown(Object*, Vector2 position) override { pressed = position; }
    void OnPointerHold(Object*, Vector2 position) override { grip = position - WorldPosition(); }
    void OnPointerUp(Object*, Vector2 position) override {
        constexpr float kCarried = 0.5f;
        bool isInMenu = IMenu::Instance && IMenu::Instance->ContainsObject("", gameObject);  // in any row
        bool isFree = Draggable()->DoNotHaveASocketParent() && !isInMenu;
        if (isFree && Distance(position, pressed) > kCarried) GoTo(Meant(position));
    }

  private:
    // Held by the head, people are where the finger points; held by the body, where their belly is.
    Vector2 Meant(Vector2 finger) {
        auto head = Get<KTECharacterController>()->visualData.headRenderer;
        const float chin = head->GetBounds().Min().y - WorldPosition().y, belly = 0.67f * chin;
        return grip.y > chin ? finger : finger - Vector2(0, std::max(grip.y - belly, 0.f));
    }

    void GoTo(Vector2 point) {
        auto person = Draggable();
        const Vector2 from = WorldPosition(), hips = from + person->Physics()->boxOffset;
        for (auto& place : PlacesAt(point)) {
            if (person->socketIgnoreInterogations.Invoke(place) ||
                place->draggableIgnoreInterogations.Invoke(person, point))
                continue;
            SetWorldPosition(from + Nearest(place, hips) - hips);
            if (place->CanRecieve(person) && place->Receive(person)) return;
            SetWorldPosition(from);
        }
    }

    // Those for people on what is seen there, the nearest first.
    std::vector<Ref<KTSocket>> PlacesAt(Vector2 point) {
        constexpr float kReach = 1.2f;
        auto* touched = As<IRequireOrderAndLayerUpdate>(
            Draggable()->Physics()->IsOverIInput(point, KTPhysics::SweepType::RaycastFromMouse));
        auto distance = [&](KTSocket* place) { return Distance(point, Nearest(place, point)); };
        std::vector<Ref<KTSocket>> places;
        for (auto* place : KTSocket::sockets) {
            auto& tag = place->socketTag;
            bool isForPeople = tag.IsEqual(Tag::CharSitArea) || tag.IsEqual(Tag::CharStandArea) || IsBed(place);
            bool isOpen = isForPeople && place->ActiveAndEnabled() && place->Collider() &&
                          place->Collider()->Enabled() && !place->Collider()->IsLocked();
            if (isOpen && distance(place) < kReach && IsSeenAt(place, point, touched)) places.push_back(place);
        }
        std::stable_sort(places.begin(), places.end(), [&](auto& a, auto& b) { return distance(a) < distance(b); });
        return places;
    }

    using Tag = KTTagsDefinitions::DefaultSocketTags;
    Vector2 pressed, grip;  // the finger; grip is seen from the feet
};
DESCRIBE(Seating)
.NotSaved();

}  // namespace
