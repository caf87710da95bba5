#include "behaviours/characters/away.h"
#include "behaviours/things/standing.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/touch_lock.h"
#include "core/objects/placement.h"
#include "engine/object/unused_fields.h"

// Toys that rock and swing the people who sit on them. After a restart they begin at rest, and move again if somebody
// sits there.
namespace {

bool IsTaken(const Ref<KTSocket>& seat) { return seat && seat->Count() > 0; }
bool IsRidden(const Ref<KTSocket>& seat) {  // false while the rider waits in the menu strip
    auto rider = seat ? seat->FirstChild() : nullptr;
    return rider && !IsAway(rider);
}

// An animal on a spring. It rocks while somebody sits on it, and comes to rest upright.
class KTCPreschoolSpringVehichle : public KTBehaviour {
    COMPONENT(KTCPreschoolSpringVehichle, KTBehaviour)
    RGameObject rBody, rSpring;
    Ref<Transform> sockets;  // the seats are below it; it moves with the body
    List<Ref<KTSocket>> seatSockets;
    Ref<AudioClip> startSound, loopSound;
    // At rest: the body's angles, the body's height, and the spring's scale.
    Vector3 oRot;
    float yPos = 0, yScale = 0;
    float step = 0;  // the phase of the rocking, in radians

    void Start() override {
        squeaking = LoopSound(loopSound);
        auto body = Body(), spring = Spring();
        if (body && sockets) seatsAboveBody = sockets->LocalPosition().y - body->LocalPosition().y;
        if (body && spring && yScale == 0) {  // otherwise known from a save, perhaps one in the middle of a ride
            oRot = body->LocalEuler();
            yPos = body->LocalPosition().y;
            yScale = spring->LocalScale().y;
        }
        step = 0;
        Pose(0, 0);
    }

    void WhenLoaded() override {
        for (auto& seat : seatSockets)
            if (seat) Listen(seat->OnReceivedObject, &Self::HandleRecieveSocket);
        Rock();
    }

  private:
    void HandleRecieveSocket() {
        int riders = 0;
        for (auto& seat : seatSockets) riders += seat ? seat->Count() : 0;
        if (riders == 1) PlaySoundHere(startSound);
        Rock();
    }

    void Rock() {
        if (HasAny(IsTaken) && !rocking) rocking = StartRoutine(RockVehicle());
    }

    bool HasAny(bool (*isSo)(const Ref<KTSocket>&)) const { return std::ranges::any_of(seatSockets, isSo); }

    Routine RockVehicle() {
        constexpr float kAngle = 11, kHop = 0.07f, kSettles = 0.5f;  // degrees, units, seconds
        bool swings = true;
        float hopStrength = 0;
        while (swings || hopStrength > 0 || HasAny(IsTaken)) {
            co_await NextFrame();
            bool isRidden = HasAny(IsRidden);
            squeaking.SetPlaying(isRidden);
            hopStrength = Clamp01(hopStrength + (isRidden ? 1 : -1) * Time::Delta() / kSettles);
            float side = std::sin(step);
            if (swings || isRidden) step = std::fmod(step + 2 * Time::Delta(), 2 * kPi);
            swings = isRidden || (swings && side * std::sin(step) > 0);  // without a rider, until it is upright
            Pose(swings ? kAngle * std::sin(step) : 0, kHop * hopStrength * std::sin(8 * Time::Now()));
        }
    }

    Ref<Transform> Body() const { return GetFrom<Transform>(rBody.Target()); }
    Ref<Transform> Spring() const { return GetFrom<Transform>(rSpring.Target()); }
    void Pose(float angle, float hop) {
        auto body = Body(), spring = Spring();
        if (!body || !spring) return;
        for (auto [part, height] : {std::pair(body, yPos), std::pair(sockets, yPos + seatsAboveBody)}) {
            if (part) part->SetLocalEuler(oRot + Vector3(0, 0, angle));
            PlaceAt(part, OnlyY(height + hop));
        }
        spring->SetLocalScale({spring->LocalScale().x, yScale + hop, 1});
    }

