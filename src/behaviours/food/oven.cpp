/*
 * Starts and stops the cooking of the food below it as its door closes and opens. The colliders of
 * oven and food are off behind a closed door and on again once it opens.
 */
#include "behaviours/doors/door.h"
#include "behaviours/food/cooking_food.h"

namespace {

// An oven. It bakes the food inside while its door is closed.
class KTEOven : public KTBehaviour {
    COMPONENT(KTEOven, KTBehaviour)
    RComponent doorGameObject;  // counts more than `door`
    Ref<KTEDoor> door;
    Ref<AudioClip> ovenWorkingSound;

    void Start() override {
        if (auto named = doorGameObject.GetTarget<KTEDoor>()) door = named;
        if (door) {
            Listen(door->onClosing, &Self::HandleOnClosing);
            Listen(door->onOpening, &Self::HandleOnOpening);
        }
        working = LoopSound(ovenWorkingSound);
        // The same state as after closing; HandleOnOpening turns the collider on.
        SetCollider(false);
    }

    void HandleOnClosing() {
        SetCollider(false);
        // Looked up at each closing and opening, because the food can change in between. With no
        // food the sound stays off.
        auto food = Below<KTECookingFoodItem>();
        working.PlayOrStop(bool(food));
        if (!food) return;
        food->StartCooking();
        food->SetCollider(false);
    }

    void HandleOnOpening() {
        SetCollider(true);
        working.Stop();
        auto food = Below<KTECookingFoodItem>();
        if (!food) return;
        food->CancelCooking();
        food->SetCollider(true);
    }

  private:
    OwnSound working;
};
DESCRIBE(KTEOven, doorGameObject, door, ovenWorkingSound).NotSaved();

}  // namespace
