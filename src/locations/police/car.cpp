#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The police car, its jack and its doors.
namespace {

class KTCPoliceCarController;

// The jack. A finger carries it to one of two points below the car. There a tap lifts this side of the car, and so does
// the jack's handle, stroke by stroke. Only the wheel of the lifted side can be taken off and put back.
class KTCCarJack : public KTInteractive {
    COMPONENT(KTCCarJack, KTInteractive)
    Event<> OnCarJackSet;

    Ref<KTClickableObject> dragPoint;  // the grip of the handle
    Ref<KTCPoliceCarController> policeCar;
    Ref<KTSocket> leftTireSocket, rightTireSocket;
    Ref<AudioClip> soundAc;              // of a stroke of the handle
    Ref<Transform> inside, handle;       // the arm, which rises, and its handle
    float minY = 0, maxY = 60;           // the angles of the handle
    float armAngle = -25;                // of the arm while the car is lifted
    Vector2 carriedFrom, carriedTo;      // corners of the area where it can be carried, in its parent's space; optional
    Ref<Transform> distLeft, distRight;  // the points below the car

    bool IsSet() const { return bool(liftPoint); }
    void ShowPoints(bool on) {  // without them the jack can't be set
        for (auto& jackPoint : {distLeft, distRight}) SetShown(jackPoint, on);
    }

    // Only the wheel of this side can be taken off, until the jack moves.
    void TiresLeftSide() { LockWheelsExcept(leftTireSocket); }
    void TiresRightSide() { LockWheelsExcept(rightTireSocket); }

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        if (dragPoint) {
            Listen(dragPoint->OnPointerDown, &Self::HandleGripPressed);
            Listen(dragPoint->OnPointerDrag, &Self::HandleGripDragged);
            Listen(dragPoint->OnPointerUp, &Self::HandleGripReleased);
        }
        for (auto& socket : {leftTireSocket, rightTireSocket}) {
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::LockWheels);
            socket->SetCollider(true);  // older versions saved it switched off
            if (auto wheel = socket->FirstChild()) wheel->Physics()->DraggableCollider()->SetEnabled(true);
        }
        if (auto* car = Car()) carHome = car->LocalPosition();
        if (handle) angle = -DeltaAngle(0, handle->LocalEuler().z);  // as it was left
        liftPoint = nullptr;
        for (auto& jackPoint : {distLeft, distRight})
            if (jackPoint && DistanceTo(jackPoint) < 0.01f) liftPoint = jackPoint;
        Lift(0);
    }

    void BeforeSave() override { Lift(0); }

    void OnPointerDown(Vector2 position) override {
        pressed = position;
        grip = WorldPosition() - position;
        isCarried = false;
        if (liftPoint && raised < 1) {
            PlaySoundHere(soundAc);
            TurnHandle(minY);
            Lift(1);
        }
    }

    void OnPointerDrag(Vector2 position) override {
        constexpr float kPull = 0.3f;     // units; a shorter way is a tap
        constexpr float kFolded = 60.6f;  // degrees of the handle while the jack is carried away
        if (!isCarried && Distance(pressed, position) < kPull) return;
        isCarried = true;
        if (liftPoint) {
            liftPoint = nullptr;
            Lift(0);
            SetHandle(kFolded);
        }
        SetWorldPosition(position + grip);
        if (carriedFrom == carriedTo) return;
        SetLocalPosition({Clamp(LocalPosition().x, carriedFrom.x, carriedTo.x),
                          Clamp(LocalPosition().y, carriedFrom.y, carriedTo.y)});
    }

    void OnPointerUp(Vector2) override {
        constexpr float kNear = 1.25f;
        bool wasCarried = isCarried;
        isCarried = false;
        if (!wasCarried) return;
        for (auto& jackPoint : {distLeft, distRight}) {
            bool isUsable = jackPoint && jackPoint->gameObject->ActiveInHierarchy();
            if (liftPoint || !isUsable || DistanceTo(jackPoint) >= kNear) continue;
            liftPoint = jackPoint;
            SetScale({liftPoint == distLeft ? 1.f : -1.f, 1});
            SetWorldPosition(liftPoint->Position());
        }
        if (!liftPoint) return;
        Lift(0);
        OnCarJackSet();
    }

  private:
    float DistanceTo(const Ref<Transform>& jackPoint) const { return Distance(WorldPosition(), jackPoint->Position()); }
    // Until the jack is set, a finger carries it by the grip, too.
    void HandleGripPressed(Vector2 position) {
        lastY = position.y;
        if (!liftPoint) OnPointerDown(position);
    }

    void HandleGripReleased(Vector2 position) {
        if (isCarried) OnPointerUp(position);
    }

    void HandleGripDragged(Vector2 position) {
        constexpr float kWhole = 1.2f, kLoud = 0.1f, kTurn = 50;  // units to lift it; of a loud stroke; degrees a unit
        float wayDown = lastY - position.y;
        lastY = position.y;
        if (!liftPoint) {
            OnPointerDrag(position);
            return;
        }
        float before = angle;
        TurnHandle(angle - wayDown * kTurn);
        wayDown = std::min(wayDown, (before - angle) / kTurn);  // a handle that is down lifts nothing more
        if (wayDown <= 0) return;
        if (wayDown > kLoud) PlaySoundHere(soundAc);
        Lift(raised + wayDown / kWhole);
    }

    // From minY, low, to maxY, raised. A raised handle hides the wheel.
    void TurnHandle(float degrees) { SetHandle(Clamp(degrees, minY, maxY)); }
    void SetHandle(float degrees) {
        angle = degrees;
        if (handle) handle->SetLocalEuler({0, 0, -angle});
    }

    // At 0 the car is level, at 1 the wheel can be taken off.
    void Lift(float part) {
        constexpr float kCarTilt = 3.1f;  // degrees
        raised = Clamp01(part);
        if (liftPoint) MakeTouchable(dragPoint);
        if (inside) inside->SetLocalEuler({0, 0, armAngle * raised});
        auto* car = Car();
        if (!car) return;
        car->SetLocalPosition(carHome);
        car->SetLocalEuler({});
        bool isLeft = liftPoint == distLeft;
        auto pivot = Pivot(!isLeft);
        if (pivot && raised > 0)
            car->RotateAround(pivot->Position(), {0, 0, 1}, (isLeft ? -kCarTilt : kCarTilt) * raised);
        LockWheels();
    }

    void LockWheels() {
        LockWheelsExcept(raised < 1 ? nullptr : liftPoint == distLeft ? leftTireSocket : rightTireSocket);
    }

    void LockWheelsExcept(const Ref<KTSocket>& usable) {
        wheelLock.Open();
        for (auto& socket : {leftTireSocket, rightTireSocket})
            if (socket != usable) wheelLock.CloseAll(socket);
    }

    Transform* Car() const;
    Ref<Transform> Pivot(bool left) const;
    TouchLock wheelLock;       // closed for wheels that can't be taken off now
    Ref<Transform> liftPoint;  // where the jack is set, or null
    Vector3 carHome;
    Vector2 pressed, grip;
    float raised = 0, lastY = 0, angle = 40;
    bool isCarried = false;
    TownOpening opening;
};

