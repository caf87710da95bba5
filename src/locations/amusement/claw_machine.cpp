/*
 * Runs one grab at a time. Holding the stick slides the carriage along its rail. The button starts
 * the Take routine, which lowers the hooks until a detector reports a touch or the cable is fully
 * out, closes them, pulls up, and carries what they hold to the drop place. A toy that then falls
 * onto the output is switched off, while the spawner hands out a prize with its picture; a prize
 * that returns to the spawner brings one hidden toy back. The taking handle and the flags
 * isLowering and isCarrying link the routine with the touch, stick and save handlers.
 */
#include "behaviours/toolkit/lists.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/physics/joints.h"
#include "locations/amusement/claw_parts.h"
#include "locations/amusement/machine_of.h"

DESCRIBE(KTCVimble1ClawMachineItem, defaultPosition, startPositionAsDefault).NotSaved();
METHODS(KTCVimble1ClawMachineItem, InvokeReset);
DESCRIBE(Joystick, spriteRendererPivot, clickable, sensitivity, angleLimit);
DESCRIBE(Sounds, grabToy, clawInMotionLoop, clawOpenClose, clawStop);

// A claw machine that works by physics: hooks with motors hold what they can. Places are relative to the parent.
namespace {

constexpr auto kEasierClaw = "small children win more often at the claw of octopus.cpp";

// Notices what its collider touches.
class KTCVimble1Detector : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1Detector, KTBehaviour)
    Event<Object*, GameObject*> onCollisionEnter2D;  // the second is the touched object

    float eventsDelay = 0;  // seconds after the touch
    List<Ref<Collider2D>> ignoreColliders2D;
    ContactFilter2D touchContactFilter;

    // Without this, the listed colliders would be reported as touches, and the first reported
    // touch ends the lowering of the claw.
    void Awake() override {
        for (auto& ignored : ignoreColliders2D)
            if (ignored) Physics2D::IgnoreCollision(Get<Collider2D>(), ignored);
    }

    void OnCollisionEnter2D(const Collision2D& collision) override {
        // The touched object can be gone when the delay ends, so the Ref is tested before the
        // event goes out. A touch that arrives after the lowering has ended is ignored by the
        // machine's HandleTouch.
        After(eventsDelay, [this, touched = Ref(collision.otherObject)] {
            if (touched) onCollisionEnter2D(this, touched);
        });
    }

    // Asks for the contacts of this moment, without the delay of the event. The filter decides
    // which contacts count, and without a collider nothing is touched.
    bool IsTouching() const {
        auto collider = Get<Collider2D>();
        return collider && collider->IsTouching(touchContactFilter);
    }
};
DESCRIBE(KTCVimble1Detector, eventsDelay, ignoreColliders2D, touchContactFilter).NotSaved().NotInContent(kEasierClaw);
EVENTS(KTCVimble1Detector, onCollisionEnter2D);

struct TakeButton {
    RECORD(TakeButton)
    Ref<KTClickableObject> clickable;
};
DESCRIBE(TakeButton, clickable).Ignores({"spriteRendererPivot"});

struct Claw {
    RECORD(Claw)
    Ref<Transform> claw;                           // the carriage
    Ref<Transform> leftLimit, rightLimit;          // of its rail
    float sensitivity = 0.5f, speedLimit = 0.05f;  // units a frame
    List<Ref<KTCVimble1Detector>> takeDetectors;   // in the hooks
    Ref<Transform> scaleTarget;                    // the cable, which lowers the hooks by its size
    Vector3 scaleFrom{1, 1, 1}, scaleTo{1, 1, 1};  // up, and down
    Ease pushPullEaseType = Ease::InQuad;
    float speed = 1.5f;
    float pullDelay = 1;  // seconds between the bite and the way up
    List<Ref<HingeJoint2D>> hooks;
    float hooksMotorSpeed = 5, hooksMaxMotorForce = 5;
    Ref<Transform> prizeDropPosition;
    Ease moveToDropEaseType = Ease::InQuad;
    float moveToPrizeDropPositionSpeed = 1.5f;
    Sounds sounds;

    // One touching detector is enough, so a toy that hangs from a single hook counts as held.
    bool IsHolding() const {
        return std::ranges::any_of(takeDetectors, [](auto& detector) { return detector && detector->IsTouching(); });
    }

    void SetHooksOpen(bool open) const {  // without their limits, the motors close them
        for (auto& hook : hooks)
            if (hook) hook->SetUseLimits(open);
    }

    // The motors are switched on once and stay on; later SetHooksOpen changes just the limits. The
    // sign of the speed depends on the side of the average x: with hooks at 2 and 4 the middle is
    // 3, so the first gets -5 and the second 5.
    void StartMotors() const {
        float middle = 0;
        for (auto& hook : hooks) middle += hook ? hook->transform->Position().x / float(hooks.size()) : 0;
        for (auto& hook : hooks) {
            if (!hook) continue;
            bool isLeft = hook->transform->Position().x < middle;
            hook->SetMotor(isLeft ? -hooksMotorSpeed : hooksMotorSpeed, hooksMaxMotorForce);
            hook->SetUseMotor(true);
        }
    }

