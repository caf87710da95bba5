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

    bool Matches(const KTDraggableObject* thing) const override;
    void DragOverRegion(KTDraggableObject* thing, Vector2 position) override;
    void HoldOverRegion(KTDraggableObject* thing, Vector2 position) override;
    void DropOverRegion(KTDraggableObject* thing, Vector2 position) override;
    void EnterRegion(KTDraggableObject* thing, Vector2 position) override;
    void LeaveRegion(KTDraggableObject* thing, Vector2 position) override;
};
