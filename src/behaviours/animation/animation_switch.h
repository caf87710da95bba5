#pragma once
#include "behaviours/animation/clip_commands.h"
#include "core/game/general_game_manager.h"
#include "engine/animate/animator.h"

class KTCMallAnim;

// Where the camera stands when the player comes to startRoom while the animation runs.
struct IsPlayingRoomState {
    RECORD(IsPlayingRoomState)
    Ref<KTCMallAnim> animation;
    RoomInformations startRoom;
    Vector3 cameraPosition;
    bool ignoreStartRoom = true;

    void GoToStartRoom() const;
};

// A carousel, a lever, a big wheel: an animator that goes between rest and one other state. A tap on the activator, or
// a thing put into it, starts and stops it. It can rest while the player is elsewhere.
class KTCMallAnim : public ClipCommands {
    COMPONENT(KTCMallAnim, ClipCommands)

    enum class OnRoomChangeAction { Stop, DoNothing };
    enum class ActivatorChangeAction { Stop, Pause, DoNothing };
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
    static constexpr float kUnknownSpeed = -2147483648.f;  // saved towns hold this number

    Delegate OnPlayAnimation;  // called when any state but the default one starts

    RComponent rAnim;
    Ref<Animator> anim;  // the animator of rAnim, unless set
    std::string interactiveState = "Interactive", defaultState = "Default";
    bool disableOnInteractive = false;  // a running interactive state can't be started again
    RoomInformations room;              // the room of the animation
    OnRoomChangeAction inOtherRoomAction{};
    bool loop = true;  // each tap starts or stops the animation; without loop, inOtherRoomAction is ignored
    RGameObject rActivator;
    Ref<GameObject> activator;
    ActivatorChangeAction activatorEffect{};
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
    // Active means that the animation runs, not that it can be used. Enable puts it to rest, so that the next tap
    // starts it. Disable only marks it as running, so that the next tap stops it.
    void Enable();
    void Disable() { SetIsActive(true); }
    void PauseAnimator();
    void UnPauseAnimator(const std::string& state = "none");  // and plays this state; "": the interactive one
    void SetAnimatorSpeed(float speed);
    void ResetAnimatorSpeed();
    float GetCurrentStateLength() const { return anim ? anim->StateLength() : 0; }  // seconds
    void SetInteractiveState(std::string state) { interactiveState = std::move(state); }
    void TriggerJump() { isJumpTriggered = true; }
    void CancelJump() { isJumpTriggered = false; }
    void JumpCheck(float normalizedTime);
    void SetActivatorColliders();                           // switches enabled ones off, and disabled ones on
    void SetStartRoomCameraPosition(std::string position);  // "x y z"
    void SetIgnoreStartRoom(int ignore) { isPlayingStartRoom.ignoreStartRoom = ignore == 1; }

    float defaultAnimatorSpeed() const { return _defaultAnimatorSpeed; }
    bool isPaused() const { return _isPaused; }
    bool isActive() const { return _isActive; }  // it runs, or starts again when the player comes back

    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override;
    void OnDisable() override { isInteractiveStatePlaying = isDefaultStatePlaying = false; }

    // ---- Partners call these.
    float GetAnimatorSpeed() const { return anim ? anim->Speed() : kUnknownSpeed; }
    float currentAnimatorSpeed() const { return _currentAnimatorSpeed; }
    bool IsInteractiveStatePlaying() const { return isInteractiveStatePlaying; }
    bool IsDefaultStatePlaying() const { return isDefaultStatePlaying; }

  private:
    void SetIsActive(bool on);
    Routine MarkWhilePlaying(bool KTCMallAnim::*mark);  // sets the mark until the state has ended
    void HandleTapped();
    void HandleReceived();
    void HandleRemoved();
    void HandleRoomChanged(RoomInformations* newRoom);

    bool _isPaused = false, isInteractiveStatePlaying = false, isDefaultStatePlaying = false;
};
