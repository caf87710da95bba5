/*
 * Moves an object from one end to the other in an endless routine, changing direction each time
 * and resting in between if PauseTime is positive. HurryFor works through hurryDistance, which the
 * routine reads during the rest and in each frame.
 */
#include "behaviours/motion/crossing.h"

#include "engine/math/random.h"

DESCRIBE(Crossing);

void Crossing::Follow(bool isShown) {
    Super::Follow(isShown);
    if (!isShown) SetMoving(false);
}

Routine Crossing::Play() {
    for (bool isFirst = true;; isFirst = false) {
        Vector2 from = EndPosition(left);
        Vector2 to = EndPosition(!left);
        bool toRight = left;
        left = !left;
        // When the player enters the room, it is already on its way.
        float part = isFirst ? Random::Range(0.1f, 0.7f) : 0;
        SetScale({toRight ? -1.f : 1, 1});
        SetLocalPosition({Lerp(from.x, to.x, part), from.y});
        if (!isFirst && PauseTime() > 0) {
            SetMoving(false);
            double end = Time::Now() + PauseTime();
            // Checking hurryDistance here lets a hurry cut the rest short.
            co_await Until([=, this] { return Time::IsPast(end) || hurryDistance > 0; });
        }
        SetMoving(true);
        do {
            co_await NextFrame();
            float step = speed * Time::Delta();
            float goal = to.x;
            if (hurryDistance > 0) {  // maybe past the end, and then back to it
                // Never more than is left: a step of 0.04 doubles to 0.08, but with 0.05 left it
                // is 0.05.
                step = std::min(step * 2, hurryDistance);
                goal = LocalPosition().x + (toRight ? step : -step);
                hurryDistance -= step;
            }
            // MoveTowards stops exactly at its goal, so the loop can compare with != to end.
            SetLocalPositionX(MoveTowards(LocalPosition().x, goal, step));
        } while (LocalPosition().x != to.x || hurryDistance > 0);
    }
}
