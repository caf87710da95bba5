/*
 * Runs a mission from the call to the return. TakeMission makes the panel's choice the called
 * mission, and HandleStart and HandleBack start the routines that drive the vehicle between garage
 * and street, with a camera move in the middle. CalledMission decides which vehicle goes, and
 * inMission whether it belongs in the street or the garage; PlaceVehicles follows both, so they
 * must be set before it is called. While isanim is true, the button handlers refuse new orders. A
 * drive begun with StartDrive has to end in FinishDrive, or the buttons stay shut.
 */
#include "locations/firestation/mission_run.h"

#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/names.h"
#include "core/basics/saving.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "engine/ui/selectable.h"
#include "locations/firestation/floors.h"
#include "locations/firestation/water.h"

DESCRIBE_WITH_UNUSED(KTCFireStationMissionButton, teston, testChar, UNUSED_FIELD(Ref<GameObject>, missionOn),
                     UNUSED_FIELD(Ref<GameObject>, missionOff), ScreenChanger, FireTruck, AmbulanceTruck,
                     UNUSED_FIELD(RComponent, mainBut), mudSpot, mudChance, fireTruckOutside, ambulanceOutside,
                     garageParking, outsideParking, UNUSED_FIELD(Vector2, fireLimitsInGarage, 14.68f, 3.35f),
                     UNUSED_FIELD(Vector2, ambuLimitsInGarage, 14.68f, 3.35f), AllAlarmButton,
                     UNUSED_FIELD(List<RoomInformations>, room), StartButton, click, Lever, Lace, Lamps, missionRoom,
                     garageRoom, houses, missionStartPos, BackButton, fires, petPositions, Speaker, equipment,
                     characterPosition, blanket, rbutton, wasInMission, helicopter, housePos, garageMask, goSound,
                     arriveSound, UNUSED_FIELD(RGameObject, mainMenuRoom), inMission, isanim, liesAsTagged, takesHome,
                     leavesDirt, emptiesGarage)
    .ContentOnly({"liesAsTagged", "takesHome", "leavesDirt", "emptiesGarage"});

// Units that a vehicle drives out of the garage, and into the street. Each of these drives takes a second.
static constexpr float kOut = 20, kIn = 28;

// This is the mission that was called, which can differ from numerator, the choice now on the
// panel. Without a panel it is 0.
int KTCFireStationMissionButton::CalledMission() const {
    auto panel = ScreenChanger.GetTarget<KTCFireStationMissionChange>();
    return panel ? panel->garagePanelNumerator : 0;
}

bool KTCFireStationMissionButton::IsFlight() const {
    auto panel = ScreenChanger.GetTarget<KTCFireStationMissionChange>();
    return panel && panel->IsFlight(panel->garagePanelNumerator);
}

// Any mission but Casualty gives the fire truck, a flight too. The result may be null, and callers
// check it.
Ref<KTCFireStationFireAmbulanceTruck> KTCFireStationMissionButton::CalledVehicle() const {
    auto& vehicle = CalledMission() == Casualty ? AmbulanceTruck : FireTruck;
    return vehicle.GetTarget<KTCFireStationFireAmbulanceTruck>();
}

Ref<KTCFireStationFireAmbulanceTruck> KTCFireStationMissionButton::OtherVehicle() const {
    auto& vehicle = CalledMission() == Casualty ? FireTruck : AmbulanceTruck;
    return vehicle.GetTarget<KTCFireStationFireAmbulanceTruck>();
}

void KTCFireStationMissionButton::Start() {
    if (!leavesDirt) After(0, &Self::CleanAllPets);  // when the pets have their saved dirt
}

