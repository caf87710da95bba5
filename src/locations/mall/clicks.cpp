#include "behaviours/taps/touch_effects.h"
#include "core/game/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"
#include "locations/mall/click_sprite.h"

DESCRIBE(KTCMallOnClickSprite, clickable, sprites, currentSprite, spriteRenderer)
.NotSaved();

void KTCMallOnClickSprite::Start() {
    if (!clickable) clickable = Get<KTClickableObject>();
    if (!clickable || !spriteRenderer || sprites.empty()) return;
    Listen(clickable->OnPointerDown, &Self::HandlePointerDown);
    SetSprite(currentSprite);
}

void KTCMallOnClickSprite::SetSprite(int index) {
    if (index < 0 || index >= int(sprites.size())) return;
    currentSprite = index;
    if (spriteRenderer) spriteRenderer->SetSprite(sprites[size_t(index)]);
}

namespace {

struct State {
    RECORD(State)
    Vector3 angle;
    float time = 0;  // seconds to get there
};
DESCRIBE(State, angle, time);

// After a tap, the target turns to one angle after the other.
class KTCMallClickRotate : public KTBehaviour {
    COMPONENT(KTCMallClickRotate, KTBehaviour)
    Ref<KTClickableObject> clickable;
    Ref<GameObject> target;
    std::vector<State> state;

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::StartRotate);
    }

    void StartRotate() {
        if (!rotating) rotating = StartRoutine(Rotate());
    }

    void BeforeSave() override {
        if (!rotating) return;
        rotating.Stop();
        Tween::Stop(target);
        target->transform->SetEuler(state.back().angle);
    }

  private:
    Routine Rotate() {
        for (auto& pose : state) {
            Tween::RotateTo(target, pose.angle, pose.time);
            co_await Seconds(pose.time);
        }
    }

    RoutineHandle rotating;
};
DESCRIBE(KTCMallClickRotate, clickable, target, state)
.NotSaved();

// Effects that belong together: after clickCountToPlay taps on them, all the others are played, too.
class KTCMallOnClickParticleSystems : public KTBehaviour {
    COMPONENT(KTCMallOnClickParticleSystems, KTBehaviour)
    std::vector<Ref<KTEOnClickParticleSystem>> items;
    int clickCountToPlay = 1;

    void Start() override {
        for (auto& item : items) Listen(item->OnPlayParticleSystem, &Self::HandlePlayed);
    }

  private:
    void HandlePlayed(Object* sender) {
        if (++clickCount < clickCountToPlay) return;
        clickCount = 0;
        for (auto& item : items)
            if (item != sender) item->PlayParticleSystem(false, 0, 0);
    }

    int clickCount = 0;
};
DESCRIBE(KTCMallOnClickParticleSystems, items, clickCountToPlay)
.NotSaved();

// A tap plays an effect, always at the same place. The next tap counts only after a pause.
class KTCMallOnClickStaticParticleSystem : public KTEOnClickParticleSystem {
    COMPONENT(KTCMallOnClickStaticParticleSystem, KTEOnClickParticleSystem)
    Vector3 psLocalPosition;
    float scale = 1;                       // of the effect
    float cooldown = 0, stopDuration = 0;  // seconds until the next tap counts, and in which an effect fades
    bool setCollider = false;              // it can't be touched until then
    bool destroyOtherParticles = false;    // a new effect ends the last one

    void Start() override { Listen(OnCreateParticleSystem, &Self::HandleCreated); }
    void OnPointerDown(Object* sender, Vector2 position) override {
        if (!Time::IsPast(next)) return;
        next = Time::Now() + cooldown;
        if (setCollider && cooldown > 0) LockFor(cooldown);
        if (destroyOtherParticles)
            for (auto* child : transform->Children())
                if (child->Get<ParticleSystem>()) DestroyCreatedPs(child->gameObject, 0);
        Super::OnPointerDown(sender, position);
    }

  protected:
    void DestroyCreatedPs(GameObject* effect, float delay) override { StartRoutine(End(effect, delay)); }

  private:
    void HandleCreated(Object* effect, Vector2) {
        auto* made = As<GameObject>(effect);
        if (!made) return;
        made->transform->SetLocalPosition(psLocalPosition);
        made->transform->SetLocalScale(made->transform->LocalScale() * scale);
    }

    Routine End(Ref<GameObject> effect, float delay) {
        co_await Seconds(delay);
        if (!effect) co_return;
        for (auto* part : effect->AllBelow<ParticleSystem>()) part->Stop();
        Destroy(effect.get(), stopDuration);
    }

    float next = 0;
};
DESCRIBE(KTCMallOnClickStaticParticleSystem, psLocalPosition, scale, cooldown, stopDuration, setCollider,
         destroyOtherParticles);

// Confetti or snow, which falls while its room is shown. From time to time there is more or less of it.
class KTCMallBackgroundParticle : public KTBehaviour {
    COMPONENT(KTCMallBackgroundParticle, KTBehaviour)
    Ref<ParticleSystem> ps;
    Vector2 emission{5, 200};    // pieces a second, between these two
    Vector2 timeChange{15, 60};  // seconds until there are more or less of them
    int maxParticles = 1000;

    void Start() override {
        if (!ps) ps = Get<ParticleSystem>();
        if (ps) StartRoutine(Change());
    }

    void RoomShown(bool shown) override {
        if (!ps) ps = Get<ParticleSystem>();
        if (ps) shown ? ps->Play() : ps->Stop();
    }

  private:
    Routine Change() {
        ps->maxParticles = maxParticles;
        while (true) {
            ps->rate = std::floor(Random::Range(emission.x, emission.y));
            co_await Seconds(Random::Range(timeChange.x, timeChange.y));
        }
    }
};
DESCRIBE_WITH_KEPT(KTCMallBackgroundParticle, KEPT(RoomInformations, room), ps, emission, timeChange, maxParticles)
.NotSaved();

// The target grows when this object is switched on, and shrinks when this object is switched off.
class KTCMallScaleOnEnable : public KTBehaviour {
    COMPONENT(KTCMallScaleOnEnable, KTBehaviour)
    Ref<GameObject> target;
    Vector3 scaleFrom, scaleTo;
    float time = 0;  // seconds

    void OnEnable() override { Grow(scaleFrom, scaleTo); }
    void OnDisable() override { Grow(scaleTo, scaleFrom); }

  private:
    void Grow(Vector3 from, Vector3 to) const {
        if (!target) return;
        target->transform->SetLocalScale(from);
        Tween::ScaleTo(target, to, time);
    }
};
DESCRIBE(KTCMallScaleOnEnable, target, scaleFrom, scaleTo, time);

}  // namespace
