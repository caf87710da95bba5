#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// Destroys its object as soon as the last particle there has died, or the object is switched off.
class KTCVimble1DestroyDeadPS : public KTBehaviour {
    COMPONENT(KTCVimble1DestroyDeadPS, KTBehaviour)
    std::string hint;             // a note for the authors of content
    bool checkFromStart = true;   // false: only after a call of StartCheck
    bool destroyOnStart = false;  // even if particles still fly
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
