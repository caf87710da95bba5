/*
 * Passes touches on to the button's own events and to the subscribers of its type, and shows or
 * hides the button by room. The subscriptions lie in one static map, so they reach each button of
 * that type.
 */
#include "ui/interface_button.h"

#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"

DESCRIBE(KTInterfaceButton, buttonType, hideMoment, hideAtStart, pressSound, pointerDown, pointerUp, pointerClick)
    .NotSaved();
EVENTS(KTInterfaceButton, pointerDown, pointerUp, pointerClick);

void KTInterfaceButton::Start() {
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    if (hideAtStart) SetActive(false);
}

void KTInterfaceButton::OnPointerClick(const Pointer& pointer) {
    PlaySound(pressSound, 0.6f);
    pointerId = pointer.finger;
    // The finger is stored first, so subscribers can read PointerId. A type without subscribers
    // gets an empty event from the map.
    clicks[buttonType](this);
    pointerClick();
}

void KTInterfaceButton::OnPointerDown(const Pointer& pointer) {
    pointerId = pointer.finger;
    pointerDown();
}

void KTInterfaceButton::OnPointerUp(const Pointer& pointer) {
    pointerId = pointer.finger;
    pointerUp();
}

// Waits for the frame's end, because until then everybody else needs the buttons of the old room.
void KTInterfaceButton::RoomChanged(RoomInformations* room) {
    static constexpr auto YShow = [](Ref<KTInterfaceButton> button, RoomInformations* room) -> Routine {
        co_await FrameEnd();
        if (button)
            button->ShowIn(room);
        else
            LogInfo("null this :(");
    };
    // The game manager runs the routine because this button may be switched off, or gone by the
    // frame's end; hence the check of the Ref.
    KTGameManager::Instance()->StartRoutine(YShow(this, room));
}

void KTInterfaceButton::ShowIn(RoomInformations* room) {
    bool isStart = KTGeneralGameManager::Instance()->IsStartRoom(room);
    // With None neither line applies, so a button with hideAtStart stays hidden through room
    // changes.
    if (hideMoment == HideMoment::HideInMain) SetActive(!isStart);
    if (hideMoment == HideMoment::HideInGame) SetActive(isStart && KTGameManager::GameStarted());
}
