#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/saving.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// Light switches, and the wire that breaks.
namespace {

// A light switch.
class KTCGrandparentsLightSwitch : public KTBehaviour {
    COMPONENT(KTCGrandparentsLightSwitch, KTBehaviour)
    Ref<GameObject> lightObject;
    bool isOn = false;
    bool externalFactor = false;  // true while there is no power; then taps do nothing

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap); }
    void WhenLoaded() override { SwitchLitght(isOn); }
    void SwitchLitght(bool on) {
        isOn = on;
        SetShown(lightObject, on);
    }

  private:
    void HandleTap() {
        if (!externalFactor) SwitchLitght(!isOn);
    }
};
DESCRIBE(KTCGrandparentsLightSwitch, lightObject, isOn, externalFactor);
METHODS(KTCGrandparentsLightSwitch, SwitchLitght);

// The master switch. It turns all lights off if any light is on, and otherwise all lights on.
class KTCGrandparentsLightSwitchManager : public KTBehaviour {
    COMPONENT(KTCGrandparentsLightSwitchManager, KTBehaviour)
    Event<> OnPowerCut;
    List<Ref<GameObject>> states;  // its pictures: on, off
    List<Ref<KTCGrandparentsLightSwitch>> lights;
    bool isOn = false;

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap); }
    void WhenLoaded() override {
        std::erase(lights, nullptr);
        ShowLever();
    }

    void SetExternalFactor(bool cut) {
        isCut = cut;
        for (auto& light : lights) light->externalFactor = cut;
        if (!cut) return;
        SwitchAllLights(false);
        OnPowerCut();
    }

    bool GetState() const {
        return std::ranges::any_of(lights, [](auto& light) { return light->isOn; });
    }

    void SwitchAllLights(bool on) {
        for (auto& light : lights)
            if (light->isOn != on) light->SwitchLitght(on);
    }

  private:
    void HandleTap() {
        isOn = !isOn;
        ShowLever();
        SwitchAllLights(!isCut && !GetState());
    }

    void ShowLever() { ShowOnly(states, isOn ? 0 : 1); }

    bool isCut = false;
};
DESCRIBE(KTCGrandparentsLightSwitchManager, states, lights, isOn);
METHODS(KTCGrandparentsLightSwitchManager, SwitchAllLights);
METHOD_AS(KTCGrandparentsLightSwitchManager, ExternalFactor,
          [](KTCGrandparentsLightSwitchManager& manager, bool cut) { manager.SetExternalFactor(cut); });
EVENTS(KTCGrandparentsLightSwitchManager, OnPowerCut);

// A wire that breaks now and then. It sparks, and the house is dark until a tap mends it. Then a ghost flies out.
class KTCGrandparentsBreakingWire : public KTBehaviour {
    COMPONENT(KTCGrandparentsBreakingWire, KTBehaviour)
    Ref<Transform> ghost, wire;
    Effect sparksParticle;
    Ref<GameObject> powerOn, powerOff;
    RGameObject lightsManager;
    bool isBroken = false;
    Ref<AudioClip> powerBlockConnections, electroZapSound, ghostHowl;
    float minTimeBreak = 60, maxTimeBreak = 120;  // seconds

    void Awake() override {
        if (!Saving::IsLoading()) ShowWire();  // a saved town knows whether the wire is broken
    }

    void Start() override {
        if (auto button = GetFrom<KTClickableObject>(wire)) Listen(button->OnPointerUp, &Self::HandleTap);
    }

    void WhenLoaded() override {
        if (HasDelayedCalls()) return;                       // after a pause all goes on
        if (powerOff ? powerOff->ActiveSelf() : isBroken) {  // the wire was saved broken
            BreakTheWire();
            return;
        }
        SetBroken(false);
        After(minTimeBreak, &Self::WearOut);
    }

    void BreakTheWire() {
        SetBroken(true);
        CancelAfter(&Self::ElectroZapParticleSound);
        Every(0, 3, &Self::ElectroZapParticleSound);
    }

