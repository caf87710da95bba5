#pragma once
#include "engine/physics/colliders.h"

class b2Contact;
struct Actor;
struct ColliderTouch;

// Acts on all things that touch its object's colliders. Only colliders with usedByEffector take part.
class Effector2D : public Component {
    COMPONENT(Effector2D, Component)
    bool useColliderMask = true;  // acts only on things on the layers of colliderMask
    LayerMask colliderMask = LayerMask::All();

    void OnEnable() override { ++activeCount; }
    void OnDisable() override { --activeCount; }

  private:
    friend struct Actor;
    friend struct Contacts;
    static Effector2D* Of(const Collider2D* collider, const Collider2D* other);  // null when other isn't affected
    virtual void Push(const Collider2D* /*own*/, Collider2D* /*other*/) {}  // before every step, while other is awake
    // Called while they touch; may change the contact. The normal points to the other collider.
    virtual void AdjustContact(b2Contact&, ColliderTouch&, const Collider2D* /*own*/, Vector2 /*normal*/) {}
    static inline int activeCount = 0;
};

enum class EffectorForceTarget2D { Rigidbody, Collider };

// Wind or water: a force and a drag on all things inside its colliders. It doesn't wake resting things.
class AreaEffector2D : public Effector2D {
    COMPONENT(AreaEffector2D, Effector2D)
    bool useGlobalAngle = false;                                    // else the angle turns with the object
    float forceAngle = 0, forceMagnitude = 10, forceVariation = 0;  // angle: in degrees; variation: random part
    EffectorForceTarget2D forceTarget = EffectorForceTarget2D::Rigidbody;
    float drag = 0, angularDrag = 0;

  private:
    void Push(const Collider2D* own, Collider2D* other) override;
};

// A shelf that carries things that come from above and lets all others pass. Arcs are in degrees: surfaceArc around the
// object's upward direction, sideArc around its left and its right.
class PlatformEffector2D : public Effector2D {
    COMPONENT(PlatformEffector2D, Effector2D)
    bool useOneWay = true;
    bool useOneWayGrouping = false;  // when one collider of a body passes, the whole body passes
    bool useSideFriction = false, useSideBounce = false;
    float surfaceArc = 180, sideArc = 1, rotationalOffset = 0;

  private:
    void AdjustContact(b2Contact& contact, ColliderTouch& touch, const Collider2D* own, Vector2 normal) override;
};

// A conveyor belt: things on top go to the right at a positive speed.
class SurfaceEffector2D : public Effector2D {
    COMPONENT(SurfaceEffector2D, Effector2D)
    float speed = 1, speedVariation = 0;
    float forceScale = 0.1f;       // the part of the missing speed that a thing gains in a step, besides friction
    bool useContactForce = false;  // pushes at the point of touch, which may turn the thing; false: in its middle
    bool useFriction = true, useBounce = true;

  private:
    void Push(const Collider2D* own, Collider2D* other) override;
    void AdjustContact(b2Contact& contact, ColliderTouch& touch, const Collider2D* own, Vector2 normal) override;
};
