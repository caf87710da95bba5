#include <benchmark/benchmark.h>

#include "engine/animate/tween.h"
#include "engine/scene/frame.h"

// 1,000 objects that move, turn or grow at once. A frame has 33 ms for everything.
static void RunningTweens(benchmark::State& state) {
    Frame::Reset();
    for (int i = 0; i < state.range(0); ++i) {
        auto* object = GameObject::Create("mover");
        if (i % 3 == 0) Tween::MoveTo(object, {5, 5}, 1).PingPong();
        if (i % 3 == 1) Tween::RotateBy(object, 1, 1).Loop();
        if (i % 3 == 2) Tween::PunchScale(object, {1, 1, 0}, 1).Loop();
    }
    Frame::Advance();
    for (auto _ : state) Frame::Advance();
    // Seconds for one frame, times 30 frames a second, in percent.
    state.counters["% of a frame"] =
        benchmark::Counter(state.iterations() / 3000.0, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    Frame::Reset();
}
BENCHMARK(RunningTweens)->Arg(1000)->Unit(benchmark::kMillisecond);
