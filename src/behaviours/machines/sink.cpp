/*
 * Runs the water of a basin with two taps, and washes the shampoo off people and pets. Each tap
 * flips its own flag, and Run takes both together: it switches sound and particles, and starts a
 * routine that scales the water up or, after a wait, down. The shower reads isPlaying from the
 * controller on its own object, so the taps decide whether it washes.
 */
#include "behaviours/machines/sink.h"

#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "engine/object/kept.h"

DESCRIBE(KTEGrandparentsSinkController, psInst, waterloopSound, scaleThis, speed, time, co1, handleSprite, co2,
         isPlaying);

static bool LooksOpen(const Ref<KTClickableObject>& tap) {
    return tap && tap->gameObject->AllBelow<SpriteRenderer>().back()->Enabled();
}

void KTEGrandparentsSinkController::Start() {
    water = LoopSound(waterloopSound);
    for (auto& tap : {co1, co2})
        if (tap) Listen(tap->OnPointerDown, &Self::HandleDown);
    // The pictures tell which taps are open. When water runs but neither tap looks open, the left
    // one counts as open, so that a tap on it can shut the water off.
    right = isPlaying && LooksOpen(co2);
    left = isPlaying && (!right || LooksOpen(co1));
    if (isPlaying) {
        water.Play();
        psInst.Play();
    }
    if (scaleThis) After(0, &Self::GoOn);
}

// Takes up a filling or draining that was under way. At level 0.6 with the water off, Run(false)
// waits and then drains the rest, and itsWater is set so that the emptying is still reported.
void KTEGrandparentsSinkController::GoOn() {
    float level = scaleThis->LocalScale().x;
    itsWater = level > 0.5f;
    if (level >= 1) onFull(this);
    if (isPlaying ? level < 1 : level > 0) Run(isPlaying);
}

void KTEGrandparentsSinkController::HandleDown(Object* tap, Vector2) {
    bool& open = tap == co1.get() ? left : right;
    open = !open;
    Run(left || right);
    if (!handleSprite) return;
    for (auto* picture : As<KTClickableObject>(tap)->gameObject->AllBelow<SpriteRenderer>())
        picture->SetEnabled(!picture->Enabled());
}

void KTEGrandparentsSinkController::Run(bool on) {
    isPlaying = on;
    water.PlayOrStop(on);
    psInst.PlayOrStop(on);
    if (!scaleThis) return;
    // Filling and draining write the same scale, so a running routine and a waiting drain must
    // both go first. Otherwise a quick off and on would let them work against each other.
    StopAllRoutines();
    CancelAfter(&Self::Decreasing);
    if (on)
        StartRoutine(Filling());
    else
        After(time, &Self::Decreasing);
}

Routine KTEGrandparentsSinkController::Filling() {
    // The speed is added once a frame, however long the frame was. Water that is already at full
    // scale skips the loop and is reported as full again.
    for (auto level = scaleThis->LocalScale(); level.x < 1 && level.y < 1; co_await NextFrame()) {
        scaleThis->SetLocalScale(level = level + speed);
        if (level.y > 0.5f) itsWater = true;
    }
    onFull(this);
}

Routine KTEGrandparentsSinkController::Decreasing() {
    for (auto level = scaleThis->LocalScale(); level.x > 0 && level.y > 0; co_await NextFrame()) {
        scaleThis->SetLocalScale(level = level - speed * 2);
        // The exchange clears itsWater, so one emptying is reported only once, and a little water
        // that never rose above half isn't reported.
        if (level.y < 0.9f && std::exchange(itsWater, false)) onEmptyingTub(this);
    }
}

namespace {

// A shower: under running water, people and pets lose their shampoo, and pets their dirt. It is on the same object as
// the taps' KTEGrandparentsSinkController.
class KTCShower : public KTBehaviour {
    COMPONENT(KTCShower, KTBehaviour)
    Ref<KTSocket> socket;  // where people and pets stand

    void Start() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        Every(1.5f, 6, &Self::CheckShampoo);
    }

  private:
    bool IsRunning() const {
        auto sink = Get<KTEGrandparentsSinkController>();
        return sink && sink->isPlaying;
    }

    // A person who arrives under running water loses the shampoo at once. Pets and the clean
    // particles wait for the regular check.
    void HandleRecieve(Object*, KTDraggableObject* who) {
        auto person = who->Get<KTECharacterController>();
        if (person && IsRunning()) person->removeShampooPS();
    }

    void CheckShampoo() {
        if (!IsRunning()) return;
        for (auto list = socket->DraggablesList(); auto& who : list)
            if (who) Wash(who);
    }

    void Wash(KTDraggableObject* who) {
        auto person = who->Get<KTECharacterController>();
        auto pet = who->Get<KTEPetController>();
        auto surface = person || pet ? who->Get<KTEPolygon>() : nullptr;
        // An effect that still plays is left alone, because this check comes round again and would
        // keep restarting it.
        if (surface && surface->cleanParticle && !surface->cleanParticle->isPlaying) surface->ShowCleanParticle();
        if (person) person->removeShampooPS();
        if (pet) {
            pet->removeShampooPS();
            pet->ResetDirtPatterns();
        }
    }
};
DESCRIBE_WITH_KEPT(KTCShower, socket, KEPT(Ref<GameObject>, cleanParticlePrefab));

// A bed that takes the shampoo out of people's hair.
class KTCRemoveBedBubbles : public KTResponse {
    COMPONENT(KTCRemoveBedBubbles, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* who) override {
        if (auto person = who->Get<KTECharacterController>()) person->removeShampooPS();
    }
};
DESCRIBE(KTCRemoveBedBubbles);

}  // namespace
