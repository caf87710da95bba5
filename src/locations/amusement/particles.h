#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// Takes its particles away with their object as soon as the last one has died, or nobody sees them any more.
class KTCVimble1DestroyDeadPS : public KTBehaviour {
    COMPONENT(KTCVimble1DestroyDeadPS, KTBehaviour)
    std::string hint;             // for whoever writes content
    bool checkFromStart = true;   // or when StartCheck is called
    bool destroyOnStart = false;  // whatever still flies
    float destroyDelay = 0;

    void StartCheck();

    void Start() override;
    void OnDisable() override {
        if (isChecked) Destroy(gameObject);
    }

  private:
    Routine Check();
    bool isChecked = false;
    Ref<ParticleSystem> particleSys;
};