    float seatsAboveBody = 0;  // in local y
    RoutineHandle rocking;
    OwnSound squeaking;
};
DESCRIBE_WITH_UNUSED(KTCPreschoolSpringVehichle, rBody, rSpring, sockets, seatSockets, startSound, loopSound, oRot,
                     yPos, yScale, step, UNUSED_FIELD(int, nrOfHiddenCharacters), UNUSED_FIELD(int, occupiedSeats));

// A swing. It starts when somebody sits down, and stops when somebody gets off. A tap starts or stops it, too. Content
// that seats somebody there also sets isOn.
class KTCDaycareSwing : public SwitchedProp {
    COMPONENT(KTCDaycareSwing, SwitchedProp)
    Ref<AudioClip> sound;
    Ref<KTSocket> socket;                 // the seat; null: only taps start the swing
    float xmovement = 0, ymovement = 0;   // how far the seat goes to the side, and up
    float rotation = 0;                   // of the ropes at that point, in degrees
    Ref<GameObject> leftRope, rightRope;  // they turn about their upper ends
    Ref<GameObject> parentObj;            // holds the seat, and rests at (0, 0)

    void Start() override {
        whileOn.sound = LoopSound(sound);
        Pose(0);
        Super::Start();
    }

    void WhenLoaded() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::StartSwing);
        Listen(socket->OnRemovedObject, &Self::StopSwing);
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (on && !swinging) swinging = StartRoutine(MoveSwing());
    }

    void StartSwing() { Switch(true); }
    void StopSwing() { Switch(false); }

  private:
    Routine MoveSwing() {
        constexpr float kPeriod = 2, kSettles = 1;  // seconds
        float strength = 1;
        double time = 0;  // a float would stand still after some days
        do {
            co_await NextFrame();
            time += Time::Delta();
            bool waits = socket && !socket->GetSensedObjects().empty();  // for a person who is held over the seat
            strength = Clamp01(strength + (isOn && !waits ? 1 : -1) * Time::Delta() / kSettles);
            Pose(strength * std::sin(time * 2 * kPi / kPeriod));
        } while (isOn || strength > 0);
    }

    void Pose(float part) {  // 0: at rest; -1 and 1: as far as it goes to each side
        if (parentObj) parentObj->transform->SetLocalPosition({xmovement * part, ymovement * part * part, 0});
        for (auto& rope : {leftRope, rightRope})
            if (rope) rope->transform->SetLocalEuler({0, 0, rotation * part});
    }

    RoutineHandle swinging;
};
DESCRIBE(KTCDaycareSwing, isOn, sound, socket, xmovement, ymovement, rotation, leftRope, rightRope, parentObj);
METHODS(KTCDaycareSwing, StartSwing, StopSwing);

// The base of props that can't be moved or tapped while somebody sits on them.
class StaysWhileTaken : public KTBehaviour {
    COMPONENT(StaysWhileTaken, KTBehaviour)
    void WhenLoaded() override {
        for (auto& seat : Seats()) {
            if (!seat) continue;
            Listen(seat->OnReceivedObject, &Self::HandleRidersChanged);
            Listen(seat->OnRemovedObject, &Self::HandleRidersChanged);
        }
        HandleRidersChanged();
    }

  protected:
    StaysWhileTaken() = default;
    virtual List<Ref<KTSocket>> Seats() const = 0;
    virtual Ref<Collider2D> Grip() const = 0;  // where a finger takes the prop
    virtual void HandleRidersChanged() {
        auto grip = Grip();
        bool isTaken = std::ranges::any_of(Seats(), IsTaken);
        if (isTaken && !gripLock) gripLock.Close(grip);
        if (isTaken || !gripLock) return;
        gripLock.Open();
        if (!grip) return;
        grip->SetEnabled(true);  // content may have it switched off as long as somebody sits there
        if (auto prop = GetFrom<KTDraggableObject>(grip)) prop->SetEnabled(true);
    }

  private:
    TouchLock gripLock;
};
DESCRIBE(StaysWhileTaken);

// A cushion to carry about, and to sit on.
class KTCDaycareNotDraggableIfSocket : public StaysWhileTaken {
    COMPONENT(KTCDaycareNotDraggableIfSocket, StaysWhileTaken)
    Ref<BoxCollider2D> bc2d;

