#pragma once
#include "behaviours/food/food_item.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"

// A pizza: dough that takes toppings, until an oven has baked it. What lies on it then decides what it is. It is handed
// out slice by slice; when all have been eaten, it is dough again.
class KTCCreatePizzaHandler : public KTInteractive {
    COMPONENT(KTCCreatePizzaHandler, KTInteractive)
    struct Recipe {
        RECORD(Recipe)
        std::vector<std::string> ingredientsRequired;     // one of them is enough; the last one there names the pizza
        std::vector<std::string> ingredientsNotRequired;  // only kept
    };
    struct FoodSprites {
        RECORD(FoodSprites)
        std::string name;
        std::vector<Ref<Sprite>> foodSprites;  // baked, from whole to the last slice
    };
    Event<KTCCreatePizzaHandler*> OnPizzaCooked;

    Ref<GameObject> toppings;  // a picture for each; the first one is the dough
    Ref<GameObject> spawners;  // of slices, one for each kind
    Ref<KTSocket> socket;      // where toppings land
    std::vector<Recipe> recipes;
    std::vector<FoodSprites> foodSprites;
    bool cooked = false;
    std::vector<std::string> ingredients;  // all that it was given
    int slicesEaten = 0;
    Color slicesTint = kWhite;  // of one that was burnt

    bool AddIngredient(std::string name);  // whether it is seen
    bool SearchRecipe();
    void CookPiza();
    void Burn(Color tint);
    void LetTake(bool on);  // slices
    void Reset();
    void CutPizza() {}  // for machines of content

    void Start() override;
    void WhenLoaded() override {
        ShowSlices();
        Tint();
    }
    void OnOverSocketRecieve(Object* sender, KTSocket* place) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* place) override;

  private:
    static constexpr int kSlices = 6;
    KTClickSpawner* Slices() const;  // of its kind; null while it is raw
    int SlicesLeft() const;
    void ShowSlices();
    void Tint();
    void HandleTopping(Object*, KTDraggableObject* topping);
    void HandleSlice(Object*, KTDraggableObject* slice);
    void HandleSliceBack(Object* sender, KTBehaviour* slice);
    std::string mainIngredient;
};