// A shadow that is seen while the jack is carried.
class KTCPoliceCarJackShadow : public KTBehaviour {
    COMPONENT(KTCPoliceCarJackShadow, KTBehaviour)
    RGameObject spritesGo;
    Ref<KTClickableObject> clickable;  // the jack; this object, unless set

    void WhenLoaded() override {
        auto jack = clickable ? clickable : Get<KTClickableObject>();
        if (!jack) return;
        Listen(jack->OnPointerDrag, &Self::HandleDrag);
        Listen(jack->OnPointerUp, &Self::HandleUp);
    }

  private:
    void HandleUp() { SetSeen(false); }
    void HandleDrag() { SetSeen(true); }
    void SetSeen(bool on) {
        auto shadows = spritesGo.Target();
        if (!shadows) return;
        if (on) shadows->SetActive(true);
        for (auto* shadow : shadows->AllWithin<SpriteRenderer>()) shadow->SetEnabled(on);
    }
};
DESCRIBE(KTCPoliceCarJackShadow, spritesGo, clickable);

// The socket of the siren. The siren that stands there at the start is switched on.
class KTCPoliceCarSiren : public KTResponse {
    COMPONENT(KTCPoliceCarSiren, KTResponse)
    bool startsOn = true;  // false: it flashes and howls only while the car is out

    void WhenLoaded() override {
        if (opening.IsNow() && startsOn) Switch(true);
    }

    void Switch(bool on) {
        auto siren = Socket() ? Socket()->FirstChild() : nullptr;
        if (siren) siren->TellMachine(on ? "ev0" : "ev1");
    }

  private:
    TownOpening opening;
};
DESCRIBE(KTCPoliceCarSiren, startsOn).ContentOnly({"startsOn"});

