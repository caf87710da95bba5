#include "behaviours/play/hoop.h"

DESCRIBE(Hoop);

Vector2 Hoop::Bottom(const KTBehaviour* ball) {
    auto shape = ball->Get<Collider2D>();
    return shape ? Vector2(ball->WorldPosition().x, shape->GetBounds().Min().y) : ball->WorldPosition();
}

bool Hoop::IsFlying(const KTBehaviour* ball) const {
    return std::any_of(inAir.begin(), inAir.end(), [ball](auto& thrown) { return thrown.ball == ball; });
}

Vector2 Hoop::Aim(const KTBehaviour* ball, Vector2 flick) const {
    constexpr float kHelp = 1.2f;  // units beside the net from which it still goes in
    constexpr float kReach = 3;    // times the way of the finger
    Vector2 start = ball->WorldPosition(), net = Net()->GetBounds().center;
    Vector2 rise = start - Bottom(ball);
    if (flick.y <= 0) return start + Vector2(flick.x, 0);
    float x = start.x + flick.x / flick.y * std::max(net.y - start.y, 0.f);  // where it passes the height of the net
    bool isFarEnough = start.y + kReach * flick.y >= net.y;
    if (isFarEnough && std::abs(x - net.x) < kHelp) return net + rise;
    return {x, std::min(start.y + kReach * flick.y, net.y)};
}

void Hoop::Throw(KTBehaviour* ball, Vector2 landing) {
    if (!ball || IsFlying(ball)) return;
    inAir.push_back({ball, landing, {}});
    auto flying = StartRoutine(YFly(ball, landing));
    for (auto& thrown : inAir)
        if (thrown.ball == ball) thrown.flying = flying;
}

Routine Hoop::YFly(Ref<KTBehaviour> ball, Vector2 landing) {
    const Vector2 start = ball->WorldPosition(), size = ball->Scale();
    const float turned = ball->LocalRotation(), top = std::max(start.y, landing.y) + flight.height;
    const Flight how = flight;
    co_await Over(how.seconds, [=](float part) {
        if (!ball) return;
        // Up to the top in the first half, down from there in the second.
        float fromTop = part < 0.5f ? 1 - 2 * part : 2 * part - 1;
        float height = Lerp(top, part < 0.5f ? start.y : landing.y, fromTop * fromTop);
        ball->SetWorldPosition({Lerp(start.x, landing.x, part), height});
        ball->SetScale(Lerp(size, how.size, part));
        ball->SetLocalRotation(turned + how.spin * how.seconds * part);
    });
    Land(ball);
}

void Hoop::Land(Ref<KTBehaviour> ball) {
    std::erase_if(inAir, [&](auto& thrown) { return !thrown.ball || thrown.ball == ball; });
    if (ball) HandleLanded(ball, Net() && Net()->Contains(Bottom(ball)));
}

void Hoop::BeforeSave() {
    for (auto& thrown : std::exchange(inAir, {})) {
        thrown.flying.Stop();
        if (!thrown.ball) continue;
        thrown.ball->SetWorldPosition(thrown.landing);
        thrown.ball->SetScale(flight.size);
        Land(thrown.ball);
    }
}
