/*
 * Plays one clip through a controller that Start gets from the sound manager and sets up. Play and
 * Stop don't touch it directly: they drop the waiting routines and start one that first waits for
 * the delay. Without a clip or a manager ac stays empty, and the methods have nothing to play or
 * change.
 */
#include "behaviours/sounds/object_sound.h"

#include "core/game/sound_manager.h"

DESCRIBE(KTCMallSoundManager, sound, target, setSelfTarget, handleClickable, volume, volumeRoloff, minDistance,
         maxDistance, lockController, is3D, loop, interuptable, playOnStart, defaultVolume);
METHODS(KTCMallSoundManager, Play, Stop, Mute, UnMute, Pause, UnPause);

void KTCMallSoundManager::Start() {
    minDistance = std::min(minDistance, maxDistance);
    if (!target && setSelfTarget) target = transform;
    if (auto& sounds = KTSoundManager::Instance(); sound && sounds)
        ac = sounds->AllocForCustomUse(sound, lockController, is3D, target);
    if (ac) {
        ac->SetVolume(volume);
        ac->SetDistance(minDistance);
        ac->SetMaxDistance(maxDistance);
        ac->SetLoop(loop);
        ac->SetLockZToCamera(is3D);
        ac->Source()->rolloffMode = volumeRoloff;
        // A negative defaultVolume counts as not set: with volume 0.6 and defaultVolume -1, UnMute
        // later restores 0.6.
        if (defaultVolume < 0) defaultVolume = volume;
    }
    if (playOnStart) Play();
}

void KTCMallSoundManager::OnPointerDown(Vector2) {
    // Play refuses while the sound runs, so this tap stops it; with interuptable it doesn't
    // refuse, and each tap starts the sound anew.
    if (handleClickable && !Play()) Stop();
}

bool KTCMallSoundManager::Play(float delay) {
    // A refused Play returns before the routines are dropped, so a waiting Stop still takes place.
    if (IsPlaying() && !interuptable) return false;
    StopAllRoutines();
    StartRoutine(YPlay(delay));
    return true;
}

void KTCMallSoundManager::Stop(float delay) {
    StopAllRoutines();
    StartRoutine(YStop(delay));
}

Routine KTCMallSoundManager::YPlay(float delay) {
    co_await Seconds(delay);
    if (ac) ac->Play();
}

Routine KTCMallSoundManager::YStop(float delay) {
    co_await Seconds(delay);
    if (ac) ac->Stop();
}

bool KTCMallSoundManager::IsPlaying() const { return ac && ac->IsPlaying(); }

void KTCMallSoundManager::Mute() {
    if (ac) ac->SetVolume(0);
}

void KTCMallSoundManager::UnMute(bool playSound) {
    if (!ac) return;
    ac->SetVolume(defaultVolume);
    if (playSound) Play();
}

void KTCMallSoundManager::Pause() {
    if (ac) ac->Source()->Pause();
}

void KTCMallSoundManager::UnPause(bool playSound) {
    if (!ac) return;
    ac->Source()->UnPause();
    // If the sound has resumed, this restarts it only with interuptable.
    if (playSound) Play();
}
