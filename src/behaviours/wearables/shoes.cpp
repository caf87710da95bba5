#include "behaviours/wearables/shoes.h"

DESCRIBE(KTEShoes, shoesStates, behindClothing);
DESCRIBE(KTEShoes::ShoesStates, LeftRenderer, RightRenderer);
DESCRIBE(KTEShoesPositionHandler, shoeModules);
DESCRIBE(KTEShoesPositionHandler::ShoeModule, bodyType, gender, state, rightOffset, leftOffset, rightRotation,
         leftRotation);

static void Lay(SpriteRenderer* shoe, Vector3 place, float degrees) {
    shoe->SetEnabled(true);
    shoe->SetFlip(false, false);
    shoe->transform->SetLocalPosition(place);
    shoe->transform->SetEuler({0, 0, degrees});
}

void KTEShoes::ShoesStates::DragSetup() const {
    Lay(LeftRenderer, {0.33f, 0, -0.01f}, 10);
    Lay(RightRenderer, {0.1f, 0, 0}, 4);
}

void KTEShoes::ShoesStates::NormalSetup() const {
    LeftRenderer->SetEnabled(true), RightRenderer->SetEnabled(true);
    LeftRenderer->SetFlip(true, LeftRenderer->FlipY());
    RightRenderer->SetFlip(false, RightRenderer->FlipY());
}

void KTEShoes::ShoesStates::SleepSetup() const {
    LeftRenderer->SetFlip(false, false);
    RightRenderer->SetFlip(false, false);
}

bool KTEShoes::ShoesStates::IsDragSetup() const { return !LeftRenderer->FlipX() && !LeftRenderer->FlipY(); }
