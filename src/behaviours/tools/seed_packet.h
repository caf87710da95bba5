#pragma once
#include "behaviours/generic/effect.h"
#include "engine/draw/material.h"

class KTESprout;

// A packet of seeds for flower beds or bushes. While it is pressed, every free bed shows what would grow there. Dropped
// into one it plants a sprout, and is used up after its last seed.
class KTESeeds : public KTInteractive {
    COMPONENT(KTESeeds, KTInteractive)

    Ref<AudioClip> seedingSound;
    Ref<Sprite> flower;
    KTSocketTag container;    // of the beds
    Ref<Material> shaderMat;  // of what is only shown
    Ref<GameObject> plant;    // a KTESprout
    Ref<GameObject> draggableFlower;
    std::vector<Ref<Sprite>> growSprites;
    Effect seedParticle, boomParticle;
    Ref<AudioClip> boomSound;
    bool isBush = false;
    int numberOfSeeds = 1;  // left; it grows back with all of them, and is full again after a restart

    // What a bed shows for this kind of plant; all packets of the kind share it.
    GameObject* PreviewIn(KTSocket* bed);
    void SetUp(KTESprout* sprout) const;  // makes it this packet's plant

    void Start() override;
    void BeforeSave() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketHold(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;

  private:
    bool IsFree(const KTSocket* bed) const;
    void Fill() { numberOfSeeds = full; }
    void Straighten();
    Routine YMove(Ref<KTSocket> bed);

    std::vector<Ref<GameObject>> shown;
    RoutineHandle planting;
    OwnSound seeding;
    int full = 0;
};
