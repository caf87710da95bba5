#pragma once
#include "core/game/general_game_manager.h"
#include "engine/audio/audio.h"

class DynamicAtlass;
class RuntimeResourceBase;

// A room of the town, on the root of the room's objects. While the camera is there, the room plays its music and keeps
// its pictures in memory.
class KTRoom : public KTBehaviour {
    COMPONENT(KTRoom, KTBehaviour)

    static const List<KTRoom*>& rooms();  // the enabled ones, in the order of enabling
    static List<KTRoom*> All();           // also those that are switched on only later in the game

    // The room's music: clips along the room's width, from left to right. Between two clips, one fades into the other.
    struct BackgroundAudioInterpolation {
        RECORD(BackgroundAudioInterpolation)
        struct AudioInterpolateData {
            RECORD(AudioInterpolateData)
            Ref<AudioClip> clip;
            float start = 0, end = 1;  // parts of the room's width

            // 0 inside of the clip's range, otherwise the distance before it (negative) or behind it (positive).
            float IsInRange(float value) const {
                if (value < start) return value - start;
                return value > end ? value - end : 0;
            }
        };
        float volumeMultiplier = 1;
        List<AudioInterpolateData> soundData;

        float Volume() const { return volumeMultiplier; }
        void SetVolume(float volume) { volumeMultiplier = Clamp01(volume); }
        void UpdateSounds(AudioSource& firstSource, AudioSource& secondSource, float position) const;  // 0 to 1
    };

    RoomInformations RoomTag;       // its entry in the table of rooms
    RoomInformations PreviousRoom;  // where the back key leads
    Ref<GameObject> SaveHierarchy;  // the part of the room that is saved
    BackgroundAudioInterpolation backgroundAudioInterpolation;

    const std::string& Name() const;  // the object's name, unless RoomTag has one
    void UpdateBackgroundMusic(float percent);
    bool Mute() const;
    void SetMute(bool mute);
    bool IsInThisRoom(const RoomInformations* room = nullptr) const;  // null: whether the camera is in this room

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

    bool isShown = false;  // the last value that the room's scripts got in OnRoomShownOrHidden
    Ref<AudioSource> sourceOne, sourceTwo;
    std::shared_ptr<DynamicAtlass> dynamicAtlass;
    List<Ref<RuntimeResourceBase>> resources;
};
