/*
 * Throws balls along an arc and reports whether they came down in the net. Throw notes the ball in
 * inAir and starts Fly, which moves, scales and turns it until the time is up and then calls Land;
 * Land drops the entry and passes the result to HandleLanded. While the entry is there, IsFlying
 * holds and Throw refuses the same ball. Aim moves nothing: it computes a landing point for Throw.
 */
#include "behaviours/play/hoop.h"

DESCRIBE(Hoop);

Vector2 Hoop::Bottom(const KTBehaviour* ball) {
    auto shape = ball->Get<Collider2D>();
    return shape ? Vector2(ball->WorldPosition().x, shape->GetBounds().Min().y) : ball->WorldPosition();
}

bool Hoop::IsFlying(const KTBehaviour* ball) const {
    return std::ranges::any_of(inAir, [ball](auto& thrown) { return thrown.ball == ball; });
}

Vector2 Hoop::Aim(const KTBehaviour* ball, Vector2 flick) const {
    constexpr float kAimHelp = 1.2f;  // units beside the net where a ball still goes in
    constexpr float kFlightPerFlick = 3;
    constexpr float kFarthestAside = 3;  // units
    Vector2 start = ball->WorldPosition();
    Vector2 rise = start - Bottom(ball);
    // Raised by rise, because a landing point is for the ball's position, while its bottom should
    // meet the net's centre.
    Vector2 net = Vector2(Region()->GetBounds().center) + rise;
    float throwHeight = std::max(kFlightPerFlick * flick.y, 0.f);
    float netHeight = std::max(net.y - start.y, 0.f);
    float up = std::min(throwHeight, netHeight);
    // Flick (1, 1) with the net 2 units higher: throwHeight is 3, up 2 and aside 2. A net 2.5
    // units to the side is then missed by 0.5, which still counts as a hit.
    float aside = flick.y > 0 ? flick.x / flick.y * up : flick.x;
    Vector2 landing = start + Vector2(Clamp(aside, -kFarthestAside, kFarthestAside), up);
    return throwHeight >= netHeight && std::abs(landing.x - net.x) < kAimHelp ? net : landing;
}

void Hoop::Throw(KTBehaviour* ball, Vector2 landing) {
    if (!ball || IsFlying(ball)) return;
    inAir.push_back({ball, landing});
    StartRoutine(Fly(ball, landing));
}

Routine Hoop::Fly(Ref<KTBehaviour> ball, Vector2 landing) {
    Vector2 start = ball->WorldPosition(), size = ball->Scale();
    float turned = ball->LocalRotation(), top = std::max(start.y, landing.y) + flight.height;
    Flight how = flight;
    co_await Over(how.seconds, [=](float part) {
        if (!ball) return;
        // Up to the top in the first half, down from there in the second.
        float fromTop = part < 0.5f ? 1 - 2 * part : 2 * part - 1;
        float height = Lerp(top, part < 0.5f ? start.y : landing.y, fromTop * fromTop);
        ball->SetWorldPosition({Lerp(start.x, landing.x, part), height});
        ball->SetScale(Lerp(size, how.size, std::min(2 * part, 1.f)));
        ball->SetLocalRotation(turned + how.spin * how.seconds * part);
    });
    Land(ball);
}

void Hoop::Land(Ref<KTBehaviour> ball) {
    std::erase_if(inAir, [&](auto& thrown) { return !thrown.ball || thrown.ball == ball; });
    if (ball) HandleLanded(ball, Region() && Region()->Contains(Bottom(ball)));
}

void Hoop::BeforeSave() {
    // Land erases from inAir, so the loop walks over a copy.
    for (auto& [ball, landing] : std::vector(inAir)) {
        if (!ball) continue;
        ball->SetWorldPosition(landing);
        ball->SetScale(flight.size);
        Land(ball);
    }
}