  private:
    List<Ref<KTSocket>> Seats() const override { return {Within<KTSocket>()}; }
    Ref<Collider2D> Grip() const override { return bc2d; }
};
DESCRIBE(KTCDaycareNotDraggableIfSocket, bc2d);

// Movable steps on which two people can sit.
class KTCDaycareSteps : public StaysWhileTaken {
    COMPONENT(KTCDaycareSteps, StaysWhileTaken)
    Ref<KTSocket> socket1, socket2;
    Ref<KTDraggableObject> stepsDraggable;

  private:
    List<Ref<KTSocket>> Seats() const override { return {socket1, socket2}; }
    Ref<Collider2D> Grip() const override {
        return stepsDraggable ? stepsDraggable->Physics()->DraggableCollider() : nullptr;
    }
};
DESCRIBE(KTCDaycareSteps, socket1, socket2, stepsDraggable);

// A seesaw. Its beam leans to the side where somebody sits. With two people it goes up and down.
class KTCDaycareSeeSawSockets : public StaysWhileTaken {
    COMPONENT(KTCDaycareSeeSawSockets, StaysWhileTaken)
    Ref<KTSocket> socket1, socket2;  // on the left and on the right end of the beam
    Ref<BoxCollider2D> bc2d;
    Ref<Transform> beam;  // null: it never leans

  private:
    List<Ref<KTSocket>> Seats() const override { return {socket1, socket2}; }
    Ref<Collider2D> Grip() const override { return bc2d; }
    void HandleRidersChanged() override {
        Super::HandleRidersChanged();
        if (!seesawing) seesawing = StartRoutine(Seesaw());
    }

    Routine Seesaw() {
        constexpr float kLean = 9, kSpeed = 25;  // degrees, and degrees a second
        if (!beam) co_return;
        float angle = beam->LocalEuler().z;
        if (angle > 180) angle -= 360;
        float target = 0;
        do {
            bool isLeftTaken = IsTaken(socket1);
            bool isRightTaken = IsTaken(socket2);
            target = 0;
            if (isLeftTaken) target += kLean;
            if (isRightTaken) target -= kLean;
            if (isLeftTaken && isRightTaken) target = kLean * std::sin(Time::Now() * kPi);
            angle = MoveTowards(angle, target, kSpeed * Time::Delta());
            beam->SetLocalEuler({0, 0, angle});
            co_await NextFrame();
        } while (angle != target || (IsTaken(socket1) && IsTaken(socket2)));
    }

    RoutineHandle seesawing;
};
DESCRIBE(KTCDaycareSeeSawSockets, socket1, socket2, bc2d, beam).ContentOnly({"beam"});

// A trampoline that can be carried about. The things on it don't come along.
class KTCDaycareDropFromTrampoline : public KTInteractive {
    COMPONENT(KTCDaycareDropFromTrampoline, KTInteractive)
    Ref<GameObject> col;  // its surface

    void OnPointerDrag(Vector2) override {
        if (!Surface() || !Surface()->Enabled()) return;
        Surface()->SetEnabled(false);
        for (auto* child : col->transform->Children())
            if (auto thing = child->Get<KTDraggableObject>()) thing->BeginDrop();
    }

    void OnPointerUp(Vector2) override {
        if (Surface() && !Surface()->Enabled()) Every(0.1f, 0.1f, &Self::OpenWhenStanding);
    }

    void BeforeSave() override { OpenSurface(); }

  private:
    Ref<Collider2D> Surface() const { return GetFrom<Collider2D>(col); }
    void OpenWhenStanding() {
        if (SettleIfStanding(Get<KTDraggableObject>())) OpenSurface();
    }

    void OpenSurface() {
        CancelAfter(&Self::OpenWhenStanding);
        if (Surface()) Surface()->SetEnabled(true);
    }
};
DESCRIBE_WITH_UNUSED(KTCDaycareDropFromTrampoline, UNUSED_FIELD(Ref<GameObject>, floor), col);

}  // namespace
