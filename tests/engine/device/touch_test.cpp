/*
 * Checks how presses, moves and releases become touches that a game reads once per frame. The
 * first tests call Input directly; those with a window push SDL events, which
 * Device::ReadWindowEvents hands on. In both cases nothing shows in Input::Touches before the next
 * Frame::Advance, which NextFrameTells does before it writes the touches down. Places are in
 * pixels from the lower left, while SDL counts from the top.
 */
#include "engine/device/touch.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/device/device.h"
#include "engine/scene/frame.h"

namespace {

// Everything that the next frame tells, as in "0 began 10,20; 1 moved 5,5".
std::string NextFrameTells() {
    // The phase serves as the index, so these words must stand in the order of the enum's values.
    static const char* const kPhases[] = {"began", "moved", "stationary", "ended", "cancelled"};
    Frame::Advance();
    std::string all;
    for (auto& touch : Input::Touches())
        all += (all.empty() ? "" : "; ") + std::to_string(touch.fingerId) + " " + kPhases[int(touch.phase)] + " " +
               std::to_string(std::lround(touch.position.x)) + "," + std::to_string(std::lround(touch.position.y));
    return all;
}

TEST(TouchTest, APressAndAReleaseWithinOneFrameAreSpreadOut) {
    // All four calls come before the first frame. A finger shows one phase per frame, so they are
    // told one after another, and the second press waits until the first touch has ended.
    Input::Press(0, {10, 20});
    Input::Move(0, {60, 20});
    Input::Release(0);
    Input::Press(0, {5, 5});  // the finger is down again at once
    EXPECT_EQ(NextFrameTells(), "0 began 10,20");
    EXPECT_EQ(NextFrameTells(), "0 moved 60,20");
    // From x = 10 to x = 60 within one frame.
    EXPECT_EQ(Input::Touches()[0].delta, Vector2(50, 0));
    EXPECT_EQ(NextFrameTells(), "0 ended 60,20");
    EXPECT_EQ(NextFrameTells(), "0 began 5,5");
    EXPECT_EQ(NextFrameTells(), "0 stationary 5,5");
    // A press of a finger that is already down first cancels the old touch at its last place, 5,5.
    // The new one begins a frame later, so a game never sees two beginnings in a row.
    Input::Press(0, {7, 7});  // the release of the first touch got lost
    EXPECT_EQ(NextFrameTells(), "0 cancelled 5,5");
    EXPECT_EQ(NextFrameTells(), "0 began 7,7");
}

TEST(TouchTest, OfTapsThatComeTooFastTheLastTwoCount) {
    for (int tap = 1; tap <= 20; ++tap) {
        Input::Press(0, {float(tap), 0});
        Input::Release(0);
        // Only the first tap gets a frame. The other 19 pile up before the next one, and of these
        // just taps 19 and 20 are told.
        if (tap == 1) EXPECT_EQ(NextFrameTells(), "0 began 1,0");
    }
    EXPECT_EQ(NextFrameTells(), "0 ended 1,0");  // what was reported also ends
    EXPECT_EQ(NextFrameTells(), "0 began 19,0");
    EXPECT_EQ(NextFrameTells(), "0 ended 19,0");
    EXPECT_EQ(NextFrameTells(), "0 began 20,0");
    EXPECT_EQ(NextFrameTells(), "0 ended 20,0");
    EXPECT_EQ(NextFrameTells(), "");
}

TEST(TouchTest, IgnoresTremblingButNoPixelOfADrag) {
    Input::Press(0, {100, 100});
    Frame::Advance();
    // About 2.2 pixels from the press is still trembling, and the reported place stays where it
    // was.
    Input::Move(0, {102, 101});
    EXPECT_EQ(NextFrameTells(), "0 stationary 100,100");
    Input::Move(0, {110, 100});
    EXPECT_EQ(NextFrameTells(), "0 moved 110,100");
    // Once the finger has started to drag, a single pixel counts.
    Input::Move(0, {109, 100});
    EXPECT_EQ(NextFrameTells(), "0 moved 109,100");
    EXPECT_EQ(NextFrameTells(), "0 stationary 109,100");
    EXPECT_NEAR(Input::Touches()[0].deltaTime, Time::kFrame, 1e-5f);
}

// A window that nobody sees. SDL's own events tell it what happens.
struct WindowTest : testing::Test {
    SDL_Window* window = nullptr;

    void SetUp() override {
        if (SDL_Init(SDL_INIT_VIDEO) != 0) GTEST_SKIP() << "SDL has no video driver here: " << SDL_GetError();
        window = SDL_CreateWindow("test", 0, 0, 400, 300, 0);
        ASSERT_TRUE(window) << SDL_GetError();
        // Opening a window queues events of its own, such as a change of focus. They would mix
        // with those a test pushes.
        SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
    }

    void TearDown() override {
        if (window) SDL_DestroyWindow(window);
    }

    // SDL also makes mouse events out of touches and marks them with SDL_TOUCH_MOUSEID as `which`.
    void Mouse(Uint32 type, int x, int y, Uint32 which = 0) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_MOUSEMOTION)
            event.motion = {type, 0, SDL_GetWindowID(window), which, 0, x, y, 0, 0};
        else
            event.button = {type, 0, SDL_GetWindowID(window), which, SDL_BUTTON_LEFT, 0, 1, 0, x, y};
        SDL_PushEvent(&event);
    }

    // SDL gives fingers as fractions of the window: 0.5, 0.25 is 200, 75 from the top left of 400
    // by 300 pixels, and so 200, 225 from the bottom.
    void Finger(Uint32 type, SDL_FingerID id, float x, float y) {
        SDL_Event event{};
        event.tfinger = {type, 0, 1, id, x, y, 0, 0, 1, SDL_GetWindowID(window)};
        SDL_PushEvent(&event);
    }

    void Window(Uint8 what) {
        SDL_Event event{};
        event.window = {SDL_WINDOWEVENT, 0, SDL_GetWindowID(window), what, 0, 0, 0, 0, 0};
        SDL_PushEvent(&event);
    }
};

