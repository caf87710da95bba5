#pragma once
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "behaviours/generic/effect.h"

// Whoever drinks it up turns into the thing that is hidden in it, for two minutes.
class KTEPotion : public KTBehaviour {
    COMPONENT(KTEPotion, KTBehaviour)

    Ref<KTEFoodItem> potion;
    Ref<KTDraggableObject> objectToSpawn;  // the second child, unless set
    Ref<Transform> parentPotion;
    Ref<KTECharacterController> characterToHide;
    Effect particle;
    Ref<KTECharacterController> hiddenCharacter;

    void ReEnableCharacter();  // he is himself again, and the potion is gone

    void Start() override;

  private:
    void HandleHover(Object* sender, KTHovering* hover);
    void HandleConsumed(Object* sender);
    void ShowBottle(bool shown);
};
