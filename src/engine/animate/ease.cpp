#include "engine/animate/ease.h"

namespace {

// A ball that falls from 0 to 1, and bounces. Each bounce is a parabola around the highest point of the ball.
float OutBounce(float t) {
    auto bounce = [t](float time, float height) { return 7.5625f * (t - time) * (t - time) + height; };
    if (t < 4 / 11.f) return bounce(0, 0);
    if (t < 8 / 11.f) return bounce(6 / 11.f, 0.75f);
    if (t < 10 / 11.f) return bounce(9 / 11.f, 0.9375f);
    return bounce(10.5f / 11, 0.984375f);
}

// The "In" ease of a family. "Out" and "InOut" are computed from it.
float In(Ease family, float t) {
    switch (family) {
        case Ease::InQuad: return t * t;
        case Ease::InCubic: return t * t * t;
        case Ease::InSine: return 1 - std::cos(t * kPi / 2);
        case Ease::InExpo: return std::exp2(10 * (t - 1));
        case Ease::InCirc: return 1 - std::sqrt(1 - t * t);
        case Ease::InBack: return t * t * (2.70158f * t - 1.70158f);
        case Ease::InElastic: return -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * kPi / 0.3f);
        case Ease::InBounce: return 1 - OutBounce(1 - t);
        default: return t;
    }
}

}  // namespace

float Eased(Ease ease, float t) {
    if (t <= 0) return 0;
    if (t >= 1) return 1;
    if (ease == Ease::Linear) return t;
    enum { kIn, kOut, kInOut };  // the order in which each family has its eases
    int kind = int(ease) % 3;
    Ease family = Ease(int(ease) - kind);
    if (kind == kIn) return In(family, t);
    if (kind == kOut) return 1 - In(family, 1 - t);
    return t < 0.5f ? In(family, 2 * t) / 2 : 1 - In(family, 2 - 2 * t) / 2;
}
