/*
 * Plays the sounds of the registered sources on a fixed pool of OpenAL voices. AdvanceSounds moves
 * the sounds along the clock and drops those that are over; ShareVoices then picks the most
 * important audible ones, and PlayCandidates gives them voices. A sound keeps its own position, so
 * it can lose its voice and later go on at the right place with another. Only voiceIndex links a
 * sound to its voice, so it must be reset before the voices are cleared. Without a device, the
 * same bookkeeping goes on by the game's clock.
 */
#include "engine/audio/mixer.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <chrono>
#include <future>
#include <optional>
#include <unordered_map>

#include "engine/audio/clip_data.h"
#include "engine/audio/sound_clock.h"
#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/scene/frame.h"

DESCRIBE(AudioListener);

float AudioListener::volume = 1;
bool AudioListener::pause = false;

namespace {

constexpr size_t kVoices = 32;
constexpr float kInaudible = 0.002f;
constexpr float kSpeedOfSound = 343, kJumpSpeed = 100;  // units per second; a faster object has jumped there
constexpr float kEarsBack = 5;                          // units between the ears and the scene, only for left and right
constexpr double kSilencingTime = 0.05;                 // seconds after which a silenced voice is surely quiet

// A voice of the loudspeakers, which plays one sound. It is free while it has no clip.
struct Voice {
    ALuint source = 0;
    Ref<AudioClip> clip;
    double stopTime = 0;      // of a silenced voice; 0: not silenced
    bool playsToEnd = false;  // its sound is over, but its clip rings out
};

ALCdevice* device = nullptr;
ALCcontext* context = nullptr;
double clockStart = 0;  // added to RawTime(), so that Now() doesn't jump when loudspeakers come or go
std::vector<Voice> voices;
std::vector<AudioSource*> soundingSources;
std::vector<AudioListener*> enabledListeners;
// The pointers own nothing, so a clip has to pass through Mixer::Unload before it is destroyed, or
// UnloadOldClips would read a dead one.
std::unordered_map<AudioClip*, double> loadedClips;  // loaded clips, and when each last began
std::unordered_map<AudioClip*, std::future<ClipData::Samples>> longClipReadings;

double RawTime() {
    if (!device) return Time::FrameCount() * double(Time::kFrame);
    ALCint64SOFT nanoseconds = 0;
    alcGetInteger64vSOFT(device, ALC_DEVICE_CLOCK_SOFT, 1, &nanoseconds);
    return double(nanoseconds) * 1e-9;
}

// ---- what is heard

// How a source reaches the ears in this frame.
struct Hearing {
    float gain = 0, pitch = 1;
    float side = 0;  // -1 left, 1 right
};

// With minDistance 2 and maxDistance 100, the logarithmic mode gives 2 / 10 = 0.2 at 10, and stays
// at 0.02 beyond 100. The other modes fall in a straight line, to 0.5 at 51 and 0 at 100. The
// lower bound of nearest keeps a minDistance of 0 from silencing the logarithmic mode everywhere.
float Fading(const AudioSource& source, float distance) {
    float nearest = std::max(source.minDistance, 1e-3f);
    float farthest = std::max(source.maxDistance, nearest);
    if (distance <= nearest) return 1;
    if (source.rolloffMode == AudioRolloffMode::Logarithmic) return nearest / std::min(distance, farthest);
    return 1 - InverseLerp(nearest, farthest, distance);
}

// The distance comes in as that of the last frame and leaves as that of this one. It is -1 when
// none was computed, and then the next call leaves out the Doppler effect.
Hearing HearingOf(const AudioSource& source, float& distance) {
    float oldDistance = distance;
    distance = -1;
    Hearing heard{.gain = source.mute ? 0 : source.volume * AudioListener::volume,
                  .pitch = source.pitch,
                  .side = source.panStereo};
    if (heard.gain <= kInaudible || source.pitch <= 0) return {};
    float blend = enabledListeners.empty() ? 0 : Clamp01(source.spatialBlend);
    if (blend == 0) return heard;

    // The listener that was enabled last has the ears. When it is disabled, the one before it
    // takes over.
    Vector3 offset = source.transform->Position() - enabledListeners.back()->transform->Position();
    distance = offset.Length();
    heard.gain *= Lerp(1, Fading(source, distance), blend);
    // Something 5 units to the right gets 5 / hypot(5, 5) = 0.71, however far away it is in the
    // other directions. Added to panStereo this may pass 1, so AdjustVoice clamps it.
    heard.side += blend * offset.x / std::hypot(offset.x, kEarsBack) * std::cos(source.spread / 2 / kDegrees);
    // Positive when the source moves away, which lowers the pitch: at 34.3 units per second and a
    // Doppler level of 1, to 343 / 377.3 = 0.91.
    float speed = oldDistance < 0 ? 0 : (distance - oldDistance) / Time::kFrame;
    if (std::abs(speed) < kJumpSpeed)
        heard.pitch *= kSpeedOfSound / (kSpeedOfSound + blend * source.dopplerLevel * speed);
    return heard;
}

// ---- voices

// A clip's samples. Long files are read by another thread. Until that has ended, the answer is nothing.
std::optional<ClipData::Samples> SamplesOf(AudioClip& clip) {
    constexpr size_t kLongFileBytes = 500'000;
    auto file = ClipData::File(clip);
    if (file.empty() || ClipData::Size(clip) < kLongFileBytes) return ClipData::Read(clip);
    // The entry marks a reading that has begun. Later calls find it and only ask whether it is
    // ready, so the file isn't read twice.
    auto [reading, isNew] = longClipReadings.try_emplace(&clip);
    if (isNew) reading->second = std::async(std::launch::async, ClipData::ReadFile, file, clip.channels);
    // Waiting zero seconds only polls, so the frame never stops for the file.
    if (reading->second.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return {};
    auto samples = reading->second.get();
    longClipReadings.erase(reading);
    return samples;
}

// Also true while a silenced voice fades or an ended one rings out. OpenAL refuses to delete a
// buffer that is still attached to a source.
bool IsHeard(const AudioClip* clip) {
    return std::ranges::any_of(voices, [&](auto& voice) { return voice.clip == clip; });
}

// When the loaded clips take too much memory, those that were heard longest ago are deleted.
void UnloadOldClips() {
    constexpr size_t kMostBytes = 16'000'000;  // some tunes, and many short sounds
    size_t bytes = 0;
    for (auto& [clip, lastBegin] : loadedClips) bytes += ClipData::Size(*clip);
    // When every loaded clip has a voice, the loop gives up and the memory stays above the limit.
    while (bytes > kMostBytes) {
        AudioClip* oldest = nullptr;
        for (auto& [clip, lastBegin] : loadedClips)
            if (!IsHeard(clip) && (!oldest || lastBegin < loadedClips[oldest])) oldest = clip;
        if (!oldest) return;
        bytes -= ClipData::Size(*oldest);
        Mixer::Unload(oldest);
    }
}

// 0 while the clip is still being read.
ALuint BufferOf(AudioClip& clip) {
    if (!clip.buffer) {
        auto samples = SamplesOf(clip);
        if (!samples) return 0;
        // Done before the new clip has a buffer, so it can't be chosen for deletion itself. Its
        // own size isn't counted yet.
        UnloadOldClips();
        alGenBuffers(1, &clip.buffer);
        alBufferData(clip.buffer, clip.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples->data(),
                     ALsizei(samples->size() * sizeof(int16_t)), clip.frequency);
    }
    loadedClips[&clip] = Mixer::Now();
    return clip.buffer;
}

// OpenAL doesn't let a playing source change its buffer, so it is stopped first. The assignment
// then resets everything but the source, and lets go of the clip.
void FreeVoice(Voice& voice) {
    alSourceStop(voice.source);
    alSourcei(voice.source, AL_BUFFER, 0);
    voice = {.source = voice.source};
}

void FreeQuietVoices(double now) {
    for (auto& voice : voices) {
        if (!voice.clip) continue;
        // Only a voice that plays to its end is asked for its state. Another may stop slightly
        // before its sound is over by the clock, but the sound still holds its index, so it
        // mustn't be lent to someone else yet.
        ALint state = AL_PLAYING;
        if (voice.playsToEnd) alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
        if (state == AL_STOPPED || (voice.stopTime > 0 && now >= voice.stopTime)) FreeVoice(voice);
    }
}

// Returns the index of a voice that is ready to play the clip from there. -1: no voice is free, or the clip is still
// being read.
int BorrowVoice(AudioClip* clip, double position) {
    for (auto& voice : voices) {
        if (voice.clip) continue;
        // Asked only once a free voice is found, so no clip is loaded for a sound that couldn't
        // play anyway.
        auto buffer = BufferOf(*clip);
        if (!buffer) return -1;
        voice.clip = clip;
        alSourcei(voice.source, AL_BUFFER, ALint(buffer));
        // The offset counts samples per channel: 1.5 seconds at 44100 Hz is 66150, for mono and
        // stereo alike.
        alSourcei(voice.source, AL_SAMPLE_OFFSET, ALint(position * clip->frequency));
        return int(&voice - voices.data());
    }
    return -1;
}

void AdjustVoice(const Voice& voice, const Hearing& heard, float volume, bool loop) {
    float side = Clamp(heard.side, -1, 1);
    alSourcef(voice.source, AL_GAIN, std::min(heard.gain * volume, 1.f));
    alSourcef(voice.source, AL_PITCH, heard.pitch);
    // Puts the sound on a half circle of radius 1 in front of the ears: a side of 0.6 gives z =
    // -0.8. OpenAL pans only mono clips this way.
    alSource3f(voice.source, AL_POSITION, side, 0, -std::sqrt(1 - side * side));
    alSourcei(voice.source, AL_LOOPING, loop);
}

const AtFrame advance(Frame::AdvanceSounds, Mixer::AdvanceSounds);
const AtFrame share(Frame::ChooseSounds, Mixer::ShareVoices);
// A fork copies only the calling thread, so the threads of OpenAL are absent in the copy. The
// device and voices are therefore just forgotten, without a call to OpenAL.
const AtCopy silent(nullptr, [] {
    Mixer::SilenceAll();
    device = nullptr;
    context = nullptr;
    voices.clear();
    loadedClips.clear();
});
const AtReset reset([] {
    AudioListener::volume = 1;
    AudioListener::pause = false;
});

}  // namespace

double Mixer::Now() { return clockStart + RawTime(); }

// isSounding tells whether the source is in soundingSources. Add, Remove and AdvanceSounds change
// both together, so adding twice does no harm.
void Mixer::Add(AudioSource* source) {
    if (source->isSounding) return;
    source->isSounding = true;
    soundingSources.push_back(source);
}

void Mixer::Remove(AudioSource* source) {
    if (!source->isSounding) return;
    source->isSounding = false;
    std::erase(soundingSources, source);
}

void Mixer::Unload(AudioClip* clip) {
    // When the reading still runs, this blocks until its thread has ended, as the future of
    // std::async does when it is destroyed.
    longClipReadings.erase(clip);
    if (loadedClips.erase(clip)) {
        alDeleteBuffers(1, &clip->buffer);
        clip->buffer = 0;
    }
}

// The sound loses its voice at once, but the voice only goes mute and keeps its clip. Silenced at
// 10 s, it is freed by the first FreeQuietVoices from 10.05 s on, and can't be borrowed before.
void Mixer::Silence(AudioSource::Sound& sound) {
    if (sound.voiceIndex < 0) return;
    auto& voice = voices[sound.voiceIndex];
    alSourcef(voice.source, AL_GAIN, 0);
    voice.stopTime = Now() + kSilencingTime;
    sound.voiceIndex = -1;
}

// Cuts the links only and leaves the voices as they are. It is for callers that then delete or
// forget them.
void Mixer::SilenceAll() {
    for (auto* source : soundingSources)
        for (auto& sound : source->sounds) sound.voiceIndex = -1;
}

bool Mixer::Advance(AudioSource* source, AudioSource::Sound& sound, double now) {
    double passedSeconds = now - sound.updatedAt;
    // Set before the returns below, so that time spent in a pause isn't added to the position
    // afterwards.
    sound.updatedAt = now;
    if (!sound.isOneShot && sound.clip != source->clip) {
        Silence(sound);
        return false;
    }
    if (sound.isPaused || AudioListener::pause) return true;
    if (!sound.hasBegun) {
        sound.delay -= float(passedSeconds);
        return true;
    }
    // A negative pitch holds the sound where it is. At pitch 2, a step of 0.02 s moves it by 0.04
    // s.
    sound.position += passedSeconds * std::max(source->pitch, 0.f);
    double length = sound.clip->Length();
    // The tolerance absorbs rounding in the summed steps, which could otherwise keep a finished
    // sound for one more frame.
    if (sound.position < length - 1e-6) return true;
    if (source->loop && !sound.isOneShot && length > 0) {
        // Keeps the overshoot, so that the loop stays in time: 2.03 s in a clip of 2 s becomes
        // 0.03 s. The length was checked first because fmod by 0 gives no number.
        sound.position = std::fmod(sound.position, length);
        return true;
    }
    if (sound.voiceIndex >= 0) {
        // The sound leaves the list now, but the loudspeakers may lag behind the clock. The voice
        // plays its rest without looping, until FreeQuietVoices finds it stopped.
        voices[sound.voiceIndex].playsToEnd = true;
        alSourcei(voices[sound.voiceIndex].source, AL_LOOPING, AL_FALSE);
    }
    return false;
}

void Mixer::AdvanceSounds() {
    double now = Now();
    for (auto* source : soundingSources) {
        std::erase_if(source->sounds, [&](auto& sound) { return !Advance(source, sound, now); });
        source->isSounding = !source->sounds.empty();
    }
    std::erase_if(soundingSources, [](auto* source) { return !source->isSounding; });
}

// A sound that somebody could hear now.
struct Mixer::Candidate {
    AudioSource* source;
    AudioSource::Sound* sound;
    Hearing heard;

