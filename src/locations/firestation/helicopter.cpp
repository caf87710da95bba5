/*
 * Flies the station's helicopter on a three-leg round trip and runs the buttons of the pad that it
 * starts from. A press for flying checks both rotors and the door, locks the buttons and calls
 * StartFlying, whose routine moves the helicopter and ends in Park. Park sends OnFinished, and the
 * pad answers by unlocking the buttons and stopping both rotors. Tail rotor, paint and lamps are
 * behaviours of their own, which the pad drives through its references. The pad keeps the on and
 * off states, so rotors must be switched through its methods to stay in step with the button
 * colours.
 */
#include "locations/firestation/helicopter.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/beckon.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE(KTCFireStationHelicopterMovement, delayTimeForMovingOut, delayTimeForMovingFromLeftToRight, sitSocket,
         outOfCameraRight, outOfCameraLeft, normalPosition, sorting, eases, particleCR, particleInstantiate)
    .ContentOnly({"eases"});
METHODS(KTCFireStationHelicopterMovement, StartFlying, ResetSmoke);
EVENTS(KTCFireStationHelicopterMovement, OnHelicopterTakeOff, OnFinished);

static constexpr int kNear = 500, kFar = 11;  // sorting orders: in front of the roof's furniture, behind the roof
// A fifth of full size, for the crossing behind the roof.
static constexpr float kFarScale = 0.2f;

// Brings the helicopter to rest from whatever state it is in: at the start, before saving and at
// the end of a flight. The smoke is left as it is.
void KTCFireStationHelicopterMovement::Park() {
    // Read before Stop, so that the answer cannot depend on what Stop does to the handle. It tells
    // a flight that ends or is broken off from a plain reset, which sends no OnFinished.
    bool wasFlying = bool(flying);
    flying.Stop();
    if (normalPosition) transform->SetLocalPosition(normalPosition->LocalPosition());
    transform->SetLocalEuler({});
    transform->SetLocalScale({1, 1, 1});
    if (sorting) sorting->SetSortingOrder(kNear);
    // YFly has switched off the collider of the seat, so touch has to be given back here, also
    // when a flight is cut short by saving.
    MakeTouchable(sitSocket);
    if (sitSocket) sitSocket->SetScale({1, 1});
    if (auto passenger = GetWithin<KTDraggableObject>(sitSocket)) {  // not somebody in the menu strip
        passenger->SetScale({1, 1});
        passenger->SetLocalRotation(0);
    }
    // Sent last, so that listeners find the helicopter in its place and at full size.
    if (wasFlying) OnFinished(this);
}

void KTCFireStationHelicopterMovement::SetSmoking(bool on) {
    for (auto* holder : {&particleCR, &particleInstantiate})
        Effect(holder->GetTarget<KTEInstantiateParticleSystem>()).PlayOrStop(on);
}

void KTCFireStationHelicopterMovement::StartFlying() {
    // A call during a flight does nothing, so two routines never move the helicopter at once.
    if (flying) return;
    OnHelicopterTakeOff();
    flying = StartRoutine(YFly());
}

// Works in world coordinates: part 0 is from, part 1 is to, and 0.5 lies halfway between them.
void KTCFireStationHelicopterMovement::PlaceOnFlight(Vector2 from, Vector2 to, float part) {
    SetWorldPosition(Lerp(from, to, part));
}

