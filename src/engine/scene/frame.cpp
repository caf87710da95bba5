#include "engine/scene/frame.h"

#include <algorithm>
#include <chrono>

#include "engine/scene/lifecycle.h"
#include "engine/scene/scene.h"

namespace {

struct PhaseCall {
    int order;
    void (*call)();
};
// These lists are inside of functions, because static variables of other files fill them before the program begins.
List<PhaseCall>& CallsOf(Frame::Phase phase) {
    static List<PhaseCall> calls[Frame::kPhaseCount];
    return calls[phase];
}
List<void (*)()>& ResetCalls() {
    static List<void (*)()> calls;
    return calls;
}

int frame = 0, stoppedFrames = 0;  // stoppedFrames: those in which no game time passed
bool isInPhysicsStep = false, isRunning = false, isTimeStopped = false;

void Run(Frame::Phase phase) {
    for (auto& part : CallsOf(phase)) RunGuarded(nullptr, "a part of the frame", part.call);
}

}  // namespace

float Time::Now() { return (frame - stoppedFrames) * kFrame; }
bool Time::IsPast(float moment) { return Now() >= moment - 1e-3f; }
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

void Frame::AddCall(Phase phase, int order, void (*call)()) {
    auto& calls = CallsOf(phase);
    auto isBefore = [](int newOrder, const PhaseCall& other) { return newOrder < other.order; };
    calls.insert(std::upper_bound(calls.begin(), calls.end(), order, isBefore), {order, call});
}

void Frame::AddResetCall(void (*call)()) { ResetCalls().push_back(call); }
bool Frame::IsRunning() { return isRunning; }

void Frame::Advance(int frames) {
    while (frames-- > 0) Advance();
}

void Frame::Advance() {
    isRunning = true;
    ++frame;
    if (isTimeStopped) ++stoppedFrames;
    Run(Begin);
    isInPhysicsStep = true;
    for (int step = 0; step < 2 && !isTimeStopped; ++step) {
        Lifecycle::RunHook(HookPhysicsUpdate);
        Run(Physics);
        Routines::Resume(Wait::PhysicsStep);
    }
    isInPhysicsStep = false;
    Lifecycle::RunStarts();
    Lifecycle::RunHook(HookUpdate);
    Routines::Resume(Wait::Frame);
    Lifecycle::RunDelayedCalls();
    Run(Animate);
    Lifecycle::RunHook(HookLateUpdate);
    Routines::ResumeLate();
    Run(Draw);
    Routines::Resume(Wait::FrameEnd);
    Run(End);
    Scene::RunLoading();
    Lifecycle::RunDestruction();
    isRunning = false;
}

void Frame::Reset() {
    isTimeStopped = false;
    Routines::Clear();
    Scene::Clear();
    Routines::Clear();  // that hooks have started in Scene::Clear
    Lifecycle::Clear();
    for (auto* call : ResetCalls()) call();
    frame = stoppedFrames = 0;
}
