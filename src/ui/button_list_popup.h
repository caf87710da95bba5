#pragma once
#include "core/basics/veto.h"
#include "engine/ui/layout.h"
#include "ui/interface_button.h"

// A row of buttons. A tap on the interface button of its type opens the row, button by button, and another tap closes
// it. It also closes after half a minute without a press, and in the start room.
class KTButtonListPopup : public KTBehaviour {
    COMPONENT(KTButtonListPopup, KTBehaviour)

    float popSpeed = 5;
    int buttonsMaxSize = 100;    // width and height of a button at rest
    float popMultiplier = 1.4f;  // how much larger a button is for a moment when it pops up
    Ref<AudioClip> popSound, openClip, closeClip;
    ButtonClickedEvent onChildPressed;
    List<Ref<LayoutElement>> elements;  // the buttons in order
    KTInterfaceButton::ButtonType buttonType{};
    List<Ref<KTButtonListPopup>> mustBeClosed;  // before this one may open

    Event<> onBecameVisible, onBecameInvisible;
    ObjectInterogation<> ignoreClick;  // a listener that returns true keeps the popup closed

    bool IsVisible() const { return isVisible; }
    bool Animating() const { return animating; }
    void Show();
    void Hide();
    void HideInstant();
    void Clicked();
    void ChildPressed();  // the buttons call this: the popup stays for another half minute

    void Start() override;
    void OnEnable() override;

  private:
    void SetIsVisible(bool visible);
    void ShowHideButtons(bool active);
    void RecursiveHide(bool instant);
    void RoomChanged(RoomInformations* room);
    float Size(size_t index) const;                       // 0 when there is no such button
    void Resize(size_t index, float target, float part);  // goes this part of the way to the target
    bool IsSeen(size_t index) const;
    Routine YShowButtons();
    Routine YHideButtons();

    bool isVisible = false, animating = false;
    RoutineHandle show, hide;
};
