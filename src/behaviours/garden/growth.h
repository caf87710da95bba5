#pragma once
#include "core/script.h"
#include "engine/animate/tween.h"

// The growth of a plant, step by step: after some steps it shows its next picture, or it gets larger with each step.
class Growth {
  public:
    static constexpr Vector3 kJump{1.5f, 1.5f, 0};

    // False once the last picture is shown. A new picture jumps, and then whenShown is called.
    template <class Plant>
    bool ShowNext(SpriteRenderer* picture, const List<Ref<Sprite>>& looks, int& shown, int stepsEach, Plant* plant,
                  void (Plant::*whenShown)()) {
        if (shown + 1 >= int(looks.size())) return false;
        if (++steps < stepsEach || jump) return true;
        steps = 0;
        picture->SetSprite(looks[++shown]);
        jump = Tween::PunchScale(picture, kJump, 0.5f).Then(plant, whenShown);
        return true;
    }

    void StartOver() { steps = 0; }

    // False once the part has its full size.
    static bool Enlarge(Transform* part, Vector3 by) {
        Vector3 size = part->LocalScale();
        if (size.y < 1) part->SetLocalScale(size + by);
        return size.y < 1;
    }

    // The same for a flower, which gets as much wider as it gets higher.
    static bool EnlargeFlower(Transform* flower, float by) {
        Vector3 size = flower->LocalScale();
        if (size.x < 1) flower->SetLocalScale(size + Vector3(by, by, 0));
        return size.x < 1;
    }

  private:
    int steps = 0;  // since the last picture
    Tween jump;
};
