#include "locations/airport/aircraft/doors.h"

#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "engine/animate/tween.h"
#include "locations/airport/aircraft/flight.h"

DESCRIBE(KTCAirportStartAllParticles).NotSaved();
METHODS(KTCAirportStartAllParticles, PlayAllParticles, StopAllParticles);
DESCRIBE(AircraftDoor, movePos, time, particles, thingsToDeactivateWhileOpen, thingsToActivateWhileOpen, view,
         rotateLever, openCloseDoor, openedInAirSound, volume)
    .NotSaved();
METHODS(AircraftDoor, BlockDoor);

static constexpr float kTurn = 1;  // seconds that a handle turns

void KTCAirportStartAllParticles::SetPlaying(bool on) {
    for (Effect effect : gameObject->AllWithin<KTEInstantiateParticleSystem>()) effect.PlayOrStop(on);
}

void AircraftDoor::Start() {
    if (!particles)
        LogError(
            "<color=#ff1493ff><b><size=20>There is no particles for the door to play. "
            "Please assign it!</size></b></color>",
            this);
    for (auto* things : {&thingsToActivateWhileOpen, &thingsToDeactivateWhileOpen}) std::erase(*things, nullptr);
    wind = LoopSound(openedInAirSound, volume);
    moveBackPos = LocalPosition().x;
    ShowThingsBehind(false);
}

void AircraftDoor::OnPointerDown(Vector2) { SetOpen(!opened); }

// An open door is saved in its shut place, because Start takes the saved place as that.
void AircraftDoor::BeforeSave() { Settle(this, OnlyX(moveBackPos)); }

void AircraftDoor::BlockDoor(float seconds) {
    if (opened) SetOpen(false);
    LockFor(seconds);
    After(seconds, [this] { MakeTouchable(this); });
}

void AircraftDoor::SetOpen(bool open) {
    moving.Stop();
    if (!lock) lock.Close(this);
    opened = open;
    moving = StartRoutine(open ? Open() : Close());
}

Routine AircraftDoor::Open() {
    PlaySoundHere(rotateLever);
    Tween::ScaleTo(this, {0.98f, 0.98f}, 0.2f).Ease(Ease::Linear);
    co_await Tween::RotateBy(Handle(), -2, kTurn);
    if (particles && IsInAir()) {
        particles->PlayAllParticles();
        StartWind(wind);
    }
    ShowThingsBehind(true);
    PlaySoundHere(openCloseDoor);
    co_await Tween::MoveTo(this, OnlyX(movePos), time).Local().Ease(Ease::InOutSine);
    lock.Open();
}

Routine AircraftDoor::Close() {
    PlaySoundHere(openCloseDoor);
    if (wind.IsPlaying()) FadeWind(wind);
    Tween::ScaleTo(this, {1, 1}, 0.2f).Ease(Ease::Linear);
    co_await Tween::MoveTo(this, OnlyX(moveBackPos), time).Local().Ease(Ease::InOutSine);
    if (particles) particles->StopAllParticles();
    wind.Stop();
    ShowThingsBehind(false);
    PlaySoundHere(rotateLever);
    co_await Tween::RotateBy(Handle(), 2, kTurn);
    lock.Open();
}

void AircraftDoor::ShowThingsBehind(bool open) {
    for (auto& thing : thingsToActivateWhileOpen) thing->SetActive(open);
    for (auto& thing : thingsToDeactivateWhileOpen) thing->SetActive(!open);
    if (view) ShowOnlyChild(view, IsInAir());
}

namespace {

// The door where passengers come in, and from which they jump with a parachute.
class KTCAirplaneDoor : public AircraftDoor {
    COMPONENT(KTCAirplaneDoor, AircraftDoor)
    bool IsInAir() const override {
        auto lever = KTCAirportSpeedLever::FindInTown();
        return lever && lever->inAir;
    }
};
DESCRIBE(KTCAirplaneDoor).NotSaved();

// An emergency door. The sound of its wind grows to full volume while the door opens, and fades while it closes.
class KTCAirportEmergencyDoor : public AircraftDoor {
    COMPONENT(KTCAirportEmergencyDoor, AircraftDoor)
    RComponent rSpeedLever;  // without a lever the door is never in the air

    bool IsInAir() const override {
        auto lever = rSpeedLever.GetTarget<KTCAirportSpeedLever>();
        return lever && lever->inAir;
    }

    void StartWind(OwnSound& wind) override {
        wind.SetVolume(0);
        wind.FadeIn(time);
    }
    void FadeWind(OwnSound& wind) override { wind.FadeOut(time); }
};
DESCRIBE(KTCAirportEmergencyDoor, rSpeedLever).NotSaved();

// ---- a door with a handle to lock it

class KTCAirportAirplaneDoorHandle;

// A sliding door. A tap opens and shuts its panel, the parent of this object. Only a closed door can be locked.
class KTCAirportAirplaneDoor : public KTInteractive {
    COMPONENT(KTCAirportAirplaneDoor, KTInteractive)
    Ref<KTCAirportAirplaneDoorHandle> handle;
    float openXPos = 0, closedXPos = 0;  // of the panel, relative to its parent
    bool isOpen = false;

    void OnPointerDown(Vector2) override;

  private:
    Routine Slide();
    TouchLock handleLock;
    RoutineHandle sliding;
};

// The handle in the panel of such a door. It unlocks and locks the door. A sign is lit while the door is unlocked.
class KTCAirportAirplaneDoorHandle : public KTInteractive {
    COMPONENT(KTCAirportAirplaneDoorHandle, KTInteractive)
    Ref<KTCAirportAirplaneDoor> door;
    Ref<Transform> exitSign;
    float rotateByNormalized = 1;  // whole turns
    bool isOpen = false;

    void Start() override {
        if (!isOpen) Lock();
    }

    void OnPointerDown(Vector2) override {
        if (!turning) turning = StartRoutine(Turn());
    }

  private:
    void Lock() {
        doorLock.Close(door);
        SetShown(exitSign, false);
    }

    Routine Turn() {
        if (isOpen) Lock();
        isOpen = !isOpen;
        float size = isOpen ? 0.98f : 1;
        Tween::ScaleTo(transform->Parent(), {size, size}).Ease(Ease::Linear);
        co_await Tween::RotateBy(this, isOpen ? rotateByNormalized : -rotateByNormalized).Ease(Ease::Linear);
        if (!isOpen) co_return;
        OpenFor(doorLock, door);
        SetShown(exitSign, true);
    }

    TouchLock doorLock;
    RoutineHandle turning;
};
DESCRIBE(KTCAirportAirplaneDoor, handle, openXPos, closedXPos, isOpen).NotSaved();
DESCRIBE(KTCAirportAirplaneDoorHandle, door, exitSign, rotateByNormalized, isOpen).NotSaved();

void KTCAirportAirplaneDoor::OnPointerDown(Vector2) {
    if (!sliding) sliding = StartRoutine(Slide());
}

Routine KTCAirportAirplaneDoor::Slide() {
    if (!isOpen) handleLock.Close(handle);
    isOpen = !isOpen;
    co_await Tween::MoveTo(transform->Parent(), OnlyX(isOpen ? openXPos : closedXPos)).Local().Ease(Ease::Linear);
    if (isOpen) co_return;
    OpenFor(handleLock, handle);
}

}  // namespace
