#pragma once
#include "engine/scene/transform.h"

// While it lives, the object stands in the world at scale 1: to measure its natural size.
class AtUnitScale {
  public:
    explicit AtUnitScale(Transform* transform) : transform(transform), before(transform->LocalScale()) {
        Vector3 above = transform->Parent() ? transform->Parent()->LossyScale() : Vector3(1, 1, 1);
        Vector3 unit{Ratio(1, above.x), Ratio(1, above.y), Ratio(1, above.z)};
        if (before != unit) transform->SetLocalScale(unit);
    }
    ~AtUnitScale() {
        if (transform->LocalScale() != before) transform->SetLocalScale(before);
    }
    AtUnitScale(const AtUnitScale&) = delete;

  private:
    Transform* transform;
    Vector3 before;
};
