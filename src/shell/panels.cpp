/*
 * Implements the small parts of the app's canvas: clickable objects, screens, popups and a few
 * moving pictures. Most are shown and hidden by switching their object on and off, but banners and
 * the sign-in question are scaled to nothing instead and so stay active. A click on a UIClickable
 * first plays an animation, and its listeners hear of it when that ends.
 */
#include "shell/panels.h"

#include "core/basics/named_events.h"
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

DESCRIBE(UIObject, uniqueID).NotSaved();
METHODS(UIObject, Show, Hide, SetObjectImage);
DESCRIBE(UIClickable, type, scale, isClickable).NotSaved().Ignores({"pointerMouseDownPosition"});
METHODS(UIClickable, OnCompleteAnimation);
EVENTS(UIClickable, OnClick, OnClickWithType, OnClickThis);
DESCRIBE(UITextButton, txt, isCorrect).NotSaved();
DESCRIBE(UIScreen, type).NotSaved();
METHODS(UIScreen, Show, Hide);
DESCRIBE(UIPopup, type).NotSaved();
METHODS(UIPopup, Show, Hide);
DESCRIBE(UIPopUpMessage, btnOk).NotSaved();
DESCRIBE(UIPopUpMessageQuit).NotSaved();
constexpr auto kOtherMessages = "the town's messages are on the canvas of the app";
DESCRIBE(UIPopupGPS, panel, okButton).NotSaved().NotInContent(kOtherMessages);
METHODS(UIPopupGPS, Show, Hide);

bool UIObject::Active() const { return gameObject->ActiveSelf(); }
void UIObject::SetActive(bool on) { gameObject->SetActive(on); }
void UIObject::SetObjectImage(const Ref<Image>& other) { Get<Image>()->SetSprite(other->GetSprite()); }

void UIClickable::OnPointerClick(const Pointer&) {
    if (!isClickable) return;
    // Further clicks are ignored until OnCompleteAnimation, so one animation brings at most one
    // round of events.
    isClickable = false;
    Tween::ScaleFrom(this, {scale, scale}, 0.2f).Unscaled().Then(this, &Self::OnCompleteAnimation);
}

void UIClickable::OnCompleteAnimation() {
    // This comes before the events, so that a listener can block the button again and have that
    // last.
    isClickable = true;
    // The exchange also clears the mark, so it silences one click and the next one works again.
    bool wasForgotten = std::exchange(isForgotten, false);
    if (wasForgotten) return;
    OnClick();
    OnClickWithType(type);
    OnClickThis(this);
}

void UIScreen::Show() { gameObject->SetActive(true); }
void UIScreen::Hide() { gameObject->SetActive(false); }

bool UIPopup::Active() const {
    // The exact comparison works because SetActive gives a banner a scale of exactly 1 or 0.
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

void UIPopupGPS::Awake() {
    // The first popup stays the instance. A later one still works its button, but Start doesn't
    // keep it across scenes.
    if (!instance) instance = this;
    Listen(okButton->onClick, &Self::Hide);
    Hide();
}

void UIPopupGPS::Start() {
    if (instance == this && !transform->Parent()) Scene::KeepAcrossScenes(gameObject);
}

// Components that start nothing, because other parts of the app do their work.
WITHOUT_EFFECT(FBMessaging, HuaweiAnalyticsManager, Notification, ParseManager, ServicesManager);

namespace {

// A picture that turns during a download.
class UILoading : public UIObject {
    COMPONENT(UILoading, UIObject)
    void Update() override { transform->SetLocalEuler({0, 0, transform->LocalEuler().z + 100 * Time::Delta()}); }
    // The next download then begins with an upright picture.
    void OnDisable() override { transform->SetLocalEuler({}); }
};
DESCRIBE(UILoading).NotSaved();

// A line that slides in from above.
class NotificationPopup : public Component {
    COMPONENT(NotificationPopup, Component)
    void Show() { Slide(-5); }
    void Hide() { Slide(100); }
    void Slide(float height) {
        auto* rectangle = As<RectTransform>(transform);
        if (!rectangle) return;
        // The slide begins at the present place, so a Hide during a Show turns back from there
        // instead of jumping.
        Tween::Value(this, Vector3(rectangle->AnchoredPosition()), {0, height, 0}, 0.5f,
                     [=](Vector3 place) { rectangle->SetAnchoredPosition(place); });
    }
};
DESCRIBE(NotificationPopup).NotSaved().Ignores({"isVisible"});
METHODS(NotificationPopup, Show, Hide);

// A question that both its buttons close.
class UIPopUpSignIn : public Component {
    COMPONENT(UIPopUpSignIn, Component)
    Ref<Button> okButton, noButton;
    Ref<GameObject> background;

    void Awake() override {
        Listen(okButton->onClick, &Self::SignIn);
        Listen(noButton->onClick, &Self::Exit);
    }
    void Start() override {
        Transform* canvas = transform->Parent();
        // The popup is a child of the canvas, so the canvas is what must be kept, and only when it
        // has no parent itself.
        if (canvas && !canvas->Parent()) Scene::KeepAcrossScenes(canvas->gameObject);
    }
    void ShowPopUp() { SetSize({1, 1, 1}); }
    void SignIn() { SetSize({}); }
    void Exit() { SetSize({}); }
    void SetSize(Vector3 size) {
        transform->SetLocalScale(size);
        // The background doesn't have to be within the popup, so it gets the size separately.
        if (background) background->transform->SetLocalScale(size);
    }
};
DESCRIBE(UIPopUpSignIn, okButton, noButton, background).NotSaved().NotInContent(kOtherMessages);
METHODS(UIPopUpSignIn, ShowPopUp, SignIn, Exit);

}  // namespace
