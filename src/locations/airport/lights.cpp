#include "behaviours/animation/blink.h"
#include "behaviours/animation/run_animation.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// Lamps and signs that blink, pulse or play patterns.
namespace {

void SetLit(const List<Ref<SpriteRenderer>>& bulbs, bool on) {
    for (auto& bulb : bulbs) bulb->SetEnabled(on);
}

// A sign with a row of bulbs. First a light of three bulbs runs along the row twice, then all bulbs blink twice.
class KTCAirportPhotoSign : public KTBehaviour {
    COMPONENT(KTCAirportPhotoSign, KTBehaviour)
    List<Ref<SpriteRenderer>> lights;
    float delay = 0;  // seconds that are added to each step of the running light, but not to the first two
    bool startOnAwake = true;

    void Start() override {
        std::erase(lights, nullptr);
        SetLit(lights, false);
        if (startOnAwake) StartLights();
    }

    void StartLights() {
        StopAllRoutines();
        StartRoutine(YPlay());
    }

    void StopLights() {
        StopAllRoutines();
        SetLit(lights, false);
    }

  private:
    static constexpr size_t kBulbsLit = 3;

    Routine YPlay() {
        for (;;) {
            index = (index + 1) % 4;
            if (index == 1 || index == 2)
                co_await ShineBrightLikeADiamond();
            else
                co_await BlinkTheLights();
        }
    }

    Routine ShineBrightLikeADiamond() {
        for (size_t i = 0; i < lights.size(); ++i) {
            size_t behind = (i + lights.size() - std::min(kBulbsLit, lights.size())) % lights.size();
            lights[behind]->SetEnabled(false);
            lights[i]->SetEnabled(true);
            co_await Seconds(0.1f + (i + 1 < kBulbsLit ? 0 : delay));
        }
    }

    Routine BlinkTheLights() {
        SetLit(lights, true);
        co_await Seconds(0.5f);
        SetLit(lights, false);
        co_await Seconds(0.5f);
    }

    int index = 0;  // the part of the pattern, 0 to 3
};
DESCRIBE(KTCAirportPhotoSign, lights, delay, startOnAwake).NotSaved();
METHODS(KTCAirportPhotoSign, StartLights, StopLights);

// A switch for many lamps and a sign. The lamps flicker and go on one after the other.
class KTCAirportLightStart : public KTInteractive {
    COMPONENT(KTCAirportLightStart, KTInteractive)
    List<Ref<GameObject>> lights;
    Ref<AudioClip> onoffSound;
    Ref<KTCAirportPhotoSign> mannequinLights;

    void Start() override {
        std::erase(lights, nullptr);
        clack = KeepSound(onoffSound);
    }
    void WhenLoaded() override {
        if (lightsState) return;  // they go on after a pause
        lightsState = !lights.empty() && lights.front()->ActiveSelf();
        if (lightsState) SwitchSign();  // otherwise the sign is as its startOnAwake says
    }

    void BeforeSave() override {
        if (!lock) return;
        StopAllRoutines();
        for (auto& lamp : lights) lamp->SetActive(true);
        lock.Open();
    }

    void OnPointerDown(Vector2) override {
        if (lock || clack.IsPlaying()) return;
        lightsState = !lightsState;
        SwitchSign();
        if (!lightsState) {
            for (auto& lamp : lights) lamp->SetActive(false);
            return;
        }
        clack.Play();
        StartRoutine(FlickerLight());
    }

  private:
    void SwitchSign() {
        if (!mannequinLights) return;
        if (lightsState)
            mannequinLights->StartLights();
        else
            mannequinLights->StopLights();
    }

    Routine FlickerLight() {
        lock.Close(this);
        KTUtilities::Shuffle(lights);
        for (auto& lamp : lights)
            for (int flashes = 1 + Random::Index(2); flashes > 0; --flashes) {
                lamp->SetActive(true);
                co_await Seconds(0.05f);
                lamp->SetActive(false);
                co_await Seconds(0.05f);
                lamp->SetActive(true);
            }
        lock.Open();
    }

    bool lightsState = false;
    OwnSound clack;
    TouchLock lock;
};
DESCRIBE(KTCAirportLightStart, lights, onoffSound, mannequinLights).NotSaved();

// The lamps over the entrance. They go on one by one from one side and off from the other side. Then the sides change.
class KTCAirportEntranceLights : public WhileShown {
    COMPONENT(KTCAirportEntranceLights, WhileShown)
    List<Ref<GameObject>> lights;  // from left to right

    void Start() override { std::erase(lights, nullptr); }

  private:
    Routine Play() override {
        for (auto lamps = lights;;) {
            co_await SetOneByOne(lamps, true);
            std::ranges::reverse(lamps);
            co_await SetOneByOne(lamps, false);
        }
    }

    static Routine SetOneByOne(List<Ref<GameObject>> lamps, bool on) {
        co_await Seconds(1);
        for (auto& lamp : lamps) {
            lamp->SetActive(on);
            co_await Seconds(0.1f);
        }
    }
};
DESCRIBE(KTCAirportEntranceLights, lights).NotSaved();

// A light that pulses. A tap turns it on and off.
class KTCAirportSirenLight : public KTInteractive {
    COMPONENT(KTCAirportSirenLight, KTInteractive)
    bool playFromStart = false;
    Ref<GameObject> sirenLight;
    bool restsDark = false;  // the light is invisible while it's off; otherwise it looks as in the content then

