#pragma once
#include "core/script.h"

// A thing that sticks where a finger lets it go, for example in a mouth, until somebody takes it off again. Only one
// thing sticks at a place, and nothing sticks to a person who sleeps.
class KTEOnHoverUpAttach : public KTInteractive {
    COMPONENT(KTEOnHoverUpAttach, KTInteractive)

    DelegateHovering OnAttach;
    Delegate OnDetach;

    List<SensitiveType> hoverTags;  // of the regions to which the thing sticks
    Vector2 offset;                 // from the middle of the region
    float z = 0;
    bool setParentBoxCollider = false;  // the region's collider is off while the thing sticks there
    Ref<AudioClip> clip;
    Ref<BoxCollider2D> mouthBoxCollider;  // of the region, while it is switched off; else null
    bool attached = false;

    void Attach(KTHovering* region);
    void Detach();
    void DetachAndDrop();

    void Start() override;
    void OnPointerDown(Vector2) override { Detach(); }
    void OnOverHoverUp(KTHovering* region) override { Attach(region); }
    void OnAir() override;
};
