/*
 * Keeps a Rigidbody2D, its transform and the physics library's body in agreement. Changed settings
 * and moves from outside are noted with PhysicsWorld, and Refresh carries them to the actor;
 * MoveObject carries the place of the library's body back to the transform. A changed setting
 * takes the body off stage, and FillBodyDef, ComputeMassData and HoldFrozen supply what a body on
 * stage needs. Speeds are read from the library's body while there is one, and otherwise from the
 * actor's off-stage values. Speeds and angles are in degrees on this side and in radians on the
 * library's.
 */
#include "engine/physics/rigidbody.h"

#include "engine/physics/world.h"
#include "engine/scene/frame.h"

DESCRIBE(Rigidbody2D, bodyType, sharedMaterial, simulated, useAutoMass, mass, drag, angularDrag, gravityScale,
         collisionDetection, sleepMode, interpolation, constraints);

// The physics library ends the process when it is given NaN or infinity.
static bool IsNumber(const Rigidbody2D* body, const char* what, Vector2 value) {
    // On false the callers return early, so the body keeps the value it had.
    if (IsNumber(value)) return true;
    LogErrorOnce(body->Describe() + " was given a " + what + " that is no number");
    return false;
}

Rigidbody2D::Rigidbody2D() : actor(new Actor(this)) {}
Rigidbody2D::~Rigidbody2D() = default;

void Rigidbody2D::OnDestroy() {
    actor->ReleaseAll();
    PhysicsWorld::NoteCollidersBelow(gameObject);  // the colliders look for another body
}

void Rigidbody2D::OnMoved() {
    // MoveObject's own move is not noted, since the body is already at that place.
    if (gameObject != PhysicsWorld::movedByBody) PhysicsWorld::NoteChange(this);
}

void Rigidbody2D::OnDisable() {
    Changed();
    actor->LeaveStage();
    // Cleared after leaving the stage, because from then on these are the speeds that count. A
    // body that is enabled again starts at rest.
    actor->velocityOffStage = {0, 0};
    actor->spinOffStage = 0;
}

void Rigidbody2D::Changed() {
    changed = true;
    PhysicsWorld::NoteChange(this);
}

float Rigidbody2D::TurnFromBody() const {
    Vector2 right = transform->Right();
    b2Rot is = actor->place.q;
    // The signed angle, in radians, from the body's direction to the object's, by the cross and
    // dot product of the two. A body at 0 and an object whose right is (0, 1) give atan2(1, 0), a
    // quarter turn counter-clockwise. Being a difference, it can be added to actor->angle without
    // losing that angle's full turns.
    return std::atan2(is.c * right.y - is.s * right.x, is.c * right.x + is.s * right.y);
}

void Rigidbody2D::Refresh() {
    if (changed) {
        actor->isFixed = bodyType == RigidbodyType2D::Static;
        // Colliders choose their body anew only when this one became fixed or movable, or entered
        // or left the physics world.
        if (actor->isFixed != wasFixed || IsInPhysicsWorld() != wasInPhysicsWorld)
            PhysicsWorld::NoteCollidersBelow(gameObject);
        wasFixed = actor->isFixed;
        wasInPhysicsWorld = IsInPhysicsWorld();
        actor->LeaveStage();
        if (actor->isFixed) {
            actor->velocityOffStage = {0, 0};
            actor->spinOffStage = 0;
        }
        actor->WakeUp();
        changed = false;
    }
    Vector2 position = transform->Position();
    if (!IsNumber(this, "place", position)) return;
    float turnFromBody = TurnFromBody();
    // Reading a place back through the transform rounds it, and more so far from the middle: at
    // (1000, 500) up to 0.0016 is let pass. Without this, a body at rest could be put in place
    // again and again.
    float roundingError = 1e-4f + 1e-6f * (std::abs(position.x) + std::abs(position.y));
    if (Distance(position, FromLibrary(actor->place.p)) > roundingError || std::abs(turnFromBody) > 1e-4f)
        actor->PutAt(position, actor->angle + turnFromBody);
}