    bool operator<(const Candidate& o) const {  // the most important one is the least
        // A smaller priority number wins, however quiet the sound is: 10 comes before 128. Among
        // equals the louder one comes first, hence the minus.
        return std::pair(source->priority, -heard.gain * sound->volume) <
               std::pair(o.source->priority, -o.heard.gain * o.sound->volume);
    }
};

void Mixer::ShareVoices() {
    static std::vector<Candidate> candidates;  // keeps its memory from frame to frame
    candidates.clear();
    double now = Now();
    for (auto* source : soundingSources) {
        // Without a device or during a pause the gain is 0, so the sounds give up their voices
        // below. They can still begin, and keep their positions.
        auto heard = device && !AudioListener::pause ? HearingOf(*source, source->listenerDistance) : Hearing();
        for (auto& sound : source->sounds) {
            if (!sound.hasBegun && sound.delay < 1e-4f) {
                sound.hasBegun = true;
                // The time until now belonged to the delay. Without this, the next Advance would
                // count it as played.
                sound.updatedAt = now;
            }
            if (sound.hasBegun && !sound.isPaused && heard.gain * sound.volume > kInaudible)
                candidates.push_back({source, &sound, heard});
            else
                Silence(sound);
        }
    }
    if (!device) return;
    ALCint isConnected = ALC_TRUE;
    alcGetIntegerv(device, ALC_CONNECTED, 1, &isConnected);
    if (!isConnected) {
        LogWarning("the loudspeakers are gone");
        Speakers::Close();
        return;
    }

    // Comes before PlayCandidates, so that the voices freed here can be lent in this same frame.
    FreeQuietVoices(now);
    if (candidates.size() > kVoices) {
        // Moves the 32 most important to the front without sorting them, which is cheaper than a
        // full sort. Of 40 candidates, the last 8 lose their voices.
        std::nth_element(candidates.begin(), candidates.begin() + kVoices, candidates.end());
        for (size_t i = kVoices; i < candidates.size(); ++i) Silence(*candidates[i].sound);
        candidates.resize(kVoices);
    }
    PlayCandidates(candidates, now);
}

void Mixer::PlayCandidates(std::span<const Candidate> candidates, double now) {
    static std::vector<ALuint> starting;
    starting.clear();
    for (auto& [source, sound, heard] : candidates) {
        if (sound->voiceIndex < 0) {
            // The position is that of updatedAt, so the time since then is added. After 0.01 s at
            // pitch 2, the voice starts 0.02 s further on.
            sound->voiceIndex = BorrowVoice(sound->clip, sound->position + (now - sound->updatedAt) * source->pitch);
            if (sound->voiceIndex < 0) continue;  // try again in the next frame
            starting.push_back(voices[sound->voiceIndex].source);
        }
        AdjustVoice(voices[sound->voiceIndex], heard, sound->volume, source->loop && !sound->isOneShot);
    }
    if (!starting.empty()) alSourcePlayv(ALsizei(starting.size()), starting.data());  // together, to keep them in time
}

// ---- ears and loudspeakers

void AudioListener::OnEnable() { enabledListeners.push_back(this); }
void AudioListener::OnDisable() { std::erase(enabledListeners, this); }

namespace {

// Takes over the opened device, and closes it when no context can be had. Then device stays null,
// and the clock of the game goes on.
bool UseDevice(ALCdevice* opened, const ALCint* attributes) {
    context = opened ? alcCreateContext(opened, attributes) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) {
        if (context) alcDestroyContext(context);
        if (opened) alcCloseDevice(opened);
        LogWarning("there are no loudspeakers here, so the town stays silent");
        return false;
    }
    // Read before device is set, because RawTime() changes its clock with it. At 12.5 s, with a
    // device that reads 0.25, clockStart becomes 12.25, and Now() continues from 12.5.
    double now = Mixer::Now();
    device = opened;
    clockStart = now - RawTime();
    alDistanceModel(AL_NONE);  // HearingOf computes the effect of distance
    voices.resize(kVoices);
    for (auto& voice : voices) {
        alGenSources(1, &voice.source);
        alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
    }
    return true;
}

}  // namespace

