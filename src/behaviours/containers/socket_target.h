#pragma once
#include "core/script.h"

// A place within a region, for anything, up to a number.
class KTEMultipleSocketTarget : public KTSensitiveTargetBase {
    COMPONENT(KTEMultipleSocketTarget, KTSensitiveTargetBase)
    int maxAcceptedItems = 1;

    bool ValidateDraggable(KTDraggableObject* draggable, Vector2 position) override {
        return NumOfChilds() < maxAcceptedItems && IsDraggableInRadius(draggable, position);
    }
};
