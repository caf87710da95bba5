#pragma once

#include "engine/math/vector.h"
#include "engine/object/list.h"

// Routes that fingers draw for aircraft.

// Rounds the corners of a route, more with every time. Both ends stay where they are.
List<Vector2> SmoothRoute(List<Vector2> points, int times);

// The point of a route that is nearest to another point.
struct RoutePoint {
    int segment = 0;  // the point lies between points[segment] and points[segment + 1]
    Vector2 point;
};
RoutePoint NearestOnRoute(const List<Vector2>& points, Vector2 position);  // needs at least two points
