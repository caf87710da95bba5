#pragma once
#include "core/script.h"

// The picture of a liquid, seen as high as the vessel is full. Its surface stays level when the vessel is turned.
class KTEWaterSpriteController : public Component {
    COMPONENT(KTEWaterSpriteController, Component)

    float fill = 0;         // 0 to 1
    float circleShink = 0;  // how far the middle of the surface hangs down

    Color GetColor() { return Picture()->GetColor(); }
    void SetColor(Color color) { Picture()->SetColor(color); }

    void LateUpdate() override;

  private:
    SpriteRenderer* Picture();
    Ref<SpriteRenderer> picture;
};

// The base of every vessel: how full it is, of what colour, and how it pours and is drunk from.
class KTELiquidItem : public KTInteractive {
    COMPONENT(KTELiquidItem, KTInteractive)
    static constexpr Color kNoColour{0, 0, 0, 0};  // of what is poured in: it changes nothing

    Color color;
    float scale = 0.3f;                   // how full it is, 0 to 1
    float maxScale = 1, minScale = 0;     // from where it counts as full, and down to where as empty
    float startTilt = 30, endTilt = 110;  // degrees, when it pours: full and empty
    float pourSpeed = 0.05f;              // a step of pouring
    float drinkLevel = 0;                 // a gulp; 0: as much as a step of pouring
    bool canDrink = true, canPour = false;
    bool hasWaterTop = true;
    float waterAngle = 15;  // how far the surface hangs down, when it has a top
    Ref<SpriteRenderer> waterSprite;
    Ref<KTSocket> waterSocket;  // to which whoever pours into it goes
    bool fillOnSpawn = false;   // comes back full from the pool, otherwise empty
    Ref<AudioClip> drinkSound;
    Ref<EdgeCollider2D> waterCollider;  // follows the surface
    bool stopWaterCollider = false;

    Delegate OnIsFull, OnisEmtpy;

    bool IsFilled() const { return scale >= maxScale; }
    bool IsEmpty() const { return scale <= minScale; }
    float Level() const { return scale * maxScale; }
    static Color CombineColors(Color a, Color b) { return (a + b) * 0.5f; }

    virtual void Drink();
    // Both answer whether it all was there, or went in.
    virtual bool Pour(float speed) = 0;
    virtual bool Fill(float speed, Color colour) = 0;
    bool Fill(float speed) { return Fill(speed, kNoColour); }
    void SetWaterCollider();

  protected:
    KTELiquidItem() = default;
    void LiquidSetup();  // for the Start of subclasses
    void SetLevel(float level);
    void Mix(Color colour);  // a stream of one colour counts once

    Ref<KTEWaterSpriteController> controller;

  private:
    void HandleDestroy(Object*);

    Color lastColor = kNoColour;
    float waterStart = 0, waterHeight = 0;  // of the picture, in the world
};
