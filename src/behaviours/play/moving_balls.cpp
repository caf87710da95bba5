#include "core/script.h"

namespace {

// Balls that hang in a row. The ball at one end hits the row, the ball at the other end swings out, and so on, until a
// tap stops them.
class KTEMovingBalls : public KTBehaviour {
    COMPONENT(KTEMovingBalls, KTBehaviour)
    Ref<AudioClip> movingBallSound;
    Ref<KTClickableObject> moveBalls;
    Ref<SpriteRenderer> firstBall, endBall;

    void Start() override {
        clack = KeepSound(movingBallSound);
        for (auto& ball : {firstBall, endBall})
            if (ball) ball->transform->SetLocalEuler({});  // it may have been saved in the air
        Listen(moveBalls->OnPointerDown, &Self::HandlePointerDown);
    }

  private:
    void HandlePointerDown(Vector2 position) {
        if (!canBeClicked) return;
        canBeClicked = false;
        After(1, &Self::ResetCooldown);
        stopAnimation = !stopAnimation;
        if (!swinging || isComingBack) swinging = StartRoutine(Swing(position.x < WorldPosition().x));
    }

    void ResetCooldown() { canBeClicked = true; }
    Routine Swing(bool isFirstBall) {
        Ref<Transform> ball = (isFirstBall ? firstBall : endBall)->transform;
        isComingBack = false;
        co_await Turn(ball, isFirstBall ? -45 : 45);
        isComingBack = !isFirstBall;  // from now on a tap can start a new swing
        co_await Turn(ball, 0);
        clack.Play();
        if (!stopAnimation) swinging = StartRoutine(Swing(!isFirstBall));
    }

    static Routine Turn(Ref<Transform> ball, float to) {
        return Over(0.3f, [ball, to, from = ball->LocalEuler().z](float part) {
            ball->SetLocalEuler({0, 0, LerpAngle(from, to, part)});
        });
    }

    RoutineHandle swinging;
    bool isComingBack = false, stopAnimation = true, canBeClicked = true;
    OwnSound clack;
};
DESCRIBE(KTEMovingBalls, movingBallSound, moveBalls, firstBall, endBall);
METHODS(KTEMovingBalls, ResetCooldown);

}  // namespace
