#pragma once
#include "behaviours/generic/effect.h"
#include "core/objects/touch_lock.h"

// Effects that belong together, all below this object.
class KTCAirportStartAllParticles : public KTBehaviour {
    COMPONENT(KTCAirportStartAllParticles, KTBehaviour)
    void PlayAllParticles() { Run(true); }
    void StopAllParticles() { Run(false); }

  private:
    void Run(bool on);
};

// A sliding door of the aircraft. A tap turns its handle, its first child, and opens or closes it. Opened in the air it
// lets the wind in.
class AircraftDoor : public KTInteractive {
    COMPONENT(AircraftDoor, KTInteractive)

    float movePos = 0;                           // x when it is open, within what it stands in
    float time = 1;                              // seconds that it slides
    Ref<KTCAirportStartAllParticles> particles;  // the wind
    std::vector<Ref<GameObject>> thingsToDeactivateWhileOpen, thingsToActivateWhileOpen;
    Ref<Transform> view;  // behind it: its first child is what is seen on the ground, the second one in the air
    Ref<AudioClip> rotateLever, openCloseDoor, openedInAirSound;
    float volume = 1;  // of the wind

    bool IsOpen() const { return opened; }
    void BlockDoor(float seconds);  // closes it, and keeps it closed

    void Start() override;
    void OnPointerDown(Object*, Vector2) override;

  protected:
    AircraftDoor() = default;
    virtual bool IsInAir() const = 0;
    virtual void Blow(OwnSound& wind) { wind.Play(); }
    virtual void Calm(OwnSound& /*wind*/) {}  // while it closes; a shut door ends it

  private:
    void Move(bool open);
    Routine YOpen();
    Routine YClose();
    void ShowBehind(bool open);

    float moveBackPos = 0;
    bool opened = false;
    OwnSound wind;
    TouchLock lock;  // while it moves
    RoutineHandle moving;
};
