#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "behaviours/tools/hose.h"

namespace {

// The surface of a pet that a sponge can wash. After enough rubbing the pet has no dirt any more.
class KTEPolygonPet : public WashableSurface {
    COMPONENT(KTEPolygonPet, WashableSurface)

    bool MoveWashParticle(Vector2 point) override { return Get<KTEPetController>() && Super::MoveWashParticle(point); }
    void ShowCleanParticle() override {
        Super::ShowCleanParticle();
        Get<KTEPetController>()->ResetDirtPatterns();
    }

  protected:
    bool NeedsFoam() const override { return false; }
};
DESCRIBE(KTEPolygonPet).NotSaved();

// The shower head of a tub for pets. While a finger holds it, water runs, and foam rises from the pet in the tub. After
// a while the pet is clean, without dye and patterns.
class KTCShowerPSPlayer : public KTInteractive {
    COMPONENT(KTCShowerPSPlayer, KTInteractive)
    Effect psInst;  // water
    Ref<AudioClip> waterSoundLoop;
    RGameObject psInstBubbles;  // foam
    RComponent rPetSocket;      // the socket in the tub
    float cleanUpDelay = 2;     // seconds
    Ref<KTEHose> hose;
    int orderOnHold = 0;

    void Start() override { water = LoopSound(waterSoundLoop); }
    void OnPointerDown(Vector2) override {
        StartParticles();
        auto tub = rPetSocket.GetTarget<KTSocket>();
        auto pet = tub ? tub->FirstChild() : nullptr;
        auto foam = psInstBubbles.Target();
        if (pet) Effect(GetFrom<KTEInstantiateParticleSystem>(foam)).PlayAt(pet->WorldPosition());
        After(cleanUpDelay, &Self::ResetPet);
    }

    void OnPointerHold(Vector2) override { Draggable()->UpdateSorting(orderOnHold, SpriteLayer::S_INTERACTIVE); }

    void OnPointerUp(Vector2) override {
        StopParticles();
        CancelAllAfter();
        if (hose) hose->layerName = SpriteLayer::S_INTERACTIVE;
    }

    void StartParticles() {
        psInst.Play();
        water.Play();
    }

    void StopParticles() {
        psInst.Stop();
        water.Stop();
    }

    void ResetPet() {
        auto tub = rPetSocket.GetTarget<KTSocket>();
        auto pet = GetWithin<KTEPetController>(tub);
        if (!pet) return;
        using enum KTEPetController::PetBodyType;
        pet->ResetDye(true);
        if (pet->bodyType != Bird && pet->bodyType != Hamster) pet->ResetPatterns();
        pet->ResetDirtPatterns();
        pet->ChangeToSit();
        pet->removeShampooPS();
    }

  private:
    OwnSound water;
};
DESCRIBE(KTCShowerPSPlayer, psInst, waterSoundLoop, psInstBubbles, rPetSocket, cleanUpDelay, hose, orderOnHold);
METHODS(KTCShowerPSPlayer, StartParticles, StopParticles, ResetPet);

}  // namespace
