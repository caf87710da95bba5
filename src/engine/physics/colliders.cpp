/*
 * Turns collider components into convex hulls on the actors of the physics library. A setter or a
 * move does none of that work itself: it notes the collider with PhysicsWorld, and Refresh then
 * finds the right actor and rebuilds the pieces only if the shape or its place on the actor has
 * changed. Two stages are cached: localShape in the object's space with the offset, and pieces in
 * the actor's space. Contains and DistanceTo read the pieces and so call Sync first, while
 * GetBounds works from the transform and needs no actor.
 */
#include "engine/physics/colliders.h"

#include "engine/draw/sprite_renderer.h"
#include "engine/physics/world.h"

DESCRIBE(PhysicsMaterial2D, bounciness, friction);
DESCRIBE(Collider2D, isTrigger, usedByEffector, usedByComposite, autoTiling, offset, sharedMaterial);
DESCRIBE(BoxCollider2D, size, edgeRadius).ContentWins();
DESCRIBE(CircleCollider2D, radius);
DESCRIBE(CapsuleCollider2D, size, direction);
DESCRIBE(EdgeCollider2D, points, edgeRadius);
DESCRIBE(PolygonCollider2D, points);

// The numbers start at 1 and grow with each collider. Contacts compares them to decide which
// collider of a touch is a and which is b.
Collider2D::Collider2D() : state(new PhysicsState) {
    static uint32_t created = 0;
    state->creationNumber = ++created;
}

Collider2D::~Collider2D() {
    state->LeaveWorld(*this);
    // Ignoring is mutual, so this collider's own list names everyone who still holds a pointer to
    // it.
    for (auto* ignored : state->ignoredColliders) std::erase(ignored->state->ignoredColliders, this);
}

void Collider2D::OnEnable() { PhysicsWorld::NoteChange(this); }
void Collider2D::OnMoved() {
    // Only the very object that movedByBody names is skipped. Colliders on other objects still
    // note their move.
    if (gameObject != PhysicsWorld::movedByBody) PhysicsWorld::NoteChange(this);
}

void Collider2D::OnDisable() {
    // The collider leaves the world before its listeners hear of the end. LeaveWorld also queues
    // the touches for review, but EndTouchesOf empties them at once, and Review passes over
    // emptied ones.
    state->LeaveWorld(*this);
    Contacts::Get().EndTouchesOf(this);
}

void Collider2D::Lock() {
    // Only the first of several locks takes the collider out. After two Locks and one Unlock the
    // count is 1 and nothing happens. JoinActor checks the count too, so a change noted in the
    // meantime can't bring the collider back.
    if (++locks == 1) OnDisable();
}

void Collider2D::Unlock() {
    if (--locks == 0 && ActiveAndEnabled()) OnEnable();
}

void Collider2D::Changed() {
    // An empty localShape means that it must be calculated again. The flag is needed as well,
    // because IsPlacedBy compares only the place and wouldn't notice a new shape. Both last while
    // the collider is disabled, until OnEnable notes it.
    state->localShape.clear();
    state->needsNewPieces = true;
    if (ActiveAndEnabled()) PhysicsWorld::NoteChange(this);
}

// Setting the same value again costs nothing, because Set compares first. A new trigger state or
// material leads to new pieces just as a new size does.
void Collider2D::SetTrigger(bool on) { Set(isTrigger, on); }
void Collider2D::SetOffset(Vector2 to) { Set(offset, to); }
void Collider2D::SetMaterial(Ref<PhysicsMaterial2D> material) { Set(sharedMaterial, std::move(material)); }
void BoxCollider2D::SetSize(Vector2 to) { Set(size, to); }
void BoxCollider2D::SetEdgeRadius(float to) { Set(edgeRadius, to); }
void CircleCollider2D::SetRadius(float to) { Set(radius, to); }
void CapsuleCollider2D::SetSize(Vector2 to) { Set(size, to); }
void CapsuleCollider2D::SetDirection(CapsuleDirection2D to) { Set(direction, to); }
void EdgeCollider2D::SetPoints(std::vector<Vector2> to) { Set(points, std::move(to)); }
void EdgeCollider2D::SetEdgeRadius(float to) { Set(edgeRadius, to); }
void PolygonCollider2D::SetPoints(std::vector<Vector2> to) { Set(points, std::move(to)); }

