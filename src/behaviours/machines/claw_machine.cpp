/*
 * Plays one turn of the claw as a routine: YFetch waits, tells the subclass the step and starts a
 * short motion, which runs beside it in a routine of its own. SetHead and SetHooks place the parts
 * both for these motions and at rest. While fetching is set, a second turn and steering are
 * refused. caughtPrize tells BeforeSave whether a prize must still be delivered.
 */
#include "behaviours/machines/claw_machine.h"

DESCRIBE(ClawMachine::Claw, body, bodyDefaultPosition, head, headDefaultY, leftHook, rightHook, hookDefaultRotation,
         hookBiteRotation, rod, rodDefaultScale, scaleMultiplier, dropBallPosition)
    .Formerly("KTCMallClawMachine::Claw");
DESCRIBE(ClawMachine::Delays, bodyToBall, headToBall, catchBall, headToBody, bodyToGate, throwBall, bodyToDefault,
         finish)
    .Formerly("KTCMallClawMachine::Delays");
DESCRIBE(ClawMachine);

static constexpr float kMotion = 0.5f;  // seconds of each motion

bool ClawMachine::Fetch(KTBehaviour* prize) {
    if (fetching || !claw.body || !claw.head) return false;
    caughtPrize = prize;
    fetching = StartRoutine(YFetch(prize));
    return true;
}

void ClawMachine::Steer(float distance, float leftEnd, float rightEnd) {
    if (fetching || !claw.body) return;
    Vector3 position = claw.body->Position();
    // The ends may come in either order; Clamp needs the smaller one first.
    position.x = Clamp(position.x + distance, std::min(leftEnd, rightEnd), std::max(leftEnd, rightEnd));
    claw.body->SetPosition(position);
}

// Where the head goes: onto the prize, or without a prize just down.
Vector2 ClawMachine::GripPoint(const KTBehaviour* prize) const {
    constexpr float kEmpty = 1.5f;
    if (!prize) return Vector2(claw.head->Position()) - Vector2(0, kEmpty);
    auto shape = gripsTop ? prize->Get<Collider2D>() : nullptr;
    return shape ? Vector2(shape->GetBounds().center.x, shape->GetBounds().Max().y) : prize->WorldPosition();
}

// The delays don't wait for a motion to end. If the delay after a motion is shorter than kMotion,
// the next step begins while the parts still move.
Routine ClawMachine::YFetch(Ref<KTBehaviour> prize) {
    Vector2 grip = GripPoint(prize);
    auto rail = claw.body->Parent();
    // SlideBody works in the rail's space, so the grip is converted to it. Without a parent, local
    // and world places are the same.
    Vector2 overPrize = rail ? Vector2(rail->InverseTransformPoint(Vector3(grip, 0))) : grip;

    co_await Seconds(delays.bodyToBall);
    HandleStep(Step::Aim);
    SlideBody({overPrize.x, claw.body->LocalPosition().y}, kMotion);
    co_await Seconds(delays.headToBall);
    HandleStep(Step::Down);
    MoveHead(claw.body->InverseTransformPoint(Vector3(grip, 0)).y);
    co_await Seconds(delays.catchBall);
    HandleStep(Step::Bite);
    TurnHooks(claw.hookDefaultRotation, claw.hookBiteRotation);
    co_await Seconds(delays.headToBody);
    HandleStep(Step::Up);
    // From here the prize moves along with the head, up and then over to the tray.
    if (prize) prize->transform->SetParent(claw.head.get());
    MoveHead(claw.headDefaultY);
    co_await Seconds(delays.bodyToGate);
    if (prize) {
        HandleStep(Step::Carry);
        SlideBody(claw.dropBallPosition, kMotion);
        co_await Seconds(delays.throwBall);
    }
    HandleStep(Step::Open);
    TurnHooks(claw.hookBiteRotation, claw.hookDefaultRotation);
    // Cleared before Deliver, so that a save during the last waits doesn't deliver the same prize
    // again.
    caughtPrize = nullptr;
    if (prize) {
        Deliver(prize);
        co_await Seconds(delays.bodyToDefault);
        HandleStep(Step::Home);
        SlideBody(claw.bodyDefaultPosition, 2 * kMotion);
    }
    co_await Seconds(delays.finish);
    HandleReady();
}

void ClawMachine::SlideBody(Vector2 position, float seconds) {
    Vector2 from = claw.body->LocalPosition();
    StartRoutine(
        Over(seconds, [this, from, position](float part) { claw.body->SetLocalPosition(Lerp(from, position, part)); }));
}

void ClawMachine::MoveHead(float height) {
    float from = claw.head->LocalPosition().y;
    StartRoutine(Over(kMotion, [this, from, height](float part) { SetHead(Lerp(from, height, part)); }));
}

void ClawMachine::TurnHooks(float from, float to) {
    StartRoutine(Over(kMotion, [this, from, to](float part) { SetHooks(Lerp(from, to, part)); }));
}

void ClawMachine::SetHead(float height) {
    claw.head->SetLocalPosition({claw.head->LocalPosition().x, height, 0});
    if (!claw.rod) return;
    float top = claw.rod->LocalPosition().y, restLength = std::abs(top - claw.headDefaultY);
    bool isUnitLong = claw.rodDefaultScale.y == 1 || restLength == 0;
    // A rod whose rest scale isn't 1 keeps its proportion: with top 0, headDefaultY -2 and rest
    // scale 3, stretch is 1.5, and a head at -4 gives scale 6. A unit-long rod takes its length as
    // scale, so 4 with a multiplier of 0.1 gives 4.4. A rest length of 0 also goes that way, as it
    // can't be a divisor.
    float stretch = isUnitLong ? 1 + claw.scaleMultiplier : claw.rodDefaultScale.y / restLength;
    claw.rod->SetLocalScale({claw.rodDefaultScale.x, stretch * std::abs(top - height), 1});
}

void ClawMachine::SetHooks(float degrees) {
    if (claw.leftHook) claw.leftHook->SetLocalEuler({0, 0, degrees});
    if (claw.rightHook) claw.rightHook->SetLocalEuler({0, 0, -degrees});
}

void ClawMachine::PutAtRest() {
    if (!claw.body || !claw.head) return;
    claw.body->SetLocalPosition(claw.bodyDefaultPosition);
    SetHead(claw.headDefaultY);
    SetHooks(claw.hookDefaultRotation);
}

void ClawMachine::BeforeSave() {
    if (!fetching) return;
    // Stops the motions as well as YFetch, or they would go on moving the parts after PutAtRest.
    StopAllRoutines();
    fetching = {};
    PutAtRest();
    auto prize = std::exchange(caughtPrize, nullptr);
    if (prize) Deliver(prize);
    HandleReady();
}
