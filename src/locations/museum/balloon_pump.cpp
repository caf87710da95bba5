#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/particles/particle_system.h"

namespace {

// A pump. An empty balloon that is put on it grows, and then floats away as a full balloon of the same colour.
class KTCPetstoreBalloonSpawnerController : public KTResponse {
    COMPONENT(KTCPetstoreBalloonSpawnerController, KTResponse)
    Ref<KTClickSpawner> spwner;  // of full balloons
    Effect onSpwnPs;
    Ref<AudioClip> inflateSound, spwnedSound;
    bool limitSpawns = false;  // the empty balloons that were pumped up come back one by one;
    int limit = 10;            // at most so many of them are away at a time
    float respawnDelay = 5;

    void WhenLoaded() override {
        if (spwner) Listen(spwner->OnDraggableSpawned, &Self::Spwner_OnDraggableSpawned);
    }

    void BeforeSave() override {
        while (!balloons.empty()) RespawnNextBalloon();
    }

    void OnReceivedObject(KTDraggableObject* balloon) override {
        constexpr float kPumping = 1, kFull = 1.5f;
        if (auto body = PictureOf(balloon)) balloonColor = body->GetColor();
        PlaySoundHere(inflateSound);
        pumping.Begin(this, kPumping, &Self::PlaySoundPs);
        pumping.lock.Close(balloon->Physics()->DraggableCollider());
        Tween::ScaleTo(balloon->Sprites(), {kFull, kFull}, kPumping).Ease(Ease::Linear);
    }

  private:
    static Ref<SpriteRenderer> PictureOf(KTDraggableObject* balloon) {
        return balloon->Sprites()->Within<SpriteRenderer>();
    }

    void PlaySoundPs() {
        auto balloon = Socket()->FirstChild();
        if (!balloon) return;
        if (!onSpwnPs.IsPlaying()) onSpwnPs.Play();
        PlaySoundHere(spwnedSound);
        MakeTouchable(balloon);
        if (limitSpawns && int(balloons.size()) >= limit) return;
        Tween::Stop(balloon->Sprites());
        balloon->Sprites()->SetScale({1, 1});
        if (limitSpawns) {
            Socket()->Remove(balloon);
            balloon->SetActive(false);
            balloons.push_back(balloon);
            After(respawnDelay, &Self::RespawnNextBalloon);
        } else {
            balloon->DestroyMe();
        }
        if (spwner) spwner->GenerateNewItem();
    }

    void Spwner_OnDraggableSpawned(KTDraggableObject* balloon) {
        if (auto body = PictureOf(balloon)) body->SetColor(balloonColor);
        for (auto* burst : balloon->gameObject->AllWithin<KTEInstantiateParticleSystem>())
            Effect(Ref(burst)).SetColor(balloonColor);
        balloon->BeginDrop();
    }

    void RespawnNextBalloon() {
        if (balloons.empty()) return;
        auto oldest = balloons.front();
        balloons.erase(balloons.begin());
        if (!oldest) return;
        oldest->SetActive(true);
        oldest->DestroyMe();
    }

    List<Ref<KTDraggableObject>> balloons;  // empty ones that were pumped up, hidden until they come back
    Color balloonColor = kWhite;
    TimedWork pumping;
};
DESCRIBE(KTCPetstoreBalloonSpawnerController, spwner, onSpwnPs, inflateSound, spwnedSound, limitSpawns, limit,
         respawnDelay);

}  // namespace