// Whether things below keep their shape when they turn: nothing above is mirrored or scaled unevenly.
static bool KeepsShapes(const Transform* above) {
    for (; above; above = above->Parent())
        if (auto scale = above->LocalScale(); scale.x != scale.y || scale.x <= 0) return false;
    return true;
}

void Rigidbody2D::MoveObject() {
    // Needs the body on stage; it is used without a check.
    b2Body* body = actor->onStage;
    // Ends a MovePosition or MoveRotation. It comes before the returns below, so the old speeds
    // come back even when the body didn't move.
    if (speedToRestore) {
        body->SetLinearVelocity(ToLibrary(speedToRestore->velocity));
        body->SetAngularVelocity(speedToRestore->angular / kDegrees);
        speedToRestore.reset();
    }
    constexpr float kEndOfWorld = 1e6f;
    // A place that is NaN fails the comparison too, and so counts as outside.
    bool isInWorld = std::isfinite(body->GetAngle()) && body->GetPosition().Length() < kEndOfWorld;
    if (!isInWorld) {
        LogError(Describe() + " flew out of the world and is left where it was");
        SetSimulated(false);
        return;
    }
    bool hasTurned = body->GetAngle() != actor->angle;
    if (body->GetPosition() == actor->place.p && !hasTurned) return;
    // The place must be taken over before TurnFromBody is called below, which measures against it.
    actor->place = body->GetTransform();
    actor->angle = body->GetAngle();
    actor->UpdateBoxes();
    Vector2 position = FromLibrary(actor->place.p);
    // Below a mirrored or uneven scale a turn changes the shapes, so there the move is left to be
    // reported like one from outside.
    PhysicsWorld::movedByBody = KeepsShapes(transform->Parent()) ? gameObject : nullptr;
    transform->SetPosition({position.x, position.y, transform->Position().z});
    // TurnFromBody leads from the body to the object, hence the minus. If the body is 0.1 radians
    // ahead, it returns -0.1 and the object turns by about 5.73 degrees.
    if (hasTurned)
        transform->SetRotation(Quaternion::About({0, 0, 1}, -TurnFromBody() * kDegrees) * transform->Rotation());
    transform->ToWorld();  // always read it: otherwise the next move isn't reported
    PhysicsWorld::movedByBody = nullptr;
}

// Limits a setting to what the library can bear.
static float Limited(float value, float lowest, float highest) {
    // NaN and infinity count as 0 before the limits apply, so an infinite mass becomes the lowest
    // one, 1e-4.
    return Clamp(std::isfinite(value) ? value : 0, lowest, highest);
}

void Rigidbody2D::FillBodyDef(b2BodyDef& def) const {
    bool isDynamic = bodyType == RigidbodyType2D::Dynamic;
    // To the library, a body that is neither fixed nor Dynamic is still a dynamic one, just
    // without damping and gravity. The library makes no contacts between two bodies of which
    // neither is dynamic.
    def.type = actor->isFixed ? b2_staticBody : b2_dynamicBody;
    def.linearDamping = isDynamic ? Limited(drag, 0, 1e6f) : 0;
    def.angularDamping = isDynamic ? Limited(angularDrag, 0, 1e6f) : 0;
    def.gravityScale = isDynamic ? Limited(gravityScale, -1e3f, 1e3f) : 0;
    def.bullet = collisionDetection != 0;
    def.allowSleep = sleepMode != kNeverSleeps;
    def.fixedRotation = FreezeRotation();
}

bool Rigidbody2D::TakeStartAsleep() {
    bool isFirstTime = isNew;
    // Cleared whatever the sleep mode is, so only the first call can return true and a body that
    // is built again later isn't put to sleep.
    isNew = false;
    return isFirstTime && sleepMode == kStartsAsleep;
}

