#include "behaviours/tools/held_tool.h"

#include "engine/animate/tween.h"

DESCRIBE(HeldTool);

void HeldTool::WorkOn(Component* thing) {
    if (target == thing) return;
    work.Stop();
    if (target) Rest();
    target = thing;
    if (target) work = StartRoutine(YWork());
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
