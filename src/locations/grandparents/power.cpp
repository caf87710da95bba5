#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Light, the wire that breaks, the ghosts that come when it is dark, and the boiler.
namespace {

class KTCGrandparentsLightSwitch : public KTBehaviour {
    COMPONENT(KTCGrandparentsLightSwitch, KTBehaviour)
    Ref<GameObject> lightObject;
    bool isOn = false;
    bool externalFactor = false;  // true while there is no power; then taps do nothing

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap); }
    void WhenLoaded() override { SwitchLitght(isOn); }
    void SwitchLitght(bool on) {
        isOn = on;
        if (lightObject) lightObject->SetActive(on);
    }

  private:
    void HandleTap() {
        if (!externalFactor) SwitchLitght(!isOn);
    }
};
DESCRIBE(KTCGrandparentsLightSwitch, lightObject, isOn, externalFactor);

// The master switch. It turns all lights off if any light is on, and otherwise all lights on.
class KTCGrandparentsLightSwitchManager : public KTBehaviour {
    COMPONENT(KTCGrandparentsLightSwitchManager, KTBehaviour)
    Event<> OnPowerCut;
    std::vector<Ref<GameObject>> states;  // its pictures: on, off
    std::vector<Ref<KTCGrandparentsLightSwitch>> lights;
    bool isOn = false;

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap); }
    void WhenLoaded() override { ShowLever(); }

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

    void Start() override { Listen(wire->gameObject->Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap); }
    void WhenLoaded() override {
        CancelAfter(&Self::WearOut);
        if (powerOff->ActiveSelf()) {  // the wire was saved broken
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

  private:
    static constexpr float kFloating = 10;  // seconds

    // The wire breaks only while the room is shown, so that the player sees why the light goes out.
    void WearOut() {
        if (IsRoomShown())
            BreakTheWire();
        else
            After(minTimeBreak, &Self::WearOut);
    }

    void SetBroken(bool broken) {
        isBroken = broken;
        powerOff->SetActive(broken);
        powerOn->SetActive(!broken);
        auto manager = GetFrom<KTCGrandparentsLightSwitchManager>(lightsManager.Target());
        if (manager) manager->SetExternalFactor(broken);
    }

    void ElectroZapParticleSound() {
        if (!IsRoomShown()) return;
        sparksParticle.Play();
        PlaySoundHere(electroZapSound);
    }

    void HandleTap() {
        if (!isBroken) return;
        SetBroken(false);
        CancelAfter(&Self::ElectroZapParticleSound);
        Postpone(Random::Range(minTimeBreak, maxTimeBreak), &Self::WearOut);
        PlaySoundHere(powerBlockConnections);
        PlaySoundHere(ghostHowl);
        ghost->gameObject->SetActive(true);
        Tween::MoveBy(ghost, OnlyY(1), 1.6f).Local().Ease(Ease::InOutSine).PingPong();
        Postpone(kFloating, &Self::SendGhostAway);
    }

    void SendGhostAway() { ghost->gameObject->Get<KTInteractive>()->OnPointerDown({}); }
};
DESCRIBE(KTCGrandparentsBreakingWire, ghost, wire, sparksParticle, powerOn, powerOff, lightsManager, isBroken,
         powerBlockConnections, electroZapSound, ghostHowl, minTimeBreak, maxTimeBreak)
    .NotSaved();

// The ghost that flies out of the mended wire. When it is touched, it laughs and vanishes.
class KTCGrandparentsGhostClicked : public KTInteractive {
    COMPONENT(KTCGrandparentsGhostClicked, KTInteractive)
    Ref<KTCGrandparentsBreakingWire> wire;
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
        ghostAnim->gameObject->SetActive(true);
        ghostAnim->gameObject->Get<Animator>()->Play(animName);
        PlaySound(ghostLaugh);
        After(timeAfterDisabled, &Self::DisableGhost);
        SetLocalPosition(home);
        gameObject->SetActive(false);
    }

  private:
    void DisableGhost() { ghostAnim->gameObject->SetActive(false); }
    Vector2 home;
};
DESCRIBE(KTCGrandparentsGhostClicked, wire, animName, ghostAnim, timeAfterDisabled, ghostLaugh).NotSaved();

class KTCGrandparentGarageLightSwitch : public SwitchedProp {
    COMPONENT(KTCGrandparentGarageLightSwitch, SwitchedProp)
    Ref<GameObject> onStates, offStates;

    void Start() override {
        whileOn = {.seen = onStates, .hidden = offStates};
        Super::Start();
    }
};
DESCRIBE(KTCGrandparentGarageLightSwitch, onStates, offStates, onSound, offSound, isOn).NotSaved();

// --------------------------------------------------------------------------------------------------------- in the dark

// A ghost whose head looks out. When it is touched, the whole ghost jumps out for a moment and laughs.
class KTCGrandparentsGhost : public KTInteractive {
    COMPONENT(KTCGrandparentsGhost, KTInteractive)
    std::string animName;
    Ref<GameObject> ghostAnim;
    float disableTime = 2;  // seconds that the whole ghost is seen
    Ref<AudioClip> ghostLaugh;
    int cooldownSec = 4;

    void Start() override {
        laugh = LoopSound(ghostLaugh);
        SetActiveFalse();
        EnableAnimator();
    }

