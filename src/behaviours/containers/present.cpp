#include "behaviours/characters/hands.h"
#include "core/script.h"
#include "engine/particles/particle_system.h"

namespace {

// A present. It is unwrapped when somebody takes it into a hand.
class KTEGiftBox : public KTInteractive {
    COMPONENT(KTEGiftBox, KTInteractive)
    Ref<GameObject> wraper, gift;
    Ref<GameObject> particle;
    bool revealed = false;

    void Start() override { Show(); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (!revealed && IsHand(socket)) YReveal(0.3f);
    }

    void BeforeSave() override {  // a hand holds it by the size of what it shows
        if (revealed) Show();
    }

    void YReveal(float delay) {  // in seconds
        revealed = true;
        After(delay, &Self::Reveal);
    }

  private:
    void Show() {
        SetShown(wraper, !revealed);
        SetShown(gift, revealed);
        Draggable()->Physics()->UpdateColliders();
    }

    void Reveal() {
        if (!particle) {
            Show();
            return;
        }
        SetShown(wraper, false);
        auto* burst = Instantiate(particle.get());
        burst->transform->SetPosition(WorldPosition());
        for (auto* renderer : burst->AllWithin<Renderer>()) {
            renderer->SetSortingLayer("S_INTERACTIVE");
            renderer->SetSortingOrder(Draggable()->SortingOrder() + 1);
        }
        if (auto system = burst->Within<ParticleSystem>()) system->Play();
        Destroy(burst, 5);
        After(0.1f, &Self::Show);  // out of the burst
    }
};
DESCRIBE(KTEGiftBox, wraper, gift, particle, revealed).NotSaved();
METHODS(KTEGiftBox, YReveal);

}  // namespace
