#include "core/script.h"

namespace {

// Follows another thing: takes over its place and its rotation in every frame.
class KTEFollowing : public KTBehaviour {
    COMPONENT(KTEFollowing, KTBehaviour)
    RComponent followGameObject;
    void Update() override {
        if (!followGameObject.IsAssigned()) return;
        transform->SetPosition(followGameObject.target->transform->Position());
        transform->SetRotation(followGameObject.target->transform->Rotation());
    }
};
DESCRIBE(KTEFollowing, followGameObject).NotSaved();

// An arm of two bones: this object and its first child. The arm's tip reaches for the target.
class KTEInverseKinematic : public Component {
    COMPONENT(KTEInverseKinematic, Component)
    RGameObject RtargetPos;
    bool invert = false;    // the elbow bends the other way
    bool toggleIK = false;  // MoveBones also turns the bones
    float d1 = 0, d2 = 0;   // the lengths of the two bones
    bool outOfRange = false;
    float theta1 = 0, theta2 = 0;  // radians

    void Start() override {
        Flatten(transform);
        if (transform->ChildCount()) Flatten(transform->Child(0));
    }

    void MoveBones() {
        if (!RtargetPos.IsAssigned()) {
            if (!isReported) LogWarning(GetName() + " target pos is not assigned.", this);
            isReported = true;
            return;
        }
        if (transform->ChildCount() == 0) {
            LogError(GetName() + " has no children", this);
            return;
        }
        Vector2 toTarget = RtargetPos.Target()->transform->Position() - transform->Position();
        float bend = (toTarget.SqrLength() - d1 * d1 - d2 * d2) / (2 * d1 * d2);
        outOfRange = std::abs(bend) > 1;
        theta2 = std::acos(Clamp(bend, -1, 1)) * (invert ? -1.f : 1.f);
        float along = d1 + d2 * std::cos(theta2);
        float beside = d2 * std::sin(theta2);
        theta1 = std::atan2(toTarget.y * along - toTarget.x * beside, toTarget.x * along + toTarget.y * beside);
        if (!toggleIK) return;
        transform->SetLocalEuler({0, 0, theta1 * kDegrees});
        transform->Child(0)->SetLocalEuler({0, 0, theta2 * kDegrees});
    }

  private:
    static void Flatten(Transform* bone) { bone->SetLocalEuler({0, 0, bone->LocalEuler().z}); }
    bool isReported = false;  // the missing target is in the log
};
DESCRIBE(KTEInverseKinematic, RtargetPos, invert, toggleIK, d1, d2).NotSaved();
METHODS(KTEInverseKinematic, MoveBones);

}  // namespace
