#include "behaviours/characters/character.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/socket.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// Parts of the fire truck and the ambulance.
namespace {

// The side door of the ambulance. While it is open, one can get in.
class KTCFireStationAmbulanceSlideDoor : public KTInteractive {
    COMPONENT(KTCFireStationAmbulanceSlideDoor, KTInteractive)
    Ref<Transform> ambulanceDoor;
    float distance = 1;
    bool isLeft = false;  // true: the door is open
    Ref<KTSocket> ambulanceSocket;
    Ref<AudioClip> sound, sound2;

    void Start() override {
        startsOpen = isLeft;
        if (ambulanceDoor) closedAt = ambulanceDoor->LocalPosition().x + (startsOpen ? distance : 0);
        MakeTouchable(ambulanceSocket);
        LetIn();
    }

    void BeforeSave() override { PlaceDoor(startsOpen); }  // because Start reads its place after a restart
    void OnPointerDown(Vector2) override { Slide(); }
    void CloseDoor() {
        if (isLeft) Slide();
    }

  private:
    void Slide() {
        PlaySoundHere(isLeft ? sound2 : sound);
        isLeft = !isLeft;
        LetIn();
        LockFor(1);
        StopAllRoutines();
        StartRoutine(Over(1, [this, open = isLeft](float part) {
            float slide = Clamp01(2 * part - 1);  // the door is unlocked first
            PlaceDoor(open ? slide : 1 - slide);
        }));
    }

    void LetIn() {
        if (ambulanceSocket) ambulanceSocket->SetCollider(isLeft);
    }

    void PlaceDoor(float open) { PlaceAt(ambulanceDoor, OnlyX(closedAt - distance * open)); }

    float closedAt = 0;
    bool startsOpen = false;
};
DESCRIBE(KTCFireStationAmbulanceSlideDoor, ambulanceDoor, distance, isLeft, ambulanceSocket, sound, sound2).NotSaved();
METHODS(KTCFireStationAmbulanceSlideDoor, CloseDoor);

// The window of a door. A tap moves its pane down or up. The pane has another picture while the door is open.
class DoorWindow : public KTInteractive {
    COMPONENT(DoorWindow, KTInteractive)
    Ref<Sprite> closedDoor, openedDoor;
    Ref<AudioClip> windowSound;
    bool fitsPane = false;  // true: fingers find the window where the pane's picture is

    void Start() override {
        winding = KeepSound(windowSound);
        isDown = Pane()->transform->LocalPosition().y / lowest > 0.5f;  // as in the save
        auto above = transform->Parent();
        auto door = GetFrom<KTEClickObjectAnimation>(above);
        if (!door) return;
        Listen(door->onStartAnimReached, &Self::HandleClosed);
        Listen(door->onEndAnimReached, &Self::HandleOpened);
    }

    void OnPointerDown(Vector2) override {
        constexpr float kSeconds = 0.65f;
        LockFor(kSeconds);
        winding.Play();
        After(kSeconds, &Self::HandleMoved);
        isDown = !isDown;
        Tween::MoveTo(Pane(), OnlyY(isDown ? lowest : 0), kSeconds).Local().Ease(Ease::Linear);
    }

  protected:
    explicit DoorWindow(float lowest = 0) : lowest(lowest) {}

  private:
    Ref<SpriteRenderer> Pane() const { return Within<SpriteRenderer>(); }
    void HandleMoved() { winding.Stop(); }
    void HandleClosed() { SetPicture(closedDoor, 0, 1.93f); }
    void HandleOpened() { SetPicture(openedDoor, -0.4f, 1.1f); }
    void SetPicture(const Ref<Sprite>& picture, float middle, float width) {  // of the collider
        if (picture) Pane()->SetSprite(picture);
        if (fitsPane) {
            constexpr float kFinger = 0.55f;
            Bounds seen = Pane()->GetBounds();
            middle = WorldToLocal(seen.center).x;
            width = std::max(seen.Size().x, kFinger);
        }
        auto box = Get<BoxCollider2D>();
        box->SetOffset({middle, box->Offset().y});
        box->SetSize({width, box->Size().y});
    }

