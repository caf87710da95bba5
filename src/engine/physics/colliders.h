#pragma once
#include "engine/physics/physics.h"
#include "engine/scene/asset.h"

class PhysicsMaterial2D : public Asset {
    ASSET(PhysicsMaterial2D, Asset)
    float bounciness = 0, friction = 0.4f;
};

// A shape that others touch. It belongs to the nearest body on its object or above; without one it stands still.
class Collider2D : public Component {
    COMPONENT(Collider2D, Component)

    bool IsTrigger() const { return isTrigger; }
    void SetTrigger(bool on);
    Vector2 Offset() const { return offset; }
    void SetOffset(Vector2 offset);
    Ref<PhysicsMaterial2D> Material() const { return sharedMaterial; }
    void SetMaterial(Ref<PhysicsMaterial2D> material);

    Ref<Rigidbody2D> Body() const;
    Bounds GetBounds() const;  // of the world; valid also while switched off
    bool Contains(Vector2 point) const;
    bool IsTouching(const Collider2D* other) const;
    bool IsTouchingLayers(LayerMask mask = LayerMask::All()) const;
    ColliderDistance2D DistanceTo(const Collider2D* other) const;

  protected:
    bool isTrigger = false, usedByEffector = false, usedByComposite = false, autoTiling = false;
    Vector2 offset;
    Ref<PhysicsMaterial2D> sharedMaterial;
};

class BoxCollider2D : public Collider2D {
    COMPONENT(BoxCollider2D, Collider2D)
    Vector2 Size() const { return size; }
    void SetSize(Vector2 size);
    float EdgeRadius() const { return edgeRadius; }
    void SetEdgeRadius(float radius);

  private:
    Vector2 size{1, 1};
    float edgeRadius = 0;
};

class CircleCollider2D : public Collider2D {
    COMPONENT(CircleCollider2D, Collider2D)
    float Radius() const { return radius; }
    void SetRadius(float radius);

  private:
    float radius = 0.5f;
};

enum class CapsuleDirection2D { Vertical, Horizontal };
ENUM(CapsuleDirection2D, Vertical, Horizontal)

class CapsuleCollider2D : public Collider2D {
    COMPONENT(CapsuleCollider2D, Collider2D)
    Vector2 Size() const { return size; }
    void SetSize(Vector2 size);
    CapsuleDirection2D Direction() const { return direction; }
    void SetDirection(CapsuleDirection2D direction);

  private:
    Vector2 size{1, 2};
    CapsuleDirection2D direction = CapsuleDirection2D::Vertical;
};

// An open line.
class EdgeCollider2D : public Collider2D {
    COMPONENT(EdgeCollider2D, Collider2D)
    const std::vector<Vector2>& Points() const { return points; }
    void SetPoints(std::vector<Vector2> points);
    float EdgeRadius() const { return edgeRadius; }
    void SetEdgeRadius(float radius);

  private:
    std::vector<Vector2> points{{-0.5f, 0}, {0.5f, 0}};
    float edgeRadius = 0;
};

// A filled outline of any number of points, hollows allowed.
class PolygonCollider2D : public Collider2D {
    COMPONENT(PolygonCollider2D, Collider2D)
    const std::vector<Vector2>& Points() const { return points; }
    void SetPoints(std::vector<Vector2> points);

  private:
    std::vector<Vector2> points{{0, 0.5f}, {-0.5f, -0.5f}, {0.5f, -0.5f}};
};
