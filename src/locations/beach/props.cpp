#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// Small things and animals on the beach and below the sea, which answer a tap.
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
        CancelAfter(&Self::Reverse);
        PutAtStart(Get<KTEObjectAnimation>());
        isClosed = false;
    }

  private:
    void HandleOnPointerDown() {
        if (std::exchange(isClosed, true)) return;
        PlaySoundHere(closeSound);
        Get<KTEObjectAnimation>()->PlayTheAnimation();
    }

    void HandleClosed() { After(3, &Self::Reverse); }
    void Reverse() {
        PlaySoundHere(openSound);
        Get<KTEObjectAnimation>()->PlayTheAnimation();
    }

    void HandleOpen() { isClosed = false; }
    bool isClosed = false;
};
DESCRIBE(KTCBeachAnemone, openSound, closeSound)
.NotSaved();

class KTCBeachStarfish : public KTBehaviour {
    COMPONENT(KTCBeachStarfish, KTBehaviour)
    void Start() override { Listen(Below<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown); }

  private:
    void HandleOnPointerDown() {
        if (wobble) return;
        Effect(Below<KTEInstantiateParticleSystem>()).Play();
        wobble = Tween::PunchScale(Below<KTClickableObject>(), {0.5f, 0.2f});
    }

    Tween wobble;
};
DESCRIBE(KTCBeachStarfish)
.NotSaved();

// A crab. After a tap it walks aside, and after the next tap back.
class KTCCrab : public KTInteractive {
    COMPONENT(KTCCrab, KTInteractive)
    float moveAmount = 2;  // units, to the left
    Ref<AudioClip> sound;

    void Start() override {
        home = LocalPosition().x;
        Listen(Below<KTClickableObject>()->OnPointerUp, &Self::HandleClick);
    }

    // The crab is saved at home. Otherwise its current place would be its home after a restart, and it would get away.
    void BeforeSave() override {
        Tween::Stop(this);
        isOn = false;
        SetLocalPosition({home, LocalPosition().y});
        StopAnimation();
    }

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
DESCRIBE(KTCCrab, moveAmount, sound)
.NotSaved();

// The base of things that do a trick after a tap: they play the state "click" of their animator, which ends by itself.
class Trick : public KTInteractive {
    COMPONENT(Trick, KTInteractive)
    void OnPointerUp(Object*, Vector2) override {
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

class KTCCrabArmy : public Trick {
    COMPONENT(KTCCrabArmy, Trick)
    Ref<AudioClip> startSound, returnSound;
    void PlayReturnSound() { PlaySoundHere(returnSound); }  // called by the animation clip

  private:
    void HandleTrick() override { PlaySoundHere(startSound); }
};
DESCRIBE(KTCCrabArmy, startSound, returnSound)
.NotSaved();
METHODS(KTCCrabArmy, PlayReturnSound);

class KTCClickAnimateOnce : public Trick {
    COMPONENT(KTCClickAnimateOnce, Trick)
    Ref<AudioClip> onSound;
    float onSoundVolume = 1;

  private:
    void HandleTrick() override { PlaySound(onSound, onSoundVolume); }
};
DESCRIBE(KTCClickAnimateOnce, onSound, onSoundVolume)
.NotSaved();

// A torch, which burns from the start.
class KTCTorch : public SwitchedProp {
    COMPONENT(KTCTorch, SwitchedProp)

    void Start() override {
        isOn = true;
        whileOn = {.seen = {}, .hidden = {}, .sound = {}, .effect = Below<KTEInstantiateParticleSystem>()};
        Super::Start();
    }

    void HandleTap() override {
        Switch(!isOn);
        PlaySound(isOn ? onSound : offSound);  // equally loud, wherever the torch stands
    }
};
DESCRIBE(KTCTorch, onSound, offSound)
.NotSaved();

// A radio with music, flying notes and dancers.
class KTCIslandRadio : public SwitchedProp {
    COMPONENT(KTCIslandRadio, SwitchedProp)
    Ref<AudioClip> music;

    void Start() override {
        whileOn.sound = LoopSound(music, 0.5f);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (Ref<KTEInstantiateParticleSystem> notes : gameObject->AllBelow<KTEInstantiateParticleSystem>())
            Effect(notes).PlayOrStop(on);
        for (auto* dancer : gameObject->AllBelow<KTEObjectAnimation>())
            on ? dancer->PlayTheAnimation() : (dancer->StopAnimation(), dancer->ResetAnimation());
    }
};
DESCRIBE(KTCIslandRadio, isOn, music)
.NotSaved();

class KTCPlayParticleEffectAndRandomSound : public KTBehaviour {
    COMPONENT(KTCPlayParticleEffectAndRandomSound, KTBehaviour)
    std::vector<Ref<AudioClip>> bubbleSounds;

    void Start() override { Listen(Below<KTClickableObject>()->OnPointerUp, &Self::HandleOnPointerUp); }

  private:
    void HandleOnPointerUp() {
        Effect bubbles = Below<KTEInstantiateParticleSystem>();
        if (bubbles.IsPlaying()) return;
        bubbles.Play();
        PlaySoundHere(OneOf(bubbleSounds));
    }
};
DESCRIBE(KTCPlayParticleEffectAndRandomSound, bubbleSounds)
.NotSaved();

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

    void Anim_onEndAnimReached() { lock.Open(); }
    TouchLock lock;
};
DESCRIBE(KTCBeachCoralAnimation)
.NotSaved();

class KTCBeachFan : public SwitchedProp {
    COMPONENT(KTCBeachFan, SwitchedProp)
    Ref<AudioClip> turnOnOffSound, spinningSound;

