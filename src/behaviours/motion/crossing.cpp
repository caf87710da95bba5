#include "behaviours/motion/crossing.h"

#include "engine/math/random.h"

DESCRIBE(Crossing);

void Crossing::OnRoomShownOrHidden(bool shown) {
    Super::OnRoomShownOrHidden(shown);
    if (!shown) SetMoving(false);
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
            float end = Time::Now() + PauseTime();
            co_await Until([=, this] { return Time::IsPast(end) || hurry > 0; });
        }
        SetMoving(true);
        while (LocalPosition().x != to.x) {
            co_await NextFrame();
            float step = speed * Time::Delta() * (hurry > 0 ? 2 : 1);
            hurry = std::max(hurry - step, 0.f);
            SetLocalPositionX(MoveTowards(LocalPosition().x, to.x, step));
        }
    }
}
