#include "locations/firestation/helicopter.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/beckon.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/game/named_events.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"

DESCRIBE(KTCFireStationHelicopterMovement, delayTimeForMovingOut, delayTimeForMovingFromLeftToRight, sitSocket,
         outOfCameraRight, outOfCameraLeft, normalPosition, sorting, particleCR, particleInstantiate);
EVENTS(KTCFireStationHelicopterMovement, OnHelicopterTakeOff);

static constexpr int kNear = 500, kFar = 11;  // sorting orders: in front of the roof's furniture, behind the roof
static constexpr float kFarScale = 0.2f;

void KTCFireStationHelicopterMovement::Park() {
    bool wasFlying = bool(flying);
    flying.Stop();
    if (normalPosition) transform->SetLocalPosition(normalPosition->LocalPosition());
    transform->SetLocalEuler({});
    transform->SetLocalScale({1, 1, 1});
    if (sorting) sorting->SetSortingOrder(kNear);
    if (sitSocket) sitSocket->SetCollider(true);
    if (wasFlying) OnFinished(this);
}

void KTCFireStationHelicopterMovement::Smoke(bool on) {
    for (auto* holder : {&particleCR, &particleInstantiate})
        Effect(holder->GetTarget<KTEInstantiateParticleSystem>()).PlayOrStop(on);
}

void KTCFireStationHelicopterMovement::StartFlying() {
    if (flying) return;
    OnHelicopterTakeOff();
    flying = StartRoutine(YFly());
}

void KTCFireStationHelicopterMovement::Fly(Vector2 from, Vector2 to, float part) {
    SetWorldPosition(Lerp(from, to, part));
}

Routine KTCFireStationHelicopterMovement::YFly() {
    if (sitSocket) sitSocket->SetCollider(false);  // so that nobody gets out or in during the flight
    Vector2 home = WorldPosition(), right = outOfCameraRight->Position(), left = outOfCameraLeft->Position();
    co_await Over(delayTimeForMovingOut, [=, this](float part) { Fly(home, right, part * part); });
    co_await Seconds(0.2f);

    if (sorting) sorting->SetSortingOrder(kFar);
    transform->SetLocalScale({-kFarScale, kFarScale, 1});
    co_await Over(delayTimeForMovingFromLeftToRight, [=, this](float part) { Fly(right, left, part); });
    Smoke(false);
    co_await Seconds(0.2f);

    if (sorting) sorting->SetSortingOrder(kNear);
    transform->SetLocalScale({1, 1, 1});
    co_await Over(delayTimeForMovingOut, [=, this](float part) { Fly(left, home, 1 - (1 - part) * (1 - part)); });
    Park();
}

namespace {

// The rotor at the tail.
class KTCFireStationBottomBlade : public KTBehaviour {
    COMPONENT(KTCFireStationBottomBlade, KTBehaviour)
    float rotatingwind = 1;  // seconds for a turn
    Ref<Transform> rotatingblade;
    Ref<AudioClip> sound;

    void Start() override { hum = LoopSound(sound); }
    void StartRotating() {
        Tween::RotateBy(rotatingblade, -1, rotatingwind).Ease(Ease::Linear).Loop();
        hum.Play();
    }

    void StopRotating() {
        Tween::Stop(rotatingblade);
        hum.Stop();
    }

  private:
    OwnSound hum;
};
DESCRIBE(KTCFireStationBottomBlade, rotatingwind, rotatingblade, sound);

// The paint of the helicopter.
class KTCFireStationHelicopterColor : public KTBehaviour {
    COMPONENT(KTCFireStationHelicopterColor, KTBehaviour)
    int index = 0;
    std::vector<Ref<SpriteRenderer>> parts;
    std::vector<Color> colors;

    void Start() override { ChangeParts(0); }
    void ChangeParts(int offset) {
        if (colors.empty()) return;
        index = std::max(index + offset, 0) % int(colors.size());
        for (auto& part : parts) part->SetColor(colors[size_t(index)]);
    }
};
DESCRIBE(KTCFireStationHelicopterColor, index, parts, colors);

// An engine sound that a tap switches on and off.
class KTCFireStationHeliTopRotorSound : public SwitchedProp {
    COMPONENT(KTCFireStationHeliTopRotorSound, SwitchedProp)
    Ref<KTClickableObject> click;
    Ref<AudioClip> sound;

