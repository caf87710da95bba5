/*
 * Runs one job at a time on whatever the tool is held over. A new target stops the old routine,
 * rests the tool and starts the work afresh, while the same target leaves it running.
 */
#include "behaviours/tools/held_tool.h"

#include "core/objects/hovering.h"
#include "engine/animate/tween.h"

DESCRIBE(HeldTool);

void HeldTool::WorkOn(Component* thing) {
    if (target == thing) return;
    work.Stop();
    // Rest runs while target still names the old thing, and is skipped if there was none.
    if (target) Rest();
    target = thing;
    if (target) work = StartRoutine(YWork());
}

void HeldTool::OnOverSocketExit(KTSocket* socket) { Leave(socket); }
void HeldTool::OnOverHoverExit(KTHovering* region) { Leave(region); }

// A region in front of the target, like somebody's hand, is left only after the work has begun.
void HeldTool::Leave(const Component* region) {
    if (target && region->transform->IsWithin(target->transform)) WorkOn(nullptr);
}

Routine HeldTool::YWork() {
    co_await Tip(workingAngle);
    Switch(true);
}

void HeldTool::Rest() {
    Switch(false);
    Tip(Draggable()->IsMoving() ? Draggable()->draggableRotation : Draggable()->defaultRotation);
}

Tween HeldTool::Tip(float degrees, float seconds) {
    return Tween::RotateTo(Draggable()->Sprites(), degrees, seconds).Local().Ease(Ease::Linear);
}
