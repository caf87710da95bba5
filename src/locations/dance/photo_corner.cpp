#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/tween.h"
#include "locations/dance/music.h"

// The corner where the new clothes are photographed.
namespace {

class KTCFashionShowUmbrellaString;

// A photographer's umbrella. Its lamp goes out whenever it is opened or closed.
class KTCFashionShowPhotoUmbrella : public KTInteractive {
    COMPONENT(KTCFashionShowPhotoUmbrella, KTInteractive)
    RGameObject stringSwitch;  // the cord of the lamp
    RGameObject lightt, umbrellaOn, umbrellaOff;
    bool isOn = false;           // whether the umbrella is open
    Ref<AudioClip> open, close;  // heard when it is closed, and when it is opened: content has these names swapped

    void WhenLoaded() override {
        if (auto opened = umbrellaOn.Target()) isOn = opened->ActiveSelf();
    }
    void OnPointerDown(Vector2) override;
};
DESCRIBE(KTCFashionShowPhotoUmbrella, stringSwitch, lightt, umbrellaOn, umbrellaOff, isOn, open, close).NotSaved();

// The cord of the umbrella's lamp. It switches the lamp only while the umbrella is open.
class KTCFashionShowUmbrellaString : public KTInteractive {
    COMPONENT(KTCFashionShowUmbrellaString, KTInteractive)
    RGameObject umbrellaStatus, lightOn;
    bool isOn = false;
    Ref<AudioClip> goingOn, goingOff;

    void WhenLoaded() override {
        if (auto light = lightOn.Target()) isOn = light->ActiveSelf();
    }
    void OnPointerDown(Vector2) override {
        constexpr float kPull = 0.5f;  // seconds
        LockFor(kPull);
        Tween::PunchPosition(this, {0, -0.3f, 0}, kPull);
        pulling.Begin(this, kPull / 2, &Self::ToggleLight);
    }

  private:
    void ToggleLight() {
        auto umbrella = GetFrom<KTCFashionShowPhotoUmbrella>(umbrellaStatus.Target());
        bool isOpen = umbrella && umbrella->isOn;
        if (isOpen) {
            isOn = !isOn;
            SetShown(lightOn, isOn);
        }
        PlaySoundHere(isOpen && isOn ? goingOn : goingOff);
    }

    TimedWork pulling;
};
DESCRIBE(KTCFashionShowUmbrellaString, umbrellaStatus, lightOn, isOn, goingOn, goingOff).NotSaved();

void KTCFashionShowPhotoUmbrella::OnPointerDown(Vector2) {
    isOn = !isOn;
    PlaySoundHere(isOn ? close : open);
    if (auto cord = GetFrom<KTCFashionShowUmbrellaString>(stringSwitch.Target())) cord->isOn = false;
    SetShown(lightt, false);
    ShowOnOrOff(isOn, umbrellaOn, umbrellaOff);
}

// A fan, for wind in long hair and skirts.
class KTCFashionShowFan : public SwitchedProp {
    COMPONENT(KTCFashionShowFan, SwitchedProp)
    Ref<AudioClip> sound;
    Ref<Sprite> on, off;
    Ref<SpriteRenderer> button;  // shows one of these two
    Effect particle;

    void Start() override {
        isOn = button && on && button->GetSprite() == on;  // as the button was saved
        whileOn.sound = LoopSound(sound);
        Super::Start();
    }

    void Switch(bool isTurning) override {
        Super::Switch(isTurning);
        particle.PlayOrStop(isTurning);
        RunOrReset(Get<FrameAnimation>(), isTurning);
        ShowSprite(button, isTurning ? on : off);
    }
};
DESCRIBE(KTCFashionShowFan, sound, on, off, button, particle).NotSaved();

}  // namespace