void KTCFireStationMissionButton::WhenLoaded() {
    if (click) Listen(click->OnPointerDown, &Self::ClickOnPointerDown);
    if (auto start = StartButton.GetTarget<KTClickableObject>()) Listen(start->OnPointerDown, &Self::HandleStart);
    if (auto back = BackButton.GetTarget<KTClickableObject>()) Listen(back->OnPointerDown, &Self::HandleBack);
    for (auto* control : {&BackButton, &Lever}) MakeTouchable(control->target);
    if (auto stretcher = Stretcher()) {
        Listen(stretcher->OnReceivedObject, &Self::HandleRecieve);
        Listen(stretcher->OnRemovedObject, &Self::HandleRemoved);
        Listen(stretcher->OnGuestSeen, &Self::ShowPain);
        auto patient = stretcher->FirstChild();
        // Somebody already on the stretcher was received before these listeners existed, so the
        // handler is called directly.
        if (patient) HandleRecieve(patient);
        SetShown(blanket, bool(GetFrom<KTECharacterController>(patient)));  // a pet lies there without it
    }
    // A running mission keeps its call. The panel's choice is taken up only outside a load and
    // while no alarm rings.
    if (inMission)
        ShowPlaces();
    else if (!Saving::IsLoading() && !IsAlarm())
        TakeNewChoice();  // in a new town, the vehicles stand ready for the mission on the panel
    ShowHouse();
    if (CalledMission() != BurningHouse) SetFires(false);  // else each fire stays as small as water has made it
    // No drive is running at this point, so a leftover isanim is cleared and the vehicles stand
    // where inMission says.
    FinishDrive();
    // Brings back the speaker and the start button for an alarm that is still on.
    if (IsAlarm()) Alert();
}

// A vehicle that is still driving comes to its goal, or back home if the street wasn't shown yet.
void KTCFireStationMissionButton::WhenPaused() {
    wasInMission = inMission;
    if (!isanim) return;
    // The routine must end before the vehicles are placed, or it would go on moving them
    // afterwards.
    StopAllRoutines();
    // YStartMission sets inMission only after the drive out of the garage. Before that the start
    // is called off, and the light goes out with it.
    if (!inMission) SetLight(false);
    FinishDrive();
}

// ---- buttons

void KTCFireStationMissionButton::ClickOnPointerDown() {
    auto panel = ScreenChanger.GetTarget<KTCFireStationMissionChange>();
    // A new call in the middle of a drive would move the vehicle while the routine still drives
    // it.
    if (!panel || isanim) return;
    auto alarm = AllAlarmButton.GetTarget<KTCFireStationAllAlarmButton>();
    if (alarm && !alarm->isOn) alarm->SetActive(true);
    // Has to come before IsFlight, which looks at the called mission and not at the choice on the
    // panel.
    TakeMission(*panel);
    std::string room = panel->RoomName(panel->numerator);
    // A flight needs no alarm and no drive: the camera goes straight to the room of the mission.
    if (IsFlight()) {
        PrepareHelicopter();
        KTCameraManager::Instance()->GoToRoom(room, 1);
        return;
    }
    RingAlarm();
    bool isOutside = room == "Mision" || room == "Exterior";  // the way there leads through the garage
    if (isOutside || room == garageRoom.RoomName) KTCameraManager::Instance()->GoToRoom(garageRoom, 1);
}

void KTCFireStationMissionButton::TakeMission(KTCFireStationMissionChange& panel) {
    // The light goes out before CallMission, because after it CalledVehicle may be the other
    // vehicle, and the first would keep its light on.
    if (inMission) SetLight(false);  // the last mission ends
    panel.CallMission();
    // Ends the old mission before FinishDrive, so that the newly called vehicle is placed in the
    // garage.
    inMission = false;
    ShowPlaces();
    FinishDrive();
}

void KTCFireStationMissionButton::TakeNewChoice() {
    auto panel = ScreenChanger.GetTarget<KTCFireStationMissionChange>();
    // Nothing happens if the choice was already called, so a running mission isn't reset. A flight
    // is called only through ClickOnPointerDown.
    if (!panel || panel->numerator == panel->garagePanelNumerator || panel->IsFlight(panel->numerator)) return;
    TakeMission(*panel);
}

bool KTCFireStationMissionButton::IsAlarm() const {
    auto alarm = Get<KTCFireStationAllAlarmButton>();
    return alarm && alarm->isOn;
}

void KTCFireStationMissionButton::PrepareHelicopter() {
    if (auto heli = helicopter.GetTarget<KTCFireStationHelicopterMovement>()) heli->ResetSmoke();
    auto ladder = Lace.GetTarget<KTCFireStationOpenLadder>();
    if (ladder && !ladder->isgoingdown) ladder->Lace();
}

void KTCFireStationMissionButton::RingAlarm() {
    if (auto alarm = Get<KTCFireStationAllAlarmButton>()) alarm->StartAlarm();
    Alert();
}

