#include "engine/audio/clip_data.h"

#include <gtest/gtest.h>
#include <sndfile.h>

#include <fstream>

#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"

namespace {

Ref<AudioClip> Tone(float seconds, float pitch = 441, float volume = 0.5f) {
    std::vector<float> samples(size_t(std::lround(seconds * 44100)));
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = volume * std::sin(float(i) * pitch * 2 * kPi / 44100);
    return AudioClip::FromSamples("tone", 1, 44100, std::move(samples));
}

AudioSource* Source(Ref<AudioClip> clip, float x = 0) {
    auto* object = GameObject::Create("source");
    object->transform->SetPosition({x, 0});
    auto* source = object->Add<AudioSource>();
    source->clip = clip;
    return source;
}

// ---- truthful without an ear

TEST(AudioTest, ASourceGoesOnByTheGamesClock) {
    auto* source = Source(Tone(0.5f));
    source->Play();
    EXPECT_TRUE(source->IsPlaying());
    Frame::Advance(6);
    EXPECT_NEAR(source->Position(), 0.1667f, 1e-3f);
    source->Pause();
    Frame::Advance(30);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_NEAR(source->Position(), 0.1667f, 1e-3f);
    source->UnPause();
    source->pitch = 2;
    Frame::Advance(4);
    EXPECT_TRUE(source->IsPlaying());
    Frame::Advance(1);
    EXPECT_FALSE(source->IsPlaying()) << "15 frames' worth have passed";
    EXPECT_EQ(source->Position(), 0);

    source->loop = true;
    source->pitch = 1;
    source->Play();
    Frame::Advance(19);
    EXPECT_NEAR(source->Position(), 0.1f, 1e-3f);
    source->clip = Tone(1);
    EXPECT_FALSE(source->IsPlaying()) << "another clip has to be started";
    source->PlayDelayed(0.1f);
    EXPECT_TRUE(source->IsPlaying());
    Frame::Advance(3);
    EXPECT_EQ(source->Position(), 0);
    Frame::Advance(3);
    EXPECT_NEAR(source->Position(), 0.1f, 1e-3f);
}

TEST(AudioTest, OnlyActiveObjectsSound) {
    auto* source = Source(Tone(1));
    source->PlayOneShot(Tone(0.1f));
    EXPECT_TRUE(source->IsPlaying());
    source->gameObject->SetActive(false);
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
    source->gameObject->SetActive(true);
    EXPECT_TRUE(source->IsPlaying()) << "it plays on awake";
    source->playOnAwake = false;
    source->SetEnabled(false);
    source->SetEnabled(true);
    EXPECT_FALSE(source->IsPlaying());
}

// ---- what is heard

struct HearingTest : testing::Test {
    HearingTest() {
        Speakers::OpenForTest();
        GameObject::Create("ears")->Add<AudioListener>();
    }

    ~HearingTest() override { Speakers::Close(); }

    struct Heard {
        float left = 0, right = 0;  // the loudest sample of each side
        float jump = 0;             // the greatest step from one sample to the next
        int waves = 0;
    };
    Heard Hear(int frames) {
        Heard heard;
        while (frames-- > 0) {
            Frame::Advance();
            auto samples = Speakers::Hear(Time::kFrame);
            for (size_t i = 0; i < samples.size(); i += 2) {
                heard.left = std::max(heard.left, std::abs(samples[i]));
                heard.right = std::max(heard.right, std::abs(samples[i + 1]));
                heard.jump = std::max(heard.jump, std::abs(samples[i] - last));
                heard.waves += last < 0 && samples[i] >= 0;
                last = samples[i];
            }
        }
        return heard;
    }

