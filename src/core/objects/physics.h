#pragma once
#include "core/basics/physics_layers.h"
#include "core/game/behaviour.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/physics/rigidbody.h"

class IRequireOrderAndLayerUpdate;
class ISensitive;
class KTPlacementCollider;
struct IInput;

// Where a thing would come to rest.
struct Landing {
    Ref<KTPlacementCollider> surface;  // null: there is none
    // Whether the thing's feet are inside of the surface. A floor is an area: a thing inside of it stands there
    // already. A thing above it, or above a board, has to fall.
    bool isInside = false;
    // The height at which the thing will rest. It may be lower than the surface, because a thing falls past a surface
    // whose socket (onCollisionGo) has no room for it. 0 when nothing is below.
    float bottom = 0;
};

// The body of a draggable, with two colliders. The pointer collider is a trigger: fingers and regions find it. The
// support collider is solid, and its bottom edge is the thing's feet. Also finds what lies under the thing.
class KTPhysics : public KTBehaviour {
    COMPONENT(KTPhysics, KTBehaviour)

    // How the object searches for regions and things under it.
    enum class SweepType : uint8_t {
        PhysicsCast,       // with its pointer collider
        RaycastFromPivot,  // at its position
        RaycastFromMouse,  // at the finger
        UseCustom          // with boxSize, at its position plus boxOffset
    };

    LayerMask placementLayers;          // layers of the surfaces that carry the object
    bool dropToSuportCollider = false;  // not used, only read from content
    SweepType sweepType = SweepType::PhysicsCast;
    Vector2 boxSize, boxOffset;
    Ref<SpriteRenderer> customBounds;  // when set, the pointer collider fits only this picture

    Ref<Rigidbody2D> Body2D();
    bool Kinematic() { return Body2D()->IsKinematic(); }
    void SetKinematic(bool on);  // also sets the velocity to zero
    bool Simulated() { return Body2D()->Simulated(); }
    void SetSimulated(bool on) { Body2D()->SetSimulated(on); }
    Vector2 Velocity() { return Body2D()->Velocity(); }
    void SetVelocity(Vector2 velocity) { Body2D()->SetVelocity(velocity); }
    void AddForce(Vector2 force, ForceMode2D mode = ForceMode2D::Force) { Body2D()->AddForce(force, mode); }
    void ResetDefaultValues();  // drag and gravity

    Ref<Collider2D> DraggableCollider();
    void SetDraggableCollider(Ref<Collider2D> collider) { draggableCollider = std::move(collider); }
    Ref<Collider2D> SupportCollider();
    void SetSupportCollider(Ref<Collider2D> collider) { supportCollider = std::move(collider); }
    float SupportBottom() { return SupportCollider()->GetBounds().Min().y; }
    void SwitchOn();  // the body and both colliders
    bool IsOnGround();

    // The regions and inputs under the object. position is the finger's place, and only counts for RaycastFromMouse or
    // with forceRaycastFromPosition. radius only counts for the two raycasts.
    List<ISensitive*> GetSensitivesUnderMe(Vector2 position, bool forceRaycastFromPosition = false,
                                           float radius = 0.02f);
    Ref<ISensitive> GetSensitiveUnderMe(Object* caller, Vector2 position, bool forceRaycastFromPosition = false,
                                        float radius = 0.15f);
    List<IRequireOrderAndLayerUpdate*> IsOverIInputs(Vector2 position);  // front-most first
    Ref<IInput> IsOverIInput(Vector2 position) { return IsOverIInput(position, sweepType); }
    Ref<IInput> IsOverIInput(Vector2 position, SweepType sweepType);

    // Fit the colliders to the pictures.
    void UpdateDragCollider(bool updateWidth = true, bool updateHeight = true);
    void UpdateSupportCollider();
    void UpdateColliders() {
        UpdateDragCollider();
        UpdateSupportCollider();
    }

    // The nearest surface below both ends of the object's feet, seen from offset above its place. Colliders in ignore
    // don't count. From now on, the object's body passes the surfaces that don't stop it.
    Landing PlacementHit(float offset = 0, const List<Ref<Collider2D>>& ignore = {}, CastHits hits = CastHits::All);
    // The same for a thing that falls. The surface that stops it is solid again, even if its body passed it before.
    Landing PrepareFall(float offset = 0, const List<Ref<Collider2D>>& ignore = {}, CastHits hits = CastHits::All);
    // A point near the middle of the support collider, by which things on the floor are sorted. It isn't the lowest
    // one: see SupportBottom.
    Vector3 getLowestPoint();

    void Start() override;

  protected:
    void Prepare() override;

  private:
    List<RaycastHit2D> Sweep(Vector2 position, SweepType type, float radius);
    List<IRequireOrderAndLayerUpdate*> InputsUnder(Vector2 position, SweepType type);
    bool IsMine(const Collider2D* collider) const;
    void IgnoreColliders();
    List<Landing> SurfacesUnder(float offset, const List<Ref<Collider2D>>& ignore, CastHits hits);
    Landing FindSurfaceUnder(float offset, const List<GameObject*>& ignoredObjects, CastHits hits);

    Ref<Rigidbody2D> body2D;
    Ref<Collider2D> draggableCollider, supportCollider;
    uint32_t ignoredLayers = 0;  // bits of the layers that weren't in placementLayers at the start
};
