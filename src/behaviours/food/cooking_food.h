#pragma once
#include "core/script.h"

// Food that is cooked step by step, like dough. While it cooks, it sizzles and changes its picture every second.
class KTECookingFoodItem : public KTBehaviour {
    COMPONENT(KTECookingFoodItem, KTBehaviour)
    Ref<AudioClip> fryingSound;
    int currState = 0;                // index of the next picture; below 0: the food is done
    List<Ref<Sprite>> cookingStates;  // from done to nearly raw

    void StartCooking();  // goes on where it was stopped
    void CancelCooking();

    void Start() override;

  private:
    void ChangeSprite();
    void Reset();

    OwnSound frying;
    int rawState = 0;
};