    float last = 0;
};

TEST_F(HearingTest, DistanceSideAndVolume) {
    auto* source = Source(Tone(1));
    source->loop = true;
    source->Play();
    auto flat = Hear(3);
    EXPECT_GT(flat.left, 0.1f);
    EXPECT_NEAR(flat.left, flat.right, 0.01f);
    source->spatialBlend = 1;
    source->minDistance = 2;
    source->maxDistance = 12;
    source->rolloffMode = AudioRolloffMode::Linear;
    Hear(2);
    EXPECT_NEAR(Hear(2).left, flat.left, 0.02f) << "within the nearest distance it is as loud as ever";
    source->transform->SetPosition({7, 0});
    Hear(2);
    auto right = Hear(2);
    EXPECT_GT(right.right, right.left * 1.5f);
    EXPECT_LT(right.right, flat.right);
    source->transform->SetPosition({13, 0});
    Hear(3);
    EXPECT_EQ(Hear(2).right, 0);
    source->transform->SetPosition({0, 0});
    Hear(2);
    EXPECT_NEAR(Hear(2).left, flat.left, 0.02f);
    source->mute = true;
    Hear(3);
    EXPECT_EQ(Hear(2).left, 0);
    EXPECT_TRUE(source->IsPlaying());
}

TEST_F(HearingTest, WhatComesNearerSoundsHigher) {
    auto* source = Source(Tone(1, 1000), -90);
    source->loop = true;
    source->spatialBlend = 1;
    source->minDistance = 200;
    source->Play();
    auto waves = [&](float step) {
        int count = 0;
        for (int i = 0; i < 30; ++i, count += Hear(1).waves)
            source->transform->SetPosition(source->transform->Position() + Vector3(step, 0));
        return count;
    };
    EXPECT_NEAR(waves(0), 1000, 5);
    EXPECT_NEAR(waves(2), 1212, 10) << "60 units a second, where sound makes 343";
    EXPECT_NEAR(waves(-2), 851, 10);
    source->dopplerLevel = 0;
    EXPECT_NEAR(waves(2), 1000, 5);
}

TEST_F(HearingTest, NothingClicks) {
    auto* source = Source(Tone(2, 110));
    source->loop = true;
    source->Play();
    float smooth = Hear(5).jump * 3;  // one sound fades while the next one begins
    struct {
        const char* what;
        std::function<void()> act;
    } const acts[] = {{"stop", [&] { source->Stop(); }},
                      {"restart", [&] { source->Play(); }},
                      {"pause", [&] { source->Pause(); }},
                      {"resume", [&] { source->UnPause(); }},
                      {"mute", [&] { source->mute = true; }},
                      {"unmute", [&] { source->mute = false; }},
                      {"seek", [&] { source->SetPosition(1.003f); }},
                      {"switch off", [&] { source->gameObject->SetActive(false); }}};
    for (auto& [name, act] : acts) {
        act();
        EXPECT_LT(Hear(4).jump, smooth) << name;
    }
    EXPECT_EQ(Hear(2).left, 0);
}

TEST_F(HearingTest, LoopsThatWereStartedTogetherStayInStep) {
    auto* one = Source(Tone(0.7f, 333));
    auto clip = Tone(0.7f, 333);
    for (auto& sample : clip->samples) sample = -sample;  // both tones together are silent
    auto* other = Source(clip);
    one->loop = other->loop = true;
    other->volume = 0;
    one->Play();
    other->Play();
    EXPECT_GT(Hear(47).left, 0.1f);
    other->volume = 1;
    Hear(3);
    EXPECT_LT(Hear(50).left, 0.01f);
}

TEST_F(HearingTest, ManyShareTheVoicesByImportance) {
    auto quiet = Tone(1, 441, 0.001f);
    for (int i = 0; i < 100; ++i) {
        auto* source = Source(quiet);
        source->loop = true;
        source->Play();
    }
    Hear(3);
    auto* alarm = Source(Tone(1));
    alarm->priority = 0;
    alarm->Play();
    Hear(3);
    EXPECT_GT(Hear(3).left, 0.1f);
}

// ---- files

TEST(AudioClipTest, ComesFromContent) {
    auto folder = Folders::Cache() / "content";
    std::filesystem::create_directories(folder / "sounds/bell");
    Content::AddRoot(folder);
    auto write = [&](const char* file, int format) {
        SF_INFO info{.frames = 0, .samplerate = 22050, .channels = 2, .format = format, .sections = 0, .seekable = 0};
        auto* out = sf_open((folder / "sounds" / file).c_str(), SFM_WRITE, &info);
        std::vector<float> samples(22050, 0.25f);
        sf_writef_float(out, samples.data(), 11025);
        sf_close(out);
    };
    write("bell/ding.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16);
    write("horn.ogg", SF_FORMAT_OGG | SF_FORMAT_VORBIS);
    std::ofstream(folder / "sounds/torn.wav") << "RIFF";
    for (auto* name : {"bell/ding", "horn"}) {
        auto clip = Assets::Load<AudioClip>(name);
        ASSERT_TRUE(clip) << name;
        EXPECT_EQ(clip->channels, 2);
        EXPECT_FLOAT_EQ(clip->Length(), 0.5f);
        EXPECT_NEAR(ClipData::Read(*clip).at(12000) / 32767.f, 0.25f, 0.02f);
    }
    LogCapture log;
    EXPECT_FALSE(Assets::Load<AudioClip>("hron"));
    EXPECT_FALSE(Assets::Load<AudioClip>("hron"));
    EXPECT_FALSE(Assets::Load<AudioClip>("ding"));
    EXPECT_FALSE(Assets::Load<AudioClip>("torn"));
    EXPECT_TRUE(log.Has("there is no sound hron; did you mean horn?")) << log.All();
    EXPECT_TRUE(log.Has("there is no sound ding; did you mean bell/ding?")) << log.All();
    EXPECT_TRUE(log.Has("torn.wav can't be played")) << log.All();
    EXPECT_EQ(log.Count(LogLevel::Error), 3) << log.All();
}

}  // namespace
