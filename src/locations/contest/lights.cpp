#include "behaviours/toolkit/effect.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The lights and the musical stars around the stage.
namespace {

// A star. Every tap plays a note, and the seventh tap lets all stars sound.
class KTCBeautyContestClickableStar : public KTInteractive {
    COMPONENT(KTCBeautyContestClickableStar, KTInteractive)
    Delegate OnCounterReached;
    List<Ref<AudioClip>> sounds;

    void OnPointerDown(Vector2) override {
        if (++tapsSinceAllSounded < kAll) {
            PlayParticleSystem();
            return;
        }
        OnCounterReached(this);
        tapsSinceAllSounded = 0;
        PlayNote();
    }

    void PlayParticleSystem() {  // a star without sparkles is silent until all stars sound
        auto sparkles = Within<KTEInstantiateParticleSystem>();
        if (!sparkles) return;
        PlayNote();
        Effect(sparkles).Play();
        Tween::PunchScale(this, {0.2f, 0.2f, 0}, 0.4f);
    }

  private:
    static constexpr int kAll = 7;
    void PlayNote() {  // a note for each tap; the last one before the first tap
        if (!sounds.empty()) PlaySound(sounds[Wrap(tapsSinceAllSounded - 1, sounds.size())]);
    }

    int tapsSinceAllSounded = 0;
};
DESCRIBE(KTCBeautyContestClickableStar, sounds).NotSaved();
EVENTS(KTCBeautyContestClickableStar, OnCounterReached);

// The parent of the stars. It lets all of them sound when one of them was tapped seven times.
class KTCBeautyContestStageStarsManager : public KTBehaviour {
    COMPONENT(KTCBeautyContestStageStarsManager, KTBehaviour)
    void Start() override {
        for (auto* star : Stars()) Listen(star->OnCounterReached, &Self::PlayAllParticleSystems);
    }

  private:
    List<KTCBeautyContestClickableStar*> Stars() const {
        return gameObject->AllWithin<KTCBeautyContestClickableStar>();
    }

    void PlayAllParticleSystems() {
        for (auto* star : Stars()) star->PlayParticleSystem();
    }
};
DESCRIBE(KTCBeautyContestStageStarsManager).NotSaved();

// Lights that go on one after the other, or blink in turn. A tap starts the next pattern, and after the last one turns
// the lights off.
class KTCBeautyContestLightSequence : public KTInteractive {
    COMPONENT(KTCBeautyContestLightSequence, KTInteractive)
    struct SequenceValues {
        RECORD(SequenceValues)
        bool isAlternated = false;
        float frequency = -1, resetFrequency = -1;                 // seconds between lights; below 0 all at once
        float delayBeforeStart = 0.02f, delayBeforeReset = 0.02f;  // seconds; delayBeforeReset below 0: they stay on
    };
    bool toHaveOffState = true;  // the lights may be off at the start
    int startSequenceIndex = 0;  // in sequences; one more than the last: off
    bool keepsSequence = false;  // startSequenceIndex follows the taps, so that a restart changes nothing
    Ref<AudioClip> tapSound;
    float volume = 1;
    List<Ref<GameObject>> lights;
    List<SequenceValues> sequences;

    void Start() override {
        int last = int(sequences.size()) - (toHaveOffState ? 0 : 1);
        StartSequence(startSequenceIndex < 0 || startSequenceIndex > last ? 0 : startSequenceIndex);
    }

    void OnPointerDown(Vector2) override {
        if (!Get<KTDraggableObject>()) GoToNextSequence();
    }

    void OnTapped(Vector2) override {
        if (Get<KTDraggableObject>()) GoToNextSequence();
    }

  private:
    void GoToNextSequence() {
        PlaySoundHere(tapSound, volume);
        StartSequence(current >= int(sequences.size()) ? 0 : current + 1);
    }

    void StartSequence(int sequence) {
        current = sequence;
        if (keepsSequence) startSequenceIndex = sequence;
        StopAllRoutines();
        SetAll([](size_t) { return false; });
        if (sequence < int(sequences.size())) StartRoutine(YPlay(sequences[sequence]));
    }

    template <class F>
    void SetAll(F&& isOn) {
        for (size_t i = 0; i < lights.size(); ++i) SetShown(lights[i], isOn(i));
    }

    Routine YPlay(SequenceValues values) {
        for (bool even = false;; even = !even) {
            if (values.isAlternated) {
                SetAll([&](size_t i) { return (i % 2 == 0) == even; });
                co_await Seconds(std::max(values.delayBeforeReset, 0.02f));
                continue;
            }
            co_await Seconds(values.delayBeforeStart);
            for (auto& light : lights) {
                if (values.frequency >= 0) co_await Seconds(values.frequency);
                SetShown(light, true);
            }
            if (values.delayBeforeReset < 0) co_return;
            co_await Seconds(values.delayBeforeReset);
            for (auto& light : lights) {
                if (values.resetFrequency > 0) co_await Seconds(values.resetFrequency);
                SetShown(light, false);
            }
        }
    }

    int current = 0;  // the sequence that is seen
};
DESCRIBE(KTCBeautyContestLightSequence::SequenceValues, isAlternated, frequency, resetFrequency, delayBeforeStart,
         delayBeforeReset);
DESCRIBE(KTCBeautyContestLightSequence, toHaveOffState, startSequenceIndex, keepsSequence, tapSound, volume, lights,
         sequences)
    .ContentOnly({"keepsSequence"});

// A photographer's umbrella. A tap opens it. While it is open, a tap switches its light.
class KTCBeautyContestUmbrellaLight : public KTBehaviour {
    COMPONENT(KTCBeautyContestUmbrellaLight, KTBehaviour)
    Ref<KTClickableObject> lightClickable, closeClickable;
    Ref<GameObject> umbrellaLightOn, umbrellaLightOff, umbrellaClosed;
    Ref<AudioClip> openSound, closeSound, onSound, offSound;
    bool keepsOpen = false;  // after a restart it's as it was left; otherwise shut

    void Start() override {
        if (lightClickable) Listen(lightClickable->OnPointerDown, &Self::HandleLight);
        if (closeClickable) Listen(closeClickable->OnPointerDown, &Self::HandleClose);
    }

    void WhenLoaded() override {
        if (keepsOpen) {
            isOpen = umbrellaClosed && !umbrellaClosed->ActiveSelf();
            isOn = umbrellaLightOn && umbrellaLightOn->ActiveSelf();
            SetLampTouchable();
        }
        ShowUmbrella();
    }

  private:
    void HandleLight() {
        isOn = !isOn;
        PlaySoundHere(isOn ? onSound : offSound);
        ShowUmbrella();
    }

    void HandleClose() {
        isOpen = !isOpen;
        isOn = false;
        PlaySoundHere(isOpen ? openSound : closeSound);
        SetLampTouchable();
        ShowUmbrella();
    }

    void ShowUmbrella() {
        SetShown(umbrellaClosed, !isOpen);
        SetShown(umbrellaLightOn, isOpen && isOn);
        SetShown(umbrellaLightOff, isOpen && !isOn);
    }

    void SetLampTouchable() {
        if (lightClickable) lightClickable->SetCollider(isOpen);
    }

    bool isOn = false, isOpen = false;
};
DESCRIBE(KTCBeautyContestUmbrellaLight, lightClickable, closeClickable, umbrellaLightOn, umbrellaLightOff,
         umbrellaClosed, openSound, closeSound, onSound, offSound, keepsOpen)
    .NotSaved();

}  // namespace
