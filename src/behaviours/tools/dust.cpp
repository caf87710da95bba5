/*
 * Wipes dust away and brings it back. The duster's YWork runs while it has a dust target, and
 * calls Dust after each 1.5 seconds or so; Dust then hands over to Respawn and ShowAgain through
 * timers, with the collider off in between. KTCDust works apart from this chain and only puffs
 * when a duster enters its hover region.
 */
#include "behaviours/tools/dust.h"

#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/tools/held_tool.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"

DESCRIBE(KTEDust, respawnTimer, infinite, dustParticle);
METHODS(KTEDust, Dust);

static constexpr float kFades = 0.3f;  // seconds, also until the dust is back again

void KTEDust::Start() {
    picture = Within<SpriteRenderer>();
    if (auto puffs = Within<KTEInstantiateParticleSystem>()) dustParticle = puffs->ParticleSystem();
    // A spot that starts with its collider off has no timer yet to bring it back, so one is set
    // here.
    if (!Get<BoxCollider2D>()->Enabled()) After(1, &Self::Respawn);
}

void KTEDust::Dust() {
    if (infinite) return;
    // The collider stays off until ShowAgain: with the default respawnTimer, 0.3 + 5 + 0.3 = 5.6
    // seconds.
    SetCollider(false);
    if (picture) Tween::FadeTo(picture, 0, kFades);
    After(kFades + respawnTimer, &Self::Respawn);
}

void KTEDust::Respawn() {
    if (picture) {
        picture->transform->SetLocalScale({0.1f, 0.1f, 1});
        Tween::ScaleTo(picture, {1, 1}, kFades);
        Tween::FadeTo(picture, 1, kFades);
    }
    // Lasts as long as the growing and fading in, so the collider is back when the picture is
    // whole.
    After(kFades, &Self::ShowAgain);
}

void KTEDust::ShowAgain() { SetCollider(true); }

namespace {

// A duster. It wiggles over dust, and after a moment the dust is wiped away.
class KTEDuster : public HeldTool {
    COMPONENT(KTEDuster, HeldTool)
    Ref<SpriteRenderer> holdSprite;  // its first child is the tip
    Ref<SpriteRenderer> restSprite;
    Ref<AudioClip> dustSound;
    Vector2 offset;  // of the collider on which it stands

    void Start() override {
        FillIn(holdSprite, this);
        FillIn(restSprite, this);
        whileOn.sound = LoopSound(dustSound);
        whileOn.effect = Within<KTEInstantiateParticleSystem>();
        Listen(Draggable()->OnEndResetRotation, &Self::StandUp);
        Super::Start();
    }

    void OnPointerDown(Vector2) override { SetLooksHeld(true); }
    void OnPointerUp(Vector2 position) override {
        Super::OnPointerUp(position);
        SetLooksHeld(false);
        StandUp();
    }

    void OnOverHoverEnter(KTHovering* hover) override { WorkOn(hover->Get<KTEDust>()); }

  private:
    Routine YWork() override {
        constexpr float kWipeSeconds = 1.5f;
        constexpr float kSwingAngle = 16;  // degrees to each side
        constexpr float kSwingsPerSecond = 2.2f;
        auto dust = Target<KTEDust>();
        Switch(true);
        for (float time = 0; dust; time += Time::Delta()) {
            // The absolute cosine peaks twice in each period: the angle is 16 at the start, -16
            // after about 0.11 seconds and 16 again after about 0.23.
            holdSprite->transform->SetLocalEuler(
                {0, 0, Lerp(-kSwingAngle, kSwingAngle, std::abs(std::cos(time * kSwingsPerSecond * 2 * kPi)))});
            auto& puffs = dust->dustParticle;
            if (puffs && holdSprite->transform->ChildCount()) {
                // Moved in each frame, so that the puffs follow the tip as it wiggles.
                puffs->transform->SetPosition(holdSprite->transform->Child(0)->Position());
                if (!whileOn.effect) puffs->Play();  // a duster with an effect of its own shows that one
            }
            if (time > kWipeSeconds) {
                dust->Dust();
                // Counting starts anew, so a duster that stays over infinite dust goes on and
                // calls Dust again later.
                time = 0;
            }
            co_await NextFrame();
        }
    }

    void Rest() override {
        if (auto dust = Target<KTEDust>(); dust && dust->dustParticle) dust->dustParticle->Stop();
        // The wiggle can be cut off at any angle, so the picture is set straight here.
        holdSprite->transform->SetLocalEuler({});
        Super::Rest();
    }

    void SetLooksHeld(bool held) {
        SetPictureShown(holdSprite, held);
        SetPictureShown(restSprite, !held);
    }

    // Runs on release, and again when OnEndResetRotation fires.
    void StandUp() { Draggable()->Physics()->SupportCollider()->SetOffset(offset); }
};
DESCRIBE(KTEDuster, holdSprite, restSprite, dustSound, offset);

// Dust that rises in puffs while a duster is over it.
class KTCDust : public KTBehaviour {
    COMPONENT(KTCDust, KTBehaviour)

    void WhenLoaded() override {
        puffs = Effect(Within<KTEInstantiateParticleSystem>());
        auto hover = Get<KTHovering>();
        if (!hover) return;
        Listen(hover->OnDraggableEnterRegion, &Self::HandleEnter);
        Listen(hover->OnDraggableLeaveRegion, &Self::HandleExit);
        Listen(hover->OnDraggableDropOverRegion, &Self::HandleExit);
    }

  private:
    void HandleEnter(KTDraggableObject* thing) {
        if (!thing->Get<KTEDuster>()) return;
        // Ends the earlier repetition first, so that a second entry doesn't double the puffs.
        HandleExit();
        Every(0.15f, 0.3f, &Self::DustEmmit);
    }

    void HandleExit() { CancelAllAfter(); }
    void DustEmmit() { puffs.Emit(2); }
    Effect puffs;
};
DESCRIBE(KTCDust);

}  // namespace
