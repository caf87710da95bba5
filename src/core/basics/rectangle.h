#pragma once
#include "engine/math/vector.h"

// An upright rectangle, given by its centre and size: x and y are its middle. (Those of a Rect are its lower left
// corner.)
struct Rectangle {
    float width = 0, height = 0;
    float x = 0, y = 0;  // the centre

    Rectangle() = default;
    Rectangle(float x, float y, float width, float height) : width(width), height(height), x(x), y(y) {}

    float xMin() const { return x - width / 2; }
    float xMax() const { return x + width / 2; }
    float yMin() const { return y - height / 2; }
    float yMax() const { return y + height / 2; }
    Vector2 LeftBottomCorner() const { return {xMin(), yMin()}; }
    Vector2 LeftTopCorner() const { return {xMin(), yMax()}; }
    Vector2 RightTopCorner() const { return {xMax(), yMax()}; }
    Vector2 RightBottomCorner() const { return {xMax(), yMin()}; }
    Vector2 Left() const { return {xMin(), y}; }
    Vector2 Right() const { return {xMax(), y}; }
    Vector2 Top() const { return {x, yMax()}; }
    Vector2 Bottom() const { return {x, yMin()}; }
    Vector2 Center() const { return {x, y}; }
    void SetCenter(Vector2 center) {
        x = center.x;
        y = center.y;
    }
};
