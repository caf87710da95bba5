#pragma once
#include "behaviours/generic/effect.h"
#include "core/game/general_game_manager.h"
#include "core/script.h"

enum Mission { Casualty, BurningHouse, LostPet, HelicopterFlight, kMissions };

// The picture panel on which a mission is chosen, with an arrow to each side.
class KTCFireStationMissionChange : public KTInteractive {
    COMPONENT(KTCFireStationMissionChange, KTInteractive)
    RComponent LeftButton, RightButton, PicturesRenderer;
    std::vector<Ref<Sprite>> missions, missionsGarage;  // by mission
    std::vector<RoomInformations> missionRooms;
    int numerator = 0;             // the mission that is chosen
    RComponent GaragePanel;        // a picture, too
    int garagePanelNumerator = 0;  // the mission that was called

    void Call();                          // the chosen one
    const std::string& RoomName() const;  // where it begins

    void WhenLoaded() override;

  private:
    void HandleLeft() { Step(LeftButton, kMissions - 1); }
    void HandleRight() { Step(RightButton, 1); }
    void Step(const RComponent& arrow, int by);
    void Show();
};

// A lamp in the street. It lights up with every tap, and the last one breaks it.
class KTCFireStationStreetLights : public KTBehaviour {
    COMPONENT(KTCFireStationStreetLights, KTBehaviour)
    Ref<SpriteRenderer> lightOn, lightBroke;
    Ref<KTClickableObject> click;
    Ref<AudioClip> onAndOffSound, brokenSound;
    Effect particleInstantiate;

    void WorkingAgain() { Show(kTaps); }

    void Start() override;

  private:
    static constexpr int kTaps = 5;
    void HandleTap();
    void Show(int left);
    int taps = kTaps;  // that it stands
};

// All lamps of a street, which are mended before a mission.
class KTCMissionLamps : public KTBehaviour {
    COMPONENT(KTCMissionLamps, KTBehaviour)
    void SetLamps() {
        for (auto* lamp : gameObject->AllBelow<KTCFireStationStreetLights>()) lamp->WorkingAgain();
    }
};
