/*
 * Finds what lies at a place or in the way of a ray, box or circle, by treating every such
 * question as one sweep of a shape. EachPiece brings the physics world up to date and picks
 * candidates from its tree by their boxes; Sweep then tests each candidate by its hull, sorts what
 * it met and keeps one obstacle for each collider. The Physics2D functions build a Sweep, directly
 * or through one another, and read hits or colliders from it. Overlap questions are sweeps without
 * a direction, so whatever they find has distance 0 and IsBefore decides the order.
 */
#include "engine/physics/world.h"

DESCRIBE(ContactFilter2D, useTriggers, useLayerMask, useDepth, useNormalAngle, layerMask, minDepth, maxDepth,
         minNormalAngle, maxNormalAngle);

namespace {

// Calls visit for every piece of a collider on those layers whose box meets the area.
template <class F>
void EachPiece(const b2AABB& area, LayerMask mask, CastHits hits, F visit) {
    struct {
        bool QueryCallback(int proxy) {
            auto& piece = *static_cast<const Piece*>(PhysicsWorld::Tree().GetUserData(proxy));
            bool counts = hits != CastHits::SolidOnly || !piece.collider->IsTrigger();
            if (counts && mask.Has(piece.collider->gameObject->Layer())) visit(piece);
            // Returning false would end the tree's search at this piece and lose the rest.
            return true;
        }

        LayerMask mask;
        CastHits hits;
        F& visit;
    } query{mask, hits, visit};
    // Brings noted changes into the tree first. Without it, a thing moved in the line before would
    // still be found at its old place.
    PhysicsWorld::Sync();
    PhysicsWorld::Tree().Query(&query, area);
}

// The order of equally near colliders: the one in front comes first, then the older one.
bool IsBefore(const Collider2D* a, const Collider2D* b) {
    float za = a->transform->Position().z;
    float zb = b->transform->Position().z;
    return za != zb ? za < zb : a->state->creationNumber < b->state->creationNumber;
}

// A piece that the sweep meets. The distance is how far the shape travels until it touches, and 0
// when it touches at the start; the point is in the world.
struct Obstacle {
    Collider2D* collider;
    float distance;
    Vector2 point, normal;
};

// A shape that moves along a direction (of length 1, or none) and what lies in its way.
struct Sweep {
    Hull shape;  // around the origin
    // The direction must stay declared before reach, because members are initialized in this order
    // and reach is computed from the direction.
    Vector2 origin, direction;
    float reach;
    std::vector<Obstacle> obstacles;  // one for each collider, the nearest first

    Sweep(Hull shape, Vector2 origin, LayerMask mask) : Sweep(shape, origin, {}, 0, mask) {}
    Sweep(Hull shape, Vector2 origin, Vector2 towards, float distance, LayerMask mask, CastHits hits = CastHits::All)
        : shape(shape), origin(origin), direction(towards.Normalized()), reach(direction == Vector2() ? 0 : distance) {
        bool startCounts = hits != CastHits::FromOutside;
        std::vector<std::pair<Collider2D*, Hull>> differences;
        EachPiece(Area(), mask, hits, [&](const Piece& piece) {
            PlaneMap fromOrigin = ToPlaneMap(piece.actor->place);
            fromOrigin.origin -= origin;
            Hull target = piece.hull.MappedBy(fromOrigin);
            // Moved by d, the shape overlaps the target just when d lies in this difference, so
            // the sweep becomes a ray from (0, 0). A circle of radius 1 that moves right from x =
            // 0 towards a box whose left side is at x = 5 has a difference that begins at x = 4:
            // the way it travels until it touches.
            Hull difference = Difference(target, this->shape);
            AddObstacle(piece.collider, target, difference);
            if (!startCounts) differences.push_back({piece.collider, difference});
        });
        // This must come before the thinning below. That keeps only the nearest piece of a
        // collider, which may be the one around the start, and a later entry into the same
        // collider would be lost.
        if (!startCounts)
            std::erase_if(obstacles, [&](auto& obstacle) {
                // A collider that doesn't hold the start yields -1, so its obstacles, at distance
                // 0 or more, all stay.
                return obstacle.distance <= DistanceOutOfStart(obstacle.collider, differences);
            });
        std::sort(obstacles.begin(), obstacles.end(), [](auto& a, auto& b) {
            return a.distance != b.distance ? a.distance < b.distance : IsBefore(a.collider, b.collider);
        });
        for (size_t i = 0; i < obstacles.size(); ++i) {  // keeps only the nearest piece of each collider
            auto isSame = [&](auto& later) { return later.collider == obstacles[i].collider; };
            obstacles.erase(std::remove_if(obstacles.begin() + i + 1, obstacles.end(), isSame), obstacles.end());
        }
    }

