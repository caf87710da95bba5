#include "behaviours/animation/frame_animation.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "core/game/rooms.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

namespace {

// A car that drives between a room of the airport and the runway, and takes the player with it. It starts by itself
// when somebody sits in it, its door is closed and the gate is open. Each of the two rooms has its own gate.
class GateCar : public KTBehaviour {
    COMPONENT(GateCar, KTBehaviour)
    void BeforeSave() override {  // on its way, it is saved where it goes
        if (driveLock) Park();
    }

  protected:
    GateCar() = default;
    float rollSeconds = 1.5f;            // to the gate, and from it
    bool waitsForGate = true;            // see DriveSoon; and it rolls in from the other gate to its parking place
    List<Ref<GameObject>> arrowsToHide;  // while it drives, so that nobody leaves by them
    List<Ref<Collider2D>> arrowsToLock;  // the same, but they stay seen
    struct Side {
        Ref<KTEClickObjectAnimation> gate;
        Ref<KTClickableObject> gateClick;  // the gate's own, unless set
        Ref<KTClickableObject> arrow;      // leads to the other side
        Vector2 parking, atGate;           // within its room
        Ref<KTRoom> Room() const { return arrow ? arrow->Above<KTRoom>() : nullptr; }
    };
    // A side without a gate counts as open. doorClick: the door's own clickable, unless set.
    void Connect(const Side& roomSide, const Side& runwaySide, Ref<KTSocket> driverSeat,
                 Ref<KTEClickObjectAnimation> carDoor, Ref<KTClickableObject> doorClick,
                 const List<Ref<GameObject>>& allWheels, const Ref<AudioClip>& driveSound) {
        inside = roomSide;
        outside = runwaySide;
        if (!outside.gate)  // content by others only gives it this name
            outside.gate = GetFrom<KTEClickObjectAnimation>(GameObject::Find("Gatefindthisplease"));
        seat = driverSeat;
        door = carDoor;
        turningWheels = allWheels;
        if (!engine) engine = LoopSound(driveSound);
        if (!inside.Room() || !outside.Room()) return;  // the car never drives
        if (!doorClick) doorClick = GetFrom<KTClickableObject>(door);
        if (doorClick) Listen(doorClick->OnPointerDown, &Self::HandleDoorPressed);
        for (auto* side : {&inside, &outside}) {
            if (!side->gateClick) side->gateClick = GetFrom<KTClickableObject>(side->gate);
            if (side->gateClick) Listen(side->gateClick->OnPointerDown, &Self::HandleGatePressed);
        }
        // A door or gate that moves now was pressed just before a restart.
        if (waitsForGate && (IsMoving(door) || IsMoving(Here().gate))) HandleGatePressed();
    }

    // Both gates are drawings of one: a press on either moves the other, too. Gates that are twins do it by themselves.
    void MoveGatesTogether() {
        if (!inside.gate || !outside.gate) return;
        if (inside.gateClick) Listen(inside.gateClick->OnPointerDown, &Self::MoveOutsideGate);
        if (outside.gateClick) Listen(outside.gateClick->OnPointerDown, &Self::MoveInsideGate);
    }

    bool IsOutside() const {
        auto runway = outside.Room();
        return runway && transform->IsWithin(runway->transform);
    }

  private:
    static constexpr float kRoomChange = 0.5f;  // seconds

    void MoveOutsideGate() { MoveWith(*inside.gate, *outside.gate); }
    void MoveInsideGate() { MoveWith(*outside.gate, *inside.gate); }
    static void MoveWith(const FrameAnimation& pressed, FrameAnimation& other) {
        bool areTwins = std::ranges::any_of(
            pressed.twins, [&](const RComponent& twin) { return twin.GetTarget<FrameAnimation>() == &other; });
        if (!areTwins) other.PlayAnimation();
    }

