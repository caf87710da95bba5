#include "behaviours/toolkit/set_shown.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// The room from which the fire station is led.
namespace {

// A control panel. One button slides it down and out of the way, and another one slides it up again.
class KTCFireStationControlPanelShowHide : public KTBehaviour {
    COMPONENT(KTCFireStationControlPanelShowHide, KTBehaviour)
    Ref<Transform> pannel;
    Ref<KTClickableObject> buttonDown, buttonUp;
    bool isDown = false;
    float offset = 1;  // units that the panel goes down; negative: up

    void Start() override {
        Listen(buttonUp->OnPointerDown, &Self::HandleUp);
        Listen(buttonDown->OnPointerDown, &Self::HandleDown);
        upPlace = pannel->LocalPosition();
    }

    void BeforeSave() override {  // the panel is saved in its first place, because Start reads that place
        Tween::Stop(pannel);
        pannel->SetLocalPosition(upPlace);
        After(0, [this] { pannel->SetLocalPosition(CurrentPlace()); });
    }

  private:
    void HandleUp() { SetDown(false); }
    void HandleDown() { SetDown(true); }
    void SetDown(bool down) {
        isDown = down;
        Tween::MoveTo(pannel, CurrentPlace(), 1).Local();
    }

    Vector3 CurrentPlace() const { return upPlace - Vector3(0, isDown ? offset : 0, 0); }
    Vector3 upPlace;
};
DESCRIBE(KTCFireStationControlPanelShowHide, pannel, buttonDown, buttonUp, isDown, offset).NotSaved();

// A radar screen. Its hand turns around, and after every turn a random dot shines.
class KTCFireStationRadar : public KTBehaviour {
    COMPONENT(KTCFireStationRadar, KTBehaviour)
    Ref<Transform> radarhand, reddotgroup;
    int lastDotEnabled = 0;

    void Start() override {
        Tween::RotateBy(radarhand, 1, kSeconds).Local().Ease(Ease::Linear).Loop();
        Every(0, kSeconds, &Self::GenerateRandomDot);
    }

  private:
    static constexpr float kSeconds = 5;

    void GenerateRandomDot() {
        int dots = reddotgroup->ChildCount();
        lastDotEnabled = Random::Index(dots);
        for (int i = 0; i < dots; ++i)
            reddotgroup->Child(i)->gameObject->Within<SpriteRenderer>()->SetEnabled(i == lastDotEnabled);
    }
};
DESCRIBE(KTCFireStationRadar, radarhand, reddotgroup, lastDotEnabled).NotSaved();

// The cradle of a telephone: a lamp shines while the handset is off.
class KTCFireStationPhoneIndicators : public KTResponse {
    COMPONENT(KTCFireStationPhoneIndicators, KTResponse)
    RGameObject indicatorOn, indicatorOff;

    void OnReceivedObject(KTDraggableObject*) override { SetOffHook(false); }
    void OnRemovedObject(KTDraggableObject*) override { SetOffHook(true); }

  private:
    void SetOffHook(bool isOff) {
        SetShown(indicatorOn, isOff);
        SetShown(indicatorOff, !isOff);
    }
};
DESCRIBE(KTCFireStationPhoneIndicators, indicatorOn, indicatorOff);

}  // namespace
