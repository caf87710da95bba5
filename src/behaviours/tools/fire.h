#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// A fire: one or several flames that are as large as its health, 0 to 1. Somebody else lights it and puts it out; who
// gives it health and shows flames of his own can have it put out, too.
class KTEFire : public KTBehaviour {
    COMPONENT(KTEFire, KTBehaviour)

    Delegate OnFireStart, OnFireEnd;  // it burns as it can; it is out

    float fireHealth = 1;
    float extinguishSpeed = 0.01f;  // of one step
    Ref<ParticleSystem> smokeParticle;
    bool resetFire = false;    // what was only made smaller grows again,
    float fireresetDelay = 0;  // so many seconds later
    Ref<AudioClip> sound;

    void FireUp();
    void StopFire(float speed);  // goes on by itself, a step every 0.2 s
    void Extinguish();           // one step
    bool IsBurning() const { return isBurning && fireHealth > 0; }

    void Start() override;

  private:
    std::vector<ParticleSystem*> Flames() const { return gameObject->AllBelow<ParticleSystem>(); }
    void SetSize(float size);
    void Shrink(float size);
    bool Lower(float by);  // for each flame; false when it has gone out
    void RestartFire();
    Routine YFireUp();
    Routine YStopFire(float speed);
    Routine YRestartFire();

    bool isBurning = false;
    OwnSound crackle;
};
