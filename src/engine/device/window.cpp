#include <SDL.h>

#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/scene/frame.h"

// Translates SDL's events into calls of Device and Input.

namespace {

std::vector<SDL_FingerID> fingersDown;  // a finger's index in it is its number in Input
constexpr SDL_FingerID kNobody = -1, kMouse = -2;
bool writing = false;
int lastSkippedFrame = -1;  // presses during it and earlier ones don't count
const AtReset forgetSkippedFrame([] { lastSkippedFrame = -1; });
// SDL doesn't notice that the mouse button is released while the window is hidden. So it doesn't report the next press.
bool isPressMissing = false;

int NumberOf(SDL_FingerID finger) {
    auto entry = std::find(fingersDown.begin(), fingersDown.end(), finger);
    return entry == fingersDown.end() ? -1 : int(entry - fingersDown.begin());
}

int NewNumber(SDL_FingerID finger) {
    int number = NumberOf(finger);
    if (number < 0) number = NumberOf(kNobody);
    if (number < 0) {
        number = int(fingersDown.size());
        fingersDown.push_back(finger);
    }
    fingersDown[number] = finger;
    return number;
}

// x and y go from 0 to 1, from the upper left corner.
void Point(SDL_FingerID finger, uint32_t window, Uint32 type, float x, float y) {
    int width = 0, height = 0;
    if (auto* w = SDL_GetWindowFromID(window)) SDL_GL_GetDrawableSize(w, &width, &height);
    Vector2 position(x * width, height - y * height);
    if (type == SDL_FINGERDOWN) {
        if (Time::FrameCount() > lastSkippedFrame) Input::Press(NewNumber(finger), position);
        return;
    }
    int number = NumberOf(finger);
    if (number < 0) return;
    Input::Move(number, position);
    if (type != SDL_FINGERUP) return;
    Input::Release(number);
    fingersDown[number] = kNobody;
}

void MousePoint(uint32_t which, uint32_t window, Uint32 type, int x, int y) {
    if (which == SDL_TOUCH_MOUSEID) return;  // a finger that SDL also reports as a mouse
    int width = 1, height = 1;
    if (auto* w = SDL_GetWindowFromID(window)) SDL_GetWindowSize(w, &width, &height);
    Point(kMouse, window, type, float(x) / width, float(y) / height);
}

// While a mouse button is down, SDL captures the mouse, so that it is also followed outside of the window. On X11, that
// takes away all fingers on the screen. So while there are fingers, SDL doesn't capture the mouse.
void KeepFingers() {
    if (NumberOf(kMouse) >= 0) return;  // a change would end the capture, and with it the report of the release
    bool isFinger = std::ranges::any_of(fingersDown, [](SDL_FingerID finger) { return finger != kNobody; });
    SDL_SetHint(SDL_HINT_MOUSE_AUTO_CAPTURE, isFinger ? "0" : "1");
}

// While another window is in front, SDL doesn't report that a finger lifts.
void LoseFocus() {
    for (size_t i = 0; i < fingersDown.size(); ++i) Input::Cancel(int(i));
    fingersDown.clear();
    Device::onFocus(false);
}

void ReadWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN:
            isPressMissing = SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK;
            Device::ReportPause(true);
            return;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_SHOWN: Device::ReportPause(false); return;
        case SDL_WINDOWEVENT_FOCUS_GAINED: Device::onFocus(true); return;
        case SDL_WINDOWEVENT_FOCUS_LOST: LoseFocus(); return;
    }
}

void ReadKey(const SDL_KeyboardEvent& event) {
    if (event.repeat && !writing) return;
    SDL_Keycode key = event.keysym.sym;
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK)
        Input::PressBack();
    else
        Input::PressKey(SDL_GetKeyName(key));
}

void Read(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
        case SDL_APP_TERMINATING: Device::Quit(); return;
        case SDL_APP_WILLENTERBACKGROUND: Device::ReportPause(true); return;
        case SDL_APP_DIDENTERFOREGROUND: Device::ReportPause(false); return;
        case SDL_WINDOWEVENT: ReadWindowEvent(event.window); return;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            Point(event.tfinger.fingerId, event.tfinger.windowID, event.type, event.tfinger.x, event.tfinger.y);
            return;
        case SDL_MOUSEMOTION:
            MousePoint(event.motion.which, event.motion.windowID, SDL_FINGERMOTION, event.motion.x, event.motion.y);
            return;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            auto& mouse = event.button;
            Uint32 type = event.type == SDL_MOUSEBUTTONDOWN ? SDL_FINGERDOWN : SDL_FINGERUP;
            if (mouse.button != SDL_BUTTON_LEFT) return;
            if (std::exchange(isPressMissing, false) && type == SDL_FINGERUP)
                MousePoint(mouse.which, mouse.windowID, SDL_FINGERDOWN, mouse.x, mouse.y);
            MousePoint(mouse.which, mouse.windowID, type, mouse.x, mouse.y);
            return;
        }
        case SDL_KEYDOWN: ReadKey(event.key); return;
        case SDL_TEXTINPUT:
            if (writing) Input::Type(event.text.text);
            return;
    }
}

}  // namespace

// A desktop can't feel how it is held. It counts as upright, and leans to the side where the mouse is.
Vector3 Input::Acceleration() {
    constexpr float kMostLean = 0.4f;
    int x = 0, width = 0;
    auto* window = SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GetMouseFocus() : nullptr;
    if (window) {
        SDL_GetMouseState(&x, nullptr);
        SDL_GetWindowSize(window, &width, nullptr);
    }
    return {width > 0 ? (2 * float(x) / float(width) - 1) * kMostLean : 0, -1, 0};
}

void Input::ShowKeyboard(bool on) {
    writing = on;
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    if (on)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

void Device::ReadWindowEvents() {
    SDL_Event event;
    if (IsPaused()) SDL_WaitEventTimeout(nullptr, 500);  // not longer: a signal to quit doesn't end the wait
    while (SDL_PollEvent(&event)) Read(event);
    KeepFingers();
}

void Device::SkipTouches() {
    fingersDown.clear();
    lastSkippedFrame = Time::FrameCount() + 1;
}
