#pragma once
#include "behaviours/food/meal.h"
#include "engine/physics/colliders.h"

// Shows on the picture beside it how full something is; the surface stays level however it is turned.
class KTEWaterSpriteController : public Component {
    COMPONENT(KTEWaterSpriteController, Component)
    float fill = 0;         // 0 to 1
    float circleShink = 0;  // how much the surface bends, as if seen from above

    Color GetColor() const { return Picture().GetColor(); }
    void SetColor(Color color) { Picture().SetColor(color); }

    void LateUpdate() override;

  private:
    SpriteRenderer& Picture() const { return *Get<SpriteRenderer>(); }
    float shown = -1;  // follows the fill
};

// The base of all that holds a liquid: bottles, bowls, cups, cans. How full it is is a part, 0 to 1. Colours mix.
class KTELiquidItem : public Meal {
    COMPONENT(KTELiquidItem, Meal)

    Color color;                          // of the liquid
    float scale = 0.3f;                   // how full it is
    float maxScale = 1, minScale = 0;     // from which, and to which, it counts as full and empty
    float startTilt = 30, endTilt = 110;  // degrees while it pours: full, and nearly empty
    float pourSpeed = 0.05f;              // a step
    float drinkLevel = 0;                 // a sip; 0: a step
    bool canDrink = true, canPour = false;
    bool hasWaterTop = true;
    float waterAngle = 15;
    Ref<SpriteRenderer> waterSprite;
    Ref<KTSocket> waterSocket;  // over which somebody pours into it
    bool fillOnSpawn = false;   // when it comes back from the pool
    Ref<AudioClip> drinkSound;
    Ref<EdgeCollider2D> waterCollider;  // goes with the surface
    bool stopWaterCollider = false;

    Delegate OnIsFull, OnisEmtpy;

    bool IsFilled() const { return scale >= maxScale; }
    bool IsEmpty() const { return scale <= minScale; }
    float Level() const { return scale * maxScale; }

    virtual void Drink();                                      // a sip
    virtual bool Pour(float speed) = 0;                        // some of it away; false when there wasn't as much
    virtual bool Fill(float speed, Color color = kClear) = 0;  // false when not all of it had room
    void FillAll(float speed = 0.05f, Color color = kClear);   // by steps, until it has told that it is full
    void StopFilling() { filling.Stop(); }
    void SetLevel(float to);  // at once, without a word
    static Color CombineColors(Color a, Color b) { return (a + b) * 0.5f; }

  protected:
    KTELiquidItem() = default;
    void LiquidSetup();                      // in Start
    bool Take(float speed);                  // what all do when they pour,
    bool Add(float speed, float limit = 1);  // and when they are filled
    void Mix(Color incoming);
    void SetWaterCollider();
    void Sip();                      // what most do when they are drunk from
    void RefillUnseen(float delay);  // once it ran dry
    void Taste(KTHovering*) override {
        if (canDrink) Drink();
    }

    Ref<KTEWaterSpriteController> controller;

  private:
    void HandleDestroy(Object* sender);
    Routine YFill(float speed, Color color);
    RoutineHandle filling;
    Color lastColor;
    float waterStart = 0, waterHeight = 0;
};
