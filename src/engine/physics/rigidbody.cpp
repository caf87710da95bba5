#include "engine/physics/rigidbody.h"

#include "engine/physics/world.h"
#include "engine/scene/frame.h"

DESCRIBE(Rigidbody2D, bodyType, sharedMaterial, simulated, useAutoMass, mass, drag, angularDrag, gravityScale,
         collisionDetection, sleepMode, interpolation, constraints);

Rigidbody2D::~Rigidbody2D() {
    if (library) PhysicsWorld::Library().DestroyBody(library);
}

void Rigidbody2D::OnDestroy() {
    gameObject->EachBelow<Collider2D>(Inactive::Include, [this](Collider2D* collider) {
        auto& form = *collider->form;
        if (form.body != this) return false;
        form.Drop();
        form.body = nullptr;
        PhysicsWorld::Note(collider);
        return false;
    });
    if (library) PhysicsWorld::Library().DestroyBody(std::exchange(library, nullptr));
}

void Rigidbody2D::OnDisable() {
    Changed();
    if (!library) return;
    library->SetLinearVelocity({0, 0});
    library->SetAngularVelocity(0);
}

void Rigidbody2D::OnMoved() { PhysicsWorld::Note(this); }

void Rigidbody2D::Changed() {
    changed = true;
    if (library || ActiveAndEnabled()) PhysicsWorld::Note(this);
}

b2Body* Rigidbody2D::Real() const {
    PhysicsWorld::Sync();
    if (!library) const_cast<Rigidbody2D*>(this)->Lead();
    return library;
}

void Rigidbody2D::Configure() {
    changed = false;
    bool isNew = !library;
    if (isNew) {
        b2BodyDef def;
        def.userData.pointer = reinterpret_cast<uintptr_t>(this);
        def.awake = sleepMode != 2;
        library = PhysicsWorld::Library().CreateBody(&def);
        PhysicsWorld::NoteBelow(gameObject);
    }
    bool isDynamic = bodyType == RigidbodyType2D::Dynamic, isThere = simulated && IsAlive() && ActiveAndEnabled();
    if (bodyType != applied || isThere != library->IsEnabled()) {
        if (bodyType == RigidbodyType2D::Static || applied == RigidbodyType2D::Static)
            PhysicsWorld::NoteBelow(gameObject);
        applied = bodyType;
        library->SetEnabled(isThere);
        for (auto* fixture = library->GetFixtureList(); fixture; fixture = fixture->GetNext()) fixture->Refilter();
        library->SetTransform(library->GetPosition(), library->GetAngle());  // new contacts count in the next step
        PhysicsWorld::Rouse(library);
    }
    library->SetType(bodyType == RigidbodyType2D::Static ? b2_staticBody : b2_dynamicBody);
    library->SetLinearDamping(isDynamic ? drag : 0);
    library->SetAngularDamping(isDynamic ? angularDrag : 0);
    if (float gravity = isDynamic ? gravityScale : 0; gravity != library->GetGravityScale()) {
        library->SetGravityScale(gravity);
        PhysicsWorld::Rouse(library);
    }
    library->SetBullet(collisionDetection != 0);
    library->SetSleepingAllowed(sleepMode != 0);
    library->SetFixedRotation(FreezeRotation());
    PhysicsWorld::Weigh(this);
}

float Rigidbody2D::Lag() const {
    Vector2 right = transform->Right();
    b2Rot is = library->GetTransform().q;
    return std::atan2(is.c * right.y - is.s * right.x, is.c * right.x + is.s * right.y);
}

void Rigidbody2D::Lead() {
    if (changed) Configure();
    Vector2 to = transform->Position();
    float lag = Lag(), slack = 1e-4f + 1e-6f * (std::abs(to.x) + std::abs(to.y));  // what rounding makes of a place
    if (Distance(to, FromLibrary(library->GetPosition())) <= slack && std::abs(lag) <= 1e-4f) return;
    position = to, angle = library->GetAngle() + lag;
    library->SetTransform(ToLibrary(position), angle);
    PhysicsWorld::Rouse(library);
}

void Rigidbody2D::Follow() {
    if (std::exchange(guided, false)) {
        library->SetLinearVelocity(ToLibrary(velocityBefore));
        library->SetAngularVelocity(angularVelocityBefore);
    }
    Vector2 to = FromLibrary(library->GetPosition());
    bool turned = library->GetAngle() != angle;
    if (to == position && !turned) return;
    position = to, angle = library->GetAngle();
    transform->SetPosition({to.x, to.y, transform->Position().z});
    if (turned) transform->SetRotation(Quaternion::About({0, 0, 1}, -Lag() * kDegrees) * transform->Rotation());
}