    float lowest;
    bool isDown = false;
    OwnSound winding;
};
DESCRIBE(DoorWindow);

// The window of a vehicle. Its pane slides downwards.
class KTCFireStationCarWindow : public DoorWindow {
    COMPONENT(KTCFireStationCarWindow, DoorWindow)
    KTCFireStationCarWindow() : DoorWindow(-0.8f) {}
};
DESCRIBE_WITH_UNUSED(KTCFireStationCarWindow, closedDoor, openedDoor, UNUSED_FIELD(Ref<Sprite>, semiopenDoor),
                     windowSound, fitsPane)
    .NotSaved();

// The window of a house. Its pane slides upwards.
class KTCFireStationWindow : public DoorWindow {
    COMPONENT(KTCFireStationWindow, DoorWindow)
    KTCFireStationWindow() : DoorWindow(0.78f) {}
};
DESCRIBE(KTCFireStationWindow, closedDoor, openedDoor, windowSound, fitsPane).NotSaved();

// Two buttons, each of which moves all window panes of a vehicle.
class KTCCarWindow : public KTBehaviour {
    COMPONENT(KTCCarWindow, KTBehaviour)
    Ref<KTClickableObject> click1, click2;
    List<Ref<Transform>> windows;  // each has its pane as a child
    float upPos = 0, downPos = 0;  // heights of the panes
    float speed = 1;               // 1: a quarter of a second; 2: half of that
    bool isDown = false;
    Ref<AudioClip> soundUp, soundDown;

    void Start() override {
        for (auto& button : {click1, click2}) {
            if (button) Listen(button->OnPointerUp, &Self::HandleClick);
            MakeTouchable(button);
        }
        SetWindowPos(isDown ? downPos : upPos);
    }

  private:
    void HandleClick() {
        float seconds = 0.25f / (speed > 0 ? speed : 1);
        for (auto& button : {click1, click2})
            if (button) button->LockFor(seconds);
        isDown = !isDown;
        PlaySoundHere(isDown ? soundDown : soundUp);
        float from = isDown ? upPos : downPos;
        float to = isDown ? downPos : upPos;
        StartRoutine(Over(seconds, [=, this](float part) { SetWindowPos(Lerp(from, to, part)); }));
    }

    void SetWindowPos(float y) {
        for (auto& window : windows)
            if (window && window->ChildCount()) window->Child(0)->SetLocalPosition({0, y, 0});
    }
};
DESCRIBE(KTCCarWindow, click1, click2, windows, upPos, downPos, speed, isDown, soundUp, soundDown);

// A seat behind a door. People can get in while the door is open.
class KTCFireStationCarDoorSocket : public DoorFollower {
    COMPONENT(KTCFireStationCarDoorSocket, DoorFollower)
    Ref<KTSocket> sit;

  protected:
    void Follow(bool isOpen) override {
        if (sit) sit->SetCollider(isOpen);
    }
};
DESCRIBE_WITH_UNUSED(KTCFireStationCarDoorSocket, sit, UNUSED_FIELD(Ref<KTEClickObjectAnimation>, anim));

WITHOUT_EFFECT(KTCFireStationFireTruckBackDoors);

// The clock on the dashboard. After a tap, its lamps blink for a while.
class KTCFireStationFireTruckClock : public KTInteractive {
    COMPONENT(KTCFireStationFireTruckClock, KTInteractive)
    float rotatingtime = 3600;  // seconds in which the hour hand turns
    Ref<Transform> clockhour, clockminute, clocksecond;
    Ref<SpriteRenderer> light1, light2;
    Ref<AudioClip> sound;

    void Start() override {
        beeping = KeepSound(sound);
        float seconds = rotatingtime;
        for (auto& hand : {clockhour, clockminute, clocksecond}) {
            if (hand) Tween::RotateBy(hand, -1, seconds).Local().Ease(Ease::Linear).Loop();
            seconds /= 60;
        }
        SetLampsOn(false);
    }

    void OnPointerDown(Vector2) override {
        if (blinking) {
            beeping.Stop();
            return;
        }
        beeping.Play();
        blinking = StartRoutine(Blink());
    }

