#pragma once
#include "core/basics/touch_lock.h"
#include "core/game/general_game_manager.h"
#include "core/script.h"

class AircraftDoor;
class KTCAirportEngineButton;
class KTCAirportMovingBG;
class KTCAirportSpawnRandom;
class KTCAirportTakeOffLandSign;
class KTCMallSoundManager;
class KTEObjectAnimation;

// The speed lever in the cockpit of the town's aircraft. It knows whether the aircraft flies. While the engine runs, a
// tap starts a flight, and the next tap ends it. After each start of the game the aircraft is on the ground.
class KTCAirportSpeedLever : public KTBehaviour {
    COMPONENT(KTCAirportSpeedLever, KTBehaviour)

    float timeToMoveLever = 1;                // seconds for each direction
    float timeToMovePlane = 4;                // seconds of a take-off or a landing; the doors are locked meanwhile
    float tilt = 10;                          // degrees to either side
    RComponent movingBGScript, rSpawnRandom;  // what is seen from the cockpit: the ground, and clouds
    RComponent rDoorScript;                   // the cockpit's door
    Ref<KTCAirportEngineButton> buttonScript;
    Ref<KTCAirportTakeOffLandSign> sign;  // the object "Takeofflandsign", unless set
    bool engine = false;                  // whether the engine runs; set by the engine's button
    bool inAir = false;                   // from the beginning of a take-off to the beginning of a landing
    Ref<AudioClip> pilotLandingSound;

    static Ref<KTCAirportSpeedLever> FindInTown();  // null without a cockpit
    void TakeAction();                              // takes off or lands; ignored while the engine is off or IsBusy
    void LandAndFreeButton();                       // the engine's button, which may start the engine meanwhile
    bool IsBusy() const { return bool(lock); }
    void ShowEngine(bool on);

    void Start() override;

  private:
    void SwitchLight();
    void MoveLever(float side);
    void MoveToMiddle();
    void ResetCollider();
    Ref<GameObject> lever, landIcon, takeOffIcon, blinkLight;  // children, in this order; blinkLight is on the lever
    float middle = 0;                                          // x of the lever at rest
    TouchLock lock, buttonLock;
};

// The button that starts and stops the engine. If the aircraft flies, it lands first. Its first two children are its
// looks while the engine is off and on.
class KTCAirportEngineButton : public KTBehaviour {
    COMPONENT(KTCAirportEngineButton, KTBehaviour)

    Ref<KTCAirportSpeedLever> lever;  // the one in the town, unless set
    Ref<KTCMallSoundManager> startSound, loopSound, stopSound;
    Ref<GameObject> leverOutline;             // turns around the lever while the lever can be pulled
    Ref<KTEObjectAnimation> buttonAnimation;  // asks for a press while the engine is off

    static void GlobalEngineTakeAction();  // presses the button, also from another room
    void StartEngine();
    void StopTween();  // hides leverOutline, because the lever has been pulled

    void Start() override;

  private:
    void ShowEngineState();
};

// A sign that tells whether the lever will start a flight or a landing next.
class KTCAirportTakeOffLandSign : public KTBehaviour {
    COMPONENT(KTCAirportTakeOffLandSign, KTBehaviour)
    Ref<GameObject> landSign, takeOffSign;  // the lamp of each is its first child

    void TakeOff() { ShowNext(landSign); }  // a flight has started
    void Land() { ShowNext(takeOffSign); }
    void Start() override { Land(); }

  private:
    void ShowNext(const Ref<GameObject>& next);
};

// Changes the cabin when the aircraft takes off or lands: its door, its windows, its ways out and its sounds.
class KTCAirportPlaneStateSynchManager : public KTBehaviour {
    COMPONENT(KTCAirportPlaneStateSynchManager, KTBehaviour)

    RComponent RAirplaneDoor, movingBGScript, cloudScript;
    RGameObject onGroundArrow, groundBg1, groundBg2;  // seen on the ground
    RGameObject inAirArrow;                           // seen in the air
    Ref<AudioClip> landingSound, pilotLandingAnnouncement;
    Ref<Transform> soundTarget;  // where they come from; this object, unless set
    Ref<AudioClip> cockpitOnGroundAmbient, cockpitInAirAmbient, airplaneOnGroundAmbient, airplaneInAirAmbient;
    RoomInformations cockpitRoomTag, airplaneRoomTag;

    static inline Ref<KTCAirportPlaneStateSynchManager> Instance;
    void TakeAction(bool takeOff);

    void Awake() override { Instance = this; }
    void Start() override;

  private:
    Routine ChangeCabin(bool takeOff);
    void SetViewInAir(bool inAir);
    void ChangeAmbient(bool inAir);
    RoutineHandle following;
};
