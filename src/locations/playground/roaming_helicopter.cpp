#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A toy helicopter. It flies above the playground by itself, between two places and with long rests. A tap stops it in
// the air and shows its remote control. The next tap lets it fly by itself again.
class KTCRoamingHelicopter : public KTInteractive {
    COMPONENT(KTCRoamingHelicopter, KTInteractive)
    Delegate OnPointerTap;  // raised before the tap changes how it flies

    List<Ref<GameObject>> states;     // pictures of its rotor
    float time = 5;                   // seconds of a flight
    bool randomStartInterval = true;  // it rests between flights
    Ref<AudioClip> sound;
    Vector2 roamFrom, roamTo;
    Vector3 rotation;  // degrees that it leans on the way to roamTo; mirrored on the way back
    RComponent remote;
    float moveBy = 5;  // units in three seconds, by the remote control
    float roomLeftLimit = 0, roomRightLimit = 0, roomUpLimit = 0, roomDownLimit = 0;
    bool staysAsLeft = false;  // after a restart in the air it waits there for a tap; false: it flies by itself again

    void Start() override {
        engine = LoopSound(sound, 0.8f);
        ShowOnly(states, 0);
        _roaming = !staysAsLeft || Distance(LocalPosition(), roamFrom) < 0.01f;
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!_roaming) {
            StopMoving();
            if (shown)
                StartEngine();
            else
                StopEngine();
            ShowRemote(false);
            return;
        }
        StopRoaming();
        if (shown)
            CheckIfShouldRoam();
        else
            SetLocalPosition(roamFrom);
    }

    bool Roaming() const { return _roaming; }
    void OnPointerDown(Vector2) override {
        OnPointerTap(this);
        StopRoaming();
        _roaming = !_roaming;
        ShowRemote(!_roaming);
        if (_roaming)
            StartRoaming();
        else
            StartEngine();
    }

    void Update() override {
        if (flightDirection == Vector2()) return;
        Vector2 place = LocalPosition();
        bool isAtLimit = (flightDirection.x < 0 && place.x <= roomLeftLimit) ||
                         (flightDirection.x > 0 && place.x >= roomRightLimit) ||
                         (flightDirection.y > 0 && place.y >= roomUpLimit) ||
                         (flightDirection.y < 0 && place.y <= roomDownLimit);
        if (isAtLimit) {
            StopMoving();
            return;
        }
        SetLocalPosition(place + flightDirection * (moveBy / 3 * Time::Delta()));
        auto& camera = KTCameraManager::Instance();
        camera->SetCameraXPosition(WorldPosition().x);
        camera->Slide({}, 0.1f);  // the camera follows the helicopter
    }

    void GoLeft() { FlyTowards({-1, 0}); }
    void GoRight() { FlyTowards({1, 0}); }
    void GoUp() { FlyTowards({0, 1}); }
    void GoDown() { FlyTowards({0, -1}); }
    void StopMoving() {
        flightDirection = {};
        Tween::Stop(this);
        transform->SetLocalEuler({});
    }

  private:
    void ShowRemote(bool on);

    void StartEngine() {
        if (_engineStarted) return;
        _engineStarted = true;
        Every(0.1f, 0.1f, &Self::SwitchStates);
        engine.Play();
    }

    void StopEngine() {
        CancelAfter(&Self::SwitchStates);
        _engineStarted = false;
        engine.Stop();
    }

    void SwitchStates() {
        if (states.empty()) return;
        _currentState = Wrap(_currentState + 1, states.size());
        ShowOnly(states, _currentState);
    }

    void Face(bool back) {
        for (auto* picture : gameObject->AllWithin<SpriteRenderer>(Inactive::Include))
            picture->SetFlip(back, picture->FlipY());
        transform->SetLocalEuler({rotation.x, rotation.y, back ? -rotation.z : rotation.z});
    }

    void CheckIfShouldRoam() {
        if (!randomStartInterval) {
            StartRoaming();
            return;
        }
        StopEngine();
        After(float(15 + Random::Index(15)), &Self::StartRoaming);
    }

    void StartRoaming() {
        StartEngine();
        Face(!_start);
        auto flight = Tween::MoveTo(this, _start ? roamTo : roamFrom, time).Local().Ease(Ease::Linear);
        flight.Then(this, &Self::SwitchRoamingDirection);
    }

    void SwitchRoamingDirection() {
        _start = !_start;
        Face(!_start);
        CheckIfShouldRoam();
        transform->SetLocalEuler({});  // without rests it only leans on its first flight
    }

    void StopRoaming() {
        CancelAfter(&Self::StartRoaming);
        StopEngine();
        StopMoving();
    }

    void FlyTowards(Vector2 direction) {
        if (_roaming) return;
        flightDirection = direction;
        if (direction.x != 0)
            Face(direction.x > 0);
        else
            transform->SetLocalEuler({});
    }

    bool _roaming = true;         // it flies by itself; false: by the remote control
    bool _engineStarted = false;  // between two flights the engine rests
    bool _start = true;           // the next flight goes to roamTo
    int _currentState = 0;
    Vector2 flightDirection;  // direction from the remote control; zero: none
    OwnSound engine;
};
DESCRIBE(KTCRoamingHelicopter, states, time, randomStartInterval, sound, roamFrom, roamTo, rotation, remote, moveBy,
         roomLeftLimit, roomRightLimit, roomUpLimit, roomDownLimit, staysAsLeft)
    .NotSaved();
