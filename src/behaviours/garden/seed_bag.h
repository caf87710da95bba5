#pragma once
#include "behaviours/toolkit/effect.h"
#include "core/objects/spawners.h"

class KTESeedHole;

// A bag of seeds. While a finger holds it, every hole that could take it shows the plant that would grow there. After
// planting, the bag comes back. If it has flowers for one plant only, it comes back when they do.
class KTESeedBag : public KTInteractive {
    COMPONENT(KTESeedBag, KTInteractive)

    Ref<Sprite> flowerSprite;
    List<Ref<Sprite>> growSprites;   // the last one is the grown plant
    Ref<SpriteRenderer> plantSetup;  // shows how the flowers stand on the plant
    List<Ref<SpriteRenderer>> flowersSetup;
    Ref<KTClickSpawner> flowersSpawner;
    KTSocketTag seedBagSocketTag;  // of the holes
    Ref<AudioClip> seedingSound, boomSound;
    Effect seedParticle, boomParticle;

    void ShowPreview();
    void HidePreview();
    List<KTESeedHole*> PlantAreas() const;                      // the holes that could take the bag now
    void LayFlower(size_t number, SpriteRenderer& spot) const;  // as on the bag's own plant

    void Awake() override;
    void WhenLoaded() override;
    void OnPointerDown(Vector2) override { ShowPreview(); }
    void OnPointerUp(Vector2) override { HidePreview(); }
    void OnOverSocketHold(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    bool RefusesSocket(KTSocket* socket) override;

  private:
    bool FitsInto(const KTESeedHole& hole) const;  // whether the hole takes this kind of bag, once it is dug
    void BeckonWithSoil();
    bool HasOnePlant() const;  // it has flowers for one plant only
    bool IsSpent() const;      // it has one plant, and some of the flowers are still in use
    void MoveOutOfSight();
    void HandleSpawnerRefill();
    void HandleOnAfterLoad();
    void BeforeSave() override;
    void Sow();
    void Finish();
    Routine AnimateSeedBag();

    List<Ref<KTESeedHole>> allSeedHoles;  // the holes that show a preview now
    Ref<KTESeedHole> holeBeingPlanted;
    RoutineHandle planting;
};
