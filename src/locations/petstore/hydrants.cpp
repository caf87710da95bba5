#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/turn_part.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A hydrant with several caps. Each tap chooses a random cap, and opens it, or closes it if it is open. All other caps
// close.
class KTCPetstoreHydrantPuddles : public KTInteractive {
    COMPONENT(KTCPetstoreHydrantPuddles, KTInteractive)
    struct HydrantParts {
        RECORD(HydrantParts)
        Ref<Transform> cap;
        Effect particleParent;
        Ref<SpriteRenderer> puddle;
        bool isOpened = false;
        float rotation = 0;  // of the open cap, in degrees
        OwnSound tempSound;
        bool isFlowing = false;  // the cap has turned open

        void Open(KTBehaviour* hydrant, float seconds) {
            isOpened = true;
            if (puddle) Tween::Stop(puddle);
            Tween::RotateTo(cap, rotation, seconds).Ease(Ease::Linear).Then(hydrant, [this] { SetFlowing(true); });
        }

        void Close(float seconds) {
            isOpened = false;
            SetFlowing(false);
            FadePuddle(0, 3);
            Tween::RotateTo(cap, 0, seconds).Ease(Ease::Linear);
        }

        void Settle() {  // the saved angle of the cap tells whether it is open
            isOpened = rotation != 0 && std::abs(DeltaAngle(cap->LocalEuler().z, rotation)) < 1;
            TurnPart(cap, isOpened ? rotation : 0);
            if (puddle) puddle->SetAlpha(isOpened);
            SetFlowing(isOpened);
        }

      private:
        void SetFlowing(bool on) {
            isFlowing = on;
            particleParent.PlayOrStop(on);
            tempSound.PlayOrStop(on);
            if (on) FadePuddle(1, 0);
        }

        void FadePuddle(float alpha, float delay) const {
            if (!puddle) return;
            Tween::Stop(puddle);
            Tween::FadeTo(puddle, alpha, 2).Delay(delay).Ease(Ease::Linear);
        }
    };
    Ref<AudioClip> hydrantOpens, hydrantLoop;
    float cooldown = 1.5f;  // seconds between two taps
    bool isInCooldown = false;
    List<HydrantParts> parts;

    void Start() override {
        for (auto& part : parts) {
            part.tempSound = LoopSound(hydrantLoop);
            part.Settle();
        }
    }

    void OnPointerDown(Vector2) override {
        if (isInCooldown || parts.empty()) return;
        isInCooldown = true;
        After(cooldown, &Self::ResetCooldown);
        PlaySoundHere(hydrantOpens);
        constexpr float kTurn = 1;  // seconds
        auto& chosen = parts.at(size_t(Random::Index(int(parts.size()))));
        bool opens = !chosen.isFlowing;
        for (auto& part : parts)
            if (part.isOpened) part.Close(kTurn);
        if (opens) chosen.Open(this, kTurn);
    }

  private:
    void ResetCooldown() { isInCooldown = false; }
};
DESCRIBE(KTCPetstoreHydrantPuddles::HydrantParts, cap, particleParent, puddle, isOpened, rotation)
    .Ignores({"puddleIsOn"});
DESCRIBE(KTCPetstoreHydrantPuddles, hydrantOpens, hydrantLoop, cooldown, isInCooldown, parts).NotSaved();

// A hydrant that is itself the cap. One tap turns it open, the next tap turns it shut.
class KTCPetstoreHydrant : public KTInteractive {
    COMPONENT(KTCPetstoreHydrant, KTInteractive)
    Effect particle;
    Ref<AudioClip> hydrantOpens, hydrantLoop;
    float angleToRotate = 0;  // of the open hydrant, in degrees
    Ref<SpriteRenderer> puddle;
    bool lastDropsFall = false;  // when it is shut; otherwise they disappear at once

    void Start() override {
        valve.cap = transform;
        valve.particleParent = particle;
        valve.puddle = puddle;
        valve.rotation = angleToRotate;
        valve.tempSound = LoopSound(hydrantLoop);
        valve.Settle();
    }

    void OnPointerDown(Vector2) override {
        constexpr float kTurn = 0.5f;
        PlaySoundHere(hydrantOpens);
        if (valve.isOpened)
            valve.Close(kTurn);
        else
            valve.Open(this, kTurn);
        if (!valve.isOpened && !lastDropsFall) particle.Clear();
        LockFor(kTurn);
    }

  private:
    KTCPetstoreHydrantPuddles::HydrantParts valve;
};
DESCRIBE(KTCPetstoreHydrant, particle, hydrantOpens, hydrantLoop, angleToRotate, puddle, lastDropsFall).NotSaved();

}  // namespace