void BoxCollider2D::Awake() {
    if (size.x != 0 && size.y != 0) return;
    // The limits begin the wrong way round, so that the first corner replaces both.
    Vector2 lo(Physics2D::kFar, Physics2D::kFar), hi = -lo;
    for (auto* renderer : gameObject->AllWithin<SpriteRenderer>()) {
        auto sprite = renderer->GetSprite();
        if (!sprite) continue;
        auto [x, y, width, height] = sprite->LocalRect();
        // All four corners are needed, because the sprite's object may be turned relative to this
        // one.
        for (Vector2 corner : {Vector2(x, y), {x + width, y}, {x, y + height}, {x + width, y + height}}) {
            Vector2 p = transform->InverseTransformPoint(renderer->transform->TransformPoint(corner));
            lo = {std::min(lo.x, p.x), std::min(lo.y, p.y)};
            hi = {std::max(hi.x, p.x), std::max(hi.y, p.y)};
        }
    }
    // Still the wrong way round: there was no sprite, and the size stays as it is.
    if (lo.x > hi.x) return;
    // Each side is filled in on its own. With size (0, 2) and sprites from x = -1 to 3, the width
    // becomes 4 and offset.x becomes 1, while height and offset.y stay.
    if (size.x == 0) {
        size.x = hi.x - lo.x;
        offset.x = (lo.x + hi.x) / 2;
    }
    if (size.y == 0) {
        size.y = hi.y - lo.y;
        offset.y = (lo.y + hi.y) / 2;
    }
    // The fields were written directly and not through Set, so the change must be reported here.
    Changed();
}

void PolygonCollider2D::Awake() {
    if (!points.empty()) return;
    auto renderer = Get<SpriteRenderer>();
    auto sprite = renderer ? renderer->GetSprite() : nullptr;
    // Without a sprite it becomes a triangle one unit wide and high.
    SetPoints(sprite ? sprite->Outline() : std::vector<Vector2>{{0, 0.5f}, {-0.5f, -0.5f}, {0.5f, -0.5f}});
}

// ---- shapes

std::vector<Hull> BoxCollider2D::Shape() const { return {Hull::Box({}, size, 0, edgeRadius)}; }
std::vector<Hull> CircleCollider2D::Shape() const { return {Hull::Circle(radius)}; }

// A line with round ends. The size {1, 2}, upright, gives width 1 and a straight part of 1, so a
// line from (0, -0.5) to (0, 0.5) with radius 0.5. If the straight part vanishes, a circle across
// the full width remains: {2, 1} upright is a circle of radius 1, taller than the size says.
std::vector<Hull> CapsuleCollider2D::Shape() const {
    bool isUpright = direction == CapsuleDirection2D::Vertical;
    float width = std::abs(isUpright ? size.x : size.y);
    float straight = std::abs(isUpright ? size.y : size.x) - width;
    if (straight <= 0) return {Hull::Circle(width / 2)};
    Vector2 end = isUpright ? Vector2(0, straight / 2) : Vector2(straight / 2, 0);
    return {Hull::Of({-end, end}, width / 2)};
}

std::vector<Hull> EdgeCollider2D::Shape() const {
    std::vector<Hull> lines;
    // Each neighbouring pair of points gives one hull. Fewer than two points give none.
    for (size_t i = 1; i < points.size(); ++i) lines.push_back(Hull::Of({points[i - 1], points[i]}, edgeRadius));
    return lines;
}

