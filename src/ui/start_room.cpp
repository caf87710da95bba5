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

// Keeps parts of the start room in view. In a narrow window they are smaller, and stay there when the room slides.
class NarrowView : public KTBehaviour {
    COMPONENT(NarrowView, KTBehaviour)
    List<Ref<Transform>> parts;
    float leastWidth = 0;  // of the view, in world units: in a wider one, the parts are as the content has them

    void LateUpdate() override {
        if (!IsRoomShown()) return;
        auto& cameras = *KTCameraManager::Instance();
        float newSize = std::min(1.f, 2 * cameras.HalfCameraWidth() / leastWidth);
        float newMiddle = newSize < 1 ? cameras.CameraTransform()->Position().x - WorldPosition().x : 0;
        if (newSize == size && newMiddle == middle) return;
        float change = newSize / size;
        for (auto& part : parts) {
            if (!part) continue;
            Vector2 place = part->LocalPosition();
            part->SetLocalPosition({(place.x - middle) * change + newMiddle, place.y * change});
            part->SetLocalScale(part->LocalScale() * change);
        }
        size = newSize;
        middle = newMiddle;
    }

  private:
    float size = 1;    // of the parts; 1 is their full size
    float middle = 0;  // of the parts, measured from the middle of the room
};
DESCRIBE(NarrowView, parts, leastWidth).NotSaved();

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
