#include "behaviours/characters/away.h"
#include "behaviours/toolkit/free_place.h"
#include "core/objects/camera_manager.h"
#include "core/objects/room_navigator.h"

// Ways to other rooms, and what depends on the room that the player sees.
namespace {

// A tap moves the camera to another part of the room. The camera stays at its height, because nothing would bring it
// back.
class KTCVimble1CameraOnClick : public KTInteractive {
    COMPONENT(KTCVimble1CameraOnClick, KTInteractive)
    Vector2 goToPosition;  // relative to this object
    bool dropObjects = false;

    void OnPointerDown(Vector2) override {
        auto camera = KTCameraManager::Instance();
        if (dropObjects) camera->DropAllObjects();
        camera->SetCameraXPosition(WorldPosition().x + goToPosition.x);
    }
};
DESCRIBE(KTCVimble1CameraOnClick, goToPosition, dropObjects).NotSaved();

// An arrow to another room. Content can call it, too, without a finger.
class KTCVimble1RoomChanger : public KTRoomNavigator {
    COMPONENT(KTCVimble1RoomChanger, KTRoomNavigator)
    void ChangeRoomToGotoRoom() { ChangeRoom(true, false); }
};
DESCRIBE(KTCVimble1RoomChanger).NotSaved();
METHODS(KTCVimble1RoomChanger, ChangeRoomToGotoRoom);

// Takes the player to another room as soon as this object appears.
class KTCVimble1OnEnableRoomChange : public KTBehaviour {
    COMPONENT(KTCVimble1OnEnableRoomChange, KTBehaviour)
    RoomInformations onEnableRoom;
    float startLocation = KTCameraManager::kLastLocation;
    float delay = 0;

    void OnEnable() override { KTCameraManager::Instance()->GoToRoom(onEnableRoom, startLocation, delay); }
};
DESCRIBE(KTCVimble1OnEnableRoomChange, onEnableRoom, startLocation, delay).NotSaved();

// The end of a ride to another room. When this object appears, the person in the seat gets off in that room.
class RiderArrives : public KTBehaviour {
    COMPONENT(RiderArrives, KTBehaviour)
    Ref<KTSocket> seat;
    RoomInformations room;
    float arrive = 0;  // 0 to 1: from the room's left end to its right end

    void OnEnable() override {
        auto* station = KTGeneralGameManager::Instance()->ReturnReferencedRoom(room);
        auto rider = seat->FirstChild();
        if (!rider || !station || !station->room) return;
        if (IsAway(rider)) rider->Get<KTECharacterController>()->PullOutFromMenu();  // the camera has left already
        seat->Remove(rider);
        Vector2 stop(Lerp(station->leftLimit, station->rightLimit, arrive), 0.7f);
        rider->SetWorldPosition(FreePlace(rider.get(), stop, 1.4f));
        rider->BeginDrop();
    }
};
DESCRIBE(RiderArrives, seat, room, arrive).NotSaved();

// Shows its targets only while the player is in a certain room.
class KTCVimble1DisableByRoom : public KTBehaviour {
    COMPONENT(KTCVimble1DisableByRoom, KTBehaviour)
    RoomInformations room;
    List<Ref<GameObject>> targets;

    void WhenLoaded() override { Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged); }

  private:
    void HandleRoomChanged(RoomInformations* newRoom) {
        for (auto& target : targets) SetShown(target, newRoom->RoomName == room.RoomName);
    }
};
DESCRIBE(KTCVimble1DisableByRoom, room, targets).NotSaved();

}  // namespace
