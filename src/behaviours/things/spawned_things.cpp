#include "behaviours/food/food_item.h"
#include "core/objects/spawners.h"

namespace {

// Lets the things of the spawner on the same object fall down as soon as they have popped up. The spawner brings a new
// thing when the last one is gone.
class KTCSetSpawnedDraggableDynamic : public KTBehaviour {
    COMPONENT(KTCSetSpawnedDraggableDynamic, KTBehaviour)
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleDraggableSpawned); }

    void HandleDraggableSpawned(KTDraggableObject* thing) { StartRoutine(YSetDynamic(thing)); }

  private:
    static Routine YSetDynamic(Ref<KTDraggableObject> thing) {
        do co_await FrameEnd();
        while (thing && !thing->IsMoving() && thing->Scale() != Vector2(1, 1));
        co_await FrameEnd();
        if (thing && !thing->IsMoving()) thing->BeginDrop();
    }
};
DESCRIBE(KTCSetSpawnedDraggableDynamic).Needs<KTConstantSpawner>();

// Opens the eggs of the spawner on the same object: they come out with their tops off.
class KTCSpawnEggGood : public KTBehaviour {
    COMPONENT(KTCSpawnEggGood, KTBehaviour)
    void Start() override {
        if (auto spawner = Get<KTSpawnerBase>()) Listen(spawner->OnDraggableSpawned, &Self::OnDraggableSpawned);
    }

    void OnDraggableSpawned(KTDraggableObject* egg) {
        egg->TellMachine("Open");
        auto food = egg->Get<KTEFoodItem>();
        food->currentState = 2;
        food->UpdateSprite();
    }
};
DESCRIBE(KTCSpawnEggGood);

}  // namespace
