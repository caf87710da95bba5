#include "locations/firestation/mission_run.h"

#include "behaviours/toolkit/set_shown.h"
#include "core/objects/camera_manager.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"
#include "engine/ui/selectable.h"
#include "locations/firestation/floors.h"
#include "locations/firestation/water.h"

DESCRIBE_WITH_KEPT(KTCFireStationMissionButton, teston, testChar, KEPT(Ref<GameObject>, missionOn),
                   KEPT(Ref<GameObject>, missionOff), ScreenChanger, FireTruck, AmbulanceTruck,
                   KEPT(RComponent, mainBut), mudSpot, mudChance, fireTruckOutside, ambulanceOutside, garageParking,
                   outsideParking, KEPT(Vector2, fireLimitsInGarage, 14.68f, 3.35f),
                   KEPT(Vector2, ambuLimitsInGarage, 14.68f, 3.35f), KEPT(RComponent, AllAlarmButton),
                   KEPT(std::vector<RoomInformations>, room), StartButton, click, Lever, Lace, Lamps, missionRoom,
                   garageRoom, houses, missionStartPos, BackButton, fires, petPositions, Speaker, equipment,
                   characterPosition, blanket, rbutton, wasInMission, helicopter, housePos, garageMask, goSound,
                   arriveSound, KEPT(RGameObject, mainMenuRoom), inMission, isanim);

// Units that a vehicle drives out of the garage, and into the street. Each of these drives takes a second.
static constexpr float kOut = 20, kIn = 28;

int KTCFireStationMissionButton::CalledMission() const {
    auto panel = ScreenChanger.GetTarget<KTCFireStationMissionChange>();
    return panel ? panel->garagePanelNumerator : 0;
}

Ref<KTCFireStationFireAmbulanceTruck> KTCFireStationMissionButton::Vehicle() const {
    auto& vehicle = CalledMission() == Casualty ? AmbulanceTruck : FireTruck;
    return vehicle.GetTarget<KTCFireStationFireAmbulanceTruck>();
}
Ref<KTCFireStationFireAmbulanceTruck> KTCFireStationMissionButton::OtherVehicle() const {
    auto& vehicle = CalledMission() == Casualty ? FireTruck : AmbulanceTruck;
    return vehicle.GetTarget<KTCFireStationFireAmbulanceTruck>();
}

void KTCFireStationMissionButton::WhenLoaded() {
    if (click) Listen(click->OnPointerDown, &Self::ClickOnPointerDown);
    if (auto start = StartButton.GetTarget<KTClickableObject>()) Listen(start->OnPointerDown, &Self::HandleStart);
    if (auto back = BackButton.GetTarget<KTClickableObject>()) Listen(back->OnPointerDown, &Self::HandleBack);
    if (auto stretcher = Stretcher()) {
        Listen(stretcher->OnReceivedObject, &Self::HandleRecieve);
        Listen(stretcher->OnRemovedObject, &Self::HandleRemoved);
        if (auto person = stretcher->FirstChild()) HandleRecieve(person);
        SetShown(blanket, stretcher->Count() > 0);
    }
    ShowPlaces();
    ShowHouse();
    Arrive();
}

// A vehicle that is still driving is saved at its goal, or back at home if the street wasn't shown yet.
void KTCFireStationMissionButton::BeforeSave() {
    wasInMission = inMission;
    if (!isanim) return;
    StopAllRoutines();
    if (!inMission) Vehicle()->SetLight(false);
    Arrive();
}

// ---- buttons

void KTCFireStationMissionButton::ClickOnPointerDown() {
    auto panel = ScreenChanger.GetTarget<KTCFireStationMissionChange>();
    if (!panel || isanim) return;
    if (inMission) Vehicle()->SetLight(false);  // a new call ends the last mission
    panel->Call();
    inMission = false;
    ShowPlaces();
    Arrive();
    if (CalledMission() != HelicopterFlight) {
        if (auto alarm = Get<KTCFireStationAllAlarmButton>()) alarm->StartAlarm();
        if (auto speaker = Speaker.GetTarget<KTCFireStationSpeakerSound>()) speaker->SetSpeaker(true);
    } else {
        if (auto heli = helicopter.GetTarget<KTCFireStationHelicopterMovement>()) heli->ResetSmoke();
        auto ladder = Lace.GetTarget<KTCFireStationOpenLadder>();
        if (ladder && !ladder->isgoingdown) ladder->Lace();
    }
    KTCameraManager::Instance()->GoToRoom(panel->RoomName(), 1);
}

void KTCFireStationMissionButton::HandleStart() {
    if (isanim || CalledMission() == HelicopterFlight) return;
    if (inMission) {  // the vehicle starts from the garage again
        inMission = false;
        PlaceVehicles();
    }
    Vehicle()->SetLight(true);
    if (auto lamps = Lamps.GetTarget<KTCMissionLamps>()) lamps->SetLamps();
    StartRoutine(YStartMission());
}

