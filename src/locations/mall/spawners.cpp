#include "core/objects/spawners.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

// Spawners of the mall's boxes.
namespace {

class KTCMallCyclicSpawner : public KTBehaviour {
    COMPONENT(KTCMallCyclicSpawner, KTBehaviour)
};
DESCRIBE_WITH_KEPT(KTCMallCyclicSpawner, KEPT(std::vector<Ref<KTDraggableObject>>, itemsArray))
.NotPlaced("only kept, for saved rooms");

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
        Listen(OnDraggableAdded, &Self::HandleBack);
        After(0, &Self::Generate);
    }

  private:
    float Pause() const { return Random::Range(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd); }
    Routine GenerateByTime() {
        do co_await Seconds(Pause());
        while (GenerateNewItem());
    }

    void HandleBack() {
        CancelAfter(&Self::Generate);
        After(Pause(), &Self::Generate);
    }

    void Generate() {
        if (poolTransform->ChildCount() == startCount) GenerateNewItem();
    }
};
DESCRIBE(KTCMallSpawnAfterDestroy, startCount);

// Beside a spawner: each new thing pushes out all older things at its place.
class KTCMallSpawnerDiscardLast : public KTBehaviour {
    COMPONENT(KTCMallSpawnerDiscardLast, KTBehaviour)

    void WhenLoaded() override {
        if (auto spawner = Get<KTSpawnerBase>()) Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    }

  private:
    void Spawner_OnDraggableSpawned(Object*, KTDraggableObject* newest) {
        auto* place = newest->transform->Parent();
        if (!place) return;
        auto socket = place->Get<KTSocket>();
        for (auto* other : place->gameObject->AllBelow<KTDraggableObject>())
            if (other != newest) socket ? socket->Discard(other) : other->BeginDrop();
    }
};
DESCRIBE(KTCMallSpawnerDiscardLast);

}  // namespace
