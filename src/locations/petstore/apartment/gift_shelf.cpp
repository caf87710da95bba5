#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "core/game/save_manager.h"
#include "core/objects/interactive.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "ui/hearts_bar.h"

namespace {

// A box with a heart in it. A tap lets the heart fly to the player's other hearts, and then the box vanishes. The state
// machine of the parent object brings the box back.
class KTCApartmentGiftBox : public KTInteractive {
    COMPONENT(KTCApartmentGiftBox, KTInteractive)
    Ref<Transform> flyHere;
    Ref<AudioClip> poofSound;
    Ref<GameObject> heart;

    void Start() override {
        if (heart) startPos = heart->transform->LocalPosition();
    }

    void OnPointerDown(Vector2) override {
        if (busy) return;
        KTSaveManager::Instance()->AddHearts(1);
        if (KTHeartsUI::Instance) KTHeartsUI::Instance->OpenHeartBar();
        busy.Close(this);
        if (heart && flyHere) Tween::MoveTo(heart, Vector2(flyHere->Position()));
        After(1, &Self::PlayParticle);
        After(1.2f, &Self::ResetBox);
    }

    void BeforeSave() override {
        if (busy) ResetBox();
    }

  private:
    void PlayParticle() { Effect(Get<KTEInstantiateParticleSystem>()).Play(); }
    void ResetBox() {
        CancelAllAfter();
        busy.Open();
        constexpr int kShutBox = 0, kOpenBox = 2;  // children
        transform->Child(kShutBox)->gameObject->SetActive(true);
        transform->Child(kOpenBox)->gameObject->SetActive(false);
        PlaySound(poofSound);
        PlayParticle();
        Settle(heart, startPos);
        SetActive(false);
        if (auto shelf = GetFrom<StateMachineFSM>(transform->Parent())) shelf->SendEvent("OnSendClick");
    }

    Vector3 startPos;
    TouchLock busy;
};
DESCRIBE(KTCApartmentGiftBox, flyHere, poofSound, heart).NotSaved();

}  // namespace
