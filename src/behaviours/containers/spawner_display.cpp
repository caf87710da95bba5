#include "behaviours/containers/spawner_display.h"

#include "behaviours/toolkit/setup_error.h"
#include "core/objects/spawners.h"

DESCRIBE(KTESpawnerContentDisplay, stateObjectsParent, emptyState, useIncremental, delay);
METHODS(KTESpawnerContentDisplay, Refresh);

static constexpr auto kNoSpawner = "KTESpawnerContentDisplay needs a Spawner extension to operate on ";
static constexpr auto kNoPictures = "stateObjectsParent is null in KTESpawnerContentDisplay on ";

// Shows the picture for so many things that are left.
static void ShowLevel(const Transform* pictures, const Transform* empty, bool incremental, int left, int capacity) {
    int count = pictures->ChildCount();
    int level = capacity ? int(std::ceil(float(count) * Clamp01(float(left) / float(capacity)))) - 1 : -1;
    for (int i = 0; i < count; ++i) pictures->Child(i)->gameObject->SetActive(incremental ? i <= level : i == level);
    SetShown(empty, level < 0);
}

void KTESpawnerContentDisplay::Start() {
    auto spawner = Get<KTClickSpawner>();
    if (!spawner || !stateObjectsParent) {
        LogSetupError(spawner ? kNoPictures : kNoSpawner, *this);
        SetEnabled(false);
        return;
    }
    Listen(spawner->OnDraggableSpawned, &Self::OnSpawned);
    Listen(spawner->OnDraggableAdded, &Self::OnAdded);
    started = true;
    After(0, &Self::Refresh);
}

void KTESpawnerContentDisplay::OnEnable() {
    if (started) Refresh();
}

void KTESpawnerContentDisplay::OnAdded() {
    delays.push_back(Time::Now() + delay);
    After(delay + 0.1f, &Self::Refresh);
}

void KTESpawnerContentDisplay::Refresh() {
    auto spawner = Get<KTClickSpawner>();
    if (!spawner || !stateObjectsParent) return;
    std::erase_if(delays, [](float until) { return until <= Time::Now(); });
    int left = spawner->AvailItemsCount() - int(delays.size());
    spawner->canSpawn = left > 0 || !spawner->runsOut;
    if (spawner->itemsLeft >= 0) left = std::min(left, int(spawner->itemsLeft));
    ShowLevel(stateObjectsParent, emptyState, useIncremental, left, int(spawner->prefabsToSpawn.size()));
}

namespace {

// Like KTESpawnerContentDisplay, but for every kind of spawner, and without a delay.
class KTESpawnerContentDisplayOptimized : public KTBehaviour {
    COMPONENT(KTESpawnerContentDisplayOptimized, KTBehaviour)
    RGameObject stateObjectsGO, emptyStateGO;
    bool useIncremental = false;

    void Start() override {
        auto spawner = Get<KTSpawnerBase>();
        if (!spawner || !stateObjectsGO.IsAssigned()) {
            LogSetupError(spawner ? kNoPictures : kNoSpawner, *this);
            SetEnabled(false);
            return;
        }
        Listen(spawner->OnDraggableSpawned, &Self::Refresh);
        Listen(spawner->OnDraggableAdded, &Self::Refresh);
    }

    void Refresh() {
        auto spawner = Get<KTSpawnerBase>();
        if (!spawner || !stateObjectsGO.Target()) return;
        auto empty = emptyStateGO.Target();
        ShowLevel(stateObjectsGO.Target()->transform, empty ? empty->transform : nullptr, useIncremental,
                  spawner->AvailItemsCount(), int(spawner->prefabsToSpawn.size()));
    }
};
DESCRIBE(KTESpawnerContentDisplayOptimized, stateObjectsGO, emptyStateGO, useIncremental);
METHODS(KTESpawnerContentDisplayOptimized, Refresh);

}  // namespace
