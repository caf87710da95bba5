#include "behaviours/toolkit/free_place.h"
#include "behaviours/town/menus.h"
#include "core/objects/camera_manager.h"
#include "engine/object/unused_fields.h"
#include "ui/daily_reward.h"
#include "ui/gifts.h"

// The hamster's tank, which is a room of its own.
namespace {

// The rim of the tank. A thing that is put there falls in, and lands beside those that fell before.
class KTCDaycareHamstertankBorder : public KTResponse {
    COMPONENT(KTCDaycareHamstertankBorder, KTResponse)
    Ref<GameObject> graund;  // on which things land; null: they fall straight down

    void OnReceivedObject(KTDraggableObject* thing) override {
        constexpr Vector2 kFall(0, 1.5f);
        if (graund) {
            Vector2 middle = graund->transform->Position();
            thing->SetWorldPosition(FreePlace(thing, middle - kFall, 1.4f) + kFall);
        }
        Socket()->Discard(thing);
    }
};
DESCRIBE(KTCDaycareHamstertankBorder, graund).NotSaved();

// The hamster wheel. It turns while somebody is in it.
class KTCDaycareHamsterwheelAnim : public KTResponse {
    COMPONENT(KTCDaycareHamsterwheelAnim, KTResponse)
    Ref<AudioClip> sound;
    Ref<GameObject> sprite;  // the wheel
    float speed = 360;       // degrees a second; below 0: clockwise

    void Awake() override { rattling = LoopSound(sound); }  // at a restart, it hears of its hamster before Start
    void WhenLoaded() override { UpdateWheel(); }
    void OnReceivedObject(KTDraggableObject*) override { UpdateWheel(); }

  private:
    void UpdateWheel() {
        if (Socket()->Count() > 0 && !turning) turning = StartRoutine(Anim());
    }

    Routine Anim() {
        rattling.Play();
        for (; Socket()->Count() > 0; co_await NextFrame())
            if (sprite)
                sprite->transform->SetLocalEuler(sprite->transform->LocalEuler() +
                                                 Vector3(0, 0, speed * Time::Delta()));
        rattling.Stop();
    }

    RoutineHandle turning;
    OwnSound rattling;
};
DESCRIBE(KTCDaycareHamsterwheelAnim, sound, sprite, speed).ContentOnly({"speed"});

// The way into the tank, and out again. Things that other fingers hold are dropped, and stay behind.
class KTCDaycareTankEnterExit : public KTInteractive {
    COMPONENT(KTCDaycareTankEnterExit, KTInteractive)
    void OnPointerDown(Vector2) override { KTCameraManager::Instance()->DropAllObjects(); }
};
DESCRIBE(KTCDaycareTankEnterExit).NotSaved();

// Hides the buttons in the corners of the screen while the tank is shown, wherever this script is. The buttons are
// below an object of that name, or else they are those of the overlay canvas.
class KTCDaycareCharControler : public KTBehaviour {
    COMPONENT(KTCDaycareCharControler, KTBehaviour)
    void WhenLoaded() override {
        if (!buttons) buttons = GameObject::Find("TopCornerButtons");
        auto& camera = KTCameraManager::Instance();
        Listen(camera->onRoomChanged, &Self::HandleRoomChanged);
        HandleRoomChanged(camera->CurrentRoom());
    }

    void OnDestroy() override { SetButtonsVisible(true); }

  private:
    void HandleRoomChanged(RoomInformations* room) {
        CancelAllAfter();
        SetButtonsVisible(true);
        bool isInTank = room && room->RoomName == "HamsterTank";
        if (isInTank) After(0, &Self::HideButtons);  // later, because a gift's screen may first show them again
    }

    void HideButtons() { SetButtonsVisible(false); }
    void SetButtonsVisible(bool visible) {
        if (visible == areVisible) return;
        areVisible = visible;
        if (buttons)
            buttons->SetActive(visible);
        else
            ShowMenus(nullptr, FindOverlayCanvas(), visible);
    }

    Ref<GameObject> buttons;
    bool areVisible = true;
};
DESCRIBE(KTCDaycareCharControler).NotSaved();

// The base of gifts that lead the camera to the middle of their room when they are won.
template <class Gift>
class GiftCamera : public KTBehaviour {
  public:
    using Self = GiftCamera;
    using Super = KTBehaviour;
    void Start() override {
        if (auto gift = this->template Get<Gift>()) ListenOnce(gift->onGiftAllocated, &Self::ShowRoom);
    }

  private:
    void ShowRoom() {
        if (auto gift = this->template Get<Gift>()) KTCameraManager::Instance()->GoToRoom(gift->RoomTag, 0.5f);
    }
};

// The same for the gift of a day.
class KTCDaycareDailyGiftCamera : public GiftCamera<KTDayGiftItem> {
    COMPONENT(KTCDaycareDailyGiftCamera, GiftCamera<KTDayGiftItem>)
};
DESCRIBE(KTCDaycareDailyGiftCamera);

// The same for a gift that hearts have bought.
class KTCDaycareGiftCamera : public GiftCamera<KTGiftItem> {
    COMPONENT(KTCDaycareGiftCamera, GiftCamera<KTGiftItem>)
};
DESCRIBE_WITH_UNUSED(KTCDaycareGiftCamera, UNUSED_FIELD(Ref<KTGiftItem>, giftItem));

}  // namespace
