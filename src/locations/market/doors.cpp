#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/touch_lock.h"
#include "core/objects/response.h"
#include "engine/animate/tween.h"
#include "engine/draw/renderer.h"

namespace {

// The bolt of a toilet door. While it is closed, nobody can open the door.
class KTCStreetToiletLock : public SwitchedProp {
    COMPONENT(KTCStreetToiletLock, SwitchedProp)
    Ref<KTClickableObject> clickableToDeac;  // the door
    Ref<SpriteRenderer> redLight;
    Ref<GameObject> dummyClickable;  // rattles when the locked door is tapped
    bool isLocked = false;

    void Start() override {
        isOn = isLocked;
        MakeTouchable(clickableToDeac);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        isLocked = on;
        if (on)
            lock.Close(clickableToDeac);
        else
            lock.Open();
        if (redLight) redLight->SetEnabled(on);
        SetShown(dummyClickable, on);
    }

  private:
    TouchLock lock;
};
DESCRIBE(KTCStreetToiletLock, clickableToDeac, redLight, dummyClickable, isLocked).NotSaved();

// Sliding doors. They open for a tap, and for a toy that a finger holds in front of them. They close by themselves.
class KTCStreetDoors : public KTResponse {
    COMPONENT(KTCStreetDoors, KTResponse)
    Ref<KTClickableObject> leftDoor, rightDoor;
    float openedLeftX = -1, openedRightX = 1;
    Ref<AudioClip> openSound, closeSound;

    void Start() override {
        for (auto& [door, origin] : {std::tie(leftDoor, leftOrigin), std::tie(rightDoor, rightOrigin)}) {
            if (!door) continue;
            origin = door->LocalPosition().x;
            Listen(door->OnPointerDown, &Self::HandleTap);
        }
    }

    void OnDraggableEnterOverMe(KTDraggableObject*, Vector2) override {
        if (heldToys++ == 0) SetOpen(true);
    }

    void OnDraggableExitOverMe(KTDraggableObject*, Vector2) override {
        heldToys = std::max(heldToys - 1, 0);
        if (heldToys == 0) After(kStaysOpen, &Self::Close);
    }

    void BeforeSave() override {
        Settle(leftDoor, OnlyX(leftOrigin));
        Settle(rightDoor, OnlyX(rightOrigin));
    }

  private:
    static constexpr float kStaysOpen = 3, kAfterTap = 5;  // seconds
    void HandleTap() {
        SetOpen(!opened);
        if (opened) After(kAfterTap, &Self::Close);
    }

    void Close() { SetOpen(false); }
    void SetOpen(bool open) {
        CancelAllAfter();
        if (opened == open) return;
        opened = open;
        PlaySoundHere(open ? openSound : closeSound);
        if (leftDoor) Slide(leftDoor, open ? openedLeftX : leftOrigin);
        if (rightDoor) Slide(rightDoor, open ? openedRightX : rightOrigin);
    }

    static void Slide(const Ref<KTClickableObject>& door, float x) {
        Tween::MoveTo(door, OnlyX(x), 0.5f).Local().Ease(Ease::OutSine);
    }

    float leftOrigin = 0, rightOrigin = 0;
    int heldToys = 0;  // number of toys that fingers hold in front of the doors
    bool opened = false;
};
DESCRIBE(KTCStreetDoors, leftDoor, rightDoor, openedLeftX, openedRightX, openSound, closeSound).NotSaved();

}  // namespace