    void ElectroZapParticleSound() {
        if (!IsRoomShown()) return;
        sparksParticle.Play();
        PlaySoundHere(electroZapSound);
    }

  private:
    static constexpr float kFloating = 10;  // seconds

    // The wire breaks only while the room is shown, so that the player sees why the light goes out.
    void WearOut() {
        if (IsRoomShown())
            BreakTheWire();
        else
            After(minTimeBreak, &Self::WearOut);
    }

    void ShowWire() { ShowOnOrOff(isBroken, powerOff, powerOn); }

    void SetBroken(bool broken) {
        isBroken = broken;
        ShowWire();
        auto manager = GetFrom<KTCGrandparentsLightSwitchManager>(lightsManager.Target());
        if (manager) manager->SetExternalFactor(broken);
    }

    void HandleTap() {
        if (!isBroken) return;
        SetBroken(false);
        CancelAfter(&Self::ElectroZapParticleSound);
        Postpone(Random::Range(minTimeBreak, maxTimeBreak), &Self::WearOut);
        PlaySoundHere(powerBlockConnections);
        PlaySoundHere(ghostHowl);
        if (!ghost) return;
        ghost->gameObject->SetActive(true);
        ghost->SetLocalPosition(ghost->LocalPosition() + Vector3(0, 0.5f, 0));
        Tween::MoveBy(ghost, OnlyY(-2), kPi / 2).Local().Ease(Ease::InOutSine).PingPong();
        Postpone(kFloating, &Self::SendGhostAway);
    }

    void SendGhostAway() { ghost->gameObject->Get<KTInteractive>()->OnPointerDown({}); }
};
DESCRIBE(KTCGrandparentsBreakingWire, ghost, wire, sparksParticle, powerOn, powerOff, lightsManager, isBroken,
         powerBlockConnections, electroZapSound, ghostHowl, minTimeBreak, maxTimeBreak)
    .NotSaved();
METHODS(KTCGrandparentsBreakingWire, BreakTheWire, ElectroZapParticleSound);

// The ghost that flies out of the mended wire. When it is touched, it laughs and vanishes.
class KTCGrandparentsGhostClicked : public KTInteractive {
    COMPONENT(KTCGrandparentsGhostClicked, KTInteractive)
    std::string animName;
    Ref<Transform> ghostAnim;
    float timeAfterDisabled = 2;
    Ref<AudioClip> ghostLaugh;

    void Awake() override { home = LocalPosition(); }
    void BeforeSave() override {  // after a restart nothing would send the ghost away
        DisableGhost();
        Settle(this, home);
        gameObject->SetActive(false);
    }

    void OnPointerDown(Vector2) override { SettingMotion(); }
    void SettingMotion() {
        if (!gameObject->ActiveInHierarchy()) return;
        Tween::Stop(this);
        SetShown(ghostAnim, true);
        if (auto animator = GetFrom<Animator>(ghostAnim)) animator->Play(animName);
        PlaySound(ghostLaugh);
        After(timeAfterDisabled, &Self::DisableGhost);
        SetLocalPosition(home);
        gameObject->SetActive(false);
    }

    void DisableGhost() { SetShown(ghostAnim, false); }

  private:
    Vector2 home;
};
DESCRIBE_WITH_UNUSED(KTCGrandparentsGhostClicked, UNUSED_FIELD(Ref<KTCGrandparentsBreakingWire>, wire), animName,
                     ghostAnim, timeAfterDisabled, ghostLaugh)
    .NotSaved();
METHODS(KTCGrandparentsGhostClicked, SettingMotion, DisableGhost);

// The light switch of the garage. It works also while there is no power.
class KTCGrandparentGarageLightSwitch : public SwitchedProp {
    COMPONENT(KTCGrandparentGarageLightSwitch, SwitchedProp)
    Ref<GameObject> onStates, offStates;

    void Start() override {
        whileOn = {.seen = onStates, .hidden = offStates};
        Super::Start();
    }
};
DESCRIBE(KTCGrandparentGarageLightSwitch, onStates, offStates, onSound, offSound, isOn).NotSaved();

}  // namespace
