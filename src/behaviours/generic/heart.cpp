/*
 * Moves hearts between two lists shared by the file, those shown and those waiting. Each enters
 * the waiting one on Awake, is drawn from it by chance, and returns once a touch has made it swell
 * and shrink away.
 */
#include "behaviours/generic/heart.h"

#include "core/game/surroundings.h"
#include "engine/draw/renderer.h"
#include "engine/math/random.h"
#include "engine/scene/frame.h"

DESCRIBE(KTEHeart);

namespace {
std::vector<KTEHeart*> activeHearts, innactiveHearts;
const struct : ISurroundings {
    void GenerateHearts() const override { KTEHeart::GenereateHearts(); }
} surroundings;
}  // namespace

void KTEHeart::GenereateHearts() {
    // With four shown, one more comes and the size check ends the loop. EnableMe takes the heart
    // off the waiting list, so none is drawn twice.
    for (int i = 0; i < 3 && activeHearts.size() < 5 && !innactiveHearts.empty(); ++i)
        innactiveHearts[Random::Below(int(innactiveHearts.size()))]->EnableMe();
}

void KTEHeart::EnableMe() {
    std::erase(innactiveHearts, this);
    activeHearts.push_back(this);
    SetScale({1, 1});
    Show(true);
}

void KTEHeart::Awake() { Hide(); }

void KTEHeart::OnDestroy() {
    // The lists hold plain pointers, which would dangle otherwise.
    std::erase(activeHearts, this);
    std::erase(innactiveHearts, this);
}

void KTEHeart::Hide() {
    std::erase(activeHearts, this);
    innactiveHearts.push_back(this);
    Show(false);
}

void KTEHeart::Show(bool on) {
    SetCollider(on);
    for (auto* renderer : gameObject->AllBelow<SpriteRenderer>(Inactive::Include)) renderer->SetEnabled(on);
}

void KTEHeart::OnPointerDown(Object*, Vector2) {
    // A second touch would start another routine, and Hide would list the heart twice.
    SetCollider(false);
    StartRoutine(YLeave());
}

Routine KTEHeart::YLeave() {
    for (float size : {1.5f, 1.f, 0.f})
        while (Scale().x != size) {
            SetScale(MoveTowards(Scale(), {size, size}, 4 * Time::Delta()));
            co_await NextFrame();
        }
    Hide();
}
