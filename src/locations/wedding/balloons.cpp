#include "behaviours/play/floating_balloon.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "core/script.h"

namespace {

// Works beside a spawner, and makes its balloons rise. The component "FloatingBalloon" brings them back.
class KTCWeddingBalloonSpawner : public KTBehaviour {
    COMPONENT(KTCWeddingBalloonSpawner, KTBehaviour)
    float drag = 0;  // so that rising balloons are slow enough to be caught; 0: each has its own

    void Start() override { After(0, &Self::RaiseBalloonsAgain); }
    void WhenLoaded() override {
        Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::Spwner_OnDraggableSpawned);
        ReleaseBalloons();
    }

  private:
    // After a start they would fall. The next balloon comes at once, and would cover the last one.
    void RaiseBalloonsAgain() {
        constexpr float kApart = 2.6f;
        auto spawner = Get<KTConstantSpawner>();
        auto room = Above<KTRoom>();
        if (!room || spawner->spawnTargets.empty()) return;
        Vector2 nozzle = spawner->spawnTargets[0]->Position();
        for (auto* balloon : room->SaveHierarchy->AllWithin<KTDraggableObject>()) {
            if (balloon->CurrentSocketParent() || !IsListed(spawner->prefabsToSpawn, balloon->IdentifierID())) continue;
            bool wasRising = !balloon->Physics()->SupportCollider()->Enabled();  // a FloatingBalloon rises by itself
            if (wasRising && !balloon->Get<FloatingBalloon>()) LetRise(*balloon);
            Vector2 offset = balloon->WorldPosition() - nozzle;
            bool isCloseAbove = std::abs(offset.x) < 1 && offset.y > 0 && offset.y < kApart;
            if (isCloseAbove) balloon->SetWorldPositionY(nozzle.y + kApart);
        }
    }

    // One frame later, because a new balloon gets its weight first. No other one comes before this one has left.
    void Spwner_OnDraggableSpawned() { After(0, &Self::ReleaseBalloons); }
    void ReleaseBalloons() {
        for (auto& nozzle : Get<KTConstantSpawner>()->spawnTargets) {
            auto balloon = GetWithin<KTDraggableObject>(nozzle);
            if (!balloon) continue;
            if (auto room = Above<KTRoom>()) KTUtilities::SetParent(balloon.get(), room->SaveHierarchy->transform);
            balloon->SetScale({1, 1});
            LetRise(*balloon);
        }
    }

    void LetRise(KTDraggableObject& balloon) const {
        constexpr float kLift = -0.5f;  // times gravity
        auto physics = balloon.Physics();
        physics->SupportCollider()->SetEnabled(false);
        physics->SetKinematic(false);
        physics->Body2D()->SetGravityScale(kLift);
        if (drag > 0) physics->Body2D()->SetDrag(drag);
    }
};
DESCRIBE(KTCWeddingBalloonSpawner, drag).ContentOnly({"drag"});

}  // namespace