// With the default times a flight takes 2.4 + 0.2 + 2.8 + 0.2 + 2.4 = 8 seconds. Size and sorting
// change only in the pauses at the two outer markers, between the legs.
Routine KTCFireStationHelicopterMovement::YFly() {
    if (sitSocket) sitSocket->SetCollider(false);  // so that nobody gets out or in during the flight
    Vector2 home = WorldPosition();
    // A marker that is not set counts as home, so a flight without markers stays on the spot but
    // still runs to its end.
    auto placeOf = [&](auto& marker) { return marker ? Vector2(marker->Position()) : home; };
    Vector2 right = placeOf(outOfCameraRight), left = placeOf(outOfCameraLeft);
    // With eases the part is squared, for a slow start: after half the time only a quarter of the
    // way is done.
    co_await Over(delayTimeForMovingOut,
                  [=, this](float part) { PlaceOnFlight(home, right, eases ? part * part : part); });
    co_await Seconds(0.2f);

    // From here to the next pause the helicopter passes behind the roof, small and mirrored. The
    // negative x scale turns the picture round, because this leg goes from the right marker to the
    // left one.
    if (sorting) sorting->SetSortingOrder(kFar);
    transform->SetLocalScale({-kFarScale, kFarScale, 1});
    co_await Over(delayTimeForMovingFromLeftToRight, [=, this](float part) { PlaceOnFlight(right, left, part); });
    SetSmoking(false);
    co_await Seconds(0.2f);

    if (sorting) sorting->SetSortingOrder(kNear);
    transform->SetLocalScale({1, 1, 1});
    // The reverse of the takeoff: with eases, three quarters of the way are done after half the
    // time, and the rest is slow.
    co_await Over(delayTimeForMovingOut,
                  [=, this](float part) { PlaceOnFlight(left, home, eases ? part * (2 - part) : part); });
    // Puts the helicopter exactly on normalPosition, gives the seat back its touch and reports the
    // landing.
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
    // Does not check whether the blade turns already. The pad calls it only on a change from off
    // to on, so that turns do not pile up.
    void StartRotating() {
        // Linear, so that the speed does not dip where one turn passes into the next.
        if (rotatingblade) Tween::RotateBy(rotatingblade, -1, rotatingwind).Ease(Ease::Linear).Loop();
        hum.Play();
    }

    void StopRotating() {
        // Found by its target, since no handle of the looping turn is kept.
        Tween::Stop(rotatingblade);
        hum.Stop();
    }

  private:
    OwnSound hum;
};
DESCRIBE(KTCFireStationBottomBlade, rotatingwind, rotatingblade, sound);
METHODS(KTCFireStationBottomBlade, StartRotating, StopRotating);

// The paint of the helicopter.
class KTCFireStationHelicopterColor : public KTBehaviour {
    COMPONENT(KTCFireStationHelicopterColor, KTBehaviour)
    int index = 0;
    List<Ref<SpriteRenderer>> parts;
    List<Color> colors;

    // An offset of 0 keeps the index and just paints the parts with its colour.
    void Start() override { ChangeParts(0); }
    void ChangeParts(int offset) {
        if (colors.empty()) return;
        // Past the last colour it begins again: with three colours, index 2 and offset 1 give 3,
        // which wraps to 0. A negative sum stops at 0 and does not go round to the last colour.
        index = Wrap(std::max(index + offset, 0), colors.size());
        SetColors();
    }

    // Gives all parts the same colour. The index must lie within colors, which ChangeParts ensures
    // before it calls this.
    void SetColors() {
        for (auto& part : parts)
            if (part) part->SetColor(colors.at(index));
    }
};
DESCRIBE(KTCFireStationHelicopterColor, index, parts, colors);
METHODS(KTCFireStationHelicopterColor, ChangeParts, SetColors);

// An engine sound that a tap switches on and off.
class KTCFireStationHeliTopRotorSound : public SwitchedProp {
    COMPONENT(KTCFireStationHeliTopRotorSound, SwitchedProp)
    Ref<KTClickableObject> click;
    Ref<AudioClip> sound;

    // The button and the sound are set before the Start of the base class, so that it finds both
    // in place.
    void Start() override {
        pressed = click;
        whileOn.sound = LoopSound(sound);
        Super::Start();
    }
};
DESCRIBE(KTCFireStationHeliTopRotorSound, click, sound, isOn).NotSaved();

// The lamps around the helipad. Each press chooses the next one of three patterns, and after the third one no pattern.
// With playJustOneType, each press switches a single pattern on or off.
class KTCFireStationLightsColor : public KTBehaviour {
    COMPONENT(KTCFireStationLightsColor, KTBehaviour)
    enum Pattern { kRunning, kBlinking, kFilling, kNone };

    List<Ref<SpriteRenderer>> lightsList;
    int animationType = kRunning;  // the chosen pattern
    bool playJustOneType = false;
    int typeToPlay = 0;  // one of the three patterns

    bool isPlaying() const { return playing; }
    void BeforeSave() override {
        if (playing) SetAllLit(false);  // a restart begins without a pattern
    }

    // Without playJustOneType the choice goes round through four values: kNone is 3, and (3 + 1) %
    // 4 is 0, which is kRunning again.
    void LightsController() {
        if (!playJustOneType)
            animationType = (animationType + 1) % (kNone + 1);
        else
            animationType = playing ? kNone : typeToPlay;
        playing = animationType != kNone;
        // The old routine has to end before the new one starts, or both would write to the same
        // lamps.
        StopAllRoutines();
        SetAllLit(false);
        bool isPattern = animationType >= kRunning && animationType < kNone;
        // The range check keeps out a typeToPlay that is no pattern. Without lamps, kFilling would
        // divide by zero in Changed.
        if (isPattern && !lightsList.empty()) StartRoutine(YPlay());
    }

  private:
    void SetAllLit(bool on) {
        for (auto& light : lightsList)
            if (light) light->SetEnabled(on);
    }

