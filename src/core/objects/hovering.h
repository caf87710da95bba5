#pragma once
#include "core/objects/sensitive.h"

// A region that only raises events, when things with a matching tag are held, moved or dropped over it. It never takes
// them. The sender of the events is the draggable.
class KTHovering : public ISensitive {
    COMPONENT(KTHovering, ISensitive)

    DelegatePositionedDraggable OnDraggableHoldHover;
    SensitiveType hoverTag;
    DelegatePositionedDraggable OnDraggableDropOverRegion, OnDragOverRegion, OnDraggableEnterRegion,
        OnDraggableLeaveRegion;

    bool Matches(const KTDraggableObject* draggable) const override;
    void DragOverRegion(KTDraggableObject* draggable, Vector2 position) override;
    void HoldOverRegion(KTDraggableObject* draggable, Vector2 position) override;
    void DropOverRegion(KTDraggableObject* draggable, Vector2 position) override;
    void EnterRegion(KTDraggableObject* draggable, Vector2 position) override;
    void LeaveRegion(KTDraggableObject* draggable, Vector2 position) override;
};
