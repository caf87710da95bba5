#pragma once
#include "core/game/behaviour.h"

// Moves its object to a point, by a fixed step a frame, and then removes itself.
class KTAnimate : public KTBehaviour {
    COMPONENT(KTAnimate, KTBehaviour)

    Vector2 targetPositon2D;  // in the world; content gives it as seen from the room
    float positionMoveSpeed = 0;

    void PositionAnimate(Vector2 target, float speed, std::function<void()> end = {});
    void Start() override;

  private:
    Routine Move(std::function<void()> end);
    RoutineHandle positionAnimate;
};
