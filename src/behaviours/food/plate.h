#pragma once
#include "behaviours/food/food_item.h"

// On the socket of a dish, which holds food or soup. A dish that is held over a bin for a while is emptied into it.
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
    void scaleSoup();                            // takes a spoonful away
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

// A spoon, a fork or a knife. Held over food, it takes a bite. Held at a mouth, it gives the bite to the eater.
class KTESilverware : public Meal {
    COMPONENT(KTESilverware, Meal)
    using CulteryType = ::CulteryType;

    CulteryType type{};
    Ref<SpriteRenderer> foodSprite;              // the bite on it; a whole piece is a child of it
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
    Ref<KTDraggableObject> Piece() const;  // the whole piece on it, or null
    void Carry(const Ref<Sprite>& bite, Color color, Vector3 size);
    void CarrySoup(const SpriteRenderer* soup);
    void Take(KTEIFoodItem& food);
    void ThrowAway(KTSocket* bin);
    void PutPieceInto(KTSocket* socket);

    Ref<AudioClip> eatingSound;
    Vector3 biteSize;
};

// A pot of soup. A touch on it puts a full ladle below the finger. Spoons can take soup from the pot, too.
class KTESoupLaddleSpawner : public KTBehaviour {
    COMPONENT(KTESoupLaddleSpawner, KTBehaviour)

    Ref<GameObject> soupSprite;  // the soup, in two parts; also what lies in a ladle
    Ref<GameObject> laddlePrefab;
    int soupSpriteScale = 20;  // a portion is one of so many parts

    bool isEmpty() const;
    Ref<SpriteRenderer> Soup() const;
    void ScaleSoup();                                    // takes a portion away
    Ref<GameObject> PutSoupOnLaddle(Transform* laddle);  // null from an empty pot

    void Start() override;

    static Ref<KTESoupLaddleSpawner> Of(KTSocket* pot);

  private:
    void Clickable_OnPointerDown(Object* sender, Vector2 position);
};

// A ladle for soup. It only exists while a finger holds it.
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
