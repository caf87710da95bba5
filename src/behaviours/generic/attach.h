#pragma once
#include "core/script.h"

// A thing that sticks where it is let go, as in a mouth, until it is taken off again. One at a time sticks there, and
// none to somebody who sleeps.
class KTEOnHoverUpAttach : public KTInteractive {
    COMPONENT(KTEOnHoverUpAttach, KTInteractive)

    DelegateHovering OnAttach;
    Delegate OnDetach;

    std::vector<SensitiveType> hoverTags;  // where
    Vector2 offset;                        // from the middle of the region
    float z = 0;
    bool setParentBoxCollider = false;  // the region notices nothing else meanwhile
    Ref<AudioClip> clip;
    Ref<BoxCollider2D> mouthBoxCollider;  // the region's, as long as it is switched off
    bool attached = false;

    void Attach(KTHovering* region);
    void Detach();
    void DetachAndDrop();

    void OnPointerDown(Object*, Vector2) override { Detach(); }
    void OnOverHoverUp(Object*, KTHovering* region) override { Attach(region); }
    void OnAir(Object* sender) override;
};
