#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/wearables/make_up.h"
#include "engine/object/kept.h"

namespace {

// The place below a shower. A tap on the shower lets the water run for a while, which cleans whoever is in this place.
class KTCBeachShower : public KTBehaviour {
    COMPONENT(KTCBeachShower, KTBehaviour)
    float removeDuration = 1;  // seconds between two checks
    Ref<AudioClip> waterSound;
    RGameObject showerGo;

    void Start() override {
        rushing = LoopSound(waterSound);
        Every(removeDuration, removeDuration, &Self::RemoveBubbles);
    }

    void WhenLoaded() override {
        auto shower = showerGo.Target();
        if (!shower) return;
        water = shower->Below<KTEInstantiateParticleSystem>();
        Listen(shower->Below<KTClickableObject>()->OnPointerDown, &Self::HandleOnPointerDown);
    }

    void Update() override {  // other scripts can turn the water on and off, too
        rushing.SetPlaying(water.IsPlaying());
    }

  private:
    void HandleOnPointerDown() {
        if (!water.IsPlaying()) water.Play();
    }

    void RemoveBubbles() {
        auto guest = Get<KTSocket>()->FirstChild();
        if (!guest || !IsRoomShown()) return;
        if (auto outline = guest->Get<KTEPolygon>()) outline->ShowCleanParticle();
        if (!water.IsPlaying()) return;
        auto person = guest->Get<KTECharacterController>();
        if (person && person->hasShampooPS()) {
            person->removeShampooPS();
            WashFace(*person);
        }
        auto pet = guest->Get<KTEPetController>();
        if (pet && (!pet->_dirtPatterns || pet->_dirtPatterns->ActiveSelf())) {
            pet->removeShampooPS();
            pet->ResetDirtPatterns();
        }
    }

    Effect water;
    OwnSound rushing;
};
DESCRIBE_WITH_KEPT(KTCBeachShower, removeDuration, waterSound, showerGo, KEPT(Ref<GameObject>, cleanParticlePrefab));

}  // namespace
