#pragma once
#include "core/objects/behaviour.h"
#include "engine/draw/renderer.h"
#include "engine/physics/rigidbody.h"

class IRequireOrderAndLayerUpdate;
class ISensitive;
class KTPlacementCollider;
struct IInput;

// The physics layers that the game knows by name.
namespace PhysicsLayer {
inline int L_INTERACTIVE() { return Layers::Number("L_INTERACTIVE"); }
inline int L_FLOOR() { return Layers::Number("L_FLOOR"); }
inline int L_FLOOR_CHARACTER() { return Layers::Number("L_FLOOR_CHARACTER"); }
inline int L_NON_FLOOR() { return Layers::Number("L_NON_FLOOR"); }
inline int L_SOCKET() { return Layers::Number("L_SOCKET"); }
inline int L_SHELF() { return Layers::Number("L_SHELF"); }
inline int L_DRIVABLE_ZONE() { return Layers::Number("L_DRIVABLE_ZONE"); }
}  // namespace PhysicsLayer

// The body of a draggable, with its two colliders: the pointer collider, a trigger that fingers and regions find, and
// the support collider, solid, whose bottom edge is the feet. Answers what lies under the object.
class KTPhysics : public KTBehaviour {
    COMPONENT(KTPhysics, KTBehaviour)

    // How the object looks for what lies under it.
    enum class SweepType : uint8_t {
        PhysicsCast,       // with its pointer collider
        RaycastFromPivot,  // at its position
        RaycastFromMouse,  // at the finger
        UseCustom          // with boxSize, at its position plus boxOffset
    };

    LayerMask placementLayers;  // of the surfaces that carry the object
    bool dropToSuportCollider = false;
    SweepType sweepType = SweepType::PhysicsCast;
    Vector2 boxSize, boxOffset;
    Ref<SpriteRenderer> customBounds;  // the pointer collider fits this picture instead of all

    Ref<Rigidbody2D> Body2D();
    bool Kinematic() { return Body2D()->IsKinematic(); }
    void SetKinematic(bool on);  // stops it, too
    bool Simulated() { return Body2D()->Simulated(); }
    void SetSimulated(bool on) { Body2D()->SetSimulated(on); }
    Vector2 Velocity() { return Body2D()->Velocity(); }
    void SetVelocity(Vector2 velocity) { Body2D()->SetVelocity(velocity); }
    void AddForce(Vector2 force, ForceMode2D mode = ForceMode2D::Force) { Body2D()->AddForce(force, mode); }
    void ResetDefaultValues();  // drag and gravity

    Ref<Collider2D> DraggableCollider();
    void SetDraggableCollider(Ref<Collider2D> collider) { draggableCollider2D = std::move(collider); }
    Ref<Collider2D> SupportCollider();
    void SetSupportCollider(Ref<Collider2D> collider) { supportCollider2D = std::move(collider); }
    float SupportBottom() { return SupportCollider()->GetBounds().Min().y; }
    void SwitchOn();  // the body and both colliders
    bool IsOnGround();

    // Regions and pointer objects under the object, seen from position if the sweep type asks for it.
    std::vector<ISensitive*> GetSensitivesUnderMe(Vector2 position, bool forceRaycastFromPosition = false,
                                                  float radius = 0.02f);
    Ref<ISensitive> GetSensitiveUnderMe(Object* caller, Vector2 position, bool forceRaycastFromPosition = false,
                                        float radius = 0.15f);
    std::vector<IRequireOrderAndLayerUpdate*> IsOverIInputs(Vector2 position);  // front-most first
    Ref<IInput> IsOverIInput(Vector2 position) { return IsOverIInput(position, sweepType); }
    Ref<IInput> IsOverIInput(Vector2 position, SweepType sweepType);

    // Fit the colliders to the pictures.
    void UpdateDragCollider(bool updateWidth = true, bool updateHeight = true);
    void UpdateSupportCollider();

    // The surface that would carry the object if it fell from offset above where it is; both ends of its bottom must
    // find one. The colliders to ignore are looked through.
    Ref<KTPlacementCollider> PlacementHit(float offset = 0, const std::vector<Ref<Collider2D>>& ignore = {});
    float LastBottomPoint() const { return lastBottomPoint; }  // where the last placement found it, 0 when nowhere
    Vector3 getLowestPoint();

    void Start() override;

  protected:
    void Prepare() override;

  private:
    std::vector<RaycastHit2D> Sweep(Vector2 position, SweepType type, float radius);
    std::vector<IRequireOrderAndLayerUpdate*> InputsUnder(Vector2 position, SweepType type);
    bool IsMine(const Collider2D* collider) const;
    void IgnoreColliders();
    Ref<KTPlacementCollider> SurfaceBelow(float offset, const std::vector<GameObject*>& through);

    Ref<Rigidbody2D> body2D;
    Ref<Collider2D> draggableCollider2D, supportCollider2D;
    uint32_t ignoredLayers = 0;  // those outside placementLayers, since the object was created
    float lastBottomPoint = 0;
};
ENUM(KTPhysics::SweepType, PhysicsCast, RaycastFromPivot, RaycastFromMouse, UseCustom)
