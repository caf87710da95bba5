#include "behaviours/bathroom/sink.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "engine/object/kept.h"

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

    void HandleRecieve(KTDraggableObject* visitor) {
        auto person = visitor->Get<KTECharacterController>();
        if (person && IsRunning()) person->removeShampooPS();
    }

    void CheckShampoo() {
        if (!IsRunning()) return;
        for (auto list = socket->DraggablesList(); auto& visitor : list)
            if (visitor) Wash(visitor);
    }

    void Wash(KTDraggableObject* visitor) {
        auto person = visitor->Get<KTECharacterController>();
        auto pet = visitor->Get<KTEPetController>();
        auto surface = person || pet ? visitor->Get<KTEPolygon>() : nullptr;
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
    void OnReceivedObject(KTDraggableObject* visitor) override {
        if (auto person = visitor->Get<KTECharacterController>()) person->removeShampooPS();
    }
};
DESCRIBE(KTCRemoveBedBubbles);

}  // namespace
