#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "behaviours/tools/hose.h"

namespace {

// A pet under a sponge. Once it has been rubbed long enough, there is no dirt on it any more.
class KTEPolygonPet : public WashableSurface {
    COMPONENT(KTEPolygonPet, WashableSurface)

    void ShowCleanParticle() override {
        Super::ShowCleanParticle();
        Get<KTEPetController>()->ResetDirtPatterns();
    }
};
DESCRIBE(KTEPolygonPet)
.NotSaved();

// The head of a shower: as long as it is held, water runs, and foam rises from the pet in its tub. After a while that
// one is clean, and dye and patterns are washed off.
class KTCShowerPSPlayer : public KTInteractive {
    COMPONENT(KTCShowerPSPlayer, KTInteractive)
    Effect psInst;  // water
    Ref<AudioClip> waterSoundLoop;
    RGameObject psInstBubbles;  // foam
    RComponent rPetSocket;      // in the tub
    float cleanUpDelay = 2;     // seconds
    Ref<KTEHose> hose;
    int orderOnHold = 0;

    void Start() override { water = LoopSound(waterSoundLoop); }
    void OnPointerDown(Object*, Vector2) override {
        psInst.Play();
        water.Play();
        auto tub = rPetSocket.GetTarget<KTSocket>();
        auto pet = tub ? tub->FirstChild() : nullptr;
        if (pet && psInstBubbles.IsAssigned())
            Effect(psInstBubbles.Target()->Get<KTEInstantiateParticleSystem>()).PlayAt(pet->WorldPosition());
        After(cleanUpDelay, &KTCShowerPSPlayer::ResetPet);
    }
    void OnPointerHold(Object*, Vector2) override {
        Draggable()->UpdateSorting(orderOnHold, SpriteLayer::S_INTERACTIVE);
    }
    void OnPointerUp(Object*, Vector2) override {
        psInst.Stop();
        water.Stop();
        CancelAllAfter();
        if (hose) hose->layerName = SpriteLayer::S_INTERACTIVE;
    }

  private:
    void ResetPet() {
        auto tub = rPetSocket.GetTarget<KTSocket>();
        auto pet = tub ? tub->Below<KTEPetController>() : nullptr;
        if (!pet) return;
        using enum KTEPetController::PetBodyType;
        pet->ResetDye(true);
        if (pet->bodyType != Bird && pet->bodyType != Hamster) pet->ResetPatterns();
        pet->ResetDirtPatterns();
        pet->ChangeToSit();
        pet->removeShampooPS();
    }
    OwnSound water;
};
DESCRIBE(KTCShowerPSPlayer, psInst, waterSoundLoop, psInstBubbles, rPetSocket, cleanUpDelay, hose, orderOnHold);

}  // namespace
