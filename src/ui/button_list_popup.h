#pragma once
#include "core/objects/veto.h"
#include "engine/ui/layout.h"
#include "ui/interface_button.h"

// A row of buttons that pop up one after the other when the interface button of its type is tapped, and again when it
// is to go. It goes by itself after half a minute without a press, and in the start room.
class KTButtonListPopup : public KTBehaviour {
    COMPONENT(KTButtonListPopup, KTBehaviour)

    float popSpeed = 5;
    int buttonsMaxSize = 100;    // of a button at rest
    float popMultiplier = 1.4f;  // how much larger it first grows
    Ref<AudioClip> popSound, openClip, closeClip;
    ButtonClickedEvent onChildPressed;
    std::vector<Ref<LayoutElement>> elements;  // the buttons in order
    KTInterfaceButton::ButtonType buttonType{};
    std::vector<Ref<KTButtonListPopup>> mustBeClosed;  // before this one may open

    Event<> onBecameVisible, onBecameInvisible;
    ObjectInterogation<> ignoreClick;  // who refuses keeps it closed

    bool IsVisible() const { return isVisible; }
    bool Animating() const { return animating; }
    void Show();
    void Hide();
    void HideInstant();
    void Clicked(KTInterfaceButton* sender);
    void ChildPressed();  // sent up by the buttons: it stays for another half a minute

    void Start() override;
    void OnEnable() override;

  private:
    void SetIsVisible(bool visible);
    void ShowHideButtons(bool active);
    void RecursiveHide(bool instant);
    void RoomChanged(RoomInformations* room);
    float Size(size_t index) const;  // 0 for none
    void Resize(size_t index, float wanted, float part);
    bool IsSeen(size_t index) const;
    Routine YShowButtons();
    Routine YHideButtons();

    bool isVisible = false, animating = false;
    RoutineHandle show, hide;
};
