#pragma once
#include "core/script.h"

// Nothing stays in it: what lies there is pushed out sideways, a little at a time.
class KTERepelObject : public Component, public IContacts {
    COMPONENT(KTERepelObject, Component)
    float power = 0.1f;
    bool interactive = false;
    bool affectDraggables = true;
    std::vector<Ref<KTDraggableObject>> excludeDraggables;

    void Awake() override;
    void OnTriggerStay2D(Collider2D* other) override;
};
