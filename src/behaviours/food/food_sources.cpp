#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/setup_error.h"
#include "core/objects/spawners.h"
#include "engine/particles/particle_system.h"

namespace {

// Food that never runs out, like ice cream in a tub. Cutlery takes bites from it, or whole pieces.
class KTEFoodItemNoSprite : public KTBehaviour, public KTEIFoodItem {
    COMPONENT(KTEFoodItemNoSprite, KTBehaviour)
    Ref<Sprite> foodSprite;
    KTSoundManager::GeneralConsumingSound generalConsumeSound{};
    List<CulteryType> canTakeFoodWith;  // a piece, from the spawner below
    List<CulteryType> canTakeWith;      // a bite

    bool CheckType(CulteryType type) const override { return IsListed(canTakeWith, type); }
    bool CheckTypeFood(CulteryType type) const override { return IsListed(canTakeFoodWith, type); }
    bool SpawnFood() override {
        auto spawner = Within<KTClickSpawner>();
        return spawner && spawner->GenerateNewItem();
    }

    Ref<Sprite> GetItem(bool) override { return foodSprite; }
    Ref<GameObject> GetPrefab() override {
        auto spawner = Within<KTClickSpawner>();
        auto piece = spawner ? spawner->SpawnedDraggable() : nullptr;
        return piece ? piece->gameObject : nullptr;
    }

    Ref<AudioClip> GetFoodSound() const override { return Food::SoundOf(generalConsumeSound); }
};
DESCRIBE(KTEFoodItemNoSprite, foodSprite, generalConsumeSound, canTakeFoodWith, canTakeWith);
METHODS(KTEFoodItemNoSprite, SpawnFood);

// On food and drinks from a tray. A drink that is put down in a wrong place is spilt.
class KTEFoodItemFromTray : public KTBehaviour {
    COMPONENT(KTEFoodItemFromTray, KTBehaviour)
    Ref<GameObject> showWhenInAir;
    bool isLiquid = false;
    Ref<GameObject> destroyGameObject;          // how the spilt drink looks: an object below it, or a template
    float destroyDelay = 0, destroyLength = 0;  // seconds until it is spilt; how long the puddle is seen
    List<SensitiveType> allowInSocketTags;      // right places for a drink

    void BeforeSave() override { EndSpill(); }
    void Start() override {
        draggable = Get<KTDraggableObject>();
        if (!draggable || !Get<KTEFoodItem>()) {
            std::string missing = draggable ? "FoodItem" : "Draggable";
            LogSetupError("KTEFoodItemFromTray needs a " + missing + " to operate on ", *this);
            SetEnabled(false);
            return;
        }
        Listen(draggable->OnPointerDown, &Self::HandleTaken);
        Listen(draggable->OnPointerUp, &Self::HandleLetGo);
        Listen(draggable->OnDestroyEvent, &Self::Dry);
    }

    void HandleTaken() { ShowInAir(true); }
    void HandleLetGo() {
        ShowInAir(false);
        if (!isLiquid || !Active()) return;
        draggable->Physics()->DraggableCollider()->SetEnabled(false);
        auto holder = draggable->Holder();
        if (holder && IsListed(allowInSocketTags, holder->socketTag)) return;
        spilling.Stop();
        spilling = StartRoutine(Spill());
    }

  private:
    void ShowInAir(bool on) { SetShown(showWhenInAir, on); }

    Routine Spill() {
        co_await Seconds(destroyDelay);
        bool isTemplate = destroyGameObject && destroyGameObject->IsTemplate();
        if (destroyGameObject && !isTemplate) ShowPuddle(destroyGameObject.get());
        co_await Seconds(destroyLength);
        if (isTemplate) Splash();
        EndSpill();
    }

    void Splash() {  // stays when the drink is gone
        auto* splash = Instantiate(destroyGameObject.get());
        splash->transform->SetPosition(WorldPosition3());
        for (auto* system : splash->AllWithin<ParticleSystem>())
            system->startColor = Get<KTEFoodItem>()->eatParticleColor;
        ShowPuddle(splash);
        Destroy(splash, 5);
    }

    void ShowPuddle(GameObject* puddle) {
        for (auto* renderer : puddle->AllWithin<Renderer>(Inactive::Include)) {
            renderer->SetSortingOrder(draggable->SortingOrder());
            renderer->SetSortingLayer(draggable->SortingLayerID());
        }
        puddle->SetActive(true);
    }

    void EndSpill() {  // after a restart fingers couldn't take a half spilt drink
        if (spilling) draggable->DestroyMe();
    }

    void Dry() {
        spilling.Stop();
        if (destroyGameObject && !destroyGameObject->IsTemplate()) destroyGameObject->SetActive(false);
    }

    Ref<KTDraggableObject> draggable;
    RoutineHandle spilling;
};
DESCRIBE(KTEFoodItemFromTray, showWhenInAir, isLiquid, destroyGameObject, destroyDelay, destroyLength,
         allowInSocketTags);

// Makes the food on this object whole again, once every refillInterval.
class KTEFoodRefiller : public Component {
    COMPONENT(KTEFoodRefiller, Component)
    float refillInterval = 60;  // seconds

    void Start() override { Every(refillInterval, refillInterval, &Self::RefillFoodItem); }
    void RefillFoodItem() {
        if (Enabled()) Get<KTEFoodItem>()->Reset();
    }
};
DESCRIBE(KTEFoodRefiller, refillInterval).Needs<KTEFoodItem>();
METHODS(KTEFoodRefiller, RefillFoodItem);

}  // namespace
