#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/math/random.h"

// Small things of the hall.
namespace {

// Works beside a spawner, and makes its balloons rise. The component "FloatingBalloon" brings them back.
class KTCWeddingBalloonSpawner : public KTBehaviour {
    COMPONENT(KTCWeddingBalloonSpawner, KTBehaviour)
    void WhenLoaded() override {
        Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::Spwner_OnDraggableSpawned);
        RaiseLastBalloon();
        ReleaseBalloons();
    }

  private:
    // After a start the next balloon comes at once, and would cover the last one.
    void RaiseLastBalloon() {
        constexpr float kApart = 2.6f;
        auto spawner = Get<KTConstantSpawner>();
        auto room = Above<KTRoom>();
        if (!room || spawner->spawnTargets.empty()) return;
        const Vector2 nozzle = spawner->spawnTargets[0]->Position();
        for (auto* balloon : room->SaveHierarchy->AllBelow<KTDraggableObject>()) {
            if (balloon->CurrentSocketParent() || !NameContains(balloon, "balloon")) continue;
            const Vector2 offset = balloon->WorldPosition() - nozzle;
            const bool isCloseAbove = std::abs(offset.x) < 1 && offset.y > 0 && offset.y < kApart;
            if (isCloseAbove) balloon->SetWorldPositionY(nozzle.y + kApart);
        }
    }

    // One frame later, because a new balloon gets its weight first. No other one comes before this one has left.
    void Spwner_OnDraggableSpawned() { After(0, &Self::ReleaseBalloons); }
    void ReleaseBalloons() {
        constexpr float kLift = -0.5f, kDrag = 4;  // times gravity, so it rises; slow enough to be caught
        for (auto& nozzle : Get<KTConstantSpawner>()->spawnTargets) {
            auto balloon = nozzle->gameObject->Below<KTDraggableObject>();
            if (!balloon) continue;
            if (auto room = Above<KTRoom>()) KTUtilities::SetParent(balloon.get(), room->SaveHierarchy->transform);
            balloon->SetScale({1, 1});
            auto physics = balloon->Physics();
            physics->SupportCollider()->SetEnabled(false);
            physics->SetKinematic(false);
            physics->Body2D()->SetGravityScale(kLift);
            physics->Body2D()->SetDrag(kDrag);
        }
    }
};
DESCRIBE(KTCWeddingBalloonSpawner);

// A cabinet. Fingers reach the things in it only while its door is open.
class KTCWeddingCabinetSocket : public KTBehaviour {
    COMPONENT(KTCWeddingCabinetSocket, KTBehaviour)
    RComponent door;

    void WhenLoaded() override {
        auto animation = door.GetTarget<KTEClickObjectAnimation>();
        if (!animation) return;
        Listen(animation->onStartAnimReached, &Self::AnimStartReached);
        Listen(animation->onEndAnimReached, &Self::AnimEndReached);
        for (auto* board : gameObject->AllBelow<KTPlacementCollider>())
            Listen(board->OnLayerUpdate, &Self::HandleThingBack);
        if (animation->index == 0)
            AnimStartReached();
        else
            AnimEndReached();
    }

  private:
    void AnimStartReached() {
        behindDoor.CloseAll(this);
        SetBoards(gameObject, false);
    }

    void AnimEndReached() {
        behindDoor.Open();
        SetBoards(gameObject, true);
    }

    void HandleThingBack() {  // a thing that was thrown away is back in the cabinet
        if (door.GetTarget<KTEClickObjectAnimation>()->index == 0) behindDoor.CloseAll(this);
    }

    TouchLock behindDoor;
};
DESCRIBE(KTCWeddingCabinetSocket, door);

