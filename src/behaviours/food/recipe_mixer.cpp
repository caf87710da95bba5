/*
 * Turns things brought to the opening of a bowl into marked ingredients, and a full set of marks
 * into a dish. A solid is thrown in when it is dropped, a liquid starts to pour when it enters,
 * and both paths end in ReceiveIngredient. That sets the gotit marks, which are the whole
 * inventory, and asks ProcessRecipe whether a recipe is complete. Completion clears the marks and
 * turns canCraft off, so the hover handlers accept no new ingredient until it is on again, as
 * after ResetAll. BeforeSave and Start carry a finished dish over a restart by means of the same
 * marks.
 */
#include "behaviours/food/recipe_mixer.h"

#include "behaviours/food/egg.h"
#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/names.h"
#include "core/objects/hovering.h"
#include "engine/particles/particle_system.h"

DESCRIBE(KTECrafting::Ingredient, name, liquid, type, tint, gotit, psOffset);
EVENTS(KTECrafting, OnIngredientReceive, OnRecipeComplete);
DESCRIBE(KTECrafting::Effect, go, audio, length);
DESCRIBE(KTECrafting::Recipe, name, result, effect, ingredients);
// lastRecipe is not in this list, so Start has to find it again from canCraft and the gotit marks.
DESCRIBE(KTECrafting, throwingReceiveSound, pouringReceiveSound, canCraft, fillObject, snapLiquidTo,
         solidParticleSystem, liquidParticleSystem, globalEffect, hovering, recipes);
METHODS(KTECrafting, ResetAll, ResetLastRecipe, ClearInventory, ProcessRecipe, EventIngredientComplete,
        EventRecipeComplete);
// Called with a name alone, there is no thing to take a colour from, so Tint falls back to the
// tint of the ingredient.
METHOD_AS(KTECrafting, ReceiveIngredient,
          [](KTECrafting& mixer, const std::string& ingredient) { mixer.ReceiveIngredient(ingredient); });

// Prefers the system of a KTEInstantiateParticleSystem. It is stopped at once, so that it stays
// quiet until an ingredient needs it. The result may be null.
static Ref<ParticleSystem> SystemOf(const Ref<GameObject>& holder) {
    if (!holder) return nullptr;
    auto made = holder->Within<KTEInstantiateParticleSystem>();
    Ref<ParticleSystem> system = made ? made->ParticleSystem() : holder->Within<ParticleSystem>();
    if (system) system->Stop();
    return system;
}

void KTECrafting::Start() {
    // A result that was ready when the town was saved is still in the bowl.
    auto isReady = [this](const Recipe& recipe) { return !canCraft && HasAllIngredients(recipe); };
    auto ready = std::ranges::find_if(recipes, isReady);
    if (ready != recipes.end()) {
        lastRecipe = int(ready - recipes.begin());
        ClearInventory();
    }
    pouring = LoopSound(pouringReceiveSound);
    SetShown(fillObject, lastRecipe >= 0 || !IsEmptyInventory());
    SetShown(globalEffect.go, false);
    for (int i = 0; i < int(recipes.size()); ++i)
        if (auto& result = recipes[i].result) result->SetActive(i == lastRecipe);
    psSolid = SystemOf(solidParticleSystem);
    psLiquid = SystemOf(liquidParticleSystem);
    if (!hovering) hovering = Within<KTHovering>(Inactive::Include);
    if (!hovering) return;
    Listen(hovering->OnDraggableEnterRegion, &Self::OnDraggableEnter);
    Listen(hovering->OnDraggableLeaveRegion, &Self::OnDraggableLeave);
    Listen(hovering->OnDraggableDropOverRegion, &Self::OnDraggableDrop);
}

// Gives the first ingredient whose name is part of the thing's name, whether or not it is marked
// already. If two recipes list it, liquid, tint and psOffset come from the earlier one. The
// pointer leads into recipes, so YPour takes a copy that lasts over its frames.
const KTECrafting::Ingredient* KTECrafting::IsValidIngredient(const KTDraggableObject* thing) const {
    auto food = thing->Get<KTEFoodItem>();
    bool isShell = IsEgg(thing) && food && food->currentState <= 0;
    if (isShell) return nullptr;
    for (auto& recipe : recipes) {
        for (auto& ingredient : recipe.ingredients) {
            if (!ingredient.name.empty() && NameContains(thing, ingredient.name, Letters::AnyCase)) return &ingredient;
        }
    }
    return nullptr;
}

// ---- over its opening

// Nobody can eat or drink an ingredient while it is over the bowl.
static void SetServable(KTDraggableObject* ingredient, bool isServable) {
    if (auto food = ingredient->Get<KTEFoodItem>()) food->SetEnabled(isServable);
    if (auto bottle = ingredient->Get<KTEBottle>()) bottle->SetEnabled(isServable);
}

