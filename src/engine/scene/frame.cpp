/*
 * Runs the steps of a frame in their order and derives game time from counted frames. In each step
 * the engine's own part comes first, then the calls that other files have added. Frame::Advance
 * moves the counters that the functions of Time read, and a stopped time leaves out the physics
 * steps.
 */
#include "engine/scene/frame.h"

#include <chrono>

#include "engine/scene/lifecycle.h"
#include "engine/scene/scene.h"

namespace {

// These lists are inside of functions, because static variables of other files fill them before the program begins.
List<void (*)()>& CallsOf(Frame::Step step) {
    static List<void (*)()> calls[Frame::kStepCount];
    return calls[step];
}
List<void (*)()>& ResetCalls() {
    static List<void (*)()> calls;
    return calls;
}

int frame = 0, stoppedFrames = 0;  // stoppedFrames: those in which no game time passed
bool isInPhysicsStep = false, isRunning = false, isTimeStopped = false;

}  // namespace

// After 90 frames, 30 of them stopped, this is 60 / 30 = 2 s. Counting whole frames adds up no
// rounding errors.
double Time::Now() { return (frame - stoppedFrames) * double(kFrame); }
bool Time::IsPast(double moment) { return Now() >= moment - 1e-3; }
float Time::Delta() {
    if (isTimeStopped) return 0;
    return isInPhysicsStep ? kStep : kFrame;
}
void Time::SetStopped(bool on) { isTimeStopped = on; }
bool Time::IsStopped() { return isTimeStopped; }
int Time::FrameCount() { return frame; }
double Time::SinceStartup() {
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Frame::AddCall(Step step, void (*call)()) { CallsOf(step).push_back(call); }
void Frame::AddResetCall(void (*call)()) { ResetCalls().push_back(call); }
// Game time goes on by these frames even while it is stopped, since stoppedFrames stays as it is.
void Frame::Skip(int frames) { frame += frames; }
bool Frame::IsRunning() { return isRunning; }

void Frame::Advance(int frames) {
    while (frames-- > 0) Advance();
}

void Frame::Advance() {
    isRunning = true;
    ++frame;
    // Decided once, before any step, so that Now() stays the same for the whole frame even when a
    // hook stops the time.
    if (isTimeStopped) ++stoppedFrames;
    Run(Step(0), PhysicsUpdate);
    isInPhysicsStep = true;
    // Two steps of 1/60 s fill the frame. The flag is asked before each, so a hook that stops the
    // time in the first step prevents the second.
    for (int i = 0; i < 2 && !isTimeStopped; ++i) Run(PhysicsUpdate, Start);
    isInPhysicsStep = false;
    Run(Start, kStepCount);
    isRunning = false;
}

void Frame::Run(Step first, Step end) {
    for (Step step = first; step < end; step = Step(step + 1)) {
        RunOwnPart(step);
        for (auto* call : CallsOf(step)) RunGuarded(nullptr, "a part of the frame", call);
    }
}

void Frame::RunOwnPart(Step step) {
    switch (step) {
        case PhysicsUpdate: return Lifecycle::RunHook(HookPhysicsUpdate);
        case PhysicsRoutines: return Routines::Resume(Wait::PhysicsStep);
        case Start: return Lifecycle::RunStarts();
        case Update: return Lifecycle::RunHook(HookUpdate);
        case UpdateRoutines: return Routines::Resume(Wait::Frame);
        case DelayedCalls: return Lifecycle::RunDelayedCalls();
        case LateUpdate: return Lifecycle::RunHook(HookLateUpdate);
        case LateRoutines: return Routines::ResumeLate();
        case FrameEndRoutines: return Routines::Resume(Wait::FrameEnd);
        case LoadScenes: return Scene::RunLoading();
        case DestroyObjects: return Lifecycle::RunDestruction();
        default: return;  // only other files have a part in it
    }
}

void Frame::Reset() {
    isTimeStopped = false;
    Routines::Clear();
    Scene::Clear();
    Routines::Clear();  // that hooks have started in Scene::Clear
    Lifecycle::Clear();
    for (auto* call : ResetCalls()) call();
    // The counters go last, so that what runs during the clearing still finds the old time. The
    // lists of calls stay, because static variables fill them just once.
    frame = stoppedFrames = 0;
}
