#pragma once
#include "engine/physics/physics.h"
#include "engine/scene/asset.h"

struct Hull;

class PhysicsMaterial2D : public Asset {
    ASSET(PhysicsMaterial2D, Asset)
    float bounciness = 0, friction = 0.4f;
};

// A shape that others touch. It belongs to the nearest body on its object or above; without one it stands still.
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
    Ref<PhysicsMaterial2D> Material() const { return sharedMaterial; }
    void SetMaterial(Ref<PhysicsMaterial2D> material);

    // Nobody touches it until it was unlocked as often as it was locked, whether it is enabled or not. Never saved.
    void Lock();
    void Unlock();
    bool IsLocked() const { return locks; }

    Ref<Rigidbody2D> Body() const;
    Bounds GetBounds() const;  // of the world, flat at z = 0; valid also while switched off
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

    struct Form;
    const std::unique_ptr<Form> form;  // in the world of physics; for the folder's own use

  protected:
    virtual std::vector<Hull> Shape() const = 0;  // in the object's own space, as if there were no offset
    void Changed();                               // a setting that the form depends on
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

// A side of length 0 starts as long as the pictures on its object and below, and lies where they do.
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
ENUM(CapsuleDirection2D, Vertical, Horizontal)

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

// A filled outline of any number of points, hollows allowed. Without points it starts with the outline of the sprite on
// its object.
class PolygonCollider2D : public Collider2D {
    COMPONENT(PolygonCollider2D, Collider2D)
    const std::vector<Vector2>& Points() const { return points; }
    void SetPoints(std::vector<Vector2> points);
    void Awake() override;

  private:
    std::vector<Hull> Shape() const override;
    std::vector<Vector2> points;
};