    void Start() override {
        pressed = click;
        whileOn.sound = LoopSound(sound);
        Super::Start();
    }
};
DESCRIBE(KTCFireStationHeliTopRotorSound, click, sound, isOn)
.NotSaved();

// The lamps around the helipad. Each press chooses the next one of three patterns, and after the third one no pattern.
// With playJustOneType, each press switches a single pattern on or off.
class KTCFireStationLightsColor : public KTBehaviour {
    COMPONENT(KTCFireStationLightsColor, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> lightsList;
    int animationType = 0;  // the chosen pattern; 3: none
    bool playJustOneType = false;
    int typeToPlay = 0;

    bool isPlaying() const { return playing; }
    void Start() override { ShowAll(false); }
    void LightsController() {
        animationType = playJustOneType ? (playing ? kNone : typeToPlay) : (animationType + 1) % (kNone + 1);
        playing = animationType != kNone;
        StopAllRoutines();
        ShowAll(false);
        if (playing && !lightsList.empty()) StartRoutine(YPlay());
    }

  private:
    static constexpr int kNone = 3;

    void ShowAll(bool on) {
        for (auto& light : lightsList) light->SetEnabled(on);
    }

    Routine YPlay() {
        for (size_t step = 0;; ++step) {
            size_t count = lightsList.size();
            for (size_t i = 0; i < count; ++i) {
                bool on = animationType == 0   ? i == step % count  // one runs around,
                          : animationType == 1 ? i % 2 == step % 2  // every other one blinks,
                                               : (i < step % (count * 2 + 1)) != (i + count < step % (count * 2 + 1));
                lightsList[i]->SetEnabled(on);  // or they go on and off one after the other
            }
            co_await Seconds(animationType == 1 ? 0.5f : 0.3f);
        }
    }

    bool playing = false;
};
DESCRIBE(KTCFireStationLightsColor, lightsList, animationType, playJustOneType, typeToPlay);

// The buttons of the helipad, for two rotors, paint, door, lights and flying. The helicopter flies only if both rotors
// turn and the door is shut. Its paint can change only while both rotors stand still.
class KTCFireStationHeliPadController : public KTBehaviour {
    COMPONENT(KTCFireStationHeliPadController, KTBehaviour)
    RComponent ClickBottomBlades, ClickTopBlades, ClickChangeColor, ClickDoor, ClickFlyingButton, ClickLightsController;
    RComponent LightsController;
    Ref<AudioClip> rotorSound;
    Ref<KTCFireStationBottomBlade> bottomBladeAnimation;
    bool bottomBladesAreOn = false;
    Ref<KTEObjectAnimation> doorAnimation;
    bool doorIsOpen = false;
    Color defaultColor = kWhite, pressedColor{0.6f, 0.9f, 0.5f, 1};  // of the buttons
    Color upRisingColor = kWhite;                                    // of the button for flying, after a flight
    Ref<GameObject> topBlades;                                       // the picture of the turning rotor
    Ref<KTEObjectAnimation> topBladeAnimation;
    Ref<SpriteRenderer> topBladeStop;  // the picture of the rotor at rest
    bool topBladesAreOn = false;
    Ref<KTCFireStationHelicopterColor> changeColorAnimation;
    Ref<KTCFireStationHelicopterMovement> clickHeliButton;

    void WhenLoaded() override {
        if (!roar) roar = LoopSound(rotorSound);
        Press(ClickDoor, &Self::HandleDoor);
        Press(ClickTopBlades, &Self::HandleTopBlades);
        Press(ClickBottomBlades, &Self::HandleBottomBlades);
        Press(ClickChangeColor, &Self::HandleColor);
        Press(ClickLightsController, &Self::HandleLights);
        Press(ClickFlyingButton, &Self::HandleFly);
        if (clickHeliButton) Listen(clickHeliButton->OnFinished, &Self::HandleFlown);
        PutAtStart(doorAnimation);
        doorIsOpen = false;
        HandleLanded();
    }