void KTECrafting::OnDraggableEnter(KTDraggableObject* thing) {
    SetServable(thing, false);
    auto* ingredient = canCraft ? IsValidIngredient(thing) : nullptr;
    if (!ingredient || !ingredient->liquid) return;
    spinners.emplace_back(thing, StartRoutine(YPour(thing, *ingredient)));
}

void KTECrafting::OnDraggableLeave(KTDraggableObject* thing) {
    SetServable(thing, true);
    // Only vessels that began to pour are listed. One that leaves early gives nothing, because
    // YPour hands over the ingredient in its last step.
    std::erase_if(spinners, [&](auto& spinner) {
        if (spinner.first != thing) return false;
        spinner.second.Stop();
        StartRoutine(YTurnBack(thing));
        return true;
    });
}

void KTECrafting::OnDraggableDrop(KTDraggableObject* thing) {
    auto* ingredient = canCraft ? IsValidIngredient(thing) : nullptr;
    if (!ingredient) return;
    if (!ingredient->liquid) {
        StartRoutine(YThrow(thing));
        return;
    }
    if (ingredient->gotit) return;
    // Small children let a bottle go before it has poured, so this counts, too.
    PlaySoundHere(pouringReceiveSound);
    ReceiveIngredient(thing->GetName(), thing);
}

// The thing flies into the bowl in an arc. On its way it turns and shrinks.
Routine KTECrafting::YThrow(Ref<KTDraggableObject> thing) {
    thingsFlyingIn.push_back(thing);
    thing->Physics()->SetSimulated(false);
    thing->Physics()->DraggableCollider()->SetEnabled(false);
    Vector2 start = thing->WorldPosition();
    // FallIn takes the thing off the list. So if BeforeSave lands it early, this loop ends and the
    // thing is not received twice.
    auto isFlying = [&] { return thing && IsListed(thingsFlyingIn, thing); };
    for (float part = 0; part < 1 && isFlying();) {
        // The flight takes 0.4 seconds, as part grows by 2.5 a second. Halfway, at 0.5, the thing
        // is 0.5 above the straight line, turned by 90 degrees and at scale 0.5.
        part = std::min(part + 2.5f * Time::Delta(), 1.f);
        Vector2 arc(0, std::sin(part * kPi) * 0.5f);
        thing->SetWorldPosition(Lerp(start, WorldPosition(), part) + arc);
        thing->SetWorldRotation(part * 180);
        thing->SetScale({1 - part, 1 - part});
        co_await NextFrame();
    }
    if (isFlying()) FallIn(thing);
}

void KTECrafting::FallIn(Ref<KTDraggableObject> thing) {
    std::erase(thingsFlyingIn, thing);
    if (!thing) return;
    auto* ingredient = IsValidIngredient(thing);
    if (psSolid && ingredient) {
        psSolid->startColor = ingredient->tint;
        psSolid->Play();
    }
    if (auto sound = PlaySoundHere(throwingReceiveSound)) sound->SetPitch(0.25f);
    ReceiveIngredient(thing->GetName(), thing);
    SetWorldRotation(0);  // a tilted bowl stands up
    thing->SetWorldRotation(0);
    thing->DestroyMe();
}

// Things that fly fall in before the save. A finished recipe is saved as a complete list of ingredients.
void KTECrafting::BeforeSave() {
    // Loops over a copy, because FallIn erases from the list. This has to come before the test
    // below, since the last thing to land can complete a recipe.
    for (auto& thing : std::vector(thingsFlyingIn)) FallIn(thing);
    if (canCraft || lastRecipe < 0) return;
    ClearInventory();
    for (auto& ingredient : recipes[lastRecipe].ingredients) ingredient.gotit = true;
}

Routine KTECrafting::YPour(Ref<KTDraggableObject> vessel, Ingredient ingredient) {
    auto sprites = vessel->Sprites();
    float side = vessel->WorldPosition().x < WorldPosition().x ? -1.f : 1.f;
    vessel->lockPosition = true;
    // The vessel stands aside by the height of its spout, so that the turn brings the spout back
    // over the rim. With psOffset (0, 0.5) on the right side, the vessel stands 0.5 to the right,
    // and 90 degrees turn the spout from (0, 0.5) to (-0.5, 0).
    vessel->SetWorldPosition(WorldPosition() + (snapLiquidTo == Vector2() ? kRim : snapLiquidTo) +
                             Vector2(side * ingredient.psOffset.y, 0));
    float firstAngle = DeltaAngle(0, sprites->WorldRotation());
    Vector3 spout(ingredient.psOffset.x, ingredient.psOffset.y);  // in world units, however large the vessel is
    if (psLiquid) {
        psLiquid->startColor = ingredient.tint;
        // The stream flows away from the vessel. abs makes this repeatable: for a vessel on the
        // right, both 2 and -2 become -2.
        psLiquid->velocityOverLifetime.x = -side * std::abs(psLiquid->velocityOverLifetime.x);
    }
    co_await Over(1 / 1.2f, [=, this](float part) {
        sprites->SetWorldRotation(Lerp(firstAngle, side * 90, part));
        if (psLiquid)
            psLiquid->transform->SetPosition(sprites->WorldPosition3() + sprites->transform->Rotation() * spout);
        if (psLiquid && part > 0.7f) psLiquid->Play();
    });
    pouring.Play();
    ReceiveIngredient(vessel->GetName(), vessel);
}