METHODS(KTCRoamingHelicopter, GoLeft, GoRight, GoUp, GoDown, StopMoving);
EVENTS(KTCRoamingHelicopter, OnPointerTap);

// The remote control of the toy helicopter: four buttons in the corner of the screen.
class KTCRoamingHelicopterRemote : public KTBehaviour {
    COMPONENT(KTCRoamingHelicopterRemote, KTBehaviour)
    Ref<KTClickableObject> left, right, up, down;
    RComponent rHelicopter;

    void Start() override {  // a remote control that was saved begins when it is first shown
        if (!isShown) Toggle(false);
    }

    void WhenLoaded() override {
        auto helicopter = rHelicopter.GetTarget<KTCRoamingHelicopter>();
        if (!helicopter) {
            if (rHelicopter.IsAssigned()) LogError("[KTCRoamingHelicopterRemote] Missing helicopter refference!");
            return;
        }
        auto join = [&](const Ref<KTClickableObject>& button, void (KTCRoamingHelicopter::*go)()) {
            if (!button) return;
            helicopter->Listen(button->OnPointerDown, go);
            helicopter->Listen(button->OnPointerUp, &KTCRoamingHelicopter::StopMoving);
        };
        join(left, &KTCRoamingHelicopter::GoLeft);
        join(right, &KTCRoamingHelicopter::GoRight);
        join(up, &KTCRoamingHelicopter::GoUp);
        join(down, &KTCRoamingHelicopter::GoDown);
    }

    void BeforeSave() override { Toggle(false); }
    void Toggle(bool enable) {
        if (!home) home = transform->Parent();
        isShown = enable;
        SetActive(enable);
        for (auto* area : gameObject->AllWithin<CircleCollider2D>()) area->SetEnabled(true);
        auto camera = KTCameraManager::Instance()->GameCamera();
        transform->SetParent(enable ? camera->transform : home.get(), KeepPlace::InParent);
        if (enable)
            PutInCorner(camera->View());
        else
            SetLocalPosition({});
    }

  private:
    void PutInCorner(Rect view) {  // the corner is elsewhere on a broad screen than on a tablet
        constexpr float kGap = 0.2f;
        constexpr int kInFront = 32001;
        SetLocalPositionZ(1);
        SetLocalRotation(0);
        Rectangle size = KTUtilities::CalculateBoundsFromRenderers(gameObject, KTUtilities::Pictures::All);
        SetWorldPosition({view.XMax() - kGap - size.width / 2, view.y + kGap + size.height / 2});
        if (auto picture = Get<SpriteRenderer>()) {
            picture->SetSortingLayer("S_DRAGGABLE");
            picture->SetSortingOrder(kInFront);
        }
        for (auto* button : gameObject->AllWithin<KTClickableObject>())
            button->UpdateSorting(kInFront + 1, SpriteLayer::S_DRAGGABLE);
    }

    Ref<Transform> home;
    bool isShown = false;
};
DESCRIBE(KTCRoamingHelicopterRemote, left, right, up, down, rHelicopter);
METHODS(KTCRoamingHelicopterRemote, Toggle);

void KTCRoamingHelicopter::ShowRemote(bool on) {
    if (auto control = remote.GetTarget<KTCRoamingHelicopterRemote>()) control->Toggle(on);
}

}  // namespace
