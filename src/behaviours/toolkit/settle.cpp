/*
 * Moves a thing for the save only: its present local position is noted before PlaceAt, and
 * restored afterwards.
 */
#include "behaviours/toolkit/settle.h"

#include "core/persistence/sharing.h"

void SaveAt(Tween::Target thing, TweenGoal place) {
    if (!thing.object) return;
    auto* moved = thing.object->transform;
    KTSharing::Instance()->onAfterSave.AddOnce(
        moved, [moved, before = moved->LocalPosition()](auto&) { moved->SetLocalPosition(before); });
    PlaceAt(thing, place);
}
