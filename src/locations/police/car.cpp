#include "behaviours/characters/character.h"
#include "behaviours/generic/door_follower.h"
#include "behaviours/generic/effect.h"
#include "behaviours/generic/frame_animation.h"
#include "core/game/named_events.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"

// The car of the police, its jack, and its doors.
namespace {

class KTCPoliceCarController;

// Is carried to one of two points below the car. There a tap lifts that side, and so does its handle, stroke by stroke.
// Only the wheel of a side that is up can be taken off and put back.
class KTCCarJack : public KTInteractive {
    COMPONENT(KTCCarJack, KTInteractive)
    Event<> OnCarJackSet;

    Ref<KTClickableObject> dragPoint;  // the grip of the handle
    Ref<KTCPoliceCarController> policeCar;
    Ref<Transform> car;  // the same
    Ref<KTSocket> leftTireSocket, rightTireSocket;
    Ref<AudioClip> soundAc;              // of a stroke
    Ref<Transform> inside, handle;       // the arm, which rises, and what moves it
    float minY = 0, maxY = 60;           // the angles of the handle
    Ref<Transform> distLeft, distRight;  // the points below the car

    bool isCarOut = false;  // then it can't be set

    bool IsSet() const { return bool(point); }

    void WhenLoaded() override {
        Listen(dragPoint->OnPointerDown, &Self::DragPoint_OnPointerDown);
        Listen(dragPoint->OnPointerDrag, &Self::DragPoint_OnPointerDrag);
        for (auto& place : {leftTireSocket, rightTireSocket}) {
            Listen(place->OnReceivedObject, &Self::LockWheels);
            place->SetCollider(true);  // an older build saved them switched off
            if (auto wheel = place->FirstChild()) wheel->Physics()->DraggableCollider()->SetEnabled(true);
        }
        home = car->LocalPosition();
        point = nullptr;
        for (auto& each : {distLeft, distRight})
            if (DistanceTo(each) < 0.01f) point = each;
        Lift(0);
    }
    void BeforeSave() override { Lift(0); }

    void OnPointerDown(Object*, Vector2 position) override {
        pressed = position;
        grip = WorldPosition() - position;
        isCarried = false;
        if (point && raised < 1) {
            PlaySoundHere(soundAc);
            TurnHandle(minY);
            Lift(1);
        }
    }
    void OnPointerDrag(Object*, Vector2 position) override {
        constexpr float kPull = 0.3f;  // less is a tap
        if (!isCarried && Distance(pressed, position) < kPull) return;
        isCarried = true;
        if (std::exchange(point, nullptr)) Lift(0);
        SetWorldPosition(position + grip);
        SetLocalPosition({std::clamp(LocalPosition().x, -11.f, 11.f), std::clamp(LocalPosition().y, 0.2f, 1.8f)});
    }
    void OnPointerUp(Object*, Vector2) override {
        constexpr float kNear = 1.25f;
        if (!std::exchange(isCarried, false) || isCarOut) return;
        for (auto& each : {distLeft, distRight}) {
            if (point || DistanceTo(each) >= kNear) continue;
            point = each;
            SetScale({point == distLeft ? 1.f : -1.f, 1});
            SetWorldPosition(point->Position());
            OnCarJackSet();
        }
        Lift(0);
    }

  private:
    float DistanceTo(const Ref<Transform>& place) const { return Distance(WorldPosition(), place->Position()); }
    void DragPoint_OnPointerDown(Object*, Vector2 position) { lastY = position.y; }
    void DragPoint_OnPointerDrag(Object*, Vector2 position) {
        constexpr float kWhole = 2, kLoud = 0.1f, kTurn = 50;  // units of strokes; of one that is heard; degrees a unit
        float step = std::exchange(lastY, position.y) - position.y;
        if (!point) return;
        TurnHandle(angle - step * kTurn);
        if (step <= 0) return;
        if (step > kLoud) PlaySoundHere(soundAc);
        Lift(raised + step / kWhole);
    }
    // Raised, it hides the wheel.
    void TurnHandle(float degrees) {
        angle = std::clamp(degrees, minY, maxY);
        handle->SetLocalEuler({0, 0, -angle});
    }
    // 0 is level, at 1 the wheel is free.
    void Lift(float part) {
        constexpr float kArm = 25, kCar = 3.1f;  // degrees
        raised = Clamp01(part);
        inside->SetLocalEuler({0, 0, kArm * raised});
        car->SetLocalPosition(home);
        car->SetLocalEuler({});
        bool isLeft = point == distLeft;
        if (raised > 0) car->RotateAround(Pivot(!isLeft)->Position(), {0, 0, 1}, (isLeft ? -kCar : kCar) * raised);
        LockWheels();
    }
    void LockWheels() {
        fixed.Open();
        if (point != distLeft || raised < 1) fixed.CloseAll(leftTireSocket);
        if (point != distRight || raised < 1) fixed.CloseAll(rightTireSocket);
    }
    Ref<Transform> Pivot(bool left) const;
    TouchLock fixed;       // the wheels that stay on
    Ref<Transform> point;  // where it is set
    Vector3 home;          // of the car
    Vector2 pressed, grip;
    float raised = 0, lastY = 0, angle = 40;
    bool isCarried = false;
};
// A shadow that is seen while the jack is carried.
class KTCPoliceCarJackShadow : public KTInteractive {
    COMPONENT(KTCPoliceCarJackShadow, KTInteractive)
    RGameObject spritesGo;

