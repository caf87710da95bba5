#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "core/script.h"

namespace {

// A place where everybody's eyes are at the same height, from a baby's to a giant's: at a car's window, over a counter,
// in a tub.
class EyeLevel : public KTResponse {
    COMPONENT(EyeLevel, KTResponse)
    float height = 1;

    void Prepare() override {  // before the place takes people who were there before a restart
        Super::Prepare();
        if (auto socket = Socket())
            socket->OvverideDraggableLocalPosition = [this](Vector2 offset) {
                return eyeHeight ? Vector2(offset.x, height - *eyeHeight) : offset;
            };
    }

    void OnBeforeReceivedObject(KTDraggableObject* newcomer) override {
        Ref<SpriteRenderer> openEyes;
        if (auto person = newcomer->Get<KTECharacterController>()) openEyes = person->visualData.eyesOpenRenderer;
        if (auto pet = newcomer->Get<KTEPetController>()) openEyes = pet->visualData.eyesOpenRenderer;
        eyeHeight.reset();
        if (openEyes)
            eyeHeight = newcomer->Sprites()->transform->InverseTransformPoint(openEyes->transform->Position()).y;
    }

  private:
    std::optional<float> eyeHeight;  // of the newcomer, above the feet; a toy monkey has none
};
DESCRIBE(EyeLevel, height).NotSaved();

}  // namespace
