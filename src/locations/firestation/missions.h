#pragma once
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/work.h"
#include "core/game/general_game_manager.h"
#include "core/script.h"

enum Mission { Casualty, BurningHouse, LostPet, HelicopterFlight, kMissions };

// The picture panel on which a mission is chosen, with an arrow to each side.
class KTCFireStationMissionChange : public KTInteractive {
    COMPONENT(KTCFireStationMissionChange, KTInteractive)
    RComponent LeftButton, RightButton, PicturesRenderer;
    List<Ref<Sprite>> missions, missionsGarage;  // one for each Mission
    List<RoomInformations> missionRooms;
    int numerator = 0;             // the mission that is chosen
    RComponent GaragePanel;        // the panel in the garage, which shows the called mission
    int garagePanelNumerator = 0;  // the mission that was called

    void CallMission();                       // calls the chosen one
    std::string RoomName(int mission) const;  // of the room where this mission begins
    bool IsFlight(int mission) const { return RoomName(mission) == "Helipad"; }

    void WhenLoaded() override;

  private:
    void HandleLeft() { ChangeMission(LeftButton, kMissions - 1); }
    void HandleRight() { ChangeMission(RightButton, 1); }
    void ChangeMission(const RComponent& arrow, int by);
    void PressArrow(const Transform* arrow);
    TimedWorks pressed;  // arrows
};

// A street lamp. A tap lights it, and the fifth tap breaks it.
class KTCFireStationStreetLights : public KTBehaviour {
    COMPONENT(KTCFireStationStreetLights, KTBehaviour)
    Ref<SpriteRenderer> lightOn, lightBroke;
    Ref<KTClickableObject> click;
    Ref<AudioClip> onAndOffSound, brokenSound;
    Effect particleInstantiate;

    void WorkingAgain() { ShowLamp(kTaps); }

    void Start() override;

  private:
    static constexpr int kTaps = 5;
    void HandleTap();
    void ShowLamp(int left);
    int tapsLeft = kTaps;  // until the lamp breaks
};

// All lamps of a street, which are mended before a mission.
class KTCMissionLamps : public KTBehaviour {
    COMPONENT(KTCMissionLamps, KTBehaviour)
    void SetLamps() {
        for (auto* lamp : gameObject->AllWithin<KTCFireStationStreetLights>()) lamp->WorkingAgain();
    }
};
