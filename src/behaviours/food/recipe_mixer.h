#pragma once
#include "behaviours/toolkit/effect.h"
#include "core/objects/hovering.h"

// A bowl for recipes. Solid ingredients are thrown in, liquid ones are poured. The bowl takes every thing that is an
// ingredient of any recipe, and ignores the others. It makes the first recipe that is complete.
class KTECrafting : public KTBehaviour {
    COMPONENT(KTECrafting, KTBehaviour)

    enum class IngredientTintType { AutoTint, Color, NoTint };  // the thing's own colour; `tint`; no change
    struct Ingredient {
        RECORD(Ingredient)
        std::string name;  // things match if their name contains it
        bool liquid = false;
        IngredientTintType type{};
        ::Color tint = kWhite;
        bool gotit = false;
        Vector2 psOffset;  // the spout of the vessel, seen from its pictures
    };
    struct Effect {
        RECORD(Effect)
        Ref<GameObject> go;
        Ref<AudioClip> audio;
        float length = 0;  // seconds
    };
    struct Recipe {
        RECORD(Recipe)
        std::string name;
        Ref<GameObject> result;  // is shown when the recipe is complete
        Effect effect;
        List<Ingredient> ingredients;
    };
    using DelegateCrafter = Event<KTECrafting*, std::string>;
    DelegateCrafter OnIngredientReceive, OnRecipeComplete;

    Ref<AudioClip> throwingReceiveSound, pouringReceiveSound;
    bool canCraft = true;        // false: it is closed, or a finished dish is in it
    Ref<GameObject> fillObject;  // the mixture
    static constexpr Vector2 kRim{-0.02f, 0.48f};
    Vector2 snapLiquidTo = kRim;  // place of a pouring vessel; (0, 0) means kRim, too
    Ref<GameObject> solidParticleSystem, liquidParticleSystem;
    Effect globalEffect;       // for recipes without one
    Ref<KTHovering> hovering;  // its opening; the first region below it, unless set
    List<Recipe> recipes;

    const Recipe* GetLastRecipe() const { return lastRecipe < 0 ? nullptr : &recipes[lastRecipe]; }
    void ResetLastRecipe() { lastRecipe = -1; }
    void ResetAll();  // empties the bowl for the next recipe
    bool IsEmptyInventory() const;
    void ReceiveIngredient(const std::string& ingredient, KTDraggableObject* thing = nullptr);
    // For partners. These two only send the event.
    void EventIngredientComplete(std::string name) { OnIngredientReceive(this, name); }
    void EventRecipeComplete(std::string name) { OnRecipeComplete(this, name); }

    void Start() override;
    void BeforeSave() override;

  private:
    const Ingredient* IsValidIngredient(const KTDraggableObject* thing) const;
    void OnDraggableEnter(KTDraggableObject* thing);
    void OnDraggableLeave(KTDraggableObject* thing);
    void OnDraggableDrop(KTDraggableObject* thing);
    void ClearInventory();
    bool ProcessRecipe(int index);
    void Tint(const Ingredient& ingredient, KTDraggableObject* thing);
    void FallIn(Ref<KTDraggableObject> thing);
    static bool HasAllIngredients(const Recipe& recipe);
    Routine YThrow(Ref<KTDraggableObject> thing);
    Routine YPour(Ref<KTDraggableObject> vessel, Ingredient ingredient);
    Routine YTurnBack(Ref<KTDraggableObject> vessel);
    Routine YShowEffect(Effect effect);

    List<std::pair<Ref<KTDraggableObject>, RoutineHandle>> spinners;  // vessels that pour now
    List<Ref<KTDraggableObject>> thingsFlyingIn;
    Ref<ParticleSystem> psSolid, psLiquid;
    OwnSound pouring;
    int lastRecipe = -1;
};
