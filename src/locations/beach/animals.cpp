#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/while_shown.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// Animals on the beach and below the sea, which answer a tap.
namespace {

// A sea anemone. After a tap it closes, and opens again after a while.
class KTCBeachAnemone : public KTBehaviour {
    COMPONENT(KTCBeachAnemone, KTBehaviour)
    Ref<AudioClip> openSound, closeSound;

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown);
        Listen(Get<KTEObjectAnimation>()->onEndAnimReached, &Self::HandleClosed);
        Listen(Get<KTEObjectAnimation>()->onStartAnimReached, &Self::HandleOpen);
    }

    void BeforeSave() override {  // or it would stay closed after a restart
        CancelAfter(&Self::OpenAgain);
        PutAtStart(Get<KTEObjectAnimation>());
        isClosed = false;
    }

  private:
    void HandleOnPointerDown() {
        if (isClosed) return;
        isClosed = true;
        PlaySoundHere(closeSound);
        Get<KTEObjectAnimation>()->PlayTheAnimation();
    }

    void HandleClosed() { After(3, &Self::OpenAgain); }
    void OpenAgain() {
        PlaySoundHere(openSound);
        Get<KTEObjectAnimation>()->PlayTheAnimation();
    }

    void HandleOpen() { isClosed = false; }
    bool isClosed = false;
};
DESCRIBE(KTCBeachAnemone, openSound, closeSound).NotSaved();

// A starfish, which wobbles.
class KTCBeachStarfish : public KTBehaviour {
    COMPONENT(KTCBeachStarfish, KTBehaviour)
    void Start() override { Listen(Within<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown); }

  private:
    void HandleOnPointerDown() {
        if (wobble) return;
        Effect(Within<KTEInstantiateParticleSystem>()).Play();
        wobble = Tween::PunchScale(Within<KTClickableObject>(), {0.5f, 0.2f});
    }

    Tween wobble;
};
DESCRIBE(KTCBeachStarfish).NotSaved();

// A crab. After a tap it walks aside, and after the next tap back.
class KTCCrab : public KTInteractive {
    COMPONENT(KTCCrab, KTInteractive)
    float moveAmount = 2;  // units, to the left
    Ref<AudioClip> sound;

    void Start() override {
        home = LocalPosition().x;
        Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleClick);
    }

    // The crab is saved at home. Otherwise its current place would be its home after a restart, and it would get away.
    void BeforeSave() override { Settle(this, OnlyX(home)); }

  private:
    void HandleClick() {
        isOn = !isOn;
        PlaySoundHere(sound);
        Get<Animator>()->Play(isOn ? "crab_left" : "crab_right");
        Tween::MoveTo(this, OnlyX(isOn ? home - moveAmount : home), 0.5f)
            .Local()
            .Ease(Ease::Linear)
            .Then(this, &Self::StopAnimation);
    }

    void StopAnimation() { Get<Animator>()->Play("default"); }
    bool isOn = false;
    float home = 0;
};
DESCRIBE(KTCCrab, moveAmount, sound).NotSaved();

// The base of things that do a trick after a tap: they play the state "click" of their animator, which ends by itself.
class Trick : public KTInteractive {
    COMPONENT(Trick, KTInteractive)
    void OnPointerUp(Vector2) override {
        auto anim = Get<Animator>();
        if (anim->IsInState("click")) return;
        HandleTrick();
        anim->Play("click");
    }

  protected:
    Trick() = default;
    virtual void HandleTrick() = 0;
};
DESCRIBE(Trick);

// A troop of crabs, which march away and come back.
class KTCCrabArmy : public Trick {
    COMPONENT(KTCCrabArmy, Trick)
    Ref<AudioClip> startSound, returnSound;
    void PlayReturnSound() { PlaySoundHere(returnSound); }  // called by the animation clip

  private:
    void HandleTrick() override { PlaySoundHere(startSound); }
};
DESCRIBE(KTCCrabArmy, startSound, returnSound).NotSaved();
METHODS(KTCCrabArmy, PlayReturnSound);

// Any thing with a trick and a sound.
class KTCClickAnimateOnce : public Trick {
    COMPONENT(KTCClickAnimateOnce, Trick)
    Ref<AudioClip> onSound;
    float onSoundVolume = 1;

  private:
    void HandleTrick() override { PlaySound(onSound, onSoundVolume); }
};
DESCRIBE(KTCClickAnimateOnce, onSound, onSoundVolume).NotSaved();

// A coral, which sways once after a tap.
class KTCBeachCoralAnimation : public KTBehaviour {
    COMPONENT(KTCBeachCoralAnimation, KTBehaviour)
    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
        Listen(Get<KTEObjectAnimation>()->onEndAnimReached, &Self::Anim_onEndAnimReached);
        Listen(Get<KTEObjectAnimation>()->onStartAnimReached, &Self::Anim_onEndAnimReached);  // ends every second tap
    }

  private:
    void Clickable_OnPointerDown() {
        lock.Close(this);
        Get<KTEObjectAnimation>()->PlayTheAnimation();
    }

    void Anim_onEndAnimReached() { OpenFor(lock, this); }

    TouchLock lock;
};
DESCRIBE(KTCBeachCoralAnimation).NotSaved();

// A mermaid. She sings after a tap, and once by herself when the player has come and doesn't tap her.
class KTCBeachMermaid : public WhileShown {
    COMPONENT(KTCBeachMermaid, WhileShown)
    List<Ref<AudioClip>> mermaidSong;

    void Start() override {
        singing.signs.effect = Within<KTEInstantiateParticleSystem>();
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::StartAnimation);
    }

  private:
    Routine Play() override {
        co_await Seconds(10);
        StartAnimation();
    }

    void StartAnimation() {
        StopAllRoutines();
        if (singing) return;
        singing.Begin(this, 5, &Self::StopAnimation);
        singing.lock.Close(this);
        Get<KTEObjectAnimation>()->PlayTheAnimation();
        PlaySoundHere(RandomOf(mermaidSong), 0.4f);
    }

    void StopAnimation() {
        PutAtStart(Get<KTEObjectAnimation>());
        MakeTouchable(this);
    }

    TimedWork singing;
};
DESCRIBE(KTCBeachMermaid, mermaidSong).NotSaved();
METHODS(KTCBeachMermaid, StartAnimation);

}  // namespace
