#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "engine/animate/tween.h"

namespace {

// A balloon. After a tap it swells until it bursts, and a balloon of another colour takes its place.
class KTCBakeryBalloonsChangeColor : public KTInteractive {
    COMPONENT(KTCBakeryBalloonsChangeColor, KTInteractive)
    List<Color> colorPool;
    bool randomColors = true;  // false: the colours in their order
    Ref<AudioClip> sound;

    void Start() override {
        swelling = KeepSound(sound);
        SetColor();
    }

    void OnPointerDown(Vector2) override {
        constexpr float kSwellSeconds = 1;
        LockFor(kSwellSeconds);
        swelling.Play();
        Tween::ScaleTo(this, {1.5f, 1.5f}, kSwellSeconds).Ease(Ease::InBounce).Then(this, &Self::TweenComplete);
    }

  private:
    void TweenComplete() {
        Effect burst = Within<KTEInstantiateParticleSystem>();
        burst.SetColor(Get<SpriteRenderer>()->GetColor());
        burst.Play();
        SetScale({1, 1});
        SetColor();
    }

    void SetColor() {
        int count = int(colorPool.size());
        if (count == 0) return;
        if (randomColors) colorNumber = OtherIndex(colorNumber, count);
        Get<SpriteRenderer>()->SetColor(colorPool[colorNumber]);
        if (!randomColors) colorNumber = Wrap(colorNumber + 1, count);
    }

    int colorNumber = 0;  // of the shown colour; without randomColors, of the next one
    OwnSound swelling;
};
DESCRIBE(KTCBakeryBalloonsChangeColor, colorPool, randomColors, sound).NotSaved();

}  // namespace
