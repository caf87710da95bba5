#pragma once
#include "behaviours/pets/pet.h"
#include "behaviours/wearables/clothing.h"

// A stand that wears things like a pet.
class KTEPetMannequin : public KTBehaviour {
    COMPONENT(KTEPetMannequin, KTBehaviour)

    KTEPetController::PetBodyType bodyType{};
    KTEClothing::ClothStateType outfitState{};
    KTEPetController::PetSocketData socketData;

    void Awake() override;

  private:
    void RemoveItem(Object* sender, KTDraggableObject* draggable);
};

// Something that pets wear: folded while it lies about, and drawn for the kinds and poses that it fits. Held over a
// place on a pet's body it fades, and a copy shows how it would look.
class KTEPetWearable : public KTInteractive {
    COMPONENT(KTEPetWearable, KTInteractive)
    using PetBodyType = KTEPetController::PetBodyType;

    struct PetWearableVariants {
        RECORD(PetWearableVariants)
        PetBodyType petType{};
        Ref<GameObject> wearableStand, wearableSit;  // several kinds may share one
    };

    static inline Event<KTEPetWearable*> ShouldSendAnalyticsEvent;  // the player has dressed a pet in it

    KTSocketTag type;
    Ref<GameObject> folded;
    std::vector<PetWearableVariants> worn;

    void UpdateLook(bool doPhysics);  // to what its wearer needs; doPhysics: with colliders and order
    void UpdateLookToFolded();
    bool ShouldIgnoreSocket(KTSocket* socket);  // of a pet for whose kind it isn't made
    bool CheckBodyTypeAndState(PetBodyType bodyType, CharState state) const;
    void StartFadeIn();  // both stop every other routine of it
    void StartFadeOut();

    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;
    void Awake() override;
    void OnEnable() override { StartFadeIn(); }
    void Start() override { UpdateLook(!isPreview); }

  private:
    bool FindWearer(KTSocket* socket);
    void Forget(KTSocket* socket);
    void OnStateChanged(CharState) { UpdateLook(true); }
    void RefitColliders();
    void EndPreview();
    Routine YFadeIn();
    Routine YFadeOut();

    Ref<KTEPetController> pet;  // one of them wears it, or it is held over them
    Ref<KTEPetMannequin> manequin;
    std::vector<Ref<SpriteRenderer>> originalRenderers;  // what the copy hides
    Ref<KTEPetWearable> preview;
    bool isPreview = false;
};
