#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "core/basics/touch_lock.h"
#include "core/objects/room_navigator.h"
#include "locations/firestation/alarm.h"
#include "locations/firestation/fires.h"
#include "locations/firestation/garage_doors.h"
#include "locations/firestation/helicopter.h"
#include "locations/firestation/missions.h"
#include "locations/firestation/truck.h"

// The button that calls a mission. It starts the alarm. Then the start button in the garage sends the fire truck or the
// ambulance to the street where somebody needs help, and the back button calls the vehicle home. This component is on
// the same object as the alarm.
class KTCFireStationMissionButton : public KTBehaviour {
    COMPONENT(KTCFireStationMissionButton, KTBehaviour)
    // ---- the call
    Ref<KTClickableObject> click;
    RComponent ScreenChanger;   // the picture panel
    RComponent AllAlarmButton;  // may be another alarm, whose object is hidden until the first call
    RComponent Speaker, Lamps;
    RComponent helicopter;
    RComponent Lace;  // the ladder to the helipad

    // ---- the drives
    RComponent StartButton, BackButton;
    RComponent rbutton;  // a button of the interface, off during a drive
    RComponent FireTruck, AmbulanceTruck;
    RoomInformations missionRoom, garageRoom;
    RGameObject garageParking, outsideParking, missionStartPos;
    RGameObject fireTruckOutside, ambulanceOutside;  // seen from outside while this vehicle is in the garage
    bool emptiesGarage = false;                      // true: during a mission no vehicle is seen there from outside
    RComponent Lever;                                // of the garage's door
    RGameObject garageMask;                          // hides the garage's end while a vehicle drives through it
    RGameObject mudSpot;                             // a puddle in the street
    int mudChance = 0;                               // how likely the puddle is, in thousandths
    Ref<AudioClip> goSound, arriveSound;
    bool inMission = false;
    bool wasInMission = false;  // when the room was saved
    bool isanim = false;        // a vehicle is on its way

    // ---- who needs help: a casualty, a pet, or a house on fire
    RGameObject characterPosition, blanket;  // the stretcher's place, and what covers the casualty
    List<RGameObject> equipment;             // one lies beside a casualty
    bool liesAsTagged = false;             // true: the casualty's tag tells their place on the stretcher, not their age
    bool takesHome = false;                // true: a casualty who still lies in the street rides home in the ambulance
    bool teston = false;                   // for tests: testChar is always the casualty
    Ref<KTECharacterController> testChar;  // used only with teston
    List<RGameObject> petPositions;
    bool leavesDirt = false;   // true: pets stay dirty when the town starts
    List<RGameObject> houses;  // only one is shown; the second one burns
    int housePos = 0;
    List<RComponent> fires;

    void Start() override;
    void WhenLoaded() override;
    void WhenPaused() override;

  private:
    int CalledMission() const;  // a value of the enum Mission
    bool IsFlight() const;
    // Each of them may be missing.
    Ref<KTCFireStationFireAmbulanceTruck> CalledVehicle() const;  // for the called mission
    Ref<KTCFireStationFireAmbulanceTruck> OtherVehicle() const;   // the one that stays at home
    Ref<KTSocket> Stretcher() const;

    void ClickOnPointerDown();
    void TakeMission(KTCFireStationMissionChange& panel);  // the one that the panel shows
    void TakeNewChoice();  // a mission that was chosen, but not called; a flight always needs a call
    bool IsAlarm() const;
    void PrepareHelicopter();
    void RingAlarm();
    void Alert();  // during an alarm, the speaker sounds and the start button can be touched
    void HandleStart();
    void HandleBack();

    // ---- the drives
    void SetLight(bool on);
    void StartDrive();
    void FinishDrive();
    void Arrive();
    void PlaceVehicles();
    Routine YStartMission();
    Routine YBackMission();
    Routine DriveVehicle(Ref<KTCFireStationFireAmbulanceTruck> vehicle, float from, float to);
    static bool IsInStartRoom();

    // ---- who needs help
    void ShowPlaces();
    void ShowHouse();
    void SetHouseBurning(bool on);
    void SetFires(bool on);
    KTECharacterController* ChooseCasualty() const;  // null when nobody can come
    bool CanBeCasualty(KTECharacterController& person) const;
    void BringCasualty();
    void LayOnStretcher(KTECharacterController& person);
    void TakeCasualtyHome();
    void CleanAllPets();
    static List<KTEPetController*> PetsThatCanClimb();
    void BringPet();
    void HandleRecieve(KTDraggableObject* thing);
    void HandleRemoved(KTDraggableObject* thing);
    void ShowPain();
    void PlaceCasualty(KTECharacterController& person);

    TouchLock buttons;
};