    enum class Pressed { Door, Gate };
    void HandleDoorPressed() { HandlePressed(Pressed::Door); }
    void HandleGatePressed() { HandlePressed(Pressed::Gate); }
    void HandlePressed(Pressed pressed) {
        if (driveLock) return;
        waiting.Stop();
        waiting = StartRoutine(waitsForGate ? DriveWhenReady() : DriveSoon(pressed));
    }

    Side& Here() { return IsOutside() ? outside : inside; }

    Routine DriveWhenReady() {
        auto gate = Here().gate;
        do co_await NextFrame();
        while (IsMoving(door) || IsMoving(gate));
        bool isOpen = !gate || gate->IsAtEnd();
        if (isOpen && IsDoorShut() && HasDriver()) co_await Drive();
    }

    // A car that doesn't wait for its gate drives soon after a tap on a gate, if its door is shut. After a tap on its
    // door, it drives if both the door and the gate are about open by then.
    Routine DriveSoon(Pressed pressed) {
        constexpr int kDoorOpens = 2, kGateOpens = 4;  // pictures
        co_await Seconds(0.5f);
        auto gate = Here().gate;
        bool isReady = pressed == Pressed::Door
                           ? ShownPicture(*door) >= kDoorOpens && (!gate || ShownPicture(*gate) >= kGateOpens)
                           : IsDoorShut();
        if (isReady && HasDriver()) co_await Drive();
    }

    static bool IsMoving(const Ref<KTEClickObjectAnimation>& part) { return part && part->isPlaying; }
    bool IsDoorShut() const { return !door || door->IsAtStart(); }
    bool HasDriver() const { return seat && seat->Count(); }

    static int ShownPicture(const FrameAnimation& animation) {
        auto& pictures = animation.objects;
        auto shown = std::ranges::find_if(pictures, [](auto& picture) { return picture && picture->ActiveSelf(); });
        return shown == pictures.end() ? 0 : int(shown - pictures.begin());
    }

    Routine Drive() {
        Side *from = &inside, *to = &outside;
        if (IsOutside()) std::swap(from, to);
        goal = to;
        driveLock.CloseAll(this);
        for (auto* side : {from, to}) driveLock.CloseAll(side->gate.get());  // and arrows that are parts of it
        for (auto& arrow : arrowsToLock) driveLock.Close(arrow);
        SetArrowsShown(false);
        for (auto* thing : gameObject->AllWithin<KTDraggableObject>())
            if (!thing->IsMoving() && !thing->IsFalling())
                thing->Physics()->SetKinematic(true);  // or things fall off the seat on the way
        engine.Play();
        for (auto& wheel : turningWheels)
            if (wheel)
                Tween::RotateBy(wheel, IsOutside() ? 2.f : -2.f, waitsForGate ? 2 * rollSeconds : rollSeconds)
                    .Ease(waitsForGate ? Ease::InOutSine : Ease::InSine);
        Tween::MoveTo(this, from->atGate, rollSeconds).Local().Ease(Ease::InSine);
        co_await Seconds(rollSeconds - (waitsForGate ? kRoomChange : 0));
        if (IsRoomShown())
            from->arrow->SimulatePointerDown(from->arrow->WorldPosition());  // the player follows the car
        if (waitsForGate) co_await Seconds(kRoomChange);
        PutAt(*to, to->atGate);
        if (waitsForGate) co_await Tween::MoveTo(this, to->parking, rollSeconds).Local().Ease(Ease::OutSine);
        Park();
    }

    void PutAt(const Side& side, Vector2 place) {
        auto room = side.Room();
        Tween::Stop(this);
        transform->SetParent(room->SaveHierarchy ? room->SaveHierarchy->transform : room->transform);
        SetLocalPosition(place);
    }

    void Park() {
        StopAllRoutines();
        PutAt(*goal, goal->parking);
        engine.Stop();
        driveLock.Open();
        if (door) door->SetEnabled(true);
        for (auto& gate : {inside.gate, outside.gate}) MakeTouchable(gate);
        for (auto& arrow : arrowsToLock) MakeTouchable(arrow);
        SetArrowsShown(true);
    }

