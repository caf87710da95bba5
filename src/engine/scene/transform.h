#pragma once
#include "engine/scene/component.h"

inline float Ratio(float a, float b) { return b == 0 ? a : a / b; }  // of scales; b may be 0

// What stays the same when an object gets another parent: its place in the world, or its place relative to the parent.
enum class KeepPlace { InWorld, InParent };

// The position, rotation and scale of a scene object, and its place in the hierarchy. Moving a parent moves all that is
// below it. World positions are always up to date. Children are in drawing order.
class Transform : public Component {
    COMPONENT(Transform, Component)

    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalEuler() const;  // degrees, 0 to 360: exactly those that were set
    Vector3 LocalScale() const { return localScale; }
    virtual void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalEuler(Vector3 degrees);
    void SetLocalScale(Vector3 scale);

    Vector3 Position() const { return ToWorld().origin; }
    Quaternion Rotation() const;
    Vector3 Euler() const;       // also exact, if no parent is rotated
    Vector3 LossyScale() const;  // the product of all scales up to the root; exact if no parent is rotated
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetEuler(Vector3 degrees);
    void SetLossyScale(Vector3 scale);

    const Matrix& ToWorld() const;
    Matrix ToLocal() const { return ToWorld().Inverse(); }
    Vector3 TransformPoint(Vector3 local) const { return ToWorld().Point(local); }
    Vector3 InverseTransformPoint(Vector3 world) const { return ToLocal().Point(world); }
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    Vector3 Right() const { return Rotation() * Vector3(1, 0, 0); }
    Vector3 Up() const { return Rotation() * Vector3(0, 1, 0); }

    Maybe<Transform> Parent() const { return parent; }
    // Puts the object last below the new parent (null: the scene). Its present parent changes nothing. A parent below
    // the object itself is refused with an error in the log.
    virtual void SetParent(Transform* parent, KeepPlace keep = KeepPlace::InWorld);
    // Sets the place that content writes as "at": the local position, or what a subclass uses instead.
    virtual void SetAt(Vector3 at) { SetLocalPosition(at); }
    Transform* Root();
    bool IsWithin(const Transform* ancestor) const;  // an object is within itself
    int Depth() const;                               // how many ancestors it has

    int ChildCount() const { return int(children.size()); }
    Transform* Child(int index) const;                      // throws std::out_of_range
    List<Transform*> Children() const { return children; }  // a copy: a loop over it may move them
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    // By name, or by path: "Arm/Hand". Null when there is none. Finds inactive ones, too.
    Ref<Transform> FindChild(std::string_view path) const;
    // Grows whenever some object changes its parent, scene or place among its siblings.
    static int Rearrangements();

  protected:
    // Call it after each change of the placement: this object and all below it get OnMoved.
    void Moved();

  private:
    friend class GameObject;
    friend struct Lifecycle;
    List<Transform*>& Siblings() const;
    void Detach();  // its parent or scene
    void HandOverTo(Transform* successor);

    Vector3 localPosition, localScale{1, 1, 1};
    Quaternion localRotation;
    mutable Vector3 eulerAsSet;  // in degrees; valid while isEulerKnown
    mutable bool isEulerKnown = true;
    mutable bool isToWorldOutdated = true;
    mutable Matrix toWorld;
    Transform* parent = nullptr;
    List<Transform*> children;
    mutable size_t cachedSiblingIndex = 0;  // right if that sibling is this one
};
