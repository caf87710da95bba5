#include "behaviours/generic/heart.h"

#include "engine/draw/renderer.h"
#include "engine/math/random.h"

DESCRIBE(KTEHeart);

namespace {
std::vector<KTEHeart*> activeHearts, innactiveHearts;
}

void KTEHeart::GenereateHearts() {
    for (int i = 0; i < 3 && activeHearts.size() < 5 && !innactiveHearts.empty(); ++i)
        innactiveHearts[Random::Below(int(innactiveHearts.size()))]->EnableMe();
}

void KTEHeart::EnableMe() {
    std::erase(innactiveHearts, this);
    activeHearts.push_back(this);
    Show(true);
}

void KTEHeart::Awake() {
    innactiveHearts.push_back(this);
    Show(false);
}

void KTEHeart::OnDestroy() {
    std::erase(activeHearts, this);
    std::erase(innactiveHearts, this);
}

void KTEHeart::Show(bool on) {
    SetCollider(on);
    for (auto* renderer : gameObject->AllBelow<SpriteRenderer>(Inactive::Include)) renderer->SetEnabled(on);
}
