/*
 * Touches flip left and right, and the water then runs while at least one is open. SetRunning
 * switches sound and effect and, if there is a basin, starts Filling or schedules Decreasing. Both
 * begin from the current scale of scaleThis, so a change halfway goes on from the present level.
 */
#include "behaviours/bathroom/sink.h"

DESCRIBE(KTEGrandparentsSinkController, psInst, waterloopSound, scaleThis, speed, time, co1, handleSprite, co2,
         isPlaying);
EVENTS(KTEGrandparentsSinkController, onFull, onEmptyingTub);

static bool LooksOpen(const Ref<KTClickableObject>& tap) {
    if (!tap) return false;
    auto pictures = tap->gameObject->AllWithin<SpriteRenderer>();
    return !pictures.empty() && pictures.back()->Enabled();
}

void KTEGrandparentsSinkController::Start() {
    water = LoopSound(waterloopSound);
    for (auto& tap : {co1, co2})
        if (tap) Listen(tap->OnPointerDown, &Self::HandleDown);
    right = isPlaying && LooksOpen(co2);
    // If the water runs but neither tap looks open, the left one counts as open, so that a touch
    // on it can stop the water.
    left = isPlaying && (!right || LooksOpen(co1));
    if (isPlaying) {
        water.Play();
        psInst.Play();
    }
    if (scaleThis) After(0, &Self::GoOn);
}

void KTEGrandparentsSinkController::GoOn() {
    float level = scaleThis->LocalScale().x;
    itsWater = level > 0.5f;
    if (level >= 1) onFull(this);
    if (level < 1 && (isPlaying || level > 0)) SetRunning(isPlaying);  // a full basin waits for its tap
}

void KTEGrandparentsSinkController::HandleDown(Object* tap) {
    bool& open = tap == co1.get() ? left : right;
    open = !open;
    SetRunning(left || right);
    if (!handleSprite) return;
    for (auto* picture : As<KTClickableObject>(tap)->gameObject->AllWithin<SpriteRenderer>())
        picture->SetEnabled(!picture->Enabled());
}

void KTEGrandparentsSinkController::SetRunning(bool on) {
    isPlaying = on;
    water.PlayOrStop(on);
    psInst.PlayOrStop(on);
    if (!scaleThis) return;
    // Ends the previous filling, emptying or wait; otherwise two routines could change the scale
    // at once.
    StopAllRoutines();
    CancelAfter(&Self::Decreasing);
    if (on)
        StartRoutine(Filling());
    else
        After(time, &Self::Decreasing);
}

Routine KTEGrandparentsSinkController::Filling() {
    for (auto level = scaleThis->LocalScale(); level.x < 1 && level.y < 1; co_await NextFrame()) {
        scaleThis->SetLocalScale(level = level + speed);
        if (level.y > 0.5f) itsWater = true;
    }
    // Reached at once if the basin is already full, for example when the second tap opens.
    onFull(this);
}

Routine KTEGrandparentsSinkController::Decreasing() {
    for (auto level = scaleThis->LocalScale(); level.x > 0 && level.y > 0; co_await NextFrame()) {
        scaleThis->SetLocalScale(level = level - speed * 2);
        // The event comes once per emptying: after filling to 0.95 as the level drops below 0.9,
        // after 0.6 at the first step, and after 0.4 not at all, because itsWater is set above
        // 0.5.
        if (level.y >= 0.9f || !itsWater) continue;
        itsWater = false;
        onEmptyingTub(this);
    }
}
