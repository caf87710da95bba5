#pragma once
#include "core/objects/sensitive.h"

// A region that only tells: things with a tag of its type are held, moved and dropped over it, but never go in.
// The sender of its events is the draggable.
class KTHovering : public ISensitive {
    COMPONENT(KTHovering, ISensitive)

    DelegatePositionedDraggable OnDraggableHoldHover;
    SensitiveType hoverTag;
    DelegatePositionedDraggable OnDraggableDropOverRegion, OnDragOverRegion, OnDraggableEnterRegion,
        OnDraggableLeaveRegion;

    void DragOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void HoldOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void DropOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void EnterRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void LeaveRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
};
