#pragma once
#include "tour/tour.h"

// One room, played with a finger as a child finds out what its things do:
//
//     struct LampTest : Visit {};
//
//     TEST_F(LampTest, IsSwitchedByATap) {
//         Open(R"({"use": "Switch", "name": "Lamp", "at": [0, 2], "picture": "street/street_lamp"})");
//         Touch("Lamp");
//         EXPECT_TRUE(IsThere("Lamp/On"));
//     }
//
// A path begins in the room, or with the name of another one. A complaint in the log fails the test.
class Visit : public Tour {
  protected:
    void SetUp() override {}
    // Stories begin in a town that was closed and opened once: what a restart breaks is broken on every day but the
    // first, and the first is played by the tour. TOWN_FIRST_DAY=1 ./test tells them on the first one.
    bool isSecondDay = !getenv("TOWN_FIRST_DAY");
    // Rooms of the town, which begins in the first of them, where cars arrive, too; or a small room in which these
    // things stand.
    void Open(const std::string& roomOrThings, const std::vector<std::string>& others = {});
    void OpenRooms(const std::vector<std::string>& rooms);  // and others that their arrows and things need
    static std::vector<std::string> RoomsOf(const std::string& place);
    void OpenAgain();  // all is saved, and the app starts anew: what was found before is gone
    void TearDown() override { CheckLog("the test"); }

    static GameObject* At(const std::string& path);
    template <class T>
    static Ref<T> At(const std::string& path) {
        auto found = At(path)->Get<T>();
        if (!found) throw std::runtime_error(path + " has no " + TypeOf<T>().name);
        return found;
    }
    static bool IsThere(const std::string& path);       // and switched on
    static std::string Seen(const std::string& path);   // the name of its picture; "" while that is hidden
    static std::string Shown(const std::string& path);  // the name of its one child that is switched on
    static Vector2 Place(const std::string& path);      // where it stands
    static Vector2 Middle(const std::string& path);     // of what a finger touches
    static void Wait(float seconds) { Frame::Advance(int(seconds * 30)); }

    static void Touch(const std::string& path, float seconds = 0.07f);
    static void Touch(Vector2 place, float seconds = 0.07f);
    static void TapWidget(const std::string& path);  // of the interface
    static void AnswerGrownUps();                    // their question, rightly
    static bool CanTouch(const std::string& path);   // it isn't locked just now

    // Picks it up, by a point so far from where it stands if it matters which.
    static Ref<KTDraggableObject> Take(const std::string& path, std::optional<Vector2> grip = {});
    static void CarryTo(Vector2 place);             // so that it would stand there
    static void CarryTo(const std::string& where);  // onto a surface, into anything else
    static void Drop();                             // and waits until it lies
    template <class T>
    static void Put(const std::string& path, const T& where) {
        Take(path);
        CarryTo(where);
        Drop();
    }
    static void PutNext(const std::string& stock, Vector2 place);  // what a box or a stack gives out when it is touched

  private:
    static Vector2 Reachable(const std::string& path);
    static std::string inRoom;  // what stands before a path
    static Ref<KTDraggableObject> held;
};
