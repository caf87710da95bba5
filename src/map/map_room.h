#pragma once
#include "core/basics/user_interface.h"
#include "core/game/general_game_manager.h"
#include "core/game/save_manager.h"
#include "map/app_places.h"

class TempFileHolder;

// The map of the family's apps, in a room of its own. A tap on an app's place draws the way there. Then a car drives
// along the way, and the other app opens.
class GPSMap : public KTBehaviour {
    COMPONENT(GPSMap, KTBehaviour)
    static inline Ref<GPSMap> instance;
    static constexpr auto kRoom = RoomInformations::kMap;
    static constexpr auto kSavedRoomFile = "GPS.roominfo";
    static constexpr float kRoomMiddle = 0.5f;
    static bool IsShown();

    Ref<GameObject> linePrefab;            // a piece of the way, drawn tiled, with its origin at the right end
    Ref<Transform> currentPin, targetPin;  // at this app's place, and at the chosen place
    Ref<KTClickableObject> exitButton, goButton;
    Ref<Transform> car;  // the small car on the map; its picture faces left
    float animationSpeed = 4;
    float lineWidth = 10, lineBonusHeight = 20;
    float belowMiddle = 0;  // how far below the view's middle this app's place comes into view
    Ref<AudioClip> routeCreateClip, exitClip, routeCreatedClip, carStartClip, carDrivingClip, arrivedToDestinationClip;

    // The room in which cars arrive: the second one in the list of rooms.
    static RoomInformations* ArrivalRoom();
    static bool IsArrivalRoom(const RoomInformations* room);
    static void GoToArrivalRoom();

    void UpdateGamesStatus();
    void PressedOnGame(GPSMapGame* game);
    void Navigate();
    void Back();
    void SetCarSprite(const Ref<Sprite>& sprite);

    void Awake() override;
    void Start() override;
    void OnDestroy() override { KTUserInterface::Show(disabledInterfaces); }  // a load replaces the map

  private:
    static KTSaveManager::CommonData& SharedProgress();  // of all apps
    void RoomChanged(RoomInformations* room);
    void UnFocused();
    void ShareMap(TempFileHolder& files);
    void CopyToOtherApps(const std::filesystem::path& savedRoom, TempFileHolder& files);
    void BeforeLoad();
    void AfterLoad();
    bool ShouldNotShowDayRewards() { return IsShown(); }

    void CreatePath(GPSMapGame* to);
    Ref<SpriteRenderer> AddPiece(const GPSPathPoint& from, const GPSPathPoint& to) const;
    Routine DrawPath();
    Routine MoveCar();
    Routine Recenter();
    float ShareOfPieceInFrame(size_t piece) const;  // how much of a piece is drawn or driven in a frame
    void ScrollTowards(Vector3 position);           // for one frame
    void PutCarAt(Vector3 position, size_t piece);  // turned like this piece of the way
    void PathCompleted();
    void CarArrived();
    void TakePassengersTo(const std::string& app);
    void CleanLastAnimationData();
    void EnableGoButton();
    void DisableGoButton();
    void ParkMarkers();

    Ref<GPSMapGame> activeGame;  // this app's place
    Ref<GPSMapGame> target;      // null while no way is shown
    List<Ref<GPSPathPoint>> route;
    List<Ref<SpriteRenderer>> pieces;  // one between each two points of the route
    RoutineHandle drawing, movingCar;
    Ref<KTAudioController> routeClip;
    OwnSound drivingSound;
    List<Ref<KTUserInterface>> disabledInterfaces;
};
