#pragma once
#include "core/objects/sensitive_targets.h"
#include "core/script.h"

// A place inside of a socket. It takes things of any kind, up to maxAcceptedItems.
class KTEMultipleSocketTarget : public KTSensitiveTargetBase {
    COMPONENT(KTEMultipleSocketTarget, KTSensitiveTargetBase)
    int maxAcceptedItems = 1;

    bool ValidateDraggable(KTDraggableObject* thing, Vector2 position) override {
        return NumOfChilds() < maxAcceptedItems && IsDraggableInRadius(thing, position);
    }
};
