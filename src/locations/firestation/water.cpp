/*
 * Moves water through a fire truck: a tank whose level is the height of a sprite, a cannon and a
 * pipe that drain it, a valve and buttons that fill it, and apart from these a ladder with a
 * bucket. The cannon asks HasWater before it opens and reports to the tank through SetWater1; when
 * the tank runs dry, StopOutlets closes the outlets from the other side. Drain and Fill change the
 * level frame by frame through SetLevel, which also decides whether the valve can be used.
 * isThereWater can hold water back although the level is high enough.
 */
#include "locations/firestation/water.h"

#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCFireStationWaterCannonLever, UNUSED_FIELD(Ref<KTClickableObject>, cannon), lever, lightOn,
                     particleInstantiate, waterLever, UNUSED_FIELD(bool, isCalled), isOn, waterBox, waterSize,
                     fireLayer, sound);
METHODS(KTCFireStationWaterCannonLever, NoWater, HandleHold, HandleUp, HandleOnPointerDrag);
DESCRIBE_WITH_UNUSED(KTCFireStationFireTruckLadder, ladder, lever, ladderUpIndicator, ladderDownIndicator, bucket,
                     isOpen, UNUSED_FIELD(bool, isPlaying), sound);
METHODS(KTCFireStationFireTruckLadder, OnPointerDown);
DESCRIBE_WITH_UNUSED(KTCFireStationTruckWaterLevel, isThereWater, UNUSED_FIELD(bool, waterCannonOn),
                     UNUSED_FIELD(bool, waterPipeOn), waterCannon, waterPipe, waterSprite, anim, sound, loopsSound, rg,
                     water1, water2)
    .ContentOnly({"loopsSound"});
METHODS(KTCFireStationTruckWaterLevel, SetWater1, SetWater2, FillTank, StopDraining);

// ---- cannon

void KTCFireStationWaterCannonLever::Start() {
    pressed = lever;
    whileOn.sound = LoopSound(sound);
    whileOn.effect = particleInstantiate;
    Super::Start();
}

void KTCFireStationWaterCannonLever::Switch(bool on) {
    // With a dry tank a request to open becomes one to close. A cannon without waterLever has no
    // tank that could run dry.
    on = on && (!waterLever || waterLever->HasWater());
    Super::Switch(on);
    SetPictureShown(lightOn, on);
    if (lever) lever->SetLocalRotation(on ? 70 : 0);
    if (waterLever) waterLever->SetWater1(on);
    CancelAfter(&Self::CheckFire);
    if (on && waterLever) Every(0.2f, 0.3f, &Self::CheckFire);
}

void KTCFireStationWaterCannonLever::HandleHold() {
    if (waterLever && !waterLever->HasWater()) Switch(false);
}

void KTCFireStationWaterCannonLever::HandleOnPointerDrag(Vector3 position) {
    constexpr float kTurn = 70, kOpen = 80;  // degrees
    float movement = position.x - std::exchange(currentMousePosX, position.x);
    if (movement == 0) return;
    bool opens = movement < 0;
    // Each move turns the lever by a full 70 degrees, whatever its length: leftwards from 0 to 70,
    // then to the limit of 80; rightwards from 80 to 10, then to 0.
    SetLocalRotation(Clamp(DeltaAngle(0, LocalRotation()) + (opens ? kTurn : -kTurn), 0, kOpen));
    if (opens != isOn) Switch(opens);
}

// ---- ladder

static constexpr float kRaised = 8;  // degrees of the ladder

void KTCFireStationFireTruckLadder::Start() {
    lever = Get<KTClickableObject>();
    if (lever) Listen(lever->OnPointerDown, &Self::OnPointerDown);
    Turn(isOpen ? kRaised : 0);
    ShowIndicators();
}

void KTCFireStationFireTruckLadder::Lower() {
    if (!isOpen) return;
    SetRaised(false);
    auto look = Get<KTEClickObjectAnimation>();
    if (look && !look->IsAtStart()) look->PlayAnimation();
}

void KTCFireStationFireTruckLadder::ShowIndicators() {
    if (ladderUpIndicator) SetPictureShown(ladderUpIndicator, isOpen);
    if (ladderDownIndicator) SetPictureShown(ladderDownIndicator, !isOpen);
}

