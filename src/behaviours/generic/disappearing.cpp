#include "behaviours/food/food_item.h"
#include "engine/particles/particle_system.h"

namespace {

// Leaves a puff or crumbs where it disappears. With a countdown it does so by itself, so long after it was let go.
class KTEDestroyEffect : public KTInteractive {
    COMPONENT(KTEDestroyEffect, KTInteractive)
    Ref<GameObject> effectGO;  // its template
    bool destroyIfInSocket = false;
    float countdown = 0, effectDuration = 1;  // seconds

    void Start() override {
        if (effectGO) effectGO->SetActive(false);
        timer = Time::Now();
    }
    void OnPointerDown(Object*, Vector2) override { inHand = true; }
    void OnPointerUp(Object*, Vector2) override {
        inHand = false;
        timer = Time::Now();
    }
    void Update() override {
        if (countdown <= 0 || inHand || Time::Now() <= timer + countdown) return;
        timer = Time::Now() + 30 + float(Random::Below(30));  // in a socket it waits for another time
        if (Above<KTSocket>() && !destroyIfInSocket) return;
        Draggable() ? Draggable()->DestroyMe() : DestroyMe();
    }
    void OnDisable() override {
        auto socket = Above<KTSocket>();
        bool isInTrash = socket && socket->socketTag == "Miscs\\TrashCan";
        if (!effectGO || isInTrash || gameObject->ActiveInHierarchy() || !gameObject->GetScene()) return;
        auto* effect = Instantiate(effectGO, transform->Position());
        effect->hideFlags |= GameObject::DontSave;
        if (auto food = Get<KTEFoodItem>())
            for (auto* system : effect->AllBelow<ParticleSystem>(Inactive::Include))
                if (food->eatParticleColor != kWhite) system->startColor = food->eatParticleColor;
        for (auto* drawn : effect->AllBelow<Renderer>(Inactive::Include))
            drawn->SetSortingOrder(Draggable() ? Draggable()->SortingOrder() : 0);
        Destroy(effect, effectDuration);
        effect->SetActive(true);
    }

  private:
    float timer = 0;
    bool inHand = false;
};
DESCRIBE(KTEDestroyEffect, effectGO, destroyIfInSocket, countdown, effectDuration)
.NotPlaced("still to be placed");

// Isn't kept for another time: disposed of, it is gone for good.
class KTEDestroyGameObject : public KTBehaviour {
    COMPONENT(KTEDestroyGameObject, KTBehaviour)
    void Start() override {
        for (auto* part : gameObject->GetAll<KTBehaviour>()) Listen(part->OnDestroyEvent, &Self::HandleDestroyed);
    }
    void HandleDestroyed() { Destroy(gameObject); }
};
DESCRIBE(KTEDestroyGameObject)
.NotPlaced("still to be placed");

}  // namespace
