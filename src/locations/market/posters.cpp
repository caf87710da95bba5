#include "behaviours/toolkit/lists.h"
#include "engine/animate/tween.h"

// Posters at the entrances.
namespace {

// Three pictures above each other, like the head, belly and legs of a funny figure. A tap mixes them again.
class KTCStreetEntrancePosters : public KTInteractive {
    COMPONENT(KTCStreetEntrancePosters, KTInteractive)
    List<Ref<Sprite>> topSprites, midSprites, botSprites;
    Ref<SpriteRenderer> topSR, midSR, botSR;

    void Start() override { ChangePosters(); }
    void OnPointerDown(Vector2) override { ChangePosters(); }

  private:
    void ChangePosters() {
        ShowRandomPicture(topSR, topSprites);
        ShowRandomPicture(midSR, midSprites);
        ShowRandomPicture(botSR, botSprites);
    }

    static void ShowRandomPicture(const Ref<SpriteRenderer>& poster, const List<Ref<Sprite>>& sprites) {
        if (poster) poster->SetSprite(RandomOf(sprites));
    }
};
DESCRIBE(KTCStreetEntrancePosters, topSprites, midSprites, botSprites, topSR, midSR, botSR).NotSaved();
METHODS(KTCStreetEntrancePosters, ChangePosters);

// A poster that shows another picture for a moment, some time after a tap.
class KTCStreetPosterChangeSprite : public KTInteractive {
    COMPONENT(KTCStreetPosterChangeSprite, KTInteractive)
    float timeToWait = 1, waitBefore = 0;  // seconds: with the other picture, and before it
    Ref<Sprite> sprite;

    void Start() override { usualPicture = Get<SpriteRenderer>()->GetSprite(); }
    void OnPointerDown(Vector2) override {
        After(waitBefore, [this] { Get<SpriteRenderer>()->SetSprite(sprite); });
        After(waitBefore + timeToWait, [this] { Get<SpriteRenderer>()->SetSprite(usualPicture); });
    }

  private:
    Ref<Sprite> usualPicture;
};
DESCRIBE(KTCStreetPosterChangeSprite, timeToWait, waitBefore, sprite).NotSaved();

// A poster that shakes at a tap.
class KTCStreetPosterShaker : public KTInteractive {
    COMPONENT(KTCStreetPosterShaker, KTInteractive)
    float shakeAmount = 5;  // degrees
    void OnPointerDown(Vector2) override { Tween::ShakeRotation(this, {0, 0, shakeAmount}); }
};
DESCRIBE(KTCStreetPosterShaker, shakeAmount).NotSaved();

}  // namespace