double SoundClock() { return Mixer::Now(); }
bool CanBeHeard() { return device; }

bool Speakers::Open() {
    Close();
    static Object self;
    // Open may be called repeatedly, and this keeps a single handler. The static object only
    // identifies it.
    Device::onPause.RemoveAll(&self);
    Device::onPause.Add(&self, [](bool paused) {
        if (!device) return;
        if (paused)
            alcDevicePauseSOFT(device);
        else
            alcDeviceResumeSOFT(device);
    });
    return UseDevice(alcOpenDevice(nullptr), nullptr);
}

void Speakers::OpenForTest() {
    Close();
    // A loopback device mixes only when Hear asks for it. Hear relies on this format: stereo
    // floats at 44100 Hz.
    const ALCint attributes[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, 44100, 0};
    UseDevice(alcLoopbackOpenDeviceSOFT(nullptr), attributes);
}

std::vector<float> Speakers::Hear(float seconds) {
    // Half a second gives 22050 samples per channel, so 44100 floats, left and right in turn.
    std::vector<float> samples(size_t(std::lround(seconds * 44100)) * 2);
    alcRenderSamplesSOFT(device, samples.data(), ALCsizei(samples.size() / 2));
    return samples;
}

void Speakers::Close() {
    if (!device) return;
    // The order matters: sounds forget their voices before these vanish, sources go before the
    // buffers attached to them, and the context stays current until both are deleted.
    Mixer::SilenceAll();
    for (auto& voice : voices) {
        FreeVoice(voice);
        alDeleteSources(1, &voice.source);
    }
    voices.clear();
    while (!loadedClips.empty()) Mixer::Unload(loadedClips.begin()->first);
    double now = Mixer::Now();
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
    device = nullptr;
    clockStart = now - RawTime();
}
