#include "behaviours/animation/frame_animation.h"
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
        Effect(Below<KTEInstantiateParticleSystem>()).Play();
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
    }

    void BeforeSave() override { SetLocalPosition(home); }  // where it starts after a restart

  protected:
    Routine Play() override {
        auto flying = Get<KTEObjectAnimation>();
        while (true) {
            buzzing.Stop();
            flying->StopAnimation();
            flying->ResetAnimation();
            Tween::Stop(this);
            SetLocalPosition(home);
            SetScale({1, 1});
            jumpingFrog->SetActive(true);
            eatingFrog->SetActive(false);
            co_await Seconds(waitTime);
            buzzing.Play();
            flying->PlayTheAnimation();
            Tween::MoveTo(this, Vector2(eatingFrog->transform->Position()), 2.5f);
            co_await Seconds(1);
            jumpingFrog->SetActive(false);
            eatingFrog->SetActive(true);
            auto biting = eatingFrog->Get<KTEObjectAnimation>();
            biting->inverse = false;
            biting->ResetAnimation();  // otherwise the second run would shut the frog's mouth
            biting->PlayTheAnimation();
            Tween::ScaleTo(this, {0, 0}, 0.3f);
            buzzing.Stop();
            co_await Seconds(0.5f);
        }
    }

  private:
    Vector2 home;
    OwnSound buzzing;
};
DESCRIBE(KTCApartmentFrogEatingDragonfly, dragonflySound, jumpingFrog, eatingFrog, waitTime).NotSaved();

}  // namespace
