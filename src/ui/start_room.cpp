// The title of the start room, and the way back there.
#include "core/objects/camera_manager.h"
#include "core/objects/clickable.h"
#include "engine/animate/animator.h"
#include "engine/scene/frame.h"
#include "ui/interface_button.h"

namespace {

// The title of the start room. It appears in three steps, and the play button follows.
class RoomMainMenu : public KTBehaviour {
    COMPONENT(RoomMainMenu, KTBehaviour)
    List<Ref<Animator>> titleAnimations;  // each with a state "play"
    Ref<KTClickableObject> btnPlay;

    void Start() override { StartRoutine(YPlay()); }
    Routine YPlay() {
        if (btnPlay) btnPlay->SetActive(false);
        co_await FrameEnd();
        for (auto& part : titleAnimations) {
            bool isFirst = &part == &titleAnimations.front();
            if (part) part->Play("play");
            co_await Seconds(isFirst ? 1 : 0.5f);
        }
        if (btnPlay) btnPlay->SetActive(true);
    }
};
DESCRIBE(RoomMainMenu, titleAnimations, btnPlay).NotSaved();

// The house button in the corner of every room. It leads to the start screen, from where a player reaches all places.
class WayHome : public KTBehaviour {
    COMPONENT(WayHome, KTBehaviour)

    void Start() override {
        KTInterfaceButton::SubscribeToClick(KTInterfaceButton::ButtonType::Home, this, &Self::GoHome);
    }

    void GoHome() {
        auto& startRoom = KTGeneralGameManager::Instance()->rooms[0];
        KTCameraManager::Instance()->GoToRoom(startRoom, 0.5f);
    }
};
DESCRIBE(WayHome).NotSaved();

}  // namespace
