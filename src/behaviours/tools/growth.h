#pragma once
#include "core/script.h"
#include "engine/animate/tween.h"

// What all plants have in common that grow step by step: with every few steps comes the next picture, or they get
// larger.
class Growth {
  public:
    static constexpr Vector3 kJump{1.5f, 1.5f, 0};

    // False once the last picture is seen. A new one jumps, and then the plant does what is asked.
    template <class Plant>
    bool ShowNext(SpriteRenderer* picture, const std::vector<Ref<Sprite>>& looks, int& shown, int stepsEach,
                  Plant* plant, void (Plant::*whenShown)()) {
        if (shown + 1 >= int(looks.size())) return false;
        if (++steps < stepsEach || jump) return true;
        steps = 0;
        picture->SetSprite(looks[size_t(++shown)]);
        jump = Tween::PunchScale(picture, kJump, 0.5f).Then(plant, whenShown);
        return true;
    }
    void BeginAnew() { steps = 0; }

    // False once it has its full size.
    static bool Enlarge(Transform* part, Vector3 by) {
        const Vector3 size = part->LocalScale();
        if (size.y < 1) part->SetLocalScale(size + by);
        return size.y < 1;
    }

  private:
    int steps = 0;  // since the last picture
    Tween jump;
};
