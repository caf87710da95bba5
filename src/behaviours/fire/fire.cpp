/*
 * Ties the burning state and the size of the flames to one health value. FireUp and StopFire end
 * all running routines before they start their own, so that growing and slow dying don't pull at
 * the size together. Extinguish and StopFire both take health through LowerHealth, which also
 * declares the fire out.
 */
#include "behaviours/fire/fire.h"

#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEFire, fireHealth, extinguishSpeed, UNUSED_FIELD(Ref<ParticleSystem>, smokeParticle), resetFire,
                     fireresetDelay, sound);
METHODS(KTEFire, FireUp, StopFire, Extinguish, RestartFire, SetFireParent);
EVENTS(KTEFire, OnFireStart, OnFireEnd);

void KTEFire::Start() {
    crackle = LoopSound(sound);
    if (isBurning) {  // another script has lit the fire already
        crackle.Play();
        return;
    }
    for (auto* flame : Flames()) flame->startSize = 0;
}

void KTEFire::SetSize(float size) {
    fireHealth = size;
    for (auto* flame : Flames()) flame->startSize = size;
}

// Flames that don't burn have a size of 0. They must not flare up while the fire is put out.
void KTEFire::Shrink(float size) {
    fireHealth = size;
    for (auto* flame : Flames()) flame->startSize = std::min(flame->startSize.max, size);
}

void KTEFire::FireUp() {
    StopAllRoutines();
    StartRoutine(YFireUp());
}

Routine KTEFire::YFireUp() {
    // A fire that burns already grows on from its present size.
    float size = isBurning ? fireHealth : 0;
    isBurning = true;
    for (auto* flame : Flames()) flame->Play();
    crackle.Play();
    // The share doubles with each step. From a frame of 0.02 s it goes 0.02, 0.04 and so on to
    // 0.64, and the seventh step sets exactly 1, which Lerp alone would just approach.
    for (float part = Time::Delta(); size < 1; part *= 2) {
        size = part < 1 ? Lerp(size, 1, part) : 1;
        SetSize(size);
        co_await Seconds(0.1f);
    }
    SetCollider(true);
    OnFireStart(this);
}

bool KTEFire::LowerHealth(float by) {
    // Once the fire is out, further calls end here, so OnFireEnd isn't sent again.
    if (!isBurning && fireHealth <= 0) return false;
    float left = fireHealth - by * float(Flames().size());
    if (left > 0 && fireHealth > extinguishSpeed) {
        Shrink(left);
        return true;
    }
    isBurning = false;
    SetSize(0);
    for (auto* flame : Flames()) flame->Stop();
    crackle.Stop();
    SetCollider(false);
    OnFireEnd(this);
    return false;
}

void KTEFire::Extinguish() {
    // A waiting regrowth is put off by each step.
    CancelAfter(&Self::RestartFire);
    if (LowerHealth(extinguishSpeed) && resetFire) After(fireresetDelay, &Self::RestartFire);
}

void KTEFire::StopFire(float speed) {
    StopAllRoutines();
    StartRoutine(YStopFire(speed));
}

Routine KTEFire::YStopFire(float speed) {
    for (; isBurning || fireHealth > 0; co_await Seconds(0.2f)) LowerHealth(speed);
}

void KTEFire::RestartFire() { StartRoutine(YRestartFire()); }

Routine KTEFire::YRestartFire() {
    while (fireHealth > 0 && fireHealth < 1) {
        // The cap gives exactly 1, on which the comparison below relies.
        fireHealth = std::min(fireHealth + 0.1f, 1.f);
        if (isBurning) SetSize(fireHealth);  // else another script shows the flames
        if (fireHealth == 1) OnFireStart(this);
        co_await Seconds(0.1f);
    }
}