    void Start() override {
        auto light = GetFrom<SpriteRenderer>(sirenLight);
        if (light && !restsDark) restAlpha = light->GetColor().a;
        Switch(playFromStart);
    }

    void BeforeSave() override { SetAlpha(restAlpha); }  // a restart turns it off

    void OnRoomShownOrHidden(bool shown) override {
        if (shown)
            Tween::Resume(sirenLight);
        else
            Tween::Pause(sirenLight);
    }

    void OnPointerDown(Vector2) override { Switch(!isOn); }
    void StartLight() { Switch(true); }
    void StopLight() { Switch(false); }

  private:
    void Switch(bool on) {
        isOn = on;
        SetBlinking(sirenLight, on, 0.5f);
        if (!on) SetAlpha(restAlpha);
    }

    void SetAlpha(float alpha) {
        if (auto light = GetFrom<SpriteRenderer>(sirenLight)) light->SetAlpha(alpha);
    }

    bool isOn = false;
    float restAlpha = 0;
};
DESCRIBE_WITH_UNUSED(KTCAirportSirenLight, playFromStart, sirenLight, UNUSED_FIELD(float, waitTime), restsDark)
    .ContentOnly({"restsDark"});
METHODS(KTCAirportSirenLight, StartLight, StopLight);

// The music of the mirror ball. Unlike its base, it is always silent without a target.
class KTCAirportSoundsManager : public KTCMallSoundManager {
    COMPONENT(KTCAirportSoundsManager, KTCMallSoundManager)
    void Start() override {
        if (!target && !setSelfTarget) sound = nullptr;
        Super::Start();
    }
};
DESCRIBE(KTCAirportSoundsManager).NotSaved();

// The switch of a mirror ball. A tap lets the ball down, with music and lights. The next tap pulls it up again.
class KTCAiportDiscoBall : public KTInteractive {
    COMPONENT(KTCAiportDiscoBall, KTInteractive)
    RComponent lightsAnimation, bigLightsAnimation;  // the big lights are hidden while it's off
    RGameObject turnedOnButton, door;                // a lamp that blinks, and the hatch of the ball
    RComponent discoBallSound;                       // on the ball itself
    float topPos = 0, botPos = 0;                    // heights of the ball, in its parent's space
    bool isOn = false;
    bool goesOn = false;  // also after a restart; otherwise a ball that is down is silent then, and a tap pulls it up

    void WhenLoaded() override {
        if (!blinking && (goesOn || !isOn)) MoveBall(0);
    }
    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        MoveBall(1);
    }

  private:
    void MoveBall(float seconds) {
        StopAllRoutines();
        SetShown(turnedOnButton, isOn);
        if (isOn) blinking = StartRoutine(ButtonBlink());
        StartRoutine(DiscoBall(seconds));
    }

    Routine ButtonBlink() {
        for (bool lit = true;; lit = !lit) {
            SetShown(turnedOnButton, lit);
            co_await Seconds(0.2f);
        }
    }

    void SetMusicAndLightsOn(bool on) {
        PlayOrStop(discoBallSound.GetTarget<KTCAirportSoundsManager>(), on);
        RunAnimation(lightsAnimation.GetTarget<KTEObjectAnimation>(), on);
        auto bigLights = bigLightsAnimation.GetTarget<KTEObjectAnimation>();
        if (!bigLights) return;
        bigLights->SetActive(on);
        RunAnimation(bigLights, on);
    }

    Routine DiscoBall(float seconds) {
        auto ball = discoBallSound.GetTarget<KTCAirportSoundsManager>();
        SetShown(door, true);
        if (!isOn) SetMusicAndLightsOn(false);
        if (ball) co_await Tween::MoveTo(ball, OnlyY(isOn ? botPos : topPos), seconds).Local().Ease(Ease::Linear);
        if (isOn) SetMusicAndLightsOn(true);
        SetShown(door, isOn);
    }

    RoutineHandle blinking;  // while the ball is on
};
DESCRIBE(KTCAiportDiscoBall, lightsAnimation, bigLightsAnimation, turnedOnButton, door, discoBallSound, topPos, botPos,
         isOn, goesOn)
    .ContentOnly({"goesOn"});

// A fire button. After a tap it stays pressed and a warning light pulses, until the next tap.
class KTCAirportFireButton : public KTInteractive {
    COMPONENT(KTCAirportFireButton, KTInteractive)
    Ref<GameObject> button, flashingLight;

    void Start() override { ShowAlarm(); }
    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        ShowAlarm();
        RaiseButton(isOn ? -kDepth : kDepth);
    }

    void BeforeSave() override {  // a restart ends the alarm, so the button is saved as if it weren't pressed
        if (isOn) RaiseButton(kDepth);
    }

  private:
    static constexpr float kDepth = 0.07f;
    static constexpr float kPulse = 1.5f;  // seconds
    void ShowAlarm() {
        SetShown(flashingLight, isOn);
        SetBlinking(flashingLight, isOn, kPulse / 2);
    }

    void RaiseButton(float height) {
        if (button) button->transform->SetLocalPosition(button->transform->LocalPosition() + Vector3(0, height));
    }

    bool isOn = false;
};
DESCRIBE(KTCAirportFireButton, button, flashingLight).NotSaved();

}  // namespace
