#include "engine/physics/rigidbody.h"

#include "engine/physics/world.h"
#include "engine/scene/frame.h"

DESCRIBE(Rigidbody2D, bodyType, sharedMaterial, simulated, useAutoMass, mass, drag, angularDrag, gravityScale,
         collisionDetection, sleepMode, interpolation, constraints);

// The physics library ends the process when it is given NaN or infinity.
static bool IsNumber(const Rigidbody2D* body, const char* what, Vector2 value) {
    if (IsNumber(value)) return true;
    LogErrorOnce(body->Describe() + " was given a " + what + " that is no number");
    return false;
}

Rigidbody2D::Rigidbody2D() : actor(new Actor(this)) {}
Rigidbody2D::~Rigidbody2D() = default;

void Rigidbody2D::OnDestroy() {
    actor->Disband();
    PhysicsWorld::NoteBelow(gameObject);  // the colliders look for another body
}

void Rigidbody2D::OnMoved() {
    if (gameObject != PhysicsWorld::movedByBody) PhysicsWorld::Note(this);
}

void Rigidbody2D::OnDisable() {
    Changed();
    actor->Leave();
    actor->velocity = {0, 0};
    actor->spin = 0;
}

void Rigidbody2D::Changed() {
    changed = true;
    PhysicsWorld::Note(this);
}

float Rigidbody2D::Lag() const {
    Vector2 right = transform->Right();
    b2Rot is = actor->place.q;
    return std::atan2(is.c * right.y - is.s * right.x, is.c * right.x + is.s * right.y);
}

void Rigidbody2D::Refresh() {
    if (changed) {
        actor->isFixed = bodyType == RigidbodyType2D::Static;
        if (actor->isFixed != std::exchange(wasFixed, actor->isFixed) ||
            IsThere() != std::exchange(wasThere, IsThere()))
            PhysicsWorld::NoteBelow(gameObject);
        actor->Leave();
        if (actor->isFixed) {
            actor->velocity = {0, 0};
            actor->spin = 0;
        }
        actor->Rouse();
        changed = false;
    }
    Vector2 to = transform->Position();
    if (!IsNumber(this, "place", to)) return;
    float lag = Lag(), slack = 1e-4f + 1e-6f * (std::abs(to.x) + std::abs(to.y));  // the error of rounding
    if (Distance(to, FromLibrary(actor->place.p)) > slack || std::abs(lag) > 1e-4f)
        actor->PutAt(to, actor->angle + lag);
}

// Whether things below keep their shape when they turn: nothing above is mirrored or scaled unevenly.
static bool KeepsShapes(const Transform* above) {
    for (; above; above = above->Parent())
        if (auto scale = above->LocalScale(); scale.x != scale.y || scale.x <= 0) return false;
    return true;
}

void Rigidbody2D::Follow() {
    b2Body* led = actor->onStage;
    if (std::exchange(guided, false)) {
        led->SetLinearVelocity(ToLibrary(velocityBefore));
        led->SetAngularVelocity(angularVelocityBefore / kDegrees);
    }
    if (!std::isfinite(led->GetAngle()) || !(led->GetPosition().Length() < 1e6f)) {
        LogError(Describe() + " flew out of the world and is left where it was");
        SetSimulated(false);
        return;
    }
    bool turned = led->GetAngle() != actor->angle;
    if (led->GetPosition() == actor->place.p && !turned) return;
    actor->place = led->GetTransform();
    actor->angle = led->GetAngle();
    actor->Spread();
    Vector2 to = FromLibrary(actor->place.p);
    PhysicsWorld::movedByBody = KeepsShapes(transform->Parent()) ? gameObject : nullptr;
    transform->SetPosition({to.x, to.y, transform->Position().z});
    if (turned) transform->SetRotation(Quaternion::About({0, 0, 1}, -Lag() * kDegrees) * transform->Rotation());
    transform->ToWorld();  // always read it: otherwise the next move isn't reported
    PhysicsWorld::movedByBody = nullptr;
}

// Limits a setting to what the library can bear.
static float Sound(float value, float least, float most) {
    return Clamp(std::isfinite(value) ? value : 0, least, most);
}

void Rigidbody2D::Define(b2BodyDef& def) const {
    bool isDynamic = bodyType == RigidbodyType2D::Dynamic;
    def.type = actor->isFixed ? b2_staticBody : b2_dynamicBody;
    def.linearDamping = isDynamic ? Sound(drag, 0, 1e6f) : 0;
    def.angularDamping = isDynamic ? Sound(angularDrag, 0, 1e6f) : 0;
    def.gravityScale = isDynamic ? Sound(gravityScale, -1e3f, 1e3f) : 0;
    def.bullet = collisionDetection != 0;
    def.allowSleep = sleepMode != 0;
    def.fixedRotation = FreezeRotation();
}

