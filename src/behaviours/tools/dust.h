#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// A spot of dust, which a duster wipes away. After a while it is back.
class KTEDust : public KTBehaviour {
    COMPONENT(KTEDust, KTBehaviour)

    float respawnTimer = 5;  // seconds
    bool infinite = false;   // never goes away
    Ref<ParticleSystem> dustParticle;

    void Dust();

    void Start() override;

  private:
    void Respawn();
    void ShowAgain();
    Ref<SpriteRenderer> picture;
};
