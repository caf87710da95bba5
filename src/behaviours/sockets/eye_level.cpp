#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"

namespace {

// A place where everybody's eyes are at the same height, from a baby's to a giant's: at a car's window, over a counter,
// in a tub.
class EyeLevel : public KTResponse {
    COMPONENT(EyeLevel, KTResponse)
    float height = 1;

    void Prepare() override {  // before the place takes people who were there before a restart
        Super::Prepare();
        if (auto place = Socket())
            place->OvverideDraggableLocalPosition = [this](Vector2 at) {
                return eyes ? Vector2(at.x, height - *eyes) : at;
            };
    }

    void OnBeforeReceivedObject(Object*, KTDraggableObject* who) override {
        auto person = who->Get<KTECharacterController>();
        auto pet = who->Get<KTEPetController>();
        auto open = person ? person->visualData.eyesOpenRenderer : pet ? pet->visualData.eyesOpenRenderer : nullptr;
        eyes.reset();
        if (open) eyes = who->Sprites()->transform->InverseTransformPoint(open->transform->Position()).y;
    }

  private:
    std::optional<float> eyes;  // height of a newcomer's eyes above the feet; a toy monkey has none
};
DESCRIBE(EyeLevel, height)
.NotSaved();

}  // namespace