    void SetArrowsShown(bool on) {
        for (auto& arrow : arrowsToHide) SetShown(arrow, on);
    }

    Side inside, outside;
    Side* goal = nullptr;  // of the last drive
    Ref<KTSocket> seat;
    Ref<KTEClickObjectAnimation> door;
    List<Ref<GameObject>> turningWheels;
    OwnSound engine;
    TouchLock driveLock;
    RoutineHandle waiting;
};
DESCRIBE(GateCar);

// The small car that fetches luggage from the security room.
class KTCAirportLuggageCar : public GateCar {
    COMPONENT(KTCAirportLuggageCar, GateCar)
    RComponent rGateDoorClick, rGateDoorAnim;  // the gate inside
    RComponent rGateOutsideAnim;
    Ref<AudioClip> driveSound;
    Ref<KTClickableObject> carDoorClick;
    Ref<KTEClickObjectAnimation> carDoorAnim;
    Ref<KTSocket> carSeat;
    List<Ref<GameObject>> wheels;
    Vector3 securityAPos, securityBPos, runwayAPos, runwayBPos;  // parking, at the gate; outside: at the gate, parking
    RGameObject rGoToOutsideClickable, rGoToInsideClickable;
    RGameObject rArrowToDisable2, rArrowToDisable3;  // hidden while it drives
    bool isOutside = false;

    void WhenLoaded() override {
        auto arrow = [](const RGameObject& object) { return GetFrom<KTClickableObject>(object.Target()); };
        arrowsToHide = {rArrowToDisable2.Target(), rArrowToDisable3.Target()};
        Connect({rGateDoorAnim.GetTarget<KTEClickObjectAnimation>(), rGateDoorClick.GetTarget<KTClickableObject>(),
                 arrow(rGoToOutsideClickable), securityAPos, securityBPos},
                {rGateOutsideAnim.GetTarget<KTEClickObjectAnimation>(), nullptr, arrow(rGoToInsideClickable),
                 runwayBPos, runwayAPos},
                carSeat, carDoorAnim, carDoorClick, wheels, driveSound);
        MoveGatesTogether();
    }

    void BeforeSave() override {
        Super::BeforeSave();
        isOutside = IsOutside();
    }
};
DESCRIBE_WITH_UNUSED(KTCAirportLuggageCar, rGateDoorClick, rGateDoorAnim, driveSound, carDoorClick, carDoorAnim,
                     carSeat, wheels, securityAPos, securityBPos, runwayAPos, runwayBPos, rGoToOutsideClickable,
                     rGoToInsideClickable, UNUSED_FIELD(RGameObject, rArrowToDisable1), rArrowToDisable2,
                     rArrowToDisable3, isOutside, rGateOutsideAnim)
    .ContentOnly({"rGateOutsideAnim"});

// The car for passengers. With waitsForGate it drives like the luggage car.
class KTCAirportCar : public GateCar {
    COMPONENT(KTCAirportCar, GateCar)
    RComponent rGateInsideAnim, rGateOutsideAnim;
    Ref<KTEClickObjectAnimation> gateInsideAnim;  // the same gate, unless rGateInsideAnim is set
    Ref<KTEClickObjectAnimation> doorInsideAnim;
    List<Ref<GameObject>> wheels;
    Ref<KTSocket> driverSeat;
    Vector3 goOutsidePos, outsidePos, goInsidePos, insidePos;  // "go": at the gate; the others: parking
    RComponent goToOutsideClickable, goToInsideClickable;
    RComponent rArrowToDisable1, rArrowToDisable2, rArrowToDisable3;  // can't be touched while it drives

