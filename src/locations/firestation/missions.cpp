/*
 * Lets the player leaf through the missions on a picture panel, and keeps the chosen mission apart
 * from the called one. An arrow moves numerator and swaps the panel's picture; CallMission then
 * copies that number to garagePanelNumerator and shows it in the garage. Pictures and rooms are
 * looked up by mission number, so their lists must keep the order of the enum Mission. The street
 * lamps work on their own: taps count down until a lamp breaks, and WorkingAgain starts the count
 * afresh.
 */
#include "locations/firestation/missions.h"

#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/audio_controller.h"
#include "core/objects/camera_manager.h"
#include "core/objects/room_navigator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCFireStationMissionChange, LeftButton, RightButton, PicturesRenderer, missions,
                     UNUSED_FIELD(List<Ref<Sprite>>, missionsRed), missionsGarage,
                     UNUSED_FIELD(List<Ref<Sprite>>, missionsRedGarage), missionRooms, numerator, GaragePanel,
                     garagePanelNumerator);
DESCRIBE(KTCFireStationStreetLights, lightOn, lightBroke, click, onAndOffSound, brokenSound, particleInstantiate)
    .NotSaved();
METHODS(KTCFireStationStreetLights, WorkingAgain);
DESCRIBE(KTCMissionLamps).NotSaved();
METHODS(KTCMissionLamps, SetLamps);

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
OPEN_ENUM(KTCFireStationMissionControl::VehicleType)
DESCRIBE(KTCFireStationMissionControl::Missions, blinkingSprites, vehicle, startingRoom, goToScene, houseSprite,
         housePosition);
DESCRIBE(KTCFireStationMissionControl, currentVehicle, missions).NotInContent("only kept, for saved rooms");

// Leads to another room than an arrow would: once after each start of the town, and only out of one room.
class KTCFireStationTestMission : public KTBehaviour {
    COMPONENT(KTCFireStationTestMission, KTBehaviour)
    RoomInformations missionRoom, otherRoom;  // from there, to there
    RComponent startButton;                   // the arrow

    void WhenLoaded() override {
        if (auto arrow = startButton.GetTarget<KTRoomNavigator>()) Listen(arrow->OnPointerUp, &Self::HandleClick);
    }

  private:
    void HandleClick() {
        // The flag is set before the rooms are compared, so the first release of the arrow uses up
        // the jump even when the camera is in another room.
        if (std::exchange(isStarted, true)) return;
        auto& camera = KTCameraManager::Instance();
        auto room = camera->CurrentRoom();
        if (room && room->RoomName == missionRoom.RoomName) camera->GoToRoom(otherRoom, 0.5f);
    }

    bool isStarted = false;
};
DESCRIBE(KTCFireStationTestMission, missionRoom, otherRoom, startButton)
    .NotSaved()
    .NotInContent("for towns whose missions begin at an arrow");

}  // namespace

void KTCFireStationMissionChange::WhenLoaded() {
    if (auto left = LeftButton.GetTarget<KTClickableObject>()) Listen(left->OnPointerDown, &Self::HandleLeft);
    if (auto right = RightButton.GetTarget<KTClickableObject>()) Listen(right->OnPointerDown, &Self::HandleRight);
}

// The cast turns a negative number into a huge one, so a single comparison rejects both ends of
// the list. Without a matching picture the panel keeps its old one.
static void ShowAt(const RComponent& panel, const List<Ref<Sprite>>& pictures, int number) {
    auto screen = panel.GetTarget<SpriteRenderer>();
    if (screen && size_t(number) < pictures.size()) screen->SetSprite(pictures[number]);
}

void KTCFireStationMissionChange::ChangeMission(const RComponent& arrow, int by) {
    // The left arrow adds 3 instead of -1, because % keeps the sign of a negative number in C++.
    // From 0 it gives 3 % 4 = 3, and from 2 it gives 5 % 4 = 1.
    numerator = (numerator + by) % kMissions;
    ShowAt(PicturesRenderer, missions, numerator);
    if (arrow.target) PressArrow(arrow.target->transform);
}

// The first two children of an arrow may be its usual look and the pressed one. The sound of a tap is also a child.
void KTCFireStationMissionChange::PressArrow(const Transform* arrow) {
    auto looks = FirstChildren(arrow, 2);
    // The size is tested first, since looks[1] exists only with two children. An arrow without a
    // pressed look shrinks briefly instead.
    if (looks.size() < 2 || looks[1]->Get<KTAudioController>()) {
        Tween::PunchScale(arrow, {-0.25f, -0.25f, 0}, 0.3f);
        return;
    }
    ShowOnly(looks, 1);
    // The list is captured by value because this runs 0.2 seconds later, when the local one is
    // gone.
    pressed.Of(arrow).Begin(this, 0.2f, [looks] { ShowOnly(looks, 0); });
}

void KTCFireStationMissionChange::CallMission() {
    // From here on the arrows change only numerator, so leafing further doesn't alter the called
    // mission.
    garagePanelNumerator = numerator;
    ShowAt(GaragePanel, missionsGarage, garagePanelNumerator);
}

std::string KTCFireStationMissionChange::RoomName(int mission) const {
    return size_t(mission) < missionRooms.size() ? missionRooms[mission].RoomName : "";
}

void KTCFireStationStreetLights::Start() {
    if (click) Listen(click->OnPointerDown, &Self::HandleTap);
    // The count isn't among the described fields, so it is regained from the picture: a broken
    // lamp stays broken, and any other starts again with five taps.
    if (lightBroke && IsPictureShown(lightBroke->gameObject)) tapsLeft = 0;  // as in the saved room
}

void KTCFireStationStreetLights::HandleTap() {
    if (!tapsLeft) return;
    // This lowers tapsLeft, so the test below sees the new count. The fifth tap goes from 1 to 0
    // and continues to the breaking.
    ShowLamp(tapsLeft - 1);
    PlaySoundHere(onAndOffSound);
    if (tapsLeft) return;
    PlaySoundHere(brokenSound);
    particleInstantiate.Play();
}

void KTCFireStationStreetLights::ShowLamp(int left) {
    tapsLeft = left;
    // Any count above zero shows the light, so the first tap (5 to 4) lights the lamp, the next
    // three leave it lit, and mending with a count of 5 lights it too.
    if (lightOn) SetPictureShown(lightOn, tapsLeft);
    if (lightBroke) SetPictureShown(lightBroke, !tapsLeft);
}
