#pragma once
#include "behaviours/toolkit/effect.h"
#include "engine/draw/material.h"

class KTESprout;

// A packet of seeds for flower beds or bushes. While a finger holds it, every free bed shows the plant that would grow
// there. Dropped into a bed, the packet plants a sprout. After its last seed it is used up. For new places, take a
// KTESeedBag: children can water its plants.
class KTESeeds : public KTInteractive {
    COMPONENT(KTESeeds, KTInteractive)

    Ref<AudioClip> seedingSound;
    Ref<Sprite> flower;
    KTSocketTag container;    // the tag of the beds
    Ref<Material> shaderMat;  // of the previews
    Ref<GameObject> plant;    // a KTESprout
    Ref<GameObject> draggableFlower;
    List<Ref<Sprite>> growSprites;
    Effect seedParticle, boomParticle;
    Ref<AudioClip> boomSound;
    bool isBush = false;
    int numberOfSeeds = 1;  // seeds left; the packet is full again when it comes back, and after a restart

    // The preview of this kind of plant in a bed. All packets of the kind share it.
    GameObject* PreviewIn(KTSocket* bed);
    void SetUp(KTESprout* sprout) const;  // makes it this packet's plant

    void Start() override;
    void WhenPaused() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketHold(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;

  private:
    bool IsFree(const KTSocket* bed) const;
    void Fill() { numberOfSeeds = full; }
    void Straighten();
    Routine YMove(Ref<KTSocket> bed);

    List<Ref<GameObject>> shown;
    RoutineHandle planting;
    OwnSound seeding;
    int full = 0;
};
