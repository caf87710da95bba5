#include "behaviours/motion/crossing.h"

#include "engine/math/random.h"

DESCRIBE(Crossing);

void Crossing::RoomShown(bool shown) {
    StopAllRoutines();
    shown ? void(StartRoutine(Cross())) : Move(false);
}

Routine Crossing::Cross() {
    for (bool isFirst = true;; isFirst = false) {
        Vector2 from = End(left), to = End(!left);
        bool toRight = std::exchange(left, !left);
        // When the player enters the room, it is already on its way.
        if (isFirst) from.x = Lerp(from.x, to.x, Random::Range(0.1f, 0.7f));
        SetScale({std::abs(Scale().x) * (toRight ? -1 : 1), Scale().y});
        SetLocalPosition(from);
        if (!isFirst && Rest() > 0) {
            Move(false);
            float end = Time::Now() + Rest();
            co_await Until([=, this] { return Time::IsPast(end) || hurry > 0; });
        }
        Move(true);
        while (LocalPosition().x != to.x) {
            co_await NextFrame();
            float way = speed * Time::Delta() * (hurry > 0 ? 2 : 1);
            hurry = std::max(hurry - way, 0.f);
            SetLocalPositionX(MoveTowards(LocalPosition().x, to.x, way));
        }
    }
}
