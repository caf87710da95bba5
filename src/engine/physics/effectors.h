#pragma once
#include "engine/physics/colliders.h"

class b2Contact;
struct Actor;
struct Meeting;

// Acts on whatever touches those colliders of its object that are marked as used by an effector.
class Effector2D : public Component {
    COMPONENT(Effector2D, Component)
    bool useColliderMask = true;  // only who stands on those layers
    LayerMask colliderMask = LayerMask::All();

    void OnEnable() override { ++active; }
    void OnDisable() override { --active; }

    // For the folder's own use.
    static Effector2D* Of(const Collider2D* collider, const Collider2D* other);  // null when other isn't affected
    virtual void Push(const Collider2D* /*own*/, Collider2D* /*other*/) {}  // before every step, while other is awake
    // The normal points to the other.
    virtual void Meet(b2Contact&, Meeting&, const Collider2D* /*own*/, Vector2 /*normal*/) {}
    static inline int active = 0;
};

enum class EffectorForceTarget2D { Rigidbody, Collider };
ENUM(EffectorForceTarget2D, Rigidbody, Collider)

// Wind, or water: a force on what is inside, and a drag. It doesn't wake what rests.
class AreaEffector2D : public Effector2D {
    COMPONENT(AreaEffector2D, Effector2D)
    bool useGlobalAngle = false;                                    // else the angle turns with the object
    float forceAngle = 0, forceMagnitude = 10, forceVariation = 0;  // degrees; up to so much more or less
    EffectorForceTarget2D forceTarget = EffectorForceTarget2D::Rigidbody;
    float drag = 0, angularDrag = 0;

    void Push(const Collider2D* own, Collider2D* other) override;
};

// A shelf that carries what comes from above and lets through what comes from elsewhere. Arcs are in degrees, around
// the object's up and its two sides.
class PlatformEffector2D : public Effector2D {
    COMPONENT(PlatformEffector2D, Effector2D)
    bool useOneWay = true;
    bool useOneWayGrouping = false;  // what one collider of a body passes, all of it passes
    bool useSideFriction = false, useSideBounce = false;
    float surfaceArc = 180, sideArc = 1, rotationalOffset = 0;

    void Meet(b2Contact& contact, Meeting& touch, const Collider2D* own, Vector2 normal) override;
};

// A conveyor belt: things on top go to the right at a positive speed.
class SurfaceEffector2D : public Effector2D {
    COMPONENT(SurfaceEffector2D, Effector2D)
    float speed = 1, speedVariation = 0;
    float forceScale = 0.1f;       // how much of the missing speed a thing gains in a step, besides what friction gives
    bool useContactForce = false;  // it pushes where they touch, which may turn the thing, and not in its middle
    bool useFriction = true, useBounce = true;

    void Push(const Collider2D* own, Collider2D* other) override;
    void Meet(b2Contact& contact, Meeting& touch, const Collider2D* own, Vector2 normal) override;
};
