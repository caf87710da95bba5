#include "locations/firestation/missions.h"

#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCFireStationMissionChange, LeftButton, RightButton, PicturesRenderer, missions,
                     UNUSED_FIELD(List<Ref<Sprite>>, missionsRed), missionsGarage,
                     UNUSED_FIELD(List<Ref<Sprite>>, missionsRedGarage), missionRooms, numerator, GaragePanel,
                     garagePanelNumerator);
DESCRIBE(KTCFireStationStreetLights, lightOn, lightBroke, click, onAndOffSound, brokenSound, particleInstantiate)
    .NotSaved();
DESCRIBE(KTCMissionLamps).NotSaved();

namespace {

// An old table of missions. Saved rooms still contain it, but nothing reads it any more.
class KTCFireStationMissionControl : public KTBehaviour {
    COMPONENT(KTCFireStationMissionControl, KTBehaviour)
    enum class VehicleType : int32_t { Chopper, Firetruck, Ambulance };
    struct Missions {
        RECORD(Missions)
        List<Ref<Sprite>> blinkingSprites;
        Ref<Transform> vehicle;
        RoomInformations startingRoom, goToScene;
        Ref<Sprite> houseSprite;
        Vector2 housePosition;
    };
    VehicleType currentVehicle{};
    List<Missions> missions;
};
ENUM(KTCFireStationMissionControl::VehicleType, Chopper, Firetruck, Ambulance)
DESCRIBE(KTCFireStationMissionControl::Missions, blinkingSprites, vehicle, startingRoom, goToScene, houseSprite,
         housePosition);
DESCRIBE(KTCFireStationMissionControl, currentVehicle, missions).NotInContent("only kept, for saved rooms");

}  // namespace

void KTCFireStationMissionChange::WhenLoaded() {
    if (auto left = LeftButton.GetTarget<KTClickableObject>()) Listen(left->OnPointerDown, &Self::HandleLeft);
    if (auto right = RightButton.GetTarget<KTClickableObject>()) Listen(right->OnPointerDown, &Self::HandleRight);
    ShowMissions();
}

static void ShowAt(const RComponent& panel, const List<Ref<Sprite>>& pictures, int number) {
    auto screen = panel.GetTarget<SpriteRenderer>();
    if (screen && size_t(number) < pictures.size()) screen->SetSprite(pictures[number]);
}

void KTCFireStationMissionChange::ShowMissions() {
    ShowAt(PicturesRenderer, missions, numerator);
    ShowAt(GaragePanel, missionsGarage, garagePanelNumerator);
}

void KTCFireStationMissionChange::ChangeMission(const RComponent& arrow, int by) {
    numerator = (numerator + by) % kMissions;
    ShowMissions();
    if (arrow.target) Tween::PunchScale(arrow.target, {-0.25f, -0.25f, 0}, 0.3f);
}

void KTCFireStationMissionChange::CallMission() {
    garagePanelNumerator = numerator;
    ShowMissions();
}

const std::string& KTCFireStationMissionChange::RoomName() const { return missionRooms.at(numerator).RoomName; }

void KTCFireStationStreetLights::Start() {
    if (click) Listen(click->OnPointerDown, &Self::HandleTap);
    if (lightBroke && lightBroke->Enabled()) tapsLeft = 0;  // as in the saved room
}

void KTCFireStationStreetLights::HandleTap() {
    if (!tapsLeft) return;
    ShowLamp(tapsLeft - 1);
    PlaySoundHere(tapsLeft ? onAndOffSound : brokenSound);
    if (!tapsLeft) particleInstantiate.Play();
}

void KTCFireStationStreetLights::ShowLamp(int left) {
    tapsLeft = left;
    if (lightOn) lightOn->SetEnabled(tapsLeft);
    if (lightBroke) lightBroke->SetEnabled(!tapsLeft);
}