std::vector<Hull> PolygonCollider2D::Shape() const { return ConvexPieces(points); }

// ---- questions

Ref<Rigidbody2D> Collider2D::Body() const { return Above<Rigidbody2D>(); }

Bounds Collider2D::GetBounds() const {
    const Matrix& world = transform->ToWorld();
    PlaneMap toWorld{world.x, world.y, world.origin};
    std::optional<Bounds> bounds;
    for (auto& hull : state->Shape(*this)) {
        Hull inWorld = hull.MappedBy(toWorld);
        for (int i = 0; i < inWorld.count; ++i) {
            // Hull points lie inside the rounded border, so each is widened by the radius.
            Bounds point{inWorld.points[i], Vector2(inWorld.radius, inWorld.radius)};
            if (bounds)
                bounds->Encapsulate(point);
            else
                bounds = point;
        }
    }
    // A shape without hulls still has a place: an empty box at the offset.
    return bounds.value_or(Bounds{toWorld(offset), {}});
}

bool Collider2D::Contains(Vector2 point) const {
    PhysicsWorld::Sync();
    if (!state->actor) return false;
    // Pieces are kept in the actor's space. Bringing the one point there is cheaper than mapping
    // every hull into the world.
    Vector2 local = FromLibrary(b2MulT(state->actor->place, ToLibrary(point)));
    return std::ranges::any_of(state->pieces, [&](auto& piece) { return piece.hull.Contains(local); });
}

ColliderDistance2D Collider2D::DistanceTo(const Collider2D* other) const {
    PhysicsWorld::Sync();
    ColliderDistance2D nearest;
    if (!state->actor || !other->state->actor) return nearest;
    // Calculated relative to this collider, because numbers get inexact far from the middle of the world.
    PlaneMap ownMap = ToPlaneMap(state->actor->place);
    PlaneMap otherMap = ToPlaneMap(other->state->actor->place);
    Vector2 origin = ownMap.origin;
    ownMap.origin = {};
    otherMap.origin -= origin;
    for (auto& ownPiece : state->pieces) {
        for (auto& otherPiece : other->state->pieces) {
            Hull a = ownPiece.hull.MappedBy(ownMap);
            Hull b = otherPiece.hull.MappedBy(otherMap);
            // The distance between two hulls equals that of the origin from the border of their
            // difference, so one point query is enough.
            auto border = Difference(a, b).NearestBorder({});
            if (nearest.valid && border.distance >= nearest.distance) continue;
            Vector2 meeting = MeetingPoint(a, b, border.normal) + origin;
            // The origin is added back to get world coordinates. With meeting point (5, 0), border
            // normal (1, 0) and distance 2, the second point is (7, 0) and the reported normal
            // (-1, 0).
            nearest = {meeting, meeting + border.normal * border.distance, -border.normal, border.distance, true};
        }
    }
    return nearest;
}

// ---- in the library's world

const std::vector<Hull>& Collider2D::PhysicsState::Shape(const Collider2D& collider) {
    if (localShape.empty()) {
        localShape = collider.Shape();
        // The offset is added here for all kinds of collider, which is why their Shape() leaves it
        // out.
        for (auto& hull : localShape) hull = hull.MappedBy({{1, 0}, {0, 1}, collider.offset});
    }
    return localShape;
}

void Collider2D::PhysicsState::ClearPieces() {
    // The tree knows a piece only by its number, so the proxies must go before the pieces that
    // hold these numbers.
    for (auto& piece : pieces) PhysicsWorld::Tree().DestroyProxy(piece.numberInTree);
    pieces.clear();
}

void Collider2D::PhysicsState::LeaveWorld(Collider2D& collider) {
    if (!actor) return;
    actor->WakeTouching();
    // Fixtures lead back to their pieces through Piece::Of, so the actor leaves the stage before
    // the pieces are cleared.
    actor->LeaveStage();
    ClearPieces();
    // EndContact queues nothing while isActorLeaving is set, so the touches are queued by hand.
    for (auto& touch : touches) Contacts::Get().ReviewLater(touch);
    std::erase(actor->colliders, &collider);
    actor->WakeUp();
    actor = nullptr;
}

