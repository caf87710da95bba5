/*
 * Tests the sounds of a running town: how controllers are reused, how fades end, where sounds
 * stand and how music blends along a room. The fixture loads the town and then fetches its sound
 * manager, which hands out the controllers. Thirty frames make a second, so the frame counts in
 * the tests are times. The clips are mostly made from samples, which gives them exact lengths.
 */
#include "core/objects/clickable.h"
#include "core/town.h"
#include "engine/math/random.h"
#include "game_town.h"

namespace {

// Every sample is 0.1, so a clip is equally loud from start to end. Half a second takes 4000
// samples.
Ref<AudioClip> Clip(const std::string& name, float seconds) {
    return AudioClip::FromSamples(name, 1, 8000, std::vector<float>(size_t(seconds * 8000), 0.1f));
}
int Controllers() { return int(GameObject::FindAll<KTAudioController>(Inactive::Include).size()); }

struct SoundGameTest : GameTown {
    // The comma makes the town load first, since its sound manager is needed to bind this
    // reference.
    KTSoundManager& sounds = (LoadTown(), *KTSoundManager::Instance());
};

TEST_F(SoundGameTest, SoundsOverlapAndAreReused) {
    auto clip = Clip("pop", 0.5f);
    auto first = sounds.Play(clip);
    auto second = sounds.Play(clip, 0.5f);
    EXPECT_NE(first, second);
    EXPECT_EQ(first->gameObject->name, "sound_pop");
    EXPECT_FALSE(first->gameObject->IsSaved());
    EXPECT_EQ(second->PlayID(), first->PlayID() + 1);
    EXPECT_TRUE(sounds.IsControllerWithIDPlaying(clip, second->PlayID()));
    sounds.StopControllerWithIDPlaying(clip, second->PlayID());
    EXPECT_FALSE(second->IsPlaying());
    // The clip lasts 15 frames, so "first" has ended and is free again.
    Frame::Advance(16);
    EXPECT_EQ(sounds.Play(clip), first);

    // A controller that will play soon isn't free. One that was only prepared is free.
    auto late = sounds.Play(clip, 1, {.delay = 0.2f});
    // "second" is free because it was stopped above, while "first" is playing.
    EXPECT_EQ(late, second);
    auto prepared = sounds.Get(clip);
    EXPECT_EQ(sounds.Get(clip), prepared);
    EXPECT_NE(prepared, late);
    // The delay of 0.2 seconds is 6 frames.
    Frame::Advance(8);
    EXPECT_TRUE(late->IsPlaying());

    auto own = sounds.AllocForCustomUse(clip, true);
    EXPECT_EQ(own, prepared);
    EXPECT_NE(sounds.Get(clip), own) << "a locked one never comes back";
    EXPECT_FALSE(sounds.Play(nullptr));
}

TEST_F(SoundGameTest, FadesEndWhereTheyShould) {
    auto controller = sounds.Play(Clip("wind", 9), 0.6f, {.isLoop = true});
    controller->FadeOut(0.5f);
    Frame::Advance(6);
    // The speed of a fade is that from full volume to silence in the given time, here a fifteenth
    // in a frame. Seven steps are done, and the two that are left fit into the next four frames.
    EXPECT_NEAR(controller->Volume(), 0.6f - 7 / 15.f, 0.001f);
    Frame::Advance(4);
    EXPECT_FALSE(controller->IsPlaying());
    EXPECT_FLOAT_EQ(controller->Volume(), 0.6f) << "for the next time";
    controller->FadeIn(0.5f);
    EXPECT_TRUE(controller->IsPlaying());
    controller->FadeOut(1);
    // The newer fade replaces the older one, which would otherwise stop the sound.
    controller->FadeIn(0.1f);
    Frame::Advance(6);
    EXPECT_TRUE(controller->IsPlaying());
    EXPECT_EQ(controller->Volume(), 1);
    // The sound was to start after 3 frames. Stop must cancel that as well.
    controller->Play(0.1f);
    controller->Stop();
    Frame::Advance(6);
    EXPECT_FALSE(controller->IsPlaying()) << "also what was to start later";
    auto rain = sounds.Play(Clip("rain", 9), 0, {.fadeIn = true});
    Frame::Advance(14);
    EXPECT_NEAR(rain->Volume(), 0.5f, 0.001f);
}

// A controller that is used again keeps nothing of its last sound.
TEST_F(SoundGameTest, NothingIsLeftOfTheLastSound) {
    auto clip = Clip("bell", 0.5f);
    auto controller = sounds.Play(clip, 0.6f);
    controller->SetPitch(2);
    controller->FadeOut(2);  // longer than the clip
    // The clip is over by now, but the fade would have gone on for more than a second.
    Frame::Advance(20);
    EXPECT_EQ(sounds.Play(clip, 0.8f), controller);
    EXPECT_EQ(controller->Pitch(), 1);
    Frame::Advance(5);
    // An old fade that still ran would have lowered the volume during these frames.
    EXPECT_FLOAT_EQ(controller->Volume(), 0.8f);

    auto own = sounds.AllocForCustomUse(Clip("wind", 9), true);
    own->SetVolume(0.6f);
    own->Play();
    own->FadeOut();
    Frame::Advance(10);
    // Play interrupts the fade, as Stop does further down. Both must bring back the 0.6 that was
    // set, not the volume the fade had reached.
    own->Play();
    Frame::Advance(10);
    EXPECT_FLOAT_EQ(own->Volume(), 0.6f);
    own->FadeOut();
    Frame::Advance(10);
    own->Stop();
    EXPECT_FLOAT_EQ(own->Volume(), 0.6f);
}

TEST_F(SoundGameTest, ATapIsHeardAllOverTheScreen) {
    Speakers::OpenForTest();
    auto loudness = [&](float x) {
        auto* bell = ::Town::Area<KTClickableObject>("Bell", {CameraX() + x, 4}, [](KTClickableObject* clickable) {
            clickable->pointerDownSound = Clip("tap", 0.2f);
            clickable->pointerDownSoundvolume = 1;
            clickable->actAsBackground = false;
        });
        Frame::Advance();
        Press(Pixel(bell->WorldPosition()));
        float loudest = 0;
        // The loudest sample in the tenth of a second after the tap is the measure.
        for (float sample : Speakers::Hear(0.1f)) loudest = std::max(loudest, std::abs(sample));
        Release();
        DestroyNow(bell->gameObject);
        Frame::Advance(10);
        // Takes the rest of the sound out of the speakers, so that the next measurement doesn't
        // hear it.
        Speakers::Hear(0.3f);
        return loudest;
    };
    // The view reaches 8 units to either side, so 7 is close to its edge.
    float near = loudness(0), far = loudness(7);
    Speakers::Close();
    EXPECT_GT(near, 0.05f);
    EXPECT_GT(far, near * 0.6f);
}

TEST_F(SoundGameTest, PositionedSoundsStandInThePlaneOfTheEars) {
    auto* target = GameObject::Create("bell")->transform;
    target->SetPosition({12, 3, 5});
    auto controller = sounds.Play(Clip("ring", 1), 1, {.source = target});
    // x and y come from the source, but z is that of the camera, which carries the listener.
    EXPECT_EQ(controller->transform->Position(), Vector3(12, 3, -10));
    EXPECT_EQ(controller->Rolloff(), 2);
    EXPECT_FLOAT_EQ(controller->Spread(), 90);
    controller->SetLockZToCamera(true);
    Cameras().CameraTransform()->SetPosition({20, 4.5f, -12});
    Frame::Advance();
    EXPECT_EQ(controller->WorldPosition3().z, -12);
    DestroyNow(target->gameObject);
    Frame::Advance();
    // Once the source is destroyed, the manager must not keep an entry to move along with the
    // camera.
    EXPECT_TRUE(sounds.lockZToCamera.empty());
}

TEST_F(SoundGameTest, EachGiftHasItsOwnSound) {
    sounds.giftSounds = {{"Reset", Clip("sweep", 1)}, {"WinGift", Clip("jingle", 1)}};
    sounds.PlayGiftSound("WinGift");
    EXPECT_TRUE(GameObject::Find("sound_jingle"));
    // A controller is named after its clip, so this shows that the other gift's sound never got
    // one.
    EXPECT_FALSE(GameObject::Find("sound_sweep"));
}

TEST_F(SoundGameTest, MinutesOfPlayPileNothingUp) {
    // A fixed seed makes the run the same each time.
    Random::Seed(7);
    std::vector<Ref<AudioClip>> clips;
    for (int i = 0; i < 6; ++i) clips.push_back(Clip("clip" + std::to_string(i), 0.2f + 0.3f * i));
    std::vector<GameObject*> things;
    auto play = [&](int seconds) {
        for (int frame = 0; frame < seconds * 30; ++frame) {
            if (Random::Index(4) == 0) {
                // Asking for an empty list first keeps Index from being called with 0.
                auto* target =
                    things.empty() || Random::Index(2) ? nullptr : things[Random::Index(int(things.size()))]->transform;
                auto controller = sounds.Play(clips[Random::Index(6)], Random::Value(),
                                              {.delay = Random::Index(3) * 0.1f, .source = target});
                if (Random::Index(5) == 0) controller->FadeIn();
                if (Random::Index(5) == 0) controller->FadeOut();
            }
            if (Random::Index(30) == 0) things.push_back(GameObject::Create("thing"));
            if (things.size() > 5) {
                // The oldest thing goes, even while a sound may still be following it.
                DestroyNow(things[0]);
                things.erase(things.begin());
            }
            Frame::Advance();
        }
        return Controllers();
    };
    int after1 = play(60);
    int after3 = play(120);
    // In the two further minutes about 900 sounds are played. If controllers weren't reused, their
    // number would grow far beyond these 3.
    EXPECT_LE(after3, after1 + 3) << "only as many as were ever heard at once";
    EXPECT_LT(after3, 60);
}

TEST_F(SoundGameTest, ASoundInContentIsHeardAlsoWithoutAVolume) {
    auto volume = [](const std::string& fields) {
        auto* bell = Content::Build(R"({"name": "Bell", "KTClickableObject": {)" + fields + "}}");
        return bell->Get<KTClickableObject>()->pointerDownSoundvolume;
    };
    EXPECT_EQ(volume(R"("pointerDownSound": "pop")"), 0.7f);
    EXPECT_EQ(volume(R"("pointerDownSound": "pop", "pointerDownSoundvolume": 0.2)"), 0.2f);
    // A volume of 0 that is written down stays 0. The 0.7 is used where a sound is named and the
    // volume is left out.
    EXPECT_EQ(volume(R"("pointerDownSound": "pop", "pointerDownSoundvolume": 0)"), 0);
    EXPECT_EQ(volume(""), 0) << "it has no sound";
}

// ---- music of the rooms

TEST_F(SoundGameTest, MusicFadesAlongTheRoomWithoutStartingAgain) {
    KTRoom::BackgroundAudioInterpolation music;
    // Each clip has a stretch where it is heard alone, and between two stretches they blend
    // evenly. At 0.25, a quarter of the way from 0.2 to 0.4, the hall has 75 percent and the bath
    // 25.
    music.soundData = {{Clip("hall", 9), 0, 0.2f}, {Clip("bath", 9), 0.4f, 0.6f}, {Clip("cellar", 9), 0.8f, 1}};
    auto* one = GameObject::Create("one")->Add<AudioSource>();
    auto* two = GameObject::Create("two")->Add<AudioSource>();
    auto volumes = [&] {  // of the three clips
        std::string text;
        // Two sources serve three clips, so the sum is taken by clip, whichever source plays it.
        for (auto& data : music.soundData) {
            float volume = 0;
            for (auto* source : {one, two})
                if (source->clip == data.clip && source->IsPlaying()) volume += source->volume;
            text += std::to_string(int(std::lround(volume * 100))) + " ";
        }
        return text;
    };
    struct {
        float place;
        const char* heard;
    } walk[] = {{0.1f, "100 0 0 "}, {0.25f, "75 25 0 "}, {0.4f, "0 100 0 "},  {0.5f, "0 100 0 "},
                {0.7f, "0 50 50 "}, {1, "0 0 100 "},     {0.65f, "0 75 25 "}, {-1, "100 0 0 "}};
    // The steps also jump back, and the last lies before the room's beginning, where the first
    // clip is heard alone.
    for (auto& step : walk) {
        music.UpdateSounds(*one, *two, step.place);
        EXPECT_EQ(volumes(), step.heard) << "at " << step.place;
        Frame::Advance(3);
    }
    music.UpdateSounds(*one, *two, 0.5f);
    Frame::Advance(30);
    music.UpdateSounds(*one, *two, 0.5f);
    // A clip that had been started again by the second call would be near 0 instead of one second
    // in.
    EXPECT_GT(std::max(one->Position(), two->Position()), 0.9f) << "it plays on";
    // A missing clip leaves silence. Its neighbours keep their share of the blend and don't get
    // louder to fill the gap.
    music.soundData[1].clip = nullptr;
    const std::pair<float, const char*> quiet[] = {{0.5f, "0 0 0 "}, {0.7f, "0 0 50 "}, {0.25f, "75 0 0 "}};
    for (auto [place, heard] : quiet) {
        music.UpdateSounds(*one, *two, place);
        EXPECT_EQ(volumes(), heard) << "without a clip in the middle, at " << place;
    }
    music.SetVolume(1.5f);
    EXPECT_EQ(music.Volume(), 1);
}

TEST_F(SoundGameTest, ARoomMayNameItsMusicBeforeTheVolume) {
    // The music is read before the room's own fields. Reading the volume afterwards must not throw
    // away the clip.
    auto* hall = Content::Build(R"({"active": false, "music": "music/street",
                                    "KTRoom": {"backgroundAudioInterpolation": {"volumeMultiplier": 0.25}}})");
    auto& music = hall->Get<KTRoom>()->backgroundAudioInterpolation;
    EXPECT_EQ(music.Volume(), 0.25f);
    EXPECT_TRUE(music.soundData.at(0).clip);
}

}  // namespace
