#pragma once
#include "core/game/behaviour.h"

// Changes how an object stands for as long as this guard exists, mostly to measure the object.
template <class Owner, auto get, auto set, auto restore = set>
class ScopedPose {
  public:
    using Value = std::invoke_result_t<decltype(get), Owner>;
    ScopedPose(Owner* owner, Value value) : owner(owner), before((owner->*get)()) { (owner->*set)(value); }
    ~ScopedPose() {
        if (owner) (owner->*restore)(before);
    }
    ScopedPose(const ScopedPose&) = delete;

  private:
    Ref<Owner> owner;
    Value before;
};

using ScopedPosition = ScopedPose<KTBehaviour, &KTBehaviour::WorldPosition, &KTBehaviour::SetWorldPosition>;
using ScopedRotation = ScopedPose<KTBehaviour, &KTBehaviour::LocalRotation, &KTBehaviour::SetLocalRotation>;
using ScopedLocalScale = ScopedPose<Transform, &Transform::LocalScale, &Transform::SetLocalScale>;
// Angles in the world. The object's parent may be turned, too.
using ScopedEuler = ScopedPose<Transform, &Transform::LocalEuler, &Transform::SetEuler, &Transform::SetLocalEuler>;

// Gives an object scale 1 in the world, to measure its natural size.
class ScopedUnitScale : ScopedLocalScale {
  public:
    explicit ScopedUnitScale(Transform* transform) : ScopedLocalScale(transform, UnitScaleBelow(transform->Parent())) {}

  private:
    static Vector3 UnitScaleBelow(const Transform* parent) {
        Vector3 above = parent ? parent->LossyScale() : Vector3(1, 1, 1);
        return {Ratio(1, above.x), Ratio(1, above.y), Ratio(1, above.z)};
    }
};
