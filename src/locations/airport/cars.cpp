#include "behaviours/animation/frame_animation.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

namespace {

// A car that drives between a room of the airport and the runway, and takes the player with it. It starts by itself
// when somebody sits in it, its door is closed and the gate is open. Each of the two rooms has its own gate.
class GateCar : public KTBehaviour {
    COMPONENT(GateCar, KTBehaviour)
    void BeforeSave() override {
        if (lock) Park();
    }

  protected:
    GateCar() = default;
    float rollSeconds = 1.5f;  // to the gate, and from it
    struct Side {
        Ref<KTEClickObjectAnimation> gate;
        Ref<KTClickableObject> arrow;  // leads to the other side
        Vector2 parking, atGate;       // within its room
        Transform* Room() const { return gate->transform->Parent(); }
    };
    // The gate outside isn't passed: it is found by its name.
    void Connect(const Side& roomSide, const Side& runwaySide, Ref<KTSocket> driverSeat,
                 Ref<KTEClickObjectAnimation> carDoor, const List<Ref<GameObject>>& allWheels,
                 const Ref<AudioClip>& driveSound) {
        inside = roomSide;
        outside = runwaySide;
        outside.gate = GetFrom<KTEClickObjectAnimation>(GameObject::Find("Gatefindthisplease"));
        seat = driverSeat;
        door = carDoor;
        turningWheels = allWheels;
        if (!engine) engine = LoopSound(driveSound);
        if (!inside.gate || !outside.gate || !inside.arrow || !outside.arrow) return;  // the car never drives
        Listen(door->Get<KTClickableObject>()->OnPointerDown, &Self::HandlePressed);
        for (auto& gate : {inside.gate, outside.gate})
            Listen(gate->Get<KTClickableObject>()->OnPointerDown, &Self::HandlePressed);
    }

    bool IsOutside() const { return outside.gate && transform->IsWithin(outside.Room()); }

  private:
    static constexpr float kRoomChange = 0.5f;  // seconds

    void HandlePressed() {
        if (lock) return;
        waiting.Stop();
        waiting = StartRoutine(DriveWhenReady());
    }

    Routine DriveWhenReady() {
        Side *from = &inside, *to = &outside;
        if (IsOutside()) std::swap(from, to);
        do co_await NextFrame();
        while (door->isPlaying || from->gate->isPlaying);
        bool isOpen = from->gate->IsAtEnd(), isShut = door->IsAtStart();
        if (isOpen && isShut && seat->Count()) co_await Drive(from, to);
    }

    Routine Drive(Side* from, Side* to) {
        lock.CloseAll(this);
        lock.Close(from->gate);
        lock.Close(to->gate);
        for (auto* thing : gameObject->AllWithin<KTDraggableObject>())
            if (!thing->IsMoving()) thing->Physics()->SetKinematic(true);  // or things fall off the seat on the way
        engine.Play();
        for (auto& wheel : turningWheels)
            Tween::RotateBy(wheel, IsOutside() ? 2.f : -2.f, 2 * rollSeconds + kRoomChange).Ease(Ease::InOutSine);
        co_await Tween::MoveTo(this, from->atGate, rollSeconds).Local().Ease(Ease::InSine);
        if (IsRoomShown())
            from->arrow->SimulatePointerDown(from->arrow->WorldPosition());  // the player follows the car
        co_await Seconds(kRoomChange);
        PutAt(*to, to->atGate);
        co_await Tween::MoveTo(this, to->parking, rollSeconds).Local().Ease(Ease::OutSine);
        Park();
    }

    void PutAt(const Side& side, Vector2 place) {
        transform->SetParent(side.Room());
        SetLocalPosition(place);
    }

    void Park() {
        StopAllRoutines();
        Tween::Stop(this);
        auto& side = IsOutside() ? outside : inside;
        PutAt(side, side.parking);
        engine.Stop();
        lock.Open();
    }

    Side inside, outside;
    Ref<KTSocket> seat;
    Ref<KTEClickObjectAnimation> door;
    List<Ref<GameObject>> turningWheels;
    OwnSound engine;
    TouchLock lock;  // while it drives
    RoutineHandle waiting;
};
DESCRIBE(GateCar);

// The small car that fetches luggage from the security room.
class KTCAirportLuggageCar : public GateCar {
    COMPONENT(KTCAirportLuggageCar, GateCar)
    RComponent rGateDoorAnim;  // the gate inside
    Ref<AudioClip> driveSound;
    Ref<KTEClickObjectAnimation> carDoorAnim;
    Ref<KTSocket> carSeat;
    List<Ref<GameObject>> wheels;
    Vector3 securityAPos, securityBPos, runwayAPos, runwayBPos;  // parking, at the gate; outside: at the gate, parking
    RGameObject rGoToOutsideClickable, rGoToInsideClickable;
    bool isOutside = false;

