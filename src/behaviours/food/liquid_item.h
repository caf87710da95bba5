#pragma once
#include "behaviours/food/meal.h"
#include "engine/physics/colliders.h"

// Draws the liquid in a vessel's picture. The surface stays level when the vessel is tilted.
class KTEWaterSpriteController : public Component {
    COMPONENT(KTEWaterSpriteController, Component)
    float fill = 0;         // 0 to 1
    float circleShink = 0;  // degrees; bends the surface, as if seen from above

    Color GetColor() const { return Picture().GetColor(); }
    void SetColor(Color color) { Picture().SetColor(color); }

    void LateUpdate() override;

  private:
    SpriteRenderer& Picture() const { return *Get<SpriteRenderer>(); }
    float shownFill = -1;  // follows `fill`; below 0: not drawn yet
};

// The base of all vessels for liquids: bottles, bowls, cups, cans. Amounts are parts of a full vessel, 0 to 1. The
// colours of liquids mix.
class KTELiquidItem : public Meal {
    COMPONENT(KTELiquidItem, Meal)

    Color color;                          // of the liquid
    float scale = 0.3f;                   // how full it is
    float maxScale = 1, minScale = 0;     // from maxScale on it counts as full, from minScale down as empty
    float startTilt = 30, endTilt = 110;  // degrees while it pours: when full, when nearly empty
    float pourSpeed = 0.05f;              // the amount that flows in one step
    float drinkLevel = 0;                 // amount of a sip; 0: pourSpeed
    bool canDrink = true, canPour = false;
    bool hasWaterTop = true;
    float waterAngle = 15;
    Ref<SpriteRenderer> waterSprite;
    Ref<KTSocket> waterSocket;  // bottles pour into it over this socket
    bool fillOnSpawn = false;   // full when it comes back from the pool
    Ref<AudioClip> drinkSound;
    Ref<EdgeCollider2D> waterCollider;  // moves with the surface
    bool stopWaterCollider = false;

    Delegate OnIsFull, OnisEmtpy;

    bool IsFilled() const { return scale >= maxScale; }
    bool IsEmpty() const { return scale <= minScale; }
    float Level() const { return scale * maxScale; }

    virtual void Drink();                                       // a sip
    virtual bool Pour(float amount) = 0;                        // takes it out; false if there was less
    virtual bool Fill(float amount, Color color = kClear) = 0;  // false if it didn't all fit
    void FillAll(float step = 0.05f, Color color = kClear);     // step by step, until it has sent OnIsFull
    void StopFilling() {
        filling.Stop();
        emptying.Stop();
    }
    void Tilt(float amount);  // pours so much away every 0.1 s, until Untilt, StopFilling or a sip
    void Untilt();
    void SetLevel(float level);  // at once, without events
    void BeforeSave() override;  // a vessel that is being filled is full after a restart
    static Color CombineColors(Color a, Color b) { return (a + b) * 0.5f; }

  protected:
    KTELiquidItem() = default;
    void LiquidSetup();  // call it in Start
    // These four do the work of Pour, Fill and Drink in subclasses.
    bool TakeLiquid(float amount);
    bool AddLiquid(float amount, float limit = 1);
    void MixColor(Color incoming);
    void TakeSip();
    bool IsPouringAway() const { return bool(emptying); }  // since Tilt
    virtual void ShowTilt() {}                             // after each portion
    void SetWaterCollider();                               // moves the collider to the surface
    void RefillUnseen(float delay);  // fills the vessel, but only while it is empty and nobody sees it
    void Taste(KTHovering*) override {
        if (canDrink) Drink();
    }

    Ref<KTEWaterSpriteController> controller;

  private:
    void HandleDestroy();
    Routine YFill(float step, Color color);
    Routine YTilt(float amount);
    RoutineHandle filling, emptying;
    Color lastColor;  // the last one that was poured in
    float lowestSurfaceY = 0, surfaceRise = 0;
};