    // Has no end of its own and runs until StopAllRoutines. The lamps are set first and then held,
    // so a pattern shows at once after the press.
    Routine YPlay() {
        for (size_t step = 0;; ++step) {
            for (size_t i = 0; i < lightsList.size(); ++i)
                if (lightsList[i]) lightsList[i]->SetEnabled(IsLit(i, step));
            co_await Seconds(SecondsOf(step));
        }
    }

    bool IsLit(size_t light, size_t step) const {
        size_t count = lightsList.size();
        // The odd steps are dark. With four lamps, step 0 lights lamp 0, step 1 none, step 2 lamp
        // 1, and step 8 lamp 0 again.
        if (animationType == kRunning) return step % 2 == 0 && light == step / 2 % count;  // one after another flashes
        // Even and odd lamps take turns.
        if (animationType == kBlinking) return light % 2 == step % 2;
        size_t changed = Changed(step);
        // With three lamps, changed runs from 1 to 6. At 1 only lamp 0 is lit, at 3 all are, at 4
        // lamp 0 has gone off, and at 6 all are dark.
        return light < changed && light + count >= changed;
    }

    // Of the third pattern: one after another all lights go on, and then all go off.
    size_t Changed(size_t step) const { return step % (2 * lightsList.size()) + 1; }
    float SecondsOf(size_t step) const {
        if (animationType == kBlinking) return 0.5f;
        // The full row is held longer than the other steps: with three lamps a round takes 5 * 0.3
        // + 0.8 = 2.3 seconds.
        bool areAllLit = animationType == kFilling && Changed(step) == lightsList.size();
        return areAllLit ? 0.8f : 0.3f;
    }