    void Start() override {
        whileOn.sound = LoopSound(spinningSound);
        Super::Start();
    }

    void WhenLoaded() override { Switch(Get<KTEObjectAnimation>()->isPlaying); }  // the blades are saved, isOn isn't
    void HandleTap() override {
        Super::HandleTap();
        PlaySoundHere(turnOnOffSound);
        auto blades = Get<KTEObjectAnimation>();
        isOn ? blades->PlayTheAnimation() : (blades->StopAnimation(), blades->ResetAnimation());
    }
};
DESCRIBE(KTCBeachFan, turnOnOffSound, spinningSound)
.NotSaved();

// A mermaid. She sings after a tap, and once by herself when the player has come and doesn't tap her.
class KTCBeachMermaid : public KTBehaviour {
    COMPONENT(KTCBeachMermaid, KTBehaviour)
    std::vector<Ref<AudioClip>> mermaidSong;

    void Start() override {
        singing.signs.effect = Below<KTEInstantiateParticleSystem>();
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::StartAnimation);
    }

    void RoomShown(bool shown) override {
        CancelAfter(&Self::StartAnimation);
        if (shown) After(10, &Self::StartAnimation);
    }

  private:
    void StartAnimation() {
        CancelAfter(&Self::StartAnimation);
        if (singing) return;
        singing.Begin(this, 5, &Self::StopAnimation);
        singing.lock.Close(this);
        Get<KTEObjectAnimation>()->PlayTheAnimation();
        PlaySoundHere(OneOf(mermaidSong), 0.4f);
    }

    void StopAnimation() { PutAtStart(Get<KTEObjectAnimation>()); }
    Work singing;
};
DESCRIBE(KTCBeachMermaid, mermaidSong)
.NotSaved();

// A pole with several flags. After a tap the next flag goes up while the last one comes down.
class KTCBeachFlag : public KTBehaviour {
    COMPONENT(KTCBeachFlag, KTBehaviour)
    std::vector<Ref<GameObject>> flags;
    int flagIndex = 0;                       // the flag that is up
    float topPos = 1.7f, bottomPos = -1.5f;  // heights

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleOnPointerUp); }
    void WhenLoaded() override {  // the saved flags tell which one is up
        for (size_t i = 0; i < flags.size(); ++i)
            if (flags[i]->transform->LocalPosition().y > (topPos + bottomPos) / 2) flagIndex = int(i);
        ShowFlag();
    }

    void BeforeSave() override { ShowFlag(); }

  private:
    void HandleOnPointerUp() {
        if (flags.size() > 1) Hoist(flagIndex, false);
        flagIndex = (flagIndex + 1) % int(flags.size());
        Hoist(flagIndex, true);
    }

    void ShowFlag() {  // at once
        for (size_t i = 0; i < flags.size(); ++i) {
            bool isUp = int(i) == flagIndex;
            auto* flag = flags[i]->transform;
            Settle(flag, OnlyY(isUp ? topPos : bottomPos));
            flag->SetLocalScale(isUp ? Vector3(1, 1, 1) : Vector3());
        }
    }

    void Hoist(int number, bool up) {
        auto& flag = flags[size_t(number)];
        Tween::MoveTo(flag, OnlyY(up ? topPos : bottomPos), 2).Local().Ease(Ease::Linear);
        Tween::ScaleTo(flag, up ? Vector3(1, 1, 1) : Vector3(), 2).Ease(Ease::Linear);
    }
};
DESCRIBE(KTCBeachFlag, flags, flagIndex, topPos, bottomPos)
.NotSaved();

}  // namespace
