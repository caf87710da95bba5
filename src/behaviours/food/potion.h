#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/effect.h"

// A potion. Whoever drinks it up turns into the thing that is hidden in the bottle, for two minutes.
class KTEPotion : public KTBehaviour {
    COMPONENT(KTEPotion, KTBehaviour)

    Ref<KTEFoodItem> potion;
    Ref<KTDraggableObject> objectToSpawn;  // the second child, unless set
    Ref<Transform> parentPotion;
    Ref<KTECharacterController> characterToHide;
    Effect particle;
    Ref<KTECharacterController> hiddenCharacter;

    void ReEnableCharacter();  // turns the thing back into the person, and removes the potion
    void FixReEnableCharacter() { ReEnableCharacter(); }  // spells call this one

    void Start() override;
    void WhenPaused() override { ReEnableCharacter(); }

  private:
    void HandleHover(KTHovering* hover);
    void HandleConsumed();
    void SetBottleShown(bool isShown);
};
