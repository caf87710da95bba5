#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/sound_manager.h"
#include "engine/math/random.h"

// The stars in the sky.
namespace {

// Stars. Every few seconds one of them twinkles. After a tap all of them twinkle. The last one in psInstList is the
// moon, which never twinkles.
class KTCCinemaStartStartsRandomly : public KTInteractive {
    COMPONENT(KTCCinemaStartStartsRandomly, KTInteractive)
    List<Ref<KTEInstantiateParticleSystem>> psInstList;
    Ref<AudioClip> sound;
    List<Ref<ParticleSystem>> psList;

    void Start() override {
        psList.clear();
        for (size_t i = 0; i + 1 < psInstList.size(); ++i)
            if (psInstList[i]) psList.push_back(psInstList[i]->ParticleSystem());
        if (!psList.empty()) Every(2, 4, &Self::RandomFix);
    }

    void OnPointerDown(Vector2) override {
        KTSoundManager::Instance()->Play(sound, 1, {.source = transform, .distance = 0.5f});
        for (auto& star : psList) StartRoutine(Twinkle(star));
    }

  private:
    void RandomFix() { StartRoutine(Twinkle(RandomOf(psList))); }
    Routine Twinkle(Ref<ParticleSystem> star) {
        co_await Seconds(Random::Range(0.2f, 1.f));
        if (star) star->Play();
    }
};
DESCRIBE(KTCCinemaStartStartsRandomly, psInstList, sound, psList);

// A star that sparkles and sings while it is pressed.
class KTCCinemaStar : public KTInteractive {
    COMPONENT(KTCCinemaStar, KTInteractive)
    Ref<ParticleSystem> ps1, ps2;
    Ref<AudioClip> sound;
    Effect psInst, psInst2;  // they may create ps1 and ps2

    void Start() override {
        singing = LoopSound(sound);
        if (psInst.System()) ps1 = psInst.System();
        if (psInst2.System()) ps2 = psInst2.System();
    }

    void OnPointerDown(Vector2) override {
        PlaySound(sound);  // to its end, also after a short tap
        SetShining(true);
    }

    void OnPointerUp(Vector2) override { SetShining(false); }
    void OnDisable() override { SetShining(false); }

  private:
    void SetShining(bool on) {
        PlayOrStop(ps1.get(), on);
        PlayOrStop(ps2.get(), on);
        singing.PlayOrStop(on);
    }

    OwnSound singing;
};
DESCRIBE(KTCCinemaStar, ps1, ps2, sound, psInst, psInst2).NotSaved();

// A group of stars. A tap makes them sparkle once.
class KTCCinemaTapStars : public KTInteractive {
    COMPONENT(KTCCinemaTapStars, KTInteractive)
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2) override {
        Effect(Within<KTEInstantiateParticleSystem>()).Play();
        PlaySoundHere(sound);
    }
};
DESCRIBE(KTCCinemaTapStars, sound);

}  // namespace
