#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "engine/device/device.h"
#include "engine/draw/painter.h"
#include "engine/draw/screen.h"

namespace {

// Makes a town of many sprites in groups of ten, with one sprite in each square unit. The camera sees about 160 of
// them.
std::vector<SpriteRenderer*> MakeSprites(int count) {
    Frame::Reset();
    Screen::OpenHidden({1600, 720});
    GameObject::Create("Camera")->Add<Camera>();
    auto picture = Texture2D::FromPixels(64, 64, std::vector<uint8_t>(64 * 64 * 4, 200));
    auto sprite = Sprite::Create(picture, {0, 0, 64, 64});
    std::vector<SpriteRenderer*> all;
    Transform* group = nullptr;
    for (int i = 0; i < count; ++i) {
        if (i % 10 == 0) {
            group = GameObject::Create("thing")->transform;
            group->gameObject->Add<SortingGroup>();
            group->SetLocalPosition({float(i / 100), float(i / 10 % 10) - 5});
        }
        all.push_back(GameObject::Create("part", group)->Add<SpriteRenderer>());
        all.back()->SetSprite(sprite);
        all.back()->transform->SetLocalPosition({i % 10 * 0.1f, 0});
    }
    Frame::Advance(2);
    return all;
}

// Nothing moves. A town with ten times as many objects may cost at most half as much again.
void Rest(benchmark::State& state) {
    MakeSprites(int(state.range(0)));
    for (auto _ : state) Frame::Advance();
}
BENCHMARK(Rest)->Arg(1000)->Arg(10000);

// One visible thing moves in a town that rests.
void OneMoves(benchmark::State& state) {
    auto* mover = MakeSprites(int(state.range(0)))[15]->transform;
    for (auto _ : state) {
        mover->SetLocalPosition({mover->LocalPosition().x + 0.001f, 0});
        Frame::Advance();
        glFinish();
    }
}
BENCHMARK(OneMoves)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

// 5,000 sprites with the same picture all move in view.
void AllMove(benchmark::State& state) {
    auto sprites = MakeSprites(5000);
    Device::SetScreenSize({1600, 720});
    GameObject::FindAny<Camera>()->orthographicSize = 300;
    int calls = Painter::DrawCalls();
    for (auto _ : state) {
        for (auto* sprite : sprites)
            sprite->transform->SetLocalPosition({sprite->transform->LocalPosition().x + 0.001f, 0});
        Frame::Advance();
        glFinish();
    }
    state.counters["calls"] = benchmark::Counter(Painter::DrawCalls() - calls, benchmark::Counter::kAvgIterations);
}
BENCHMARK(AllMove)->Unit(benchmark::kMicrosecond);

}  // namespace