    // Goes by speed, not by time, so the way up is shorter when a toy was touched early.
    Tween StretchCable(Vector3 size) const {
        return Tween::ScaleTo(scaleTarget, size).Speed(speed).Ease(pushPullEaseType);
    }

    Tween CarryTo(Vector3 place) const {
        return Tween::MoveTo(claw, place).Speed(moveToPrizeDropPositionSpeed).Ease(moveToDropEaseType);
    }
};
DESCRIBE(Claw, claw, leftLimit, rightLimit, sensitivity, speedLimit, takeDetectors, scaleTarget, scaleFrom, scaleTo,
         pushPullEaseType, speed, pullDelay, hooks, hooksMotorSpeed, hooksMaxMotorForce, prizeDropPosition,
         moveToDropEaseType, moveToPrizeDropPositionSpeed, sounds)
    .Ignores({"colliders"});

// What falls onto `place` is won: the spawner hands out a prize with the same look, in the prize room.
struct Output {
    RECORD(Output)
    Ref<KTPlacementCollider> place;
    RComponent rSpawner;
    RoomInformations prizeRoom;
    float startLocation = 1;  // of the camera there: 0 is the room's left end, 1 its right one
    float delay = 0.2f;       // seconds
};
DESCRIBE(Output, place, rSpawner, prizeRoom, startLocation, delay).Ignores({"rSocket"});

// The machine. A stick moves the claw, and a button lets it down onto the toys.
class KTCVimble1ClawMachine : public KTBehaviour {
    COMPONENT(KTCVimble1ClawMachine, KTBehaviour)
    Joystick joystick;
    TakeButton takeButton;
    Claw claw;
    Output output;
    List<Ref<Sprite>> itemSprites;

    void Start() override {
        motion = KeepSound(claw.sounds.clawInMotionLoop);
        if (!claw.claw || !claw.leftLimit || !claw.rightLimit) return;
        // The clamp in HandleStickHold needs the smaller x first, and the left end is also where
        // the carriage starts and returns to. Limits at 6 and 2 are swapped to 2 and 6.
        if (claw.leftLimit->Position().x > claw.rightLimit->Position().x) std::swap(claw.leftLimit, claw.rightLimit);
        claw.claw->SetPosition(claw.leftLimit->Position());
        claw.StartMotors();
        for (auto* item : Items()) item->Reset(RandomOf(itemSprites));
    }

    void WhenLoaded() override {
        if (auto& stick = joystick.clickable) {
            stick->actAsBackground = false;
            Listen(stick->OnPointerDown, &Self::HandleStickDown);
            Listen(stick->OnPointerHold, &Self::HandleStickHold);
            Listen(stick->OnPointerUp, &Self::HandleStickUp);
        }
        if (takeButton.clickable) Listen(takeButton.clickable->OnPointerDown, &Self::HandleTakeButton);
        if (output.place) Listen(output.place->OnCollision, &Self::HandleOutput);
        if (auto spawner = Spawner()) Listen(spawner->OnDraggableAdded, &Self::ShowOneMore);
        for (auto& detector : claw.takeDetectors)
            if (detector) Listen(detector->onCollisionEnter2D, &Self::HandleTouch);
    }

    // A grab can't be saved halfway, so it is broken off: hooks open, cable up, carriage left
    // where it is. The tweens are stopped through their targets because the machine keeps no
    // handle to them. The cable target needs no null check, since HandleTakeButton starts no grab
    // without it.
    void BeforeSave() override {
        if (!taking) return;
        taking.Stop();
        claw.SetHooksOpen(true);
        isLowering = isCarrying = false;
        Tween::Stop(claw.claw);
        Tween::Stop(claw.scaleTarget);
        claw.scaleTarget->SetLocalScale(claw.scaleFrom);
    }

  private:
    Ref<KTClickSpawner> Spawner() const { return output.rSpawner.GetTarget<KTClickSpawner>(); }
    // The toys in the machine, or else those of its room.
    List<KTCVimble1ClawMachineItem*> Items() const {
        // Inactive toys must be included, because ShowOneMore looks for the hidden ones here.
        auto own = gameObject->AllWithin<KTCVimble1ClawMachineItem>(Inactive::Include);
        auto room = Above<KTRoom>();
        return own.empty() && room ? room->gameObject->AllWithin<KTCVimble1ClawMachineItem>(Inactive::Include) : own;
    }

    // ---- the stick

