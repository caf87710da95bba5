#pragma once
#include <box2d/box2d.h>

#include "engine/physics/hull.h"
#include "engine/physics/rigidbody.h"

// The library's world, and what it holds of the components. Only for the files of this folder.
//
// The library pairs no two bodies that can't be pushed, and so would never report a kinematic object in a fixed
// trigger. Therefore kinematic bodies and fixed triggers are dynamic ones without mass here: nothing can push them,
// and everything that they meet is found. Contacts::ShouldCollide sorts out what must not touch.

inline b2Vec2 ToLibrary(Vector2 v) { return {v.x, v.y}; }
inline Vector2 FromLibrary(b2Vec2 v) { return {v.x, v.y}; }
inline Plane ToPlane(const b2Transform& t) { return {{t.q.c, t.q.s}, {-t.q.s, t.q.c}, FromLibrary(t.p)}; }

struct PhysicsWorld {
    static b2World& Library();

    // What was moved or changed is noted, and brought up to date before the next question or step.
    static void Note(Collider2D* collider);
    static void Note(Rigidbody2D* body);
    static void NoteBelow(const GameObject* object);  // all colliders, because their body changed
    static void Weigh(Rigidbody2D* body);
    static void Sync();

    static void Disturb();            // the next step has something to do
    static void Rouse(b2Body* body);  // it and, if it is fixed, whatever rests on it
};

// Two colliders whose shapes meet.
struct Touch {
    Collider2D *a, *b;
    int contacts = 0;   // of their pieces, at this moment
    bool told = false;  // that it began, and as what
    bool asTrigger = false;
    bool queued = false;
    int step = 0;   // in which it was last looked at
    Vector2 speed;  // of b, seen from a, when they met
};

// A convex piece of a collider, in the space of the library's body that carries it.
struct Piece {
    Collider2D* collider;
    Hull hull;
    b2Fixture* fixture = nullptr;

    static const Piece& Of(const b2Fixture* fixture) {
        return *reinterpret_cast<const Piece*>(const_cast<b2Fixture*>(fixture)->GetUserData().pointer);
    }
};

struct Collider2D::Form {
    std::vector<Hull> shape;  // in the object's own space; empty until it is asked for
    std::vector<Piece> pieces;
    Plane placed;                 // from the object's own space to that of the pieces
    Rigidbody2D* body = nullptr;  // the nearest on the object or above
    b2Body* host = nullptr;       // carries the pieces: the body's own, or one made for this collider alone
    bool ownHost = false;
    std::vector<std::shared_ptr<Touch>> touches;
    std::vector<const Collider2D*> ignored;  // sorted
    uint32_t number = 0;                     // in the order of creation
    bool noted = false, changed = true;

    const std::vector<Hull>& Shape(const Collider2D& collider);
    void Refresh(Collider2D& collider);
    void Build(Collider2D& collider);
    void Drop();  // out of the library's world
};

// Who touches whom, and who hears of it.
struct Contacts : b2ContactListener, b2ContactFilter {
    static Contacts& Get();

    void Tell(std::span<Rigidbody2D* const> awake);  // after a step: what began, what lasts and what ended
    void Leave(Collider2D* collider);                // it is gone; who touched it hears it now
    void Clear();

  private:
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void BeginContact(b2Contact* contact) override;
    void EndContact(b2Contact* contact) override;
    void Queue(const std::shared_ptr<Touch>& touch);

    std::vector<std::shared_ptr<Touch>> changes;
    int step = 0;
};