    b2AABB Area() const {
        constexpr float kEverywhere = 1e6f;
        // The limit keeps an endless reach out of the product: infinity times a zero component of
        // the direction would be NaN.
        Vector2 path = direction * std::min(reach, kEverywhere);
        Vector2 border(shape.radius, shape.radius);
        b2AABB area{ToLibrary(origin + shape.points[0]), ToLibrary(origin + shape.points[0])};
        for (int i = 0; i < shape.count; ++i) {
            for (Vector2 p : {origin + shape.points[i], origin + shape.points[i] + path}) {
                area.lowerBound = b2Min(area.lowerBound, ToLibrary(p - border));
                area.upperBound = b2Max(area.upperBound, ToLibrary(p + border));
            }
        }
        return area;
    }

    // target: a piece of the collider, seen from the origin. difference: between the target and the shape.
    void AddObstacle(Collider2D* collider, const Hull& target, const Hull& difference) {
        // The shape touches the target before it moves. The hit then faces back along the
        // direction, or has a zero normal when there is no direction.
        if (difference.Contains({})) {
            obstacles.push_back({collider, 0, origin, -direction});
            return;
        }
        auto entry = difference.RayEntry({}, direction, reach);
        if (!entry) return;
        Vector2 path = direction * entry->distance;
        // A ray meets the target at the end of its path. A wider shape is first moved along the
        // path, and the meeting point is sought between the two.
        bool isRay = shape.count == 1 && shape.radius == 0;
        Vector2 point = isRay ? path : MeetingPoint(target, shape.MappedBy({{1, 0}, {0, 1}, path}), entry->normal);
        obstacles.push_back({collider, entry->distance, origin + point, entry->normal});
    }

    // How far the sweep goes before it is out of a collider that it starts in; -1 when it starts outside.
    float DistanceOutOfStart(Collider2D* collider, const std::vector<std::pair<Collider2D*, Hull>>& differences) const {
        float exit = -1;
        for (bool isInside = true; isInside;) {  // where it leaves one piece, it may be in another one
            isInside = false;
            for (auto& [owner, hull] : differences) {
                // Looks slightly past the last exit, so that pieces that adjoin count as one. With
                // pieces from 0 to 2 and from 1.5 to 4 along the ray, the exit is first 2, then
                // 2.001 lies in the second piece and the exit becomes 4. Entries at 0 and 1.5 are
                // dropped, one at 6 stays.
                float start = exit < 0 ? 0 : exit + 1e-3f;
                if (owner != collider || !hull.Contains(direction * start)) continue;
                if (direction == Vector2()) return 0;
                float behind = start;  // a place behind the piece: a ray from there goes back to the exit
                for (int i = 0; i < hull.count; ++i)
                    behind = std::max(behind, hull.points[i].Dot(direction) + hull.radius + 1);
                auto entry = hull.RayEntry(direction * behind, -direction, behind);
                // A piece that ends at 2 gives behind = 3; the ray back enters it after 1, so the
                // exit is 3 - 1 = 2. The maximum with start keeps the exit from moving back.
                exit = entry ? std::max(start, behind - entry->distance) : behind;
                isInside = true;
            }
        }
        return exit;
    }

