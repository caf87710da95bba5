#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/settle.h"

namespace {

// A water tap. While it runs, a cup that is held below is drawn under the spout and filled.
class KTCBakeryFaucet : public KTInteractive {
    COMPONENT(KTCBakeryFaucet, KTInteractive)
    Ref<Transform> faucet;  // the handle
    bool isOn = false;
    Ref<SpriteRenderer> water;
    float maxY = 0, minY = 0;  // the water's local height while it runs, and when it is off
    Ref<AudioClip> waterSound, pourSound;
    Effect psInst;
    Ref<KTSocket> glassSocket;  // below the spout
    float rotation = 0;         // degrees of the handle, when open
    Vector2 glassPosition;      // of a cup, in the world
    Ref<Transform> glassPlace;  // glassPosition is measured from here, if it is set
    bool staysAsLeft = false;   // after a restart the water runs if it ran before; false: isOn says whether it runs

    void Start() override {
        running = LoopSound(waterSound);
        pouring = LoopSound(pourSound);
        if (faucet) {
            if (staysAsLeft) isOn |= std::abs(DeltaAngle(0, faucet->LocalEuler().z)) > 1;
            faucet->SetLocalEuler({0, 0, isOn ? rotation : 0});
        }
        SetWater(isOn, isOn);
        UpdateStream();
        SetCollider(true);
    }

    void WhenLoaded() override {
        if (!glassSocket) return;
        Listen(glassSocket->OnDraggableHoldOverMe, &Self::GlassSocket_OnDraggableHoldOverMe);
        Listen(glassSocket->OnDraggableExitOverMe, &Self::GlassSocket_OnDraggableExitOverMe);
    }

    void OnPointerDown(Vector2) override { StartRoutine(PlayAnimation()); }

  private:
    Routine PlayAnimation() {
        constexpr float kTurnSeconds = 0.5f;
        LockFor(kTurnSeconds);
        bool opens = !isOn;
        if (!opens) {
            psInst.Stop();
            running.Stop();
        }
        if (faucet) Tween::RotateTo(faucet, opens ? rotation : 0, kTurnSeconds).Local().Ease(Ease::Linear);
        co_await Seconds(kTurnSeconds);
        isOn = opens;
        if (isOn) UpdateStream();
        fading.Stop();
        if (water) fading = StartRoutine(WaterFader(isOn));
    }

    Routine WaterFader(bool comes) {
        co_await Seconds(comes ? 0.2f : 2);
        float alpha = water->GetColor().a, height = water->transform->LocalPosition().y;
        co_await Over(0.2f, [=, this](float part) { water->SetAlpha(Lerp(alpha, comes ? 1.f : 0.f, part)); });
        co_await Over(2, [=, this](float part) { SetHeight(Lerp(height, comes ? maxY : minY, part)); });
    }

    void SetWater(bool seen, bool full) {
        if (water) water->SetAlpha(seen ? 1 : 0);
        SetHeight(full ? maxY : minY);
    }

    void SetHeight(float y) { PlaceAt(water, OnlyY(y)); }

    void UpdateStream() {
        psInst.PlayOrStop(isOn);
        running.PlayOrStop(isOn);
    }

    void GlassSocket_OnDraggableHoldOverMe(KTDraggableObject* held) {
        auto cup = held->Get<KTECup>();
        if (!cup) return;
        if (!isOn) {
            StopFillingCup(cup);
            return;
        }
        Vector2 from = glassPlace ? Vector2(glassPlace->Position()) : Vector2();
        held->SetWorldPosition(from + glassPosition);
        if (alreadyCalled) return;
        alreadyCalled = true;
        pouring.Play();
        Listen(cup->OnIsFull, &Self::HandleOnIsFull);
        auto* stream = psInst.System();
        cup->color = stream ? stream->startColor.min : kWhite;
        cup->FillAll(0.05f, cup->color);
    }

    void GlassSocket_OnDraggableExitOverMe(KTDraggableObject* held) {
        if (auto cup = held->Get<KTECup>()) StopFillingCup(cup);
    }

    void StopFillingCup(const Ref<KTECup>& cup) {
        if (!alreadyCalled) return;
        alreadyCalled = false;
        cup->StopFilling();
        pouring.Stop();
        Unlisten(cup->OnIsFull, &Self::HandleOnIsFull);
    }

    void HandleOnIsFull() { pouring.Stop(); }
    OwnSound running, pouring;
    RoutineHandle fading;
    bool alreadyCalled = false;  // the cup that is held there is being filled
};
DESCRIBE(KTCBakeryFaucet, faucet, isOn, water, maxY, minY, waterSound, pourSound, psInst, glassSocket, rotation,
         glassPosition, glassPlace, staysAsLeft)
    .NotSaved();

// A socket that takes only cups.
class KTCBakeryFaucetSocket : public KTResponse {
    COMPONENT(KTCBakeryFaucetSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !thing->Get<KTECup>(); }
};
DESCRIBE(KTCBakeryFaucetSocket).NotSaved();

}  // namespace
