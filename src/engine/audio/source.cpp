/*
 * Keeps the list of sounds that a source plays: at most one begun by Play, besides the one-shots.
 * The methods edit this list, and Mixer moves the sounds on and lends them voices. A sound that is
 * taken off the list here must first give back its voice through Mixer::Silence.
 */
#include "engine/audio/mixer.h"

DESCRIBE(AudioSource, clip, mute, loop, playOnAwake, volume, pitch, panStereo, spatialBlend, minDistance, maxDistance,
         spread, dopplerLevel, rolloffMode, priority, bypassEffects, bypassListenerEffects, bypassReverbZones,
         reverbZoneMix, outputAudioMixerGroup);
METHODS(AudioSource, Play, Stop, Pause);

// Null once clip has been changed, until Play is called again.
AudioSource::Sound* AudioSource::PlayedClip() {
    for (auto& sound : sounds)
        if (!sound.isOneShot && sound.clip == clip) return &sound;
    return nullptr;
}

void AudioSource::StartSound(Sound sound) {
    if (!sound.clip || !ActiveAndEnabled()) return;
    // The delay counts from this moment.
    sound.updatedAt = Mixer::Now();
    sounds.push_back(std::move(sound));
    Mixer::Add(this);
}

void AudioSource::Play() { PlayDelayed(0); }

void AudioSource::PlayDelayed(float seconds) {
    std::erase_if(sounds, [](Sound& sound) {
        if (!sound.isOneShot) Mixer::Silence(sound);
        return !sound.isOneShot;
    });
    StartSound({.clip = clip, .delay = seconds});
}

void AudioSource::PlayOneShot(Ref<AudioClip> clip, float volume) {
    StartSound({.clip = std::move(clip), .volume = volume, .isOneShot = true});
}

void AudioSource::Stop() {
    for (auto& sound : sounds) Mixer::Silence(sound);
    // The source may stay registered; Mixer::AdvanceSounds drops it when it finds no sounds.
    sounds.clear();
}

void AudioSource::Pause() {
    // ShareVoices then takes the voices away. The positions stay, so UnPause goes on from there.
    for (auto& sound : sounds) sound.isPaused = true;
}

void AudioSource::UnPause() {
    for (auto& sound : sounds) sound.isPaused = false;
}

bool AudioSource::IsPlaying() const {
    return std::ranges::any_of(sounds,
                               [&](auto& sound) { return !sound.isPaused && (sound.isOneShot || sound.clip == clip); });
}

float AudioSource::Position() const {
    auto* sound = const_cast<AudioSource*>(this)->PlayedClip();
    return sound ? float(sound->position) : 0;
}

void AudioSource::SetPosition(float seconds) {
    auto* sound = PlayedClip();
    if (!sound) return;
    Mixer::Silence(*sound);  // the voice that it gets next begins there
    sound->position = Clamp(seconds, 0, clip->Length());
}

void AudioSource::OnEnable() {
    if (playOnAwake) Play();
}

void AudioSource::OnDisable() {
    Stop();
    Mixer::Remove(this);
}
