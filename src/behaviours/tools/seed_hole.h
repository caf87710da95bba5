#pragma once
#include "behaviours/toolkit/effect.h"
#include "behaviours/tools/growth.h"
#include "core/objects/spawners.h"

class KTESeedBag;

// A plot of garden soil. A tap digs it, and the next tap fills it in. A bag of seeds plants it. Water makes the plant
// grow until its flowers can be picked. Two minutes after the last water it withers, and a tap clears it away.
class KTESeedHole : public KTBehaviour {
    COMPONENT(KTESeedHole, KTBehaviour)

    static inline Event<> OnSeedPlanted;  // called when a bag has planted something

    Ref<SpriteRenderer> plantPreview;
    std::vector<Ref<SpriteRenderer>> flowersPreview;
    Ref<SpriteRenderer> plant;                 // its object is active while something grows
    std::vector<Ref<SpriteRenderer>> flowers;  // each with a socket for a flower to pick
    std::vector<Ref<Sprite>> localGrowSprites;
    float flowerDefaultRotation = 0;  // the flowers' defaultRotation, kept until they are picked
    bool isPlowed = false, hasPlant = false;
    Ref<SpriteRenderer> dirt;  // the soil that covers the hole until it is dug
    Ref<KTClickableObject> clickable;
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

    void Plow();
    void UnPlow();  // fills the hole in; its plant is gone
    void PlantSeed(KTESeedBag* bag);
    void Grow();  // one step, when it gets some water
    void ResetPlant();
    bool CanBePlanted() const { return isPlowed && !hasPlant && !isReceivingSeeds; }

    void Start() override;

  private:
    void HandleTap();
    void AdjustDraggable(Object* sender, KTDraggableObject* flower);
    void RemoveFlower(Object* sender, KTDraggableObject* flower);
    void GrowBySprites();
    void GrowByScale();
    void EndGrowing();
    void KillPlant();
    void RemoveDeadPlant();
    void BeforeSave() override;
    void PlayGrownSound() { PlaySoundHere(grownSound); }

    Growth growth;
};

// A bag of seeds. While a finger holds it, every hole that could take it shows the plant that would grow there. After
// planting, the bag comes back. If it has flowers for one plant only, it comes back when they do.
class KTESeedBag : public KTInteractive {
    COMPONENT(KTESeedBag, KTInteractive)

    Ref<Sprite> flowerSprite;
    std::vector<Ref<Sprite>> growSprites;  // the last one is the grown plant
    Ref<SpriteRenderer> plantSetup;        // shows how the flowers stand on the plant
    std::vector<Ref<SpriteRenderer>> flowersSetup;
    Ref<KTClickSpawner> flowersSpawner;
    KTSocketTag seedBagSocketTag;  // of the holes
    Ref<AudioClip> seedingSound, boomSound;
    Effect seedParticle, boomParticle;

    void ShowPreview();
    void HidePreview();
    std::vector<KTESeedHole*> PlantAreas() const;               // the holes that could take the bag now
    void LayFlower(size_t number, SpriteRenderer& spot) const;  // as on the bag's own plant

    void Awake() override;
    void WhenLoaded() override;
    void OnPointerDown(Object*, Vector2) override { ShowPreview(); }
    void OnPointerUp(Object*, Vector2) override { HidePreview(); }
    void OnOverSocketHold(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    bool RefusesSocket(KTSocket* socket) override;

  private:
    bool Takes(const KTESeedHole& hole) const;  // whether the hole takes this kind of bag, once it is dug
    void BeckonWithSoil();
    bool HasOnePlant() const;  // it has flowers for one plant only
    bool IsSpent() const;      // it has one plant, and some of the flowers are still in use
    void Park();
    void HandleSpawnerRefill();
    void HandleOnAfterLoad();
    void BeforeSave() override;
    void Sow();
    void Finish();
    Routine AnimateSeedBag();

    std::vector<Ref<KTESeedHole>> allSeedHoles;  // the holes that show a preview now
    Ref<KTESeedHole> hole;                       // where it is planting now
    RoutineHandle planting;
};
