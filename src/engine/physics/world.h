#pragma once
#include <box2d/box2d.h>

#include "engine/physics/hull.h"
#include "engine/physics/joints.h"

// How it works. Only for the files of this folder.
//
// Whatever is moved or changed by hand is noted and brought up to date before the next question or step. The convex
// pieces of all colliders lie in one tree of boxes, which answers the questions.
//
// The library's own world looks at everything that it holds in every step. So it is a stage: only what moves enters,
// with what is near it and what it rests on. The rest of the town waits and costs nothing.
//
// The library pairs no two bodies that can't be pushed, and so would never report a kinematic body in a fixed trigger.
// Therefore kinematic bodies and fixed triggers play dynamic ones without mass: nothing pushes them, and whatever they
// meet is found. Contacts::ShouldCollide sorts out what must not touch.

inline b2Vec2 ToLibrary(Vector2 v) { return {v.x, v.y}; }
inline Vector2 FromLibrary(b2Vec2 v) { return {v.x, v.y}; }
inline bool IsNumber(Vector2 v) { return std::isfinite(v.x) && std::isfinite(v.y); }
inline Plane ToPlane(const b2Transform& t) { return {{t.q.c, t.q.s}, {-t.q.s, t.q.c}, FromLibrary(t.p)}; }

struct PhysicsWorld {
    static void Note(Collider2D* collider);
    static void Note(Rigidbody2D* body);
    static void NoteBelow(const GameObject* object);  // all colliders, because their body changed
    static void Sync();
    // Whose body is just taking it along: that is no news here.
    static inline const GameObject* follower = nullptr;

    static b2DynamicTree& Tree();
    static b2World& Stage();
    static b2Body* Ground();  // on stage, for joints that hold on to the world
    static void Disturb();    // the next step has something to do
};

// Two colliders whose shapes meet.
struct Meeting {
    Collider2D *a, *b;
    int contacts = 0;                     // of their pieces on stage
    bool told = false;                    // that it began; still true while they wait
    bool heardA = false, heardB = false;  // one side may end it before the other has heard of it
    bool asTrigger = false;               // as what it was told
    bool queued = false;
    int step = 0;                                           // in which it was last looked at
    enum Way { Undecided, Rests, Passes } way = Undecided;  // on a platform that is open from one side
    Vector2 speed;                                          // of b, seen from a, when they met
    Ref<GameObject> aboveA, aboveB;  // the objects of their bodies, which heard that it began and hear the rest

    bool Holds() const { return contacts > 0 && way != Passes; }
    Collider2D* Other(const Collider2D* one) const { return one == a ? b : a; }
};

// A convex piece of a collider, in the space of its actor.
struct Piece {
    Collider2D* collider;
    Actor* actor;
    Hull hull;
    int proxy = -1;  // in the tree

    static const Piece& Of(b2Fixture* fixture) {
        return *reinterpret_cast<const Piece*>(fixture->GetUserData().pointer);
    }
};

// What moves as one: a body with its colliders, or a single collider that stands still.
struct Actor {
    explicit Actor(Rigidbody2D* body = nullptr) : body(body) { place.SetIdentity(); }
    ~Actor();
    Actor(const Actor&) = delete;

    Rigidbody2D* const body;  // null for a collider that stands still
    std::vector<Collider2D*> colliders;
    std::vector<Joint2D*> joints;
    b2Transform place;
    float angle = 0;
    bool isFixed = false, awake = false;
    b2Vec2 velocity{0, 0}, force{0, 0};  // velocity while it waits; force until the next step
    float spin = 0, torque = 0;
    b2Body* onStage = nullptr;
    bool isWaiting = false;                                 // for the next step, to enter
    int still = 0;                                          // steps since something moved it
    int answered = 0;                                       // the last roll-call, after which only who is needed stays
    b2AABB area{{0, 0}, {0, 0}}, called{{1, 1}, {-1, -1}};  // where it is; where it has called everybody on stage

    void PutAt(Vector2 position, float angle);  // by hand
    void Spread();                              // its pieces moved: so do their boxes in the tree
    void Rouse();                               // it enters the stage with the next step, and may move
    void Release();                             // whatever may rest on it wakes
    void Refilter();                            // whom it may touch has changed
    void Enter();
    void Leave();
    void CallNeighbours();
    void Disband();
    void Embody();
    bool IsThere() const { return body ? body->IsThere() : !colliders.empty(); }
};

struct Collider2D::Form {
    std::vector<Hull> shape;  // in the object's own space; empty until it is asked for
    std::vector<Piece> pieces;
    Plane placed;            // from the object's own space to that of the pieces
    Ref<Rigidbody2D> body;   // the nearest on the object or above
    Actor* actor = nullptr;  // the body's, or own; null while nothing can find the collider
    std::unique_ptr<Actor> own;
    std::vector<std::shared_ptr<Meeting>> touches;
    std::vector<const Collider2D*> ignored;  // sorted
    uint32_t number = 0;                     // in the order of creation
    bool noted = false, changed = true;

    const std::vector<Hull>& Shape(const Collider2D& collider);
    void Refresh(Collider2D& collider);
    void Drop(Collider2D& collider);  // nothing finds it any more
    void Clear();
};

// Who touches whom, and who hears of it.
struct Contacts : b2ContactListener, b2ContactFilter {
    static Contacts& Get();

    void Review(const std::shared_ptr<Meeting>& touch);  // after the next step: has it ended?
    void Tell(std::span<Actor* const> awake);            // what began, what lasts and what ended in this step
    void Leave(Collider2D* collider);                    // it is gone; who touched it hears it now
    void Clear();
    bool isQuiet = false;  // what ends now ends only on stage

  private:
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void BeginContact(b2Contact* contact) override;
    void EndContact(b2Contact* contact) override;
    void PreSolve(b2Contact* contact, const b2Manifold* old) override;

    std::vector<std::shared_ptr<Meeting>> changes;
    int step = 0;
};
