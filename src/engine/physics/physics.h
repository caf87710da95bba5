#pragma once
#include "engine/object/setting.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"

class Collider2D;
class Rigidbody2D;

// What a cast or a test found. The nearest comes first; of equally near ones what stands in front, then the older.
struct RaycastHit2D {
    Vector2 point, normal;
    float distance = 0, fraction = 0;
    Ref<Collider2D> collider;
    Ref<Rigidbody2D> rigidbody;

    explicit operator bool() const { return bool(collider.get()); }
    GameObject* Object() const;  // the collider's own, or null
};

// Two colliders that touch, as one of them sees it.
struct Collision2D {
    Collider2D* collider;       // the other's
    Collider2D* otherCollider;  // mine
    Rigidbody2D* rigidbody;     // the other's, or null
    GameObject* gameObject;     // of the other's body, else of its collider
    Vector2 relativeVelocity;
    std::vector<Vector2> points, normals;  // the normals point at me
};

// The nearest points of two colliders; distance is negative when they overlap by so much.
struct ColliderDistance2D {
    Vector2 pointA, pointB, normal;
    float distance = 0;
    bool valid = false;
};

// Which touches count. A depth is a z, an angle (in degrees) the way that the other's surface faces.
struct ContactFilter2D {
    RECORD(ContactFilter2D)
    bool useTriggers = false, useLayerMask = false, useDepth = false, useNormalAngle = false;
    LayerMask layerMask;
    float minDepth = 0, maxDepth = 0, minNormalAngle = 0, maxNormalAngle = 0;
};

// Questions to the world. They are true at once: whatever was moved, scaled, switched or re-layered in the line above
// counts. A collider is invisible to them while it, its object or its body's simulation is off. A ray without length
// and a shape without direction mean "what is here".
struct Physics2D {
    static constexpr float kFar = std::numeric_limits<float>::infinity();

    static RaycastHit2D Raycast(Vector2 origin, Vector2 direction, float distance = kFar,
                                LayerMask mask = LayerMask::All());
    static std::vector<RaycastHit2D> RaycastAll(Vector2 origin, Vector2 direction, float distance = kFar,
                                                LayerMask mask = LayerMask::All());
    static RaycastHit2D Linecast(Vector2 from, Vector2 to, LayerMask mask = LayerMask::All());
    static std::vector<RaycastHit2D> LinecastAll(Vector2 from, Vector2 to, LayerMask mask = LayerMask::All());
    static RaycastHit2D BoxCast(Vector2 origin, Vector2 size, float angle, Vector2 direction, float distance = kFar,
                                LayerMask mask = LayerMask::All());
    static std::vector<RaycastHit2D> BoxCastAll(Vector2 origin, Vector2 size, float angle, Vector2 direction,
                                                float distance = kFar, LayerMask mask = LayerMask::All());
    static RaycastHit2D CircleCast(Vector2 origin, float radius, Vector2 direction, float distance = kFar,
                                   LayerMask mask = LayerMask::All());
    static std::vector<RaycastHit2D> CircleCastAll(Vector2 origin, float radius, Vector2 direction,
                                                   float distance = kFar, LayerMask mask = LayerMask::All());
    static Ref<Collider2D> OverlapPoint(Vector2 point, LayerMask mask = LayerMask::All());
    static std::vector<Collider2D*> OverlapPointAll(Vector2 point, LayerMask mask = LayerMask::All());
    static std::vector<Collider2D*> OverlapCircleAll(Vector2 point, float radius, LayerMask mask = LayerMask::All());
    static std::vector<Collider2D*> OverlapBoxAll(Vector2 center, Vector2 size, float angle,
                                                  LayerMask mask = LayerMask::All());

    // The pair no longer touches, until told otherwise. Casts still find both.
    static void IgnoreCollision(const Collider2D* a, const Collider2D* b, bool ignore = true);
    static bool IsIgnored(const Collider2D* a, const Collider2D* b);
    // What stands on these layers passes through each other. Triggers are still heard.
    static void IgnoreLayerCollision(int a, int b, bool ignore = true);

    // Settings of the casts; change them for a while with a Setting.
    static inline bool queriesHitTriggers = true;
    static inline bool queriesStartInColliders = true;
    static constexpr Vector2 kGravity{0, -9.81f};
    static inline Vector2 gravity = kGravity;
};

// A component of an object with colliders implements what it wants to hear. Triggers are also reported between bodies
// that never collide (kinematic and fixed), but not between two that are fixed. An object hears its own colliders and
// those of its body. Every enter has its exit: when a collider is switched off or destroyed, both hear it in that very
// call, even if their object is inactive by then.
struct IContacts {
    virtual ~IContacts() = default;
    virtual void OnCollisionEnter2D(const Collision2D&) {}
    virtual void OnCollisionStay2D(const Collision2D&) {}  // every physics step
    virtual void OnCollisionExit2D(const Collision2D&) {}
    virtual void OnTriggerEnter2D(Collider2D* /*other*/) {}
    virtual void OnTriggerStay2D(Collider2D* /*other*/) {}
    virtual void OnTriggerExit2D(Collider2D* /*other*/) {}
};
