#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// The music player of the crew.
namespace {

// The music player, with lamps, dancing loudspeakers and the bars of an equalizer. SwitchButton changes the music:
// a tap on its left half plays the next piece, and a tap on its right half plays the piece before.
class KTCFireStationMusicPlayer : public KTBehaviour {
    COMPONENT(KTCFireStationMusicPlayer, KTBehaviour)
    RComponent SwitchButton, PlayButton;
    RGameObject indicators;  // with two lamps: on and off
    bool isOn = true;
    List<Ref<AudioClip>> musicList;
    List<RComponent> speakers;
    List<float> heightList;  // of the bars; the first one is at rest
    List<RGameObject> equalizerSprites;
    Effect particleInstantiate, particleInstantiate2;

    void WhenLoaded() override {
        if (!music && !musicList.empty()) music = LoopSound(musicList[0]);
        if (auto switchButton = SwitchButton.GetTarget<KTClickableObject>())
            Listen(switchButton->OnPointerDown, &Self::HandleSwitch);
        if (auto playButton = PlayButton.GetTarget<KTClickableObject>())
            Listen(playButton->OnPointerDown, &Self::HandlePlay);
        ShowState();
    }

  private:
    void HandlePlay() {
        isOn = !isOn;
        ShowState();
    }

    void HandleSwitch(Object* sender, Vector2 position) {
        if (musicList.empty()) return;
        bool isNext = position.x < As<Component>(sender)->transform->Position().x;
        index = Wrap(index + (isNext ? 1 : -1), musicList.size());
        music.SetClip(musicList[index]);
        pieceBegan = Time::Now();
        if (isOn) music.Play();
    }

    void ShowState() {
        bool continues = isOn && !music.IsPlaying() && music.Clip();
        music.SetPlaying(isOn);
        if (continues) music.SetPosition(std::fmod(Time::Now() - pieceBegan, music.Clip()->Length()));
        for (auto& reference : speakers) {
            auto speaker = reference.GetTarget<KTEObjectAnimation>();
            if (!speaker || speaker->isPlaying == isOn) continue;
            RunOrReset(speaker, isOn);
        }
        auto play = PlayButton.GetTarget<KTClickableObject>();
        if (play) ShowLook(play->transform, isOn);
        if (indicators.Target()) ShowLook(indicators.Target()->transform, !isOn);
        particleInstantiate.PlayOrStop(isOn);
        particleInstantiate2.PlayOrStop(isOn);
        StopAllRoutines();
        if (isOn) {
            StartRoutine(EqualizerAnimation());
            return;
        }
        for (auto& bar : equalizerSprites) SetHeight(bar, 0);
    }

    // The first two children are the looks of a lamp or button. Further ones, like a frame, stay as they are.
    static void ShowLook(const Transform* lamp, int number) {
        for (int look = 0; look < std::min(lamp->ChildCount(), 2); ++look)
            SetPictureShown(lamp->Child(look)->gameObject, look == number);
    }

    void SetHeight(const RGameObject& bar, int heightIndex) {
        if (!bar.Target() || heightList.empty()) return;
        auto* picture = bar.Target()->transform;
        picture->SetLocalPosition({picture->LocalPosition().x, heightList[heightIndex], 0});
    }

    Routine EqualizerAnimation() {
        while (true) {
            for (auto& bar : equalizerSprites) SetHeight(bar, Random::Index(int(heightList.size())));
            co_await Seconds(0.4f);
        }
    }

    size_t index = 0;
    double pieceBegan = 0;  // the piece goes on while nobody hears it
    OwnSound music;
};
DESCRIBE_WITH_UNUSED(KTCFireStationMusicPlayer, SwitchButton, PlayButton, indicators, isOn, musicList, speakers,
                     heightList, equalizerSprites, particleInstantiate, particleInstantiate2,
                     UNUSED_FIELD(Ref<ParticleSystem>, particle), UNUSED_FIELD(Ref<ParticleSystem>, particle2));

}  // namespace
