/*
 * Makes colliders act on what touches them, by a force with drag, a one-way shelf or a moving
 * belt. Of finds the effector for a pair of colliders, or null when it is off or its mask leaves
 * the other out. Push works on the other body, which must be on stage, and AdjustContact changes
 * the contact itself. The one-way decision is kept in the ColliderTouch, where later calls and
 * other colliders of the same body find it.
 */
#include "engine/physics/effectors.h"

#include "engine/math/random.h"
#include "engine/physics/world.h"
#include "engine/scene/frame.h"

DESCRIBE(Effector2D, useColliderMask, colliderMask);
DESCRIBE(AreaEffector2D, useGlobalAngle, forceAngle, forceMagnitude, forceVariation, forceTarget, drag, angularDrag);
DESCRIBE(PlatformEffector2D, useOneWay, useOneWayGrouping, useSideFriction, useSideBounce, surfaceArc, sideArc,
         rotationalOffset);
DESCRIBE(SurfaceEffector2D, speed, speedVariation, forceScale, useContactForce, useFriction, useBounce);

namespace {

float Varied(float value, float variation) { return variation ? value + Random::Range(-variation, variation) : value; }

Vector2 Towards(float degrees) { return {std::cos(degrees / kDegrees), std::sin(degrees / kDegrees)}; }

}  // namespace

Effector2D* Effector2D::Of(const Collider2D* collider, const Collider2D* other) {
    if (!collider->UsedByEffector()) return nullptr;
    Effector2D* effector = collider->Get<Effector2D>();
    if (!effector || !effector->ActiveAndEnabled()) return nullptr;
    return !effector->useColliderMask || effector->colliderMask.Has(other->gameObject->Layer()) ? effector : nullptr;
}

void AreaEffector2D::Push(const Collider2D*, Collider2D* other) {
    b2Body* body = other->state->actor->onStage;
    float angle = forceAngle + (useGlobalAngle ? 0 : transform->Euler().z);
    Vector2 force = Towards(angle) * Varied(forceMagnitude, forceVariation);
    bool atCollider = forceTarget == EffectorForceTarget2D::Collider;
    b2Vec2 point = atCollider ? ToLibrary(other->GetBounds().center) : body->GetWorldCenter();
    body->ApplyForce(ToLibrary(force), point, kLetsBodySleep);
    // Dividing by 1 + step * drag can only shrink the velocity, so even a strong drag doesn't
    // reverse it. With a step of 0.02, a drag of 50 halves it.
    body->SetLinearVelocity(1 / (1 + Time::kStep * drag) * body->GetLinearVelocity());
    body->SetAngularVelocity(1 / (1 + Time::kStep * angularDrag) * body->GetAngularVelocity());
}

// Whether one of the body's colliders passes through the platform.
static bool PassesAlready(const Actor& body, const Actor& platform) {
    for (auto* collider : body.colliders) {
        for (auto& touch : collider->state->touches) {
            bool isWithPlatform = touch->OtherThan(collider)->state->actor == &platform;
            if (isWithPlatform && touch->onPlatform == ColliderTouch::Passes) return true;
        }
    }
    return false;
}

void PlatformEffector2D::AdjustContact(b2Contact& contact, ColliderTouch& touch, const Collider2D* own,
                                       Vector2 normal) {
    Vector2 up = Towards(transform->Euler().z + rotationalOffset + 90);
    // The arc is a full width, half of it on either side of middle. For 180 the cosine is 0, and
    // the slack keeps exactly level normals inside in spite of rounding.
    auto isWithin = [&](Vector2 middle, float arc) {
        return normal.Dot(middle) >= std::cos(arc / 2 / kDegrees) - 1e-4f;
    };
    // Decided once for a touch: a thing that jumps up through the shelf keeps passing when its
    // speed turns downward halfway.
    if (useOneWay && touch.onPlatform == ColliderTouch::Undecided) {
        const Collider2D* other = touch.OtherThan(own);
        Vector2 speedOfOther = own == touch.a ? touch.meetingSpeed : -touch.meetingSpeed;
        bool passes = !isWithin(up, surfaceArc) || speedOfOther.Dot(up) > 0.01f;
        if (useOneWayGrouping) passes |= PassesAlready(*other->state->actor, *own->state->actor);
        touch.onPlatform = passes ? ColliderTouch::Passes : ColliderTouch::Rests;
    }
    if (useOneWay && touch.onPlatform == ColliderTouch::Passes) {
        // The library enables a contact again whenever it updates it, so a touch that passes needs
        // this each time.
        contact.SetEnabled(false);
        return;
    }
    Vector2 side(up.y, -up.x);
    if (!isWithin(side, sideArc) && !isWithin(-side, sideArc)) return;
    if (!useSideFriction) contact.SetFriction(0);
    if (!useSideBounce) contact.SetRestitution(0);
}

void SurfaceEffector2D::Push(const Collider2D* own, Collider2D* other) {
    b2Body* body = other->state->actor->onStage;
    auto apart = own->DistanceTo(other);
    // With -apart.normal at (0, 1), along is (1, 0): a positive speed goes right on top and left
    // on the underside.
    b2Vec2 along = b2Cross(ToLibrary(-apart.normal), 1.f);
    b2Vec2 place = useContactForce ? ToLibrary(apart.pointB) : body->GetWorldCenter();
    // At speed 1 and forceScale 0.1 a resting thing pushed in its middle gains 0.1, then 0.09 in
    // the next step. A faster thing is slowed.
    float missingSpeed = speed - b2Dot(body->GetLinearVelocity(), along);
    body->ApplyLinearImpulse(forceScale * missingSpeed * body->GetMass() * along, place, kLetsBodySleep);
}

void SurfaceEffector2D::AdjustContact(b2Contact& contact, ColliderTouch&, const Collider2D*, Vector2) {
    // The tangent speed works through friction, so without friction only Push moves things.
    contact.SetTangentSpeed(Varied(speed, speedVariation));
    if (!useFriction) contact.SetFriction(0);
    if (!useBounce) contact.SetRestitution(0);
}
