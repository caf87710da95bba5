/*
 * Keeps the size of the mission fires, lets water act on fires and pets, and runs a street bin. A
 * fire's size lives in fireHealth of its KTEFire, and SetFireSize brings flames, sound and
 * collider in line with it. SplashWater calls Hit on the fires in its box, which leads back to
 * SetFireSize with a slightly smaller value.
 */
#include "locations/firestation/fires.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/make_touchable.h"
#include "engine/math/random.h"

DESCRIBE(KTCMissionFire, speed).NotSaved();

// At a speed of 0.01, a full fire takes about 90 hits to get here.
static constexpr float kSmallest = 0.1f;  // a smaller fire goes out

void KTCMissionFire::Start() {
    fire = Get<KTEFire>();
    part = gameObject->AllWithin<ParticleSystem>(Inactive::Include);
    size1 = Random::Range(1.34f, 1.46f);
    size2 = Random::Range(0.34f, 0.46f);
    if (!fire) return;
    crackle = LoopSound(fire->sound);
    Listen(fire->OnFireEnd, &Self::HandleEnd);
}

void KTCMissionFire::SetFireSize(float size) {
    if (!fire) return;
    // Read before fireHealth is overwritten below, because the old value tells whether the fire is
    // being lit anew.
    bool wasOut = fire->fireHealth <= kSmallest;
    size = Clamp01(size);
    bool burns = size > kSmallest;
    if (!burns) fire->StopFire(0.5f);
    if (burns && wasOut) fire->StopAllRoutines();
    crackle.SetPlaying(burns);
    fire->fireHealth = size;
    if (!part.empty()) part[0]->startSize = size1 * size;
    if (part.size() > 1) part[1]->startSize = size2 * size;
    for (auto* flame : part) {
        // Play and Stop are called only on a change, so a hit that leaves the fire burning does
        // not restart its flames.
        if (burns && !flame->IsPlaying()) flame->Play();
        if (!burns && flame->IsPlaying()) flame->Stop();
    }
    SetCollider(burns);
}

List<KTEPetController*> SplashWater(const Transform* middle, Vector2 size, LayerMask layers) {
    List<KTEPetController*> pets;
    if (!middle) return pets;
    for (auto* hit : Physics2D::OverlapBoxAll(middle->Position(), size, 0, layers)) {
        if (auto fire = hit->Get<KTCMissionFire>()) fire->Hit();
        auto pet = hit->Get<KTEPetController>();
        if (!pet) continue;
        pet->removeShampooPS();
        pet->ResetDirtPatterns();
        pets.push_back(pet.get());
    }
    return pets;
}

namespace {

// A bin in the street. It takes rubbish while its lid is open.
class KTCFireStationMissionTrash : public KTInteractive {
    COMPONENT(KTCFireStationMissionTrash, KTInteractive)
    Ref<KTSocket> trashSocket;
    Ref<AudioClip> sound;
    Ref<KTEClickObjectAnimation> trashAnimation;  // the lid

    void WhenLoaded() override {
        // The lid starts closed, and the socket's collider is off to match.
        PutAtStartOrEnd(trashAnimation, isOpen);
        MakeTouchable(trashSocket);
        if (trashSocket) trashSocket->SetCollider(isOpen);
    }

    void OnPointerDown(Vector2) override {
        isOpen = !isOpen;
        if (trashSocket) trashSocket->SetCollider(isOpen);
        if (trashAnimation) {
            // The direction must be set before the animation plays: forward opens the lid,
            // backward closes it.
            trashAnimation->inverse = !isOpen;
            trashAnimation->PlayAnimation();
        }
        PlaySoundHere(sound);
    }

  private:
    bool isOpen = false;
};
DESCRIBE(KTCFireStationMissionTrash, trashSocket, sound, trashAnimation).NotSaved();

}  // namespace
