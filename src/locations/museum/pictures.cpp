#include "behaviours/generic/lists.h"
#include "behaviours/generic/switched_prop.h"
#include "engine/draw/text_mesh.h"

// What shows pictures and numbers. After a restart it goes on from what is seen.
namespace {

// A film of a few pictures, over and over. While it is off there is a still.
class KTCMuseumProjector : public KTInteractive {
    COMPONENT(KTCMuseumProjector, KTInteractive)
    Ref<Transform> animationTransform;  // its children are the film
    Ref<Transform> defaultTransform;    // the still
    float animSpeed = 0.5f;             // seconds a picture
    bool loop = true;
    bool isPlaying = false;
    int curr = 0;

    void WhenLoaded() override { Play(!defaultTransform->gameObject->ActiveSelf()); }
    void OnPointerDown(Object*, Vector2) override { Play(!isPlaying); }

  private:
    void Play(bool on) {
        StopAllRoutines();
        isPlaying = on;
        ShowOnlyChild(animationTransform, -1);
        defaultTransform->gameObject->SetActive(!on);
        if (on && animationTransform->ChildCount()) StartRoutine(StartAnimation());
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
DESCRIBE(KTCMuseumProjector, animationTransform, defaultTransform, animSpeed, loop)
.NotSaved();

// A screen. The first tap switches it on; then every third one shows the next picture, and after the last it is off.
class KTCMuseumMonitor : public KTInteractive {
    COMPONENT(KTCMuseumMonitor, KTInteractive)
    std::vector<Ref<Sprite>> monitorStates;
    Ref<SpriteRenderer> monitor;
    int startIndex = 0;  // of the next picture; 0: it is off
    Ref<AudioClip> clickSound;

    void WhenLoaded() override {
        auto shown = std::find(monitorStates.begin(), monitorStates.end(), monitor->GetSprite());
        bool isOn = monitor->Enabled() && shown != monitorStates.end();
        startIndex = isOn ? int(shown - monitorStates.begin()) + 1 : 0;
    }
    void OnPointerDown(Object*, Vector2) override {
        constexpr int kTaps = 3;
        PlaySoundHere(clickSound);
        if (startIndex > 0 && ++numberClicked < kTaps) return;
        numberClicked = 0;
        startIndex = size_t(startIndex) < monitorStates.size() ? startIndex + 1 : 0;
        Show();
    }

  private:
    void Show() {
        monitor->SetEnabled(startIndex > 0);
        if (startIndex > 0) monitor->SetSprite(monitorStates.at(size_t(startIndex) - 1));
    }
    int numberClicked = 0;
};
DESCRIBE(KTCMuseumMonitor, monitorStates, monitor, clickSound)
.NotSaved();

// Gives two banners new pictures, which are never the same.
class KTCMuseumChangeBanner : public KTInteractive {
    COMPONENT(KTCMuseumChangeBanner, KTInteractive)
    std::vector<Ref<Sprite>> availableList;  // at least three
    RGameObject rightGameObject, leftGameObject;

    void OnPointerDown(Object*, Vector2) override {
        auto left = leftGameObject.Target()->Get<SpriteRenderer>(),
             right = rightGameObject.Target()->Get<SpriteRenderer>();
        Change(left, nullptr);
        Change(right, left->GetSprite());
    }

  private:
    void Change(const Ref<SpriteRenderer>& banner, const Ref<Sprite>& other) {
        auto choice = availableList;
        std::erase_if(choice, [&](auto& picture) { return picture == banner->GetSprite() || picture == other; });
        if (!choice.empty()) banner->SetSprite(OneOf(choice));
    }
};
DESCRIBE(KTCMuseumChangeBanner, availableList, rightGameObject, leftGameObject)
.NotSaved();

// A sign that promises ever more off the price.
class KTCMuseumSaleStand : public KTInteractive {
    COMPONENT(KTCMuseumSaleStand, KTInteractive)
    int sale = 10;  // per cent
    Ref<TextMesh> salePercentage3D;

    void WhenLoaded() override { sale = std::atoi(salePercentage3D->Text().c_str()); }
    void OnPointerDown(Object*, Vector2) override {
        sale += 10;
        if (sale >= 100) sale /= 10;
        Write();
    }

  private:
    void Write() { salePercentage3D->SetText(std::to_string(sale / 10) + "0%"); }
};
DESCRIBE(KTCMuseumSaleStand, salePercentage3D)
.NotSaved();

// The sign on the roof of a taxi.
class KTCMuseumTaxi : public SwitchedProp {
    COMPONENT(KTCMuseumTaxi, SwitchedProp)
    Ref<Sprite> onButton, offButton;

    void Start() override {
        if (auto picture = Below<SpriteRenderer>()) isOn = picture->GetSprite() == onButton;
        Super::Start();
    }
    void Switch(bool on) override {
        Super::Switch(on);
        if (auto picture = Below<SpriteRenderer>()) picture->SetSprite(on ? onButton : offButton);
    }
};
DESCRIBE(KTCMuseumTaxi, onButton, offButton)
.NotSaved();

}  // namespace
