/*
 * Lets drops grow the water in a bowl, and a mouth drain it frame by frame. The scale of growThis
 * is the amount of water; the first matching hover starts Drink, and no other hover starts it
 * again until StopDrinking resets both flags.
 */
#include "behaviours/tools/cave_bowl.h"

#include "core/objects/hovering.h"

DESCRIBE(KTEBowlFromCave, mouth, petMouth, growThis, alreadyCalled, isOver, drinkingSound);

void KTEBowlFromCave::CatchDrop() {
    constexpr float kDrop = 0.07f;
    if (growThis->LocalScale().x < 1) growThis->SetLocalScale(growThis->LocalScale() + Vector3(kDrop, kDrop, 0));
}

void KTEBowlFromCave::OnOverHoverHold(Object*, KTHovering* hover) {
    isOver = isOver || hover->hoverTag == mouth.hoverTag || hover->hoverTag == petMouth.hoverTag;
    if (!isOver || std::exchange(alreadyCalled, true)) return;
    StartRoutine(Drink());
}

Routine KTEBowlFromCave::Drink() {
    constexpr float kSip = 0.02f;  // taken from the water in each frame
    // Water at scale 1 lasts about 50 frames, with a gulp every ten.
    for (int frame = 0; growThis->LocalScale().x > 0; ++frame) {
        if (frame % 10 == 0) gulp.Play();
        Vector3 size = growThis->LocalScale();
        growThis->SetLocalScale({std::max(size.x - kSip, 0.f), std::max(size.y - kSip, 0.f), size.z});
        co_await NextFrame();
    }
}

void KTEBowlFromCave::StopDrinking() {
    alreadyCalled = isOver = false;
    StopAllRoutines();
}
