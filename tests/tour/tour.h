#pragma once
#include <gtest/gtest.h>

#include <set>

#include "core/game/camera_manager.h"
#include "core/game/room_navigator.h"
#include "core/game/rooms.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"

// The sample town, started as a player starts it, and played through its screen. Nothing is drawn unless somebody takes
// a picture.
class Tour : public testing::Test {
  protected:
    static constexpr Vector2Int kPhone{1280, 720}, kTablet{1024, 768};

    void SetUp() override { Open(Scene::NameOf(0)); }
    void Open(const std::string& scene);  // until the first room can be touched; today's present has been taken

    // ---- rooms
    static std::string Room() { return KTCameraManager::Instance()->CurrentRoom()->RoomName; }
    static bool IsHere(const KTRoomNavigator* arrow);    // some come along with the camera
    static void GoTo(const std::string& room, float x);  // the camera alone: that part of the world comes into view
    static void Show(const Component* thing);            // with its room; whoever waits in the menu strip comes back
    static void TakePicture(const std::string& name, Vector2Int screen);

    // ---- fingers; places are those of the world, as far as the camera can see them
    static void Press(Vector2 place, int finger = 0);
    static void Move(Vector2 to, int frames, int finger = 0);
    static void Release(int finger = 0);
    static Vector2 Finger(int finger = 0);  // where it is
    // Where a finger can take it, now that it is in view; none when something else lies over all of it.
    static std::optional<Vector2> Reach(IRequireOrderAndLayerUpdate* thing);
    static void Tap(Vector2 place);
    static Vector2 Middle(KTDraggableObject* thing);  // with what it looks for regions under it
    static void Settle(KTDraggableObject* thing);     // waits until it lies still, but not for ever

    // ---- what is wrong with the town; each fault is told once, with what was done before it
    void Check(const std::string& done);
    void CheckLog(const std::string& done);

  private:
    void Tell(const std::string& fault, const std::string& done);
    std::set<std::string> told;
    LogCapture log;
};

// Or in a taxi, or where people are made; from there AwaitTown leads home.
bool IsInTown();
void AwaitTown();

// Where it stands, or the place that is kept for it while it waits in the menu strip, alone or with its person.
const Transform* PlaceOf(const Component* thing);
std::string RoomOf(const Component* thing);  // where that is; "" for who belongs to the strip, or to a car that is away

// Whatever stands where nothing may stand, or is held by nobody's hand.
std::vector<std::string> FaultsOfTown();

std::string Where(Vector2 place);
