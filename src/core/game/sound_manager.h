#pragma once
#include <unordered_map>

#include "core/basics/drop_sound.h"
#include "core/game/audio_controller.h"
#include "core/game/singletons.h"

// For example: sounds->Play(ring, 0.5f, {.isLoop = true, .source = phone->transform})
struct SoundOptions {
    float delay = 0;  // in seconds
    bool isLoop = false;
    Transform* source = nullptr;  // where the sound comes from; null: it is equally loud everywhere
    bool is3D = source;           // whether its place counts
    float distance = 1;           // up to this distance from its place, it has its full volume
    // Fade for a second. One of them alone ignores the delay, and both together mean no fade.
    bool fadeIn = false, fadeOut = false;
};

// Plays all sounds of the game except its music. Each clip has a pool of controllers. The pool has as many controllers
// as the clip needed at the same time.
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
    List<DropData> dropSounds;
    List<SoundData> consumingSounds, giftSounds;
    List<Ref<KTAudioController>> lockZToCamera;

    // Returns the playing controller, or null without a clip.
    Ref<KTAudioController> Play(Ref<AudioClip> clip, float volume = 1, const SoundOptions& options = {});
    // Sounds of the tables above, for example what a thing of that kind sounds like when it lands. A negative volume
    // means the one in the table.
    Ref<KTAudioController> Play(GeneralDropSoundClipsType type, float volume = -1, const SoundOptions& options = {});
    Ref<KTAudioController> Play(GeneralConsumingSound type, float volume = -1, const SoundOptions& options = {});
    void PlayGiftSound(std::string_view name);
    // A controller that doesn't play yet. Until it plays, the next caller gets the same controller. Of the options, the
    // delay and the fades don't count.
    Ref<KTAudioController> Get(Ref<AudioClip> clip, float volume, const SoundOptions& options);
    Ref<KTAudioController> Get(Ref<AudioClip> clip, float volume = 1, Transform* source = nullptr) {
        return Get(std::move(clip), volume, SoundOptions{.source = source});
    }
    // The same, for a sound at a place. It continues there, even when the thing that made it is destroyed.
    Ref<KTAudioController> GetAt(Vector2 position, Ref<AudioClip> clip, float volume = 1);
    // For the caller to keep: a locked one never returns to the pool.
    Ref<KTAudioController> AllocForCustomUse(Ref<AudioClip> clip, bool lockController, bool is3D = false,
                                             Transform* target = nullptr);

    bool IsControllerWithIDPlaying(const AudioClip* clip, int ID);
    void StopControllerWithIDPlaying(const AudioClip* clip, int ID);
    const DropData* GetDropData(GeneralDropSoundClipsType type) const;
    static const SoundData* GetFoodSoundData(const List<SoundData>& sounds,
                                             std::string_view name);  // a random one with that name
    Ref<AudioListener> Listener();

    void HandleAwake() override;
    void HandleStart() override;
    void HandleLateUpdate() override;

  private:
    List<Ref<KTAudioController>>& Pool(const AudioClip* clip);
    KTAudioController& GetFreeController(const Ref<AudioClip>& clip);
    void PlaceAt(KTAudioController& controller, Transform* source, float maxDistance, float distance = 1);
    void PlayMainSound();

    Ref<AudioListener> listener;
    std::unordered_map<int, List<Ref<KTAudioController>>> controllers;  // by the clip's instance
};