TEST_F(WindowTest, AMouseAndSeveralFingersTouch) {
    Mouse(SDL_MOUSEMOTION, 1, 1);  // a mouse without a pressed button touches nothing
    Finger(SDL_FINGERDOWN, 7001, 0.5f, 0.25f);
    // SDL's echo of the finger above, at the same place. If it counted, one finger would make two
    // touches.
    Mouse(SDL_MOUSEBUTTONDOWN, 200, 75, SDL_TOUCH_MOUSEID);
    Mouse(SDL_MOUSEBUTTONDOWN, 100, 200);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "0 began 200,225; 1 began 100,100");
    Finger(SDL_FINGERUP, 7001, 0.5f, 0.25f);
    Mouse(SDL_MOUSEMOTION, 150, 200);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "0 ended 200,225; 1 moved 150,100");
    // SDL's ids are mapped to small numbers. 0 became free when the first finger ended, so this
    // one gets it, though it is listed after the older touch 1.
    Finger(SDL_FINGERDOWN, 7002, 0, 1);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "1 stationary 150,100; 0 began 0,0");
    Window(SDL_WINDOWEVENT_FOCUS_LOST);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "1 cancelled 150,100; 0 cancelled 0,0");
}

// Runs in program_test.cpp, which has such a window.
TEST_F(WindowTest, OnX11AClickTakesNoFingersAway) {
    if (SDL_GetCurrentVideoDriver() != std::string_view("x11")) GTEST_SKIP();
    Finger(SDL_FINGERDOWN, 7001, 0.5f, 0.25f);
    Device::ReadWindowEvents();
    // A real click by the X server, as pushed events would not change what SDL_GetMouseState
    // tells. The window was opened at 0,0, so this point of the screen lies within it.
    ASSERT_EQ(system("xdotool mousemove 100 200 mousedown 1"), 0);
    auto isMouseDown = [] { return SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK; };
    // Tries for up to 100 times 100 ms, because the click arrives some time after xdotool has
    // returned.
    for (int tenths = 100; tenths > 0 && !isMouseDown(); --tenths, SDL_Delay(100)) Device::ReadWindowEvents();
    EXPECT_TRUE(isMouseDown());
    EXPECT_FALSE(SDL_GetWindowFlags(window) & SDL_WINDOW_MOUSE_CAPTURE) << "X11 reports no fingers then";
}

// The picture that follows long work is the first that a finger can answer.
TEST_F(WindowTest, TouchesDuringLongWorkDoNotCount) {
    Finger(SDL_FINGERDOWN, 7001, 0.5f, 0.25f);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "0 began 200,225");
    Input::CancelAll();
    // This finger comes down after CancelAll but before the next frame, so it belongs to the long
    // work and must not begin a touch.
    Finger(SDL_FINGERDOWN, 7002, 0.25f, 0.25f);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "0 cancelled 200,225");
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "");
    // Motion of an ignored finger must not bring it to life. Only the new press below counts, and
    // it gets number 0.
    for (int finger : {7001, 7002}) Finger(SDL_FINGERMOTION, finger, 0.5f, 0.5f);  // both still rest there
    Finger(SDL_FINGERDOWN, 7003, 0, 1);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "0 began 0,0");
    // The release of an ignored finger must not end the touch that now has the number this finger
    // once had.
    Finger(SDL_FINGERUP, 7001, 0.5f, 0.5f);
    Device::ReadWindowEvents();
    EXPECT_EQ(NextFrameTells(), "0 stationary 0,0");
}

TEST_F(WindowTest, KeysCountInOneFrameMinimizingPausesAndClosingQuits) {
    SDL_Event key{.key = {.type = SDL_KEYDOWN}};
    key.key.keysym.sym = SDLK_ESCAPE;
    SDL_PushEvent(&key);
    key.key.keysym.sym = SDLK_F12;
    SDL_PushEvent(&key);
    Device::ReadWindowEvents();
    // Reading the events isn't enough: a key shows from the next frame on, and for that frame
    // only.
    EXPECT_FALSE(Input::BackPressed());
    Frame::Advance();
    EXPECT_TRUE(Input::BackPressed() && Input::KeyPressed("F12"));
    Frame::Advance();
    EXPECT_FALSE(Input::BackPressed() || Input::KeyPressed("F12"));

    Window(SDL_WINDOWEVENT_MINIMIZED);
    Device::ReadWindowEvents();
    EXPECT_TRUE(Device::IsPaused());
    // Pushed before the read, since a paused device waits in there until its window is back.
    Window(SDL_WINDOWEVENT_RESTORED);
    Device::ReadWindowEvents();  // waits for the window
    EXPECT_FALSE(Device::IsPaused());

    SDL_Event close{};
    close.type = SDL_QUIT;
    SDL_PushEvent(&close);
    Device::ReadWindowEvents();
    EXPECT_TRUE(Device::IsQuitting());
}

}  // namespace
