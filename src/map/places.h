#pragma once
#include <optional>

#include "core/objects/interactive.h"
#include "map/path_finder.h"
#include "shell/map_data.h"

// The apps of the family on this device.
struct GPSAppHandler {
    static void GetInstalledApplications();  // looks again
    static bool CheckIfGameIsInstalled(const std::string& package);
    static bool OpenApplication(const std::string& package);
    static void GoTo(const std::string& package);  // all is saved first; if no other app comes, the child plays on here
};

// A place of the map, which stands for one of the family's apps.
class GPSMapGame : public KTBehaviour {
    COMPONENT(GPSMapGame, KTBehaviour)

    Event<GPSMapGame*> onPressed;
    std::string androidIdentifier, iosIdentifier;
    std::string gameName;  // as the map data calls it
    Ref<KTClickableObject> button;
    Ref<GameObject> textGameObject;  // its label
    Ref<GPSPathPoint> closestPoint;  // found when it isn't given

    Ref<GPSPathPoint> ClosestPoint();
    bool IsThisGame() const;
    bool IsGameInstalled() const { return IsThisGame() || GPSAppHandler::CheckIfGameIsInstalled(androidIdentifier); }
    bool IsGameLaunched() const;  // a store offers it
    void ShowText(bool shown);
    void GoToThisGame();  // starts it, or asks a grown-up for the store

    void Start() override;

  private:
    const MapDataItem* Record() const;
    void ClickedOnButton(Object* sender, Vector2 position);
};

// Stands for an app that comes in two editions, and presses the place of the right one.
class GPSMapGameHandler : public KTBehaviour {
    COMPONENT(GPSMapGameHandler, KTBehaviour)
    Ref<KTClickableObject> gameButton;
    Ref<GPSMapGame> paidGame, freeGame, huaweiGame;

    void Start() override;

  private:
    void HandleGameButtonOnPointerDown(Object* sender, Vector2 position);
};

// What a finger scrolls; its ends never come into the view.
class GPSMapSlider : public KTInteractive {
    COMPONENT(GPSMapSlider, KTInteractive)
    Bounds _bounds;                // the window
    Ref<Transform> localBoundsTo;  // with which it moves
    Vector2 contentSize;
    Ref<Transform> content;

    Bounds View() const;
    void TryToMove(Vector2 position);
    // Moves on so that a place comes near the middle; part: of the way that is missing.
    void Follow(Vector2 place, float part = 1);

    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerHold(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void Update() override;

  private:
    Vector2 lastPosition, delta;
    bool pointerDown = false;
    bool isOtherFinger = false;  // that leads from now on
    int heldFrame = 0;
};
