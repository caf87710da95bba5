#pragma once
#include "core/script.h"

// An area in which nothing can lie: it slowly pushes things out sideways.
class KTERepelObject : public Component, public IContacts {
    COMPONENT(KTERepelObject, Component)
    float power = 0.1f;
    List<Ref<KTDraggableObject>> excludeDraggables;

    void Awake() override;
    void OnTriggerStay2D(Collider2D* other) override;
};
