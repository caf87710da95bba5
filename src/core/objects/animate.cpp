/*
 * Glides an object to a point in the world and then removes the component. Content can set the
 * target and step, which Start picks up, or code can call PositionAnimate directly. Both ways run
 * Move, whose handle also tells Start that a glide has begun already.
 */
#include "core/objects/animate.h"

#include "core/game/rooms.h"

DESCRIBE(KTAnimate, targetPositon2D, positionMoveSpeed).NotSaved();

void KTAnimate::Start() {
    if (positionAnimate) return;
    // A zero target counts as not set. This is tested before the room's position is added, since
    // after that an unset target would look like a real one.
    bool isSet = targetPositon2D != Vector2();
    if (auto room = Above<KTRoom>()) targetPositon2D += Vector2(room->transform->Position());
    bool isFar = isSet && Distance(WorldPosition(), targetPositon2D) >= 0.15f;
    if (isFar && positionMoveSpeed != 0)
        PositionAnimate(targetPositon2D, positionMoveSpeed);
    else
        Destroy(this);
}

void KTAnimate::PositionAnimate(Vector2 target, float speed, std::function<void()> end) {
    if (!gameObject->ActiveInHierarchy()) {
        if (end) end();
        Destroy(this);
        return;
    }
    positionAnimate.Stop();
    targetPositon2D = target;
    positionMoveSpeed = speed;
    positionAnimate = StartRoutine(Move(std::move(end)));
}

Routine KTAnimate::Move(std::function<void()> end) {
    // Arriving once is enough: a thing that also moves by itself, like a fish, may be away again in the next frame.
    for (bool isThere = false; !isThere && Distance(WorldPosition(), targetPositon2D) >= 0.015f;) {
        Vector2 nextPosition = MoveTowards(WorldPosition(), targetPositon2D, positionMoveSpeed);
        SetWorldPosition(nextPosition);
        isThere = nextPosition == targetPositon2D;
        co_await NextFrame();
    }
    if (end) end();
    Destroy(this);
}
