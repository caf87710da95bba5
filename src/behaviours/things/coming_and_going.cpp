#include "behaviours/food/food_item.h"
#include "behaviours/tools/seed_packet.h"
#include "core/objects/spawners.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

namespace {

// A thing that leaves a puff or crumbs where it disappears, but not in the rubbish bin. With a countdown it disappears
// by itself, so many seconds after a finger let it go.
class KTEDestroyEffect : public KTInteractive {
    COMPONENT(KTEDestroyEffect, KTInteractive)
    Ref<GameObject> effectGO;  // the template of the puff or the crumbs
    bool destroyIfInSocket = false;
    float countdown = 0, effectDuration = 1;  // seconds

    void Start() override {
        if (effectGO) effectGO->SetActive(false);
        timer = Time::Now();
        for (auto* part : gameObject->GetAll<KTBehaviour>()) Listen(part->OnDestroyEvent, &Self::ShowEffect);
    }

    void OnPointerDown(Object*, Vector2) override {
        inHand = true;
        isRubbish = false;
    }

    void OnPointerUp(Object*, Vector2) override {
        inHand = false;
        timer = Time::Now();
    }

    void OnOverSocketRecieve(Object*, KTSocket* socket) override { isRubbish = socket->socketTag == "Miscs\\TrashCan"; }
    void Update() override {
        if (countdown <= 0 || inHand || Time::Now() <= timer + countdown) return;
        timer = Time::Now() + 30 + float(Random::Below(30));  // in a socket it tries again half a minute later
        if (Above<KTSocket>() && !destroyIfInSocket) return;
        Draggable() ? Draggable()->DestroyMe() : DestroyMe();
    }

    void OnDisable() override {
        bool isReplaced = KTSharing::Instance()->IsLoading();  // a saved room is loaded in its place
        if (!isReplaced && !gameObject->ActiveInHierarchy() && gameObject->GetScene()) ShowEffect();
    }

  private:
    void ShowEffect() {
        bool isShown = std::exchange(shownAt, Time::Now()) == Time::Now();
        if (!effectGO || isRubbish || isShown) return;
        auto* effect = Instantiate(effectGO, transform->Position());
        effect->hideFlags |= GameObject::DontSave;
        if (auto food = Get<KTEFoodItem>())
            for (auto* system : effect->AllBelow<ParticleSystem>(Inactive::Include)) {
                if (food->eatParticleColor != kWhite) system->startColor = food->eatParticleColor;
            }
        for (auto* drawn : effect->AllBelow<Renderer>(Inactive::Include))
            drawn->SetSortingOrder(Draggable() ? Draggable()->SortingOrder() : 0);
        Destroy(effect, effectDuration);
        effect->SetActive(true);
    }

    float timer = 0, shownAt = -1;
    bool inHand = false, isRubbish = false;
};
DESCRIBE(KTEDestroyEffect, effectGO, destroyIfInSocket, countdown, effectDuration);

// Stands beside the spawner of seed packets, and refills the packets that come back.
class KTCSeedRespawnFixer : public KTBehaviour {
    COMPONENT(KTCSeedRespawnFixer, KTBehaviour)
    int originalNumberOfSeeds = 0;

    void Start() override {
        Ref<KTSpawnerBase> spawner = Get<KTConstantSpawner>();
        if (!spawner) spawner = Get<KTClickSpawner>();
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
    }

    void HandleSpawned(Object*, KTDraggableObject* packet) {
        if (auto seeds = packet->Get<KTESeeds>()) seeds->numberOfSeeds = originalNumberOfSeeds;
    }
};
DESCRIBE(KTCSeedRespawnFixer, originalNumberOfSeeds);

// Lets the things of the spawner on the same object fall down as soon as they have popped up. The spawner brings a new
// thing when the last one is gone.
class KTCSetSpawnedDraggableDynamic : public KTBehaviour {
    COMPONENT(KTCSetSpawnedDraggableDynamic, KTBehaviour)
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleDraggableSpawned); }

    void HandleDraggableSpawned(Object*, KTDraggableObject* thing) { StartRoutine(YSetDynamic(thing)); }

  private:
    static Routine YSetDynamic(Ref<KTDraggableObject> thing) {
        do co_await FrameEnd();
        while (thing && !thing->IsMoving() && thing->Scale() != Vector2(1, 1));
        co_await FrameEnd();
        if (thing && !thing->IsMoving()) thing->BeginDrop();
    }
};
DESCRIBE(KTCSetSpawnedDraggableDynamic)
.Needs<KTConstantSpawner>();

// A thing that is destroyed for good when it is thrown away, instead of being kept for reuse.
class KTEDestroyGameObject : public KTBehaviour {
    COMPONENT(KTEDestroyGameObject, KTBehaviour)
    void Start() override {
        for (auto* part : gameObject->GetAll<KTBehaviour>()) Listen(part->OnDestroyEvent, &Self::HandleDestroyed);
    }

    void HandleDestroyed() { Destroy(gameObject); }
};
DESCRIBE(KTEDestroyGameObject);

}  // namespace
