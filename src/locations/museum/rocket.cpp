#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/saving.h"
#include "engine/particles/particle_system.h"
#include "locations/museum/looks.h"
#include "ui/object_list.h"

// A rocket and the desk from which it is launched.
namespace {

// A rocket. It flies up into the sky with the people who sit in it, and lands where it stood before.
class Rocket : public KTBehaviour {
    COMPONENT(Rocket, KTBehaviour)

    void TakeOff() {  // works also while it is still on the way back
        if (!flight) padHeight = LocalPosition().y;
        flight.Begin(this, kRise + kAway + kFall, &Self::HandleLanded);
        flight.lock.CloseAll(this);
        flightRoutine.Stop();
        flightRoutine = StartRoutine(Fly(LocalPosition().y - padHeight));
    }

  private:
    static constexpr float kRise = 3, kAway = 1, kFall = 3.5f;  // seconds
    static constexpr float kSky = 13;

    Routine Fly(float from) {
        co_await Over(kRise,
                      [=, this](float part) { SetLocalPositionY(padHeight + Lerp(from, kSky, part * part * part)); });
        co_await Seconds(kAway);
        co_await Over(kFall, [this](float part) { SetLocalPositionY(padHeight + kSky * (1 - part) * (1 - part)); });
    }

    void HandleLanded() {
        flightRoutine.Stop();
        SetLocalPositionY(padHeight);
        if (auto flames = Within<ParticleSystem>()) flames->Stop();
    }

    float padHeight = 0;
    TimedWork flight;
    RoutineHandle flightRoutine;
};
DESCRIBE(Rocket).NotSaved();

// A count-down. Each step has a picture and a sound. The rocket takes off one step before the last.
class KTCMuseumCountDown : public KTBehaviour {
    COMPONENT(KTCMuseumCountDown, KTBehaviour)
    List<Ref<AudioClip>> sounds;
    Ref<AudioClip> moveForwardsound;
    RGameObject rButton;        // the launch button, which is switched off at the end
    Ref<Transform> animations;  // its children are the steps
    float animSpeed = 1;        // seconds for each
    int curr = 0;
    RGameObject particle;  // the flames; if they belong to a Rocket, it takes off

    void StartAnimation() {
        SetActive(true);
        StartRoutine(PlayingAnimation());
    }

    void StopAnimation() {
        StopAt(-1);
        SetActive(false);
    }

    void SetToFirstState() { StopAt(0); }
    void SetToEndState() { StopAt(CountSteps() - 1); }

  private:
    int CountSteps() const { return animations ? animations->ChildCount() : 0; }
    void StopAt(int step) {
        StopAllRoutines();
        ShowOnlyChild(animations, step);
        curr = 0;
    }

    Routine PlayingAnimation() {
        curr = 0;
        do {
            ShowOnlyChild(animations, curr);
            if (size_t(curr) < sounds.size()) PlaySoundHere(sounds[curr]);
            if (curr > 0 && curr == CountSteps() - 2) LaunchRocket();
            co_await Seconds(animSpeed);
        } while (++curr < CountSteps());
        if (auto button = GetAbove<SwitchedProp>(rButton.Target()))
            button->Switch(false);
        else
            StopAnimation();
    }

    void LaunchRocket() {
        PlaySoundHere(moveForwardsound);
        constexpr auto kPlanets = "PlanetsScroll";  // the name of the planets, in any room
        for (auto* list : GameObject::FindAll<KTEScrollableObjectList>(Inactive::Include)) {
            if (list->GetName() != kPlanets) continue;
            list->ShowNext();
            StartFlames();
            break;
        }
    }

    void StartFlames() {
        if (!particle.IsAssigned()) return;
        if (auto flames = particle.Target()->Within<ParticleSystem>()) flames->Play();
        if (auto rocket = particle.Target()->Above<Rocket>()) rocket->TakeOff();
    }
};
DESCRIBE(KTCMuseumCountDown, sounds, moveForwardsound, rButton, animations, animSpeed, curr, particle).NotSaved();
METHODS(KTCMuseumCountDown, StartAnimation, StopAnimation, SetToFirstState, SetToEndState);

// The launch button. It starts the count-down, or stops it again. It has one look for on, and one for off.
class KTCMuseumLaunchButton : public SwitchedProp {
    COMPONENT(KTCMuseumLaunchButton, SwitchedProp)
    Ref<AudioClip> ambLoop;
    RGameObject rCountDown, rControlPanel;

    void Awake() override {  // it is off after every start
        if (isOn && !Saving::IsLoading()) SwapLooks(this);
        isOn = false;
    }

    void Start() override {
        whileOn.sound = LoopSound(ambLoop);
        Super::Start();
    }

    void BeforeSave() override { Switch(false); }
    void Switch(bool on) override {
        if (on != isOn) SwapLooks(this);
        Super::Switch(on);
        auto panel = GetFrom<FrameAnimation>(rControlPanel.Target());
        auto countDown = GetFrom<KTCMuseumCountDown>(rCountDown.Target());
        if (on) {
            if (panel) panel->PlayAnimation();
            if (countDown) countDown->StartAnimation();
        } else {
            if (panel) panel->StopAnimation();
            if (countDown) countDown->StopAnimation();
        }
    }
};
DESCRIBE(KTCMuseumLaunchButton, ambLoop, rCountDown, rControlPanel, isOn).NotSaved();
METHOD_AS(KTCMuseumLaunchButton, StopEverything, [](KTCMuseumLaunchButton& button) { button.Switch(false); });

// A view into space. Every tap shows the next picture.
class KTCMuseumChangeSpaceBackground : public TapCycle {
    COMPONENT(KTCMuseumChangeSpaceBackground, TapCycle)
    int curr = 0;

    void Start() override {
        pictureCount = transform->ChildCount();
        for (int i = 0; i < pictureCount; ++i)
            if (transform->Child(i)->gameObject->ActiveSelf()) curr = i;
        Super::Start();
    }

  private:
    int& Current() override { return curr; }
    int Count() const override { return pictureCount; }
    void Show(int number) override {
        for (int i = 0; i < pictureCount; ++i) transform->Child(i)->gameObject->SetActive(i == number);
    }

    int pictureCount = 0;  // later there are more children, because sounds are added
};
DESCRIBE(KTCMuseumChangeSpaceBackground).NotSaved().Ignores({"curr"});

}  // namespace