b2MassData Rigidbody2D::Weight() const {
    b2MassData sum{0, {0, 0}, 0};
    for (auto* fixture = actor->onStage->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        b2MassData part;
        const Hull& hull = Piece::Of(fixture).hull;
        if (hull.count == 2) {  // a line or capsule, as a box
            Vector2 along = hull.points[1] - hull.points[0], middle = (hull.points[0] + hull.points[1]) / 2;
            float length = along.Length() + 2 * hull.radius;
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
    float weight = useAutoMass && sum.mass > 0 ? sum.mass : Sound(mass, 1e-4f, 1e6f);
    if (sum.mass > 0) {
        sum.center *= 1 / sum.mass;
        sum.I *= weight / sum.mass;
    } else
        sum.I = weight / 8;  // without shapes, as if it were a disc of radius 0.5
    sum.mass = weight;
    float least = weight * (1.001f * sum.center.LengthSquared() + 1e-4f);  // for small shapes far from the middle
    if (!(sum.I > least)) sum.I = least;
    return sum;
}

// The library can't freeze a position. So a pin holds the body, or a rail on which it can move in one direction.
void Rigidbody2D::HoldFrozen() const {
    if (!FreezesPosition()) return;
    b2Vec2 middle = actor->onStage->GetWorldCenter();
    if ((constraints & 3) == 3) {
        b2RevoluteJointDef pin;
        pin.Initialize(PhysicsWorld::Ground(), actor->onStage, middle);
        PhysicsWorld::Stage().CreateJoint(&pin);
    } else {
        b2WheelJointDef rail;
        rail.Initialize(PhysicsWorld::Ground(), actor->onStage, middle, constraints & 1 ? b2Vec2(0, 1) : b2Vec2(1, 0));
        PhysicsWorld::Stage().CreateJoint(&rail);
    }
}

// ------------------------------------------------------------------------------------------------------- settings

void Rigidbody2D::SetBodyType(RigidbodyType2D type) { Set(bodyType, type); }
void Rigidbody2D::SetSimulated(bool on) { Set(simulated, on); }
void Rigidbody2D::SetGravityScale(float scale) { Set(gravityScale, scale); }
void Rigidbody2D::SetDrag(float to) { Set(drag, to); }
void Rigidbody2D::SetMass(float to) { Set(mass, to); }
void Rigidbody2D::SetContinuous(bool on) { Set(collisionDetection, uint8_t(on)); }
void Rigidbody2D::SetSleepAllowed(bool on) { Set(sleepMode, uint8_t(on)); }
void Rigidbody2D::SetFreezeRotation(bool on) { Set(constraints, uint8_t((constraints & 3) | on << 2)); }
void Rigidbody2D::SetFreezePosition(bool x, bool y) { Set(constraints, uint8_t((constraints & 4) | x | y << 1)); }

// ------------------------------------------------------------------------------------------------------- movement

Vector2 Rigidbody2D::Velocity() const {
    return FromLibrary(actor->onStage ? actor->onStage->GetLinearVelocity() : actor->velocity);
}

float Rigidbody2D::AngularVelocity() const {
    return (actor->onStage ? actor->onStage->GetAngularVelocity() : actor->spin) * kDegrees;
}

void Rigidbody2D::SetVelocity(Vector2 velocity) {
    if (!IsNumber(this, "speed", velocity)) return;
    actor->velocity = ToLibrary(velocity);
    if (actor->onStage) actor->onStage->SetLinearVelocity(actor->velocity);
    if (velocity != Vector2()) actor->Rouse();
}

void Rigidbody2D::SetAngularVelocity(float velocity) {
    if (!IsNumber(this, "spin", {velocity, 0})) return;
    actor->spin = velocity / kDegrees;
    if (actor->onStage) actor->onStage->SetAngularVelocity(actor->spin);
    if (velocity != 0) actor->Rouse();
}

bool Rigidbody2D::IsAwake() const { return actor->awake && IsThere(); }
void Rigidbody2D::WakeUp() { actor->Rouse(); }

void Rigidbody2D::Sleep() {
    if (actor->onStage) actor->onStage->SetAwake(false);
    actor->awake = false;
    actor->velocity = {0, 0};
    actor->spin = 0;
}

void Rigidbody2D::AddForce(Vector2 force, ForceMode2D mode) {
    PhysicsWorld::Sync();
    if (!IsThere() || !IsNumber(this, "force", force)) return;
    actor->Rouse();
    if (mode == ForceMode2D::Force) {
        actor->force += ToLibrary(force);
        return;
    }
    actor->Enter();  // because only there it has a mass
    actor->onStage->ApplyLinearImpulseToCenter(ToLibrary(force), true);
}

void Rigidbody2D::AddTorque(float torque, ForceMode2D mode) {
    PhysicsWorld::Sync();
    if (!IsThere() || !IsNumber(this, "torque", {torque, 0})) return;
    actor->Rouse();
    if (mode == ForceMode2D::Force) {
        actor->torque += torque;
        return;
    }
    actor->Enter();
    actor->onStage->ApplyAngularImpulse(torque, true);
}

void Rigidbody2D::MovePosition(Vector2 to) {
    PhysicsWorld::Sync();
    Guide((to - FromLibrary(actor->place.p)) / Time::kStep, AngularVelocity());
}

void Rigidbody2D::MoveRotation(float degrees) {
    PhysicsWorld::Sync();
    Guide(Velocity(), DeltaAngle(transform->Euler().z, degrees) / Time::kStep);
}

// Gives the body these speeds for one step. After that it gets its old speeds back.
void Rigidbody2D::Guide(Vector2 velocity, float angularVelocity) {
    if (!std::exchange(guided, true)) {
        velocityBefore = Velocity();
        angularVelocityBefore = AngularVelocity();
    }
    SetVelocity(velocity);
    SetAngularVelocity(angularVelocity);
}
