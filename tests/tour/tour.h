#pragma once
#include <gtest/gtest.h>

#include <set>

#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/room_navigator.h"
#include "core/objects/socket.h"

// A test that starts the sample town as a player does, and plays it with fingers on the screen. Nothing is drawn until
// a test takes a picture.
class Tour : public testing::Test {
  protected:
    static constexpr Vector2Int kPhone{1280, 720}, kTablet{1024, 768};

    void SetUp() override { Open(Scene::NameOf(0)); }
    void Open(const std::string& scene);  // returns when the first room can be touched, with today's present taken

    // ---- rooms
    static std::string Room() { return KTCameraManager::Instance()->CurrentRoom()->RoomName; }
    static bool IsHere(const KTRoomNavigator* arrow);    // in this room, or an arrow that moves with the camera
    static void GoTo(const std::string& room, float x);  // moves only the camera, so that x is in view
    static void Show(const Component* thing);            // moves the camera there; people leave the menu strip
    static void TakePicture(const std::string& name, Vector2Int screen);

    // ---- fingers; places are in world units, and must be in the camera's view
    static void Press(Vector2 place, int finger = 0);
    static void Move(Vector2 to, int frames, int finger = 0);
    static void Release(int finger = 0);
    static Vector2 Finger(int finger = 0);  // its place; throws when it doesn't touch the screen
    // Where a finger can touch the thing, which must be in view; none when something else covers all of it.
    static std::optional<Vector2> TouchPlaceOf(IRequireOrderAndLayerUpdate* thing);
    static void Tap(Vector2 place);
    static Vector2 Middle(KTDraggableObject* thing);       // of the box that finds the regions below the thing
    static void WaitUntilStill(KTDraggableObject* thing);  // waits until the thing lies still, at most six seconds

    // ---- the app
    static void UseAnotherApp();  // for a moment: the town pauses, and is saved
    static void CloseApp();       // saves the town; Open starts it again

    // ---- faults of the town; each is reported once, together with what was done before it
    void Check(const std::string& done);
    void CheckLog(const std::string& done);
    bool asksOnlyToGoOn = false;  // true: whatever happens is no fault, as long as the program goes on

  private:
    void ReportFault(const std::string& fault, const std::string& done);
    std::set<std::string> reportedFaults;
    LogCapture log;
};

// False during a taxi ride, and where people are made. AwaitTown returns to the town from there.
bool IsInTown();
void AwaitTown();

// The thing itself, or the place that is kept for it while it waits in the menu strip, alone or with its person.
const Transform* PlaceOf(const Component* thing);
std::string RoomOf(const Component* thing);  // "" for people who belong to the strip, or to a car that is away

// Describes all things that stand where nothing may stand, or whose socket doesn't know of them.
std::vector<std::string> FaultsOfTown();

std::string DescribePlace(Vector2 place);
