#pragma once
#include "core/game/general_game_manager.h"
#include "core/objects/touch_lock.h"
#include "core/script.h"

class AircraftDoor;
class KTCAirportEngineButton;
class KTCAirportMovingBG;
class KTCAirportSpawnRandom;
class KTCAirportTakeOffLandSign;
class KTEObjectAnimation;

// The speed lever in the cockpit of the town's aircraft, which knows whether that flies. While the engine runs, a tap
// or a push takes it up, the next one down. After a start of the game it stands on the ground.
class KTCAirportSpeedLever : public KTBehaviour {
    COMPONENT(KTCAirportSpeedLever, KTBehaviour)

    float timeToMoveLever = 1;                // seconds, there and back again
    float timeToMovePlane = 4;                // seconds that it stays there; the doors are locked as long
    RComponent movingBGScript, rSpawnRandom;  // what is seen from the cockpit: the ground, and clouds
    RComponent rDoorScript;                   // of the cockpit
    Ref<KTCAirportEngineButton> buttonScript;
    Ref<KTCAirportTakeOffLandSign> sign;
    bool engine = false;  // set by its button
    bool inAir = false;   // from the beginning of a take-off to that of a landing
    Ref<AudioClip> pilotLandingSound;

    static Ref<KTCAirportSpeedLever> Plane();  // the town's; null where there is no cockpit
    void TakeAction();                         // up or down; nothing without the engine, and until the last one is over
    bool IsBusy() const { return bool(lock); }
    void ShowEngine(bool on);

    void Start() override;

  private:
    void MoveLever(float side);
    void MoveToMiddle();
    void ResetCollider();
    Ref<GameObject> lever, landIcon, takeOffIcon, blinkLight;  // below it, in this order; the light on the lever
    TouchLock lock;
};

// Starts and stops the engine. In the air the aircraft lands first.
class KTCAirportEngineButton : public KTBehaviour {
    COMPONENT(KTCAirportEngineButton, KTBehaviour)

    Ref<KTCAirportSpeedLever> lever;
    Ref<AudioClip> startSound, loopSound, stopSound;
    Ref<GameObject> leverOutline;             // turns around the lever when that can be pulled
    Ref<KTEObjectAnimation> buttonAnimation;  // asks for a press while the engine is off

    static void GlobalEngineTakeAction();  // a press on the button, from wherever
    void StartEngine();
    void StopTween();  // the lever has been pulled

    void Start() override;

  private:
    void Show();
    OwnSound running;
};

// Tells what the lever will do next.
class KTCAirportTakeOffLandSign : public KTBehaviour {
    COMPONENT(KTCAirportTakeOffLandSign, KTBehaviour)
    Ref<GameObject> landSign, takeOffSign;  // the lamp of each is its first child

    void Show(bool land);
    void Start() override { Show(false); }
};

// Lets the cabin take part in every flight: its door, its windows, its ways out and its sounds.
class KTCAirportPlaneStateSynchManager : public KTBehaviour {
    COMPONENT(KTCAirportPlaneStateSynchManager, KTBehaviour)

    RComponent RAirplaneDoor, movingBGScript, cloudScript;
    RGameObject onGroundArrow, groundBg1, groundBg2;  // seen on the ground
    RGameObject inAirArrow;                           // seen in the air
    Ref<AudioClip> landingSound, pilotLandingAnnouncement;
    Ref<AudioClip> cockpitOnGroundAmbient, cockpitInAirAmbient, airplaneOnGroundAmbient, airplaneInAirAmbient;
    RoomInformations cockpitRoomTag, airplaneRoomTag;

    static inline Ref<KTCAirportPlaneStateSynchManager> Instance;
    void TakeAction(bool takeOff);

    void Awake() override { Instance = this; }
    void Start() override { ShowOutside(false); }

  private:
    Routine YFollow(bool takeOff);
    void ShowOutside(bool inAir);
    void ChangeAmbient(bool inAir);
    RoutineHandle following;
};