// Puts the collider on the actor it belongs to now, and returns false if it may not be in the
// world. A collider without a body, or with a static one, has a fixed actor of its own; the others
// share the actor of their body.
bool Collider2D::PhysicsState::JoinActor(Collider2D& collider) {
    body = collider.Body();
    auto& world = collider.transform->ToWorld();
    bool isSomewhere = IsNumber(world.origin) && IsNumber(world.x) && IsNumber(world.y);
    if (!collider.ActiveAndEnabled() || collider.locks || (body && !body->IsInPhysicsWorld()) || !isSomewhere) {
        LeaveWorld(collider);
        return false;
    }
    bool isFixed = !body || body->BodyType() == RigidbodyType2D::Static;
    if (isFixed && !fixedActor) {
        fixedActor = std::make_unique<Actor>();
        fixedActor->isFixed = true;
    }
    Actor* newActor = isFixed ? fixedActor.get() : body->actor.get();
    if (actor != newActor) {
        LeaveWorld(collider);
        actor = newActor;
        actor->colliders.push_back(&collider);
        // The old pieces were placed relative to another actor.
        needsNewPieces = true;
    }
    // Only a fixed actor is placed from the transform. The comparison is exact, so an object that
    // hasn't moved isn't put in place again.
    if (isFixed) {
        Vector2 right = collider.transform->Right();
        float angle = std::atan2(right.y, right.x);
        if (Vector2(world.origin) != FromLibrary(actor->place.p) || angle != actor->angle)
            actor->PutAt(world.origin, angle);
    }
    return true;
}

// The actor has only a place and an angle, so scale and skew remain in the result. For an object
// of scale 2 turned by 90 degrees on its own fixed actor, x is (0, 2) in the world and about (2,
// 0) here.
PlaneMap Collider2D::PhysicsState::MapToActor(const Matrix& toWorld) const {
    auto turnedBack = [&](Vector2 v) { return FromLibrary(b2MulT(actor->place.q, ToLibrary(v))); };
    return {turnedBack(toWorld.x), turnedBack(toWorld.y),
            turnedBack(Vector2(toWorld.origin) - FromLibrary(actor->place.p))};
}

bool Collider2D::PhysicsState::IsPlacedBy(const PlaneMap& toActor) const {
    // Floats get coarser far from the middle of the world, so the tolerance grows with the
    // distance: 0.0001 at the origin, 0.0011 at x = 1000.
    float roundingError = 1e-4f + 1e-6f * (std::abs(actor->place.p.x) + std::abs(actor->place.p.y));
    return Distance(toActor.x, shapeToPieces.x) < 1e-4f && Distance(toActor.y, shapeToPieces.y) < 1e-4f &&
           Distance(toActor.origin, shapeToPieces.origin) < roundingError;
}

void Collider2D::PhysicsState::Refresh(Collider2D& collider) {
    const Matrix& toWorld = collider.transform->ToWorld();  // always read it: otherwise the next move isn't reported
    if (!JoinActor(collider)) return;
    PlaneMap toActor = MapToActor(toWorld);
    // The usual case for a collider that moves along with its body: its place on the actor is the
    // same.
    if (!needsNewPieces && IsPlacedBy(toActor)) return;
    shapeToPieces = toActor;
    needsNewPieces = false;
    actor->WakeTouching();
    actor->LeaveStage();
    ClearPieces();
    for (auto& hull : Shape(collider)) {
        Hull inActor = hull.MappedBy(shapeToPieces);
        if (!inActor.IsEmpty()) pieces.push_back({&collider, actor, inActor});
    }
    actor->UpdateBoxes();
    actor->WakeUp();
}
