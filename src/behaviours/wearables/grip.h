#pragma once
#include "core/script.h"

// A handle on a worn thing that fingers can't take directly. A finger that pulls the handle gets the thing in `gives`.
class Grip : public KTInteractive {
    COMPONENT(Grip, KTInteractive)
    Ref<KTDraggableObject> gives;

    static GameObject* AddTo(KTDraggableObject* worn, KTDraggableObject* gives);
    void OnPointerDrag(Vector2 position) override;
};