  private:
    void Press(const RComponent& button, void (Self::*handler)()) {
        if (auto found = button.GetTarget<KTClickableObject>()) Listen(found->OnPointerDown, handler);
    }

    void Light(const RComponent& button, bool on) { Paint(button, on ? pressedColor : defaultColor); }
    static void Paint(const RComponent& button, const Color& color) {
        auto found = button.GetTarget<KTClickableObject>();
        if (auto picture = GetBelow<SpriteRenderer>(found)) picture->SetColor(color);
    }

    void HandleDoor() {
        if (!doorAnimation || doorAnimation->isPlaying) return;
        doorIsOpen = !doorIsOpen;
        doorAnimation->PlayAnimation();
        Light(ClickDoor, !doorIsOpen);  // lit while the door is ready for a flight
    }

    void HandleTopBlades() { TurnTop(!topBladesAreOn); }
    void HandleBottomBlades() { TurnBottom(!bottomBladesAreOn); }
    void TurnTop(bool on) {
        topBladesAreOn = on;
        if (topBlades) topBlades->SetActive(on);
        if (topBladeStop) topBladeStop->SetEnabled(!on);
        if (topBladeAnimation && on != topBladeAnimation->isPlaying)
            on ? topBladeAnimation->PlayTheAnimation() : topBladeAnimation->StopAnimation();
        roar.SetPlaying(on);
        Light(ClickTopBlades, on);
    }

    void TurnBottom(bool on) {
        if (bottomBladeAnimation && on != bottomBladesAreOn)
            on ? bottomBladeAnimation->StartRotating() : bottomBladeAnimation->StopRotating();
        bottomBladesAreOn = on;
        Light(ClickBottomBlades, on);
    }

    void HandleColor() {
        if (topBladesAreOn || bottomBladesAreOn) return;
        changeColorAnimation->ChangeParts(1);
        Light(ClickChangeColor, true);
        After(0.3f, [this] { Light(ClickChangeColor, false); });
    }

    void HandleLights() {
        auto lights = LightsController.GetTarget<KTCFireStationLightsColor>();
        if (!lights) return;
        lights->LightsController();
        Light(ClickLightsController, lights->isPlaying());
    }

    void HandleFly() {
        const std::pair<const RComponent*, bool> needed[] = {
            {&ClickTopBlades, topBladesAreOn}, {&ClickBottomBlades, bottomBladesAreOn}, {&ClickDoor, !doorIsOpen}};
        bool isReady = true;
        for (auto& [button, isDone] : needed) {
            auto found = button->GetTarget<KTClickableObject>();
            if (found && !isDone) Beckon(found);  // press this first
            isReady &= isDone;
        }
        if (!isReady) return;
        for (auto* button : {&ClickDoor, &ClickTopBlades, &ClickBottomBlades, &ClickFlyingButton})
            if (auto found = button->GetTarget<KTClickableObject>()) flight.Close(found.get());
        Light(ClickFlyingButton, true);
        clickHeliButton->StartFlying();
    }

    void HandleFlown() {
        HandleLanded();
        Paint(ClickFlyingButton, upRisingColor);
    }

    void HandleLanded() {
        flight.Open();
        TurnBottom(false);
        TurnTop(false);
        Light(ClickDoor, true);
        for (auto* button : {&ClickChangeColor, &ClickFlyingButton}) Light(*button, false);
    }

    OwnSound roar;
    TouchLock flight;
};
DESCRIBE_WITH_KEPT(KTCFireStationHeliPadController, ClickBottomBlades, ClickTopBlades, ClickChangeColor, ClickDoor,
                   ClickFlyingButton, ClickLightsController, LightsController, rotorSound, bottomBladeAnimation,
                   bottomBladesAreOn, doorAnimation, doorIsOpen, defaultColor, pressedColor, upRisingColor,
                   KEPT(Ref<AudioClip>, openSound), KEPT(Ref<AudioClip>, closeSound), topBlades, topBladeAnimation,
                   topBladeStop, topBladesAreOn, changeColorAnimation, clickHeliButton);

}  // namespace