    void HandleStickDown(Vector2 position) { pointerDownPositionX = position.x; }
    void HandleStickUp() { joystick.Turn(0); }
    void HandleStickHold(Vector2 position) {
        float offset = position.x - pointerDownPositionX;
        joystick.Turn(offset);
        // During the carry the stick still tilts, but it mustn't pull the carriage off its way to
        // the drop place.
        if (isCarrying || !claw.claw || !claw.leftLimit || !claw.rightLimit) return;
        Vector3 place = claw.claw->Position();
        // The step grows with the distance from where the finger went down, up to the speed limit.
        // With the default values, an offset of 0.06 moves the claw by 0.03, and an offset of 0.3
        // would give 0.15 but is cut to 0.05.
        float x = place.x + Clamp(claw.sensitivity * offset, -claw.speedLimit, claw.speedLimit);
        x = Clamp(x, claw.leftLimit->Position().x, claw.rightLimit->Position().x);
        // At the end of the rail x no longer changes, so the motor sound isn't started again
        // there.
        if (x != place.x && !motion.IsPlaying()) motion.Play();
        claw.claw->SetPosition({x, place.y, place.z});
    }

    // ---- the claw

    void HandleTakeButton() {
        // A running grab makes further presses do nothing.
        if (!taking && claw.claw && claw.scaleTarget) taking = StartRoutine(Take());
    }

    // The first touch ends the lowering, and later ones are ignored. If it wasn't a toy, the item
    // stays null, yet the hooks still close and may hold something.
    void HandleTouch(Object*, GameObject* touched) {
        if (!isLowering) return;
        isLowering = false;
        item = touched->Get<KTCVimble1ClawMachineItem>();
    }

    Routine Take() {
        isLowering = true;
        item = nullptr;
        auto lowering = claw.StretchCable(claw.scaleTo);
        // Ends at the first touch, or when the tween has finished because nothing was in the way.
        co_await Until([this, &lowering] { return !isLowering || !lowering; });
        isLowering = false;
        lowering.Stop();
        claw.SetHooksOpen(false);
        After(claw.pullDelay + 0.2f, [this] { PlaySound(claw.sounds.clawOpenClose); });
        // Listens alongside this routine, so the grab sound comes as soon as a hook holds
        // something, even while the cable still waits or rises.
        StartRoutine(HearGrab());
        co_await Seconds(claw.pullDelay);
        co_await claw.StretchCable(claw.scaleFrom);
        // Tested at the top, so a toy lost on the way up isn't carried. The carriage then stays
        // where it is, and the hooks open there.
        isCarrying = claw.prizeDropPosition && claw.IsHolding();
        if (isCarrying) {
            co_await claw.CarryTo(claw.prizeDropPosition->Position());
            if (item) item->FallFree();
        }
        claw.SetHooksOpen(true);
        PlaySound(claw.sounds.clawOpenClose);
        // Clearing the flag gives the carriage back to the stick. Only a claw that has carried
        // something goes home.
        if (!std::exchange(isCarrying, false) || !claw.leftLimit) co_return;
        Vector3 place = claw.claw->Position();
        // Not awaited, so the grab is over at once and the button works during the way back.
        claw.CarryTo({claw.leftLimit->Position().x, place.y, place.z});
    }

    Routine HearGrab() {
        // Also ends with the grab; otherwise it would wait on after an empty one and sound at some
        // later touch.
        co_await Until([this] { return !taking || claw.IsHolding(); });
        if (taking) PlaySound(claw.sounds.grabToy);
    }

    // ---- the prizes

    void HandleOutput(const Collision2D& collision) {
        auto won = collision.otherObject->Within<KTCVimble1ClawMachineItem>(Inactive::Include);
        // A toy that was already won is inactive, so a further collision of it gives no second
        // prize.
        if (!won || !won->IsActive()) return;
        auto spawner = Spawner();
        if (spawner && spawner->GenerateNewItem()) ShowPicture(spawner->SpawnedDraggable(), won->GetSprite());
        // The toy goes even if the spawner made no new item.
        won->Disable();
        if (IsRoomShown() && !output.prizeRoom.RoomName.empty())
            KTCameraManager::Instance()->GoToRoom(output.prizeRoom, output.startLocation, output.delay);
    }

    // A prize is back in the spawner, so another toy can be won.
    void ShowOneMore() {
        // One returned prize revives one toy, the first hidden one, with a newly chosen picture.
        // If none is hidden, nothing happens.
        for (auto* hidden : Items()) {
            if (hidden->IsActive()) continue;
            hidden->Reset(RandomOf(itemSprites));
            return;
        }
    }

    float pointerDownPositionX = 0;
    // The first is true from the button press until a touch or the full cable length, the second
    // from the top of the pull until the hooks have opened.
    bool isLowering = false, isCarrying = false;
    Ref<KTCVimble1ClawMachineItem> item;  // which the hooks touched
    // Also serves as the sign that a grab is running.
    RoutineHandle taking;
    OwnSound motion;
};
DESCRIBE(KTCVimble1ClawMachine, joystick, takeButton, claw, output, itemSprites).NotSaved().NotInContent(kEasierClaw);

}  // namespace

// Stands below the machine class because it reads its itemSprites. The machine is looked up when
// the delay has passed, and without one the toy is reset with a null picture.
void KTCVimble1ClawMachineItem::InvokeReset(float delay) {
    After(delay, [this] {
        auto machine = MachineOf<KTCVimble1ClawMachine>(*this);
        Reset(machine ? RandomOf(machine->itemSprites) : nullptr);
    });
}
