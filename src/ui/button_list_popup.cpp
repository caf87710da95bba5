/*
 * Opens and closes a list of buttons by animating their preferred sizes one after another. Show
 * and Hide each stop the other's routine, so that only one of them resizes the buttons. isVisible
 * changes early in an animation, and animating tells whether it still has to finish. An open popup
 * closes by itself after kOpenTime, unless ChildPressed or Show starts the time again. Hiding also
 * reaches the popups nested inside.
 */
#include "ui/button_list_popup.h"

#include "core/basics/named_events.h"
#include "core/objects/camera_manager.h"
#include "engine/scene/frame.h"
#include "engine/ui/graphic.h"
#include "shell/analytics.h"

static constexpr float kOpenTime = 30;  // seconds without a press

DESCRIBE(KTButtonListPopup, popSpeed, buttonsMaxSize, popMultiplier, popSound, onChildPressed, openClip, closeClip,
         elements, buttonType, mustBeClosed)
    .NotSaved();
METHODS(KTButtonListPopup, ChildPressed, Show, Hide, HideInstant);
EVENTS(KTButtonListPopup, onBecameVisible, onBecameInvisible, onChildPressed);

void KTButtonListPopup::Start() {
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    KTInterfaceButton::SubscribeToClick(buttonType, this, &Self::Clicked);
    HideInstant();
}

void KTButtonListPopup::OnEnable() {
    // The flag is still set after an animation that was cut off. It also lets Show pass its test
    // for a popup that is already open.
    if (!animating) return;
    if (isVisible)  // the popup was switched off during its animation
        Show();
    else
        HideInstant();
}

void KTButtonListPopup::RoomChanged(RoomInformations* room) {
    if (KTGeneralGameManager::Instance()->IsStartRoom(room)) HideInstant();
}

void KTButtonListPopup::Clicked() {
    FBManager::LogEvent(FBAnalytics::MENU);
    if (isVisible)
        Hide();
    else
        Show();
}

void KTButtonListPopup::ChildPressed() {
    onChildPressed();
    Postpone(kOpenTime, &Self::Hide);
}

void KTButtonListPopup::SetIsVisible(bool visible) {
    // Listeners hear only of real changes, and isVisible already has its new value when they are
    // called.
    if (isVisible == visible) return;
    isVisible = visible;
    auto& changed = visible ? onBecameVisible : onBecameInvisible;
    changed();
}

void KTButtonListPopup::Show() {
    if (ignoreClick.Invoke()) return;
    for (auto& popup : mustBeClosed)
        if (popup && popup->IsVisible()) return;
    // The time starts anew even when the popup is already open.
    After(kOpenTime, &Self::Hide);
    hide.Stop();
    if (show || (isVisible && !animating)) return;
    PlaySound(openClip);
    show = StartRoutine(YShowButtons());
}

void KTButtonListPopup::Hide() {
    CancelAfter(&Self::Hide);
    show.Stop();
    if (!hide && isVisible) {
        PlaySound(closeClip);
        hide = StartRoutine(YHideButtons());
    }
    RecursiveHide(false);
}

void KTButtonListPopup::HideInstant() {
    show.Stop();
    hide.Stop();
    CancelAfter(&Self::Hide);
    animating = false;
    SetIsVisible(false);
    for (size_t i = 0; i < elements.size(); ++i) Resize(i, 0, 1);
    ShowHideButtons(false);
    RecursiveHide(true);
}

// Switches the graphics and not the objects, so IsSeen can still tell which buttons are active.
void KTButtonListPopup::ShowHideButtons(bool active) {
    for (auto& element : elements) {
        if (element)
            for (auto* graphic : element->gameObject->AllWithin<Graphic>(Inactive::Include))
                graphic->SetEnabled(active);
    }
}

void KTButtonListPopup::RecursiveHide(bool instant) {
    for (auto* nested : gameObject->AllWithin<KTButtonListPopup>()) {
        // AllWithin also yields this popup, which would otherwise call itself without end.
        if (nested == this) continue;
        if (instant)
            nested->HideInstant();
        else
            nested->Hide();
    }
}

float KTButtonListPopup::Size(size_t index) const {
    return index < elements.size() && elements[index] ? elements[index]->PreferredHeight() : 0;
}

void KTButtonListPopup::Resize(size_t index, float target, float part) {
    // Starts from the present size, so repeated calls add up: from 0 towards 100, two calls with
    // 0.5 give 50 and then 75. An index past the end is ignored, which lets the animations ask for
    // i + 1 at the last button.
    float size = Lerp(Size(index), target, part);
    if (index < elements.size() && elements[index]) elements[index]->SetPreferredSize(size, size);
}

bool KTButtonListPopup::IsSeen(size_t index) const {
    return elements[index] && elements[index]->gameObject->ActiveInHierarchy();
}

// Each button grows beyond its size, and shrinks to it while the next one grows.
Routine KTButtonListPopup::YShowButtons() {
    co_await FrameEnd();
    animating = true;
    SetIsVisible(true);
    ShowHideButtons(true);
    auto usualSize = float(buttonsMaxSize);
    // Growth gets faster, from popSpeed at part 0 to three times that at part 1.
    auto grow = [this](float& part) { part += Time::Delta() * popSpeed * (2 * part + 1); };
    for (size_t i = 0; i < elements.size(); ++i) {
        if (IsSeen(i)) PlaySound(popSound, 0.6f);
        for (float part = 0; part <= 1;) {
            grow(part);
            Resize(i, popMultiplier * usualSize, part);
            Resize(i + 1, usualSize, part / 5);
            if (i) Resize(i - 1, usualSize, part);
            co_await NextFrame();
        }
    }
    // The last button has no next one during whose growth it could shrink to its usual size, so it
    // does that here.
    for (float part = 0; part < 1 && !elements.empty();) {
        grow(part);
        Resize(elements.size() - 1, usualSize, part);
        co_await NextFrame();
    }
    animating = false;
}

Routine KTButtonListPopup::YHideButtons() {
    SetIsVisible(false);
    animating = true;
    for (size_t i = 0; i < elements.size(); ++i) {
        if (IsSeen(i) && Size(i) != 0) PlaySound(popSound, 0.3f);
        for (float part = 0; part < 1;) {
            part += Time::Delta() * popSpeed * (part + 1.2f);
            Resize(i, 0, part);
            Resize(i + 1, 0, part / 5);
            co_await NextFrame();
        }
    }
    // Any earlier, and nobody would see the buttons shrink.
    ShowHideButtons(false);
    animating = false;
}
