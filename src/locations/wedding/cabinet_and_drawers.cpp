#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"

// Furniture of the hall, and the sockets in it.
namespace {

// A cabinet. Fingers reach the things in it only while its door is open.
class KTCWeddingCabinetSocket : public KTBehaviour {
    COMPONENT(KTCWeddingCabinetSocket, KTBehaviour)
    RComponent door;

    void WhenLoaded() override {
        auto animation = door.GetTarget<KTEClickObjectAnimation>();
        if (!animation) return;
        Listen(animation->onStartAnimReached, &Self::AnimStartReached);
        Listen(animation->onEndAnimReached, &Self::AnimEndReached);
        for (auto* board : gameObject->AllWithin<KTPlacementCollider>())
            Listen(board->OnLayerUpdate, &Self::HandleThingBack);
        if (animation->index == 0)
            AnimStartReached();
        else
            AnimEndReached();
    }

  private:
    void AnimStartReached() {
        behindDoorLock.Open();  // what falls out must not be locked
        SetBoardsEnabled(gameObject, false);
        behindDoorLock.CloseAll(this);
    }

    void AnimEndReached() {
        behindDoorLock.Open();
        SetBoardsEnabled(gameObject, true);
        for (auto* thing : gameObject->AllWithin<KTDraggableObject>()) {
            bool isInAnother = bool(GetAbove<KTDraggableObject>(thing->transform->Parent()));
            auto area = thing->Physics()->DraggableCollider();
            if (isInAnother || thing->IsGrowingBack() || area->Enabled()) continue;
            area->SetEnabled(true);  // content may have it and the thing's sockets switched off until now
            for (auto* place : thing->gameObject->AllOwn<KTSocket>()) place->SetCollider(true);
        }
    }

    void HandleThingBack() {  // a thing that was thrown away is back in the cabinet
        if (door.GetTarget<KTEClickObjectAnimation>()->index == 0) behindDoorLock.CloseAll(this);
    }

    TouchLock behindDoorLock;
};
DESCRIBE(KTCWeddingCabinetSocket, door);

// A socket whose collider is off while it holds something, because it would be in the way of fingers.
class KTCWeddingDisableBxclIfFull : public KTResponse {
    COMPONENT(KTCWeddingDisableBxclIfFull, KTResponse)
    void WhenLoaded() override { SetCollider(Socket()->Count() == 0); }
    void OnReceivedObject(KTDraggableObject*) override { SetCollider(false); }
    void OnRemovedObject(KTDraggableObject*) override { SetCollider(true); }
};
DESCRIBE(KTCWeddingDisableBxclIfFull);

// A drawer. A tap pulls it out, and the next tap pushes it in. While it is shut, the things in it wait high above the
// room, where nobody sees or touches them.
class KTCWeddingDrawers : public KTBehaviour {
    COMPONENT(KTCWeddingDrawers, KTBehaviour)
    Ref<Transform> movingDrawer, socket;
    Ref<AudioClip> open, close;

    void WhenLoaded() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
        if (moving) return;
        isOpen = movingDrawer && movingDrawer->LocalPosition().y < kOut.y / 2;  // as it was saved
        PlaceAt(movingDrawer, isOpen ? kOut : Vector2());
        SetThings();
    }

  private:
    static constexpr Vector2 kOut{-0.1f, -0.27f};                    // place of the open drawer; shut it is at 0
    static constexpr float kInDrawer = -0.12f, kHighAbove = 20.12f;  // local y of the things

    void Clickable_OnPointerDown() {
        constexpr float kSeconds = 0.3f;
        isOpen = !isOpen;
        PlaySound(isOpen ? open : close);
        if (isOpen) SetThings();
        moving.Close(this);
        if (movingDrawer) {
            moving.Close(movingDrawer.get());
            Tween::MoveTo(movingDrawer, isOpen ? kOut : Vector2(), kSeconds).Local().Ease(Ease::Linear);
        }
        After(kSeconds, &Self::SetThings);
    }

    void SetThings() {
        OpenFor(moving, movingDrawer);
        PlaceAt(socket, OnlyY(isOpen ? kInDrawer : kHighAbove));
    }

    bool isOpen = false;
    TouchLock moving;
};
DESCRIBE(KTCWeddingDrawers, movingDrawer, socket, open, close);

// A socket that only takes things whose names contain one of the given texts. Things on its right side are upside down.
class KTCWeddingSocketReceiveNameRotate : public KTResponse {
    COMPONENT(KTCWeddingSocketReceiveNameRotate, KTResponse)
    List<std::string> accepts;

    void WhenLoaded() override {
        for (auto& thing : Socket()->DraggablesList()) MirrorOnRightSide(thing.get());
    }

    bool Refuses(KTDraggableObject* thing) override { return !NameContainsAny(thing, accepts); }

    void OnReceivedObject(KTDraggableObject* thing) override { MirrorOnRightSide(thing); }

  private:
    void MirrorOnRightSide(KTDraggableObject* thing) {
        if (thing->WorldPosition().x > WorldPosition().x) thing->SetScale({1, -1});
    }
};
DESCRIBE(KTCWeddingSocketReceiveNameRotate, accepts);

}  // namespace
