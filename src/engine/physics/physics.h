#pragma once
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"

class Collider2D;
class Rigidbody2D;

// A collider that a cast found. The nearest comes first; of equally near ones the one in front, then the older one.
struct RaycastHit2D {
    Vector2 point, normal;
    float distance = 0, fraction = 0;
    Ref<Collider2D> collider;
    Ref<Rigidbody2D> rigidbody;

    explicit operator bool() const { return bool(collider.get()); }
    GameObject* GetGameObject() const;  // the collider's own, or null
};

// A touch of two colliders, as one of them sees it: ownCollider is the one whose object hears it.
struct Collision2D {
    Collider2D* other;
    Collider2D* ownCollider;
    Rigidbody2D* otherBody;   // null when it has none
    GameObject* otherObject;  // the object of the other body, or else of the other collider
    Vector2 relativeVelocity;
    std::vector<Vector2> points, normals;  // the normals point at ownCollider
};

// The nearest points of two colliders; distance is negative when they overlap by so much.
struct ColliderDistance2D {
    Vector2 pointA, pointB, normal;
    float distance = 0;
    bool valid = false;
};

// Which touches count. Depth is the other's z. The angle, in degrees, is the direction that its surface faces.
struct ContactFilter2D {
    RECORD(ContactFilter2D)
    bool useTriggers = false, useLayerMask = false, useDepth = false, useNormalAngle = false;
    LayerMask layerMask;
    float minDepth = 0, maxDepth = 0, minNormalAngle = 0, maxNormalAngle = 0;
};

// What a ray finds.
enum class CastHits : uint8_t {
    All,
    SolidOnly,   // no triggers
    FromOutside  // not the part of a collider in which the ray starts; the ray may enter the same collider again later
};

// Asks which colliders are at a place or in a direction. The answers are always up to date, even if a thing was moved
// or changed in the line above. Colliders are left out while they, their object or their body's simulation are off. A
// ray without length and a shape without direction find what is at their own place.
struct Physics2D {
    static constexpr float kFar = std::numeric_limits<float>::infinity();

    static RaycastHit2D Raycast(Vector2 origin, Vector2 direction, float distance = kFar,
                                LayerMask mask = LayerMask::All(), CastHits hits = CastHits::All);
    static std::vector<RaycastHit2D> RaycastAll(Vector2 origin, Vector2 direction, float distance = kFar,
                                                LayerMask mask = LayerMask::All(), CastHits hits = CastHits::All);
    static RaycastHit2D Linecast(Vector2 from, Vector2 to, LayerMask mask = LayerMask::All(),
                                 CastHits hits = CastHits::All);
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

    // The two colliders no longer touch each other, until this is called with false. Casts still find both.
    static void IgnoreCollision(const Collider2D* a, const Collider2D* b, bool ignore = true);
    static bool IsIgnored(const Collider2D* a, const Collider2D* b);
    // Things on these two layers pass through each other. Triggers still report them.
    static void IgnoreLayerCollision(int a, int b, bool ignore = true);

    static constexpr Vector2 kGravity{0, -9.81f};
    static inline Vector2 gravity = kGravity;
};

// For components that want to hear of touches. An object hears of its own colliders, and a body's object of all
// colliders of the body. Triggers also report bodies that never collide (kinematic and fixed ones), but not two fixed
// ones. Each Enter has its Exit: when a collider is disabled or destroyed, both sides hear the Exit within that call,
// even if their object is inactive by then.
struct IContacts {
    virtual ~IContacts() = default;
    virtual void OnCollisionEnter2D(const Collision2D&) {}
    virtual void OnCollisionStay2D(const Collision2D&) {}  // every physics step while one of the two is awake
    virtual void OnCollisionExit2D(const Collision2D&) {}
    virtual void OnTriggerEnter2D(Collider2D* /*other*/) {}
    virtual void OnTriggerStay2D(Collider2D* /*other*/) {}
    virtual void OnTriggerExit2D(Collider2D* /*other*/) {}
};