void KTCFireStationMissionButton::HandleBack() {
    if (isanim) return;
    if (!inMission) {
        KTCameraManager::Instance()->GoToRoom(garageRoom, 1);
        return;
    }
    Vehicle()->SetLight(false);
    if (CalledMission() == Casualty) TakeCasualtyHome();
    StartRoutine(YBackMission());
}

// ---- drives

void KTCFireStationMissionButton::SetOff() {
    isanim = true;
    buttons.Open();
    for (auto* button : {&StartButton, &BackButton})
        if (auto clickable = button->GetTarget<KTClickableObject>()) buttons.Close(clickable.get());
    if (auto button = rbutton.GetTarget<Selectable>()) button->SetInteractable(false);
    Vehicle()->CloseDoors();
    OtherVehicle()->CloseDoors();
    if (auto door = Lever.GetTarget<KTCFireStationInteriorDoor>()) {
        door->Open();
        buttons.Close(door->lever.get());
    }
    if (auto ladder = Vehicle()->Below<KTCFireStationFireTruckLadder>()) ladder->Lower();
    if (auto cannon = Vehicle()->Below<KTCFireStationWaterCannonLever>()) cannon->NoWater();
}

void KTCFireStationMissionButton::Arrive() {
    isanim = false;
    PlaceVehicles();
    SetShown(garageMask, false);
    for (auto& vehicle : {Vehicle(), OtherVehicle()})
        if (vehicle) vehicle->ResetLine();
    if (auto button = rbutton.GetTarget<Selectable>()) button->SetInteractable(true);
    buttons.Open();
    if (Stretcher()) ShowPain();
}

void KTCFireStationMissionButton::PlaceVehicles() {
    auto placeAt = [](const auto& vehicle, const RGameObject& parking, float x) {
        if (!vehicle || !parking.Target()) return;
        vehicle->transform->SetParent(parking.Target()->transform, false);
        vehicle->DriveTo(x);
        vehicle->ShowLine();
    };
    if (inMission)
        placeAt(Vehicle(), missionStartPos, kIn);
    else
        placeAt(Vehicle(), garageParking, 0);
    placeAt(OtherVehicle(), outsideParking, 0);
    SetShown(ambulanceOutside, !inMission && CalledMission() == Casualty);
    SetShown(fireTruckOutside, !inMission && CalledMission() != Casualty);
}

bool KTCFireStationMissionButton::IsInMenu() {
    return KTGeneralGameManager::Instance()->IsStartRoom(KTCameraManager::Instance()->CurrentRoom());
}

Routine KTCFireStationMissionButton::Drive(Ref<KTCFireStationFireAmbulanceTruck> vehicle, float from, float to) {
    return Over(1, [=](float part) {
        if (vehicle) vehicle->DriveTo(Lerp(from, to, part));
    });
}

Routine KTCFireStationMissionButton::YStartMission() {
    SetOff();
    auto vehicle = Vehicle();
    bool isMuddy = mudSpot.Target() && Random::Below(1000) < mudChance;
    SetShown(mudSpot, isMuddy);
    co_await Seconds(0.5f);

    Burn(CalledMission() == BurningHouse);
    if (CalledMission() == Casualty) BringCasualty();
    co_await Seconds(1.5f);
    PlaySound(goSound);
    co_await Drive(vehicle, 0, kOut);
    if (isMuddy) vehicle->ShowMud();
    co_await Seconds(0.6f);

    if (IsInMenu()) {  // the player has left for the menu, so nothing was sent
        vehicle->SetLight(false);
        Arrive();
        co_return;
    }
    inMission = true;
    PlaceVehicles();
    vehicle->DriveTo(0);
    KTCameraManager::Instance()->GoToRoom(missionRoom, 0.85f);
    if (CalledMission() == LostPet) BringPet();
    co_await Seconds(0.5f);
    PlaySound(arriveSound);
    co_await Drive(vehicle, 0, kIn);
    Arrive();
}

Routine KTCFireStationMissionButton::YBackMission() {
    SetOff();
    auto vehicle = Vehicle();
    PlaySound(goSound);
    if (mudSpot.Target() && mudSpot.Target()->ActiveSelf()) vehicle->ShowMud();
    co_await Drive(vehicle, kIn, 0);

    inMission = false;
    PlaceVehicles();
    vehicle->DriveTo(kOut);
    if (!IsInMenu()) KTCameraManager::Instance()->GoToRoom(garageRoom, 1);
    PlaySound(arriveSound);
    co_await Drive(vehicle, kOut, 0);
    SetShown(mudSpot, false);
    Arrive();
}