    // Kept apart from animationType, which holds kRunning at first although no pattern runs yet.
    bool playing = false;
};
DESCRIBE(KTCFireStationLightsColor, lightsList, animationType, playJustOneType, typeToPlay);
METHODS(KTCFireStationLightsColor, LightsController);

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
        // Made only if there is none yet, so a repeated call keeps the sound it has.
        if (!roar) roar = LoopSound(rotorSound);
        ListenToButton(ClickDoor, &Self::HandleDoor);
        ListenToButton(ClickTopBlades, &Self::HandleTopBlades);
        ListenToButton(ClickBottomBlades, &Self::HandleBottomBlades);
        ListenToButton(ClickChangeColor, &Self::HandleColor);
        ListenToButton(ClickLightsController, &Self::HandleLights);
        ListenToButton(ClickFlyingButton, &Self::HandleFly);
        if (clickHeliButton) Listen(clickHeliButton->OnFinished, &Self::HandleFlown);
        // Past this point the pad is put into its state of rest. Otherwise doors, rotors and
        // colours stay as they were loaded.
        if (!opening.IsNow()) return;
        PutAtStart(doorAnimation);
        // Must be set before HandleLanded, which lights the door button as shut without looking at
        // this flag.
        doorIsOpen = false;
        HandleLanded();
        ShowLights();
    }

  private:
    // A button without a clickable object is passed over, so a pad may lack some of them.
    void ListenToButton(const RComponent& button, void (Self::*handler)()) {
        if (auto clickable = button.GetTarget<KTClickableObject>()) Listen(clickable->OnPointerDown, handler);
    }

    void SetLit(const RComponent& button, bool on) { PaintButton(button, on ? pressedColor : defaultColor); }
    static void PaintButton(const RComponent& button, const Color& color) {
        if (auto picture = GetWithin<SpriteRenderer>(button.target)) picture->SetColor(color);
    }

    static constexpr float kRest = 0.3f;  // seconds between two presses of the same button
    static void Rest(const RComponent& button) {
        if (auto clickable = button.GetTarget<KTClickableObject>()) clickable->LockFor(kRest);
    }

    void HandleDoor() {
        // A press while the door moves is ignored, which keeps doorIsOpen in step with the
        // animation.
        if (!doorAnimation || doorAnimation->isPlaying) return;
        doorIsOpen = !doorIsOpen;
        doorAnimation->PlayAnimation();
        SetLit(ClickDoor, !doorIsOpen);  // lit while the door is ready for a flight
    }

    void HandleTopBlades() { SwitchTopBlades(!topBladesAreOn); }
    void HandleBottomBlades() { SwitchBottomBlades(!bottomBladesAreOn); }
    // Takes the wanted state and not a toggle, so HandleLanded can switch off a rotor that already
    // stands still.
    void SwitchTopBlades(bool on) {
        topBladesAreOn = on;
        SetShown(topBlades, on);
        if (topBladeStop) SetPictureShown(topBladeStop, !on);
        if (topBladeAnimation && on) topBladeAnimation->SetEnabled(true);
        // Acts only on a difference, so a running animation is not started a second time.
        if (topBladeAnimation && on != topBladeAnimation->isPlaying) RunAnimation(topBladeAnimation, on);
        roar.SetPlaying(on);
        SetLit(ClickTopBlades, on);
        OpenOrClosePaint();
    }

    void SwitchBottomBlades(bool on) {
        // Compares with the old bottomBladesAreOn, so the field may be overwritten only after both
        // checks.
        if (bottomBladeAnimation && on && !bottomBladesAreOn) bottomBladeAnimation->StartRotating();
        if (bottomBladeAnimation && !on && bottomBladesAreOn) bottomBladeAnimation->StopRotating();
        bottomBladesAreOn = on;
        SetLit(ClickBottomBlades, on);
        OpenOrClosePaint();
    }

    void OpenOrClosePaint() {
        // Opened first and closed again if needed, so the result depends only on the two rotors
        // and not on earlier calls. On landing, the first rotor to stop leaves the paint closed,
        // and the second one opens it.
        paint.Open();
        if (topBladesAreOn || bottomBladesAreOn) paint.Close(ClickChangeColor.target.get());
    }

    void HandleColor() {
        if (changeColorAnimation) changeColorAnimation->ChangeParts(1);
        Rest(ClickChangeColor);
        SetLit(ClickChangeColor, true);
        // The button stays lit for as long as it is locked, as a short flash.
        After(kRest, [this] { SetLit(ClickChangeColor, false); });
    }

    void HandleLights() {
        if (auto lights = LightsController.GetTarget<KTCFireStationLightsColor>()) lights->LightsController();
        Rest(ClickLightsController);
        ShowLights();
    }

    void ShowLights() {
        auto lights = LightsController.GetTarget<KTCFireStationLightsColor>();
        // Read after the press has been handled, so it shows the new state. Without lamps the
        // button stays unlit.
        SetLit(ClickLightsController, lights && lights->isPlaying());
    }

    void HandleFly() {
        const std::pair<const RComponent*, bool> needed[] = {
            {&ClickTopBlades, topBladesAreOn}, {&ClickBottomBlades, bottomBladesAreOn}, {&ClickDoor, !doorIsOpen}};
        bool isReady = true;
        // Goes through all three conditions and does not stop at the first failure. With only the
        // top rotor on and the door open, both the bottom rotor's button and the door's button
        // beckon.
        for (auto& [button, isDone] : needed) {
            if (button->target && !isDone) Beckon(button->target);  // press this first
            isReady &= isDone;
        }
        if (!isReady || !clickHeliButton) return;
        // The paint button is not in this list, because the turning rotors have closed it already.
        for (auto* button : {&ClickDoor, &ClickTopBlades, &ClickBottomBlades, &ClickFlyingButton})
            flight.Close(button->target.get());
        SetLit(ClickFlyingButton, true);
        clickHeliButton->StartFlying();
    }

    void HandleFlown() {
        // Comes first, since it gives the button for flying its default colour, which the next
        // line replaces.
        HandleLanded();
        PaintButton(ClickFlyingButton, upRisingColor);
    }

    void HandleLanded() {
        flight.Open();
        for (auto* button : {&ClickDoor, &ClickTopBlades, &ClickBottomBlades, &ClickFlyingButton, &ClickChangeColor})
            MakeTouchable(button->target);
        SwitchBottomBlades(false);
        SwitchTopBlades(false);
        // A flight needs a shut door and the buttons were locked meanwhile, so the door is still
        // ready.
        SetLit(ClickDoor, true);
        for (auto* button : {&ClickChangeColor, &ClickFlyingButton}) SetLit(*button, false);
    }

    TownOpening opening;
    OwnSound roar;
    // Two locks, since they open at different times: flight on landing, paint as soon as both
    // rotors stand still.
    TouchLock flight, paint;
};
DESCRIBE_WITH_UNUSED(KTCFireStationHeliPadController, ClickBottomBlades, ClickTopBlades, ClickChangeColor, ClickDoor,
                     ClickFlyingButton, ClickLightsController, LightsController, rotorSound, bottomBladeAnimation,
                     bottomBladesAreOn, doorAnimation, doorIsOpen, defaultColor, pressedColor, upRisingColor,
                     UNUSED_FIELD(Ref<AudioClip>, openSound), UNUSED_FIELD(Ref<AudioClip>, closeSound), topBlades,
                     topBladeAnimation, topBladeStop, topBladesAreOn, changeColorAnimation, clickHeliButton);

}  // namespace
