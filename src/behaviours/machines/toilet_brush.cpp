/*
 * Keeps a held toilet brush inside an open bowl and plays the scrubbing sound, until the brush
 * leaves or the lid is shut.
 */
#include "behaviours/machines/toilet_brush.h"

#include "behaviours/animation/frame_animation.h"

DESCRIBE(ScrubbedBowl);

void ScrubbedBowl::Start() { scrubbing = LoopSound(loopSound); }

void ScrubbedBowl::WhenLoaded() {
    if (click) Listen(click->OnPointerDown, &Self::Click_OnPointerDown);
}

bool ScrubbedBowl::IsShut() const {
    // The lid is shut when its first picture is hidden; without such an animation isOn decides.
    auto lid = GetFrom<KTEClickObjectAnimation>(click);
    return lid ? !lid->objects.front()->ActiveSelf() : isOn;
}

void ScrubbedBowl::OnDraggableHoldOverMe(Object*, KTDraggableObject* brush, Vector2) {
    if (!IsToiletBrush(brush)) return;
    if (IsShut()) {  // another finger has closed the lid
        OnDraggableExitOverMe(nullptr, brush, {});
        return;
    }
    Scrub(brush, this, Bottom() + minY, Bottom() + maxY);
    brush->UpdateSorting(Socket()->SortingOrder() - Behind(), SpriteLayer::S_INTERACTIVE);
    if (!scrubbing.IsPlaying()) scrubbing.Play();
}

void ScrubbedBowl::OnDraggableExitOverMe(Object*, KTDraggableObject* brush, Vector2) {
    // Scrub gives the brush the bowl's parent, so another parent means that it isn't in the bowl
    // and there is nothing to undo.
    if (!IsToiletBrush(brush) || brush->transform->Parent() != transform->Parent()) return;
    scrubbing.Stop();
    TakeOutOfBowl(brush);
}
