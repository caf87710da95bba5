#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/objects/interactive.h"
#include "engine/animate/tween.h"

namespace {

// A bush. When it is tapped, it rustles and loses some leaves.
class KTCApartmentBushTapper : public KTInteractive {
    COMPONENT(KTCApartmentBushTapper, KTInteractive)
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2) override {
        Effect(Within<KTEInstantiateParticleSystem>()).Play();
        PlaySoundHere(sound);
    }
};
DESCRIBE(KTCApartmentBushTapper, sound).NotSaved();

// A dragonfly. Every few minutes it flies to a frog, and is eaten.
class KTCApartmentFrogEatingDragonfly : public WhileShown {
    COMPONENT(KTCApartmentFrogEatingDragonfly, WhileShown)
    Ref<AudioClip> dragonflySound;
    Ref<GameObject> jumpingFrog, eatingFrog;
    float waitTime = 180;  // seconds

    void Start() override {
        buzzing = LoopSound(dragonflySound);
        home = LocalPosition();
        if (Scale() != Vector2()) size = Scale();  // 0: an older version has saved it while it was eaten
    }

    void BeforeSave() override {  // it begins anew after a restart
        SetLocalPosition(home);
        SetScale(size);
    }

  protected:
    Routine Play() override {
        while (true) {
            RestAtHome();
            co_await Seconds(waitTime);
            buzzing.Play();
            ShowFrog(eatingFrog);
            Get<KTEObjectAnimation>()->PlayTheAnimation();
            if (eatingFrog) Tween::MoveTo(this, Vector2(eatingFrog->transform->Position()), 2.5f);
            co_await Seconds(1);
            BeEaten();
            co_await Seconds(0.5f);
        }
    }

  private:
    void RestAtHome() {
        buzzing.Stop();
        RunOrReset(Get<KTEObjectAnimation>(), false);
        Tween::Stop(this);
        SetLocalPosition(home);
        SetScale(size);
        ShowFrog(jumpingFrog);
    }

    void BeEaten() {
        if (auto biting = GetFrom<KTEObjectAnimation>(eatingFrog)) {
            biting->inverse = false;
            biting->ResetAnimation();  // otherwise the second run would shut the frog's mouth
            biting->PlayTheAnimation();
        }
        Tween::ScaleTo(this, {0, 0}, 0.3f);
        buzzing.Stop();
    }

    void ShowFrog(const Ref<GameObject>& shown) {
        for (auto& frog : {jumpingFrog, eatingFrog}) SetShown(frog, frog == shown);
    }

    Vector2 home, size{1, 1};
    OwnSound buzzing;
};
DESCRIBE(KTCApartmentFrogEatingDragonfly, dragonflySound, jumpingFrog, eatingFrog, waitTime).NotSaved();

}  // namespace
