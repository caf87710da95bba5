#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/draw/text_mesh.h"

// Screens, banners and signs. After a restart they go on from the picture or number that the room was saved with.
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

// A monitor. The first tap switches it on. Then every third tap shows the next picture. After the last picture the
// monitor goes off.
class KTCMuseumMonitor : public KTInteractive {
    COMPONENT(KTCMuseumMonitor, KTInteractive)
    std::vector<Ref<Sprite>> monitorStates;
    Ref<SpriteRenderer> monitor;
    int startIndex = 0;  // of the picture after the one that is seen; 0: the monitor is off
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

// A tap gives both banners new pictures. The two are never the same.
class KTCMuseumChangeBanner : public KTInteractive {
    COMPONENT(KTCMuseumChangeBanner, KTInteractive)
    std::vector<Ref<Sprite>> availableList;  // at least three
    RGameObject rightGameObject, leftGameObject;

    void OnPointerDown(Object*, Vector2) override {
        auto left = leftGameObject.Target()->Get<SpriteRenderer>();
        auto right = rightGameObject.Target()->Get<SpriteRenderer>();
        ChangePicture(left, nullptr);
        ChangePicture(right, left->GetSprite());
    }

  private:
    void ChangePicture(const Ref<SpriteRenderer>& banner, const Ref<Sprite>& neighbour) {
        auto choice = availableList;
        std::erase_if(choice, [&](auto& picture) { return picture == banner->GetSprite() || picture == neighbour; });
        if (!choice.empty()) banner->SetSprite(OneOf(choice));
    }
};
DESCRIBE(KTCMuseumChangeBanner, availableList, rightGameObject, leftGameObject)
.NotSaved();

// A sale sign. Every tap adds 10% to the discount. After 90% it begins again with 10%.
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

// The sign on the roof of a taxi. A tap switches its light.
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
