#include "behaviours/bathroom/sink.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/wearables/make_up.h"
#include "engine/object/unused_fields.h"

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
DESCRIBE_WITH_UNUSED(KTCShower, socket, UNUSED_FIELD(Ref<GameObject>, cleanParticlePrefab));
METHODS(KTCShower, CheckShampoo);

// A bed that takes the shampoo out of people's hair.
class KTCRemoveBedBubbles : public KTResponse {
    COMPONENT(KTCRemoveBedBubbles, KTResponse)
    void OnReceivedObject(KTDraggableObject* visitor) override {
        if (auto person = visitor->Get<KTECharacterController>()) person->removeShampooPS();
    }
};
DESCRIBE(KTCRemoveBedBubbles);

// The place below a shower. A tap on the shower lets the water run for a while, which cleans whoever is in this place.
class KTCBeachShower : public KTBehaviour {
    COMPONENT(KTCBeachShower, KTBehaviour)
    float removeDuration = 1;  // seconds between two checks
    Ref<AudioClip> waterSound;
    RGameObject showerGo;
    bool soundLasts = false;  // waterSound is repeated as long as water runs; else it is heard once after a tap

    void Start() override {
        if (soundLasts) rushing = LoopSound(waterSound);
        Listen(Get<KTSocket>()->OnReceivedObject, &Self::BeginChecks);
        BeginChecks();
    }

    void WhenLoaded() override {
        auto shower = showerGo.Target();
        if (!shower) return;
        water = shower->Within<KTEInstantiateParticleSystem>();
        Listen(shower->Within<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown);
    }

    void Update() override {  // other scripts can turn the water on and off, too
        rushing.SetPlaying(water.IsPlaying());
    }

  private:
    void HandleOnPointerDown() {
        if (water.IsPlaying()) return;
        water.Play();
        if (!soundLasts) PlaySoundHere(waterSound);
    }

    void BeginChecks() { Every(removeDuration, removeDuration, &Self::RemoveBubbles); }
    void RemoveBubbles() {
        auto guest = Get<KTSocket>()->FirstChild();
        if (!guest || !IsRoomShown()) return;
        auto person = guest->Within<KTECharacterController>();
        auto pet = guest->Within<KTEPetController>();  // also one that a person holds
        for (auto& outline : {GetFrom<KTEPolygon>(person), GetFrom<KTEPolygon>(pet)})
            if (outline && !(outline->cleanParticle && outline->cleanParticle->isPlaying)) outline->ShowCleanParticle();
        if (!water.IsPlaying()) return;
        if (person && person->hasShampooPS()) {
            person->removeShampooPS();
            WashFace(*person);
        }
        if (pet && (!pet->_dirtPatterns || pet->_dirtPatterns->ActiveSelf())) {
            pet->removeShampooPS();
            pet->ResetDirtPatterns();
        }
    }

    Effect water;
    OwnSound rushing;
};
DESCRIBE_WITH_UNUSED(KTCBeachShower, removeDuration, waterSound, showerGo,
                     UNUSED_FIELD(Ref<GameObject>, cleanParticlePrefab), soundLasts)
    .ContentOnly({"soundLasts"});

}  // namespace
