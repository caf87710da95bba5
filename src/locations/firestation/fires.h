#pragma once
#include "behaviours/fire/fire.h"
#include "behaviours/pets/pet.h"

// A fire of the burning house, on the same object as its KTEFire. It is out until a mission lights it. Each hit by
// water makes it a little smaller.
class KTCMissionFire : public KTBehaviour {
    COMPONENT(KTCMissionFire, KTBehaviour)

    float speed = 0.01f;  // part of the full size that each hit by water takes away

    float FireSize() const { return fire ? fire->fireHealth : 0; }
    void SetFireSize(float size);  // 1 lights it, and 0.1 or less puts it out
    void Hit() { SetFireSize(FireSize() - speed); }

    void Start() override;
    void WhenLoaded() override { SetFireSize(FireSize()); }

  private:
    void HandleEnd() { crackle.Stop(); }

    Ref<KTEFire> fire;
    List<ParticleSystem*> part;  // the flames; the first two grow and shrink with the fire
    float size1 = 1, size2 = 1;  // of these two flames at full fire
    OwnSound crackle;
};

// Lets a jet of water hit everything in a box: fires shrink, and pets get clean. Returns these pets.
List<KTEPetController*> SplashWater(const Transform* middle, Vector2 size, LayerMask layers);
