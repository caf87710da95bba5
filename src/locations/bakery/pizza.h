#pragma once
#include "behaviours/food/food_item.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"

// A pizza. At first it is dough and takes toppings. When an oven bakes it, the toppings decide the kind of pizza. Then
// it is handed out slice by slice. When all slices have been eaten, it is dough again.
class KTCCreatePizzaHandler : public KTInteractive {
    COMPONENT(KTCCreatePizzaHandler, KTInteractive)
    struct Recipe {
        RECORD(Recipe)
        List<std::string> ingredientsRequired;     // one is enough; the last one found names the pizza
        List<std::string> ingredientsNotRequired;  // not used, but kept for saved rooms
    };
    struct FoodSprites {
        RECORD(FoodSprites)
        std::string name;
        List<Ref<Sprite>> foodSprites;  // baked, from whole to the last slice
    };
    Event<KTCCreatePizzaHandler*> OnPizzaCooked;

    Ref<GameObject> toppings;  // a picture for each; the one at kDough is the dough
    Ref<GameObject> spawners;  // of slices, one for each kind
    Ref<KTSocket> socket;      // where toppings land
    List<Recipe> recipes;
    List<FoodSprites> foodSprites;
    bool cooked = false;
    List<std::string> ingredients;  // all toppings that it was given
    int slicesEaten = 0;
    Color slicesTint = kWhite;  // white: not burnt

    bool AddIngredient(std::string name);  // returns whether there is a picture for it
    bool SearchRecipe();                   // finds the main ingredient; false: no topping fits a recipe
    void CookPiza();                       // into the pizza that SearchRecipe has found
    void Burn(Color tint);
    void SetTakeable(bool on);  // whether slices can be taken
    void Reset();
    void CutPizza() {}  // does nothing; called by state machines in the content

    void Start() override;
    void WhenLoaded() override {
        ShowSlices();
        TintSlices();
    }

    void OnOverSocketRecieve(KTSocket* place) override;
    void OnRemovedFromSocket(KTSocket* place) override;

  private:
    static constexpr int kSlices = 6, kDough = 0;
    const FoodSprites* BakedLook() const;
    List<KTClickSpawner*> AllSpawners() const;
    List<KTClickSpawner*> SliceSpawners() const;  // those for its kind; none while the pizza is raw
    List<KTClickSpawner*> SpawnersNamedIn(const std::string& names) const;
    void ShowBaked();  // instead of dough and toppings
    void HideToppings() {
        if (toppings) ShowOnlyChild(toppings->transform, -1);
    }
    void RemoveEarlierSlices();
    int SlicesLeft() const;
    void ShowSlices();
    void TintSlices();
    void SetToppable(bool on) {  // whether toppings can be put on it
        if (socket) socket->SetCollider(on);
    }
    void HandleTopping(KTDraggableObject* topping);
    void HandleSlice(KTDraggableObject* slice);
    void HandleSliceBack(Object* sender);
    std::string mainIngredient;  // decides the kind of pizza; empty: none is found yet
};
