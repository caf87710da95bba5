#pragma once
#include "core/game/behaviour.h"

// Gives an object another local scale for as long as this guard exists.
class ScopedLocalScale {
  public:
    ScopedLocalScale(Transform* transform, Vector3 scale) : transform(transform), before(transform->LocalScale()) {
        if (before != scale) transform->SetLocalScale(scale);
    }

    ~ScopedLocalScale() {
        if (transform->LocalScale() != before) transform->SetLocalScale(before);
    }

    ScopedLocalScale(const ScopedLocalScale&) = delete;

  private:
    Transform* transform;
    Vector3 before;
};

// Gives an object scale 1 in the world for as long as this guard exists, to measure the object's natural size.
class ScopedUnitScale : ScopedLocalScale {
  public:
    explicit ScopedUnitScale(Transform* transform) : ScopedLocalScale(transform, UnitScaleBelow(transform->Parent())) {}

  private:
    static Vector3 UnitScaleBelow(const Transform* parent) {
        Vector3 above = parent ? parent->LossyScale() : Vector3(1, 1, 1);
        return {Ratio(1, above.x), Ratio(1, above.y), Ratio(1, above.z)};
    }
};

// Puts a thing elsewhere for as long as this guard exists.
class ScopedPosition {
  public:
    ScopedPosition(KTBehaviour* thing, Vector2 position) : thing(thing), before(thing->WorldPosition()) {
        thing->SetWorldPosition(position);
    }
    ~ScopedPosition() {
        if (thing) thing->SetWorldPosition(before);
    }
    ScopedPosition(const ScopedPosition&) = delete;

  private:
    Ref<KTBehaviour> thing;
    Vector2 before;
};

// Turns a thing in the world, for as long as this guard exists. Its parent may be turned, too.
class ScopedWorldRotation {
  public:
    ScopedWorldRotation(KTBehaviour* thing, float degrees) : thing(thing), before(thing->transform->LocalEuler()) {
        thing->SetWorldRotation(degrees);
    }
    ~ScopedWorldRotation() {
        if (thing) thing->transform->SetLocalEuler(before);
    }
    ScopedWorldRotation(const ScopedWorldRotation&) = delete;

  private:
    Ref<KTBehaviour> thing;
    Vector3 before;
};

// Turns a thing for as long as this guard exists, to measure the thing as it will stand in a socket.
class ScopedRotation {
  public:
    ScopedRotation(KTBehaviour* thing, float degrees) : thing(thing), before(thing->LocalRotation()) {
        thing->SetLocalRotation(degrees);
    }

    ~ScopedRotation() {
        if (thing) thing->SetLocalRotation(before);
    }

    ScopedRotation(const ScopedRotation&) = delete;

  private:
    Ref<KTBehaviour> thing;
    float before;
};
