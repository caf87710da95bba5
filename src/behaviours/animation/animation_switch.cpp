/*
 * Switches an animator between a default state and an interactive one when its activator is
 * tapped, its socket gets or loses an object, or the player changes rooms. The handlers registered
 * in WhenLoaded start states through Play, which also updates flags and sounds, while a pause only
 * sets the speed to 0. Being active, being paused and being within the first length of a state are
 * separate facts, and the handlers combine them to choose what an event does.
 */
#include "behaviours/animation/animation_switch.h"

#include "core/objects/camera_manager.h"

DESCRIBE(IsPlayingRoomState, animation, startRoom, cameraPosition, ignoreStartRoom);
DESCRIBE(KTCMallAnim::OnPlay, playSounds);
EVENTS(KTCMallAnim, OnPlayAnimation);
DESCRIBE(KTCMallAnim::OnStop, stopSounds);
DESCRIBE(KTCMallAnim::OnPause, stopSounds);
DESCRIBE(KTCMallAnim::OnUnPause, playSounds);
DESCRIBE(KTCMallAnim, rAnim, anim, interactiveState, defaultState, disableOnInteractive, room, inOtherRoomAction, loop,
         rActivator, activator, activatorEffect, particleSystems, soundHandling, sounds, spriteRenderers, rGameObjects,
         onPlay, onStop, onPause, onUnPause, _isActive, isJumpTriggered, isPlayingStartRoom, synchronize,
         _defaultAnimatorSpeed, _currentAnimatorSpeed, resetBeforeSave);
METHODS(KTCMallAnim, Play, PlayInteractiveState, PlayDefaultState, Stop, ResetAnimation, Enable, Disable, PauseAnimator,
        UnPauseAnimator, SetAnimatorSpeed, ResetAnimatorSpeed, SetInteractiveState, TriggerJump, CancelJump, JumpCheck,
        SetActivatorColliders, SetStartRoomCameraPosition, SetIgnoreStartRoom);

void IsPlayingRoomState::GoToStartRoom() const {
    if (!ignoreStartRoom && animation && animation->isActive()) PutCamera(cameraPosition);
}

void KTCMallAnim::Start() {
    if (!anim) anim = rAnim.GetTarget<Animator>();
    if (!anim) return;
    // kUnknownSpeed means that no default has been stored yet. A stored one is kept, even if the
    // animator now runs at another speed.
    if (_defaultAnimatorSpeed == kUnknownSpeed) _defaultAnimatorSpeed = anim->Speed();
    _currentAnimatorSpeed = anim->Speed();
}

void KTCMallAnim::WhenLoaded() {
    if (rActivator.IsAssigned()) activator = rActivator.Target();
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
    if (!activator) return;
    if (auto button = activator->Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandleTapped);
    auto socket = activator->Get<KTSocket>();
    if (!socket) return;
    // A socket that isn't part of a draggable thing begins inactive, so HandleRemoved ignores
    // removals until something has started the animation.
    if (!socket->Within<KTDraggableObject>()) SetIsActive(false);
    Listen(socket->OnReceivedObject, &Self::HandleReceived);
    Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    Listen(socket->OnDiscardObject, &Self::HandleRemoved);
}

void KTCMallAnim::BeforeSave() {
    if (!resetBeforeSave) return;
    LogInfo("STOP", this);
    PlayDefaultState();
}

void KTCMallAnim::SetIsActive(bool on) {
    _isActive = on;
    // Sets the flag of the others directly, so their own synchronize can't call back. Only the
    // flag is shared: their animators don't start or stop here.
    if (synchronize)
        for (auto* part : gameObject->GetAll<KTCMallAnim>()) part->_isActive = on;
}

// ---- playing

void KTCMallAnim::Play(std::string state) {
    if (!anim || (state == interactiveState && disableOnInteractive && isInteractiveStatePlaying)) return;
    bool isRest = state == defaultState;
    // UnPauseAnimator gets its default "none" here and so doesn't call Play again. Without this
    // step, a state started after a pause would stand still at speed 0.
    if (_isPaused || !isRest) UnPauseAnimator();
    anim->Play(state);
    isJumpTriggered = false;
    SetIsActive(!isRest);
    // Ends the MarkWhilePlaying of the previous state, which would otherwise clear the new mark
    // too early.
    StopAllRoutines();
    isInteractiveStatePlaying = isDefaultStatePlaying = false;  // the animation before this one is over
    StartRoutine(MarkWhilePlaying(isRest ? &Self::isDefaultStatePlaying : &Self::isInteractiveStatePlaying));
    if (isRest && onStop.stopSounds) StopAllSoundManager();
    if (isRest) return;
    if (onPlay.playSounds) PlayAllSoundManager();
    OnPlayAnimation(this);
}