void KTCFireStationFireTruckLadder::Turn(float angle) {
    if (ladder) ladder->SetLocalEuler({0, 0, angle});
    // Turned against the ladder, so that a bucket hanging on it stays level: 8 degrees for the
    // ladder, -8 for the bucket.
    if (bucket) bucket->SetLocalEuler({0, 0, -angle});
}

void KTCFireStationFireTruckLadder::SetRaised(bool up) {
    isOpen = up;
    ShowIndicators();
    MakeTouchable(this);
    LockFor(1);
    PlaySoundHere(sound);
    // Starts at the present angle, because Lower can come while the ladder is still rising: caught
    // at 4 degrees, it sinks from 4 to 0 without a jump.
    float from = ladder ? DeltaAngle(0, ladder->LocalEuler().z) : 0;
    float to = up ? kRaised : 0;
    StopAllRoutines();
    StartRoutine(Over(1, [=, this](float part) { Turn(Lerp(from, to, part)); }));
}

// ---- tank

static constexpr float kEmpty = 0.02f;                          // at a lower level no water flows
static constexpr float kDrainSpeed = 0.03f, kFillSpeed = 0.1f;  // parts of the tank in a second

void KTCFireStationTruckWaterLevel::WhenLoaded() {
    if (!waterSprite && NumOfChilds()) waterSprite = transform->Child(0)->Get<SpriteRenderer>();
    if (!gurgle) gurgle = loopsSound ? LoopSound(sound) : KeepSound(sound);
    water2 = false;  // nobody holds the hose any more
    if (!filling) isThereWater = true;
    if (anim) {
        Listen(anim->onEndAnimReached, &Self::HandleFill);
        Listen(anim->onStartAnimReached, &Self::HandleStopFill);
        if (!filling && anim->index > 0) anim->PlayAnimation();  // the valve closes after a restart
    }
    SetLevel(Level());
}

float KTCFireStationTruckWaterLevel::Level() const { return waterSprite ? waterSprite->transform->LocalScale().y : 0; }

// The flag is false while a dry tank fills, so no water flows until it is full or the filling is
// stopped, even when the level has passed kEmpty.
bool KTCFireStationTruckWaterLevel::HasWater() const { return isThereWater && Level() > kEmpty; }

void KTCFireStationTruckWaterLevel::SetLevel(float level) {
    if (!waterSprite) return;
    Vector3 scale = waterSprite->transform->LocalScale();
    waterSprite->transform->SetLocalScale({scale.x, Clamp01(level), scale.z});
    // The valve can be used only while there is room in the tank and both outlets are shut. A body
    // that isn't simulated takes its colliders out of reach.
    if (auto valve = rg.GetTarget<Rigidbody2D>()) valve->SetSimulated(level < 1 && !water1 && !water2);
}

void KTCFireStationTruckWaterLevel::SwitchOutlet(bool& outlet, bool flows) {
    outlet = flows;
    // One Drain serves both outlets, so two open ones empty the tank no faster than one: from 1 to
    // 0.02 at 0.03 a second takes about 33 seconds.
    if (!draining && flows) draining = StartRoutine(Drain());
    SetLevel(Level());
}

Routine KTCFireStationTruckWaterLevel::Drain() {
    while (water1 || water2) {
        co_await NextFrame();
        SetLevel(Level() - kDrainSpeed * Time::Delta());
        if (Level() <= kEmpty) StopOutlets();
    }
}

void KTCFireStationTruckWaterLevel::StopOutlets() {
    if (waterCannon) waterCannon->NoWater();
    if (waterPipe) waterPipe->StopWater();
    // Cleared here too, so that Drain ends even if no cannon or pipe is set.
    water1 = water2 = false;
}

void KTCFireStationTruckWaterLevel::HandleFill() {
    StopOutlets();
    isThereWater = false;
    FillTank();
}

void KTCFireStationTruckWaterLevel::FillTank() {
    // When a button calls this, a tank at 0.5 stays usable during the filling, while one at 0.02
    // gives nothing until it ends. HandleFill has cleared the flag before, so there the result is
    // false at any level.
    isThereWater = HasWater();
    if (!filling) filling = StartRoutine(Fill());
}

