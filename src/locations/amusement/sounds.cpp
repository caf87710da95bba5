#include "behaviours/characters/character.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/audio_controller.h"
#include "core/game/game_manager.h"
#include "core/game/sound_manager.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"

// Sounds of the park.
namespace {

// Plays one of several sounds of this object from time to time.
class KTCVimble1BackgroundSound : public KTBehaviour {
    COMPONENT(KTCVimble1BackgroundSound, KTBehaviour)
    List<Ref<AudioClip>> sounds;
    bool playOnStart = false, playRandom = false;  // both set: it plays from the start
    float distance = 5;                            // a sound is at its full volume up to there
    Vector2 interval{10, 20};                      // seconds between two, from and to

    void Start() override {
        if (playOnStart && playRandom) StartLoopRandomSound();
    }

    void StartLoopRandomSound() {
        StopLoopRandomSound();
        if (!sounds.empty()) loopRandomSound = StartRoutine(PlayNowAndThen());
    }

    void StopLoopRandomSound() { loopRandomSound.Stop(); }

  private:
    Routine PlayNowAndThen() {
        for (;;) {
            co_await Seconds(Random::Range(interval.x, interval.y));
            auto sound = PlaySoundHere(RandomOf(sounds));
            if (sound) sound->SetDistance(distance);
        }
    }

    RoutineHandle loopRandomSound;
};
DESCRIBE(KTCVimble1BackgroundSound, sounds, playOnStart, playRandom, distance, interval).NotSaved();
METHODS(KTCVimble1BackgroundSound, StartLoopRandomSound, StopLoopRandomSound);

// The base of sounds that are heard as long as their object is there.
class SoundWhileThere : public KTBehaviour {
    COMPONENT(SoundWhileThere, KTBehaviour)
    bool loop = false, is3D = false;
    Ref<Transform> parent;       // where the sound comes from; null: this object
    bool silentAtStart = false;  // plays only when the object comes, not when it is there already

    void OnEnable() override {
        bool wasThere = !KTGameManager::GameStarted() || Saving::IsLoading();
        if (wasThere && silentAtStart) return;
        auto* source = parent ? parent.get() : transform;
        controller =
            KTSoundManager::Instance()->Play(ChooseSound(), 1, {.isLoop = loop, .source = is3D ? source : nullptr});
    }

    void OnDisable() override {
        if (controller) controller->Stop();
        controller = nullptr;
    }

  protected:
    SoundWhileThere() = default;
    virtual Ref<AudioClip> ChooseSound() const = 0;

  private:
    Ref<KTAudioController> controller;
};
DESCRIBE(SoundWhileThere, loop, is3D, parent, silentAtStart);

// Always the same sound.
class KTCVimble1OnEnableSound : public SoundWhileThere {
    COMPONENT(KTCVimble1OnEnableSound, SoundWhileThere)
    Ref<AudioClip> sound;

  protected:
    Ref<AudioClip> ChooseSound() const override { return sound; }
};
DESCRIBE(KTCVimble1OnEnableSound, sound).NotSaved();

// One of several sounds, chosen anew each time.
class KTCVimble1OnEnableSounds : public SoundWhileThere {
    COMPONENT(KTCVimble1OnEnableSounds, SoundWhileThere)
    List<Ref<AudioClip>> sounds;

  protected:
    Ref<AudioClip> ChooseSound() const override { return RandomOf(sounds); }
};
DESCRIBE(KTCVimble1OnEnableSounds, sounds).NotSaved();

// The sound of a roller coaster. An empty one only rattles, and with people in it their joy is heard, too.
class KTCVimble1RollerCoasterLoopSound : public KTBehaviour {
    COMPONENT(KTCVimble1RollerCoasterLoopSound, KTBehaviour)
    List<Ref<KTSocket>> sockets;  // the seats
    Ref<KTCMallSoundManager> emptySoundManager, characterSoundManager;

    void PlaySound() {
        if (auto& sound = HasCharacter() ? characterSoundManager : emptySoundManager) sound->Play();
    }

    void StopSound() {  // stops both, because somebody may have got in or out
        for (auto& sound : {emptySoundManager, characterSoundManager})
            if (sound) sound->Stop();
    }

  private:
    bool HasCharacter() const {
        return std::ranges::any_of(sockets, [](auto& seat) {
            return seat && seat->template Within<KTECharacterController>(Inactive::Include);
        });
    }
};
DESCRIBE(KTCVimble1RollerCoasterLoopSound, sockets, emptySoundManager, characterSoundManager);
METHODS(KTCVimble1RollerCoasterLoopSound, PlaySound, StopSound);

}  // namespace
