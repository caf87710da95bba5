#include "engine/scene/frame.h"

#include <algorithm>
#include <chrono>
#include <vector>

#include "engine/scene/lifecycle.h"
#include "engine/scene/scene.h"

namespace {

struct Joined {
    int order;
    void (*call)();
};
std::vector<Joined>& At(int phase) {
    static std::vector<Joined> joined[Frame::kPhases + 1];  // the last one is for OnReset
    return joined[phase];
}

int frame = 0, stoppedFrames = 0;
bool inStep = false, isRunning = false, stopped = false;

void Run(int phase) {
    for (auto& joined : At(phase)) Guarded(nullptr, "a part of the frame", joined.call);
}

}  // namespace

float Time::Now() { return (frame - stoppedFrames) * kFrame; }
bool Time::IsPast(float moment) { return Now() >= moment - 1e-3f; }
float Time::Delta() { return stopped ? 0 : inStep ? kStep : kFrame; }
void Time::Stop(bool on) { stopped = on; }
bool Time::IsStopped() { return stopped; }
int Time::Frame() { return frame; }
double Time::SinceStartup() {
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Frame::Join(Phase phase, int order, void (*call)()) {
    auto& joined = At(phase);
    auto place = std::upper_bound(joined.begin(), joined.end(), order, [](int o, auto& j) { return o < j.order; });
    joined.insert(place, {order, call});
}

void Frame::OnReset(void (*call)()) { At(kPhases).push_back({0, call}); }
bool Frame::IsRunning() { return isRunning; }

void Frame::Advance(int frames) {
    while (frames-- > 0) Advance();
}

void Frame::Advance() {
    isRunning = true;
    ++frame;
    stoppedFrames += stopped;
    Run(Begin);
    inStep = true;
    for (int step = 0; step < 2 && !stopped; ++step) {
        Lifecycle::RunHook(HookPhysicsUpdate);
        Run(Physics);
        Routines::Resume(Wait::PhysicsStep);
    }
    inStep = false;
    Lifecycle::RunStarts();
    Lifecycle::RunHook(HookUpdate);
    Routines::Resume(Wait::Frame);
    Lifecycle::RunDelayed();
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
    stopped = false;
    Routines::Clear();
    Scene::Clear();
    Routines::Clear();  // that hooks have started in Scene::Clear
    Lifecycle::Clear();
    for (auto& joined : At(kPhases)) joined.call();
    frame = 0;
}
