#include "behaviours/toolkit/effect.h"
#include "core/basics/touch_lock.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// The balloons of the playground and its entrance.
namespace {

// A balloon. A tap pops it, and after a while it grows back.
class KTCBakeryEntranceBallons : public KTInteractive {
    COMPONENT(KTCBakeryEntranceBallons, KTInteractive)
    Effect psInt;
    Ref<AudioClip> popSound;

    void OnRoomShownOrHidden(bool) override {  // every balloon is back when somebody enters the room
        ballAnim.Stop();
        ShowWithSize(1);
        SetCollider(true);
    }

    void OnPointerDown(Vector2) override {
        if (!ballAnim) ballAnim = StartRoutine(BallonPop());
    }

  private:
    Routine BallonPop() {
        constexpr float kQuick = 0.2f, kGone = 25;  // seconds
        TouchLock popped;
        popped.Close(this);
        co_await Over(kQuick, [this](float part) { ShowWithSize(Lerp(1, 1.5f, part)); });
        Get<SpriteRenderer>()->SetEnabled(false);
        psInt.Play();
        PlaySound(popSound);
        co_await Seconds(kGone);
        co_await Over(kQuick, [this](float part) { ShowWithSize(Lerp(0.3f, 1, part)); });
    }

    void ShowWithSize(float size) {
        SetScale({size, size});
        Get<SpriteRenderer>()->SetEnabled(true);
    }

    RoutineHandle ballAnim;
};
DESCRIBE(KTCBakeryEntranceBallons, psInt, popSound).NotSaved();

// Turns the long balloons that come from this object's spawner, because they lie in a tray.
class KTCBakeryBallonsRotationRespawn : public KTBehaviour {
    COMPONENT(KTCBakeryBallonsRotationRespawn, KTBehaviour)
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned); }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* balloon) {
        balloon->Sprites()->SetLocalRotation(-90);
        balloon->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTCBakeryBallonsRotationRespawn).Needs<KTConstantSpawner>();

// A monkey that hangs on a balloon and swings for ever.
class KTCBakeryMoveMonkeyBalloon : public KTInteractive {
    COMPONENT(KTCBakeryMoveMonkeyBalloon, KTInteractive)

    void Start() override {
        rest = LocalRotation();
        MoveBalloon();
    }

    void BeforeSave() override { SetLocalRotation(rest); }
    void MoveBalloon() {
        SetLocalRotation(rest);
        Tween::RotateBy(this, kSwingTurns, 1.5f).Ease(Ease::Linear).Then(this, &Self::Repeat);
    }

    void OnPointerDown(Vector2) override { Tween::Resume(this); }

  private:
    static constexpr float kSwingTurns = 0.0416f;  // of a whole turn
    void Repeat() { Tween::RotateBy(this, -2 * kSwingTurns, 3).Ease(Ease::Linear).PingPong(); }
    float rest = 0;  // degrees
};
DESCRIBE(KTCBakeryMoveMonkeyBalloon).NotSaved();
METHODS(KTCBakeryMoveMonkeyBalloon, MoveBalloon);

}  // namespace
