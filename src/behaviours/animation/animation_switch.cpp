#include "behaviours/animation/animation_switch.h"

#include <sstream>

#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/math/random.h"

DESCRIBE(IsPlayingRoomState, animation, startRoom, cameraPosition, ignoreStartRoom);
DESCRIBE(KTCMallAnim::OnPlay, playSounds);
DESCRIBE(KTCMallAnim::OnStop, stopSounds);
DESCRIBE(KTCMallAnim::OnPause, stopSounds);
DESCRIBE(KTCMallAnim::OnUnPause, playSounds);
ENUM(KTCMallAnim::OnRoomChangeAction, Stop, DoNothing)
ENUM(KTCMallAnim::ActivatorChangeAction, Stop, Pause, DoNothing)
ENUM(KTCMallAnim::SoundHandling, play_stop, pause_unpause, mute_unmute)
DESCRIBE(KTCMallAnim, rAnim, anim, interactiveState, defaultState, disableOnInteractive, room, inOtherRoomAction, loop,
         rActivator, activator, activatorEffect, particleSystems, soundHandling, sounds, spriteRenderers, rGameObjects,
         onPlay, onStop, onPause, onUnPause, _isActive, isJumpTriggered, isPlayingStartRoom, synchronize,
         _defaultAnimatorSpeed, _currentAnimatorSpeed, resetBeforeSave);
METHODS(KTCMallAnim, Play, PlayInteractiveState, PlayDefaultState, Stop, ResetAnimation, Enable, Disable, PauseAnimator,
        SetAnimatorSpeed, ResetAnimatorSpeed, SetInteractiveState, TriggerJump, CancelJump, JumpCheck, DropAllObject,
        GoToRoom, PlayParticleSystem, StopParticleSystem, PlaySoundManager, StopSoundManager, PlayAllSoundManager,
        StopAllSoundManager, PlayRandomSoundManager, SetActivatorColliders, SetCameraPosition,
        SetStartRoomCameraPosition, SetIgnoreStartRoom, SetGameobjectActiveTrue, SetGameobjectActiveFalse,
        SetSortingGroup, SetSortingGroups, SetSortingGroupRecursiveRelative, SetSortingGroupsRecursiveRelative);

// Reads three numbers with blanks between them. Missing ones are 0.
template <class T>
static std::array<T, 3> Numbers(const std::string& text) {
    std::istringstream stream(text);
    stream.imbue(std::locale::classic());
    std::array<T, 3> numbers{};
    for (T& number : numbers) stream >> number;
    return numbers;
}

static void PutCamera(Vector3 position) { KTGameManager::Instance()->gameCamera->transform->SetPosition(position); }

void IsPlayingRoomState::GoToStartRoom() const {
    if (!ignoreStartRoom && animation && animation->isActive()) PutCamera(cameraPosition);
}

void KTCMallAnim::Start() {
    if (!anim) anim = rAnim.GetTarget<Animator>();
    if (!anim) return;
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
    if (!socket->Below<KTDraggableObject>()) SetIsActive(false);
    Listen(socket->OnReceivedObject, &Self::HandleReceived);
    Listen(socket->OnRemovedObject, &Self::HandleRemoved);
    Listen(socket->OnDiscardObject, &Self::HandleRemoved);
}

void KTCMallAnim::BeforeSave() {
    if (resetBeforeSave) PlayDefaultState();
}

void KTCMallAnim::SetIsActive(bool on) {
    _isActive = on;
    if (synchronize)
        for (auto* part : gameObject->GetAll<KTCMallAnim>()) part->_isActive = on;
}

// ---------------------------------------------------------------------------------------------------- playing

void KTCMallAnim::Play(std::string state) {
    if (!anim || (state == interactiveState && disableOnInteractive && isInteractiveStatePlaying)) return;
    bool isRest = state == defaultState;
    if (_isPaused || !isRest) UnPauseAnimator();
    anim->Play(state);
    isJumpTriggered = false;
    SetIsActive(!isRest);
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
    anim->SetSpeed(0);
    _isPaused = true;
    if (onPause.stopSounds) StopAllSoundManager();
}

void KTCMallAnim::UnPauseAnimator() {
    if (!anim) return;
    anim->SetSpeed(_currentAnimatorSpeed);
    _isPaused = false;
    if (onUnPause.playSounds) PlayAllSoundManager();
}

void KTCMallAnim::BeginAnew() {
    UnPauseAnimator();
    PlayInteractiveState();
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
    isJumpTriggered = false;
    anim->Play(interactiveState, normalizedTime);
}

// ------------------------------------------------------------------------------------- what starts and stops it

void KTCMallAnim::HandleTapped() {
    if (loop) {
        SetIsActive(!_isActive);
        if (activatorEffect != ActivatorChangeAction::Pause)
            Play(_isActive ? interactiveState : defaultState);
        else if (_isPaused)
            BeginAnew();
        else
            PauseAnimator();
        return;
    }
    if (activatorEffect == ActivatorChangeAction::Pause)
        BeginAnew();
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
        BeginAnew();
    else
        PlayInteractiveState();
}