Routine KTECrafting::YTurnBack(Ref<KTDraggableObject> vessel) {
    pouring.Stop();
    if (psLiquid) {
        psLiquid->Stop();
        psLiquid->Clear();
    }
    vessel->lockPosition = false;
    auto sprites = vessel->Sprites();
    float firstAngle = DeltaAngle(0, sprites->LocalRotation());
    co_await Over(1 / 2.6f, [=](float part) {
        if (sprites) sprites->SetLocalRotation(Lerp(firstAngle, 0, part));
    });
}

// ---- the recipes

void KTECrafting::ReceiveIngredient(const std::string& name, KTDraggableObject* thing) {
    if (name.empty()) return;
    // Each recipe keeps its own marks, so one thing counts for every recipe up to the first one it
    // completes. There the loop ends, or else the thing would leave marks in later recipes after
    // ProcessRecipe has cleared them all.
    for (int i = 0; i < int(recipes.size()); ++i) {
        for (auto& ingredient : recipes[i].ingredients) {
            // An empty name would be found in every name, so such an ingredient is passed over and
            // stays unmarked.
            if (ingredient.gotit || ingredient.name.empty()) continue;
            if (InSmallLetters(name).find(InSmallLetters(ingredient.name)) == std::string::npos) continue;
            ingredient.gotit = true;
            if (ingredient.type == IngredientTintType::NoTint) continue;
            Tint(ingredient, thing);
            OnIngredientReceive(this, ingredient.name);
        }
        if (ProcessRecipe(i)) return;
    }
}

// The colour of a drink, or of food.
static Color OwnColor(const KTDraggableObject* thing, bool isLiquid) {
    Color color = kWhite;
    auto food = thing->Within<KTEFoodItem>();
    auto liquid = isLiquid ? thing->Within<KTELiquidItem>() : nullptr;
    if (food) color = food->eatParticleColor;
    if (liquid) color = liquid->color;
    // With alpha 0 the mixture would be invisible, so (1, 0, 0, 0) becomes (1, 0, 0, 1).
    return color.a == 0 ? color.WithAlpha(1) : color;
}

void KTECrafting::Tint(const Ingredient& ingredient, KTDraggableObject* thing) {
    if (!fillObject) return;
    auto color = ingredient.tint == kClear ? kWhite : ingredient.tint;
    if (thing && ingredient.type == IngredientTintType::AutoTint) color = OwnColor(thing, ingredient.liquid);
    fillObject->SetActive(true);
    for (auto* renderer : fillObject->AllWithin<SpriteRenderer>()) renderer->SetColor(color);
}

bool KTECrafting::HasAllIngredients(const Recipe& recipe) {
    return std::ranges::all_of(recipe.ingredients, [](auto& ingredient) { return ingredient.gotit; });
}

bool KTECrafting::ProcessRecipe(int index) {
    if (index < 0 || index >= int(recipes.size()) || !HasAllIngredients(recipes[index])) return false;
    auto& recipe = recipes[index];
    ClearInventory();
    // The state is complete before the event goes out, so a listener gets this recipe from
    // GetLastRecipe, and nothing here overwrites a ResetAll it calls.
    lastRecipe = index;
    canCraft = false;
    SetShown(recipe.result, true);
    StartRoutine(YShowEffect(recipe.effect));
    OnRecipeComplete(this, recipe.name);
    return true;
}

Routine KTECrafting::YShowEffect(Effect effect) {
    // Object and sound fall back to globalEffect separately, but the length goes with the object.
    // A recipe with only a sound plays it and shows the global particles for globalEffect.length.
    auto shown = effect.go ? effect.go : globalEffect.go;
    PlaySoundHere(effect.audio ? effect.audio : globalEffect.audio);
    if (!shown) co_return;
    shown->SetActive(true);
    for (auto* system : shown->AllWithin<ParticleSystem>()) system->Play();
    co_await Seconds(effect.go ? effect.length : globalEffect.length);
    for (auto* system : shown->AllWithin<ParticleSystem>()) system->Stop();
}

void KTECrafting::ClearInventory() {
    for (auto& recipe : recipes)
        for (auto& ingredient : recipe.ingredients) ingredient.gotit = false;
}

// Leaves lastRecipe and the shown result as they are; ResetLastRecipe forgets the recipe.
void KTECrafting::ResetAll() {
    SetShown(fillObject, false);
    ClearInventory();
    canCraft = true;
}

bool KTECrafting::IsEmptyInventory() const {
    return std::ranges::none_of(recipes, [](auto& recipe) {
        return std::ranges::any_of(recipe.ingredients, [](auto& ingredient) { return ingredient.gotit; });
    });
}
