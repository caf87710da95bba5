#include "behaviours/characters/socket_filters.h"

DESCRIBE(KTELimitSocketInteractionToOne, limiting);

void KTELimitSocketInteractionToOne::Awake() {
    Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &KTELimitSocketInteractionToOne::CheckSocketForIgnore);
}

bool KTELimitSocketInteractionToOne::CheckSocketForIgnore(KTDraggableObject*, Vector2) {
    return limiting = Get<KTSocket>()->GetSensedObjects().size() > 1;
}