    KTCAirportCar() { waitsForGate = false; }
    void WhenLoaded() override {
        rollSeconds = 3;
        if (auto gate = rGateInsideAnim.GetTarget<KTEClickObjectAnimation>()) gateInsideAnim = gate;
        arrowsToLock.clear();
        for (auto* arrow : {&rArrowToDisable1, &rArrowToDisable2, &rArrowToDisable3})
            arrowsToLock.push_back(arrow->GetTarget<BoxCollider2D>());
        Connect({gateInsideAnim, nullptr, goToOutsideClickable.GetTarget<KTClickableObject>(), insidePos, goOutsidePos},
                {rGateOutsideAnim.GetTarget<KTEClickObjectAnimation>(), nullptr,
                 goToInsideClickable.GetTarget<KTClickableObject>(), outsidePos, goInsidePos},
                driverSeat, doorInsideAnim, nullptr, wheels, nullptr);
    }
};
DESCRIBE(KTCAirportCar, rGateInsideAnim, rGateOutsideAnim, gateInsideAnim, doorInsideAnim, wheels, driverSeat,
         goOutsidePos, outsidePos, goInsidePos, insidePos, goToOutsideClickable, goToInsideClickable, rArrowToDisable1,
         rArrowToDisable2, rArrowToDisable3, waitsForGate)
    .NotSaved()
    .Ignores({"doorOutsideAnim"});

// Trucks behind the window, drawn with their fronts to the right. Now and then one of them drives past, each time in
// the other direction.
class KTCAirportTrucksInBG : public WhileShown {
    COMPONENT(KTCAirportTrucksInBG, WhileShown)
    List<Ref<GameObject>> trucks;
    Vector2 waitTime;  // seconds between two trucks, from and to
    float timeToMove = 1;
    Ref<Transform> leftPos, rightPos;  // the trucks begin at the right
    float rotateTime = 0;              // of the wheels, in whole turns
    RoomInformations room;             // see RoomFollower

    void Start() override {
        for (auto& truck : trucks) widths.push_back(truck ? truck->transform->LocalScale().x : 1);
    }

  private:
    Rooms NamedRooms() const override { return {room}; }
    Routine Play() override {
        if (!leftPos || !rightPos) co_return;
        isAtLeft.assign(trucks.size(), false);
        for (auto& truck : trucks) {
            if (!truck) continue;
            Tween::Stop(truck, TweenKind::Move);
            Vector3 place = truck->transform->Position();
            truck->transform->SetPosition({rightPos->Position().x, place.y, place.z});
        }
        while (!trucks.empty()) {
            co_await Seconds(timeToMove + Random::Range(waitTime.x, waitTime.y));  // the last truck is gone by then
            int number = Random::Index(int(trucks.size()));
            if (trucks[number]) Drive(number);
        }
    }

    void Drive(int number) {
        auto& truck = trucks[number];
        if (auto horn = truck->Get<KTCMallSoundManager>()) horn->PlaySoundHere(horn->sound);
        for (auto* wheel : WheelsOf(number)) Tween::RotateBy(wheel, rotateTime, timeToMove).Ease(Ease::Linear);
        bool goesRight = isAtLeft[number];
        isAtLeft[number] = !goesRight;
        Vector3 scale = truck->transform->LocalScale();
        truck->transform->SetLocalScale({goesRight ? widths[number] : -widths[number], scale.y, 1});
        float end = (goesRight ? rightPos : leftPos)->Position().x;
        Tween::MoveTo(truck, OnlyX(end), timeToMove).Ease(Ease::Linear);
    }

    // The truck's children with "wheel" in their names. Without such names: the third and the fourth child, and two
    // more of the first truck.
    List<Transform*> WheelsOf(int number) const {
        auto parts = trucks[number]->transform->Children();
        List<Transform*> wheels;
        for (auto* part : parts)
            if (NameContains(part, "wheel", Letters::AnyCase)) wheels.push_back(part);
        if (!wheels.empty()) return wheels;
        for (size_t i = 2; i < std::min<size_t>(number == 0 ? 6 : 4, parts.size()); ++i) wheels.push_back(parts[i]);
        return wheels;
    }

    List<float> widths;  // the trucks' scales as in the content
    List<Flag> isAtLeft;
};
DESCRIBE(KTCAirportTrucksInBG, trucks, waitTime, timeToMove, leftPos, rightPos, rotateTime, room).NotSaved();

}  // namespace
