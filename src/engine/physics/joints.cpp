/*
 * Ties joint components to joints of the physics library. Reconnect lists the component with the
 * actors of its bodies, EnterStage makes the library's joint when both are on stage, and
 * LeaveStage destroys it. A new anchor or partner goes through Reconnect and builds the joint
 * anew, while limits, speeds and forces go through Changed to AdjustJoint on the living joint.
 * What AutoConfigure measures holds for the pose at that moment.
 */
#include "engine/physics/joints.h"

#include "engine/physics/world.h"
#include "engine/scene/frame.h"

DESCRIBE(Joint2D, connectedBody, enableCollision, breakForce, breakTorque).Needs<Rigidbody2D>();
DESCRIBE(AnchoredJoint2D, anchor, connectedAnchor, autoConfigureConnectedAnchor).Needs<Rigidbody2D>();
DESCRIBE(DistanceJoint2D, autoConfigureDistance, distance, maxDistanceOnly).Needs<Rigidbody2D>();
DESCRIBE(HingeJoint2D, motorSpeed, maxMotorTorque, useMotor, lowerAngle, upperAngle, useLimits).Needs<Rigidbody2D>();
DESCRIBE(TargetJoint2D, anchor, target, autoConfigureTarget, maxForce, dampingRatio, frequency).Needs<Rigidbody2D>();

void Joint2D::OnEnable() { Reconnect(); }
void Joint2D::OnDisable() { ReleaseBodies(); }

void Joint2D::Reconnect() {
    // Leaving the old bodies first keeps an actor from listing this joint twice. On a disabled
    // joint the setters thus only store their value.
    ReleaseBodies();
    if (!ActiveAndEnabled()) return;
    PhysicsWorld::Sync();
    AutoConfigure();
    ends[0] = Get<Rigidbody2D>()->actor.get();
    ends[1] = connectedBody ? connectedBody->actor.get() : nullptr;
    for (Actor* end : ends) {
        if (!end) continue;
        end->joints.push_back(this);
        end->lastRollCall = 0;  // even if it is on stage, it enters once more: this ties the joint
        end->WakeUp();
    }
}

void Joint2D::ReleaseBodies() {
    LeaveStage();
    for (Actor*& end : ends) {
        if (!end) continue;
        std::erase(end->joints, this);
        end->WakeUp();
        end = nullptr;
    }
}

void Joint2D::Changed() {
    if (joint) AdjustJoint(joint);
    // A sleeping body isn't simulated and wouldn't follow the new values until something else woke
    // it.
    for (Actor* end : ends)
        if (end) end->WakeUp();
}

void Joint2D::EnterStage() {
    b2Body* mine = ends[0]->onStage;
    b2Body* other = ends[1] ? ends[1]->onStage : PhysicsWorld::Ground();
    // This may be called for either body in either order: nothing happens until both are on stage,
    // and nothing more once the joint exists. The library can't join a body to itself.
    if (joint || !mine || !other || mine == other) return;
    joint = MakeJoint(mine, other);
    if (joint) AdjustJoint(joint);
}

void Joint2D::LeaveStage() {
    if (!joint) return;
    PhysicsWorld::Stage().DestroyJoint(joint);
    joint = nullptr;
}

bool Joint2D::Breaks() const {
    // The library keeps the impulse of the last step, and dividing by the step makes it a force:
    // an impulse of 2 in a step of 0.02 is 100.
    return joint && (joint->GetReactionForce(1 / Time::kStep).Length() > breakForce ||
                     std::abs(joint->GetReactionTorque(1 / Time::kStep)) > breakTorque);
}

void Joint2D::SetConnectedBody(Ref<Rigidbody2D> body) {
    connectedBody = std::move(body);
    Reconnect();
}

// ---- anchored

void AnchoredJoint2D::SetAnchor(Vector2 to) {
    anchor = to;
    Reconnect();
}
void AnchoredJoint2D::SetConnectedAnchor(Vector2 to) {
    connectedAnchor = to;
    // Otherwise AutoConfigure, called by Reconnect, would overwrite the new anchor at once.
    autoConfigureConnectedAnchor = false;
    Reconnect();
}

void AnchoredJoint2D::AutoConfigure() {
    if (!autoConfigureConnectedAnchor) return;
    Vector2 place = AnchorInWorld();
    // Puts both anchors at the same place, in the connected body's own space or, without one, in
    // the world. For a place of (3, 2) and an unturned, unscaled body at (1, 2), this is (2, 0).
    connectedAnchor = connectedBody ? Vector2(connectedBody->transform->InverseTransformPoint(place)) : place;
}

Vector2 AnchoredJoint2D::AnchorInWorld() const { return transform->TransformPoint(anchor); }
Vector2 AnchoredJoint2D::ConnectedAnchorInWorld() const {
    return connectedBody ? Vector2(connectedBody->transform->TransformPoint(connectedAnchor)) : connectedAnchor;
}

// ---- distance

void DistanceJoint2D::SetDistance(float to) {
    distance = to;
    autoConfigureDistance = false;
    Changed();
}
void DistanceJoint2D::SetMaxDistanceOnly(bool on) {
    maxDistanceOnly = on;
    Changed();
}

