#include "engine/device/touch.h"

#include "engine/device/device.h"
#include "engine/scene/frame.h"

namespace {

struct Finger {
    Touch touch;
    Vector2 position;      // in pixels; touch.position may still be older
    int changed = 0;       // the frame of its last change
    bool told = false;     // its beginning was reported
    bool strayed = false;  // it has left the dead zone
    bool up = false, cancelled = false;
    bool over = false;  // its end was reported
};
std::vector<Finger> fingers;
std::vector<Touch> touches;
std::vector<std::string> keys, comingKeys;
std::string typed, comingText;

Finger* Down(int id) {
    for (auto& finger : fingers)
        if (finger.touch.fingerId == id && !finger.up) return &finger;
    return nullptr;
}

void Tell(Finger& finger) {
    auto& touch = finger.touch;
    touch.delta = {};
    if (!finger.told) {
        touch.phase = TouchPhase::Began;
        finger.told = true;
        finger.changed = Time::Frame();
    } else if (finger.strayed && finger.position != touch.position) {
        touch.phase = TouchPhase::Moved;
        touch.delta = finger.position - touch.position;
        touch.position = finger.position;
    } else if (finger.up) {
        touch.phase = finger.cancelled ? TouchPhase::Cancelled : TouchPhase::Ended;
        finger.over = true;
    } else {
        touch.phase = TouchPhase::Stationary;
    }
    touch.deltaTime = float(Time::Frame() - finger.changed) * Time::kFrame;
    if (touch.phase != TouchPhase::Stationary) finger.changed = Time::Frame();
}

void TellAll() {
    std::erase_if(fingers, [](auto& finger) { return finger.over; });
    touches.clear();
    for (auto& finger : fingers) {
        // When a finger is down again before its last release was reported, the new touch waits.
        bool waits =
            std::any_of(touches.begin(), touches.end(), [&](auto& t) { return t.fingerId == finger.touch.fingerId; });
        if (waits) continue;
        Tell(finger);
        touches.push_back(finger.touch);
    }
    keys = std::exchange(comingKeys, {});
    typed = std::exchange(comingText, {});
}

const AtFrame tell(Frame::Begin, -100, TellAll);
const AtReset forgetTouches([] {
    fingers.clear();
    touches.clear();
    keys.clear();
    comingKeys.clear();
    typed.clear();
    comingText.clear();
});

}  // namespace

const std::vector<Touch>& Input::Touches() { return touches; }
bool Input::KeyPressed(std::string_view name) { return std::find(keys.begin(), keys.end(), name) != keys.end(); }
bool Input::BackPressed() { return KeyPressed("Back"); }

void Input::Press(int finger, Vector2 position) {
    Release(finger, true);  // in case its release got lost
    fingers.push_back({.touch = {finger, position, {}, 0, TouchPhase::Began}, .position = position});
}

void Input::Move(int id, Vector2 position) {
    auto* finger = Down(id);
    if (!finger) return;
    finger->position = position;
    if (!finger->strayed) finger->strayed = Distance(position, finger->touch.position) > DeadZone();
}

void Input::Release(int id, bool cancelled) {
    if (auto* finger = Down(id)) {
        finger->up = true;
        finger->cancelled = cancelled;
    }
}

void Input::PressKey(std::string_view name) { comingKeys.emplace_back(name); }
const std::string& Input::Typed() { return typed; }
void Input::Type(std::string_view text) { comingText += text; }
void Input::PressBack() { PressKey("Back"); }
float Input::DeadZone() { return Device::DotsPerInch() / 20; }
