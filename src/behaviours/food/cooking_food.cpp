#include "behaviours/food/cooking_food.h"

#include "behaviours/food/food_item.h"

DESCRIBE(KTECookingFoodItem, fryingSound, currState, cookingStates).NotSaved();
METHODS(KTECookingFoodItem, StartCooking, CancelCooking);

void KTECookingFoodItem::Start() {
    frying = LoopSound(fryingSound);
    rawState = currState;
    auto food = Get<KTEFoodItem>();
    if (!food) return;
    Listen(food->OnReset, &Self::Reset);
    // The food may have been saved half done. If it shows the last picture, it is done.
    auto& looks = food->foodSprites;  // none when its bites are objects
    auto end = cookingStates.end();
    auto shown = looks.empty() ? end : std::find(cookingStates.begin(), end, looks.front());
    int shownState = int(shown - cookingStates.begin());
    if (shownState < rawState) currState = shownState - 1;
    if (food->isCooked) currState = -1;
    if (currState < 0) food->isCooked = true;
}

void KTECookingFoodItem::StartCooking() {
    CancelCooking();
    auto thing = Get<KTDraggableObject>();
    if (!thing || !thing->IsGrowingBack()) ChangeSprite();
}

void KTECookingFoodItem::CancelCooking() {
    frying.Stop();
    CancelAfter(&Self::ChangeSprite);
}

void KTECookingFoodItem::ChangeSprite() {
    auto food = Get<KTEFoodItem>();
    if (currState < 0) {
        if (food) food->isCooked = true;
        return;
    }
    auto& picture = cookingStates.at(currState);
    --currState;
    if (food && !food->foodSprites.empty()) {
        auto looks = food->foodSprites;
        looks.front() = picture;
        if (looks.size() > 1 && looks[1] == picture) looks.erase(looks.begin());  // done, so it has no raw look
        food->ChangeLooks(looks);
        if (currState < 0) food->isCooked = true;  // at once: it may be taken out or saved now
    } else {
        Within<SpriteRenderer>()->SetSprite(picture);
    }
    frying.Play();
    After(1, &Self::ChangeSprite);
}

void KTECookingFoodItem::Reset() {
    CancelCooking();
    currState = rawState;
}