void KTCFireStationMissionButton::Alert() {
    if (auto speaker = Speaker.GetTarget<KTCFireStationSpeakerSound>()) speaker->SetSpeaker(true);
    MakeTouchable(StartButton.target);
}

void KTCFireStationMissionButton::HandleStart() {
    if (isanim) return;
    // During an alarm the called mission stands, whatever the panel shows by now. Without one, the
    // start button takes the newest choice.
    if (!IsAlarm()) TakeNewChoice();
    if (IsFlight()) return;
    if (inMission) {  // the vehicle starts from the garage again
        inMission = false;
        PlaceVehicles();
    }
    if (CalledMission() != HelicopterFlight) SetLight(true);
    if (auto lamps = Lamps.GetTarget<KTCMissionLamps>()) lamps->SetLamps();
    StartRoutine(YStartMission());
}

void KTCFireStationMissionButton::HandleBack() {
    if (isanim) return;
    // With no mission running there is nothing to drive back, so just the camera returns to the
    // garage.
    if (!inMission) {
        KTCameraManager::Instance()->GoToRoom(garageRoom, 1);
        return;
    }
    SetLight(false);
    // The patient is seated before YBackMission closes the doors and drives off.
    if (CalledMission() == Casualty) TakeCasualtyHome();
    StartRoutine(YBackMission());
}

// ---- drives

void KTCFireStationMissionButton::SetLight(bool on) {
    if (auto vehicle = CalledVehicle()) vehicle->SetLight(on);
}

void KTCFireStationMissionButton::StartDrive() {
    isanim = true;
    // Releases whatever an earlier drive still held, so the locks taken below are the only ones
    // that FinishDrive has to open.
    buttons.Open();
    for (auto* button : {&StartButton, &BackButton})
        if (auto clickable = button->GetTarget<KTClickableObject>()) buttons.Close(clickable.get());
    if (auto button = rbutton.GetTarget<Selectable>()) button->SetInteractable(false);
    for (auto& vehicle : {CalledVehicle(), OtherVehicle()})
        if (vehicle) vehicle->CloseDoors();
    if (auto door = Lever.GetTarget<KTCFireStationInteriorDoor>()) {
        door->Open();
        // The lever is shut too, so a finger can't close the door in front of the vehicle.
        buttons.Close(door->lever.get());
    }
    // The ladder is lowered whichever vehicle goes, while the water is stopped on the called
    // vehicle alone.
    auto fireTruck = FireTruck.GetTarget<KTCFireStationFireAmbulanceTruck>();
    if (auto ladder = GetWithin<KTCFireStationFireTruckLadder>(fireTruck)) ladder->Lower();
    if (auto cannon = GetWithin<KTCFireStationWaterCannonLever>(CalledVehicle())) cannon->NoWater();
}

// Also serves without a drive before it, after loading and after a new call. It puts both vehicles
// in their places and undoes the locks of StartDrive.
void KTCFireStationMissionButton::FinishDrive() {
    isanim = false;
    PlaceVehicles();
    SetShown(garageMask, false);
    for (auto& vehicle : {CalledVehicle(), OtherVehicle()}) {
        if (!vehicle) continue;
        vehicle->ResetLine();
        vehicle->Unlock();
    }
    if (auto button = rbutton.GetTarget<Selectable>()) button->SetInteractable(true);
    buttons.Open();
    if (Stretcher()) ShowPain();
}

void KTCFireStationMissionButton::Arrive() {
    if (auto vehicle = CalledVehicle()) vehicle->CloseDoors();  // somebody may have opened them on the way
    FinishDrive();
    MakeTouchable(StartButton.target);
}

// The x positions count from the parking place that becomes the vehicle's parent: 28 in the
// street, 0 in the garage. The vehicle that wasn't called goes to outsideParking at 0. A vehicle
// or place that is missing is skipped.
void KTCFireStationMissionButton::PlaceVehicles() {
    auto placeAt = [](const auto& vehicle, const RGameObject& parking, float x) {
        if (!vehicle || !parking.Target()) return;
        vehicle->transform->SetParent(parking.Target()->transform, KeepPlace::InParent);
        vehicle->PlaceAt(x);
        vehicle->ShowLine();
    };
    if (inMission)
        placeAt(CalledVehicle(), missionStartPos, kIn);
    else
        placeAt(CalledVehicle(), garageParking, 0);
    placeAt(OtherVehicle(), outsideParking, 0);
    // One of the two outside is shown, chosen by the mission. With emptiesGarage, both are hidden
    // while a mission runs.
    bool isEmpty = emptiesGarage && inMission;
    SetShown(ambulanceOutside, !isEmpty && CalledMission() == Casualty);
    SetShown(fireTruckOutside, !isEmpty && CalledMission() != Casualty);
}

