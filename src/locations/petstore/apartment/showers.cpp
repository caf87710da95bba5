#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "engine/machine/state_machine.h"

namespace {

void WashOff(const KTDraggableObject* bather) {
    if (auto character = bather->Get<KTECharacterController>()) character->removeShampooPS();
    if (auto pet = bather->Get<KTEPetController>()) {
        pet->removeShampooPS();
        pet->ResetDirtPatterns();
    }
}

// A place under a shower. While the water runs, it washes off the shampoo of people and pets, and the mud of pets.
class KTCApartmentShowerBubbleDestroyer : public KTResponse {
    COMPONENT(KTCApartmentShowerBubbleDestroyer, KTResponse)
    RGameObject RShowerFsm;  // the shower; its state machine has the variable "isRunning"

    void Start() override { Every(1, 1, &Self::RinseBather); }  // the water may be turned on later
    void OnReceivedObject(KTDraggableObject*) override { RinseBather(); }

  private:
    void RinseBather() {
        auto bather = Socket()->FirstChild();
        auto shower = GetFrom<StateMachineFSM>(RShowerFsm.Target());
        if (bather && shower && shower->Get<FsmBool>("isRunning")) WashOff(bather);
    }
};
DESCRIBE(KTCApartmentShowerBubbleDestroyer, RShowerFsm);

// The water over a bathtub. While it runs, it cleans the person or pet in the tub every few seconds.
class KTCApartmentShowerBubbleDestroyer1 : public KTBehaviour {
    COMPONENT(KTCApartmentShowerBubbleDestroyer1, KTBehaviour)
    RComponent bathtubSocket;

    void Start() override { Every(12, 12, &Self::CheckShampoo); }

  private:
    void CheckShampoo() {
        auto tub = bathtubSocket.GetTarget<KTSocket>();
        auto bather = tub ? tub->FirstChild() : nullptr;
        auto* water = Effect(Within<KTEInstantiateParticleSystem>()).System();
        if (!bather || !water || !water->IsEmitting()) return;
        WashOff(bather);
        auto skin = bather->Within<KTEPolygon>();
        if (skin && !skin->cleanParticle.IsPlaying()) skin->ShowCleanParticle();
    }
};
DESCRIBE(KTCApartmentShowerBubbleDestroyer1, bathtubSocket).Ignores({"charContr", "hasChar"}).NotSaved();

}  // namespace
