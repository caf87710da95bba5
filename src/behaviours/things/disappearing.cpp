#include "behaviours/food/food_item.h"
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
    bool dontTrigger = false;                 // disappears without the effect

    void Start() override {
        SetShown(effectGO, false);
        timer = Time::Now();
        for (auto* part : gameObject->GetAll<KTBehaviour>()) Listen(part->OnDestroyEvent, &Self::ShowEffect);
    }

    void OnPointerDown(Vector2) override {
        inHand = true;
        isRubbish = false;
    }

    void OnPointerUp(Vector2) override {
        inHand = false;
        timer = Time::Now();
    }

    void OnOverSocketRecieve(KTSocket* socket) override { isRubbish = socket->socketTag == "Miscs\\TrashCan"; }
    void Update() override {
        if (countdown <= 0 || inHand || Time::Now() <= timer + countdown) return;
        timer = Time::Now() + 30 + float(Random::Index(30));  // in a socket it tries again half a minute later
        Destroy();
    }

    void Destroy() {
        if (Above<KTSocket>() && !destroyIfInSocket) return;
        KTBehaviour* thing = Get<KTDraggableObject>().get();
        (thing ? thing : this)->DestroyMe();
    }

    void OnDisable() override {
        bool isReplaced = Saving::IsLoading();  // a saved room is loaded in its place
        if (!isReplaced && !gameObject->ActiveInHierarchy() && gameObject->GetScene()) ShowEffect();
    }

  private:
    void ShowEffect() {
        bool isShownAlready = lastEffectTime == Time::Now();  // several of its parts call this
        lastEffectTime = Time::Now();
        if (!effectGO || dontTrigger || isRubbish || isShownAlready) return;
        auto* effect = Instantiate(effectGO, transform->Position());
        effect->hideFlags |= GameObject::DontSave;
        if (auto food = Get<KTEFoodItem>())
            for (auto* system : effect->AllWithin<ParticleSystem>(Inactive::Include)) {
                if (food->eatParticleColor != kWhite) system->startColor = food->eatParticleColor;
            }
        auto thing = Get<KTDraggableObject>();
        for (auto* drawn : effect->AllWithin<Renderer>(Inactive::Include))
            drawn->SetSortingOrder(thing ? thing->SortingOrder() : 0);
        ::Destroy(effect, effectDuration);
        effect->SetActive(true);
    }

    double timer = 0;  // when a finger let it go, or it tried to disappear
    double lastEffectTime = -1;
    bool inHand = false, isRubbish = false;
};
DESCRIBE(KTEDestroyEffect, effectGO, destroyIfInSocket, countdown, effectDuration, dontTrigger)
    .ContentOnly({"dontTrigger"});
METHODS(KTEDestroyEffect, Destroy);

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