Routine KTCMallAnim::MarkWhilePlaying(bool KTCMallAnim::*mark) {
    this->*mark = true;
    co_await Seconds(GetCurrentStateLength());
    this->*mark = false;
}

void KTCMallAnim::Enable() {
    PlayDefaultState();
    SetIsActive(false);
}

void KTCMallAnim::PauseAnimator() {
    if (!anim) return;
    // Goes past SetAnimatorSpeed, so that _currentAnimatorSpeed still holds the speed that
    // UnPauseAnimator brings back.
    anim->SetSpeed(0);
    _isPaused = true;
    if (onPause.stopSounds) StopAllSoundManager();
}

void KTCMallAnim::UnPauseAnimator(const std::string& state) {
    if (!anim) return;
    anim->SetSpeed(_currentAnimatorSpeed);
    _isPaused = false;
    if (onUnPause.playSounds) PlayAllSoundManager();
    if (state != "none") Play(state.empty() ? interactiveState : state);
}

void KTCMallAnim::SetAnimatorSpeed(float speed) {
    if (!anim) return;
    anim->SetSpeed(speed);
    _currentAnimatorSpeed = anim->Speed();
    _isPaused = false;
}

void KTCMallAnim::ResetAnimatorSpeed() {
    if (anim) anim->SetSpeed(_defaultAnimatorSpeed);
}

void KTCMallAnim::JumpCheck(float normalizedTime) {
    if (!anim || !isJumpTriggered) return;
    // One trigger allows one jump. The animator is called directly, so the marks, the sounds and
    // _isActive stay as they are.
    isJumpTriggered = false;
    anim->Play(interactiveState, normalizedTime);
}

// ---- what starts and stops it

void KTCMallAnim::HandleTapped() {
    if (loop) {
        // The flag is turned first and then picks the state: at rest it is false, becomes true,
        // and interactiveState plays.
        SetIsActive(!_isActive);
        if (activatorEffect != ActivatorChangeAction::Pause)
            Play(_isActive ? interactiveState : defaultState);
        else if (_isPaused)
            UnPauseAnimator(interactiveState);
        else
            PauseAnimator();
        return;
    }
    // Without loop, the Stop effect waits for the running state to end: a tap during the
    // interactive state does nothing, a tap after it plays the default state, and taps are ignored
    // again until that one is over.
    if (activatorEffect == ActivatorChangeAction::Pause)
        UnPauseAnimator(interactiveState);
    else if (activatorEffect == ActivatorChangeAction::DoNothing)
        PlayInteractiveState();
    else if (_isActive && !isInteractiveStatePlaying)
        PlayDefaultState();
    else if (!_isActive && !isDefaultStatePlaying)
        PlayInteractiveState();
}

void KTCMallAnim::HandleReceived() {
    if (loop) SetIsActive(!_isActive);
    if (activatorEffect == ActivatorChangeAction::Pause)
        UnPauseAnimator(interactiveState);
    else
        PlayInteractiveState();
}

void KTCMallAnim::HandleRemoved() {
    if (!_isActive) return;
    if (activatorEffect == ActivatorChangeAction::Stop) PlayDefaultState();
    if (activatorEffect == ActivatorChangeAction::Pause) PauseAnimator();
    // Stops the sounds whatever activatorEffect, onStop and soundHandling say.
    for (auto& sound : sounds)
        if (sound) sound->Stop();
}

void KTCMallAnim::HandleRoomChanged(RoomInformations* newRoom) {
    if (!_isActive || _isPaused) return;
    if (newRoom->RoomName == isPlayingStartRoom.startRoom.RoomName) isPlayingStartRoom.GoToStartRoom();
    if (!loop || inOtherRoomAction != OnRoomChangeAction::Stop) return;
    if (newRoom->RoomName == room.RoomName) {
        PlayInteractiveState();
        return;
    }
    PlayDefaultState();
    SetIsActive(true);  // so the animation begins again when the player comes back
}

void KTCMallAnim::SetActivatorColliders() {
    if (!activator) return;
    // Each collider flips on its own, so a mixed set stays mixed, and a second call restores it.
    for (auto* collider : activator->AllWithin<Collider2D>(Inactive::Include))
        collider->SetEnabled(!collider->Enabled());
}

void KTCMallAnim::SetStartRoomCameraPosition(std::string position) {
    isPlayingStartRoom.cameraPosition = ReadPosition(position);
}
