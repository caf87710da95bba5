#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/objects/draggable.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/screen.h"

// The sample town as it is played, drawn at the size of a phone. A frame has 33 ms.

namespace {

using Clock = std::chrono::steady_clock;
double Milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

// Until fingers are heard. Answers how long the town worked for that: the pauses that it makes for the eye don't count.
double Open() {
    Frame::Reset();
    Folders::SetBase(std::filesystem::temp_directory_path() / "town_bench");
    Screen::OpenHidden({1280, 720});
    auto start = Clock::now();
    Scene::Load(0);
    while (!KTGameManager::GameStarted()) Frame::Advance();
    glFinish();
    return Milliseconds(Clock::now() - start);
}

void StartUp(benchmark::State& state) {
    for (auto _ : state) state.SetIterationTime(Open() / 1000);
    Frame::Reset();
}
BENCHMARK(StartUp)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

// Frames, each drawn to its end; also the longest one.
template <class F>
void Measure(benchmark::State& state, F&& before) {
    double longest = 0;
    for (auto _ : state) {
        before();
        auto start = Clock::now();
        Frame::Advance();
        glFinish();
        auto took = Clock::now() - start;
        state.SetIterationTime(Milliseconds(took) / 1000);
        longest = std::max(longest, Milliseconds(took));
    }
    state.counters["longest"] = longest;
    Frame::Reset();
}

void GoTo(const char* room) {
    Open();
    KTCameraManager::Instance()->GoToRoom(room, 0.5f);
    Frame::Advance(300);
    glFinish();  // or the first frame measured waits for all of these
}

void Rest(benchmark::State& state, const char* room) {
    GoTo(room);
    Measure(state, [] {});
}

// Two things go round and round in the view.
void TwoFingersDrag(benchmark::State& state, const char* room) {
    GoTo(room);
    auto& camera = *KTCameraManager::Instance()->GameCamera();
    int finger = 0;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
        auto middle = thing->Physics()->DraggableCollider()->GetBounds().center;
        if (!camera.View().Contains(middle) || KTCameraManager::Instance()->GetObjectAtPosition(middle) != thing)
            continue;
        Input::Press(finger, camera.WorldToScreen(middle));
        if (++finger == 2) break;
    }
    Frame::Advance(10);
    float turn = 0;
    Measure(state, [&] {
        turn += 0.1f;
        for (int finger : {0, 1})
            Input::Move(finger, {640 + 400 * std::cos(turn + 3 * finger), 360 + 250 * std::sin(turn + 3 * finger)});
    });
}

BENCHMARK_CAPTURE(Rest, Home, "Home")->UseManualTime()->Iterations(300)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rest, Street, "Street")->UseManualTime()->Iterations(300)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TwoFingersDrag, Home, "Home")->UseManualTime()->Iterations(600)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TwoFingersDrag, Street, "Street")->UseManualTime()->Iterations(600)->Unit(benchmark::kMillisecond);

}  // namespace
