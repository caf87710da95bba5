#pragma once
#include "behaviours/garden/seed_bag.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/seed_packet.h"
#include "behaviours/garden/sprout.h"
#include "behaviours/toolkit/effect.h"
#include "core/objects/spawners.h"

// A tractor's tool for sowing. It takes in a bag of seeds, which is enough for ten beds.
class KTCNewSeeder : public KTBehaviour {
    COMPONENT(KTCNewSeeder, KTBehaviour)

    bool attached = false;
    int numberOfSeeds = 0;
    Ref<KTESeedBag> currentSeedBag;  // hidden in the seeder
    Ref<SpriteRenderer> seedBagImage;
    Effect seedParticle;
    Ref<KTClickSpawner> flowersSpawner;  // has the fruits that grow in the beds
    Ref<KTDraggableObject> exampleDraggable;

    void PreviewPlants(bool show);  // in all beds where the seeder can sow
    void AddPlant(KTSocket* bed);   // only if this bed is free

    void Start() override;
    void BeforeSave() override;

  private:
    void HandleReceived(KTDraggableObject* thing);
    void HandleAfterReceive();
    void SowBeds();
    void CopyExampleTo(KTDraggableObject* fruit);
    void HandleSpawnerRefill();
    void GiveBagBack(const Ref<KTESeedBag>& bag);

    Ref<KTSocket> socket;
    List<Ref<KTESeedHole>> bedsToSow;  // beds that get their seeds in a moment
};

// An older seeder, for packets of seeds. It takes in a packet until this is empty, or until the next packet comes.
class KTCSeeder : public KTInteractive {
    COMPONENT(KTCSeeder, KTInteractive)

    KTSocketTag container;  // of the beds
    Effect seedParticle;
    int numberOfSeeds = 1;
    bool attached = false;
    bool sowsByItself = false;  // in every bed that the tractor enters; else content calls the methods

    void PreviewPlants(bool show);
    void AddPlant(KTSocket* bed);
    bool IsPlanting() const { return isPlanting; }
    void SetPlanting(bool planting) { isPlanting = planting; }

    void Start() override;

  private:
    bool IgnoreNonSeeds(KTDraggableObject* thing);
    void HandleReceived(KTDraggableObject* thing);
    void HandleAfterReceive();
    Ref<KTESeeds> SeedBox() const;
    Ref<KTSocket> socket;
    bool isPlanting = false;
};