void DistanceJoint2D::AutoConfigure() {
    AnchoredJoint2D::AutoConfigure();
    // Measured after the anchors are set. If the connected anchor is automatic too, both coincide
    // and the distance is 0.
    if (autoConfigureDistance) distance = Distance(AnchorInWorld(), ConnectedAnchorInWorld());
}

b2Joint* DistanceJoint2D::MakeJoint(b2Body* mine, b2Body* other) const {
    b2DistanceJointDef def;
    def.Initialize(mine, other, ToLibrary(AnchorInWorld()), ToLibrary(ConnectedAnchorInWorld()));
    def.collideConnected = enableCollision;
    return PhysicsWorld::Stage().CreateJoint(&def);
}

void DistanceJoint2D::AdjustJoint(b2Joint* joint) const {
    auto* library = static_cast<b2DistanceJoint*>(joint);
    // The library holds each limit back at the other one. Going from 5 to 2, the maximum would
    // stay at 5 while the minimum is 5, so the minimum gives way first and is set last. Equal
    // limits make a stiff rod.
    library->SetMinLength(0);
    library->SetMaxLength(distance);
    library->SetMinLength(maxDistanceOnly ? 0 : distance);
}

// ---- hinge

void HingeJoint2D::SetUseMotor(bool on) {
    useMotor = on;
    Changed();
}
void HingeJoint2D::SetMotor(float speed, float maxTorque) {
    motorSpeed = speed;
    maxMotorTorque = maxTorque;
    Changed();
}
void HingeJoint2D::SetUseLimits(bool on) {
    useLimits = on;
    Changed();
}
void HingeJoint2D::SetLimits(float lower, float upper) {
    lowerAngle = lower;
    upperAngle = upper;
    Changed();
}

float HingeJoint2D::AngleBetweenBodies() const {
    return (connectedBody ? connectedBody->actor->angle : 0) - Get<Rigidbody2D>()->actor->angle;
}
float HingeJoint2D::JointAngle() const { return (AngleBetweenBodies() - angleAtStart) * kDegrees; }

void HingeJoint2D::AutoConfigure() {
    AnchoredJoint2D::AutoConfigure();
    // The present pose becomes angle 0, from which the limits count. If the bodies start 20
    // degrees apart and are 50 apart later, JointAngle is 30.
    angleAtStart = AngleBetweenBodies();
}

b2Joint* HingeJoint2D::MakeJoint(b2Body* mine, b2Body* other) const {
    b2RevoluteJointDef def;
    def.bodyA = mine;
    def.bodyB = other;
    // The library's bodies have no scale, unlike a transform, so the anchors take the way through
    // the world.
    def.localAnchorA = mine->GetLocalPoint(ToLibrary(AnchorInWorld()));
    def.localAnchorB = other->GetLocalPoint(ToLibrary(ConnectedAnchorInWorld()));
    def.referenceAngle = angleAtStart;
    def.collideConnected = enableCollision;
    return PhysicsWorld::Stage().CreateJoint(&def);
}

void HingeJoint2D::AdjustJoint(b2Joint* joint) const {
    auto* library = static_cast<b2RevoluteJoint*>(joint);
    // The library demands that the lower limit isn't above the upper one, so 10 and -20 are
    // swapped.
    auto [lower, upper] = std::minmax(lowerAngle, upperAngle);
    library->SetLimits(lower / kDegrees, upper / kDegrees);
    library->EnableLimit(useLimits);
    library->SetMotorSpeed(motorSpeed / kDegrees);
    library->SetMaxMotorTorque(maxMotorTorque);
    library->EnableMotor(useMotor);
}

// ---- target

void TargetJoint2D::SetAnchor(Vector2 to) {
    anchor = to;
    Reconnect();
}
void TargetJoint2D::SetTarget(Vector2 to) {
    target = to;
    autoConfigureTarget = false;
    Changed();
}
void TargetJoint2D::SetMaxForce(float force) {
    maxForce = force;
    Changed();
}
void TargetJoint2D::SetDampingRatio(float ratio) {
    dampingRatio = ratio;
    Changed();
}
void TargetJoint2D::SetFrequency(float to) {
    frequency = to;
    Changed();
}

void TargetJoint2D::AutoConfigure() {
    if (autoConfigureTarget) target = transform->TransformPoint(anchor);
}

b2Joint* TargetJoint2D::MakeJoint(b2Body* mine, b2Body* ground) const {
    b2MouseJointDef def;
    // The library pulls bodyB towards the target. The joint is made with the target at the anchor,
    // and AdjustJoint then moves it to the real one; starting there would hold the body at the
    // wrong point.
    def.bodyA = ground;
    def.bodyB = mine;
    def.target = ToLibrary(transform->TransformPoint(anchor));  // from which the library takes the anchor
    def.collideConnected = true;
    return PhysicsWorld::Stage().CreateJoint(&def);
}

void TargetJoint2D::AdjustJoint(b2Joint* joint) const {
    auto* library = static_cast<b2MouseJoint*>(joint);
    float stiffness, damping;
    // The stiffness depends on the bodies' masses and grows with the square of the frequency, so
    // twice the frequency makes it four times as stiff.
    b2LinearStiffness(stiffness, damping, frequency, dampingRatio, library->GetBodyA(), library->GetBodyB());
    library->SetStiffness(stiffness);
    library->SetDamping(damping);
    library->SetMaxForce(maxForce);
    library->SetTarget(ToLibrary(target));
}
