#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/object/kept.h"
#include "engine/particles/particle_system.h"

namespace {

// A rope of a swing. It points at the seat. Its length changes in steps with its angle.
class KTCPetStoreSwingRopes : public KTBehaviour {
    COMPONENT(KTCPetStoreSwingRopes, KTBehaviour)
    Ref<Transform> lookAt;  // on the seat

    void LateUpdate() override {
        if (!lookAt) return;
        Vector2 way = Vector2(lookAt->Position()) - WorldPosition();
        SetWorldRotation(std::atan2(way.y, way.x) * kDegrees + 90);
        if (float length = Length(WorldRotation())) SetScale({Scale().x, length});
    }

  private:
    struct Step {
        float from, to, length;  // the rope's length between two angles, in degrees
    };
    float Length(float angle) const {  // 0: the length stays as it is
        static constexpr Step kRight[] = {{30, 110, 0.4f}, {15, 30, 0.6f},   {-1, 15, 1},
                                          {240, 320, 1},   {335, 355, 1.2f}, {320, 335, 1.6f}};
        static constexpr Step kLeft[] = {{15, 30, 1.6f}, {240, 335, 0.4f}, {340, 360, 1}, {0, 15, 1.2f}};
        for (auto& step : Scale().x > 0 ? std::span<const Step>(kRight) : std::span<const Step>(kLeft))
            if (angle > step.from && angle < step.to) return step.length;
        return 0;
    }
};
DESCRIBE(KTCPetStoreSwingRopes, lookAt);

// A pump. An empty balloon that is put on it grows, and then floats away as a full balloon of the same colour.
class KTCPetstoreBalloonSpawnerController : public KTResponse {
    COMPONENT(KTCPetstoreBalloonSpawnerController, KTResponse)
    Ref<KTClickSpawner> spwner;  // of full balloons
    Effect onSpwnPs;
    Ref<AudioClip> inflateSound, spwnedSound;
    bool limitSpawns = false;  // the empty balloons that were pumped up come back one by one;
    int limit = 10;            // at most so many of them are away at a time
    float respawnDelay = 5;

    void WhenLoaded() override { Listen(spwner->OnDraggableSpawned, &Self::Spwner_OnDraggableSpawned); }
    void BeforeSave() override {
        while (!balloons.empty()) RespawnNextBalloon();
        CancelAfter(&Self::RespawnNextBalloon);
    }

    void OnReceivedObject(Object*, KTDraggableObject* balloon) override {
        constexpr float kPumping = 1, kFull = 1.5f;
        if (auto body = Body(balloon)) balloonColor = body->GetColor();
        PlaySoundHere(inflateSound);
        pumping.Begin(this, kPumping, &Self::PlaySoundPs);
        pumping.lock.Close(balloon->Physics()->DraggableCollider());
        Tween::ScaleTo(balloon->Sprites(), {kFull, kFull}, kPumping).Ease(Ease::Linear);
    }

  private:
    static Ref<SpriteRenderer> Body(KTDraggableObject* balloon) { return balloon->Sprites()->Below<SpriteRenderer>(); }

    void PlaySoundPs() {
        auto balloon = Socket()->FirstChild();
        if (!balloon || (limitSpawns && int(balloons.size()) >= limit)) return;
        if (!onSpwnPs.IsPlaying()) onSpwnPs.Play();
        PlaySoundHere(spwnedSound);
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
        spwner->GenerateNewItem();
    }

    void Spwner_OnDraggableSpawned(Object*, KTDraggableObject* balloon) {
        if (auto body = Body(balloon)) body->SetColor(balloonColor);
        for (auto* burst : balloon->gameObject->AllBelow<KTEInstantiateParticleSystem>())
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

    std::vector<Ref<KTDraggableObject>> balloons;  // empty ones that were pumped up, hidden until they come back
    Color balloonColor = kWhite;
    Work pumping;
};
DESCRIBE_WITH_KEPT(KTCPetstoreBalloonSpawnerController, spwner, onSpwnPs, inflateSound, spwnedSound, limitSpawns, limit,
                   respawnDelay, KEPT(Ref<KTDraggableObject>, balloons));

// The bed of a heart monitor, which beeps while a pet lies here. When a pet comes or goes, "OnSendClick" is sent to the
// monitor's state machine. Its first state is for an empty bed, its second state for a pet.
class KTCPetstoreHeartRateMonitorSound : public KTResponse {
    COMPONENT(KTCPetstoreHeartRateMonitorSound, KTResponse)
    Ref<StateMachineFSM> heartMonitorFsm;
    Ref<AudioClip> sound;
    bool petOn = false;

    void Start() override { beeping = LoopSound(sound); }
    void WhenLoaded() override {
        beeping.PlayOrStop(petOn);
        heartMonitorFsm->SetState(heartMonitorFsm->fsm.states.at(petOn).name);
    }

    void OnReceivedObject(Object*, KTDraggableObject*) override { Tell(true); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { Tell(false); }

  private:
    void Tell(bool on) {
        if (std::exchange(petOn, on) == on) return;
        beeping.PlayOrStop(on);
        heartMonitorFsm->SendEvent("OnSendClick");
    }

    OwnSound beeping;
};
DESCRIBE(KTCPetstoreHeartRateMonitorSound, heartMonitorFsm, sound, petOn);

}  // namespace
