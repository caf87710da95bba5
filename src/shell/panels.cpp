#include "shell/panels.h"

#include "core/basics/named_events.h"
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/scene/frame.h"

DESCRIBE(UIObject, uniqueID).NotSaved();
DESCRIBE(UIClickable, type, scale).NotSaved();
METHODS(UIClickable, OnCompleteAnimation);
EVENTS(UIClickable, OnClick, OnClickWithType, OnClickThis);
DESCRIBE(UITextButton, txt).NotSaved();
DESCRIBE(UIScreen, type).NotSaved();
DESCRIBE(UIPopup, type).NotSaved();
DESCRIBE(UIPopUpMessage, btnOk).NotSaved();
DESCRIBE(UIPopUpMessageQuit).NotSaved();

bool UIObject::Active() const { return gameObject->ActiveSelf(); }
void UIObject::SetActive(bool on) { gameObject->SetActive(on); }

void UIClickable::OnPointerClick(const Pointer&) {
    if (!isClickable) return;
    isClickable = false;
    Tween::ScaleFrom(this, {scale, scale}, 0.2f).Unscaled().Then(this, &Self::OnCompleteAnimation);
}

void UIClickable::OnCompleteAnimation() {
    isClickable = true;
    bool wasForgotten = std::exchange(isForgotten, false);
    if (wasForgotten) return;
    OnClick();
    OnClickWithType(type);
    OnClickThis(this);
}

void UIScreen::Show() { gameObject->SetActive(true); }
void UIScreen::Hide() { gameObject->SetActive(false); }

bool UIPopup::Active() const {
    return type == Type::Banner ? transform->LocalScale().x == 1 : gameObject->ActiveSelf();
}

void UIPopup::SetActive(bool on) {
    if (type == Type::Banner)
        transform->SetLocalScale(on ? Vector3(1, 1, 1) : Vector3());
    else
        gameObject->SetActive(on);
}

void UIPopUpMessage::Awake() { Listen(btnOk->OnClick, &Self::HandleConfirmed); }
void UIPopUpMessageQuit::HandleConfirmed() { Device::Quit(); }

namespace {

// A picture that turns during a download.
class UILoading : public UIObject {
    COMPONENT(UILoading, UIObject)
    void Update() override { transform->SetLocalEuler({0, 0, transform->LocalEuler().z + 100 * Time::Delta()}); }
    void OnDisable() override { transform->SetLocalEuler({}); }
};
DESCRIBE(UILoading).NotSaved();

// A line that slides in from above.
class NotificationPopup : public Component {
    COMPONENT(NotificationPopup, Component)
    void Show() { Slide(-5); }
    void Hide() { Slide(100); }
    void Slide(float height) {
        auto* rectangle = static_cast<RectTransform*>(transform);
        Vector2 from = rectangle->AnchoredPosition();
        Tween::Value(this, from.y, height, 0.5f, [=](float y) { rectangle->SetAnchoredPosition({from.x, y}); });
    }
};
DESCRIBE(NotificationPopup).NotSaved();
METHODS(NotificationPopup, Show, Hide);

}  // namespace
