#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "locations/museum/looks.h"

// Things that open and close in the museum. Only their looks are saved. After a restart these tell what is open.
namespace {

// Fans that open one after another, and close in the same way.
class KTCMuseumFans : public KTInteractive {
    COMPONENT(KTCMuseumFans, KTInteractive)
    struct FanWithEndBeginPosition {
        RECORD(FanWithEndBeginPosition)
        Ref<Transform> endTransform, beginTransform;  // with the angles of the open and of the shut fan
        Ref<Transform> fanTransform;

        Vector3 Angles(bool open) const { return (open ? endTransform : beginTransform)->LocalEuler(); }
    };
    std::vector<FanWithEndBeginPosition> fanList;
    bool isOpen = false;
    Ref<AudioClip> fanSound;

    void WhenLoaded() override {
        if (fanList.empty()) return;
        auto& fan = fanList.front();
        isOpen = std::abs(DeltaAngle(fan.fanTransform->LocalEuler().z, fan.endTransform->LocalEuler().z)) < 1;
    }

    void BeforeSave() override {
        StopAllRoutines();
        for (auto& fan : fanList) fan.fanTransform->SetLocalEuler(fan.Angles(isOpen));
    }

    void OnPointerDown(Object*, Vector2) override {
        isOpen = !isOpen;
        PlaySoundHere(fanSound);
        LockFor(float(fanList.size()));
        StartRoutine(Rotate());
    }

  private:
    Routine Rotate() {
        for (size_t i = 0; i < fanList.size(); ++i) {
            auto fan = fanList[i].fanTransform;
            Vector3 from = fan->LocalEuler(), to = fanList[i].Angles(isOpen);
            co_await Over(1, [=](float part) { fan->SetLocalEuler(Lerp(from, to, part)); });
        }
    }
};
DESCRIBE(KTCMuseumFans::FanWithEndBeginPosition, endTransform, beginTransform, fanTransform);
DESCRIBE(KTCMuseumFans, fanList, fanSound)
.NotSaved();

// A window that is up as long as all three buttons are on.
class KTCMuseumOpenWindow : public KTBehaviour {
    COMPONENT(KTCMuseumOpenWindow, KTBehaviour)
    Ref<KTClickableObject> button1, button2, button3;
    bool hasBeenClick1 = false, hasBeenClick2 = false, hasBeenClick3 = false;
    bool isDown = true;
    Ref<Transform> UpPosition, downPosition;
    Ref<GameObject> window;

    void WhenLoaded() override {
        Listen(button1->OnPointerDown, &Self::HandleButton1);
        Listen(button2->OnPointerDown, &Self::HandleButton2);
        Listen(button3->OnPointerDown, &Self::HandleButton3);
        hasBeenClick1 = IsOn(button1);
        hasBeenClick2 = IsOn(button2);
        hasBeenClick3 = IsOn(button3);
        isDown = !AreAllOn();
        Settle();
    }

    void BeforeSave() override { Settle(); }

  private:
    void Settle() {
        Tween::Stop(window);
        window->transform->SetPosition(Goal());
    }

    void HandleButton1() { Press(hasBeenClick1); }
    void HandleButton2() { Press(hasBeenClick2); }
    void HandleButton3() { Press(hasBeenClick3); }
    void Press(bool& button) {
        button = !button;
        ShowButtons();
        if (isDown != AreAllOn()) return;
        isDown = !isDown;
        Tween::MoveTo(window, Goal(), 2).Ease(Ease::Linear);
    }

    bool AreAllOn() const { return hasBeenClick1 && hasBeenClick2 && hasBeenClick3; }
    void ShowButtons() {
        ShowLook(button1, hasBeenClick1);
        ShowLook(button2, hasBeenClick2);
        ShowLook(button3, hasBeenClick3);
    }

    Vector3 Goal() const { return (isDown ? downPosition : UpPosition)->Position(); }
};
DESCRIBE(KTCMuseumOpenWindow, button1, button2, button3, UpPosition, downPosition, window)
.NotSaved();

// One half of a double door, drawn picture by picture. While it is shut, fingers can't reach the things below
// otherDoor. That is the other half, or this half itself.
class KTCMuseumRightDoorFix : public KTInteractive {
    COMPONENT(KTCMuseumRightDoorFix, KTInteractive)
    Ref<KTCMuseumRightDoorFix> otherDoor;
    std::vector<Ref<GameObject>> doorGameobjects;  // from shut to open
    bool isOpen = false;
    int curr = 0;

    void WhenLoaded() override {
        isOpen = doorGameobjects.back()->ActiveSelf();
        Settle();
    }

    void BeforeSave() override { Settle(); }
    void OnPointerDown(Object*, Vector2) override {
        isOpen = !isOpen;
        StopAllRoutines();
        if (!isOpen) SetPassable(false);
        StartRoutine(Swing());
    }

  private:
    void Settle() {
        StopAllRoutines();
        curr = isOpen ? Last() : 0;
        ShowOnly(doorGameobjects, curr);
        SetPassable(isOpen);
    }

    int Last() const { return int(doorGameobjects.size()) - 1; }
    Routine Swing() {
        constexpr float kPicture = 0.1f;  // seconds
        while (curr != (isOpen ? Last() : 0)) {
            co_await Seconds(kPicture);
            curr += isOpen ? 1 : -1;
            ShowOnly(doorGameobjects, curr);
        }
        co_await Seconds(kPicture);
        if (isOpen) SetPassable(true);
    }

    void SetPassable(bool on) {
        lockBehind.Open();
        if (on || !otherDoor) return;
        for (auto* box : otherDoor->gameObject->AllBelow<BoxCollider2D>())
            if (box->IsTrigger() && box->gameObject != otherDoor->gameObject) lockBehind.Close(Ref<Collider2D>(box));
    }

    TouchLock lockBehind;
};
DESCRIBE(KTCMuseumRightDoorFix, otherDoor, doorGameobjects)
.NotSaved();

// A car. People can get in only while its door is open. The door opens by itself when somebody gets out.
class KTCMuseumCar : public KTBehaviour {
    COMPONENT(KTCMuseumCar, KTBehaviour)
    Ref<KTClickableObject> taxiDoor;
    Ref<KTSocket> socket;
    bool isOpened = false;

    void WhenLoaded() override {
        Listen(taxiDoor->OnPointerDown, &Self::HandleDoorOpening);
        Listen(socket->OnRemovedObject, &Self::HandleLeft);
        isOpened = IsOn(taxiDoor);
        Show();
    }

  private:
    void HandleDoorOpening() {
        isOpened = !isOpened;
        Show();
    }

    void HandleLeft() {
        isOpened = true;
        Show();
    }

    void Show() {
        socket->SetCollider(isOpened);
        ShowLook(taxiDoor, isOpened);
    }
};
DESCRIBE(KTCMuseumCar, taxiDoor, socket)
.NotSaved();

}  // namespace
