/*
 * Makes a seat refuse whatever is not a character with a baby's body, so things and bigger people
 * can't be put there.
 */
#include "behaviours/characters/character.h"
#include "core/script.h"

namespace {

// A seat for babies alone.
class KTCApartmentToddlerSittingPosition : public KTResponse {
    COMPONENT(KTCApartmentToddlerSittingPosition, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        auto character = thing->Get<KTECharacterController>();
        return !character || character->bodyType != CharacterBodyType::Baby;
    }
};
DESCRIBE(KTCApartmentToddlerSittingPosition);

}  // namespace
