#pragma once
#include "engine/math/vector.h"

// The ways that fingers draw for aircraft.

// Cuts the corners so many times; both ends stay.
std::vector<Vector2> Smooth(std::vector<Vector2> points, int times);

struct OnRoute {
    int segment = 0;  // it lies between the points of that number and the next
    Vector2 point;
};
OnRoute NearestOnRoute(const std::vector<Vector2>& points, Vector2 place);  // of at least two points
