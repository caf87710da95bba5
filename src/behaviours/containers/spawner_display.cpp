/*
 * Turns the number of things that a spawner has left into one picture out of a row. Both displays
 * share LevelOf, which scales the count to a child index, and ShowPictures, which switches the
 * children and the empty picture. KTESpawnerContentDisplay refreshes on the spawner's events,
 * holds returned things back for a delay and also sets the spawner's canSpawn; the other class
 * only displays. A call by name can pass a level directly, which stays until the next refresh.
 */
#include "behaviours/containers/spawner_display.h"

#include "behaviours/toolkit/setup_error.h"
#include "core/objects/spawners.h"

DESCRIBE(KTESpawnerContentDisplay, stateObjectsParent, emptyState, useIncremental, delay);

// By name, Refresh may also get the number of the picture to show; -1 is the empty one.
template <class Display>
static void RefreshByName(Display& display, std::optional<int> level) {
    level ? display.ShowLevel(*level) : display.Refresh();
}
METHOD_AS(KTESpawnerContentDisplay, Refresh, RefreshByName<KTESpawnerContentDisplay>);

static constexpr auto kNoSpawner = "KTESpawnerContentDisplay needs a Spawner extension to operate on ";
static constexpr auto kNoPictures = "stateObjectsParent is null in KTESpawnerContentDisplay on ";

// The number of the picture for so many things that are left.
static int LevelOf(const Transform* pictures, int left, int capacity) {
    // With 4 pictures, 3 things left of 8 give 0.375 * 4 = 1.5, rounded up to 2, so picture 1.
    // Rounding up keeps a picture visible for the very last thing; 0 left, a negative count or a
    // capacity of 0 gives -1.
    float part = capacity ? Clamp01(float(left) / float(capacity)) : 0;
    return int(std::ceil(float(pictures->ChildCount()) * part)) - 1;
}

static void ShowPictures(const Transform* pictures, const Transform* empty, bool incremental, int level) {
    for (int i = 0; i < pictures->ChildCount(); ++i)
        pictures->Child(i)->gameObject->SetActive(incremental ? i <= level : i == level);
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
    // Until this is set, OnEnable does nothing, so it can't refresh before the spawner and the
    // pictures have been checked here.
    started = true;
    After(0, &Self::Refresh);
}

void KTESpawnerContentDisplay::OnEnable() {
    if (started) Refresh();
}

void KTESpawnerContentDisplay::OnAdded() {
    delays.push_back(Time::Now() + delay);
    // The extra 0.1 seconds let the entry run out before the refresh looks at it: with a delay of
    // 2, a thing put back at 10 counts from 12, and the refresh comes at about 12.1.
    After(delay + 0.1f, &Self::Refresh);
}

void KTESpawnerContentDisplay::Refresh() {
    auto spawner = Get<KTClickSpawner>();
    if (!spawner || !stateObjectsParent) return;
    std::erase_if(delays, [](double until) { return until <= Time::Now(); });
    // Things still waiting are taken off: 5 available with 2 in delays count as 3.
    int left = spawner->AvailItemsCount() - int(delays.size());
    // Set before itemsLeft lowers the count, so that limit changes only the picture here. A
    // spawner that doesn't run out may spawn even at 0.
    spawner->canSpawn = left > 0 || !spawner->runsOut;
    // A negative itemsLeft sets no limit.
    if (spawner->itemsLeft >= 0) left = std::min(left, int(spawner->itemsLeft));
    ShowLevel(LevelOf(stateObjectsParent, left, int(spawner->prefabsToSpawn.size())));
}

void KTESpawnerContentDisplay::ShowLevel(int level) const {
    if (stateObjectsParent) ShowPictures(stateObjectsParent, emptyState, useIncremental, level);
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
        // Looked up at every call; if the target can't be found, the pictures stay as they were.
        auto pictures = GetFrom<Transform>(stateObjectsGO.Target());
        if (!spawner || !pictures) return;
        ShowLevel(LevelOf(pictures, spawner->AvailItemsCount(), int(spawner->prefabsToSpawn.size())));
    }

    void ShowLevel(int level) const {
        auto pictures = GetFrom<Transform>(stateObjectsGO.Target());
        if (pictures) ShowPictures(pictures, GetFrom<Transform>(emptyStateGO.Target()), useIncremental, level);
    }
};
DESCRIBE(KTESpawnerContentDisplayOptimized, stateObjectsGO, emptyStateGO, useIncremental);
METHOD_AS(KTESpawnerContentDisplayOptimized, Refresh, RefreshByName<KTESpawnerContentDisplayOptimized>);

}  // namespace
