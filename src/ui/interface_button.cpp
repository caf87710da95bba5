#include "ui/interface_button.h"

#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/objects/clickable.h"
#include "engine/animate/animator.h"

DESCRIBE(KTInterfaceButton, buttonType, hideMoment, hideAtStart, pressSound, pointerDown, pointerUp, pointerClick)
.NotSaved();

void KTInterfaceButton::Start() {
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    if (hideAtStart) SetActive(false);
}

void KTInterfaceButton::OnPointerClick(const Pointer& pointer) {
    PlaySound(pressSound, 0.6f);
    pointerId = pointer.finger;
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
        if (button) button->ShowIn(room);
    };
    KTGameManager::Instance()->StartRoutine(YShow(this, room));
}

void KTInterfaceButton::ShowIn(RoomInformations* room) {
    bool isStart = KTGeneralGameManager::Instance()->IsStartRoom(room);
    if (hideMoment == HideMoment::HideInMain) SetActive(!isStart);
    if (hideMoment == HideMoment::HideInGame) SetActive(isStart && KTGameManager::GameStarted());
}

namespace {

// The title of the start room. It appears in three steps, and the play button follows.
class RoomMainMenu : public KTBehaviour {
    COMPONENT(RoomMainMenu, KTBehaviour)
    std::vector<Ref<Animator>> titleAnimations;  // each with a state "play"
    Ref<KTClickableObject> btnPlay;

    void Start() override { StartRoutine(YPlay()); }
    Routine YPlay() {
        btnPlay->SetActive(false);
        co_await FrameEnd();
        for (size_t i = 0; i < titleAnimations.size(); ++i) {
            titleAnimations[i]->Play("play");
            co_await Seconds(i == 0 ? 1 : 0.5f);
        }
        btnPlay->SetActive(true);
    }
};
DESCRIBE(RoomMainMenu, titleAnimations, btnPlay)
.NotSaved();

// The house button in the corner of every room. It leads to the start screen, from where a player reaches all places.
class WayHome : public KTBehaviour {
    COMPONENT(WayHome, KTBehaviour)

    void Start() override {
        KTInterfaceButton::SubscribeToClick(KTInterfaceButton::ButtonType::Home, this, &Self::GoHome);
    }

    void GoHome() { KTCameraManager::Instance()->GoToRoom(KTGeneralGameManager::Instance()->rooms[0], 0.5f); }
};
DESCRIBE(WayHome)
.NotSaved();

}  // namespace