    void OnPointerDrag(Object*, Vector2) override { spritesGo.Target()->SetActive(true); }
    void OnPointerUp(Object*, Vector2) override { spritesGo.Target()->SetActive(false); }
    void BeforeSave() override { spritesGo.Target()->SetActive(false); }
};
DESCRIBE_WITH_KEPT(KTCPoliceCarJackShadow, spritesGo, KEPT(Ref<KTClickableObject>, clickable));

// Holds the siren, which flashes and howls while the car is out.
class KTCPoliceCarSiren : public KTResponse {
    COMPONENT(KTCPoliceCarSiren, KTResponse)
    void Switch(bool on) {
        if (auto siren = Socket()->FirstChild()) siren->TellMachine(on ? "ev0" : "ev1");
    }
};
DESCRIBE(KTCPoliceCarSiren);

// When the door of the garage opens the car drives out, and after a while comes back: if it has both wheels and a
// driver, and no jack is below it.
class KTCPoliceCarController : public KTBehaviour {
    COMPONENT(KTCPoliceCarController, KTBehaviour)
    RGameObject door;  // of the garage
    Ref<KTSocket> leftTireSocket, rightTireSocket, frontSitSocket;
    Ref<Transform> leftPivot, rightPivot;  // about which it turns while the other side is lifted
    Ref<AudioClip> driveAwaySound, driveBackSound, engineStartSound;
    Ref<KTCCarJack> carJack;

    void Start() override {
        engine = KeepSound(engineStartSound);
        leaving = KeepSound(driveAwaySound);
        coming = LoopSound(driveBackSound);
    }
    void WhenLoaded() override {
        if (auto pipe = transform->FindChild("Exhaust")) exhaust = pipe->Get<KTEInstantiateParticleSystem>();
        Listen(Door()->onEndAnimReached, &Self::DoorAnim_onEndAnimReached);
        home = LocalPosition().x;
    }
    void BeforeSave() override {
        if (!out) return;
        StopAllRoutines();
        ArriveHome();
    }

  private:
    Ref<KTEClickObjectAnimation> Door() const { return door.Target()->Get<KTEClickObjectAnimation>(); }
    bool IsReady() const {
        return leftTireSocket->FirstPresent() && rightTireSocket->FirstPresent() && frontSitSocket->FirstPresent() &&
               !carJack->IsSet();
    }
    void DoorAnim_onEndAnimReached() {
        if (!out && IsReady()) StartRoutine(DriveOut());
    }
    Routine DriveOut() {
        constexpr float kWay = 18.5f, kSpeed = 5;
        constexpr float kAway = 5, kHeard = 1.5f;  // seconds; of the last ones one hears it come
        for (auto* each : gameObject->AllOwn<KTEClickObjectAnimation>())
            if (each->index != 0) each->PlayAnimation();
        for (auto* part : gameObject->AllBelow<Collider2D>(Inactive::Include))  // but not who rides
            if (part->IsTrigger() && !part->Above<KTECharacterController>()) out.Close(Ref<Collider2D>(part));
        out.Close(Door().get());
        carJack->isCarOut = true;
        exhaust.Play();
        engine.Play();
        SwitchSiren(true);
        co_await Seconds(2.5f);
        engine.Stop();
        leaving.Play();
        Roll(-1);
        co_await Tween::MoveTo(this, OnlyX(home + kWay)).Local().Speed(kSpeed).Ease(Ease::InSine);
        leaving.Stop();
        co_await Seconds(kAway - kHeard);
        coming.Play();
        co_await Seconds(kHeard);
        Roll(1);
        co_await Tween::MoveTo(this, OnlyX(home)).Local().Speed(kSpeed).Ease(Ease::OutSine);
        ArriveHome();
    }
    void Roll(float turns) {
        for (auto& wheel : {leftTireSocket, rightTireSocket})
            Tween::RotateBy(wheel, turns, 1.2f).Ease(Ease::Linear).Loop();
    }
    void ArriveHome() {
        Tween::Stop(this);
        SetLocalPositionX(home);
        for (auto& wheel : {leftTireSocket, rightTireSocket}) {
            Tween::Stop(wheel);
            wheel->SetLocalRotation(0);
        }
        engine.Stop();
        leaving.Stop();
        coming.Stop();
        exhaust.Stop();
        SwitchSiren(false);
        out.Open();
        carJack->isCarOut = false;
        if (Door()->index != 0) Door()->PlayAnimation();
    }
    void SwitchSiren(bool on) {
        if (auto siren = Below<KTCPoliceCarSiren>()) siren->Switch(on);
    }
    float home = 0;
    Effect exhaust;
    OwnSound engine, leaving, coming;
    TouchLock out;  // closed while it is
};
DESCRIBE(KTCPoliceCarController, door, leftTireSocket, rightTireSocket, frontSitSocket, leftPivot, rightPivot,
         driveAwaySound, driveBackSound, engineStartSound, carJack);

Ref<Transform> KTCCarJack::Pivot(bool left) const { return left ? policeCar->leftPivot : policeCar->rightPivot; }
DESCRIBE(KTCCarJack, dragPoint, policeCar, leftTireSocket, rightTireSocket, soundAc, inside, handle, car, maxY, minY,
         distLeft, distRight);
EVENTS(KTCCarJack, OnCarJackSet);

// Its window is up while it is shut.
class KTCPoliceCarDoor : public DoorFollower {
    COMPONENT(KTCPoliceCarDoor, DoorFollower)
    Ref<GameObject> window_up, window_down;

