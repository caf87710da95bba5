#include "engine/audio/mixer.h"

DESCRIBE(AudioSource, clip, mute, loop, playOnAwake, volume, pitch, panStereo, spatialBlend, minDistance, maxDistance,
         spread, dopplerLevel, rolloffMode, priority, bypassEffects, bypassListenerEffects, bypassReverbZones,
         reverbZoneMix, outputAudioMixerGroup);
METHODS(AudioSource, Play, Stop, Pause);

AudioSource::Sound* AudioSource::Own() {
    for (auto& sound : sounds)
        if (!sound.oneShot && sound.clip == clip) return &sound;
    return nullptr;
}

void AudioSource::Begin(Sound sound) {
    if (!sound.clip || !ActiveAndEnabled()) return;
    sound.since = Mixer::Now();
    sounds.push_back(std::move(sound));
    Mixer::Add(this);
}

void AudioSource::Play() { PlayDelayed(0); }

void AudioSource::PlayDelayed(float seconds) {
    std::erase_if(sounds, [](Sound& sound) { return !sound.oneShot && (Mixer::Silence(sound), true); });
    Begin({.clip = clip, .delay = seconds});
}

void AudioSource::PlayOneShot(Ref<AudioClip> clip, float volume) {
    Begin({.clip = std::move(clip), .volume = volume, .oneShot = true});
}

void AudioSource::Stop() {
    for (auto& sound : sounds) Mixer::Silence(sound);
    sounds.clear();
}

void AudioSource::Pause() {
    for (auto& sound : sounds) sound.paused = true;
}

void AudioSource::UnPause() {
    for (auto& sound : sounds) sound.paused = false;
}

bool AudioSource::IsPlaying() const {
    return std::any_of(sounds.begin(), sounds.end(),
                       [&](auto& sound) { return !sound.paused && (sound.oneShot || sound.clip == clip); });
}

float AudioSource::Position() const {
    auto* own = const_cast<AudioSource*>(this)->Own();
    return own ? float(own->position) : 0;
}

void AudioSource::SetPosition(float seconds) {
    auto* own = Own();
    if (!own) return;
    Mixer::Silence(*own);  // the voice that it gets next begins there
    own->position = Clamp(seconds, 0, clip->Length());
}

void AudioSource::OnEnable() {
    if (playOnAwake) Play();
}

void AudioSource::OnDisable() {
    Stop();
    Mixer::Remove(this);
}
