/*
 * Turns time at a mouth into tastes: each completed BiteTime gives one, and letting go gives one
 * only if the hold gave none.
 */
#include "behaviours/food/meal.h"

#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"
#include "behaviours/food/food_item.h"
#include "core/persistence/sharing.h"

DESCRIBE(Meal);

bool Meal::IsMouth(const KTHovering* hover) const { return Food::IsMouth(hover); }

void Meal::OnOverHoverHold(KTHovering* hover) {
    if (!IsMouth(hover) || !TakeHoldTime(Draggable(), BiteTime())) return;
    wasTasted = true;
    Taste(hover);
}

void Meal::OnOverHoverUp(KTHovering* hover) {
    if (!IsMouth(hover) || Saving::IsPreparingSave()) return;
    if (!wasTasted) Taste(hover);
    // A mouth without a character above it still tastes, but no hand takes the rest.
    auto person = hover->Above<KTECharacterController>();
    if (person) GiveToFreeHand(*person, Draggable());
}
