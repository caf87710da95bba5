#include "core/basics/saving.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "locations/museum/looks.h"

// The screens and the window of the hall where the rocket stands. Only their looks are saved. After a restart these
// tell what is on.
namespace {

// A projector. It repeats a film of a few pictures. While it is off, it shows another picture.
class KTCMuseumProjector : public KTInteractive {
    COMPONENT(KTCMuseumProjector, KTInteractive)
    Ref<Transform> animationTransform;  // its children are the pictures of the film
    Ref<Transform> defaultTransform;    // the picture while it is off
    float animSpeed = 0.5f;             // seconds for each picture
    bool loop = true;
    bool isPlaying = false;
    int curr = 0;

    void Awake() override {
        if (!Saving::IsLoading()) ShowDefault(!isPlaying);
    }

    void Start() override { Play(defaultTransform ? !defaultTransform->gameObject->ActiveSelf() : isPlaying); }
    void OnPointerDown(Vector2) override { Play(!isPlaying); }

  private:
    void ShowDefault(bool on) { SetShown(defaultTransform, on); }

    void Play(bool on) {
        StopAllRoutines();
        isPlaying = on;
        ShowOnlyChild(animationTransform, -1);
        ShowDefault(!on);
        if (on && animationTransform && animationTransform->ChildCount()) StartRoutine(StartAnimation());
    }

    Routine StartAnimation() {
        do {
            for (curr = 0; curr < animationTransform->ChildCount(); ++curr) {
                ShowOnlyChild(animationTransform, curr);
                co_await Seconds(animSpeed);
            }
        } while (loop);
        ShowOnlyChild(animationTransform, -1);
    }
};
DESCRIBE(KTCMuseumProjector, animationTransform, defaultTransform, animSpeed, loop, isPlaying).NotSaved();

// A monitor. The first tap switches it on. Then every third tap shows the next picture. After the last picture the
// monitor goes off.
class KTCMuseumMonitor : public KTInteractive {
    COMPONENT(KTCMuseumMonitor, KTInteractive)
    List<Ref<Sprite>> monitorStates;
    Ref<SpriteRenderer> monitor;
    int startIndex = 0;  // of the picture after the one that is seen; 0: the monitor is off
    Ref<AudioClip> clickSound;

    void Awake() override {
        if (!Saving::IsLoading() && startIndex > 0) ShowState();
    }

    void WhenLoaded() override {
        if (!monitor) return;
        auto shown = std::find(monitorStates.begin(), monitorStates.end(), monitor->GetSprite());
        bool isOn = monitor->Enabled() && shown != monitorStates.end();
        startIndex = isOn ? int(shown - monitorStates.begin()) + 1 : 0;
    }

    void OnPointerDown(Vector2) override {
        constexpr int kTaps = 3;
        PlaySoundHere(clickSound);
        if (startIndex > 0 && ++numberClicked < kTaps) return;
        numberClicked = 0;
        startIndex = size_t(startIndex) < monitorStates.size() ? startIndex + 1 : 0;
        ShowState();
    }

  private:
    void ShowState() {
        if (!monitor) return;
        monitor->SetEnabled(startIndex > 0);
        if (startIndex > 0) monitor->SetSprite(monitorStates.at(size_t(startIndex) - 1));
    }

    int numberClicked = 0;
};
DESCRIBE(KTCMuseumMonitor, monitorStates, monitor, startIndex, clickSound).NotSaved();

// A window that is up as long as all three buttons are on.
class KTCMuseumOpenWindow : public KTBehaviour {
    COMPONENT(KTCMuseumOpenWindow, KTBehaviour)
    Ref<KTClickableObject> button1, button2, button3;
    bool hasBeenClick1 = false, hasBeenClick2 = false, hasBeenClick3 = false;
    bool isDown = true;
    Ref<Transform> UpPosition, downPosition;
    Ref<GameObject> window;

    void Awake() override {
        isRestored = Saving::IsLoading();
        if (!isRestored) ShowButtons();
    }

    void Start() override {
        if (button1) Listen(button1->OnPointerDown, &Self::HandleButton1);
        if (button2) Listen(button2->OnPointerDown, &Self::HandleButton2);
        if (button3) Listen(button3->OnPointerDown, &Self::HandleButton3);
        hasBeenClick1 = IsOn(button1, hasBeenClick1);
        hasBeenClick2 = IsOn(button2, hasBeenClick2);
        hasBeenClick3 = IsOn(button3, hasBeenClick3);
        if (isRestored) isDown = !CheckIfAllOn();
        SettleWindow();
    }

    bool CheckIfAllOn() { return hasBeenClick1 && hasBeenClick2 && hasBeenClick3; }

  private:
    void SettleWindow() {
        auto target = WindowTarget();
        if (!target) return;
        Tween::Stop(window);
        window->transform->SetPosition(target->Position());
    }

    void HandleButton1() { ToggleButton(hasBeenClick1); }
    void HandleButton2() { ToggleButton(hasBeenClick2); }
    void HandleButton3() { ToggleButton(hasBeenClick3); }
    void ToggleButton(bool& button) {
        button = !button;
        ShowButtons();
        if (isDown != CheckIfAllOn()) return;
        isDown = !isDown;
        if (auto target = WindowTarget()) Tween::MoveTo(window, target->Position(), 2).Ease(Ease::Linear);
    }

    void ShowButtons() {
        ShowLook(button1, hasBeenClick1);
        ShowLook(button2, hasBeenClick2);
        ShowLook(button3, hasBeenClick3);
    }

    Ref<Transform> WindowTarget() const {
        if (!window) return nullptr;
        return isDown ? downPosition : UpPosition;
    }

    bool isRestored = false;  // the window was saved; then its buttons tell whether it is down
};
DESCRIBE(KTCMuseumOpenWindow, hasBeenClick1, button1, hasBeenClick2, button2, hasBeenClick3, button3, isDown,
         UpPosition, downPosition, window)
    .NotSaved()
    .Ignores({"animationIsPlaying"});
METHODS(KTCMuseumOpenWindow, CheckIfAllOn);

}  // namespace
