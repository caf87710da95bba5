#pragma once
#include "core/script.h"

// Where soup is drawn, seen from the middle of a plate or ladle.
inline const Vector3 kSoupOffset{0, -0.075f, 0};

// A pot of soup. A touch on it puts a full ladle below the finger. Spoons can take soup from the pot, too.
class KTESoupLaddleSpawner : public KTBehaviour {
    COMPONENT(KTESoupLaddleSpawner, KTBehaviour)

    Ref<GameObject> soupSprite;  // the soup, in two parts; also what lies in a ladle
    Ref<GameObject> laddlePrefab;
    int soupSpriteScale = 20;                  // each portion takes one part of so many off its size
    Vector3 _scaleWhenPicked{0.12f, 0.5f, 1};  // of the soup in a ladle

    bool isEmpty() const;
    Ref<SpriteRenderer> Soup() const;
    void ScaleSoup();                                   // takes a portion away, and hides the soup when little is left
    Ref<GameObject> PutSoupOnLaddle(Transform* ladle);  // null: the pot is empty

    void Start() override;

    static Ref<KTESoupLaddleSpawner> Of(KTSocket* pot);  // null: there is no soup in this socket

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
    void Released();
    void HandleOverPot(KTSocket* pot);
    void HandleHeldAtMouth(KTHovering* mouth);
    void HandleLetGo(KTHovering* mouth);
};
