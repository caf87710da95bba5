/*
 * Passes the start, stop or end of heating on to the food found inside an object, while the
 * cooking itself is left to the components of that food.
 */
#include "behaviours/food/frying.h"

#include "behaviours/food/cooking_food.h"
#include "behaviours/food/egg.h"
#include "behaviours/food/food_item.h"

void StartFrying(const GameObject* pan) {
    for (auto* egg : pan->AllWithin<KTEEgg>()) egg->StartCooking();
    // Dough is looked up singly and may be null, unlike the eggs.
    if (auto dough = pan->Within<KTECookingFoodItem>()) dough->StartCooking();
}

void StopFrying(const GameObject* pan) {
    for (auto* egg : pan->AllWithin<KTEEgg>()) egg->StopAllCooking();
    if (auto dough = pan->Within<KTECookingFoodItem>()) dough->CancelCooking();
}

void Bake(const GameObject* oven, bool withSteam) {
    for (auto* food : oven->AllWithin<KTEFoodItem>()) food->CookFood(withSteam);
    for (auto* egg : oven->AllWithin<KTEEgg>()) egg->Bake();
}