b2MassData Rigidbody2D::ComputeMassData() const {
    b2MassData sum{0, {0, 0}, 0};
    for (auto* fixture = actor->onStage->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        b2MassData part;
        const Hull& hull = Piece::Of(fixture).hull;
        if (hull.count == 2) {  // a line or capsule, as a box
            Vector2 along = hull.points[1] - hull.points[0], middle = (hull.points[0] + hull.points[1]) / 2;
            float length = along.Length() + 2 * hull.radius;
            // The least width gives a bare line some mass. Points 1 apart with radius 0.5 make a
            // box of 2 by 1, so its mass is 2.
            float width = std::max(2 * hull.radius, 0.01f);
            part.mass = length * width;
            part.center = ToLibrary(middle);
            part.I = part.mass * ((length * length + width * width) / 12 + middle.SqrLength());
        } else {
            fixture->GetShape()->ComputeMass(&part, 1);
        }
        sum.mass += part.mass;
        sum.I += part.I;
        sum.center += part.mass * part.center;
    }
    float weight = useAutoMass && sum.mass > 0 ? sum.mass : Limited(mass, 1e-4f, 1e6f);
    if (sum.mass > 0) {
        sum.center *= 1 / sum.mass;
        // The inertia was summed for density 1 and follows the real weight: shapes of area 4 with
        // a mass of 2 keep half of it.
        sum.I *= weight / sum.mass;
    } else
        sum.I = weight / 8;  // without shapes, as if it were a disc of radius 0.5
    sum.mass = weight;
    // The library takes the inertia about the body's origin and subtracts mass times the squared
    // distance of the center; the rest must stay above 0. With weight 2 and a center 10 away, at
    // least 200.2 is given and about 0.2 remains.
    float lowestInertia =
        weight * (1.001f * sum.center.LengthSquared() + 1e-4f);  // for small shapes far from the middle
    // Written with a negation so that NaN is replaced as well.
    if (!(sum.I > lowestInertia)) sum.I = lowestInertia;
    return sum;
}

// The library can't freeze a position. So a pin holds the body, or a rail on which it can move in one direction.
void Rigidbody2D::HoldFrozen() const {
    if (!FreezesPosition()) return;
    // This is the center of mass, so the mass must be set before. Both joints leave the body free
    // to turn; fixedRotation sees to that. The library destroys them together with the body, so no
    // pointer is kept.
    b2Vec2 middle = actor->onStage->GetWorldCenter();
    if ((constraints & kPosition) == kPosition) {
        b2RevoluteJointDef pin;
        pin.Initialize(PhysicsWorld::Ground(), actor->onStage, middle);
        PhysicsWorld::Stage().CreateJoint(&pin);
    } else {
        b2WheelJointDef rail;
        // With x frozen the rail runs along y, and the other way round.
        b2Vec2 direction = constraints & kX ? b2Vec2(0, 1) : b2Vec2(1, 0);
        rail.Initialize(PhysicsWorld::Ground(), actor->onStage, middle, direction);
        PhysicsWorld::Stage().CreateJoint(&rail);
    }
}

// ---- settings

void Rigidbody2D::SetBodyType(RigidbodyType2D type) { Set(bodyType, type); }
void Rigidbody2D::SetSimulated(bool on) { Set(simulated, on); }
void Rigidbody2D::SetGravityScale(float scale) { Set(gravityScale, scale); }
void Rigidbody2D::SetDrag(float to) { Set(drag, to); }
void Rigidbody2D::SetMass(float to) { Set(mass, to); }
void Rigidbody2D::SetContinuous(bool on) { Set(collisionDetection, uint8_t(on)); }
void Rigidbody2D::SetSleepAllowed(bool on) { Set(sleepMode, on ? kStartsAwake : kNeverSleeps); }
void Rigidbody2D::SetFreezeRotation(bool on) {
    Set(constraints, uint8_t((constraints & kPosition) | (on ? kRotation : 0)));
}
void Rigidbody2D::SetFreezePosition(bool x, bool y) {
    Set(constraints, uint8_t((constraints & kRotation) | (x ? kX : 0) | (y ? kY : 0)));
}

