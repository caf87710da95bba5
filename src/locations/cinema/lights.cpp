#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

// Lamps, and things that move for a moment after a tap.
namespace {

// Lights that flicker after a tap, and shine steadily after the next tap.
class KTCCinemaFlickerLights : public SwitchedProp {
    COMPONENT(KTCCinemaFlickerLights, SwitchedProp)
    void Switch(bool on) override {
        Super::Switch(on);
        Get<Animator>()->Play(on ? "Start" : "Default");
    }
};
DESCRIBE(KTCCinemaFlickerLights)
.NotSaved();

// The lights of a gate, which are its first two children.
class KTCCinemaGateLights : public SwitchedProp {
    COMPONENT(KTCCinemaGateLights, SwitchedProp)
    void Start() override {
        isOn = transform->Child(0)->gameObject->ActiveSelf();  // as the light was saved
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (int light : {0, 1}) transform->Child(light)->gameObject->SetActive(on);
        Get<Animator>()->Play(on ? "Gate" : "Default");
    }
};
DESCRIBE(KTCCinemaGateLights)
.NotSaved();

class KTCCinemaLightSwitch : public SwitchedProp {
    COMPONENT(KTCCinemaLightSwitch, SwitchedProp)
    void Start() override {
        light = Below<SpriteRenderer>();
        isOn = isOn && light->Enabled();  // as the light was saved
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        light->SetEnabled(on);
    }

  protected:
    void HandleTap() override {
        Super::HandleTap();
        LockFor(0.9f);
    }

  private:
    Ref<SpriteRenderer> light;
};
DESCRIBE(KTCCinemaLightSwitch, isOn)
.NotSaved();

// A light. A tap turns its picture on or off.
class KTCCinemaLightTap : public KTBehaviour {
    COMPONENT(KTCCinemaLightTap, KTBehaviour)
    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap); }

  private:
    void HandleTap() {
        if (auto light = Get<SpriteRenderer>()) light->SetEnabled(!light->Enabled());
    }
};
DESCRIBE(KTCCinemaLightTap)
.NotSaved();

// A button. It flashes in another colour when it is pressed.
class KTCCinemaButtonPressed : public KTInteractive {
    COMPONENT(KTCCinemaButtonPressed, KTInteractive)
    Color custom = kWhite, original = kWhite;

    void OnPointerDown(Object*, Vector2) override {
        Get<SpriteRenderer>()->SetColor(custom);
        After(0.1f, &Self::OriginalColor);
    }

    void BeforeSave() override { OriginalColor(); }

  private:
    void OriginalColor() { Get<SpriteRenderer>()->SetColor(original); }
};
DESCRIBE(KTCCinemaButtonPressed, custom, original);

// The base of things that play one state of their animator to the end when they are tapped.
class TapPlay : public KTInteractive {
    COMPONENT(TapPlay, KTInteractive)
    void OnPointerDown(Object*, Vector2) override {
        if (playing) return;
        Get<Animator>()->Play(State());
        PlaySounds();
        playing.Begin(this, Length(), &Self::StopAnim);
    }

  protected:
    TapPlay() = default;
    virtual const char* State() const = 0;
    virtual float Length() const = 0;  // seconds
    virtual void PlaySounds() = 0;
    Work playing;

  private:
    void StopAnim() { Get<Animator>()->Play("Default"); }
};
DESCRIBE(TapPlay);

class KTCCinemaOwl : public TapPlay {
    COMPONENT(KTCCinemaOwl, TapPlay)
    Ref<AudioClip> onClick1, wingsClapping, onClick2;  // at a tap the owl says onClick1 or onClick2

    void Start() override { playing.signs.sound = LoopSound(wingsClapping); }

  protected:
    const char* State() const override { return "Owl"; }
    float Length() const override { return 2.2f; }
    void PlaySounds() override { PlaySoundHere(Random::Below(2) ? onClick1 : onClick2); }
};
DESCRIBE(KTCCinemaOwl, onClick1, wingsClapping, onClick2)
.NotSaved();

class KTCCinemaPictureOnTheWall : public TapPlay {
    COMPONENT(KTCCinemaPictureOnTheWall, TapPlay)
    Ref<AudioClip> sound;

  protected:
    const char* State() const override { return "Play"; }
    float Length() const override { return 2.1f; }
    void PlaySounds() override { PlaySoundHere(sound); }
};
DESCRIBE(KTCCinemaPictureOnTheWall, sound)
.NotSaved();

}  // namespace
