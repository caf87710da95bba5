#include "core/game/singletons.h"
#include "engine/math/random.h"
#include "locations/preschool/pictures.h"

// A nest. When four eggs have been hatched, the mother celebrates, and the flowers around her open; some time later
// there are new eggs.
namespace {

// A flower beside the nest. It opens for some seconds.
class KTCPreschoolFlower : public KTBehaviour {
    COMPONENT(KTCPreschoolFlower, KTBehaviour)
    Pictures frames;  // from closed to open
    float animationSpeed = 0.1f;

    void Start() override { ShowFirst(this, frames); }  // it may have been saved half open
    void TriggerBlossom(float timer) {
        StopAllRoutines();
        StartRoutine(Blossom(timer));
    }

  private:
    Routine Blossom(float timer) {
        double closes = Time::Now() + timer;
        co_await PlaySlowly(frames);
        co_await Seconds(std::max(0.f, float(closes - Time::Now())));
        co_await PlaySlowly(Pictures(frames.rbegin(), frames.rend()));
    }

    Routine PlaySlowly(Pictures pictures) {
        for (auto& picture : pictures) {
            co_await Seconds(Random::Range(0, 0.5f));  // so that each flower opens in its own way
            Get<SpriteRenderer>()->SetSprite(picture);
            co_await Seconds(animationSpeed);
        }
    }
};
DESCRIBE(KTCPreschoolFlower, frames, animationSpeed).NotSaved();
METHODS(KTCPreschoolFlower, TriggerBlossom);

// The mother. She counts the hatched eggs.
class KTCPreschoolMotherBird : public MonoSingleton<KTCPreschoolMotherBird> {
    COMPONENT(KTCPreschoolMotherBird, MonoSingleton<KTCPreschoolMotherBird>)
    Ref<Transform> decorations, eggs;  // the parents of the flowers, and of the eggs
    Pictures frames;                   // of the happy bird
    Ref<AudioClip> soundOnAllEggsHatch;
    float despawnTime = 10;  // seconds until there are new eggs
    float animationSpeed = 0.1f;

    void Start() override {
        DestroyIfSecond();
        StartBlinking();
    }

    void WhenPaused() override { eggsHatched = 0; }  // each egg is whole again
    void BeforeSave() override {
        if (celebrating) ShowFirst(this, frames);
    }

    void EggHatched();
    void Blossom();  // celebrates

  private:
    static constexpr int kEggs = 4;

    void StartBlinking() {
        if (auto eye = ClosedEye(this)) eye->SetEnabled(false);
        blinking = StartRoutine(Blink(ClosedEye(this)));
    }

    Routine PlayAnim() {
        blinking.Stop();
        if (auto eye = ClosedEye(this)) eye->SetEnabled(false);
        for (auto order : {PlayOrder::Forwards, PlayOrder::Backwards})
            co_await PlayPictures(Get<SpriteRenderer>(), frames, animationSpeed, order);
        StartBlinking();
    }

    int eggsHatched = 0;
    RoutineHandle blinking, celebrating;
};
DESCRIBE(KTCPreschoolMotherBird, decorations, eggs, frames, soundOnAllEggsHatch, despawnTime, animationSpeed)
    .NotSaved();
METHODS(KTCPreschoolMotherBird, EggHatched, Blossom);

// An egg. A tap hatches it, and then its chick looks out.
class KTCPreschoolEgg : public KTInteractive {
    COMPONENT(KTCPreschoolEgg, KTInteractive)
    Pictures frames;  // from the whole egg to the chick
    float animationSpeed = 0.1f;
    Ref<AudioClip> sound;
    float activateIn = 0;  // seconds until the egg is there

    void Start() override { ResetEgg(); }
    void WhenPaused() override { ResetEgg(); }
    void OnPointerDown(Vector2) override {
        if (!clickable) return;
        clickable = false;
        StartRoutine(Hatch());
    }

    void Despawn(float timer) { Postpone(timer, &Self::ResetEgg); }  // in so many seconds it is whole again

  private:
    Routine Hatch() {
        PlaySound(sound);
        co_await PlayPictures(Get<SpriteRenderer>(), frames, animationSpeed);
        if (auto& mother = KTCPreschoolMotherBird::Instance()) mother->EggHatched();
        co_await Blink(ClosedEye(this));
    }

    void ResetEgg() {
        StopAllRoutines();
        CancelAfter(&Self::ResetEgg);
        clickable = false;
        ShowFirst(this, frames);
        Get<SpriteRenderer>()->SetEnabled(false);
        if (auto eye = ClosedEye(this)) eye->SetEnabled(false);
        Postpone(activateIn, &Self::Spawn);
    }

    void Spawn() {
        Get<SpriteRenderer>()->SetEnabled(true);
        clickable = true;
    }

    bool clickable = false;
};
DESCRIBE(KTCPreschoolEgg, frames, animationSpeed, sound, activateIn).NotSaved();
METHODS(KTCPreschoolEgg, Despawn);

void KTCPreschoolMotherBird::EggHatched() {
    if (++eggsHatched < kEggs) return;
    eggsHatched = 0;
    Blossom();
}

void KTCPreschoolMotherBird::Blossom() {
    celebrating = StartRoutine(PlayAnim());
    PlaySound(soundOnAllEggsHatch);
    if (decorations)
        for (auto* flower : decorations->gameObject->AllWithin<KTCPreschoolFlower>())
            flower->TriggerBlossom(despawnTime);
    if (eggs)
        for (auto* egg : eggs->gameObject->AllWithin<KTCPreschoolEgg>()) egg->Despawn(despawnTime);
}

}  // namespace
