#pragma once
#include "engine/scene/component.h"

inline float Ratio(float a, float b) { return b == 0 ? a : a / b; }  // of scales, which may be nothing

// Where a scene object stands, and its place in the hierarchy. Moving a parent moves what is below it. All answers
// are true at once. Children are in drawing order.
class Transform : public Component {
    COMPONENT(Transform, Component)

    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalEuler() const;  // 0 to 360, and exactly the number that was written
    Vector3 LocalScale() const { return localScale; }
    virtual void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalEuler(Vector3 degrees);
    void SetLocalScale(Vector3 scale);

    Vector3 Position() const { return ToWorld().origin; }
    Quaternion Rotation() const;
    Vector3 Euler() const;       // the same, where nothing above is turned
    Vector3 LossyScale() const;  // the product of all scales above; exact where nothing is turned in between
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetEuler(Vector3 degrees);

    const Matrix& ToWorld() const;
    Matrix ToLocal() const { return ToWorld().Inverse(); }
    Vector3 TransformPoint(Vector3 local) const { return ToWorld().Point(local); }
    Vector3 InverseTransformPoint(Vector3 world) const { return ToLocal().Point(world); }
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    Vector3 Right() const { return Rotation() * Vector3(1, 0, 0); }
    Vector3 Up() const { return Rotation() * Vector3(0, 1, 0); }

    Transform* Parent() const { return parent; }
    // Appends to the new parent's children (null: the scene's roots) and, as a rule, keeps the place in the world.
    // The present parent changes nothing. An own descendant is refused with an error in the log.
    virtual void SetParent(Transform* parent, bool keepWorld = true);
    // The place as content writes it: the local position, or what a kind of transform measures instead.
    virtual void SetAt(Vector3 at) { SetLocalPosition(at); }
    Transform* Root();
    bool IsBelow(const Transform* ancestor) const;  // an object is below itself

    int ChildCount() const { return int(children.size()); }
    Transform* Child(int index) const;                             // throws std::out_of_range
    std::vector<Transform*> Children() const { return children; }  // a copy: a loop over it may move them
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    // By name, or by path: "Arm/Hand". Null when there is none. Inactive ones count.
    Ref<Transform> FindChild(std::string_view path) const;
    // Grows whenever some object changes its parent, scene or place among its siblings.
    static int Rearrangements();

  protected:
    // Something about the place changed: watchers of this object and of all below hear of it.
    void Moved();

  private:
    friend class GameObject;
    friend struct Lifecycle;
    std::vector<Transform*>& Siblings() const;
    void Leave();  // its parent or scene
    void HandOverTo(Transform* successor);

    Vector3 localPosition, localScale{1, 1, 1};
    Quaternion localRotation;
    mutable Vector3 euler;  // as written, while it belongs to localRotation
    mutable bool eulerKnown = true;
    mutable bool dirty = true;
    mutable Matrix world;
    Transform* parent = nullptr;
    std::vector<Transform*> children;
    mutable size_t siblingIndex = 0;  // true while the sibling at that place is this one
};
