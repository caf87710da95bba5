#pragma once
#include "engine/physics/rigidbody.h"

class b2Body;
class b2Joint;

// Ties the body of its object to another body, or to a place in the world. It breaks, and is destroyed, when it is
// pulled harder than it can bear.
class Joint2D : public Component {
    COMPONENT(Joint2D, Component)

    void SetConnectedBody(Ref<Rigidbody2D> body);
    void SetBreakLimits(float force, float torque) {
        breakForce = force;
        breakTorque = torque;
    }

    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override { Reconnect(); }

  protected:
    // MakeJoint creates the library's joint for the bodies' present places. AdjustJoint sets what may change while it
    // exists.
    virtual b2Joint* MakeJoint(b2Body*, b2Body*) const { return nullptr; }
    virtual void AdjustJoint(b2Joint*) const {}
    virtual void AutoConfigure() {}  // sets the values that configure themselves
    void Reconnect();
    void Changed();  // call it when only values that AdjustJoint sets have changed

    Ref<Rigidbody2D> connectedBody;
    bool enableCollision = false;
    float breakForce = std::numeric_limits<float>::infinity(), breakTorque = std::numeric_limits<float>::infinity();

  private:
    friend struct Actor;
    Actor* OtherEnd(const Actor* end) const { return end == ends[0] ? ends[1] : ends[0]; }  // null: the world
    void EnterStage();  // makes the library's joint; needs both on stage
    void LeaveStage();
    void ReleaseBodies();  // lets both bodies go until the next Reconnect
    bool Breaks() const;

    Actor* ends[2]{};  // its own body's, and the connected one's (null: the world)
    b2Joint* joint = nullptr;
};

// The base of joints between two anchors. These are places relative to their objects, or in the world when no body is
// connected. Values that configure themselves are measured when the joint is enabled, unless code has set them.
class AnchoredJoint2D : public Joint2D {
    COMPONENT(AnchoredJoint2D, Joint2D)
    void SetAnchor(Vector2 anchor);
    void SetConnectedAnchor(Vector2 anchor);

  protected:
    void AutoConfigure() override;
    Vector2 AnchorInWorld() const;
    Vector2 ConnectedAnchorInWorld() const;
    Vector2 anchor, connectedAnchor;
    bool autoConfigureConnectedAnchor = true;
};

// Keeps the anchors at a distance, or at most so far apart.
class DistanceJoint2D : public AnchoredJoint2D {
    COMPONENT(DistanceJoint2D, AnchoredJoint2D)
    void SetDistance(float distance);
    void SetMaxDistanceOnly(bool on);

  private:
    b2Joint* MakeJoint(b2Body* mine, b2Body* other) const override;
    void AdjustJoint(b2Joint* joint) const override;
    void AutoConfigure() override;
    bool autoConfigureDistance = true, maxDistanceOnly = false;
    float distance = 1;
};

// The bodies turn about the anchor. Angles and speeds are those of the connected body (or the world) seen from the own
// one, in degrees: a motor with a negative speed turns the own body counter-clockwise.
class HingeJoint2D : public AnchoredJoint2D {
    COMPONENT(HingeJoint2D, AnchoredJoint2D)
    void SetUseMotor(bool on);
    void SetMotor(float speed, float maxTorque);
    void SetUseLimits(bool on);
    float LowerAngle() const { return lowerAngle; }
    float UpperAngle() const { return upperAngle; }
    void SetLimits(float lower, float upper);
    float JointAngle() const;  // in degrees; 0 when the joint was enabled

  private:
    b2Joint* MakeJoint(b2Body* mine, b2Body* other) const override;
    void AdjustJoint(b2Joint* joint) const override;
    void AutoConfigure() override;
    float AngleBetweenBodies() const;
    float motorSpeed = 0, maxMotorTorque = 10000, lowerAngle = 0, upperAngle = 359;
    bool useMotor = false, useLimits = false;
    float angleAtStart = 0;
};

// A spring that pulls the anchor to a place in the world.
class TargetJoint2D : public Joint2D {
    COMPONENT(TargetJoint2D, Joint2D)
    void SetAnchor(Vector2 anchor);
    void SetTarget(Vector2 target);
    void SetMaxForce(float force);
    void SetDampingRatio(float ratio);
    void SetFrequency(float frequency);

  private:
    b2Joint* MakeJoint(b2Body* mine, b2Body* ground) const override;
    void AdjustJoint(b2Joint* joint) const override;
    void AutoConfigure() override;
    Vector2 anchor, target;
    bool autoConfigureTarget = true;
    float maxForce = 10000, dampingRatio = 1, frequency = 5;
};
