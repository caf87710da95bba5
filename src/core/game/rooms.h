#pragma once
#include "core/game/general_game_manager.h"
#include "engine/audio/audio.h"

class DynamicAtlass;
class RuntimeResourceBase;

// A place of the town, at the root of its objects. It plays its music and holds its pictures while the camera is there.
class KTRoom : public KTBehaviour {
    COMPONENT(KTRoom, KTBehaviour)

    static const std::vector<KTRoom*>& rooms();  // the enabled ones, in the order of enabling

    // Clips along the width of the room, from left to right; between two of them they fade into each other.
    struct BackgroundAudioInterpolation {
        RECORD(BackgroundAudioInterpolation)
        struct AudioInterpolateData {
            RECORD(AudioInterpolateData)
            Ref<AudioClip> clip;
            float start = 0, end = 1;  // parts of the room's width

            // 0 inside; how far before (negative) or behind (positive) it otherwise.
            float IsInRange(float value) const { return value < start ? value - start : value > end ? value - end : 0; }
        };
        float volumeMultiplier = 1;
        std::vector<AudioInterpolateData> soundData;

        float Volume() const { return volumeMultiplier; }
        void SetVolume(float volume) { volumeMultiplier = Clamp01(volume); }
        void UpdateSounds(AudioSource& one, AudioSource& two, float roomPositionPercentage) const;
    };

    RoomInformations RoomTag;       // its entry in the table of rooms
    RoomInformations PreviousRoom;  // where the back key leads
    Ref<GameObject> SaveHierarchy;  // what is saved of this room
    BackgroundAudioInterpolation backgroundAudioInterpolation;

    const std::string& Name() const;  // that of the object, unless RoomTag has one
    void UpdateBackgroundMusic(float percent);
    bool Mute() const;
    void SetMute(bool mute);
    bool IsInThisRoom(const RoomInformations* room = nullptr) const;  // null: the one shown

    void Awake() override;
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;
    void WhenLoaded() override { TellShown(isShown = IsInThisRoom()); }

  private:
    void TellShown(bool shown);
    void CameraMoved(float x);
    void RoomChanged(RoomInformations* room);
    DynamicAtlass& Atlass();
    void FindPictures();
    void LoadPictures();

    bool isShown = false;  // what its scripts were told last
    Ref<AudioSource> sourceOne, sourceTwo;
    std::shared_ptr<DynamicAtlass> dynamicAtlass;
    std::vector<Ref<RuntimeResourceBase>> resources;
};