Routine KTCFireStationTruckWaterLevel::Fill() {
    co_await Seconds(0.2f);
    if (Level() < 1) gurgle.Play();
    while (Level() < 1) {
        co_await NextFrame();
        SetLevel(Level() + kFillSpeed * Time::Delta());
    }
    isThereWater = true;
    gurgle.Stop();
    if (anim && anim->index > 0) anim->PlayAnimation();
}

// Also the way out when the valve closes early: what has run in so far stays, and can be used at
// once if it is above kEmpty.
void KTCFireStationTruckWaterLevel::HandleStopFill() {
    filling.Stop();
    gurgle.Stop();
    isThereWater = true;
    SetLevel(Level());
}

namespace {

// The barrel of the cannon, which a finger draws up and down.
class KTCFireStationMoveCannon : public KTInteractive {
    COMPONENT(KTCFireStationMoveCannon, KTInteractive)
    void OnPointerDown(Vector2 position) override { currentMousePosY = position.y; }
    void OnPointerDrag(Vector2 position) override {
        constexpr float kTurn = 2, kHighest = 30;  // degrees
        float movement = position.y - currentMousePosY;
        currentMousePosY = position.y;
        if (movement == 0) return;
        // Only the direction counts: each move gives 2 degrees, so 15 moves upwards lead from 0 to
        // 30.
        float turn = movement > 0 ? kTurn : -kTurn;
        SetLocalRotation(Clamp(DeltaAngle(0, LocalRotation()) + turn, 0, kHighest));
    }

  private:
    float currentMousePosY = 0;
};
DESCRIBE(KTCFireStationMoveCannon);

// The bucket of the ladder. It follows the finger along the ladder, and carries the people who stand in it.
class KTCFireStationLadderBucket : public KTInteractive {
    COMPONENT(KTCFireStationLadderBucket, KTInteractive)
    void OnPointerDrag(Vector2 position) override {
        if (!transform->Parent()) return;
        float offset = Get<Collider2D>() ? Get<Collider2D>()->Offset().x : 0;
        // Brings the middle of the collider under the finger: a finger at 5, a parent at 3 and an
        // offset of 0.5 give 1.5. Past the ends the bucket stays at 0 or 2.85.
        transform->SetLocalPosition({Clamp(position.x - offset - transform->Parent()->Position().x, 0, kLength), 0, 0});
    }

  private:
    static constexpr float kLength = 2.85f;
};
DESCRIBE_WITH_UNUSED(KTCFireStationLadderBucket, UNUSED_FIELD(Ref<Transform>, bucket));

// A button that fills the tank, if the water level is at lowest or below.
class FillButton : public KTInteractive {
    COMPONENT(FillButton, KTInteractive)
    Ref<KTCFireStationTruckWaterLevel> waterLever;

    void OnPointerDown(Vector2) override {
        if (waterLever && waterLever->Level() <= lowest) waterLever->FillTank();
    }

  protected:
    explicit FillButton(float lowest = 0) : lowest(lowest) {}

  private:
    float lowest;
};
DESCRIBE(FillButton);

// The gauge of the tank. It fills the tank when there is no water left.
class KTCFireStationWaterLevel : public FillButton {
    // The limit equals kEmpty, the level at which HasWater turns false.
    COMPONENT(KTCFireStationWaterLevel, FillButton)
    KTCFireStationWaterLevel() : FillButton(0.02f) {}
};
DESCRIBE(KTCFireStationWaterLevel, waterLever).NotSaved().Ignores({"waterCannon", "waterPipe"});

// The lever of the tank. It also fills a tank that isn't empty yet.
class KTCFireStationWaterLever : public FillButton {
    // At a level of 0.9 a tap fills the tank, at 0.95 it does nothing.
    COMPONENT(KTCFireStationWaterLever, FillButton)
    KTCFireStationWaterLever() : FillButton(0.9f) {}
};
DESCRIBE(KTCFireStationWaterLever, waterLever).NotSaved().Ignores({"waterCannon", "waterPipe"});

}  // namespace
