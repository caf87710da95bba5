#pragma once
#include "behaviours/sounds/object_sound.h"
#include "core/game/general_game_manager.h"
#include "engine/animate/animator.h"
#include "engine/particles/particle_system.h"

class KTCMallAnim;

// Where the camera stands when the player comes to a room in which an animation runs.
struct IsPlayingRoomState {
    RECORD(IsPlayingRoomState)
    Ref<KTCMallAnim> animation;
    RoomInformations startRoom;
    Vector3 cameraPosition;
    bool ignoreStartRoom = true;

    void GoToStartRoom() const;
};

// A carousel, a lever, a big wheel: an animator that goes between rest and one other state. A tap on the activator, or
// a thing put into it, starts and stops it. It can rest while the player is elsewhere. Clips call the METHODS.
class KTCMallAnim : public KTBehaviour {
    COMPONENT(KTCMallAnim, KTBehaviour)

    enum class OnRoomChangeAction { Stop, DoNothing };
    enum class ActivatorChangeAction { Stop, Pause, DoNothing };
    enum class SoundHandling { play_stop, pause_unpause, mute_unmute };
    struct OnPlay {
        RECORD(OnPlay)
        bool playSounds = false;
    };
    struct OnStop {
        RECORD(OnStop)
        bool stopSounds = false;
    };
    struct OnPause {
        RECORD(OnPause)
        bool stopSounds = false;
    };
    struct OnUnPause {
        RECORD(OnUnPause)
        bool playSounds = false;
    };
    static constexpr float kUnknownSpeed = -2147483648.f;

    Delegate OnPlayAnimation;  // called when any state but the default one starts

    RComponent rAnim;
    Ref<Animator> anim;  // the animator of rAnim, unless set
    std::string interactiveState = "Interactive", defaultState = "Default";
    bool disableOnInteractive = false;  // a running interactive state can't be started again
    RoomInformations room;              // in which the animation stands
    OnRoomChangeAction inOtherRoomAction{};
    bool loop = true;  // each tap starts or stops the animation; without loop, inOtherRoomAction is ignored
    RGameObject rActivator;
    Ref<GameObject> activator;
    ActivatorChangeAction activatorEffect{};
    std::vector<Ref<ParticleSystem>> particleSystems;
    SoundHandling soundHandling{};
    std::vector<Ref<KTCMallSoundManager>> sounds;
    std::vector<Ref<SpriteRenderer>> spriteRenderers;
    std::vector<RGameObject> rGameObjects;
    OnPlay onPlay;
    OnStop onStop;
    OnPause onPause;
    OnUnPause onUnPause;
    bool _isActive = true;
    bool isJumpTriggered = false;  // the next JumpCheck jumps within the interactive state
    IsPlayingRoomState isPlayingStartRoom;
    bool synchronize = false;  // _isActive is the same for all KTCMallAnim of the object
    float _defaultAnimatorSpeed = kUnknownSpeed, _currentAnimatorSpeed = 0;
    bool resetBeforeSave = false;

    void Play(std::string state);
    void PlayInteractiveState() { Play(interactiveState); }
    void PlayDefaultState() { Play(defaultState); }
    void Stop() { PlayDefaultState(); }
    void ResetAnimation() { PlayDefaultState(); }
    void Enable();
    void Disable() { SetIsActive(true); }
    void PauseAnimator();
    void UnPauseAnimator();
    void SetAnimatorSpeed(float speed);
    float GetAnimatorSpeed() const { return anim ? anim->Speed() : kUnknownSpeed; }
    void ResetAnimatorSpeed();
    float GetCurrentStateLength() const { return anim ? anim->StateLength() : 0; }  // seconds
    void SetInteractiveState(std::string state) { interactiveState = std::move(state); }
    void TriggerJump() { isJumpTriggered = true; }
    void CancelJump() { isJumpTriggered = false; }
    void JumpCheck(float normalizedTime);
    void DropAllObject();
    void GoToRoom(std::string name);
    void PlayParticleSystem(int index);
    void StopParticleSystem(int index);
    void PlaySoundManager(int index);
    void StopSoundManager(int index);
    void PlayAllSoundManager();
    void StopAllSoundManager();
    void PlayRandomSoundManager();
    void SetActivatorColliders();  // switches enabled ones off, and disabled ones on
    void SetCameraPosition(std::string position);
    void SetStartRoomCameraPosition(std::string position);
    void SetIgnoreStartRoom(int ignore) { isPlayingStartRoom.ignoreStartRoom = ignore == 1; }
    void SetGameobjectActiveTrue(int index) { SetGameobjectActive(index, true); }
    void SetGameobjectActiveFalse(int index) { SetGameobjectActive(index, false); }
    void SetSortingGroup(std::string indexAndOrder);
    void SetSortingGroups(int order);
    void SetSortingGroupRecursiveRelative(std::string indexAndOrder);  // moves the children's orders by as much
    void SetSortingGroupsRecursiveRelative(int order);

    float defaultAnimatorSpeed() const { return _defaultAnimatorSpeed; }
    float currentAnimatorSpeed() const { return _currentAnimatorSpeed; }
    bool isPaused() const { return _isPaused; }
    bool isActive() const { return _isActive; }  // the last state played isn't the default one
    bool IsInteractiveStatePlaying() const { return isInteractiveStatePlaying; }
    bool IsDefaultStatePlaying() const { return isDefaultStatePlaying; }

    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override;

  private:
    void SetIsActive(bool on);
    void SetGameobjectActive(int index, bool on);
    void SetOrder(size_t index, int order, bool withChildren);
    // Logs a wrong index, with the names of the operation and of the list.
    bool IsIndex(int index, size_t count, const char* operation, const char* list) const;
    Routine MarkWhilePlaying(bool KTCMallAnim::*mark);  // sets the mark until the state has ended
    void BeginAnew();                                   // also when it is paused
    void HandleTapped();
    void HandleReceived();
    void HandleRemoved();
    void HandleRoomChanged(RoomInformations* newRoom);

    bool _isPaused = false, isInteractiveStatePlaying = false, isDefaultStatePlaying = false;
};
