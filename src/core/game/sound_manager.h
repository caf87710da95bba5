#pragma once
#include <unordered_map>

#include "core/game/audio_controller.h"
#include "core/game/singletons.h"
#include "core/objects/drop_sound.h"

// Every sound of the game is played through here. Each clip has a pool of controllers that grows only to the number
// of its sounds that were heard at the same time.
class KTSoundManager : public ManagerSingleton<KTSoundManager> {
    ASSET(KTSoundManager, ManagerSingleton<KTSoundManager>)

    using GeneralDropSoundClipsType = ::GeneralDropSoundClipsType;
    enum class GeneralConsumingSound : uint8_t { Default, Bite, Drink, Custom };
    struct DropData {
        RECORD(DropData)
        GeneralDropSoundClipsType type = GeneralDropSoundClipsType::Default;
        Ref<AudioClip> clip;
        float volume = 0;
    };
    struct SoundData {
        RECORD(SoundData)
        std::string name;
        Ref<AudioClip> audio;
        float volume = 1;
    };

    Ref<AudioClip> thisIsLumvik;  // the jingle at the start
    std::vector<DropData> dropSounds;
    std::vector<SoundData> consumingSounds, giftSounds;
    std::vector<Ref<KTAudioController>> lockZToCamera;

    // The playing controller, or null without a clip. Positioned sounds (is3D) come from target. Of the fades, both
    // together mean none, and one alone ignores the delay.
    Ref<KTAudioController> Play(Ref<AudioClip> clip, float volume = 1, float delay = 0, bool loop = false,
                                bool is3D = false, Transform* target = nullptr, bool fadeIn = false,
                                bool fadeOut = false, float distance = 1);
    // From the tables; a negative volume takes the table's.
    Ref<KTAudioController> Play(GeneralConsumingSound type, float volume = -1, float delay = 0, bool loop = false,
                                bool is3D = false, Transform* target = nullptr, bool fadeIn = false,
                                bool fadeOut = false, float distance = 1);
    Ref<KTAudioController> Play(GeneralDropSoundClipsType type, float volume = -1, float delay = 0, bool loop = false,
                                bool is3D = false, Transform* target = nullptr, bool fadeIn = false,
                                bool fadeOut = false, float distance = 1);
    void PlayGiftSound(std::string_view name);
    // Ready to play, but silent: until it plays, the next one who asks gets the same.
    Ref<KTAudioController> Get(Ref<AudioClip> clip, float volume = 1, bool loop = false, bool is3D = false,
                               Transform* target = nullptr, float distance = 1);
    // The same, from a place: it goes on there whatever becomes of the thing that made it.
    Ref<KTAudioController> GetAt(Vector2 place, Ref<AudioClip> clip, float volume = 1);
    // For the caller to keep: a locked one never returns to the pool.
    Ref<KTAudioController> AllocForCustomUse(Ref<AudioClip> clip, bool lockController, bool is3D = false,
                                             Transform* target = nullptr);

    bool IsControllerWithIDPlaying(const AudioClip* clip, int ID);
    void StopControllerWithIDPlaying(const AudioClip* clip, int ID);
    const DropData* GetDropData(GeneralDropSoundClipsType type) const;
    static const SoundData* GetFoodSoundData(const std::vector<SoundData>& sounds,
                                             std::string_view name);  // any of that name
    Ref<AudioListener> Listener();

    void HandleAwake() override;
    void HandleStart() override;
    void HandleLateUpdate() override;

  private:
    std::vector<Ref<KTAudioController>>& Pool(const AudioClip* clip);
    KTAudioController& FreeController(const Ref<AudioClip>& clip);
    void Place(KTAudioController& controller, Transform* target, float distance, float maxDistance);
    void PlayMainSound();

    Ref<AudioListener> listener;
    std::unordered_map<int, std::vector<Ref<KTAudioController>>> controllers;  // by the clip's instance
};
ENUM(KTSoundManager::GeneralConsumingSound, Default, Bite, Drink, Custom)
