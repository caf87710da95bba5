#include "core/objects/draggable.h"
#include "core/objects/spawners.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// The machine that hands out chewing gum.
namespace {

// Keeps the spawner on its object or below it from becoming empty, also in a town where spawners run out.
class KTCMallCyclicSpawner : public KTBehaviour {
    COMPONENT(KTCMallCyclicSpawner, KTBehaviour)
    void Start() override {
        if (auto spawner = Within<KTSpawnerBase>(Inactive::Include))
            spawner->runsOut = false;
        else
            LogInfo(GetName() + " KTCMallCyclicSpawner has stoped (has no spawner).");
    }
};
DESCRIBE_WITH_UNUSED(KTCMallCyclicSpawner, UNUSED_FIELD(List<Ref<KTDraggableObject>>, itemsArray))
    .NotInContent("the spawners of this town never run out");

// A spawner that also hands out things by itself: one from time to time, or the next one when the last one is back.
class KTCMallSpawnAfterDestroy : public KTClickSpawner {
    COMPONENT(KTCMallSpawnAfterDestroy, KTClickSpawner)
    int startCount = 0;  // how many there are when all are at home

    void Start() override {
        Super::Start();
        if (!spawnAfterOldDestroyed) {
            StartRoutine(GenerateByTime());
            return;
        }
        Listen(OnDraggableAdded, &Self::HandleThingAdded);
        After(0, &Self::Generate);
    }

  private:
    float Pause() const { return Random::Range(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd); }
    // Each thing comes out once. Taps can still get more.
    Routine GenerateByTime() {
        for (int left = poolTransform ? poolTransform->ChildCount() : 0; left > 0; --left) {
            co_await Seconds(Pause());
            if (!GenerateNewItem()) co_return;
        }
    }

    void HandleThingAdded() { Postpone(Pause(), &Self::Generate); }

    void Generate() {
        if (poolTransform->ChildCount() == startCount) GenerateNewItem();
    }
};
DESCRIBE(KTCMallSpawnAfterDestroy, startCount);

}  // namespace
