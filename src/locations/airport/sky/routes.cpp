/*
 * Smooths a drawn route by cutting its corners, and finds the place on a route closest to a
 * position by measuring against each segment in turn.
 */
#include "locations/airport/sky/routes.h"

#include <limits>

List<Vector2> SmoothRoute(List<Vector2> points, int times) {
    for (; times > 0 && points.size() > 2; --times) {
        List<Vector2> next{points.front()};
        for (size_t i = 0; i + 2 < points.size(); ++i) {
            // Each inner point gives way to two, a quarter of the way along its neighbouring
            // segments. So n points become 2n - 2: three passes turn 3 into 4, 6 and 10.
            next.push_back(Lerp(points[i], points[i + 1], 0.75f));
            next.push_back(Lerp(points[i + 1], points[i + 2], 0.25f));
        }
        next.push_back(points.back());
        points = std::move(next);
    }
    return points;
}

RoutePoint NearestOnRoute(const List<Vector2>& points, Vector2 position) {
    RoutePoint nearest;
    float nearestDistance = std::numeric_limits<float>::infinity();
    for (int i = 0; i + 1 < int(points.size()); ++i) {
        Vector2 segment = points[i + 1] - points[i];
        Vector2 toPlace = position - points[i];
        float squaredLength = segment.x * segment.x + segment.y * segment.y;
        float dot = toPlace.x * segment.x + toPlace.y * segment.y;
        // Two equal points make a segment without length; its start is used, which avoids dividing
        // by zero.
        Vector2 point = Lerp(points[i], points[i + 1], squaredLength > 0 ? dot / squaredLength : 0);
        float distance = Distance(position, point);
        // On a tie the earlier segment stays.
        if (distance >= nearestDistance) continue;
        nearestDistance = distance;
        nearest = {i, point};
    }
    return nearest;
}
