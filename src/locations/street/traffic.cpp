#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/response.h"
#include "engine/animate/tween.h"
#include "engine/draw/sprite_renderer.h"

namespace {

// A car in the background. It drives across the view, and the next time back.
class KTCStreetCarInBackground : public KTBehaviour {
    COMPONENT(KTCStreetCarInBackground, KTBehaviour)
    float moveTime = 4;   // seconds for one way
    float leftPos = -13;  // left end of its way; the car starts at the right end

    void Start() override { rightPos = LocalPosition().x; }
    void MoveCar() {
        if (driving) return;
        transform->SetLocalScale({moveRight ? 1.f : -1.f, 1, 1});
        driving = Tween::MoveTo(this, OnlyX(moveRight ? rightPos : leftPos), moveTime).Local().Ease(Ease::Linear);
        moveRight = !moveRight;
    }

  private:
    float rightPos = 0;
    bool moveRight = false;
    Tween driving;
};
DESCRIBE(KTCStreetCarInBackground, moveTime, leftPos)
.NotSaved();

// Sends off one of the background cars from time to time, while the room is on the screen.
class KTCStreetStartCarInBG : public KTBehaviour {
    COMPONENT(KTCStreetStartCarInBG, KTBehaviour)
    std::vector<Ref<KTCStreetCarInBackground>> cars;
    float waitTime = 1.5f;  // seconds between two cars

    void RoomShown(bool shown) override {
        CancelAllAfter();
        if (shown) Every(waitTime, waitTime, &Self::StartCars);
    }

  private:
    void StartCars() { OneOf(cars)->MoveCar(); }
};
DESCRIBE(KTCStreetStartCarInBG, cars, waitTime)
.NotSaved();

// A traffic light. Each tap changes it: red, yellow, green, and dark again.
class KTCStreetTrafficLight : public TapCycle {
    COMPONENT(KTCStreetTrafficLight, TapCycle)
    Ref<SpriteRenderer> lightSprite;
    Color redColor, yellowColor, greenColor;
    Ref<Transform> redPos, yellowPos, greenPos;

  private:
    int& Current() override { return index; }
    int Count() const override { return 4; }
    void Show(int number) override {
        lightSprite->SetEnabled(number > 0);
        if (number == 0) return;
        lightSprite->SetColor(std::array{redColor, yellowColor, greenColor}[size_t(number - 1)]);
        lightSprite->transform->SetPosition(std::array{redPos, yellowPos, greenPos}[size_t(number - 1)]->Position());
    }

    int index = 0;
};
DESCRIBE(KTCStreetTrafficLight, lightSprite, redColor, yellowColor, greenColor, redPos, yellowPos, greenPos)
.NotSaved();

// A sign whose light runs along an arrow.
class KTCStreetArrowLight : public SwitchedProp {
    COMPONENT(KTCStreetArrowLight, SwitchedProp)
    Ref<Transform> lightSprite;
    std::vector<Ref<Transform>> poses;
    float waitTime = 0.25f;  // seconds at each place

    void Switch(bool on) override {
        Super::Switch(on);
        lightSprite->gameObject->SetActive(on);
        CancelAllAfter();
        if (on) Every(0, waitTime, &Self::BlinkLight);
    }

  private:
    void BlinkLight() {
        index = (index + 1) % int(poses.size());
        lightSprite->SetPosition(poses[size_t(index)]->Position());
    }

    int index = -1;
};
DESCRIBE(KTCStreetArrowLight, lightSprite, poses, waitTime)
.NotSaved();

// Sliding doors. They open for a tap, and for a toy that a finger holds in front of them. They close by themselves.
class KTCStreetDoors : public KTResponse {
    COMPONENT(KTCStreetDoors, KTResponse)
    Ref<KTClickableObject> leftDoor, rightDoor;
    float openedLeftX = -1, openedRightX = 1;
    Ref<AudioClip> openSound, closeSound;

    void Start() override {
        leftOrigin = leftDoor->LocalPosition().x;
        rightOrigin = rightDoor->LocalPosition().x;
        Listen(leftDoor->OnPointerDown, &Self::HandleTap);
        Listen(rightDoor->OnPointerDown, &Self::HandleTap);
    }

    void OnDraggableEnterOverMe(Object*, KTDraggableObject*, Vector2) override {
        ++waiting;
        Open(true);
    }

    void OnDraggableExitOverMe(Object*, KTDraggableObject*, Vector2) override {
        waiting = std::max(waiting - 1, 0);
        if (waiting == 0) After(kStaysOpen, &Self::Close);
    }

    void BeforeSave() override {
        CancelAllAfter();
        opened = false;
        waiting = 0;
        Tween::Stop(leftDoor);
        Tween::Stop(rightDoor);
        leftDoor->SetLocalPositionX(leftOrigin);
        rightDoor->SetLocalPositionX(rightOrigin);
    }

  private:
    static constexpr float kStaysOpen = 3, kAfterTap = 5;  // seconds
    void HandleTap() {
        Open(!opened);
        if (opened) After(kAfterTap, &Self::Close);
    }

    void Close() { Open(false); }
    void Open(bool open) {
        CancelAllAfter();
        if (opened == open) return;
        opened = open;
        PlaySoundHere(open ? openSound : closeSound);
        Tween::MoveTo(leftDoor, OnlyX(open ? openedLeftX : leftOrigin), 0.5f).Local().Ease(Ease::OutSine);
        Tween::MoveTo(rightDoor, OnlyX(open ? openedRightX : rightOrigin), 0.5f).Local().Ease(Ease::OutSine);
    }

    float leftOrigin = 0, rightOrigin = 0;
    int waiting = 0;  // number of toys that fingers hold in front of the doors
    bool opened = false;
};
DESCRIBE(KTCStreetDoors, leftDoor, rightDoor, openedLeftX, openedRightX, openSound, closeSound)
.NotSaved();

}  // namespace
