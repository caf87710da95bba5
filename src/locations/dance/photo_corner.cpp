#include "behaviours/generic/switched_prop.h"
#include "engine/animate/tween.h"
#include "locations/dance/music.h"

// Where pictures of the new clothes are taken.
namespace {

class KTCFashionShowUmbrellaString;

// A photographer's umbrella. Its lamp goes out whenever it is opened or closed.
class KTCFashionShowPhotoUmbrella : public KTInteractive {
    COMPONENT(KTCFashionShowPhotoUmbrella, KTInteractive)
    RGameObject stringSwitch;  // the cord of the lamp
    RGameObject lightt, umbrellaOn, umbrellaOff;
    bool isOn = false;  // it is open
    Ref<AudioClip> open, close;

    void WhenLoaded() override { isOn = umbrellaOn.Target()->ActiveSelf(); }
    void OnPointerDown(Object*, Vector2) override;
};
DESCRIBE(KTCFashionShowPhotoUmbrella, stringSwitch, lightt, umbrellaOn, umbrellaOff, isOn, open, close)
.NotSaved();

// Its cord switches the lamp, as long as the umbrella is open.
class KTCFashionShowUmbrellaString : public KTInteractive {
    COMPONENT(KTCFashionShowUmbrellaString, KTInteractive)
    RGameObject umbrellaStatus, lightOn;
    bool isOn = false;
    Ref<AudioClip> goingOn, goingOff;

    void WhenLoaded() override { isOn = lightOn.Target()->ActiveSelf(); }
    void OnPointerDown(Object*, Vector2) override {
        constexpr float kPull = 0.5f;  // seconds
        LockFor(kPull);
        Tween::PunchPosition(this, {0, -0.3f, 0}, kPull);
        After(kPull / 2, &Self::Switch);
    }

  private:
    void Switch() {
        isOn = !isOn && umbrellaStatus.Target()->Get<KTCFashionShowPhotoUmbrella>()->isOn;
        lightOn.Target()->SetActive(isOn);
        PlaySoundHere(isOn ? goingOn : goingOff);
    }
};
DESCRIBE(KTCFashionShowUmbrellaString, umbrellaStatus, lightOn, isOn, goingOn, goingOff)
.NotSaved();

void KTCFashionShowPhotoUmbrella::OnPointerDown(Object*, Vector2) {
    isOn = !isOn;
    PlaySoundHere(isOn ? open : close);
    stringSwitch.Target()->Get<KTCFashionShowUmbrellaString>()->isOn = false;
    lightt.Target()->SetActive(false);
    umbrellaOn.Target()->SetActive(isOn);
    umbrellaOff.Target()->SetActive(!isOn);
}

// Wind for long hair and skirts.
class KTCFashionShowFan : public SwitchedProp {
    COMPONENT(KTCFashionShowFan, SwitchedProp)
    Ref<AudioClip> sound;
    Ref<Sprite> on, off;
    Ref<SpriteRenderer> button;  // looks like that
    Effect particle;

    void Start() override {
        isOn = button && button->GetSprite() == on;  // as it was left
        whileOn = {.sound = LoopSound(sound), .effect = particle};
        Super::Start();
    }
    void Switch(bool isTurning) override {
        Super::Switch(isTurning);
        Run(Get<FrameAnimation>(), isTurning);
        if (button) button->SetSprite(isTurning ? on : off);
    }
};
DESCRIBE(KTCFashionShowFan, sound, on, off, button, particle)
.NotSaved();

}  // namespace