// The police car. When the garage's door opens, the car drives out, and comes back after a while. It does so only with
// both wheels and a driver, and without a jack below it.
class KTCPoliceCarController : public KTBehaviour {
    COMPONENT(KTCPoliceCarController, KTBehaviour)
    RGameObject door;  // of the garage
    Ref<KTSocket> leftTireSocket, rightTireSocket, frontSitSocket;
    Ref<Transform> leftPivot, rightPivot;  // around which the car turns while the other side is lifted
    Ref<AudioClip> driveAwaySound, driveBackSound, engineStartSound;
    Ref<KTCCarJack> carJack;               // may be missing
    int wheelOrder = 33, emptyOrder = 85;  // the drawing order of the wheels' sockets, with and without a wheel
    float home = 9.81f, away = 24;         // where it stands, and how far it drives: its x in its parent's space

    void Start() override {
        engine = KeepSound(engineStartSound);
        leaving = KeepSound(driveAwaySound);
        coming = LoopSound(driveBackSound);
        SetLocalPositionX(home);
    }

    void WhenLoaded() override {
        auto pipe = transform->FindChild("Exhaust");
        exhaust = pipe ? pipe->Get<KTEInstantiateParticleSystem>() : Own<KTEInstantiateParticleSystem>();
        for (auto* region : gameObject->AllOwn<KTHovering>())
            region->draggableIgnoreInterogations.Add(this, &Self::IgnoreCharacter);
        for (auto& wheel : Wheels()) {
            Listen(wheel->OnReceivedObject, &Self::SortWheels);
            Listen(wheel->OnRemovedObject, &Self::HandleWheelOff);
        }
        SortWheels();
        if (!awayLock) {
            exhaust.Stop();
            SwitchDoorsOn();
        }
        if (auto exit = Door()) {
            MakeTouchable(exit);
            Listen(exit->onEndAnimReached, &Self::DoorAnim_onEndAnimReached);
            Listen(exit->onStartAnimReached, &Self::DoorAnim_onStartAnimReached);
        }
    }

    void BeforeSave() override {
        if (awayLock) ArriveHome();
    }

    // Brings the car back to its place, and shuts the garage.
    void CallMoveBack() { StartRoutine(DriveBack()); }
    void EnableButton() { ArriveHome(); }  // the same at once

    void LockDoor() {  // of the garage, if the car is tilted; EnableButton opens it
        if (auto exit = ExitArea(); exit && LocalRotation() != 0) exit->SetEnabled(false);
    }

    void RotateSide(Transform* pivot) {
        constexpr float kTurn = 18;  // degrees
        if (pivot) transform->RotateAround(pivot->Position(), {1, 1, 1}, kTurn);
    }

  private:
    bool IgnoreCharacter(KTDraggableObject* thing) { return bool(thing->Get<KTECharacterController>()); }
    Ref<Collider2D> ExitArea() const { return GetFrom<BoxCollider2D>(door.Target()); }  // where a finger touches it
    void SwitchDoorsOn() {  // content may have the doors and the jack's points off until the car is home
        if (carJack) carJack->ShowPoints(true);
        for (auto* carDoor : gameObject->AllOwn<KTEClickObjectAnimation>())
            for (auto* area : carDoor->gameObject->AllWithin<BoxCollider2D>(Inactive::Include)) area->SetEnabled(true);
        if (auto exit = ExitArea()) exit->SetEnabled(true);
    }

    List<Ref<KTSocket>> Wheels() const {  // those that the car has
        List<Ref<KTSocket>> wheels{leftTireSocket, rightTireSocket};
        std::erase(wheels, nullptr);
        return wheels;
    }

    void HandleWheelOff(KTDraggableObject* wheel) {
        MakeTouchable(Ref<KTDraggableObject>(wheel));
        SortWheels();
    }

    void SortWheels() {
        for (auto& wheel : Wheels()) wheel->SetSortingOrder(wheel->Count() > 0 ? wheelOrder : emptyOrder);
    }

    Ref<KTEClickObjectAnimation> Door() const { return GetFrom<KTEClickObjectAnimation>(door.Target()); }
    bool IsReady() const {
        auto isTaken = [](auto& place) { return bool(place->FirstPresent()); };
        return std::ranges::all_of(Wheels(), isTaken) && (!frontSitSocket || isTaken(frontSitSocket)) &&
               !(carJack && carJack->IsSet()) && LocalRotation() == 0;
    }

