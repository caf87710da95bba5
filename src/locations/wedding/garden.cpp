#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/swell.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

// Things in the garden that react to a tap: the bell, the fireworks, and the sign of the flower shop.
namespace {

// The large fireworks. A tap presses the plunger, and a row of rockets flies up. Half a minute later new rockets are
// ready.
class KTCWeddingFireworks : public KTBehaviour {
    COMPONENT(KTCWeddingFireworks, KTBehaviour)
    List<Ref<Transform>> fireworks, initPos;  // the rockets, and where each stands
    List<Effect> explosionParticles;          // one for each rocket
    float topLimit = 0;                       // the local y to which the rockets fly
    Ref<Transform> button;                    // the plunger
    Ref<AudioClip> fuseLoop, explode;

    void Start() override {
        fuse = LoopSound(fuseLoop);
        for (size_t i = 0; i < fireworks.size(); ++i) {
            auto& stand = i < initPos.size() && initPos[i] ? initPos[i] : fireworks[i];
            rocketPlaces.push_back(stand ? stand->LocalPosition() : Vector3());
        }
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

    void BeforeSave() override {
        if (show) Reset();
    }

  private:
    void Clickable_OnPointerDown() {
        if (!show) show = StartRoutine(ShowFireworks());
    }

    Routine ShowFireworks() {
        constexpr float kFlight = 0.5f, kDark = 0.2f, kPause = 30;
        SetCollider(false);
        PlacePlunger(kPressed);
        fuse.Play();
        for (auto& rocket : fireworks) {
            if (!rocket) continue;
            Trail(rocket).Play();
            rocket->SetLocalScale({0.5f, 0.5f, 1});
            float drift = Random::Range(0, 0.5f);
            bool leansLeft = rocket->LocalRotation().z > 0;
            float x = rocket->LocalPosition().x + (leansLeft ? -drift : drift);
            Tween::MoveTo(rocket, {x, topLimit}, kFlight).Local().Ease(Ease::Linear);
        }
        co_await Seconds(kFlight);
        fuse.Stop();
        for (auto& rocket : fireworks) {
            if (!rocket) continue;
            Trail(rocket).Stop();
            rocket->gameObject->SetActive(false);
        }
        co_await Seconds(kDark);
        PlaySoundHere(explode);
        for (size_t i = 0; i < std::min(explosionParticles.size(), fireworks.size()); ++i)
            if (fireworks[i]) explosionParticles[i].PlayAt(fireworks[i]->Position());
        co_await Seconds(kPause - kDark);
        Reset();
    }

    void Reset() {
        auto endedShow = std::exchange(show, {});
        fuse.Stop();
        PlacePlunger(kReady);
        for (size_t i = 0; i < fireworks.size(); ++i) {
            if (!fireworks[i]) continue;
            Settle(fireworks[i], rocketPlaces[i]);
            fireworks[i]->SetLocalScale({1, 1, 1});
            fireworks[i]->gameObject->SetActive(true);
        }
        SetCollider(true);
        endedShow.Stop();  // last, because this may run in the show itself
    }

    static constexpr float kReady = 4.34f, kPressed = 4.25f;  // heights of the plunger
    void PlacePlunger(float height) { PlaceAt(button, OnlyY(height)); }
    static Effect Trail(const Ref<Transform>& rocket) { return rocket->Within<KTEInstantiateParticleSystem>(); }

    OwnSound fuse;
    List<Vector3> rocketPlaces;  // local
    RoutineHandle show;
};
DESCRIBE(KTCWeddingFireworks, fireworks, initPos, explosionParticles, topLimit, button, fuseLoop, explode).NotSaved();

// A small firework that burns down. After a while there is a new one.
class KTCWeddingDestroyFirework : public KTBehaviour {
    COMPONENT(KTCWeddingDestroyFirework, KTBehaviour)
    void KillMe() { Get<KTClickableObject>()->DestroyMe(); }
};
DESCRIBE(KTCWeddingDestroyFirework).NotSaved();
METHODS(KTCWeddingDestroyFirework, KillMe);

// A bell. A tap pulls its rope and rings it. The next tap works only after the bell is silent.
class KTCWeddingBell : public KTBehaviour {
    COMPONENT(KTCWeddingBell, KTBehaviour)
    Ref<Transform> clapper, rope;
    Ref<AudioClip> sound;
    Ref<Animator> anim;              // on the same object
    std::string AnimationNameStart;  // the state in which it swings

    void Start() override {
        anim = Get<Animator>();
        ringing = KeepSound(sound);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

    void BeforeSave() override {
        if (pull) Reset();
    }

  private:
    void Clickable_OnPointerDown() {
        if (!pull) pull = StartRoutine(DoThings());
    }

    Routine DoThings() {
        constexpr float kPull = 0.5f, kHold = 2, kRing = 4.5f;
        if (rope) Tween::MoveTo(rope, OnlyY(-0.5f), kPull).Local().Ease(Ease::Linear);
        ringing.Play();
        if (anim) anim->Play(AnimationNameStart);
        co_await Seconds(kHold);
        if (rope) Tween::MoveTo(rope, OnlyY(0), kPull).Local().Ease(Ease::Linear);
        co_await Seconds(kRing - kHold);
        Reset();
    }

    void Reset() {
        auto endedPull = std::exchange(pull, {});
        ringing.Stop();
        Settle(rope, Vector3());
        PlaceAt(clapper, OnlyX(0));
        endedPull.Stop();  // last, because this may run in the routine itself
    }

    OwnSound ringing;
    RoutineHandle pull;
};
DESCRIBE(KTCWeddingBell, clapper, rope, sound, anim, AnimationNameStart).NotSaved();

// The sign of the flower shop. After a tap it swells and shrinks, and its flower takes another colour.
class KTCWeddingFlowerShopLogo : public KTBehaviour {
    COMPONENT(KTCWeddingFlowerShopLogo, KTBehaviour)
    Ref<SpriteRenderer> flower;
    float tweenTime = 0.25f;  // seconds; the animation takes four times as long

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown); }
    void BeforeSave() override { EndSwell(this, swelling); }

  private:
    void Clickable_OnPointerDown() {
        LockFor(4 * tweenTime);
        swelling = StartRoutine(Swell(this, tweenTime));
        if (!flower) return;
        Color newColor{Random::Value(), Random::Value(), Random::Value(), 1};
        // ColorTo would also tint the pictures below the flower.
        Tween::Value(flower, flower->GetColor(), newColor, 4 * tweenTime, [this](Color color) {
            flower->SetColor(color);
        }).Ease(Ease::Linear);
    }

    RoutineHandle swelling;
};
DESCRIBE(KTCWeddingFlowerShopLogo, flower, tweenTime).NotSaved();

}  // namespace
