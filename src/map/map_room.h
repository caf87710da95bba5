#pragma once
#include "core/game/user_interface.h"
#include "map/places.h"

struct RoomInformations;
class TempFileHolder;

// The room named "GPS": a map of the family's apps. A tap on a place draws the way there, and a car drives along it,
// into the other app.
class GPSMap : public KTBehaviour {
    COMPONENT(GPSMap, KTBehaviour)
    static inline Ref<GPSMap> instance;
    static constexpr auto kRoom = "GPS";
    static bool IsShown();

    Ref<GameObject> linePrefab;            // a piece of the way, drawn tiled; it hangs on its right end
    Ref<Transform> currentPin, targetPin;  // where this app is, and where it goes
    Ref<KTClickableObject> exitButton, goButton;
    Ref<Transform> car;  // on the map; it faces left
    float animationSpeed = 4;
    float lineWidth = 10, lineBonusHeight = 20;
    Ref<AudioClip> routeCreateClip, exitClip, routeCreatedClip, carStartClip, carDrivingClip, arrivedToDestinationClip;

    // The room in which cars arrive: the second of the table.
    static RoomInformations* ArrivalRoom();
    static void GoToArrivalRoom();

    void UpdateGamesStatus();
    void PressedOnGame(GPSMapGame* game);
    void Navigate(Object* sender = nullptr, Vector2 position = {});
    void Back(Object* sender = nullptr, Vector2 position = {});
    void SetCarSprite(const Ref<Sprite>& sprite);

    void Awake() override;
    void Start() override;
    void OnDestroy() override { KTUserInterface::Show(disabledInterfaces); }  // a load makes it anew

  private:
    void RoomChanged(RoomInformations* room);
    void UnFocused(Object* sender);
    void AfterSave(TempFileHolder& files);
    void BeforeLoad();
    void AfterLoad();
    bool ShouldNotShowDayRewards() { return IsShown(); }

    void CreatePath(GPSMapGame* to);
    Routine DrawPath();
    Routine MoveCar();
    Routine Recenter();
    float Speed(size_t piece) const;  // of a piece, a second
    void PathCompleted();
    void Arrived();
    void CleanLastAnimationData();
    void ParkMarkers();

    Ref<GPSMapGame> activeGame;  // this app's place
    Ref<GPSMapGame> target;      // null while no way is shown
    std::vector<Ref<GPSPathPoint>> route;
    std::vector<Ref<SpriteRenderer>> pieces;  // one between each two points of it
    RoutineHandle drawing, movingCar;
    Ref<KTAudioController> routeClip;
    OwnSound drivingSound;
    std::vector<Ref<KTUserInterface>> disabledInterfaces;
};