// A room with "menu" anywhere in its name counts as well, in capitals or not, such as "MainMenu".
bool KTCFireStationMissionButton::IsInStartRoom() {
    auto room = KTCameraManager::Instance()->CurrentRoom();
    bool isCalledMenu = room && InSmallLetters(room->RoomName).find("menu") != std::string::npos;
    return isCalledMenu || KTGeneralGameManager::Instance()->IsStartRoom(room);
}

Routine KTCFireStationMissionButton::DriveVehicle(Ref<KTCFireStationFireAmbulanceTruck> vehicle, float from, float to) {
    // The function keeps its own copies, because it runs on for a second after this call returns.
    // Driving out from 0 to 20, the vehicle is at 10 halfway; it may also vanish on the way, hence
    // the check.
    return Over(1, [=](float part) {
        if (vehicle) vehicle->PlaceAt(Lerp(from, to, part));
    });
}

static void PlayAt(const RGameObject& place, const Ref<AudioClip>& sound) {
    KTSoundManager::Instance()->Play(sound, 1, {.source = place.Target() ? place.Target()->transform : nullptr});
}

Routine KTCFireStationMissionButton::YStartMission() {
    StartDrive();
    ShowPlaces();
    // Held for the whole routine, so both halves of the drive move the same vehicle.
    auto vehicle = CalledVehicle();
    // mudChance counts in thousandths: with 250, the draws 0 to 249 of 0 to 999 make a muddy
    // drive, which is one in four. With 0 there is none.
    bool isMuddy = mudSpot.Target() && Random::Index(1000) < mudChance;
    SetShown(mudSpot, isMuddy);
    co_await Seconds(0.5f);

    SetHouseBurning(CalledMission() == BurningHouse);
    if (CalledMission() == Casualty) BringCasualty();
    // With the half second above, the vehicle waits 2.4 seconds before it moves.
    co_await Seconds(1.9f);
    PlayAt(garageParking, goSound);
    co_await DriveVehicle(vehicle, 0, kOut);
    if (isMuddy && vehicle) vehicle->ShowMud();
    co_await Seconds(0.6f);

    if (IsInStartRoom()) {  // the player has left, so nothing was sent
        SetLight(false);
        // inMission is still false here, so this puts the vehicle back in the garage and opens the
        // buttons.
        FinishDrive();
        co_return;
    }
    inMission = true;
    PlaceVehicles();
    // PlaceVehicles has put the vehicle at its goal in the street, at 28. It goes back to 0, where
    // the second half of the drive begins.
    if (vehicle) vehicle->PlaceAt(0);
    KTCameraManager::Instance()->GoToRoom(missionRoom, 0.85f);
    // Waits until the start is certain, so a start that is called off moves no pet.
    if (CalledMission() == LostPet) BringPet();
    co_await Seconds(0.5f);
    PlayAt(characterPosition, arriveSound);
    co_await DriveVehicle(vehicle, 0, kIn);
    Arrive();
}

Routine KTCFireStationMissionButton::YBackMission() {
    StartDrive();
    auto vehicle = CalledVehicle();
    PlayAt(characterPosition, goSound);
    // The spot is still shown if the drive out was muddy, so the way back is muddy too.
    if (vehicle && mudSpot.Target() && mudSpot.Target()->ActiveSelf()) vehicle->ShowMud();
    co_await DriveVehicle(vehicle, kIn, 0);

    inMission = false;
    PlaceVehicles();
    // PlaceVehicles leaves the vehicle parked at 0. It has to start from 20 to be seen driving in.
    if (vehicle) vehicle->PlaceAt(kOut);
    // A player who has gone to the start room isn't fetched back; the drive ends without them.
    if (!IsInStartRoom()) KTCameraManager::Instance()->GoToRoom(garageRoom, 1);
    PlayAt(garageParking, arriveSound);
    co_await DriveVehicle(vehicle, kOut, 0);
    SetShown(mudSpot, false);
    Arrive();
}
