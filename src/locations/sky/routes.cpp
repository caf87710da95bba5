/*
 * Rounds off a drawn line and finds the place on a line that is nearest to a given point.
 */
#include "locations/sky/routes.h"

#include <limits>

std::vector<Vector2> Smooth(std::vector<Vector2> points, int times) {
    // Each pass turns n points into 2n - 2: (0,0), (4,0), (4,4) becomes (0,0), (3,0), (4,1),
    // (4,4).
    for (; times > 0 && points.size() > 2; --times) {
        std::vector<Vector2> next{points.front()};
        for (size_t i = 0; i + 2 < points.size(); ++i) {
            next.push_back(Lerp(points[i], points[i + 1], 0.75f));
            next.push_back(Lerp(points[i + 1], points[i + 2], 0.25f));
        }
        next.push_back(points.back());
        points = std::move(next);
    }
    return points;
}

OnRoute NearestOnRoute(const std::vector<Vector2>& points, Vector2 place) {
    OnRoute best;
    float least = std::numeric_limits<float>::infinity();
    for (int i = 0; i + 1 < int(points.size()); ++i) {
        Vector2 way = points[i + 1] - points[i], from = place - points[i];
        float length = way.x * way.x + way.y * way.y;
        // Here length is squared. A segment without length yields its first point, which avoids
        // dividing by zero.
        Vector2 point = Lerp(points[i], points[i + 1], length > 0 ? (from.x * way.x + from.y * way.y) / length : 0);
        if (float distance = Distance(place, point); distance < least) {
            least = distance;
            best = {i, point};
        }
    }
    return best;
}
