#pragma once
#include <box2d/box2d.h>

#include "engine/physics/hull.h"
#include "engine/physics/joints.h"

// How the physics works. Only for the files of this folder.
//
// Bodies and colliders that code has moved or changed are noted. Sync brings them up to date before the next query or
// step. The convex pieces of all colliders lie in one tree of boxes, which answers the queries.
//
// The physics library checks everything in its own world in every step. So this world is only a stage: moving things
// enter it, with the things that are near them or that they rest on. The rest of the town waits and costs nothing.
//
// The library ignores a pair of bodies when neither can be pushed, so it would never report a kinematic body in a fixed
// trigger. Therefore kinematic bodies and fixed triggers are dynamic bodies without mass on the stage: nothing pushes
// them, and everything that they touch is found. Contacts::ShouldCollide refuses the pairs that must not touch.

constexpr bool kWakesBody = true, kLetsBodySleep = false;  // for forces and impulses

inline b2Vec2 ToLibrary(Vector2 v) { return {v.x, v.y}; }
inline Vector2 FromLibrary(b2Vec2 v) { return {v.x, v.y}; }
inline bool IsNumber(Vector2 v) { return std::isfinite(v.x) && std::isfinite(v.y); }
inline PlaneMap ToPlaneMap(const b2Transform& t) { return {{t.q.c, t.q.s}, {-t.q.s, t.q.c}, FromLibrary(t.p)}; }

struct PhysicsWorld {
    static void NoteChange(Collider2D* collider);
    static void NoteChange(Rigidbody2D* body);
    static void NoteCollidersBelow(const GameObject* object);  // all colliders, because their body changed
    static void Sync();
    // The object that its body is moving right now. Its colliders move with the body, so they needn't be noted.
    static inline const GameObject* movedByBody = nullptr;

    static b2DynamicTree& Tree();
    static b2World& Stage();
    static b2Body* Ground();    // on stage, for joints that hold on to the world
    static void RequestStep();  // the next step has something to do
};

// Two colliders whose shapes meet.
struct ColliderTouch {
    Collider2D *a, *b;
    int contactCount = 0;                     // between their pieces on stage
    bool isAnnounced = false;                 // the listeners know that it began; stays true off stage
    bool wasToldA = false, wasToldB = false;  // who was told: the first may end the touch before the second hears of it
    bool isAnnouncedAsTrigger = false;
    bool awaitsReview = false;  // after the next step
    int lastCheckedStep = 0;
    enum Way { Undecided, Rests, Passes } onPlatform = Undecided;  // that is open from one side
    Vector2 meetingSpeed;                                          // of b, seen from a
    Ref<GameObject> bodyObjectA, bodyObjectB;                      // they heard the Enter, so they hear the rest

    bool CountsAsTouch() const { return contactCount > 0 && onPlatform != Passes; }
    Collider2D* OtherThan(const Collider2D* collider) const { return collider == a ? b : a; }
};

// A convex piece of a collider, in the space of its actor.
struct Piece {
    Collider2D* collider;
    Actor* actor;
    Hull hull;
    int numberInTree = -1;

    static const Piece& Of(b2Fixture* fixture) {
        return *reinterpret_cast<const Piece*>(fixture->GetUserData().pointer);
    }
};

// A part of the physics world that moves as one: a body with its colliders, or a single fixed collider.
struct Actor {
    explicit Actor(Rigidbody2D* body = nullptr) : body(body) { place.SetIdentity(); }
    ~Actor();
    Actor(const Actor&) = delete;

    Rigidbody2D* const body;  // null for a fixed collider
    std::vector<Collider2D*> colliders;
    std::vector<Joint2D*> joints;
    b2Transform place;
    float angle = 0;
    bool isFixed = false, isAwake = false;
    b2Vec2 velocityOffStage{0, 0}, forceForNextStep{0, 0};
    float spinOffStage = 0, torqueForNextStep = 0;
    b2Body* onStage = nullptr;
    bool isWaiting = false;  // it enters the stage with the next step
    int stillSteps = 0;      // since code woke it; too many once it has moved by itself
    int lastRollCall = 0;    // the last one that needed it on stage
    b2AABB coveredArea{{0, 0}, {0, 0}};
    b2AABB calledArea{{1, 1}, {-1, -1}};  // where it has called all others on stage; at first nowhere

    void PutAt(Vector2 position, float angle);  // when code has moved it, not physics
    void UpdateBoxes();                         // moves the boxes of its pieces in the tree
    void WakeUp();                              // it enters the stage with the next step, and may move
    void WakeTouching();                        // wakes all things that may rest on it
    void Refilter();                            // when the rules have changed which things it may touch
    void EnterStage();                          // with all that it rests on or is tied to
    void EndWaiting();                          // it enters now; a new body may begin asleep
    void LeaveStage();                          // its touches go on
    void CallNeighbours();                      // brings on stage what it may soon touch
    void ReleaseAll();                          // lets go of its joints and colliders
    void CreateOnStage();                       // makes the library's body for it
    void ApplyForces();                         // those that code has added, then those of effectors that it touches
    void MoveObject();                          // to where the step has moved the body
    void BreakJoints();                         // that were pulled too hard
    bool IsInPhysicsWorld() const { return body ? body->IsInPhysicsWorld() : !colliders.empty(); }
};

struct Collider2D::PhysicsState {
    std::vector<Hull> localShape;  // empty until it is asked for
    std::vector<Piece> pieces;
    PlaneMap shapeToPieces;
    Ref<Rigidbody2D> body;   // the nearest on the object or above
    Actor* actor = nullptr;  // the body's, or fixedActor; null while nothing can find the collider
    std::unique_ptr<Actor> fixedActor;
    std::vector<std::shared_ptr<ColliderTouch>> touches;
    std::vector<const Collider2D*> ignoredColliders;  // sorted
    uint32_t creationNumber = 0;
    bool awaitsRefresh = false, needsNewPieces = true;

    const std::vector<Hull>& Shape(const Collider2D& collider);
    void Refresh(Collider2D& collider);
    void LeaveWorld(Collider2D& collider);  // nothing finds it any more

  private:
    bool JoinActor(Collider2D& collider);  // the one that it belongs to now; false when nothing may find the collider
    PlaneMap MapToActor(const Matrix& toWorld) const;
    bool IsPlacedBy(const PlaneMap& toActor) const;  // apart from errors of rounding
    void ClearPieces();
};

// Knows which colliders touch each other, and tells their objects.
struct Contacts : b2ContactListener, b2ContactFilter {
    static Contacts& Get();

    // Checks after the next step whether the touch has begun or ended.
    void ReviewLater(const std::shared_ptr<ColliderTouch>& touch);
    void TellListeners(std::span<Actor* const> awakeActors);  // what began, what lasts and what ended in this step
    void EndTouchesOf(Collider2D* collider);                  // the collider is gone: all that touched it hear this now
    void Clear();
    bool isActorLeaving = false;  // the stage: its touches go on, though the contacts end

  private:
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void BeginContact(b2Contact* contact) override;
    void EndContact(b2Contact* contact) override;
    void PreSolve(b2Contact* contact, const b2Manifold* old) override;
    std::vector<std::shared_ptr<ColliderTouch>> LastingTouches(std::span<Actor* const> awakeActors);

    std::vector<std::shared_ptr<ColliderTouch>> touchesToReview;
    int stepCount = 0;
};
