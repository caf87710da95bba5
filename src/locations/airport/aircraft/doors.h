#pragma once
#include "behaviours/toolkit/effect.h"
#include "core/basics/touch_lock.h"

// Plays and stops all effects below this object together.
class KTCAirportStartAllParticles : public KTBehaviour {
    COMPONENT(KTCAirportStartAllParticles, KTBehaviour)
    void PlayAllParticles() { SetPlaying(true); }
    void StopAllParticles() { SetPlaying(false); }

  private:
    void SetPlaying(bool on);
};

// A sliding door of the aircraft. A tap turns the handle, and opens or closes the door. If the door opens in the air,
// the wind comes in.
class AircraftDoor : public KTInteractive {
    COMPONENT(AircraftDoor, KTInteractive)

    float movePos = 0;                           // x of the open door, relative to its parent
    float time = 1;                              // seconds that it slides
    Ref<KTCAirportStartAllParticles> particles;  // the wind
    List<Ref<GameObject>> thingsToDeactivateWhileOpen, thingsToActivateWhileOpen;
    Ref<Transform> view;  // the view behind the door; first child: on the ground, second child: in the air
    Ref<AudioClip> rotateLever, openCloseDoor, openedInAirSound;
    float volume = 1;  // of the wind

    bool IsOpen() const { return opened; }
    void BlockDoor(float seconds);  // closes it, and keeps it closed

    void Start() override;
    void OnPointerDown(Vector2) override;
    void BeforeSave() override;

  protected:
    AircraftDoor() = default;
    virtual bool IsInAir() const = 0;
    virtual void StartWind(OwnSound& wind) { wind.Play(); }
    virtual void FadeWind(OwnSound& /*wind*/) {}  // when the door begins to close; a shut door has no wind

  private:
    void SetOpen(bool open);
    Routine Open();
    Routine Close();
    void ShowThingsBehind(bool open);
    Transform* Handle() const { return transform->Child(0); }

    float moveBackPos = 0;
    bool opened = false;
    OwnSound wind;
    TouchLock lock;  // while it moves
    RoutineHandle moving;
};