    static RaycastHit2D Hit(const Obstacle& obstacle, float distance) {
        // An obstacle at 3 on a way of 12 gives 0.25. An endless way gives 0, and a way of length
        // 0 is not divided by.
        float fraction = distance > 0 ? obstacle.distance / distance : 0;
        Collider2D* collider = obstacle.collider;
        return {obstacle.point, obstacle.normal, obstacle.distance, fraction, collider, collider->state->body};
    }

    std::vector<RaycastHit2D> Hits(float distance) const {
        std::vector<RaycastHit2D> hits;
        for (auto& obstacle : obstacles) hits.push_back(Hit(obstacle, distance));
        return hits;
    }

    RaycastHit2D First(float distance) const {
        return obstacles.empty() ? RaycastHit2D() : Hit(obstacles[0], distance);
    }
    std::vector<Collider2D*> Colliders() const {
        std::vector<Collider2D*> colliders;
        for (auto& obstacle : obstacles) colliders.push_back(obstacle.collider);
        return colliders;
    }
};

const Hull kPoint = Hull::Circle(0);

}  // namespace

GameObject* RaycastHit2D::GetGameObject() const { return collider ? collider->gameObject : nullptr; }

RaycastHit2D Physics2D::Raycast(Vector2 origin, Vector2 direction, float distance, LayerMask mask, CastHits hits) {
    return Sweep(kPoint, origin, direction, distance, mask, hits).First(distance);
}
std::vector<RaycastHit2D> Physics2D::RaycastAll(Vector2 origin, Vector2 direction, float distance, LayerMask mask,
                                                CastHits hits) {
    return Sweep(kPoint, origin, direction, distance, mask, hits).Hits(distance);
}
RaycastHit2D Physics2D::Linecast(Vector2 from, Vector2 to, LayerMask mask, CastHits hits) {
    // The distance is the whole length of the line, so the fraction runs from 0 at one end to 1 at
    // the other. Equal ends ask about that one point.
    return Raycast(from, to - from, Distance(from, to), mask, hits);
}
std::vector<RaycastHit2D> Physics2D::LinecastAll(Vector2 from, Vector2 to, LayerMask mask) {
    return RaycastAll(from, to - from, Distance(from, to), mask);
}
RaycastHit2D Physics2D::BoxCast(Vector2 origin, Vector2 size, float angle, Vector2 direction, float distance,
                                LayerMask mask) {
    // The box is built around (0, 0) since Sweep adds the origin itself.
    return Sweep(Hull::Box({}, size, angle), origin, direction, distance, mask).First(distance);
}
std::vector<RaycastHit2D> Physics2D::BoxCastAll(Vector2 origin, Vector2 size, float angle, Vector2 direction,
                                                float distance, LayerMask mask) {
    return Sweep(Hull::Box({}, size, angle), origin, direction, distance, mask).Hits(distance);
}
RaycastHit2D Physics2D::CircleCast(Vector2 origin, float radius, Vector2 direction, float distance, LayerMask mask) {
    return Sweep(Hull::Circle(radius), origin, direction, distance, mask).First(distance);
}
std::vector<RaycastHit2D> Physics2D::CircleCastAll(Vector2 origin, float radius, Vector2 direction, float distance,
                                                   LayerMask mask) {
    return Sweep(Hull::Circle(radius), origin, direction, distance, mask).Hits(distance);
}
Ref<Collider2D> Physics2D::OverlapPoint(Vector2 point, LayerMask mask) {
    Sweep here(kPoint, point, mask);
    // All distances are 0 here, so the first obstacle is the collider in front, or the older one
    // at equal depth.
    return here.obstacles.empty() ? nullptr : here.obstacles[0].collider;
}
std::vector<Collider2D*> Physics2D::OverlapPointAll(Vector2 point, LayerMask mask) {
    return Sweep(kPoint, point, mask).Colliders();
}
std::vector<Collider2D*> Physics2D::OverlapCircleAll(Vector2 point, float radius, LayerMask mask) {
    return Sweep(Hull::Circle(radius), point, mask).Colliders();
}
std::vector<Collider2D*> Physics2D::OverlapBoxAll(Vector2 center, Vector2 size, float angle, LayerMask mask) {
    return Sweep(Hull::Box({}, size, angle), center, mask).Colliders();
}