// A socket whose collider is off while it holds something, because it would be in the way of fingers.
class KTCWeddingDisableBxclIfFull : public KTResponse {
    COMPONENT(KTCWeddingDisableBxclIfFull, KTResponse)
    void WhenLoaded() override { SetCollider(Socket()->Count() == 0); }
    void OnReceivedObject(Object*, KTDraggableObject*) override { SetCollider(false); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { SetCollider(true); }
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
        isOpen = socket->LocalPosition().y < kHighAbove / 2;  // as it was saved
        movingDrawer->SetLocalPosition(isOpen ? kOut : Vector2());
        SetThings();
    }

  private:
    static constexpr Vector2 kOut{-0.1f, -0.27f};                    // place of the open drawer; shut it is at 0
    static constexpr float kInDrawer = -0.12f, kHighAbove = 20.12f;  // local y of the things

    void Clickable_OnPointerDown() {
        constexpr float kSeconds = 0.3f;
        isOpen = !isOpen;
        PlaySound(isOpen ? open : close);
        LockFor(kSeconds);
        if (isOpen) SetThings();
        Tween::MoveTo(movingDrawer, isOpen ? kOut : Vector2(), kSeconds)
            .Local()
            .Ease(Ease::Linear)
            .Then(this, &Self::SetThings);
    }

    void SetThings() {
        const Vector3 place = socket->LocalPosition();
        socket->SetLocalPosition({place.x, isOpen ? kInDrawer : kHighAbove, place.z});
    }

    bool isOpen = false;
};
DESCRIBE(KTCWeddingDrawers, movingDrawer, socket, open, close);

// Two mirrors, which are removed on devices with little memory.
class KTCWeddingMirrorLowEndDevice : public KTBehaviour {
    COMPONENT(KTCWeddingMirrorLowEndDevice, KTBehaviour)
    RGameObject leftMirror, rightMirror;

    void WhenLoaded() override {
        constexpr int kTooLittle = 599;
        if (Device::MemorySizeMB() > kTooLittle) return;
        for (auto& mirror : {leftMirror, rightMirror})
            if (mirror.IsAssigned()) Destroy(mirror.target.get());
    }
};
DESCRIBE(KTCWeddingMirrorLowEndDevice, leftMirror, rightMirror)
.NotSaved();

// A picture that hangs on a nail, and swings when it is tapped.
class KTCWeddingMovingPicture : public KTInteractive {
    COMPONENT(KTCWeddingMovingPicture, KTInteractive)
    void OnPointerDown(Object*, Vector2) override {
        Get<Rigidbody2D>()->AddForce({Random::Below(2) ? -100.f : 100.f, 0});
    }
};
DESCRIBE(KTCWeddingMovingPicture)
.NotSaved();

// Candles, or a fountain. A tap turns them on, and the next tap turns them off.
class KTCWeddingPlayPSOnClick : public SwitchedProp {
    COMPONENT(KTCWeddingPlayPSOnClick, SwitchedProp)
    Effect particle;
    Ref<AudioClip> loop;  // plays while they are on

    void Start() override {
        whileOn = {.sound = LoopSound(loop), .effect = particle};
        Super::Start();
    }
};
DESCRIBE(KTCWeddingPlayPSOnClick, particle, onSound, offSound, isOn, loop);

// A socket that only takes things whose names contain one of the given texts. Things on its right side are upside down.
class KTCWeddingSocketReceiveNameRotate : public KTResponse {
    COMPONENT(KTCWeddingSocketReceiveNameRotate, KTResponse)
    std::vector<std::string> accepts;

    void WhenLoaded() override {
        for (auto& thing : Socket()->DraggablesList()) MirrorOnRightSide(thing.get());
    }

    bool Refuses(KTDraggableObject* thing) override {
        return std::none_of(accepts.begin(), accepts.end(),
                            [&](auto& part) { return NameContains(thing, part, Letters::AnyCase); });
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override { MirrorOnRightSide(thing); }

  private:
    void MirrorOnRightSide(KTDraggableObject* thing) {
        if (thing->WorldPosition().x > WorldPosition().x) thing->SetScale({1, -1});
    }
};
DESCRIBE(KTCWeddingSocketReceiveNameRotate, accepts);

}  // namespace
