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

// A place inside of a socket for some of the listed things.
class KTESimpleSensitiveTargetLists : public KTSensitiveTargetBase {
    COMPONENT(KTESimpleSensitiveTargetLists, KTSensitiveTargetBase)
    int maxAcceptedItems = 1;
    List<KTIdentifierHolder> IDList;

    bool ValidateDraggable(KTDraggableObject* thing, Vector2 position) override {
        int id = thing->IdentifierID();
        bool isListed = std::ranges::any_of(IDList, [&](auto& entry) { return entry.ID() == id; });
        return id && isListed && NumOfChilds() < maxAcceptedItems && IsDraggableInRadius(thing, position);
    }
};
