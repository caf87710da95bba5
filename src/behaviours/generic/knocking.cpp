#include "core/game/camera_manager.h"
#include "core/game/room_navigator.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// Whether it is a part of the machine, and doesn't only stand on one of its boards or lie in it.
bool IsPartOf(const Transform* part, const Transform& machine) {
    while (part != &machine && !part->Get<KTPlacementCollider>() && !part->Get<KTSocket>()) part = part->Parent();
    return part == &machine;
}

// Who taps a machine beside its button means that. Of several the finger must have been near to one. Doors are meant
// only by a tap on their own picture: nobody wants to leave by a tap on a wall.
void PressButtonOf(const Transform& machine, Vector2 place, const Component& touched) {
    constexpr float kNear = 1.5f;
    Ref<KTClickableObject> nearest;
    Vector2 at;
    int count = 0;
    for (auto* button : machine.gameObject->AllBelow<KTClickableObject>()) {
        auto collider = button->EventCollider();
        if (button == &touched || !button->Enabled() || !collider || !collider->Enabled()) continue;
        const bool isOtherDoor = As<KTRoomNavigator>(button) && touched.Above<KTRoomNavigator>() != button;
        if (isOtherDoor || button->Above<KTDraggableObject>()) continue;
        if (!IsPartOf(button->transform, machine)) continue;
        ++count;
        const Vector2 edge = collider->GetBounds().Nearest(place);
        if (!nearest || Distance(edge, place) < Distance(at, place)) {
            nearest = button;
            at = edge;
        }
    }
    if (!nearest || (count > 1 && Distance(at, place) > kNear)) return;
    if (nearest->EventCollider()->IsLocked()) return;  // it is at work
    auto stack = nearest->Get<KTClickSpawner>();
    if (stack && stack->generateInPointer) return;  // the finger that would take what it gives has lifted
    nearest->PointerDown(at);
    if (nearest) nearest->PointerUp(at);
}

// Whatever stands in a room and has no answer of its own knocks and wobbles all the same when a finger taps it, and its
// button is pressed. The town has one of these.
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
    static Vector2 Pixel(Vector2 place) { return KTCameraManager::Instance()->GameCamera()->WorldToScreen(place); }

    void HandleDown(Vector2 place) {
        pressed = Pixel(place);
        since = Time::Now();
        isOnNothing = false;
    }
    void HandleDownOnNothing() { isOnNothing = true; }
    void HandleUp(Vector2 place) {
        constexpr float kTap = 0.35f, kStill = 25;  // what lasts longer or goes farther slides the camera
        auto from = std::exchange(pressed, {});
        if (!from || Time::Now() > since + kTap || Distance(*from, Pixel(place)) > kStill) return;
        auto* room = KTCameraManager::Instance()->CurrentRoom();
        if (!room || !room->room || room->DisableSliderInThisRoom) return;  // a small game covers them all
        if (!isOnNothing) return TapFurniture(place);
        auto* picture = PictureBelow(place, *room->room);
        if (!picture || picture->Above<KTDraggableObject>()) return;
        auto* whole = Whole(picture->transform);
        float strength = std::min(1.f, 2.5f / picture->GetBounds().Size().y);
        Tween::PunchScale(whole->gameObject, Vector3(0.06f, 0.09f) * strength, 0.6f);
        PlaySound(sound);
        PressButtonOf(*whole, place, *picture);
    }

    // That knocks and wobbles by itself.
    static void TapFurniture(Vector2 place) {
        for (auto* held : KTCameraManager::Instance()->GetCurrentObjects()) {
            auto* body = As<KTClickableObject>(held);
            if (!body || !body->actAsBackground || body->OnPointerDown || body->OnPointerUp) continue;
            if (!body->EventCollider()->Contains(place)) continue;
            return PressButtonOf(*body->transform, place, *body);
        }
    }

    // A finger is thick: it also meets what lies just beside its middle.
    static SpriteRenderer* PictureBelow(Vector2 finger, const KTRoom& room) {
        constexpr float kThick = 0.2f;
        for (Vector2 beside : {Vector2(), {kThick, 0}, {-kThick, 0}, {0, kThick}, {0, -kThick}})
            if (auto* picture = PictureAt(finger + beside, room)) return picture;
        return nullptr;
    }
    // The front-most that isn't clear there.
    static SpriteRenderer* PictureAt(Vector2 place, const KTRoom& room) {
        auto things = room.transform->FindChild("Things");
        SpriteRenderer* best = nullptr;
        for (auto* picture : room.gameObject->AllBelow<SpriteRenderer>()) {
            const bool isThing = things && picture->transform->IsBelow(things);
            if (picture->GetColor().a < 0.5f || !picture->IsSolidAt(place)) continue;
            if (picture->GetBounds().Size().x > (isThing ? kWidestThing : kWidest)) continue;
            if (!best || IsInFront(*picture, *best)) best = picture;
        }
        return best;
    }
    static bool IsInFront(const SpriteRenderer& a, const SpriteRenderer& b) {
        auto rank = [](const SpriteRenderer& picture) {
            auto groups = picture.gameObject->AllAbove<SortingGroup>();
            return SortingLayers::Rank(groups.empty() ? picture.SortingLayer() : groups.back()->SortingLayer());
        };
        return rank(a) != rank(b) ? rank(a) > rank(b) : KTUtilities::IsAInFront(&a, &b);
    }
    // All that belongs to a part: what stands by itself in the room, on its floor or on a board.
    static Transform* Whole(Transform* part) {
        auto* room = part->gameObject->Above<KTRoom>()->transform;
        auto things = room->FindChild("Things");
        auto standsOn = [&](Transform* base) {
            return base == room || base == things || base->Get<KTPlacementCollider>();
        };
        while (!standsOn(part->Parent())) part = part->Parent();
        return part;
    }

    static constexpr float kWidest = 8, kWidestThing = 16;  // a wall or a sky is no thing, a train is one
    std::optional<Vector2> pressed;                         // a pixel
    float since = 0;
    bool isOnNothing = false;
};
DESCRIBE(Knocking, sound)
.NotSaved();

}  // namespace
