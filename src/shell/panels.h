#pragma once
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"

// The parts of the app's own messages.

class UIObject : public Component {
    COMPONENT(UIObject, Component)
    std::string uniqueID;

    bool Active() const;
    void SetActive(bool on);
    void Show() { SetActive(true); }
    void Hide() { SetActive(false); }
    void SetObjectImage(const Ref<Image>& other);  // takes over the picture of the other one
};

// A button. After a tap it looks pressed for a moment, and then raises its events. Other taps in that moment don't
// count.
class UIClickable : public UIObject, public IPointerHandler {
    COMPONENT(UIClickable, UIObject)
    enum class Type { BigBanner, Icon, Button, SmallBanner, Answer, Ok };

    Event<> OnClick;
    Event<Type> OnClickWithType;
    Event<UIClickable*> OnClickThis;
    Type type{};
    float scale = 0.9f;  // while it is pressed

    bool IsClickable() const { return isClickable; }
    void OnPointerClick(const Pointer& pointer) override;
    void OnCompleteAnimation();
    void OnDisable() override { isForgotten = !isClickable; }  // else it clicks when its screen opens again

  private:
    bool isClickable = true, isForgotten = false;
};

class UITextButton : public UIClickable {
    COMPONENT(UITextButton, UIClickable)
    Ref<Text> txt;
    bool isCorrect = false;  // true for the button with the right answer
};

class UIScreen : public Component {
    COMPONENT(UIScreen, Component)
    enum class Type { None, ParentalControl };
    Type type{};

    virtual void Show();
    virtual void Hide();
};

class UIPopup : public Component {
    COMPONENT(UIPopup, Component)
    enum class Type { Banner, Notification, Board, Message, Unavailable_Game, NoSpace = 9 };
    Type type{};

    bool Active() const;  // a hidden banner stays active, but has size 0
    void SetActive(bool on);
    virtual void Show() { SetActive(true); }
    virtual void Hide() { SetActive(false); }
};
ENUM(UIPopup::Type, Banner, Notification, Board, Message, Unavailable_Game, NoSpace)

// A message that its button closes.
class UIPopUpMessage : public UIPopup {
    COMPONENT(UIPopUpMessage, UIPopup)
    Ref<UIClickable> btnOk;

    void Awake() override;

  protected:
    virtual void HandleConfirmed() { Hide(); }
};

// A message of the map: the home app can't open, because the town isn't saved.
class UIPopupGPS : public Component {
    COMPONENT(UIPopupGPS, Component)
    static inline Ref<UIPopupGPS> instance;  // the first one; it stays when other scenes are loaded
    Ref<GameObject> panel;
    Ref<Button> okButton;

    void Show() { panel->transform->SetLocalScale({1, 1, 1}); }
    void Hide() { panel->transform->SetLocalScale({}); }

    void Awake() override;
    void Start() override;
};

// A message after which the game can't continue. Its button ends the app.
class UIPopUpMessageQuit : public UIPopUpMessage {
    COMPONENT(UIPopUpMessageQuit, UIPopUpMessage)

  protected:
    void HandleConfirmed() override;
};
