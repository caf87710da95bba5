#pragma once
#include "core/objects/behaviour.h"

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

// While it lives, the object is turned, as it will be in a socket.
class Turned {
  public:
    Turned(KTBehaviour* thing, float degrees) : thing(thing), before(thing->LocalRotation()) {
        thing->SetLocalRotation(degrees);
    }
    ~Turned() {
        if (thing) thing->SetLocalRotation(before);
    }
    Turned(const Turned&) = delete;

  private:
    Ref<KTBehaviour> thing;
    float before;
};
