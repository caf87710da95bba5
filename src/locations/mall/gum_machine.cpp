#include "core/objects/draggable.h"
#include "core/objects/spawners.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// The machine that hands out chewing gum.
namespace {

// For the spawner on its object or below it: when the pool is empty, the thing that was handed out first comes back.
class KTCMallCyclicSpawner : public KTBehaviour {
    COMPONENT(KTCMallCyclicSpawner, KTBehaviour)
    void Start() override {
        spawner = Within<KTSpawnerBase>(Inactive::Include);
        if (!spawner) {
            LogInfo(GetName() + " KTCMallCyclicSpawner has stoped (has no spawner).");
            return;
        }
        spawner->runsOut = true;  // instead of adding copies
        Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* newest) {
        if (spawner->AvailItemsCount() <= 0 && !items.empty()) {
            auto unused = std::ranges::find_if(items, [](auto& thing) { return KTSpawnerBase::IsUnused(thing); });
            Ref<KTDraggableObject> oldest = unused == items.end() ? items.front() : *unused;
            oldest->DestroyMe();
        }
        items.emplace_back(newest);
        ListenOnce(newest->OnDestroyEvent, &Self::Draggable_OnDestroyEvent);
    }

    void Draggable_OnDestroyEvent(Object* thing) {
        std::erase_if(items, [thing](auto& item) { return !item || item == thing; });
    }

    Ref<KTSpawnerBase> spawner;
    List<Ref<KTDraggableObject>> items;  // outside of the pool, the oldest first
};
DESCRIBE_WITH_UNUSED(KTCMallCyclicSpawner, UNUSED_FIELD(List<Ref<KTDraggableObject>>, itemsArray))
    .NotInContent("the spawners of this town never run out");

// A spawner that also hands out things by itself: one from time to time, or the next one when the last one is back.
class KTCMallSpawnAfterDestroy : public KTClickSpawner {
    COMPONENT(KTCMallSpawnAfterDestroy, KTClickSpawner)
    KTCMallSpawnAfterDestroy() { runsOut = true; }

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
    Routine GenerateByTime() {
        co_await Seconds(Pause());
        while (GenerateNewItem()) co_await Seconds(Pause());
    }

    void HandleThingAdded() { Postpone(Pause(), &Self::Generate); }

    void Generate() {
        if (poolTransform->ChildCount() == startCount) GenerateNewItem();
    }
};
DESCRIBE(KTCMallSpawnAfterDestroy, startCount);

}  // namespace
