#include "behaviours/toolkit/settle.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// The room from which the fire station is led.
namespace {

// A control panel. One button slides it down and out of the way, and another one slides it up again. Each button goes
// along with its own slide, and comes back with the other one.
class KTCFireStationControlPanelShowHide : public KTBehaviour {
    COMPONENT(KTCFireStationControlPanelShowHide, KTBehaviour)
    Ref<Transform> pannel;
    Ref<KTClickableObject> buttonDown, buttonUp;
    bool isDown = false;       // true at the start: the panel stands below
    float offset = 1;          // units that the panel goes down; negative: up
    bool buttonsStay = false;  // true: only the panel moves

    void Start() override {
        if (buttonUp) Listen(buttonUp->OnPointerDown, &Self::HandleUp);
        if (buttonDown) Listen(buttonDown->OnPointerDown, &Self::HandleDown);
        if (pannel) panel = {pannel, pannel->LocalPosition()};
        for (auto& button : {buttonUp, buttonDown}) {
            if (!button) continue;
            bool stays = buttonsStay || button->transform->IsWithin(pannel.get());
            (button == buttonDown ? lower : upper) = {stays ? nullptr : button->transform, button->LocalPosition3()};
        }
    }

    void BeforeSave() override {  // all is saved in its first place, because Start reads that place
        for (auto* part : {&panel, &upper, &lower}) Settle(part->object, part->firstPlace);
    }

  private:
    void HandleUp() { SetDown(false); }
    void HandleDown() { SetDown(true); }
    void SetDown(bool down) {  // both buttons may be the same one
        if (down == isDown || slide) return;
        isDown = down;
        panel.height += down ? -offset : offset;
        lower.height = down ? -offset : 0;
        upper.height = down ? 0 : offset;
        for (auto* part : {&panel, &upper, &lower})
            if (part->object) slide = Tween::MoveTo(part->object, part->Place(), 1).Local();
    }

    struct Part {
        Ref<Transform> object;  // null: it doesn't move
        Vector3 firstPlace;
        float height = 0;  // above its first place

        Vector3 Place() const { return firstPlace + Vector3(0, height, 0); }
    };
    Part panel, upper, lower;
    Tween slide;
};
DESCRIBE(KTCFireStationControlPanelShowHide, pannel, buttonDown, buttonUp, isDown, offset, buttonsStay).NotSaved();

// A radar screen. Its hand turns around, and after every turn a random dot shines.
class KTCFireStationRadar : public KTBehaviour {
    COMPONENT(KTCFireStationRadar, KTBehaviour)
    Ref<Transform> radarhand, reddotgroup;
    int lastDotEnabled = 0;  // the dot that shines

    void Start() override {
        if (radarhand) Tween::RotateBy(radarhand, 1, kSeconds).Local().Ease(Ease::Linear).Loop();
        if (!reddotgroup) return;
        ShowDot();
        Every(kSeconds, kSeconds, &Self::GenerateRandomDot);
    }

  private:
    static constexpr float kSeconds = 5;

    void GenerateRandomDot() {
        lastDotEnabled = Random::Index(reddotgroup->ChildCount());
        ShowDot();
    }

    void ShowDot() {
        for (int i = 0; i < reddotgroup->ChildCount(); ++i)
            if (auto dot = reddotgroup->Child(i)->Within<SpriteRenderer>()) dot->SetEnabled(i == lastDotEnabled);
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