// ---- movement

Vector2 Rigidbody2D::Velocity() const {
    return FromLibrary(actor->onStage ? actor->onStage->GetLinearVelocity() : actor->velocityOffStage);
}

float Rigidbody2D::AngularVelocity() const {
    return (actor->onStage ? actor->onStage->GetAngularVelocity() : actor->spinOffStage) * kDegrees;
}

void Rigidbody2D::SetVelocity(Vector2 velocity) {
    if (!IsNumber(this, "speed", velocity)) return;
    actor->velocityOffStage = ToLibrary(velocity);
    if (actor->onStage) actor->onStage->SetLinearVelocity(actor->velocityOffStage);
    // Setting a speed of 0 doesn't wake a sleeping body.
    if (velocity != Vector2()) actor->WakeUp();
}

void Rigidbody2D::SetAngularVelocity(float velocity) {
    if (!IsNumber(this, "spin", {velocity, 0})) return;
    actor->spinOffStage = velocity / kDegrees;
    if (actor->onStage) actor->onStage->SetAngularVelocity(actor->spinOffStage);
    if (velocity != 0) actor->WakeUp();
}

bool Rigidbody2D::IsAwake() const { return actor->isAwake && IsInPhysicsWorld(); }
void Rigidbody2D::WakeUp() { actor->WakeUp(); }

void Rigidbody2D::Sleep() {
    if (actor->onStage) actor->onStage->SetAwake(false);
    actor->isAwake = false;
    actor->velocityOffStage = {0, 0};
    actor->spinOffStage = 0;
}

void Rigidbody2D::AddForce(Vector2 force, ForceMode2D mode) {
    // Noted changes go first, since they may take the body off stage or out of the physics world.
    PhysicsWorld::Sync();
    if (!IsInPhysicsWorld() || !IsNumber(this, "force", force)) return;
    actor->WakeUp();
    if (mode == ForceMode2D::Force) {
        // Forces add up until the next step. An impulse acts at once: 6 on a mass of 2 changes the
        // speed by 3.
        actor->forceForNextStep += ToLibrary(force);
        return;
    }
    actor->EnterStage();  // because only there it has a mass
    actor->onStage->ApplyLinearImpulseToCenter(ToLibrary(force), kWakesBody);
}

void Rigidbody2D::AddTorque(float torque, ForceMode2D mode) {
    PhysicsWorld::Sync();
    if (!IsInPhysicsWorld() || !IsNumber(this, "torque", {torque, 0})) return;
    actor->WakeUp();
    if (mode == ForceMode2D::Force) {
        actor->torqueForNextStep += torque;
        return;
    }
    actor->EnterStage();
    actor->onStage->ApplyAngularImpulse(torque, kWakesBody);
}

void Rigidbody2D::MovePosition(Vector2 position) {
    PhysicsWorld::Sync();
    // The speed that covers the way in one step: 0.5 in a step of 0.02 would need 25. The spin is
    // passed on unchanged.
    SetSpeedForOneStep((position - FromLibrary(actor->place.p)) / Time::kStep, AngularVelocity());
}

void Rigidbody2D::MoveRotation(float degrees) {
    PhysicsWorld::Sync();
    SetSpeedForOneStep(Velocity(), DeltaAngle(transform->Euler().z, degrees) / Time::kStep);
}

// Gives the body these speeds for one step. After that it gets its old speeds back.
void Rigidbody2D::SetSpeedForOneStep(Vector2 velocity, float angularVelocity) {
    // Only the first call before a step saves the speeds. When MoveRotation follows MovePosition,
    // it keeps the moving speed, and the speeds from before both come back.
    if (!speedToRestore) speedToRestore = {Velocity(), AngularVelocity()};
    SetVelocity(velocity);
    SetAngularVelocity(angularVelocity);
}
