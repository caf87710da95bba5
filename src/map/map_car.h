#pragma once
#include <map>

#include "behaviours/characters/character.h"
#include "core/objects/socket.h"

class KTEClickObjectAnimation;
class KTEInstrument;
class Material;
struct RoomInformations;

// A car with seats that drives from app to app. All apps have every car in their map room, but a car is in view only in
// the app where it is, parked in the arrival room. Its passengers travel as other people do, and find their seats
// again.
class GPSMapCar : public KTBehaviour {
    COMPONENT(GPSMapCar, KTBehaviour)

    struct SocketData {
        RECORD(SocketData)
        int socket = 0;     // index of the seat
        int character = 0;  // the passenger's number in all apps
    };
    List<SocketData> socketData;      // who sits where, while the car is saved
    Ref<Sprite> mapSprite, uiSprite;  // the car's picture on the map, and on its button
    float carSpeed = 4;               // units a second
    std::string lastGame;             // the app where the car is
    float lastGamePosition = 0;       // x in the world; 0: the middle of the arrival room
    std::string targetFrontGame;      // the app to which the car is on its way
    List<Ref<Transform>> wheels;
    float rollSpeed = 30;                                 // of the wheels, degrees a second
    List<Ref<KTEClickObjectAnimation>> objectAnimations;  // doors, which close before the car drives
    Ref<AudioClip> entering, idle, leaving;
    Ref<Material> maskedMaterial;  // of passengers: shows them only in the windows
    List<Ref<KTSocket>> shelves;   // its sockets for things; all others are seats

    Event<bool> onVisibleChanged;  // true: the car has arrived; false: it leaves

    bool IsVisible() const { return isVisible; }
    bool IsLeaving() const { return bool(hiding); }
    void ShowCar(List<Ref<GPSMapCar>> wait = {});  // drives in, after the cars in `wait` have left
    void HideCar();                                // drives out
    void HideInstantly();
    void HideOtherVisibleCars();
    List<Ref<GPSMapCar>> OtherVisibleCars() const;
    void WaitEnter();  // drives in when the player enters the arrival room next

    void Awake() override;
    void Start() override;

  private:
    // What the car has changed about a passenger, to undo it when the passenger gets out.
    struct Passenger {
        List<std::pair<Ref<SpriteRenderer>, Ref<Material>>> materials;
        List<std::pair<Ref<KTDraggableObject>, Vector2>> held;  // hidden things, and where they were
        List<Ref<KTEInstrument>> instruments;                   // these are silent in the car
    };

    void ParkWhereItWas();
    float Width() const;
    bool IsInArrivalRoom() const;
    Routine YStart();
    Routine SeatPassengers();
    Routine Show(bool reposition, List<Ref<GPSMapCar>> wait);
    Routine Hide();
    Routine ComeFromOtherGame();
    bool DriveTowards(float x);  // drives for one frame; false when the car is there
    void CloseDoors();
    void Vanish();

    bool ShouldIgnoreDraggable(KTDraggableObject* thing);
    bool IsForSeat(KTDraggableObject* thing);
    void SocketReceivedObject(KTDraggableObject* thing);
    void SocketRemovedObject(KTDraggableObject* thing);
    void HandlePassengerChanged();
    void CharacterEnterMenu(KTDraggableObject* thing) { SocketRemovedObject(thing); }
    void CharacterExitMenu(KTDraggableObject* thing) { SocketReceivedObject(thing); }
    void SetupCharacterInCar(KTECharacterController* character);
    void SetupCharacterOutOfCar(KTECharacterController* character);
    Routine SilenceInstruments(Ref<KTECharacterController> character);

    void BeforeSave() override;
    void BeforeLoad();
    void AfterLoad();
    void ReassignCharactersToSockets();
    void ShowInFront(RoomInformations* room);

    List<Ref<KTSocket>> sockets;
    std::map<KTECharacterController*, Passenger> passengers;
    RoutineHandle showing, hiding;
    OwnSound enterSound, leaveSound, idleSound;
    bool isVisible = false, isParked = false;
    bool arePassengersNoted = true;  // socketData names the passengers, until they sit in the car again
};
