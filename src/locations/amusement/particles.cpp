#include "locations/amusement/particles.h"

#include "behaviours/taps/popping_bubbles.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/placement.h"
#include "engine/math/random.h"
#include "engine/physics/rigidbody.h"

DESCRIBE(KTCVimble1DestroyDeadPS, hint, checkFromStart, destroyOnStart, destroyDelay).NotSaved();
METHODS(KTCVimble1DestroyDeadPS, StartCheck);

void KTCVimble1DestroyDeadPS::Start() {
    particleSys = Get<ParticleSystem>();
    if (!particleSys)
        Destroy(this);
    else if (destroyOnStart)
        Destroy(gameObject, destroyDelay);
    else if (checkFromStart)
        StartCheck();
}

void KTCVimble1DestroyDeadPS::StartCheck() {
    isChecked = true;
    if (gameObject->ActiveInHierarchy())
        StartRoutine(Check());
    else
        Destroy(gameObject);
}

Routine KTCVimble1DestroyDeadPS::Check() {
    auto isBeginning = [this] { return particleSys->Particles().empty() && particleSys->IsPlaying(); };
    while (particleSys && particleSys->emission && isBeginning())
        co_await NextFrame();  // the first one is still to come
    while (particleSys && !particleSys->Particles().empty()) co_await NextFrame();
    if (particleSys) Destroy(gameObject, destroyDelay);
}

namespace {

// ---- what bursts

// A burst with one of several sounds.
class KTCVimble1DestroyParticle : public KTCHomeDestroyParticle {
    COMPONENT(KTCVimble1DestroyParticle, KTCHomeDestroyParticle)
    List<Ref<AudioClip>> sounds;

  protected:
    Ref<AudioClip> Sound() const override { return RandomOf(sounds); }
};
DESCRIBE(KTCVimble1DestroyParticle, sounds).NotSaved();

// Particles that a finger can pop.
class KTCVimble1OnClickParticle : public KTCHomeOnClickParticle {
    COMPONENT(KTCVimble1OnClickParticle, KTCHomeOnClickParticle)
};
DESCRIBE(KTCVimble1OnClickParticle).NotSaved();

// Lets fingers pop the particles of particleTap from the start.
class KTCVimble1ParticleTapEnabler : public KTBehaviour {
    COMPONENT(KTCVimble1ParticleTapEnabler, KTBehaviour)
    Ref<KTCVimble1OnClickParticle> particleTap;

    void Start() override {
        if (particleTap) particleTap->EnableListener(0);
    }
};
DESCRIBE(KTCVimble1ParticleTapEnabler, particleTap).NotSaved();

// Emits one particle after the other. All waves run at the same time. Each particle may burst in another way.
class KTCVimble1ParticlesEmmitter : public KTBehaviour {
    COMPONENT(KTCVimble1ParticlesEmmitter, KTBehaviour)
    struct Wave {
        RECORD(Wave)
        int count = 30;  // particles, in this many seconds:
        float duration = 2;
        float delay = 0;  // seconds before the first one
        bool hasRandomColor = true;
        List<Color> colors;  // empty: any colour
    };
    enum class Inherited { Nothing, Color };  // what a burst takes from its particle
    struct SubEmiters {
        RECORD(SubEmiters)
        List<Ref<ParticleSystem>> items;  // each particle gets one of them
        SubEmitterMoment type = SubEmitterMoment::Death;
        Inherited properties = Inherited::Color;
    };
    Ref<ParticleSystem> ps;
    List<Wave> waves;
    SubEmiters subEmitters;

    void Start() override {
        if (!ps) LogWarning(GetName() + ": has no particle system assigned!", this);
    }

    void OnEnable() override {
        for (auto& wave : waves)
            if (ps) StartRoutine(EmitWave(wave));
    }

    void OnDisable() override { StopEmitAllWave(); }
    void StopEmitAllWave() { StopAllRoutines(); }
    void Emit(int count) {
        if (ps) ps->Emit(count);
    }

  private:
    Routine EmitWave(Wave wave) {
        co_await Seconds(wave.delay);
        while (ps && wave.count > 0) {
            if (wave.hasRandomColor) ps->startColor = RandomColor(wave);
            SetSubEmmitter();
            Emit(1);
            co_await Seconds(wave.duration / float(wave.count));
        }
    }