    void OnPointerDown(Vector2) override {
        if (isResting) return;
        isResting = true;
        Get<Animator>()->Play("Default");
        ghostAnim->SetActive(true);
        ghostAnim->Get<Animator>()->Play(animName);
        laugh.Play();
        After(disableTime, &Self::SetActiveFalse);
        After(float(cooldownSec), &Self::EnableAnimator);
    }

  private:
    void SetActiveFalse() {
        ghostAnim->SetActive(false);
        laugh.Stop();
    }

    void EnableAnimator() {
        isResting = false;
        Get<Animator>()->Play("ghostHead");
    }

    bool isResting = false;
    OwnSound laugh;
};
DESCRIBE(KTCGrandparentsGhost, animName, ghostAnim, disableTime, ghostLaugh, cooldownSec).NotSaved();

// The body of a ghost. It turns into the direction in which it moves.
class KTCGrandparentsGhostBodyAngle : public KTBehaviour {
    COMPONENT(KTCGrandparentsGhostBodyAngle, KTBehaviour)
    void Start() override { lastPlace = WorldPosition(); }
    void Update() override {
        Vector2 moved = lastPlace - WorldPosition();
        lastPlace = WorldPosition();
        SetLocalRotation(moved == Vector2() ? 0 : std::atan2(moved.y, moved.x) * kDegrees);
    }

  private:
    Vector2 lastPlace;
};
DESCRIBE(KTCGrandparentsGhostBodyAngle).NotSaved();

// Eyes that look to the left and to the right while the room is shown.
class KTCGrandparentsEyes : public KTBehaviour {
    COMPONENT(KTCGrandparentsEyes, KTBehaviour)
    Ref<GameObject> targetGO;

    void RoomShown(bool shown) override {
        constexpr float kFar = 0.04f;  // local units to either side
        Settle(targetGO, OnlyX(-kFar));
        if (!shown) return;
        Tween::MoveTo(targetGO, OnlyX(kFar), 5).Local().Ease(Ease::Linear).PingPong();
    }
};
DESCRIBE(KTCGrandparentsEyes, targetGO).NotSaved();

// -------------------------------------------------------------------------------------------------------------- warmth

// A boiler. Two levers make it warmer and colder. Below the middle it freezes, above the middle it steams.
class KTCGrandparentsBoiler : public KTBehaviour {
    COMPONENT(KTCGrandparentsBoiler, KTBehaviour)
    Ref<Transform> sensorArrowRotateThis;
    Ref<GameObject> tooHot;  // a sign
    Ref<Animator> frost;
    Ref<ParticleSystem> steam;
    Ref<SpriteRenderer> indicator;
    Ref<KTClickableObject> redLever, blueLever;
    Color blue, red, green;
    Ref<Transform> min, max, arrow;  // the lowest and the highest place of the marker; the marker
    int places = 4;                  // steps from coldest to warmest
    Ref<AudioClip> iceSound, steamSound;
    float maximumAngle = 180;  // of the needle

    void Start() override {
        hiss = LoopSound(steamSound);
        Listen(redLever->OnPointerDown, &Self::HandleRed);
        Listen(blueLever->OnPointerDown, &Self::HandleBlue);
        float low = min->LocalPosition().y, high = max->LocalPosition().y;  // the saved marker tells the step
        curr = std::clamp(int(std::lround(float(places) * (arrow->LocalPosition().y - low) / (high - low))), 0, places);
        Effects(false);
    }

  private:
    void HandleRed() { ChangeWarmth(1); }
    void HandleBlue() { ChangeWarmth(-1); }
    void ChangeWarmth(int by) {
        int newStep = std::clamp(curr + by, 0, places);
        if (newStep == curr) return;
        curr = newStep;
        Effects(true);
    }

    void Effects(bool isNew) {
        Warmth warmth = WarmthOf(curr);
        float part = float(curr) / float(std::max(places, 1));
        Vector3 position = arrow->LocalPosition();
        position.y = Lerp(min->LocalPosition().y, max->LocalPosition().y, part);
        arrow->SetLocalPosition(position);
        Tween::RotateTo(sensorArrowRotateThis, maximumAngle * (0.5f - part), 0.4f).Local();
        const std::pair<Warmth, Color> colors[] = {{Cold, blue}, {Mild, green}, {Hot, red}};
        for (auto& [itsWarmth, color] : colors)
            if (itsWarmth == warmth) indicator->SetColor(color);
        if (tooHot) tooHot->SetActive(warmth == Hot);
        if (warmth == shownWarmth) return;
        if (warmth == Cold) frost->Play("Freeze");
        if (shownWarmth == Cold) frost->Play("Defreeze");
        if (warmth == Cold && isNew) PlaySoundHere(iceSound);
        if (warmth == Hot)
            steam->Play();
        else
            steam->Stop();
        hiss.PlayOrStop(warmth == Hot);
        shownWarmth = warmth;
    }

    enum Warmth { Cold, Mild, Hot };
    Warmth WarmthOf(int ofStep) const {
        int middle = places / 2;
        if (ofStep == middle) return Mild;
        return ofStep < middle ? Cold : Hot;
    }

    int curr = 0;
    Warmth shownWarmth = Mild;
    OwnSound hiss;
};
DESCRIBE(KTCGrandparentsBoiler, sensorArrowRotateThis, tooHot, frost, steam, indicator, redLever, blueLever, blue, red,
         green, min, max, arrow, places, iceSound, steamSound, maximumAngle)
    .NotSaved();

}  // namespace
