#include <benchmark/benchmark.h>

#include "core/town.h"

namespace {

// A frame in which a finger holds a thing over many regions that all want to take it.
void HoldOverRegions(benchmark::State& state) {
    Frame::Reset();
    Folders::SetBase(std::filesystem::temp_directory_path() / "town_bench");
    Town town;
    for (int i = 0; i < state.range(0); ++i) town.Socket("Hook", {0.01f * i - 1, 6}, "Cup", {4, 2});
    auto* cup = town.Thing("cup", {-6, 1}, {{"Cup"}});
    Frame::Advance(2);
    town.Press(cup->WorldPosition());
    town.Move(cup->WorldPosition(), {0, 6}, 10);
    if (!cup->CurrentSocketParent()) {
        state.SkipWithError("it is over no socket");
        return;
    }
    for (auto _ : state) Frame::Advance();
    Frame::Reset();
}
BENCHMARK(HoldOverRegions)->Arg(1)->Arg(200)->Unit(benchmark::kMillisecond);

}  // namespace
