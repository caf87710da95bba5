#pragma once
#include "core/script.h"
#include "engine/particles/particle_system.h"

// A fire. Its flames are as large as fireHealth, 0 to 1. Other scripts light it and put it out. A script that shows its
// own flames can set fireHealth, so that they can be put out, too.
class KTEFire : public KTBehaviour {
    COMPONENT(KTEFire, KTBehaviour)

    Delegate OnFireStart, OnFireEnd;  // called when it burns at full size, and when it is out

    float fireHealth = 1;
    float extinguishSpeed = 0.01f;  // health that one step takes for each flame
    bool resetFire = false;         // a fire that isn't out yet grows back
    float fireresetDelay = 0;       // seconds until it grows back
    Ref<AudioClip> sound;

    void FireUp();
    // Puts the fire out by itself, with a step every 0.2 s. speed: the health that a step takes for each flame.
    void StopFire(float speed);
    void Extinguish();  // one step; call it in every frame
    bool IsBurning() const { return isBurning && fireHealth > 0; }
    void SetFireParent(Ref<KTEFire> fire) { parent = fire; }  // for partners: the fire from which this one was lit
    Ref<KTEFire> Parent() const { return parent; }

    void Start() override;

  private:
    List<ParticleSystem*> Flames() const { return gameObject->AllWithin<ParticleSystem>(); }
    void SetSize(float size);
    void Shrink(float size);
    bool LowerHealth(float by);  // takes so much health for each flame; false when the fire is out
    void RestartFire();
    Routine YFireUp();
    Routine YStopFire(float speed);
    Routine YRestartFire();

    bool isBurning = false;
    Ref<KTEFire> parent;
    OwnSound crackle;
};
