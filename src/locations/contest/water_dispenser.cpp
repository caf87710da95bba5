#include "behaviours/food/water_filler.h"
#include "behaviours/toolkit/effect.h"
#include "core/basics/touch_lock.h"

// The water dispenser of the salon.
namespace {

// The dispenser. It takes taps only while a cup stands in it.
class KTCBeautyContestWaterFiller : public KTBehaviour {
    COMPONENT(KTCBeautyContestWaterFiller, KTBehaviour)
    RComponent rJuiceMachine, rCupSocket;
    bool locksButtons = false;  // also all buttons of the KTEWaterFiller on this object, and from the start

    void WhenLoaded() override {
        auto cups = rCupSocket.GetTarget<KTSocket>();
        if (!cups) return;
        Listen(cups->OnReceivedObject, &Self::UpdateButtons);
        Listen(cups->OnRemovedObject, &Self::UpdateButtons);
        if (locksButtons) UpdateButtons();
    }

  private:
    void UpdateButtons() {
        bool hasCup = rCupSocket.GetTarget<KTSocket>()->Count();
        if (auto button = rJuiceMachine.GetTarget<Collider2D>()) button->SetEnabled(hasCup);
        buttonLock.Open();
        if (auto machine = Get<KTEWaterFiller>(); machine && locksButtons && !hasCup)
            for (auto& drink : machine->buttons) buttonLock.Close(drink.button.get());
    }

    TouchLock buttonLock;
};
DESCRIBE(KTCBeautyContestWaterFiller, rJuiceMachine, rCupSocket, locksButtons).ContentOnly({"locksButtons"});

// Bubbles that rise in its bottle while it fills a cup.
class KTCBeautyContestWaterFillerBubbles : public KTBehaviour {
    COMPONENT(KTCBeautyContestWaterFillerBubbles, KTBehaviour)
    Ref<KTEWaterFiller> waterFiller;

    void Start() override {
        if (!waterFiller) return;
        Listen(waterFiller->OnStartFill, &Self::StartBubbles);
        Listen(waterFiller->OnStopFill, &Self::StopBubbles);
    }

  private:
    void StartBubbles() { PlayOrStop(Within<ParticleSystem>().get(), true); }
    void StopBubbles() { PlayOrStop(Within<ParticleSystem>().get(), false); }
};
DESCRIBE(KTCBeautyContestWaterFillerBubbles, waterFiller).NotSaved();

// A picture that is mirrored while water runs.
class KTCBeautyContestFlipSpriteX : public KTBehaviour {
    COMPONENT(KTCBeautyContestFlipSpriteX, KTBehaviour)
    bool disabledFlipState = false;  // how the picture is flipped while no water runs
    RComponent rWaterFillerComponent, rSpriteToFlip;

    void WhenLoaded() override {
        auto filler = rWaterFillerComponent.GetTarget<KTEWaterFiller>();
        if (!filler) return;
        Listen(filler->OnStartParticle, &Self::Flip);
        Listen(filler->OnStopParticle, &Self::FlipBack);
    }

  private:
    void Flip() { SetFlipped(!disabledFlipState); }
    void FlipBack() { SetFlipped(disabledFlipState); }
    void SetFlipped(bool flipped) {
        if (auto picture = rSpriteToFlip.GetTarget<SpriteRenderer>()) picture->SetFlip(flipped, picture->FlipY());
    }
};
DESCRIBE(KTCBeautyContestFlipSpriteX, disabledFlipState, rWaterFillerComponent, rSpriteToFlip);

}  // namespace
