#pragma once
#include "engine/physics/physics.h"
#include "engine/scene/asset.h"

struct Hull;

class PhysicsMaterial2D : public Asset {
    ASSET(PhysicsMaterial2D, Asset)
    float bounciness = 0, friction = 0.4f;
};

// The shape of a thing that others touch. It moves with the nearest body on its object or above. Without one it is
// fixed.
class Collider2D : public Component {
    COMPONENT(Collider2D, Component)
    Collider2D();
    ~Collider2D() override;

    bool IsTrigger() const { return isTrigger; }
    void SetTrigger(bool on);
    bool UsedByEffector() const { return usedByEffector; }
    void SetUsedByEffector(bool on) { usedByEffector = on; }
    Vector2 Offset() const { return offset; }
    void SetOffset(Vector2 offset);
    Ref<PhysicsMaterial2D> GetMaterial() const { return sharedMaterial; }
    void SetMaterial(Ref<PhysicsMaterial2D> material);

    // Nothing touches a locked collider, even if it is enabled. Each Lock needs its own Unlock. Never saved.
    void Lock();
    void Unlock();
    bool IsLocked() const { return locks; }

    Ref<Rigidbody2D> Body() const;
    Bounds GetBounds() const;  // in the world, flat at z = 0; also valid while it is disabled
    bool Contains(Vector2 point) const;
    // Whether they touched in the last physics step.
    bool IsTouching(const Collider2D* other) const;
    bool IsTouching(const ContactFilter2D& filter) const;
    bool IsTouchingLayers(LayerMask mask = LayerMask::All()) const;
    ColliderDistance2D DistanceTo(const Collider2D* other) const;

    void OnEnable() override;
    void OnDisable() override;
    void OnMoved() override;
    void OnLayerChanged() override;
    void OnFieldsRead() override { Changed(); }

    struct PhysicsState;
    const std::unique_ptr<PhysicsState> state;  // its part in the world of physics, which world.h explains

  protected:
    virtual std::vector<Hull> Shape() const = 0;  // in the object's own space, without the offset
    void Changed();                               // call it when a setting has changed that state depends on
    template <class T>
    void Set(T& setting, T to) {
        if (setting != to) {
            setting = std::move(to);
            Changed();
        }
    }

    bool isTrigger = false, usedByEffector = false, usedByComposite = false, autoTiling = false;
    Vector2 offset;
    Ref<PhysicsMaterial2D> sharedMaterial;

  private:
    int locks = 0;
};

// A box. When it awakes, a side of length 0 gets the length and place of the sprites on its object and below.
class BoxCollider2D : public Collider2D {
    COMPONENT(BoxCollider2D, Collider2D)
    Vector2 Size() const { return size; }
    void SetSize(Vector2 size);
    float EdgeRadius() const { return edgeRadius; }
    void SetEdgeRadius(float radius);
    void Awake() override;

  private:
    std::vector<Hull> Shape() const override;
    Vector2 size{1, 1};
    float edgeRadius = 0;
};

class CircleCollider2D : public Collider2D {
    COMPONENT(CircleCollider2D, Collider2D)
    void SetRadius(float radius);

  private:
    std::vector<Hull> Shape() const override;
    float radius = 0.5f;
};

enum class CapsuleDirection2D { Vertical, Horizontal };

class CapsuleCollider2D : public Collider2D {
    COMPONENT(CapsuleCollider2D, Collider2D)
    Vector2 Size() const { return size; }
    void SetSize(Vector2 size);
    CapsuleDirection2D Direction() const { return direction; }
    void SetDirection(CapsuleDirection2D direction);

  private:
    std::vector<Hull> Shape() const override;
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
    std::vector<Hull> Shape() const override;
    std::vector<Vector2> points{{-0.5f, 0}, {0.5f, 0}};
    float edgeRadius = 0;
};

// A filled outline of any number of points, which may have hollows. Without points it takes the outline of the sprite
// on its object when it awakes.
class PolygonCollider2D : public Collider2D {
    COMPONENT(PolygonCollider2D, Collider2D)
    const std::vector<Vector2>& Points() const { return points; }
    void SetPoints(std::vector<Vector2> points);
    void Awake() override;

  private:
    std::vector<Hull> Shape() const override;
    std::vector<Vector2> points;
};