    void WhenLoaded() override {
        auto arrow = [](const RGameObject& object) { return GetFrom<KTClickableObject>(object.Target()); };
        Connect({rGateDoorAnim.GetTarget<KTEClickObjectAnimation>(), arrow(rGoToOutsideClickable), securityAPos,
                 securityBPos},
                {{}, arrow(rGoToInsideClickable), runwayBPos, runwayAPos}, carSeat, carDoorAnim, wheels, driveSound);
    }

    void BeforeSave() override {
        Super::BeforeSave();
        isOutside = IsOutside();
    }
};
DESCRIBE_WITH_UNUSED(KTCAirportLuggageCar, UNUSED_FIELD(RComponent, rGateDoorClick), rGateDoorAnim, driveSound,
                     UNUSED_FIELD(Ref<KTClickableObject>, carDoorClick), carDoorAnim, carSeat, wheels, securityAPos,
                     securityBPos, runwayAPos, runwayBPos, rGoToOutsideClickable, rGoToInsideClickable,
                     UNUSED_FIELD(RGameObject, rArrowToDisable1), UNUSED_FIELD(RGameObject, rArrowToDisable2),
                     UNUSED_FIELD(RGameObject, rArrowToDisable3), isOutside);

// The car for passengers.
class KTCAirportCar : public GateCar {
    COMPONENT(KTCAirportCar, GateCar)
    RComponent rGateInsideAnim;
    Ref<KTEClickObjectAnimation> doorInsideAnim;
    List<Ref<GameObject>> wheels;
    Ref<KTSocket> driverSeat;
    Vector3 goOutsidePos, outsidePos, goInsidePos, insidePos;  // "go": at the gate; the others: parking
    RComponent goToOutsideClickable, goToInsideClickable;

    void WhenLoaded() override {
        rollSeconds = 3;
        Connect({rGateInsideAnim.GetTarget<KTEClickObjectAnimation>(),
                 goToOutsideClickable.GetTarget<KTClickableObject>(), insidePos, goOutsidePos},
                {{}, goToInsideClickable.GetTarget<KTClickableObject>(), outsidePos, goInsidePos}, driverSeat,
                doorInsideAnim, wheels, nullptr);
    }
};
DESCRIBE(KTCAirportCar, rGateInsideAnim, doorInsideAnim, wheels, driverSeat, goOutsidePos, outsidePos, goInsidePos,
         insidePos, goToOutsideClickable, goToInsideClickable)
    .NotSaved();

// Trucks behind the window. Now and then one of them drives past, each time in the other direction.
class KTCAirportTrucksInBG : public WhileShown {
    COMPONENT(KTCAirportTrucksInBG, WhileShown)
    List<Ref<GameObject>> trucks;  // their children with "wheel" in their names turn
    Vector2 waitTime;                     // seconds between two trucks, from and to
    float timeToMove = 1;
    Ref<Transform> leftPos, rightPos;  // the trucks begin at the right
    float rotateTime = 0;              // of the wheels, in whole turns

  private:
    Routine Play() override {
        for (auto& truck : trucks) {
            Tween::Stop(truck, TweenKind::Move);
            SetPlace(truck, rightPos, 1);
        }
        while (!trucks.empty()) {
            co_await Seconds(Random::Range(waitTime.x, waitTime.y));
            auto truck = RandomOf(trucks);
            bool isLeft = truck->transform->LocalScale().x < 0;
            if (auto horn = truck->Get<KTCMallSoundManager>()) PlaySoundHere(horn->sound);
            for (auto* part : truck->transform->Children())
                if (NameContains(part, "wheel", Letters::AnyCase))
                    Tween::RotateBy(part, rotateTime, timeToMove).Ease(Ease::Linear);
            auto& end = isLeft ? rightPos : leftPos;
            co_await Tween::MoveTo(truck, OnlyX(end->Position().x), timeToMove).Ease(Ease::Linear);
            SetPlace(truck, end, isLeft ? 1 : -1);
        }
    }

    static void SetPlace(const Ref<GameObject>& truck, const Ref<Transform>& end, float facing) {
        Vector3 place = truck->transform->Position();
        truck->transform->SetPosition({end->Position().x, place.y, place.z});
        truck->transform->SetLocalScale({facing, 1, 1});
    }
};
DESCRIBE(KTCAirportTrucksInBG, trucks, waitTime, timeToMove, leftPos, rightPos, rotateTime).NotSaved();

}  // namespace
