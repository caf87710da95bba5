#pragma once
#include "behaviours/food/food_item.h"

// A spoon, a fork or a knife. Held over food, it takes a bite. Held at a mouth, it gives the bite to the eater.
class KTESilverware : public Meal {
    COMPONENT(KTESilverware, Meal)
    using CulteryType = ::CulteryType;

    CulteryType type{};
    Ref<SpriteRenderer> foodSprite;              // the bite on it; a whole piece is a child of it
    float consumeDelay = 0.5f, dipDelay = 0.5f;  // seconds at a mouth; hover time over food

    bool isEmpty() const;
    bool IsSpoon() const;
    bool IsIceCreamSpoon() const;  // known by its name

    void Start() override;
    void BeforeSave() override {
        if (hasSoup) RemoveBite();  // or else the next bites would be as small as soup after a restart
    }
    void OnOverSocketHold(KTSocket* socket) override;
    void OnOverHoverHold(KTHovering* hover) override;

  protected:
    float BiteTime() const override { return consumeDelay; }
    void Taste(KTHovering* mouth) override;

  private:
    void HandleReturned();
    Ref<KTDraggableObject> Piece() const;  // the whole piece on it, or null
    void ShowBite(const Ref<Sprite>& bite, Color color, Vector3 size);
    void ShowSoup(const SpriteRenderer* soup);
    void RemoveBite() { ShowBite(nullptr, kWhite, biteSize); }
    void TakeFood(KTEIFoodItem& food);
    void TakeFrom(KTSocket* dish);
    void ThrowFoodAway(KTSocket* bin);  // null: the food goes back to where it grows
    void PutPieceInto(KTSocket* socket);

    Ref<AudioClip> eatingSound;
    Vector3 biteSize;
    bool hasSoup = false;
};
