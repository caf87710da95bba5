/*
 * Finds sound files by name, makes clips of them, and delivers their samples as 16-bit numbers.
 * Loading a clip opens its file only for the channels, the frequency and the length; the samples
 * are decoded when ClipData::Read asks for them. Until then a table, keyed by the clip's address,
 * remembers the path and the frame count. Clips made by FromSamples directly have no entry there
 * and carry their samples themselves.
 */
#include <sndfile.h>

#include <unordered_map>

#include "engine/audio/clip_data.h"
#include "engine/audio/mixer.h"
#include "engine/scene/content.h"
#include "engine/scene/missing_asset.h"

DESCRIBE(AudioClip).NotInContent("a file of its own, used by its name");
DESCRIBE(AudioMixerGroup).NotInContent("only kept, for rooms that others saved");

namespace {

struct ClipFile {
    std::string path;
    size_t frames;
};
std::unordered_map<const AudioClip*, ClipFile>& Files() {
    static auto& files = *new std::unordered_map<const AudioClip*, ClipFile>;  // never deleted: clips use it to the end
    return files;
}

using File = std::unique_ptr<SNDFILE, int (*)(SNDFILE*)>;
// The file closes itself when the pointer goes out of scope. If opening fails the pointer is null,
// and sf_close isn't called.
File Open(const std::string& path, SF_INFO& info) { return {sf_open(path.c_str(), SFM_READ, &info), sf_close}; }

Ref<Object> LoadClip(const Type&, const std::string& name) {
    std::filesystem::path path;
    // The first ending that is found wins: with both door.ogg and door.wav, the .ogg is used.
    for (auto* ending : {".ogg", ".wav"})
        if (path.empty()) path = Content::Find("sounds/" + name + ending);
    if (path.empty()) {
        auto names = Content::NamesIn("sounds", ".ogg");
        auto wavNames = Content::NamesIn("sounds", ".wav");
        names.insert(names.end(), wavNames.begin(), wavNames.end());
        ReportMissingAsset("there is no sound " + name + DidYouMean(name, names));
        return nullptr;
    }
    // Zeroed because libsndfile wants the format field to be 0 when it opens a file for reading.
    SF_INFO info{};
    auto file = Open(path, info);
    if (!file) {
        LogErrorOnce(path.string() + " can't be played: " + sf_strerror(nullptr));
        return nullptr;
    }
    auto clip = AudioClip::FromSamples(name, info.channels, info.samplerate, {});
    // FromSamples returns null for a file with, say, six channels; then nothing is remembered.
    if (clip) Files()[clip.get()] = {path, size_t(info.frames)};
    return clip;
}
const AssetLoader loader(TypeOf<AudioClip>(), LoadClip);

}  // namespace

Ref<AudioClip> AudioClip::FromSamples(std::string name, int channels, int frequency, std::vector<float> samples) {
    // Also keeps FrameCount and Length from dividing by zero.
    if (channels < 1 || channels > 2 || frequency < 1) {
        LogErrorOnce("the sound " + name + " is neither mono nor stereo");
        return nullptr;
    }
    auto clip = Make<AudioClip>();
    clip->name = std::move(name);
    clip->channels = channels;
    clip->frequency = frequency;
    clip->samples = std::move(samples);
    return clip;
}

// ---- samples

static void AddSamples(ClipData::Samples& to, std::span<const float> samples) {
    // Without the clamp, a loud sample would not fit into 16 bits. 1.5 becomes 32767, and 0.5
    // becomes 16383, as the fraction is cut off.
    for (float sample : samples) to.push_back(int16_t(Clamp(sample, -1, 1) * 32767));
}

// A frame has a sample for each channel.
static size_t FrameCount(const AudioClip& clip) {
    auto file = Files().find(&clip);
    return file == Files().end() ? clip.samples.size() / clip.channels : file->second.frames;
}

std::string ClipData::File(const AudioClip& clip) {
    auto file = Files().find(&clip);
    return file == Files().end() ? "" : file->second.path;
}

// In bytes, and known without decoding: 44100 stereo frames take 44100 * 2 * 2 = 176400.
size_t ClipData::Size(const AudioClip& clip) { return FrameCount(clip) * clip.channels * sizeof(int16_t); }

ClipData::Samples ClipData::Read(const AudioClip& clip) {
    if (auto file = File(clip); !file.empty()) return ReadFile(file, clip.channels);
    Samples samples;
    // Takes whole frames only: of 7 stereo samples, 3 frames or 6 samples are used.
    AddSamples(samples, {clip.samples.data(), FrameCount(clip) * clip.channels});
    return samples;
}

ClipData::Samples ClipData::ReadFile(const std::string& path, int channels) {
    SF_INFO info{};
    auto file = Open(path, info);
    // The result is empty when the file can't be opened, or no longer has the number of channels
    // the caller expects.
    if (!file || info.channels != channels) return {};
    Samples samples;
    samples.reserve(size_t(info.frames) * channels);
    constexpr size_t kBlock = 4096;  // frames
    std::vector<float> block(kBlock * channels);
    // Counts frames, not samples, and ends at 0. The last block may be shorter: 10000 frames come
    // as 4096, 4096 and 1808.
    while (auto count = sf_readf_float(file.get(), block.data(), kBlock))
        AddSamples(samples, {block.data(), size_t(count) * channels});
    return samples;
}

AudioClip::~AudioClip() {
    Mixer::Unload(this);
    // A later clip may get the same address; an entry left behind would give it this clip's file.
    Files().erase(this);
}

float AudioClip::Length() const { return float(FrameCount(*this)) / frequency; }