    void DoorAnim_onEndAnimReached() {
        if (!awayLock && IsReady()) StartRoutine(DriveOut());
    }

    void DoorAnim_onStartAnimReached() {  // it is home, and nobody hears it any more
        coming.Stop();
        exhaust.Stop();
    }

    Routine DriveOut() {
        for (auto* carDoor : gameObject->AllOwn<KTEClickObjectAnimation>())
            if (carDoor->index != 0) carDoor->PlayAnimation();
        for (auto* part : gameObject->AllWithin<Collider2D>(Inactive::Include))  // not the people in the car
            if (part->IsTrigger() && !part->Above<KTECharacterController>()) awayLock.Close(Ref<Collider2D>(part));
        awayLock.Close(ExitArea());
        if (carJack) carJack->ShowPoints(false);
        exhaust.Play();
        engine.Play();
        SwitchSiren(true);
        co_await Seconds(2.5f);
        engine.Stop();
        leaving.Play();
        RollWheels(-1);
        co_await Tween::MoveTo(this, OnlyX(away)).Local().Speed(kSpeed).Ease(Ease::InSine);
        CallMoveBack();
    }

    Routine DriveBack() {
        constexpr float kAway = 5, kHeard = 1.5f;  // seconds; the car is heard in the last ones
        leaving.Stop();
        exhaust.Stop();
        co_await Seconds(kAway - kHeard);
        coming.Play();
        exhaust.Play();
        co_await Seconds(kHeard);
        RollWheels(1);
        co_await Tween::MoveTo(this, OnlyX(home)).Local().Speed(kSpeed).Ease(Ease::OutSine);
        ArriveHome();
    }

    void RollWheels(float turns) {
        constexpr float kTurn = 1.2f;  // seconds; slower ones would slide
        for (auto& wheel : Wheels()) Tween::RotateBy(wheel, turns, kTurn).Ease(Ease::Linear).Loop();
    }

    void ArriveHome() {
        Tween::Stop(this);
        SetLocalPositionX(home);
        for (auto& wheel : Wheels()) {
            Tween::Stop(wheel);
            wheel->SetLocalRotation(0);
        }
        engine.Stop();
        leaving.Stop();
        SwitchSiren(false);
        awayLock.Open();
        SwitchDoorsOn();
        if (Door() && Door()->index != 0)
            Door()->PlayAnimation();
        else
            DoorAnim_onStartAnimReached();
    }

    void SwitchSiren(bool on) {
        auto siren = Within<KTCPoliceCarSiren>();
        if (siren && !siren->startsOn) siren->Switch(on);
    }

    static constexpr float kSpeed = 5;  // units a second
    Effect exhaust;
    OwnSound engine, leaving, coming;
    TouchLock awayLock;  // closed while the car is away
};
DESCRIBE(KTCPoliceCarController, door, leftTireSocket, rightTireSocket, frontSitSocket, leftPivot, rightPivot,
         driveAwaySound, driveBackSound, engineStartSound, carJack, wheelOrder, emptyOrder, home, away)
    .ContentOnly({"wheelOrder", "emptyOrder", "home", "away"});
METHODS(KTCPoliceCarController, RotateSide, CallMoveBack, EnableButton, LockDoor);

Transform* KTCCarJack::Car() const { return policeCar ? policeCar->transform : nullptr; }
Ref<Transform> KTCCarJack::Pivot(bool left) const { return left ? policeCar->leftPivot : policeCar->rightPivot; }
DESCRIBE_WITH_UNUSED(KTCCarJack, dragPoint, policeCar, leftTireSocket, rightTireSocket, soundAc, inside, handle,
                     UNUSED_FIELD(Ref<Transform>, car), maxY, minY, distLeft, distRight, carriedFrom, carriedTo,
                     armAngle)
    .ContentOnly({"carriedFrom", "carriedTo", "armAngle"});
METHODS(KTCCarJack, TiresLeftSide, TiresRightSide);
EVENTS(KTCCarJack, OnCarJackSet);

// A door of the police car. Its window is up while the door is shut.
class KTCPoliceCarDoor : public DoorFollower {
    COMPONENT(KTCPoliceCarDoor, DoorFollower)
    Ref<GameObject> window_up, window_down;

  private:
    void Follow(bool isOpen) override {
        SetShown(window_up, !isOpen);
        SetShown(window_down, isOpen);
    }
};
DESCRIBE(KTCPoliceCarDoor, window_up, window_down);

}  // namespace
