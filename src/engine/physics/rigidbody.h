#pragma once
#include <optional>

#include "engine/physics/colliders.h"

enum class RigidbodyType2D : uint8_t { Dynamic, Kinematic, Static };
enum class ForceMode2D { Force, Impulse };
struct b2BodyDef;
struct b2MassData;
struct Actor;

// Gives its object, and the colliders on it and below, weight and speed. The body moves the transform, and a moved
// transform moves the body.
class Rigidbody2D : public Component {
    COMPONENT(Rigidbody2D, Component)
    Rigidbody2D();
    ~Rigidbody2D() override;

    RigidbodyType2D BodyType() const { return bodyType; }
    void SetBodyType(RigidbodyType2D type);
    bool IsKinematic() const { return bodyType == RigidbodyType2D::Kinematic; }
    void SetKinematic(bool on) { SetBodyType(on ? RigidbodyType2D::Kinematic : RigidbodyType2D::Dynamic); }
    bool Simulated() const { return simulated; }
    void SetSimulated(bool on);  // off: it hangs still and nothing finds or touches its colliders

    Vector2 Velocity() const;
    void SetVelocity(Vector2 velocity);
    float AngularVelocity() const;  // degrees a second
    void SetAngularVelocity(float velocity);
    float GravityScale() const { return gravityScale; }
    void SetGravityScale(float scale);
    float Drag() const { return drag; }
    void SetDrag(float drag);
    void SetMass(float mass);
    bool FreezeRotation() const { return constraints & kRotation; }
    void SetFreezeRotation(bool on);
    bool FreezesPosition() const { return constraints & kPosition; }
    void SetFreezePosition(bool x, bool y);
    void SetContinuous(bool on);  // on: fast, small things pass through nothing
    Ref<PhysicsMaterial2D> GetMaterial() const { return sharedMaterial; }  // for colliders that have none
    void SetSleepAllowed(bool on);  // off: it is looked at in every step, even at rest
    bool IsAwake() const;
    void WakeUp();
    void Sleep();

    void AddForce(Vector2 force, ForceMode2D mode = ForceMode2D::Force);
    void AddTorque(float torque, ForceMode2D mode = ForceMode2D::Force);
    // Moves the body there within the next step, but at most by 2 units. It pushes what is in the way.
    void MovePosition(Vector2 position);
    void MoveRotation(float degrees);

    void OnEnable() override { Changed(); }
    void OnDisable() override;
    void OnDestroy() override;
    void OnMoved() override;
    void OnFieldsRead() override { Changed(); }

    const std::unique_ptr<Actor> actor;  // its part in the world of physics, which world.h explains

  private:
    friend struct Actor;
    friend class Collider2D;
    friend struct PhysicsWorld;
    bool IsInPhysicsWorld() const { return simulated && IsAlive() && ActiveAndEnabled(); }
    void Refresh();                          // after code has changed or moved it
    void MoveObject();                       // moves the object to where physics has moved the body
    void FillBodyDef(b2BodyDef& def) const;  // for the stage
    b2MassData ComputeMassData() const;
    void HoldFrozen() const;
    bool TakeStartAsleep();  // only the first answer, when it enters the stage, can be yes
    void Changed();
    template <class T>
    void Set(T& setting, T to) {
        if (setting != to) {
            setting = to;
            Changed();
        }
    }

    float TurnFromBody() const;  // how far the object is turned from its place on stage, in radians
    void SetSpeedForOneStep(Vector2 velocity, float angularVelocity);

    bool awaitsRefresh = false;  // by PhysicsWorld
    bool isNew = true, changed = true;
    bool wasInPhysicsWorld = false, wasFixed = false;
    struct Speed {
        Vector2 velocity;
        float angular;
    };
    std::optional<Speed> speedToRestore;  // after SetSpeedForOneStep; empty: it keeps its speed

    // The bits of constraints, and the values of sleepMode.
    static constexpr uint8_t kX = 1, kY = 2, kPosition = kX | kY, kRotation = 4;
    static constexpr uint8_t kNeverSleeps = 0, kStartsAwake = 1, kStartsAsleep = 2;

    RigidbodyType2D bodyType = RigidbodyType2D::Dynamic;
    Ref<PhysicsMaterial2D> sharedMaterial;
    bool simulated = true, useAutoMass = false;
    float mass = 1, drag = 0, angularDrag = 0.05f, gravityScale = 1;
    uint8_t collisionDetection = 0, sleepMode = kStartsAwake, interpolation = 0, constraints = 0;
};