  private:
    void Follow(bool isOpen) override {
        window_up->SetActive(!isOpen);
        window_down->SetActive(isOpen);
    }
};
DESCRIBE(KTCPoliceCarDoor, window_up, window_down);

// Behind each door are two seats, which are taken in order, and left the other way round. Behind a shut one nobody gets
// in or out.
class KTCPoliceCarDoors : public KTBehaviour {
    COMPONENT(KTCPoliceCarDoors, KTBehaviour)
    Ref<GameObject> sitSockets;  // two behind the front door, two behind the back door

    void WhenLoaded() override {
        for (auto* door : gameObject->AllOwn<KTEClickObjectAnimation>()) {
            Listen(door->onEndAnimReached, &Self::DoorOpened);
            Listen(door->onStartAnimReached, &Self::DoorClosed);
            Arrange(door, door->index != 0);
        }
        for (int number : {0, 1, 2, 3}) {
            Listen(Seat(number)->OnReceivedObject, &Self::HandleGuest);
            if (auto guest = Seat(number)->FirstChild()) {
                guest->Physics()->DraggableCollider()->SetEnabled(true);  // an older build saved it switched off
                HandleGuest(Seat(number), guest);
            }
            Listen(Seat(number)->OnRemovedObject, &Self::HandleLeft);
        }
        Seat(0)->draggableIgnoreInterogations.Add(this, &Self::IgnoreFrontSockets2);
        Seat(1)->draggableIgnoreInterogations.Add(this, &Self::IgnoreFrontSockets);
        Seat(2)->draggableIgnoreInterogations.Add(this, &Self::IgnoreBackSockets2);
        Seat(3)->draggableIgnoreInterogations.Add(this, &Self::IgnoreBackSockets);
    }

  private:
    Ref<KTSocket> Seat(int number) const { return sitSockets->transform->Child(number)->Get<KTSocket>(); }
    bool IgnoreFrontSockets(KTDraggableObject*, Vector2) { return Seat(0)->Count() == 0; }
    bool IgnoreFrontSockets2(KTDraggableObject*, Vector2) { return Seat(1)->Count() > 0; }
    bool IgnoreBackSockets(KTDraggableObject*, Vector2) { return Seat(2)->Count() == 0; }
    bool IgnoreBackSockets2(KTDraggableObject*, Vector2) { return Seat(3)->Count() > 0; }
    void HandleGuest(Object*, KTDraggableObject* guest) {
        LockGuests();
        auto who = guest->Get<KTECharacterController>();
        if (!who) return;
        Listen(who->OnBecameInvisible, &Self::LockGuests);
        Listen(who->OnBecameVisible, &Self::LockGuests);
    }
    void HandleLeft(Object*, KTDraggableObject* guest) {
        LockGuests();
        auto who = guest->Get<KTECharacterController>();
        if (!who) return;
        Unlisten(who->OnBecameInvisible, &Self::LockGuests);
        Unlisten(who->OnBecameVisible, &Self::LockGuests);
    }
    // Who waits in the menu strip isn't below their seat, and has no door before them.
    void LockGuests() {
        behindDoors.Open();
        for (int number : {0, 1, 2, 3}) {
            auto seat = Seat(number);
            if (!seat->Collider()->Enabled()) behindDoors.CloseAll(seat->Below<KTDraggableObject>());
        }
    }
    void DoorOpened(Object* door) { Arrange(door, true); }
    void DoorClosed(Object* door) { Arrange(door, false); }
    void Arrange(Object* door, bool open) {
        bool isBack = door->GetName() == "Police_backDoor";
        for (int number : {0, 1}) Seat(isBack ? number + 2 : number)->SetCollider(open);
        LockGuests();
    }
    TouchLock behindDoors;
};
DESCRIBE_WITH_KEPT(KTCPoliceCarDoors, KEPT(Ref<BoxCollider2D>, sitLeft), KEPT(Ref<BoxCollider2D>, sitRight), sitSockets,
                   KEPT(Ref<PolygonCollider2D>, clickableLeft), KEPT(Ref<PolygonCollider2D>, clickableRight),
                   KEPT(std::vector<Ref<KTEClickObjectAnimation>>, doors));

}  // namespace
