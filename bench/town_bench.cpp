#include <GLES3/gl3.h>
#include <unistd.h>

#include <benchmark/benchmark.h>

#include <fstream>
#include <thread>

#include "behaviours/generic/floating.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/general_game_manager.h"
#include "core/objects/draggable.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/screen.h"

// The sample town as it is played, drawn at the size of a phone. A frame has 33 ms.

namespace {

using Clock = std::chrono::steady_clock;
double Milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

void Open() {
    Frame::Reset();
    Folders::SetBase(std::filesystem::temp_directory_path() / "town_bench");
    Screen::OpenHidden({1280, 720});
    Scene::Load(0);
}

// From the start until the town listens to fingers, at thirty frames a second, as a child waits for it: the first time,
// or when it was played before.
void StartUp(benchmark::State& state, bool wasPlayed) {
    std::filesystem::remove_all(std::filesystem::temp_directory_path() / "town_bench");
    auto play = [] {
        auto next = Clock::now();
        Open();
        while (!KTGameManager::GameStarted()) {
            Frame::Advance();
            glFinish();
            std::this_thread::sleep_until(next = std::max(next + std::chrono::milliseconds(33), Clock::now()));
        }
        Frame::Advance(4);  // in which the saved rooms are restored
    };
    if (wasPlayed) play(), Device::ReportPause(true), Device::ReportPause(false);
    for (auto _ : state) play();
    Frame::Reset();
}
BENCHMARK_CAPTURE(StartUp, First, false)->UseRealTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(StartUp, Again, true)->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond);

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
    while (!KTGameManager::GameStarted()) Frame::Advance();
    KTCameraManager::Instance()->GoToRoom(room, 0.5f);
    Frame::Advance(300);
    glFinish();  // or the first frame measured waits for all of these
}

// The whole town after its start, until all that fell has come to rest; unseen, so without the drawing.
void ComeToRest(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        Frame::Reset();
        std::filesystem::remove_all(std::filesystem::temp_directory_path() / "town_bench");
        Folders::SetBase(std::filesystem::temp_directory_path() / "town_bench");
        Scene::Load(0);
        while (!KTGameManager::GameStarted()) Frame::Advance();
        state.ResumeTiming();
        Frame::Advance(300);
    }
    Frame::Reset();
}
BENCHMARK(ComeToRest)->Iterations(3)->Unit(benchmark::kMillisecond);

void Rest(benchmark::State& state, const char* room) {
    GoTo(room);
    Measure(state, [] {});
}

// A hundred rings in the sea beside the pier.
void ManyFloat(benchmark::State& state) {
    GoTo("Pier");
    auto* ring = GameObject::Find("Pier/Things/Floor/Swimming ring");
    auto sea = GameObject::Find("Pier/Things/Sea")->Get<Floating>();
    for (int i = 0; i < 100; ++i) {
        auto* copy = Instantiate(ring, Vector3(sea->WorldPosition() + Vector2(float(i % 50) * 0.4f - 10, 0.3f)));
        copy->hideFlags |= GameObject::DontSave;
        sea->Catch(copy->Get<KTDraggableObject>());
    }
    Frame::Advance(90);
    Measure(state, [] {});
}
BENCHMARK(ManyFloat)->UseManualTime()->Iterations(100)->Unit(benchmark::kMillisecond);

// All rooms one after the other, several times: what the first picture of a room takes, and whether memory grows.
void RoomChanges(benchmark::State& state) {
    Open();
    while (!KTGameManager::GameStarted()) Frame::Advance();
    Frame::Advance(30);
    auto rooms = KTGeneralGameManager::Instance()->rooms;
    auto megabytes = [] {
        long pages = 0, resident = 0;
        std::ifstream("/proc/self/statm") >> pages >> resident;
        return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
    };
    size_t next = 0;
    double first = 0;
    Measure(state, [&] {
        if (next == 2 * rooms.size()) first = megabytes();  // all has been seen
        Frame::Advance(5);
        KTCameraManager::Instance()->GoToRoom(rooms[next++ % rooms.size()], 0.5f);
    });
    state.counters["MB after two rounds"] = first;
    state.counters["MB"] = megabytes();
}
BENCHMARK(RoomChanges)->UseManualTime()->Iterations(1000)->Unit(benchmark::kMillisecond);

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

BENCHMARK_CAPTURE(Rest, Home, "Home")
    ->MeasureProcessCPUTime()
    ->UseManualTime()
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Rest, Street, "Street")
    ->MeasureProcessCPUTime()
    ->UseManualTime()
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TwoFingersDrag, Home, "Home")
    ->MeasureProcessCPUTime()
    ->UseManualTime()
    ->Iterations(600)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TwoFingersDrag, Street, "Street")
    ->MeasureProcessCPUTime()
    ->UseManualTime()
    ->Iterations(600)
    ->Unit(benchmark::kMillisecond);

}  // namespace