    static Color RandomColor(const Wave& wave) {
        if (!wave.colors.empty()) return RandomOf(wave.colors);
        return {Random::Value(), Random::Value(), Random::Value(), 1};
    }

    void SetSubEmmitter() {
        auto& items = subEmitters.items;
        if (items.empty()) return;
        if (ps->subEmitters.empty())
            ps->subEmitters.push_back({{}, subEmitters.type, subEmitters.properties == Inherited::Color});
        ps->subEmitters[0].system = RandomOf(items);
    }
};
DESCRIBE(KTCVimble1ParticlesEmmitter::Wave, count, delay, duration, hasRandomColor, colors);
DESCRIBE(KTCVimble1ParticlesEmmitter::SubEmiters, items, type, properties);
DESCRIBE(KTCVimble1ParticlesEmmitter, ps, waves, subEmitters).NotSaved();
METHODS(KTCVimble1ParticlesEmmitter, StopEmitAllWave, Emit);

// ---- what lands and flies

// Shows an effect at each thing that touches this object, as long as the thing stays there.
class KTCVimble1GroundParticleSystem : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1GroundParticleSystem, KTBehaviour)
    Ref<GameObject> ps;  // a template
    float delay = 0;     // seconds before the effect plays

    void Start() override {
        if (auto surface = Get<KTPlacementCollider>()) Listen(surface->OnCollision, &Self::HandleTouch);
    }

    void OnCollisionEnter2D(const Collision2D& collision) override {
        if (!Get<KTPlacementCollider>()) HandleTouch(collision);
    }
    void OnCollisionExit2D(const Collision2D& collision) override { RemoveEffectAt(collision.otherObject); }

  private:
    void HandleTouch(const Collision2D& collision) {
        RemoveEffectAt(collision.otherObject);  // there is no event when a thing that was set down leaves
        auto thing = collision.otherObject->Get<KTDraggableObject>();
        if (!thing || !ps) return;
        auto* copy = Instantiate(ps, {thing->WorldPosition(), 0}, ps->transform->Rotation(), transform);
        copy->hideFlags |= GameObject::DontSave;
        items.emplace_back(thing, copy);
        After(delay, [effect = Ref<GameObject>(copy)] {
            if (auto system = GetWithin<ParticleSystem>(effect)) system->Play();
        });
    }

    void RemoveEffectAt(const GameObject* thing) {
        auto left =
            std::ranges::find_if(items, [&](auto& item) { return item.first && item.first->gameObject == thing; });
        if (left == items.end()) return;
        if (left->second) Destroy(left->second);
        items.erase(left);
    }

    List<std::pair<Ref<KTDraggableObject>, Ref<GameObject>>> items;
};
DESCRIBE(KTCVimble1GroundParticleSystem, ps, delay);

// A cannon. It shoots whenever it is switched on, and then it switches itself off at once.
class KTCVimble1Cannon : public KTBehaviour {
    COMPONENT(KTCVimble1Cannon, KTBehaviour)
    enum class Mode { Force, Impulse };
    Vector2 force;
    Mode mode{};
    Ref<Rigidbody2D> prefab;
    Ref<Transform> parent;
    Vector2 position, randomPositionRange, randomForceRange;
    float cooldown = 0;

    void OnEnable() override {
        Fire();
        SetActive(false);
    }

  private:
    void Fire() {
        if (!prefab || !Time::IsPast(readyAt)) return;
        readyAt = Time::Now() + cooldown;
        auto* shot = Instantiate(prefab.get(), parent);
        shot->gameObject->hideFlags |= GameObject::DontSave;
        shot->transform->SetLocalPosition(position + RandomWithin(randomPositionRange));
        shot->AddForce(force + RandomWithin(randomForceRange), ForceMode2D(mode));
    }

    static Vector2 RandomWithin(Vector2 range) {
        return {Random::Range(-range.x, range.x), Random::Range(-range.y, range.y)};
    }

    double readyAt = 0;
};
DESCRIBE(KTCVimble1Cannon, force, mode, prefab, parent, position, randomPositionRange, randomForceRange, cooldown)
    .NotSaved();

}  // namespace
