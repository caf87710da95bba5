#include "core/objects/spawners.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

// How the mall's boxes give out their things.
namespace {

class KTCMallCyclicSpawner : public KTBehaviour {
    COMPONENT(KTCMallCyclicSpawner, KTBehaviour)
};
DESCRIBE_WITH_KEPT(KTCMallCyclicSpawner, KEPT(std::vector<Ref<KTDraggableObject>>, itemsArray))
.NotPlaced("only kept, for saved rooms");

// Gives out things by itself, too: now and then, or one at a time, when the last one has come back.
class KTCMallSpawnAfterDestroy : public KTClickSpawner {
    COMPONENT(KTCMallSpawnAfterDestroy, KTClickSpawner)
    int startCount = 0;  // how many there are when all are at home

    void Start() override {
        Super::Start();
        if (!spawnAfterOldDestroyed) return void(StartRoutine(YGenerateByTime()));
        Listen(OnDraggableAdded, &Self::HandleBack);
        After(0, &Self::Generate);
    }

  private:
    float Pause() const { return Random::Range(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd); }
    Routine YGenerateByTime() {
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

// A new thing pushes out all others where it comes out.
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
