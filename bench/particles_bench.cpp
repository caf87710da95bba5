/*
 * Builds a scene with one full particle system and 1,000 endless tweens, runs one frame
 * unmeasured, then times one frame per iteration and reports its draw calls and its share of the
 * time.
 */
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "engine/animate/tween.h"
#include "engine/draw/painter.h"
#include "engine/draw/screen.h"
#include "engine/particles/particle_system.h"

// 5,000 particles that fall, turn, grow and fade, beside 1,000 running tweens. A frame has 33 ms for everything; these
// may take a tenth of it. With 1 the particles are drawn, too.
static void LivingParticles(benchmark::State& state) {
    Frame::Reset();
    if (state.range(0)) Screen::OpenHidden({1280, 720});
    GameObject::Create("Camera")->Add<Camera>();
    auto* system = GameObject::Create("snow")->Add<ParticleSystem>();
    system->maxParticles = 5000;
    // A life of a million seconds outlasts the run, so the 5,000 particles of the single Emit
    // below stay alive.
    system->startLifetime = 1e6f;
    system->startSpeed = {0, 0.01f};
    system->startSize = {0.05f, 0.1f};
    system->shape = ParticleShape::Box;
    system->boxSize = {16, 9};
    system->rotationOverLifetime = {-90, 90};
    system->gravity = 1e-6f;
    system->sizeOverLifetime = AnimationCurve::EaseInOut(0, 1, 1, 2);
    system->colorOverLifetime.stops = {{0, kWhite}, {0.5f, {1, 0.5f, 0, 1}}, {1, kClear}};
    system->Emit(5000);
    for (int i = 0; i < 1000; ++i) {
        auto* object = GameObject::Create("mover");
        if (i % 2)
            Tween::MoveTo(object, {5, 5}, 1).PingPong();
        else
            Tween::RotateBy(object, 1, 1).Loop();
    }
    Frame::Advance();
    // DrawCalls is a running total, so only the difference from here on belongs to the measured
    // frames.
    int calls = Painter::DrawCalls();
    for (auto _ : state) Frame::Advance();
    state.counters["calls"] = benchmark::Counter(Painter::DrawCalls() - calls, benchmark::Counter::kAvgIterations);
    // The inverted rate is time * 3000 / iterations: a frame of 1 ms gives 3, and one of 33 ms
    // gives 99.
    state.counters["% of a frame"] =
        benchmark::Counter(state.iterations() / 3000.0, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    Frame::Reset();
}
BENCHMARK(LivingParticles)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
