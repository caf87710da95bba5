#include <sndfile.h>

#include "engine/audio/audio.h"
#include "engine/audio/mixer.h"
#include "engine/scene/content.h"

DESCRIBE(AudioClip)
.NotPlaced("a file of its own, used by its name");
DESCRIBE(AudioMixerGroup)
.NotPlaced("only kept, for rooms that others saved");

namespace {

Ref<Object> LoadClip(const Type&, const std::string& name) {
    std::filesystem::path path;
    for (auto* ending : {".ogg", ".wav"})
        if (path.empty()) path = Content::Find("sounds/" + name + ending);
    if (path.empty()) {
        auto all = Content::List("sounds", ".ogg"), others = Content::List("sounds", ".wav");
        all.insert(all.end(), others.begin(), others.end());
        auto nearest = NearestName(name, all);
        LogErrorOnce("there is no sound " + name + (nearest.empty() ? "" : "; did you mean " + nearest + "?"));
        return nullptr;
    }
    SF_INFO info{};
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(sf_open(path.c_str(), SFM_READ, &info), sf_close);
    if (!file) {
        LogErrorOnce(path.string() + " can't be played: " + sf_strerror(nullptr));
        return nullptr;
    }
    std::vector<float> samples, block(size_t(info.channels) * 4096);
    while (auto count = sf_readf_float(file.get(), block.data(), 4096))
        samples.insert(samples.end(), block.begin(), block.begin() + count * info.channels);
    return AudioClip::FromSamples(name, info.channels, info.samplerate, std::move(samples));
}
const AssetLoader loader(TypeOf<AudioClip>(), LoadClip);

}  // namespace

Ref<AudioClip> AudioClip::FromSamples(std::string name, int channels, int frequency, std::vector<float> samples) {
    if (channels < 1 || channels > 2 || frequency < 1) {
        LogErrorOnce("the sound " + name + " is neither mono nor stereo");
        return nullptr;
    }
    auto clip = Make<AudioClip>();
    clip->name = std::move(name), clip->channels = channels, clip->frequency = frequency;
    clip->samples = std::move(samples);
    return clip;
}

AudioClip::~AudioClip() { Mixer::Forget(this); }
float AudioClip::Length() const { return float(samples.size() / channels) / frequency; }
