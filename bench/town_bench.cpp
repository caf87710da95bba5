#include <GLES3/gl3.h>
#include <unistd.h>

#include <benchmark/benchmark.h>

#include <ctime>
#include <fstream>
#include <thread>

#include "behaviours/motion/floating.h"
#include "core/game/game_manager.h"
#include "core/game/general_game_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"
#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/painter.h"
#include "engine/draw/screen.h"

// Plays the sample town, and draws it at the size of a phone. A frame has 33 ms. A cheap tablet has two gigabytes for
// all that runs on it, four slow cores and a disk that is nearly full. Whatever is too much for such a tablet is an
// error here.

namespace {

using Clock = std::chrono::steady_clock;
double Milliseconds(Clock::duration time) { return std::chrono::duration<double, std::milli>(time).count(); }

double ProcessorTime() { return 1000. * double(std::clock()) / CLOCKS_PER_SEC; }

double Megabytes() {
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

const std::filesystem::path folder = std::filesystem::temp_directory_path() / "town_bench";

void OpenTown(Vector2Int screen = {1280, 720}) {
    Frame::Reset();
    Folders::SetBase(folder);
    Screen::OpenHidden(screen);
    Scene::Load(0);
}

enum class Town { New, Played };

// How long a child waits from the start until the town listens to fingers, at thirty frames a second: the first time,
// or in a town that was played before. The jingle takes 2600 ms of this, and all else should be done meanwhile. ./play
// uses large memory pages, which take a sixth more memory. Here, GLIBC_TUNABLES=glibc.malloc.hugetlb=1 does the same.
void StartUp(benchmark::State& state, Town town) {
    std::filesystem::remove_all(folder);
    setenv("ALSOFT_DRIVERS", "null", 0);  // nobody hears the sounds, but they take their usual time
    Speakers::Open();
    auto play = [] {
        auto nextFrame = Clock::now();
        OpenTown();
        while (!KTGameManager::GameStarted() || KTGameManager::Instance()->IsRestoring()) {
            Frame::Advance();
            glFinish();
            std::this_thread::sleep_until(nextFrame =
                                              std::max(nextFrame + std::chrono::milliseconds(33), Clock::now()));
        }
    };
    if (town == Town::Played) {
        play();
        Device::ReportPause(true);
        Device::ReportPause(false);
    }
    double timeBefore = ProcessorTime();
    for (auto _ : state) play();
    state.counters["processor ms"] = (ProcessorTime() - timeBefore) / double(state.iterations());
    state.counters["MB"] = Megabytes();
    Frame::Reset();
    Speakers::Close();
}
BENCHMARK_CAPTURE(StartUp, First, Town::New)->UseRealTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(StartUp, Again, Town::Played)->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond);

// Measures frames until they are completely drawn, and reports the longest one, too.
template <class F>
void MeasureFrames(benchmark::State& state, F&& before) {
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

void GoToRoom(const char* room) {
    OpenTown();
    while (!KTGameManager::GameStarted()) Frame::Advance();
    KTCameraManager::Instance()->GoToRoom(room, 0.5f);
    Frame::Advance(300);
    glFinish();  // else the first measured frame waits for all of these
}

// The whole town after its start, until all fallen things lie still. Nothing is drawn.
void ComeToRest(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        Frame::Reset();
        std::filesystem::remove_all(folder);
        Folders::SetBase(folder);
        Scene::Load(0);
        while (!KTGameManager::GameStarted()) Frame::Advance();
        state.ResumeTiming();
        Frame::Advance(300);
    }
    Frame::Reset();
}
BENCHMARK(ComeToRest)->Iterations(3)->Unit(benchmark::kMillisecond);

void Rest(benchmark::State& state, const char* room) {
    GoToRoom(room);
    MeasureFrames(state, [] {});
}

// A hundred rings in the sea beside the pier.
void ManyFloat(benchmark::State& state) {
    GoToRoom("Pier");
    auto ring = GameObject::Find("Pier/Things/Floor/Swimming ring");
    auto sea = GameObject::Find("Pier/Things/Sea")->Get<Floating>();
    for (int i = 0; i < 100; ++i) {
        auto* copy = Instantiate(ring, Vector3(sea->WorldPosition() + Vector2(float(i % 50) * 0.4f - 10, 0.3f)));
        copy->hideFlags |= GameObject::DontSave;
        sea->Catch(copy->Get<KTDraggableObject>());
    }
    Frame::Advance(90);
    MeasureFrames(state, [] {});
}
BENCHMARK(ManyFloat)->UseManualTime()->Iterations(100)->Unit(benchmark::kMillisecond);

// Shows all rooms in turn, several times: measures the first picture of each room, and whether memory grows. Run it
// alone (--benchmark_filter=RoomChanges), because towns that were opened before leave some 200 MB behind.
void ChangeRooms(benchmark::State& state, Vector2Int screen, double mostMegabytes) {
    OpenTown(screen);
    while (!KTGameManager::GameStarted()) Frame::Advance();
    Frame::Advance(30);
    auto rooms = KTGeneralGameManager::Instance()->rooms;
    size_t changes = 0;
    double afterTwoRounds = 0;
    MeasureFrames(state, [&] {
        if (changes == 2 * rooms.size()) afterTwoRounds = Megabytes();  // all rooms have been in view
        Frame::Advance(5);
        KTCameraManager::Instance()->GoToRoom(rooms[changes++ % rooms.size()], 0.5f);
    });
    constexpr double kMostGrowth = 30;
    double atEnd = Megabytes();
    state.counters["MB after two rounds"] = afterTwoRounds;
    state.counters["MB"] = atEnd;
    if (afterTwoRounds > mostMegabytes || atEnd > afterTwoRounds + kMostGrowth)
        state.SkipWithError((std::to_string(int(afterTwoRounds)) + " MB, later " + std::to_string(int(atEnd))).c_str());
}
void RoomChanges(benchmark::State& state) { ChangeRooms(state, {1280, 720}, 700); }
BENCHMARK(RoomChanges)->UseManualTime()->Iterations(500)->Unit(benchmark::kMillisecond);
void LargeScreen(benchmark::State& state) { ChangeRooms(state, {2560, 1440}, 1100); }
BENCHMARK(LargeScreen)->UseManualTime()->Iterations(500)->Unit(benchmark::kMillisecond);

// Shows every eighth room for two seconds, after a time without touches. Counts how many of the frames are drawn, and
// with how many draw calls.
void Untouched(benchmark::State& state) {
    OpenTown();
    while (!KTGameManager::GameStarted()) Frame::Advance();
    constexpr int kFrames = 60;
    double frames = 0, drawn = 0, calls = 0, busy = 0, mostCalls = 0;
    std::string busiest;
    for (auto _ : state) {
        for (size_t next = 1; next < KTGeneralGameManager::Instance()->rooms.size(); next += 8) {
            auto& room = KTGeneralGameManager::Instance()->rooms[next];
            state.PauseTiming();
            KTCameraManager::Instance()->GoToRoom(room, 0.5f);
            int callsBefore = Painter::DrawCalls();
            Frame::Advance();
            if (double roomCalls = Painter::DrawCalls() - callsBefore; roomCalls > mostCalls) {
                mostCalls = roomCalls;
                busiest = room.RoomName;
            }
            Frame::Advance(40);
            glFinish();
            state.ResumeTiming();
            int drawnHere = 0;
            for (int i = 0; i < kFrames; ++i) {
                int callsBeforeFrame = Painter::DrawCalls();
                Frame::Advance();
                drawnHere += Painter::DrawCalls() > callsBeforeFrame;
                calls += Painter::DrawCalls() - callsBeforeFrame;
            }
            glFinish();
            frames += kFrames;
            drawn += drawnHere;
            busy += drawnHere > kFrames / 2;
        }
    }
    state.counters["frames drawn, %"] = 100 * drawn / frames;
    state.counters["calls a frame"] = calls / std::max(drawn, 1.);
    state.counters["rooms in which most are"] = busy;
    state.counters["calls for all of " + busiest] = mostCalls;
    Frame::Reset();
}
BENCHMARK(Untouched)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// Measures what the first start of the town writes, and what a pause writes after ten seconds in which little happened.
// Also measures how long the cover is in view when the player comes back.
void Pause(benchmark::State& state) {
    std::filesystem::remove_all(folder);
    OpenTown();
    while (!KTGameManager::GameStarted()) Frame::Advance();
    Frame::Advance(300);
    auto written = [] {  // megabytes so far
        std::ifstream counters("/proc/self/io");
        std::string name;
        for (double count; counters >> name >> count;)
            if (name == "wchar:") return count / 1e6;
        return 0.;
    };
    double size = 0;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file()) size += double(file.file_size()) / 1e6;
    state.counters["MB of the first start"] = size;
    Device::ReportPause(true);  // this one writes all rooms
    double bytes = 0, covered = 0;
    for (auto _ : state) {
        state.PauseTiming();
        auto start = Clock::now();
        Device::ReportPause(false);
        while (KTGameManager::Instance()->IsRestoring()) Frame::Advance();
        glFinish();
        covered += Milliseconds(Clock::now() - start);
        Frame::Advance(300);
        double writtenBefore = written();
        glFinish();
        state.ResumeTiming();
        Device::ReportPause(true);
        bytes += written() - writtenBefore;
    }
    state.counters["MB"] = bytes / double(state.iterations());
    state.counters["ms until it is back"] = covered / double(state.iterations());
    Device::ReportPause(false);
    Frame::Reset();
    if (size > 5) state.SkipWithError("the first start fills the disk");
}
BENCHMARK(Pause)->Iterations(5)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// Two fingers carry things round and round in view.
void TwoFingersDrag(benchmark::State& state, const char* room) {
    GoToRoom(room);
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
    MeasureFrames(state, [&] {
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