  private:
    void SetLampsOn(bool on) {
        for (auto& lamp : {light1, light2})
            if (lamp) SetPictureShown(lamp, on);
    }

    Routine Blink() {
        for (int half = 0; half < 8; ++half) {
            SetLampsOn(half % 2 == 0);
            co_await Seconds(0.5f);
        }
    }

    RoutineHandle blinking;
    OwnSound beeping;
};
DESCRIBE(KTCFireStationFireTruckClock, rotatingtime, clockhour, clockminute, clocksecond, light1, light2, sound);

// An air horn. While a finger holds it, it points at the finger and sounds loudly.
class KTCFireStationAirHorn : public KTInteractive {
    COMPONENT(KTCFireStationAirHorn, KTInteractive)
    Ref<AudioClip> sound;
    Ref<SpriteRenderer> flash;

    void Start() override {
        horn = LoopSound(sound);
        SetFlash(false);
    }

    void OnPointerDown(Vector2) override { horn.Play(); }
    void OnPointerHold(Vector2 position) override {
        Vector2 direction = position - WorldPosition();
        SetWorldRotation(std::atan2(direction.y, direction.x) * kDegrees + 90);
        SetFlash(std::fmod(Time::Now(), 0.3) < 0.15);
    }

    void OnPointerUp(Vector2) override {
        horn.Stop();
        SetFlash(false);
    }

  private:
    void SetFlash(bool on) {
        if (flash) SetPictureShown(flash, on);
    }

    OwnSound horn;
};
DESCRIBE(KTCFireStationAirHorn, sound, flash).NotSaved();

// A seat in which people can be given a mask.
class KTCFireStationCharMask : public KTResponse {
    COMPONENT(KTCFireStationCharMask, KTResponse)
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (auto person = thing->Get<KTECharacterController>()) MakeTouchable(person->socketData.mask);
    }
};
DESCRIBE(KTCFireStationCharMask).NotSaved();

// A heart monitor. Its button plays the heartbeat of the patient in the bed, until somebody touches the patient.
class KTCFireStationHeartRateMonitor : public KTBehaviour {
    COMPONENT(KTCFireStationHeartRateMonitor, KTBehaviour)
    Ref<KTSocket> ambulanceSleep;  // the patient's bed
    Ref<AudioClip> sound;
    bool isOn = false;
    Ref<KTClickableObject> button;  // on the same object as the curve's animation

    void Start() override { heart = KeepSound(sound); }
    void WhenLoaded() override {
        if (!ambulanceSleep) return;
        if (button) Listen(button->OnPointerDown, &Self::HandleOnPointerDown);
        Listen(ambulanceSleep->OnReceivedObject, &Self::HandleReceived);
        Listen(ambulanceSleep->OnRemovedObject, &Self::HandleRemoved);
        if (auto guest = ambulanceSleep->FirstChild(); guest && guest != patient) HandleReceived(guest);
    }

  private:
    void HandleReceived(KTDraggableObject* guest) {
        patient = guest;
        isOn = true;
        ListenOnce(patient->OnPointerDown, &Self::HandleOnPointerDownChar);
    }

    void HandleOnPointerDownChar() { TurnOff(); }
    void HandleRemoved() {
        if (patient) Unlisten(patient->OnPointerDown, &Self::HandleOnPointerDownChar);
        patient = nullptr;
        TurnOff();
        if (auto curve = Curve()) curve->StopAnimation();
    }

    void HandleOnPointerDown() {
        auto curve = Curve();
        if (isOn) {
            heart.Play();
            if (curve) curve->PlayTheAnimation();
        } else {
            heart.Stop();
            if (curve) curve->StopAnimation();
        }
    }

    void TurnOff() {
        isOn = false;
        heart.Stop();
    }

    Ref<KTEObjectAnimation> Curve() const { return GetFrom<KTEObjectAnimation>(button); }
    Ref<KTDraggableObject> patient;
    OwnSound heart;
};
DESCRIBE(KTCFireStationHeartRateMonitor, ambulanceSleep, sound, isOn, button).NotSaved();

}  // namespace
