#pragma once
#include "behaviours/pets/pet.h"
#include "behaviours/wearables/clothing.h"

// A mannequin for pets' clothes.
class KTEPetMannequin : public KTBehaviour {
    COMPONENT(KTEPetMannequin, KTBehaviour)

    KTEPetController::PetBodyType bodyType{};
    KTEClothing::ClothStateType outfitState{};
    KTEPetController::PetSocketData socketData;

    CharState Pose() const;  // in which it shows outfits; None: it shows none

    void Awake() override;

  private:
    void RemoveItem(KTDraggableObject* thing);
};

// Clothes for pets: folded while they lie about, with a look for each kind and pose that they fit. While a finger holds
// them over a socket on a pet, they fade, and a copy in the socket shows how they would look.
class KTEPetWearable : public KTInteractive {
    COMPONENT(KTEPetWearable, KTInteractive)
    using PetBodyType = KTEPetController::PetBodyType;

    struct PetWearableVariants {
        RECORD(PetWearableVariants)
        PetBodyType petType{};
        Ref<GameObject> wearableStand, wearableSit;  // several kinds can share a look
    };

    static inline Event<KTEPetWearable*> ShouldSendAnalyticsEvent;  // the player has put this outfit on a pet

    Ref<GameObject> folded;
    List<PetWearableVariants> worn;

    void UpdateLook(bool doPhysics);  // shows the look for its wearer; doPhysics: also fits colliders and order
    void UpdateLookToFolded();
    bool ShouldIgnoreSocket(KTSocket* socket);  // true for pets whose kind can't wear it
    bool CheckBodyTypeAndState(PetBodyType bodyType, CharState state) const;
    void StartFadeIn();  // both stop all other routines of this script
    void StartFadeOut();

    void OnPointerDown(Vector2 position) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;
    void Awake() override;
    void OnEnable() override { StartFadeIn(); }
    void Start() override { UpdateLook(!isPreview); }

  private:
    GameObject* ShowLook();  // for its wearer; null when no worn look is seen
    bool FindWearer(KTSocket* socket);
    void Forget(KTSocket* socket);
    void OnStateChanged() { UpdateLook(true); }
    void EndPreview();
    Routine YFadeIn();
    Routine YFadeOut();

    Ref<KTEPetController> pet;  // the wearer, or the one below the finger; the other is null
    Ref<KTEPetMannequin> manequin;
    List<Ref<SpriteRenderer>> originalRenderers;  // pictures that the preview hides
    Ref<KTEPetWearable> preview;
    bool isPreview = false;
};
