#pragma once
#include <optional>

#include "core/objects/interactive.h"
#include "map/path_finder.h"
#include "shell/map_data.h"

// The apps of the family on this device.
struct GPSAppHandler {
    static void GetInstalledApplications();  // updates the list of installed apps
    static bool CheckIfGameIsInstalled(const std::string& package);
    static bool OpenApplication(const std::string& package);
    static void SaveAndOpenApp(const std::string& package);  // if no app opens, play goes on here
};

// The place of one of the family's apps on the map.
class GPSMapGame : public KTBehaviour {
    COMPONENT(GPSMapGame, KTBehaviour)

    Event<GPSMapGame*> onPressed;
    std::string androidIdentifier;
    std::string gameName;  // the app's name in the map data
    Ref<KTClickableObject> button;
    Ref<GameObject> textGameObject;  // its label
    Ref<GPSPathPoint> closestPoint;  // unless content gives it, the nearest one is found

    Ref<GPSPathPoint> ClosestPoint();
    bool IsThisGame() const;
    bool IsGameInstalled() const { return IsThisGame() || GPSAppHandler::CheckIfGameIsInstalled(androidIdentifier); }
    bool IsGameLaunched() const;  // whether a store offers the app
    void SetTextVisible(bool visible);
    void GoToThisGame();  // starts the app, or asks a grown-up to open the store

    void Start() override;

  private:
    const MapDataItem* FindMapData() const;
    void ClickedOnButton();
};

// The button of an app that comes in two editions. It presses the place of the edition that is installed or offered.
class GPSMapGameHandler : public KTBehaviour {
    COMPONENT(GPSMapGameHandler, KTBehaviour)
    Ref<KTClickableObject> gameButton;
    Ref<GPSMapGame> paidGame, freeGame;

    void Start() override;

  private:
    void HandleGameButtonOnPointerDown();
};
