#pragma once
#include "behaviours/pets/pet.h"
#include "behaviours/tools/fire.h"

// A fire that a burning house has, beside its KTEFire. It is out until somebody lets it burn, and a little smaller
// after every moment in the water.
class KTCMissionFire : public KTBehaviour {
    COMPONENT(KTCMissionFire, KTBehaviour)

    float speed = 0.01f;  // of its size, for each moment in the water

    float FireSize() const { return fire ? fire->fireHealth : 0; }
    void SetFireSize(float size);  // 1 lights it, and 0.1 or less puts it out
    void Hit() { SetFireSize(FireSize() - speed); }

    void Start() override;
    void WhenLoaded() override { SetFireSize(FireSize()); }

  private:
    void HandleEnd() { crackle.Stop(); }

    Ref<KTEFire> fire;
    std::vector<ParticleSystem*> part;  // the first two are as large as it is
    float size1 = 1, size2 = 1;         // as large as these are then
    OwnSound crackle;
};

// What a jet of water does to everything in a box: fires shrink, and pets get clean.
void Splash(const Transform* middle, Vector2 size, LayerMask layers);
