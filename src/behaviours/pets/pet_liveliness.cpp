#include "behaviours/pets/pet.h"

namespace {

// Shows a pet's feelings: it laughs while a finger holds it, and opens its mouth for a thing that is held there.
class PetLiveliness : public KTInteractive {
    COMPONENT(PetLiveliness, KTInteractive)
    Ref<SpriteRenderer> mouth;
    Ref<Sprite> calmMouth, openMouth, calmEyes, laughingEyes;

    void Awake() override { SetLaughing(false); }
    void Start() override {
        auto region = Get<KTEPetController>()->socketData.mouth;
        Listen(region->OnDraggableEnterRegion, &Self::OpenMouth);
        Listen(region->OnDraggableLeaveRegion, &Self::CloseMouth);
    }

    void OnPointerDown(Vector2) override { SetLaughing(true); }
    void OnPointerUp(Vector2) override { SetLaughing(false); }

  private:
    void SetLaughing(bool isLaughing) {
        mouth->SetSprite(isLaughing ? openMouth : calmMouth);
        Get<KTEPetController>()->visualData.eyesOpenRenderer->SetSprite(isLaughing ? laughingEyes : calmEyes);
    }

    void OpenMouth() { mouth->SetSprite(openMouth); }
    void CloseMouth() { mouth->SetSprite(calmMouth); }
};
DESCRIBE(PetLiveliness, mouth, calmMouth, openMouth, calmEyes, laughingEyes);

}  // namespace
