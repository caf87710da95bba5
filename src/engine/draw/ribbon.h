#pragma once
#include "engine/draw/painter.h"
#include "engine/scene/curve.h"

// A band along some points, for lines and trails. Its edges are soft, its corners are pointed or round.
struct Ribbon {
    struct Point {
        Vector3 position;
        float width;
        Color color;
        float textureU;
    };
    std::vector<Point> points;
    bool loop = false;
    int cornerSteps = 0, capSteps = 0;  // 0: corners are cut, ends are straight

    void Draw(Painter& painter) const;
};
