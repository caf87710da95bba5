#include "behaviours/characters/character.h"
#include "core/script.h"

namespace {

// A baby walker. A finger rolls it to and fro along a line, together with the baby in it.
class KTCApartmentBabyWalker : public KTInteractive {
    COMPONENT(KTCApartmentBabyWalker, KTInteractive)
    float maxX = 0, minX = 0, clampY = 0;  // limits of its local x, and its fixed local y
    Ref<AudioClip> sound;

    void Start() override { rolling = LoopSound(sound); }
    void OnPointerDown(Vector2 position) override {
        dragPos = position;
        distance = LocalPosition().x - LocalX(position);
    }

    void OnPointerHold(Vector2 position) override {
        if (position.x == dragPos.x)
            rolling.Stop();
        else if (!rolling.IsPlaying())
            rolling.Play();
        dragPos = position;
    }

    void OnPointerDrag(Vector2 position) override {
        SetLocalPosition({Clamp(LocalX(position) + distance, minX, maxX), clampY});
    }

    void OnPointerUp(Vector2) override { rolling.Stop(); }

  private:
    float LocalX(Vector2 position) const {
        auto parent = transform->Parent();
        return parent ? parent->InverseTransformPoint(position).x : position.x;
    }

    Vector2 dragPos;
    float distance = 0;  // between the walker and the finger
    OwnSound rolling;
};
DESCRIBE(KTCApartmentBabyWalker, maxX, minX, clampY, sound);

}  // namespace
