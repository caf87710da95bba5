/*
 * Holds two kinds of sound: one that is turned on and off, and one that starts by itself. Both set
 * up their controller before they play, and leave Start early without one. For the first kind,
 * taps and the state restored in Start both go through HandleSound.
 */
#include "behaviours/sounds/switched_sound.h"

#include "core/game/audio_controller.h"

DESCRIBE(KTCHomeSoundController, sound, loopSound, is3D, playOnAwaker, isPlaying, clickable);
METHODS(KTCHomeSoundController, HandleSound);

void KTCHomeSoundController::Start() {
    controller = KeepSound(sound);
    if (!controller) return;
    controller.Controller()->SetLoop(loopSound);
    controller.Controller()->SetIs3D(is3D);
    controller.Controller()->Source()->playOnAwake = is3D && playOnAwaker;
    if (clickable) Listen(clickable->OnPointerDown, &Self::HandleTap);
    // If isPlaying was still true from before a restart, the clip starts here; if false, a silent
    // controller stays silent.
    HandleSound(isPlaying);
}

void KTCHomeSoundController::HandleSound(bool playSound) {
    // Compares with the real playback, not with isPlaying, so a clip that ran to its end can be
    // started again.
    if (!controller || playSound == controller.IsPlaying()) return;
    controller.PlayOrStop(playSound);
    isPlaying = playSound;
}

namespace {

// A background sound that is always heard at its place.
class KTCHomeBackgroundSound : public KTBehaviour {
    COMPONENT(KTCHomeBackgroundSound, KTBehaviour)
    Ref<AudioClip> sound;
    Ref<Transform> target;  // where it comes from; here, unless set
    float volume = 1, delay = 0;
    float minDistance = 1, maxDistance = 7;  // units: up to which it's loudest, and heard at all
    bool loop = true, is3D = true;

    void Start() override {
        auto ambience = KeepSound(sound, volume);
        auto controller = ambience.Controller();
        if (!controller) return;
        // Without a target the controller keeps the parent that it already has.
        if (target) controller->SetParent(target);
        controller->SetLoop(loop);
        controller->SetIs3D(is3D);
        controller->SetDistance(minDistance);
        controller->SetMaxDistance(maxDistance);
        ambience.Play(delay);
    }
};
DESCRIBE(KTCHomeBackgroundSound, sound, target, volume, delay, minDistance, maxDistance, loop, is3D).NotSaved();

}  // namespace
