#pragma once
#include "behaviours/food/food_item.h"
#include "behaviours/food/liquid_item.h"
#include "behaviours/toolkit/effect.h"

// A bottle. It pours into a vessel below its spout, and people and pets can drink from it.
class KTEBottle : public KTELiquidItem {
    COMPONENT(KTEBottle, KTELiquidItem)

    float drinkDelay = 0.5f;  // seconds at a mouth for a sip
    Ref<ParticleSystem> waterParticle;
    Effect particle;
    bool autoRefill = false, infinite = false;
    Vector2 bottleEnd;  // the spout; the bottle tips around it
    Ref<AudioClip> pourSound;
    float refillDelay = 1.5f;
    bool useRaycast = false;          // looks for a vessel at the watering point, not below itself
    Ref<SpriteRenderer> targetPoint;  // marks that point while it is held
    Vector2 wateringPoint;
    KTSocketTag containersSocket;
    SensitiveType bowlSocket, glassSocket;
    Vector2 rotatePoint;                        // not used; saved rooms contain it
    SensitiveType mouthSocket, petMouthSocket;  // not used, either

    Event<> onConsumed;  // it has run dry

    void Drink() override { TakeSip(); }
    bool Pour(float amount) override;
    bool Fill(float amount, Color color = kClear) override;
    Vector2 WateringPoint() const { return WorldPosition() + wateringPoint; }

    void Awake() override;
    void BeforeSave() override {
        Super::BeforeSave();
        StandUpright();
    }
    void Start() override;

  protected:
    float BiteTime() const override { return drinkDelay; }

  private:
    void HandlePointerDown();
    void HandlePointerHold();
    void HandlePointerUp();
    void HandleOver(KTSocket* socket);
    void HandleLeave();
    bool PoursInto(const KTSocket* socket) const;
    void HandlePour(KTSocket* socket);
    void StopDrink();
    void StandUpright();
    void TurnAroundSpout(float angle);
    void StartParticles();
    void StopParticles();
    void PlayPourSound() { sound.Play(); }
    void StopPourSound() { sound.Stop(); }
    void SortBehind(KTDraggableObject* vessel);
    Routine YPour(Ref<KTELiquidItem> vessel);
    Routine YRotateBack();

    Ref<KTELiquidItem> target;  // the vessel below the spout
    float secondsOverTarget = 0;
    RoutineHandle pouring, turning;
    OwnSound sound;
};

// A bowl for a liquid, and for small pieces of food like cereal.
class KTEBowl : public KTELiquidItem {
    COMPONENT(KTEBowl, KTELiquidItem)

    Ref<KTSocket> bowlSocket;
    float xradius = 1, yradius = 1, offsetx = 0, offsety = 0;  // where the pieces lie
    int capacity = 35;
    List<CulteryType> canTakeWith;
    List<Ref<SpriteRenderer>> sprites;  // the pieces
    Ref<GameObject> spriteContainer;

    int Count() const { return int(sprites.size()); }
    float FoodLevel() const { return float(Count()) / float(capacity); }  // for partners
    bool CheckType(CulteryType type) const;
    void AddItem(const Ref<Sprite>& piece);
    void AddItem(const Ref<Material>& look);    // a piece that looks like the whole texture of the material
    Ref<SpriteRenderer> GetItem(float amount);  // removes a spoonful; the result only lives in this frame; null: empty
    Ref<SpriteRenderer> RemoveRandom();         // the same for a single piece
    void RemoveAll();

    void Drink() override;
    bool Pour(float amount) override { return TakeLiquid(amount); }
    bool Fill(float amount, Color color = kClear) override;

    void Start() override;

  protected:
    bool IsMouth(const KTHovering* hover) const override { return Food::IsAnyMouth(hover); }

  private:
    void HandleReturned();
};

// A cup or a glass. The town's drink machines fill it.
class KTECup : public KTELiquidItem {
    COMPONENT(KTECup, KTELiquidItem)

    Ref<KTSocket> strawSocket;
    bool autoRefill = false;
    float refillDelay = 1.5f, drinkDelay = 0.5f;

    void Drink() override { TakeSip(); }
    bool Pour(float amount) override;
    bool Fill(float amount, Color color = kClear) override;

    void Start() override;
    void BeforeSave() override {
        Super::BeforeSave();
        if (IsPouringAway()) Untilt();
    }

  protected:
    float BiteTime() const override { return drinkDelay; }
    void ShowTilt() override { Draggable()->Sprites()->SetLocalRotation(Lerp(endTilt, startTilt, Level())); }

  private:
    void HandleSocketChanged();
    void CloseForBottles();
    Color defaultColor;
};
