#pragma once
#include "core/game/behaviour.h"

// Gives an object scale 1 in the world for as long as this guard exists, to measure the object's natural size.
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

// Turns a thing for as long as this guard exists, to measure the thing as it will stand in a socket.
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
