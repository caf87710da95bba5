#include "behaviours/toolkit/settle.h"
#include "core/script.h"
#include "engine/animate/animator.h"

namespace {

// A snail that crawls a little way and, at the next tap, back home.
class KTCSnail : public KTInteractive {
    COMPONENT(KTCSnail, KTInteractive)
    float moveAmount = 1;  // units
    Ref<AudioClip> tapSound, crawlingSound;

    void Start() override {
        home = LocalPosition().x;
        crawling = LoopSound(crawlingSound);
        Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleClick);
    }

    void BeforeSave() override {  // its home is where it stands when the town opens
        PlaceAt(this, OnlyX(home));
        SetScale({1, 1});
    }

  private:
    void HandleClick() {
        isOn = !isOn;
        PlaySoundHere(tapSound);
        crawling.Play();
        SetScale({isOn ? -1.f : 1, 1});
        Get<Animator>()->Play("snail_wake_up");
        Tween::MoveTo(this, OnlyX(isOn ? home + moveAmount : home))
            .Local()
            .Speed(0.25f)
            .Ease(Ease::Linear)
            .Then(this, &Self::StopAnimation);
    }

    void StopAnimation() {
        crawling.Stop();
        Get<Animator>()->Play("snail_sleep");
    }

    bool isOn = false;  // it is away from home
    float home = 0;
    OwnSound crawling;
};
DESCRIBE(KTCSnail, moveAmount, tapSound, crawlingSound).NotSaved();

// A bird that sings and hops for a moment after a tap.
class KTEBird : public KTInteractive {
    COMPONENT(KTEBird, KTInteractive)
    std::string loopAnim, defaultAnim;  // states of its animator
    void OnPointerDown(Vector2) override {
        Get<Animator>()->Play(loopAnim);
        Postpone(3, &Self::StopAnimation);
    }

  private:
    void StopAnimation() { Get<Animator>()->Play(defaultAnim); }
};
DESCRIBE(KTEBird, loopAnim, defaultAnim).NotSaved();
METHODS(KTEBird, StopAnimation);

}  // namespace
