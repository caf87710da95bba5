#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Things at the entrance of the dance school.
namespace {

// A phone charger. It sends "Open" to the phone's state machine when the phone is laid there, and "True" when the phone
// is taken away.
class KTCDanceSchoolIphoneCharger : public KTResponse {
    COMPONENT(KTCDanceSchoolIphoneCharger, KTResponse)
    void OnReceivedObject(KTDraggableObject* phone) override { phone->TellMachine("Open"); }
    void OnRemovedObject(KTDraggableObject* phone) override { phone->TellMachine("True"); }
};
DESCRIBE(KTCDanceSchoolIphoneCharger);

// A thing that changes to a random colour with every tap.
class KTCDanceSchoolColorChanger : public KTInteractive {
    COMPONENT(KTCDanceSchoolColorChanger, KTInteractive)
    Ref<SpriteRenderer> toBeColored;
    float coloringDuration = 1;  // seconds
    bool keepsColor = false;     // after a restart

    void Start() override {
        if (!toBeColored) toBeColored = Within<SpriteRenderer>();
        if (!keepsColor || toBeColored->GetColor() == kWhite) BlendToRandomColor();
    }

    void OnPointerDown(Vector2) override {
        LockFor(coloringDuration);
        BlendToRandomColor();
    }

  private:
    void BlendToRandomColor() {
        Color newColor{Random::Value(), Random::Value(), Random::Value(), 1};
        newColor = (newColor * (1 / std::max({newColor.r, newColor.g, newColor.b, 0.1f}))).WithAlpha(1);  // never dark
        Tween::Value(toBeColored, toBeColored->GetColor(), newColor, coloringDuration, [this](Color color) {
            toBeColored->SetColor(color);
        }).Ease(Ease::Linear);
    }
};
DESCRIBE(KTCDanceSchoolColorChanger, toBeColored, coloringDuration, keepsColor).NotSaved();

}  // namespace
