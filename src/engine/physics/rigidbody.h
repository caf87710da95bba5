#pragma once
#include "engine/physics/colliders.h"

enum class RigidbodyType2D : uint8_t { Dynamic, Kinematic, Static };
ENUM(RigidbodyType2D, Dynamic, Kinematic, Static)
enum class ForceMode2D { Force, Impulse };
class b2Body;

// Gives its object, and the colliders on it and below, weight and speed. The body moves the transform, and a moved
// transform moves the body.
class Rigidbody2D : public Component {
    COMPONENT(Rigidbody2D, Component)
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
    float Mass() const { return mass; }
    void SetMass(float mass);
    bool FreezeRotation() const { return constraints & 4; }
    void SetFreezeRotation(bool on);
    void SetContinuous(bool on);                                        // fast and small: never passes through
    Ref<PhysicsMaterial2D> Material() const { return sharedMaterial; }  // of colliders that have none
    bool IsAwake() const;
    void WakeUp();
    void Sleep();

    void AddForce(Vector2 force, ForceMode2D mode = ForceMode2D::Force);
    void AddTorque(float torque, ForceMode2D mode = ForceMode2D::Force);
    void MovePosition(Vector2 position);
    void MoveRotation(float degrees);

    void OnEnable() override { Changed(); }
    void OnDisable() override;
    void OnDestroy() override;
    void OnMoved() override;
    void OnFieldsRead() override { Changed(); }

    // For the folder's own use.
    b2Body* Real() const;       // the library's body, true to all that was set and moved
    void Lead();                // the library's body goes where the object was put
    void Follow();              // the object goes where the library's body went in this step
    void Weigh();               // after its colliders changed
    b2Body* library = nullptr;  // the library's body, as it was when it was last looked at
    bool noted = false, unweighed = false;

  private:
    void Changed();
    void Configure();
    float Lag() const;  // how far the object is turned from the library's body, in radians
    void Guide(Vector2 velocity, float angularVelocity);

    bool changed = true, guided = false;
    RigidbodyType2D applied = RigidbodyType2D::Dynamic;
    Vector2 position, velocityBefore;  // as the library and the transform last agreed; before it was guided
    float angle = 0, angularVelocityBefore = 0;

    RigidbodyType2D bodyType = RigidbodyType2D::Dynamic;
    Ref<PhysicsMaterial2D> sharedMaterial;
    bool simulated = true, useAutoMass = false;
    float mass = 1, drag = 0, angularDrag = 0.05f, gravityScale = 1;
    uint8_t collisionDetection = 0, sleepMode = 1, interpolation = 0, constraints = 0;
};
