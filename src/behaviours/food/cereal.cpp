/*
 * Tips a box over a bowl and adds flakes until the bowl is full. OnOverSocketHold holds the box in
 * place and starts Pour, and the handle pouring also tells that it is under way. Straighten takes
 * all of this back when the box leaves, is let go or has filled the bowl.
 */
#include "behaviours/food/vessels.h"
#include "engine/particles/particle_system.h"

namespace {

// A box of cereal. It fills a bowl with ten flakes each second.
class KTECereal : public KTInteractive {
    COMPONENT(KTECereal, KTInteractive)
    Delegate OnFinnished;  // the bowl is full

    bool leftPour = false;
    Ref<Sprite> cerealSprite;
    Effect instPs;
    Ref<ParticleSystem> cerealParticle;
    float addItemDelay = 0;  // seconds on the way into the bowl
    Ref<AudioClip> fillSound;

    void Start() override {
        if (instPs.System()) cerealParticle = instPs.System();
        filling = LoopSound(fillSound);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        auto bowl = socket->Above<KTEBowl>();
        if (!bowl) return;
        if (bowl->Count() >= bowl->capacity) {
            if (pouring) Straighten();
            // The flag lets the event out once for a full bowl. A hold over a bowl with room sets
            // it back.
            if (!std::exchange(hasFinished, true)) OnFinnished(this);
            return;
        }
        hasFinished = false;
        auto* tag = Draggable()->CurrentSocketTag();
        SetWorldPosition(socket->WorldPosition() + Vector2(-0.2f, 0.3f) + (tag ? tag->offset : Vector2()));
        Draggable()->Sprites()->SetLocalRotation(leftPour ? 60 : -60);
        // The box is placed anew on every hold, but a second Pour would double the flakes.
        if (pouring) return;
        pouring = StartRoutine(Pour(bowl));
        After(addItemDelay, &Self::PlayFilling);
    }

    void OnOverSocketExit(KTSocket*) override { Straighten(); }
    void OnPointerUp(Vector2) override { Straighten(); }

    void StartParticle() {
        if (!cerealParticle) return;
        cerealParticle->SetSortingOrder(Draggable()->SortingOrder());
        cerealParticle->Play();
    }

    void StopParticle() {
        if (cerealParticle) cerealParticle->Stop();
    }

  private:
    Routine Pour(Ref<KTEBowl> bowl) {
        co_await Seconds(0.5f);
        StartParticle();
        // With a delay of 0.4, the particles start at 0.5 s and the first flake counts at 0.9 s.
        co_await Seconds(addItemDelay);
        // The loop doesn't look at the capacity. It relies on OnOverSocketHold to stop it through
        // Straighten.
        while (bowl) {
            bowl->AddItem(cerealSprite);
            co_await Seconds(0.1f);
        }
    }

    void PlayFilling() { filling.Play(); }
    void Straighten() {
        // Otherwise a sound still waiting would start with the box upright.
        CancelAfter(&Self::PlayFilling);
        pouring.Stop();
        // An empty handle lets the next hold start a new Pour.
        pouring = {};
        filling.Stop();
        StopParticle();
        Draggable()->Sprites()->SetLocalRotation(0);
    }

    RoutineHandle pouring;
    bool hasFinished = false;  // the event was sent for this full bowl
    OwnSound filling;
};
DESCRIBE(KTECereal, leftPour, cerealSprite, instPs, cerealParticle, addItemDelay, fillSound);
EVENTS(KTECereal, OnFinnished);
METHODS(KTECereal, StartParticle, StopParticle);

}  // namespace
