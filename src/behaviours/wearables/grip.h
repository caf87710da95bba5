#pragma once
#include "core/script.h"

// On something worn that can't be taken itself: a finger that pulls there gets what belongs to it.
class Grip : public KTInteractive {
    COMPONENT(Grip, KTInteractive)
    Ref<KTDraggableObject> gives;

    static GameObject* On(KTDraggableObject* worn, KTDraggableObject* gives);
    void OnPointerDrag(Object* sender, Vector2 position) override;
};
