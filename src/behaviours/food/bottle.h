#pragma once
#include "behaviours/food/liquid.h"
#include "behaviours/generic/effect.h"

// A vessel that is held to a mouth and drunk from, and fills itself again when nobody looks.
class KTEBottle : public KTELiquidItem {
    COMPONENT(KTEBottle, KTELiquidItem)

    float drinkDelay = 0.5f;            // seconds at a mouth before each gulp
    Ref<ParticleSystem> waterParticle;  // what pours out; that of the holder, when there is one
    Effect particle;
    bool autoRefill = false, infinite = false;
    Vector2 bottleEnd;  // the spout, from its position
    Ref<AudioClip> pourSound;
    float refillDelay = 1.5f;  // seconds
    bool useRaycast = false;   // finds what it pours into by its watering point
    Ref<SpriteRenderer> targetPoint;
    Vector2 wateringPoint, rotatePoint;
    KTSocketTag containersSocket;
    SensitiveType bowlSocket, glassSocket, mouthSocket, petMouthSocket;

    Event<> onConsumed;  // it has just run dry

    void FillAll(float speed = 0.05f, Color colour = kNoColour);  // by steps, until it is full

    void Drink() override;
    using KTELiquidItem::Fill;
    bool Pour(float speed) override;
    bool Fill(float speed, Color colour) override;
    void OnOverHoverHold(Object* sender, KTHovering* hover) override;
    void Awake() override;
    void Start() override;

  private:
    void OnAfterLoad();
    void SetRefill();
    Routine YFill(float speed, Color colour);
    RoutineHandle filling;
};
