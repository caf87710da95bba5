#pragma once
#include "tour/tour.h"
#include "wait_until.h"

class KTECharacterController;

// A test that plays in one room with a finger, as a child does:
//
//     struct LampTest : Visit {};
//
//     TEST_F(LampTest, IsSwitchedByATap) {
//         Open(R"({"use": "Switch", "name": "Lamp", "at": [0, 2], "picture": "street/street_lamp"})");
//         Touch("Lamp");
//         EXPECT_TRUE(IsThere("Lamp/On"));
//     }
//
// A path names an object in the room, or begins with the name of another room. An error in the log fails the test.
class Visit : public Tour {
  protected:
    void SetUp() override {}
    // True: the town is saved and opened again before the test, to find faults that only a restart shows. The tour
    // plays the first day instead, and with TOWN_FIRST_DAY=1 ./test all tests do.
    bool isSecondDay = !getenv("TOWN_FIRST_DAY");
    // Opens a town with this room and the others. It begins in the first room, where cars arrive, too. Things in JSON,
    // "{…}, {…}", get a small room of their own.
    void Open(const std::string& roomOrThings, const std::vector<std::string>& others = {});
    // The same with a list of rooms that contains the first one.
    void OpenFirst(const std::string& first, std::vector<std::string> rooms);
    void OpenRooms(const std::vector<std::string>& rooms);  // also opens the rooms that their arrows and things need
    static std::vector<std::string> RoomsOf(const std::string& place);
    void OpenAgain();  // saves all and starts the app again: pointers from before are gone
    void TearDown() override { CheckLog("the test"); }

    static GameObject* At(const std::string& path);
    template <class T>
    static Ref<T> At(const std::string& path) {
        auto component = At(path)->Get<T>();
        if (!component) throw std::runtime_error(path + " has no " + TypeOf<T>().name);
        return component;
    }

    static bool IsThere(const std::string& path);            // the thing exists, and is switched on
    static std::string PictureOf(const std::string& path);   // the name of its picture; "" while that is hidden
    static std::string ShownChild(const std::string& path);  // the name of its one child that is switched on
    static std::string TextOf(const std::string& path);      // the text on a display
    // The one thing of this name, wherever it is in the town. Throws if there is none, or more than one.
    static KTDraggableObject* FindThing(const std::string& name);
    static std::string PathOf(const std::string& name) { return FindThing(name)->gameObject->Path(); }
    static Vector2 Place(const std::string& path);    // where the thing stands
    static Vector2 Middle(const std::string& path);   // of the area that a finger touches
    static Vector2 OnFloor(float x, float y = 0.6f);  // measured from the middle of the room's floor

    // For stories in which time itself matters. WaitUntil(condition, seconds) waits for something to happen.
    static void Wait(float seconds) { Frame::Advance(int(seconds * 30)); }
    // Wait until IsThere(path), or until it isn't any more. The test fails when that takes longer than these seconds.
    static void WaitUntilThere(const std::string& path, float seconds, const char* file = __builtin_FILE(),
                               int line = __builtin_LINE());
    static void WaitUntilGone(const std::string& path, float seconds, const char* file = __builtin_FILE(),
                              int line = __builtin_LINE());

    static void Touch(const std::string& path, float seconds = 0.07f);
    static void Touch(Vector2 place, float seconds = 0.07f);
    static void TapWidget(const std::string& path);  // taps a button of the interface
    static void AnswerGrownUps();                    // gives the right answers to their question
    static void BuyGift();                           // with hearts, of which there must be enough
    static bool CanTouch(const std::string& path);   // it isn't locked just now

    // Picks the thing up. grip: where the finger holds it, measured from the thing's place; null if that doesn't
    // matter.
    static Ref<KTDraggableObject> Take(const std::string& path, std::optional<Vector2> grip = {});
    static void CarryTo(Vector2 place);             // moves the held thing to this place
    static void CarryTo(const std::string& where);  // onto a surface, or into anything else: "Boy/Pictures/Left hand"
    static void Drop();                             // lets the held thing go, and waits until it lies
    template <class T>
    static void Put(const std::string& path, const T& where) {
        Take(path);
        CarryTo(where);
        Drop();
    }

    static void GoThrough(const std::string& arrow, const std::string& room);  // with the held thing, to that room

    // Hides the person for a moment, as on a narrow screen when the room slides on, or shows them again.
    static void SlideOutOfView(const Ref<KTECharacterController>& person);
    static void SlideIntoView(const Ref<KTECharacterController>& person);

    static void PutNext(const std::string& stock, Vector2 place);  // carries a box's or a stack's next thing there

  private:
    static Vector2 BringIntoReach(const std::string& path);
    static std::string inRoom;  // the beginning of each path in the room, like "Kitchen/"
    static Ref<KTDraggableObject> held;
};