void KTCMallAnim::HandleRemoved() {
    if (!_isActive) return;
    if (activatorEffect == ActivatorChangeAction::Stop) PlayDefaultState();
    if (activatorEffect == ActivatorChangeAction::Pause) PauseAnimator();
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

// ------------------------------------------------------------------------------------------- what clips call

bool KTCMallAnim::IsIndex(int index, size_t count, const char* operation, const char* list) const {
    if (index >= 0 && index < int(count)) return true;
    LogInfo(Describe() + " : " + operation + " (int index) index parameter is " +
            (index < 0 ? "less than 0!" : "equal or larger than " + std::string(list) + " array length!"));
    return false;
}

void KTCMallAnim::DropAllObject() { KTCameraManager::Instance()->DropAllObjects(); }
void KTCMallAnim::GoToRoom(std::string name) { KTCameraManager::Instance()->GoToRoom(name); }

void KTCMallAnim::PlayParticleSystem(int index) {
    if (IsIndex(index, particleSystems.size(), "PlayParticleSystem", "particle systems"))
        particleSystems[index]->Play();
}
void KTCMallAnim::StopParticleSystem(int index) {
    if (IsIndex(index, particleSystems.size(), "StopParticleSystem", "particle systems"))
        particleSystems[index]->Stop();
}

void KTCMallAnim::PlaySoundManager(int index) {
    if (index < 0 || index >= int(sounds.size())) return;
    auto& sound = sounds[index];
    switch (soundHandling) {
        case SoundHandling::play_stop: sound->Play(); break;
        case SoundHandling::pause_unpause: sound->UnPause(true); break;
        case SoundHandling::mute_unmute: sound->UnMute(true); break;
    }
}
void KTCMallAnim::StopSoundManager(int index) {
    if (!IsIndex(index, sounds.size(), "StopSoundManager", "KTCMallSoundManager")) return;
    auto& sound = sounds[index];
    switch (soundHandling) {
        case SoundHandling::play_stop: sound->Stop(); break;
        case SoundHandling::pause_unpause: sound->Pause(); break;
        case SoundHandling::mute_unmute: sound->Mute(); break;
    }
}
void KTCMallAnim::PlayAllSoundManager() {
    for (int i = 0; i < int(sounds.size()); ++i) PlaySoundManager(i);
}
void KTCMallAnim::StopAllSoundManager() {
    for (int i = 0; i < int(sounds.size()); ++i) StopSoundManager(i);
}
void KTCMallAnim::PlayRandomSoundManager() {
    if (!sounds.empty()) PlaySoundManager(Random::Below(int(sounds.size())));
}

void KTCMallAnim::SetActivatorColliders() {
    if (!activator) return;
    for (auto* collider : activator->AllBelow<Collider2D>(Inactive::Include))
        collider->SetEnabled(!collider->Enabled());
}

void KTCMallAnim::SetCameraPosition(std::string position) {
    auto [x, y, z] = Numbers<float>(position);
    PutCamera({x, y, z});
}
void KTCMallAnim::SetStartRoomCameraPosition(std::string position) {
    auto [x, y, z] = Numbers<float>(position);
    isPlayingStartRoom.cameraPosition = {x, y, z};
}

void KTCMallAnim::SetGameobjectActive(int index, bool on) {
    const char* operation = on ? "SetGameobjectActiveTrue" : "SetGameobjectActiveFalse";
    if (!IsIndex(index, rGameObjects.size(), operation, "RGameobjects")) return;
    if (auto object = rGameObjects[index].Target())
        object->SetActive(on);
    else
        LogInfo(Describe() + " : " + operation + " rGameobjects[" + std::to_string(index) + "] is null!");
}

void KTCMallAnim::SetSortingGroup(std::string indexAndOrder) {
    auto [index, order, ignored] = Numbers<int>(indexAndOrder);
    SetOrder(size_t(index), order, false);
}
void KTCMallAnim::SetSortingGroups(int order) {
    for (size_t i = 0; i < spriteRenderers.size(); ++i) SetOrder(i, order, false);
}
void KTCMallAnim::SetSortingGroupRecursiveRelative(std::string indexAndOrder) {
    auto [index, order, ignored] = Numbers<int>(indexAndOrder);
    SetOrder(size_t(index), order, true);
}
void KTCMallAnim::SetSortingGroupsRecursiveRelative(int order) {
    for (size_t i = 0; i < spriteRenderers.size(); ++i) SetOrder(i, order, true);
}
void KTCMallAnim::SetOrder(size_t index, int order, bool withChildren) {
    if (index >= spriteRenderers.size() || !spriteRenderers[index]) return;
    auto& renderer = spriteRenderers[index];
    int difference = order - renderer->SortingOrder();
    renderer->SetSortingOrder(order);
    if (!withChildren) return;
    for (auto* child : renderer->transform->Children()) {
        if (auto picture = child->gameObject->Get<SpriteRenderer>())
            picture->SetSortingOrder(picture->SortingOrder() + difference);
        if (auto group = child->gameObject->Get<::SortingGroup>())
            group->SetSortingOrder(group->SortingOrder() + difference);
    }
}
