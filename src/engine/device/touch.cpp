/*
 * Collects what the window reports between frames and turns it into one steady list of touches,
 * keys and text per frame. Press, Move, Release and Cancel only change entries in fingers. Once a
 * frame, UpdateTouches takes at most one change of each finger from there into touches, and swaps
 * in the waiting keys and text.
 */
#include "engine/device/touch.h"

#include "engine/device/device.h"
#include "engine/scene/frame.h"

namespace {

struct Finger {
    Touch touch;
    Vector2 position;  // in pixels; touch.position may still be older
    int lastChangeFrame = 0;
    bool isBeginReported = false;
    // Once true it stays true, so a drag may come back to its first place and still move.
    bool hasLeftDeadZone = false;
    enum { Down, Up, Cancelled } state = Down;
    bool isEndReported = false;
};
std::vector<Finger> fingers;
std::vector<Touch> touches;
std::vector<std::string> keys, comingKeys;
std::string typed, comingText;

// Several entries can have the same number, but at most one of them is down, because Press cancels
// the earlier one.
Finger* FingerDown(int id) {
    for (auto& finger : fingers)
        if (finger.touch.fingerId == id && finger.state == Finger::Down) return &finger;
    return nullptr;
}

// Brings finger.touch up to date for this frame. It reports one change at a time.
void UpdateTouch(Finger& finger) {
    auto& touch = finger.touch;
    touch.delta = {};
    // The order matters: a release at a new place is first reported as a move there, and ends a
    // frame later.
    if (!finger.isBeginReported) {
        touch.phase = TouchPhase::Began;
        finger.isBeginReported = true;
        finger.lastChangeFrame = Time::FrameCount();
    } else if (finger.hasLeftDeadZone && finger.position != touch.position) {
        touch.phase = TouchPhase::Moved;
        touch.delta = finger.position - touch.position;
        touch.position = finger.position;
    } else if (finger.state != Finger::Down) {
        touch.phase = finger.state == Finger::Cancelled ? TouchPhase::Cancelled : TouchPhase::Ended;
        finger.isEndReported = true;
    } else {
        touch.phase = TouchPhase::Stationary;
    }
    // Counted before the change is noted: a finger that began in frame 10 and moves in frame 14
    // gets four frames' time.
    touch.deltaTime = float(Time::FrameCount() - finger.lastChangeFrame) * Time::kFrame;
    if (touch.phase != TouchPhase::Stationary) finger.lastChangeFrame = Time::FrameCount();
}

void UpdateTouches() {
    // An ended touch goes only now, so that it could be seen for one whole frame.
    std::erase_if(fingers, [](auto& finger) { return finger.isEndReported; });
    touches.clear();
    for (auto& finger : fingers) {
        // When a finger is down again before its last release was reported, the new touch waits.
        auto isSameFinger = [&](auto& touch) { return touch.fingerId == finger.touch.fingerId; };
        if (std::ranges::any_of(touches, isSameFinger)) continue;
        UpdateTouch(finger);
        touches.push_back(finger.touch);
    }
    keys = std::exchange(comingKeys, {});
    typed = std::exchange(comingText, {});
}

const AtFrame updatingTouches(Frame::ReadFingers, UpdateTouches);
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

void Input::Press(int id, Vector2 position) {
    Cancel(id);  // in case its release got lost

    // The town would answer late if taps came faster than frames report them. So only the last ones count.
    constexpr int kMostWaiting = 2;  // enough for a double tap
    auto isWaiting = [&](auto& finger) { return finger.touch.fingerId == id && !finger.isBeginReported; };
    // A third press drops the older of two waiting ones, together with its release.
    if (std::ranges::count_if(fingers, isWaiting) >= kMostWaiting)
        fingers.erase(std::ranges::find_if(fingers, isWaiting));
    fingers.push_back({.touch = {id, position, {}, 0, TouchPhase::Began}, .position = position});
}

void Input::Move(int id, Vector2 position) {
    auto* finger = FingerDown(id);
    if (!finger) return;
    finger->position = position;
    // touch.position stays at the first place until the dead zone is left, so slow drifting adds
    // up.
    if (!finger->hasLeftDeadZone) finger->hasLeftDeadZone = Distance(position, finger->touch.position) > DeadZone();
}

void Input::Release(int id) {
    if (auto* finger = FingerDown(id)) finger->state = Finger::Up;
}

void Input::Cancel(int id) {
    if (auto* finger = FingerDown(id)) finger->state = Finger::Cancelled;
}

void Input::CancelAll() {
    Device::SkipTouches();
    touches.clear();
    // Nobody has seen these begin, so they vanish without an end. The others are reported as
    // cancelled, even when their release was already waiting.
    std::erase_if(fingers, [](auto& finger) { return !finger.isBeginReported; });
    for (auto& finger : fingers) finger.state = Finger::Cancelled;
}

void Input::PressKey(std::string_view name) { comingKeys.emplace_back(name); }
const std::string& Input::TypedText() { return typed; }
void Input::Type(std::string_view text) { comingText += text; }
void Input::PressBack() { PressKey("Back"); }
// A twentieth of an inch: 8 pixels at 160 dots per inch.
float Input::DeadZone() { return Device::DotsPerInch() / 20; }
