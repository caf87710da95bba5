#pragma once
#include "core/game/identifier.h"
#include "core/objects/draggable.h"
#include "core/objects/sensitive.h"

// Accepts one particular object.
class KTSimpleSensitiveTarget : public KTSensitiveTargetBase {
    COMPONENT(KTSimpleSensitiveTarget, KTSensitiveTargetBase)
    KTIdentifierHolder ID;

    bool ValidateDraggable(KTDraggableObject* draggable, Vector2 pointerPosition) override {
        auto identifier = draggable->Identifier();
        return identifier && identifier->ID == ID.ID() && IsDraggableInRadius(draggable, pointerPosition);
    }
};
