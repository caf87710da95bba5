#include "behaviours/taps/touch_effects.h"
#include "core/objects/camera_manager.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

// Confetti and other effects: a fountain, and a piñata.
namespace {

// Effects that belong together: after clickCountToPlay taps on them, all the others are played, too.
class KTCMallOnClickParticleSystems : public KTBehaviour {
    COMPONENT(KTCMallOnClickParticleSystems, KTBehaviour)
    List<Ref<KTEOnClickParticleSystem>> items;
    int clickCountToPlay = 1;

    void Start() override {
        for (auto& item : items)
            if (item) Listen(item->OnPlayParticleSystem, &Self::HandlePlayed);
    }

  private:
    void HandlePlayed(Object* sender) {
        if (++clickCount < clickCountToPlay) return;
        clickCount = 0;
        for (auto& item : items)
            if (item && item != sender) item->PlayParticleSystem(false, 0, 0);
    }

    int clickCount = 0;
};
DESCRIBE(KTCMallOnClickParticleSystems, items, clickCountToPlay).NotSaved();

// A tap plays an effect, always at the same place. The next tap counts only after a pause.
class KTCMallOnClickStaticParticleSystem : public KTEOnClickParticleSystem {
    COMPONENT(KTCMallOnClickStaticParticleSystem, KTEOnClickParticleSystem)
    Vector3 psLocalPosition;
    float scale = 1;                       // of its pieces
    float cooldown = 0, stopDuration = 0;  // seconds until the next tap counts, and in which an effect fades
    bool setCollider = false;              // it can't be touched until then
    bool destroyOtherParticles = false;    // a new effect ends the last one

    void Start() override { Listen(OnCreateParticleSystem, &Self::HandleCreated); }
    void OnPointerDown(Vector2 position) override {
        if (!Time::IsPast(nextTime)) return;
        nextTime = Time::Now() + cooldown;
        if (setCollider && cooldown > 0) LockFor(cooldown);
        if (destroyOtherParticles)
            for (auto* child : transform->Children())
                if (child->Get<ParticleSystem>()) DestroyCreatedPs(child->gameObject, 0);
        Super::OnPointerDown(position);
    }

  protected:
    void DestroyCreatedPs(GameObject* effect, float delay) override { StartRoutine(EndEffect(effect, delay)); }

  private:
    void HandleCreated(Object* effect) {
        auto* created = As<GameObject>(effect);
        if (!created) return;
        created->transform->SetLocalPosition(psLocalPosition);
        if (auto pieces = created->Within<ParticleSystem>()) pieces->startSize *= scale;
    }

    Routine EndEffect(Ref<GameObject> effect, float delay) {
        co_await Seconds(delay);
        if (!effect) co_return;
        for (auto* part : effect->AllWithin<ParticleSystem>()) part->Stop();
        Destroy(effect.get(), stopDuration);
    }

    double nextTime = 0;
};
DESCRIBE(KTCMallOnClickStaticParticleSystem, psLocalPosition, scale, cooldown, stopDuration, setCollider,
         destroyOtherParticles);

// Confetti or snow, which falls while a room is shown. From time to time there is more or less of it.
class KTCMallBackgroundParticle : public KTBehaviour {
    COMPONENT(KTCMallBackgroundParticle, KTBehaviour)
    RoomInformations room;  // without a name, the room in which it stands
    Ref<ParticleSystem> ps;
    Vector2 emission{5, 200};    // pieces a second, between these two
    Vector2 timeChange{15, 60};  // seconds until there are more or less of them
    int maxParticles = 1000;

    void Start() override {
        if (!ps) ps = Get<ParticleSystem>();
        if (ps) StartRoutine(ChangeAmount());
        if (!room.RoomName.empty()) Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleRoomChanged);
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!ps) ps = Get<ParticleSystem>();
        if (room.RoomName.empty()) PlayOrStop(ps.get(), shown);
    }

  private:
    void HandleRoomChanged(const RoomInformations* newRoom) {
        PlayOrStop(ps.get(), newRoom->RoomName == room.RoomName);
    }

    Routine ChangeAmount() {
        ps->maxParticles = maxParticles;
        while (true) {
            ps->rate = std::floor(Random::Range(emission.x, emission.y));
            co_await Seconds(Random::Range(timeChange.x, timeChange.y));
        }
    }
};
DESCRIBE(KTCMallBackgroundParticle, room, ps, emission, timeChange, maxParticles).NotSaved();

// A thing that bursts after a few taps. After a while it is whole again.
class KTCMallBreak : public KTInteractive {
    COMPONENT(KTCMallBreak, KTInteractive)
    Ref<SpriteRenderer> breakThis;
    int clickCount = 0;
    bool isActive = true;  // whole
    int requiredClicks = 3;
    Ref<AudioClip> clickSound, psSound;
    Ref<ParticleSystem> ps;

    void Start() override {
        if (!isActive)
            StayAway();
        else if (breakThis && !breakThis->Enabled())  // a saved room keeps a broken thing hidden
            SetWhole(true);
    }

    void OnPointerDown(Vector2) override {
        if (!isActive) return;
        if (++clickCount == requiredClicks)
            Break();
        else
            PlaySound(clickSound);
    }

    void Break() {
        PlaySound(psSound);
        if (ps) ps->Play();
        StayAway();
    }

    void Repair() { SetWhole(true); }

  private:
    void StayAway() {
        constexpr float kGone = 15;  // seconds
        clickCount = 0;
        SetWhole(false);
        Postpone(kGone, &Self::Repair);
    }

    void SetWhole(bool whole) {
        isActive = whole;
        if (!breakThis) return;
        for (auto* box : breakThis->gameObject->GetAll<BoxCollider2D>()) box->SetEnabled(whole);
        for (auto* part : breakThis->gameObject->AllWithin<SpriteRenderer>()) part->SetEnabled(whole);
    }
};
DESCRIBE(KTCMallBreak, breakThis, clickCount, isActive, requiredClicks, clickSound, psSound, ps).NotSaved();
METHODS(KTCMallBreak, Break, Repair);

}  // namespace
