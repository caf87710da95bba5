#include "behaviours/characters/character.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"

namespace {

// The whole piece of furniture to which the socket belongs. Its parent is the floor or the room.
Transform* FurnitureOf(KTSocket* seat) {
    auto isGround = [](Transform* parent) {
        auto surface = parent->Get<KTPlacementCollider>();
        return (surface && surface->IsFloor()) || parent->Get<KTRoom>() ||
               (parent->Parent() && parent->Parent()->Get<KTRoom>());
    };
    Transform* furniture = seat->transform;
    while (furniture->Parent() && !isGround(furniture->Parent())) furniture = furniture->Parent();
    return furniture;
}

// True when the point is on a visible part of the socket's furniture, and nothing else is in front.
bool IsSeenAt(KTSocket* seat, Vector2 point, IRequireOrderAndLayerUpdate* touched) {
    auto* furniture = FurnitureOf(seat);
    bool isCovered = touched && !touched->transform->IsWithin(furniture) &&
                     KTUtilities::IsAInFront(touched->SortingGroup(), seat->SortingGroup());
    if (isCovered) return false;
    auto pictures = furniture->gameObject->AllWithin<SpriteRenderer>();
    return std::ranges::any_of(pictures, [&](auto* picture) { return picture->IsSolidAt(point); });
}

Vector2 NearestPoint(KTSocket* seat, Vector2 point) { return seat->Collider()->GetBounds().Nearest(point); }

// Lets a player drop people anywhere on a chair or another seat, on a bed or on a ride: then they sit or lie there.
// This is needed because sockets only notice a person's hips, which hang below the finger. People who weren't carried
// anywhere stay where they are.
class Seating : public KTInteractive {
    COMPONENT(Seating, KTInteractive)

    void OnPointerDown(Vector2 position) override { pressed = position; }
    void OnPointerHold(Vector2 position) override { grip = position - WorldPosition(); }
    void OnPointerUp(Vector2 position) override {
        constexpr float kCarried = 0.5f;
        bool isInMenu = IMenu::Instance && IMenu::Instance->ContainsObject("", gameObject);  // in any group
        bool isFree = Draggable()->DoNotHaveASocketParent() && !isInMenu;
        if (isFree && Distance(position, pressed) > kCarried) SitNear(IntendedPlace(position));
    }

  private:
    // The point where the player wants the person: at the finger if it holds the head, otherwise at the belly.
    Vector2 IntendedPlace(Vector2 finger) {
        auto head = Get<KTECharacterController>()->visualData.headRenderer;
        if (!head) return finger;
        float chin = head->GetBounds().Min().y - WorldPosition().y;
        float belly = 0.67f * chin;
        return grip.y > chin ? finger : finger - Vector2(0, std::max(grip.y - belly, 0.f));
    }

    void SitNear(Vector2 point) {
        auto person = Draggable();
        Get<KTECharacterController>()->ChangeState(CharState::Standing);  // a chair on the way has let them sit
        Vector2 oldPlace = WorldPosition();
        Vector2 hips = oldPlace + person->Physics()->boxOffset;
        for (auto& seat : PlacesAt(point)) {
            if (seat->Refuses(person, point)) continue;
            SetWorldPosition(oldPlace + NearestPoint(seat, hips) - hips);
            if (seat->CanRecieve(person) && seat->Receive(person)) return;
            SetWorldPosition(oldPlace);
        }
    }

    // The free sockets for people on the furniture that is seen at this point, the nearest first.
    List<Ref<KTSocket>> PlacesAt(Vector2 point) {
        constexpr float kReach = 1.2f;
        auto* touched = As<IRequireOrderAndLayerUpdate>(
            Draggable()->Physics()->IsOverIInput(point, KTPhysics::SweepType::RaycastFromMouse));
        auto distance = [&](KTSocket* seat) { return Distance(point, NearestPoint(seat, point)); };
        List<Ref<KTSocket>> seats;
        for (auto* seat : KTSocket::sockets) {
            bool isOpen = seat->socketTag.IsForPeople() && seat->ActiveAndEnabled() && seat->Collider() &&
                          seat->Collider()->Enabled() && !seat->Collider()->IsLocked();
            if (isOpen && distance(seat) < kReach && IsSeenAt(seat, point, touched)) seats.push_back(seat);
        }
        std::stable_sort(seats.begin(), seats.end(), [&](auto& a, auto& b) { return distance(a) < distance(b); });
        return seats;
    }

    Vector2 pressed, grip;  // of the finger: at the press, and now, seen from the feet
};
DESCRIBE(Seating).NotSaved();

}  // namespace