void Rigidbody2D::Weigh() {
    unweighed = false;
    if (!library) return;
    if (bodyType != RigidbodyType2D::Dynamic) return library->ResetMassData();
    b2MassData sum{0, {0, 0}, 0};
    for (auto* fixture = library->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        b2MassData part;
        const Hull& hull = Piece::Of(fixture).hull;
        if (hull.count == 2) {  // a line or capsule, as a box
            Vector2 along = hull.points[1] - hull.points[0], middle = (hull.points[0] + hull.points[1]) / 2;
            float length = along.Length() + 2 * hull.radius, width = std::max(2 * hull.radius, 0.01f);
            part.mass = length * width, part.center = ToLibrary(middle);
            part.I = part.mass * ((length * length + width * width) / 12 + middle.SqrLength());
        } else {
            fixture->GetShape()->ComputeMass(&part, 1);
        }
        sum.mass += part.mass, sum.I += part.I, sum.center += part.mass * part.center;
    }
    float weight = useAutoMass && sum.mass > 0 ? sum.mass : std::max(mass, 1e-4f);
    if (sum.mass > 0)
        sum.center *= 1 / sum.mass, sum.I *= weight / sum.mass;
    else
        sum.I = weight / 8;  // nothing to go by: a disc of radius 0.5
    sum.mass = weight;
    library->SetMassData(&sum);
}

// ------------------------------------------------------------------------------------------------------- settings

void Rigidbody2D::SetBodyType(RigidbodyType2D type) { bodyType = type, Changed(); }
void Rigidbody2D::SetSimulated(bool on) { simulated = on, Changed(); }
void Rigidbody2D::SetGravityScale(float scale) { gravityScale = scale, Changed(); }
void Rigidbody2D::SetDrag(float to) { drag = to, Changed(); }
void Rigidbody2D::SetMass(float to) { mass = to, Changed(); }
void Rigidbody2D::SetFreezeRotation(bool on) { constraints = on ? constraints | 4 : constraints & ~4, Changed(); }
void Rigidbody2D::SetContinuous(bool on) { collisionDetection = on, Changed(); }

// ------------------------------------------------------------------------------------------------------- movement

Vector2 Rigidbody2D::Velocity() const { return FromLibrary(Real()->GetLinearVelocity()); }
float Rigidbody2D::AngularVelocity() const { return Real()->GetAngularVelocity() * kDegrees; }
bool Rigidbody2D::IsAwake() const { return Real()->IsAwake() && library->IsEnabled(); }
void Rigidbody2D::WakeUp() { PhysicsWorld::Rouse(Real()); }
void Rigidbody2D::Sleep() { Real()->SetAwake(false); }

void Rigidbody2D::SetVelocity(Vector2 velocity) {
    Real()->SetLinearVelocity(ToLibrary(velocity));
    PhysicsWorld::Disturb();
}

void Rigidbody2D::SetAngularVelocity(float velocity) {
    Real()->SetAngularVelocity(velocity / kDegrees);
    PhysicsWorld::Disturb();
}

void Rigidbody2D::AddForce(Vector2 force, ForceMode2D mode) {
    if (mode == ForceMode2D::Force)
        Real()->ApplyForceToCenter(ToLibrary(force), true);
    else
        Real()->ApplyLinearImpulseToCenter(ToLibrary(force), true);
    PhysicsWorld::Disturb();
}

void Rigidbody2D::AddTorque(float torque, ForceMode2D mode) {
    if (mode == ForceMode2D::Force)
        Real()->ApplyTorque(torque, true);
    else
        Real()->ApplyAngularImpulse(torque, true);
    PhysicsWorld::Disturb();
}

void Rigidbody2D::MovePosition(Vector2 to) {
    Guide((to - FromLibrary(Real()->GetPosition())) / Time::kStep, library->GetAngularVelocity());
}

void Rigidbody2D::MoveRotation(float degrees) {
    float turn = DeltaAngle(transform->Euler().z, degrees) / kDegrees;
    Guide(FromLibrary(Real()->GetLinearVelocity()), turn / Time::kStep);
}

// Moves that fast for one step, then as before.
void Rigidbody2D::Guide(Vector2 velocity, float angularVelocity) {
    if (!std::exchange(guided, true)) {
        velocityBefore = FromLibrary(library->GetLinearVelocity());
        angularVelocityBefore = library->GetAngularVelocity();
    }
    library->SetLinearVelocity(ToLibrary(velocity));
    library->SetAngularVelocity(angularVelocity);
    PhysicsWorld::Disturb();
}
