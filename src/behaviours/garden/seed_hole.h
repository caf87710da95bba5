#pragma once
#include "behaviours/garden/growth.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"

class KTESeedBag;

// A plot of garden soil. A tap digs it, and the next tap fills it in. A bag of seeds plants it. Water makes the plant
// grow until its flowers can be picked. Two minutes after the last water it withers, and a tap clears it away.
class KTESeedHole : public KTBehaviour {
    COMPONENT(KTESeedHole, KTBehaviour)

    static inline Event<> OnSeedPlanted;  // called when a bag has planted something

    Ref<SpriteRenderer> plantPreview;
    List<Ref<SpriteRenderer>> flowersPreview;
    Ref<SpriteRenderer> plant;          // its object is active while something grows
    List<Ref<SpriteRenderer>> flowers;  // each with a socket for a flower to pick
    List<Ref<Sprite>> localGrowSprites;
    float flowerDefaultRotation = 0;  // the flowers' defaultRotation, kept until they are picked
    bool isPlowed = false, hasPlant = false;
    Ref<SpriteRenderer> dirt;          // the soil that covers the hole until it is dug
    Ref<KTClickableObject> clickable;  // null: only tools dig the hole
    Ref<AudioClip> digHoleSound;
    bool growBySprites = false;  // grows by pictures, or else by size
    bool isGrown = false, isDead = false;
    Vector3 plantDefaultScale{1, 1, 1}, flowersDefaultScale{1, 1, 1};  // of a seedling
    Vector3 growSpeed{0.005f, 0.01f, 0};                               // added to the scale with each step
    Ref<KTClickableObject> deadPlant;
    Ref<AudioClip> grownSound, removeDeadPlantSound;
    int currentGrowthSprite = 0;
    bool isReceivingSeeds = false;
    int spriteSwitchLimit = 60;  // steps to the next sprite

    void TogglePlowed();  // digs the hole, or fills it in
    void Plow();
    void UnPlow();  // fills the hole in; its plant is gone
    void PlantSeed(KTESeedBag* bag);
    void PlantBush(const List<Ref<Sprite>>& pictures);  // show it from young to grown
    void Grow();                                        // one step, when it gets some water
    void ResetPlant();
    bool CanBePlanted() const { return isPlowed && !hasPlant && !isReceivingSeeds; }

    void Start() override;

  private:
    void HandleTap();
    void AdjustDraggable(KTDraggableObject* flower);
    void RemoveFlower(Object* sender, KTDraggableObject* flower);
    void BeginGrowing(const List<Ref<Sprite>>& pictures);
    void GrowBySprites();
    void GrowByScale();
    void EndGrowing();
    void KillPlant();
    void RemoveDeadPlant();
    void WhenPaused() override;
    void PlayGrownSound() { PlaySoundHere(grownSound); }

    Growth growth;
    TimedWork clearing;  // after a tap on the dead plant
};
