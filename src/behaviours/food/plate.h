#pragma once
#include "behaviours/food/food_item.h"

// On the socket of a dish: food lies in it, and soup. Held over a bin for a while, it is emptied there.
class KTEPlate : public KTBehaviour {
    COMPONENT(KTEPlate, KTBehaviour)

    std::vector<CulteryType> canTakeWith, canPutWith;
    bool canDropToTrash = true;
    int soupPortions = 5;       // spoonfuls
    int _consumedPortions = 0;  // of the soup that is in it

    Ref<KTSocket> PlateSocket() const { return Get<KTSocket>(); }
    bool HasSoup() const { return bool(soupInstance); }
    Ref<GameObject> SoupInstance() const { return soupInstance; }
    bool CheckType(CulteryType type, bool take) const;
    void PourSoup(const Ref<GameObject>& soup);  // a copy of what the ladle holds
    void scaleSoup();                            // a spoonful is gone
    void RemoveSoup();

    void Start() override;

  private:
    bool IgnoreDraggable(KTDraggableObject* draggable, Vector2 position);
    void HandleRecieve(Object* sender, KTDraggableObject* draggable);
    void HandleHold(Object* sender, KTSocket* socket);
    void HandleReturned(Object*) { RemoveSoup(); }
    Routine YThrowFood(Ref<KTSocket> bin);

    Ref<GameObject> soupInstance;
    Ref<KTDraggableObject> dish;
    RoutineHandle throwing;
};

// A spoon, a fork or a knife: takes a bite where it is held over food, and gives it to whoever it is held to.
class KTESilverware : public Meal {
    COMPONENT(KTESilverware, Meal)
    using CulteryType = ::CulteryType;

    CulteryType type{};
    Ref<SpriteRenderer> foodSprite;              // what it carries; a whole piece lies below it
    float consumeDelay = 0.5f, dipDelay = 0.5f;  // seconds at a mouth, over food

    bool isEmpty() const;
    bool IsSpoon() const;

    void Start() override;
    void OnOverSocketHold(Object* sender, KTSocket* socket) override;
    void OnOverHoverHold(Object* sender, KTHovering* hover) override;

  protected:
    float BiteTime() const override { return consumeDelay; }
    void Taste(KTHovering* mouth) override;

  private:
    void HandleReturned(Object* sender);
    Ref<KTDraggableObject> Piece() const;  // until a finger takes it off
    void Carry(const Ref<Sprite>& bite, Color color, Vector3 size);
    void CarrySoup(const SpriteRenderer* soup);
    void Take(KTEIFoodItem& food);
    void ThrowAway(KTSocket* bin);
    void PutPieceInto(KTSocket* socket);

    Ref<AudioClip> eatingSound;
    Vector3 biteSize;
};

// A pot of soup. A touch gives a full ladle into the finger; spoons take from it, too.
class KTESoupLaddleSpawner : public KTBehaviour {
    COMPONENT(KTESoupLaddleSpawner, KTBehaviour)

    Ref<GameObject> soupSprite;  // the soup, in two parts; also what lies in a ladle
    Ref<GameObject> laddlePrefab;
    int soupSpriteScale = 20;  // of how many parts a portion is one

    bool isEmpty() const;
    Ref<SpriteRenderer> Soup() const;
    void ScaleSoup();                                    // a portion is gone
    Ref<GameObject> PutSoupOnLaddle(Transform* laddle);  // null from an empty pot

    void Start() override;

    static Ref<KTESoupLaddleSpawner> Of(KTSocket* pot);

  private:
    void Clickable_OnPointerDown(Object* sender, Vector2 position);
};

// Lives only as long as a finger holds it.
class KTESoupLaddle : public KTBehaviour {
    COMPONENT(KTESoupLaddle, KTBehaviour)
    Ref<GameObject> soupSprite;  // null when it is empty

    bool isEmpty() const { return !soupSprite; }
    void Start() override;

  private:
    void Released(Object* sender, Vector2 position);
    void HandleOver(Object* sender, KTSocket* socket);
    void HandleMouth(Object* sender, KTHovering* hover);
    void HandleLetGo(Object* sender, KTHovering* hover);
};
