#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"
#include "core/objects/room_navigator.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// Whether the part belongs to the machine. Things that only stand on its boards or lie in it don't belong to it.
bool IsPartOf(const Transform* part, const Transform& machine) {
    while (part != &machine && !part->Get<KTPlacementCollider>() && !part->Get<KTSocket>()) part = part->Parent();
    return part == &machine;
}

// A tap on a machine beside its button means the button. With several buttons, the tap must be near one of them. A door
// opens only by a tap on its own picture, because nobody wants to leave by a tap on a wall.
void PressButtonOf(const Transform& machine, Vector2 position, const Component& touched) {
    constexpr float kNear = 1.5f;
    Ref<KTClickableObject> nearest;
    Vector2 nearestPlace;  // of its collider
    int count = 0;
    for (auto* button : machine.gameObject->AllWithin<KTClickableObject>()) {
        auto collider = button->EventCollider();
        if (button == &touched || !button->Enabled() || !collider || !collider->Enabled()) continue;
        bool isOtherDoor = As<KTRoomNavigator>(button) && touched.Above<KTRoomNavigator>() != button;
        if (isOtherDoor || button->Above<KTDraggableObject>()) continue;
        if (!IsPartOf(button->transform, machine)) continue;
        ++count;
        Vector2 edge = collider->GetBounds().Nearest(position);
        if (!nearest || Distance(edge, position) < Distance(nearestPlace, position)) {
            nearest = button;
            nearestPlace = edge;
        }
    }
    if (!nearest || (count > 1 && Distance(nearestPlace, position) > kNear)) return;
    if (nearest->EventCollider()->IsLocked()) return;  // the machine is at work
    auto stack = nearest->Get<KTClickSpawner>();
    if (stack && stack->generateInPointer) return;  // it puts new things into the finger, which has lifted already
    nearest->PointerDown(nearestPlace);
    if (nearest) nearest->PointerUp(nearestPlace);
}

// Furniture without an answer of its own still knocks and wobbles when a finger taps it, and the tap presses its
// button. The town has one Knocking for all rooms.
class Knocking : public KTBehaviour {
    COMPONENT(Knocking, KTBehaviour)
    Ref<AudioClip> sound;

    void Start() override {
        auto* cameras = KTCameraManager::Instance().get();
        Listen(cameras->onPointerDown, &Self::HandleDown);
        Listen(cameras->onPointerDownUnderMenu, &Self::HandleDownOnNothing);
        Listen(cameras->onPointerUp, &Self::HandleUp);
    }

  private:
    static Vector2 PixelAt(Vector2 position) {
        return KTCameraManager::Instance()->GameCamera()->WorldToScreen(position);
    }

    void HandleDown(Vector2 position) {
        pressedPixel = PixelAt(position);
        pressedSince = Time::Now();
        isOnNothing = false;
    }

    void HandleDownOnNothing() { isOnNothing = true; }
    void HandleUp(Vector2 position) {
        // A longer touch slides the camera. A knock may last longer than a tap on a thing, which would be lifted.
        constexpr float kLongestKnock = 0.35f, kFarthest = 25;  // seconds, pixels
        auto from = std::exchange(pressedPixel, {});
        if (!from || Time::Now() > pressedSince + kLongestKnock || Distance(*from, PixelAt(position)) > kFarthest)
            return;
        auto room = KTCameraManager::Instance()->CurrentRoom();
        if (!room || !room->room || room->DisableSliderInThisRoom) return;  // a small game covers the room
        if (!isOnNothing) {
            TapFurniture(position);
            return;
        }
        auto* picture = PictureBelow(position, *room->room);
        if (!picture || picture->Above<KTDraggableObject>()) return;
        auto* whole = Whole(picture->transform);
        float strength = std::min(1.f, 2.5f / picture->GetBounds().Size().y);
        Tween::PunchScale(whole->gameObject, Vector3(0.06f, 0.09f) * strength, 0.6f);
        PlaySound(sound);
        PressButtonOf(*whole, position, *picture);
    }

    // Some furniture has a clickable that knocks and wobbles by itself. Here only its button is pressed.
    static void TapFurniture(Vector2 position) {
        for (auto* held : KTCameraManager::Instance()->GetCurrentObjects()) {
            auto* body = As<KTClickableObject>(held);
            if (!body || !body->actAsBackground || body->OnPointerDown || body->OnPointerUp) continue;
            if (!body->EventCollider()->Contains(position)) continue;
            PressButtonOf(*body->transform, position, *body);
            return;
        }
    }

    // A finger is thick: it also touches pictures that are just beside its middle.
    static SpriteRenderer* PictureBelow(Vector2 finger, const KTRoom& room) {
        constexpr float kThick = 0.2f;
        for (Vector2 beside : {Vector2(), {kThick, 0}, {-kThick, 0}, {0, kThick}, {0, -kThick}})
            if (auto* picture = PictureAt(finger + beside, room)) return picture;
        return nullptr;
    }

    // The front-most picture that isn't transparent at this place.
    static SpriteRenderer* PictureAt(Vector2 position, const KTRoom& room) {
        auto things = room.transform->FindChild("Things");
        SpriteRenderer* front = nullptr;
        for (auto* picture : room.gameObject->AllWithin<SpriteRenderer>()) {
            bool isThing = things && picture->transform->IsWithin(things);
            if (picture->GetColor().a < 0.5f || !picture->IsSolidAt(position)) continue;
            if (picture->GetBounds().Size().x > (isThing ? kWidestThing : kWidest)) continue;
            if (!front || IsInFront(*picture, *front)) front = picture;
        }
        return front;
    }

    static bool IsInFront(const SpriteRenderer& a, const SpriteRenderer& b) {
        auto rank = [](const SpriteRenderer& picture) {
            auto groups = picture.gameObject->AllAbove<SortingGroup>();
            return SortingLayers::Rank(groups.empty() ? picture.SortingLayer() : groups.back()->SortingLayer());
        };
        return rank(a) != rank(b) ? rank(a) > rank(b) : KTUtilities::IsAInFront(&a, &b);
    }

    // The whole thing to which a part belongs. It stands by itself in the room, on the floor or on a board.
    static Transform* Whole(Transform* part) {
        auto* room = part->gameObject->Above<KTRoom>()->transform;
        auto things = room->FindChild("Things");
        auto standsOn = [&](Transform* base) {
            return base == room || base == things || base->Get<KTPlacementCollider>();
        };
        while (!standsOn(part->Parent())) part = part->Parent();
        return part;
    }

    static constexpr float kWidest = 8, kWidestThing = 16;  // units: a wall or a sky is wider; a train is a wide thing
    std::optional<Vector2> pressedPixel;                    // null: no finger
    double pressedSince = 0;
    bool isOnNothing = false;
};
DESCRIBE(Knocking, sound).NotSaved();

}  // namespace
