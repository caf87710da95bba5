#pragma once
#include <memory>
#include <vector>

#include "engine/math/vector.h"

// A straight road. Its ends know the ends of the roads that they meet.
class PathLine {
  public:
    struct Vertice {
        PathLine* parentLine;
        Vector2 pos;
    };
    PathLine(Vector2 from, Vector2 to) : start{this, from}, end{this, to} {}
    PathLine(const PathLine&) = delete;

    Vertice start, end;
    std::vector<Vertice*> startConnections, endConnections;

    bool Equals(const PathLine& other) const;  // in either direction
    void Offset(float value);                  // longer by so much, half of it at each end
    Vector2 NearestTo(Vector2 point) const;
};

// All roads of a town that is laid out as a grid.
struct RoadLines {
    std::vector<std::unique_ptr<PathLine>> processedLines;
    std::vector<Vector2> intersectionPoints;  // where four roads meet

    // Roads along these places. Each ends a little before the crossings, over which short lines lead on to the others.
    void ProcessLines(const std::vector<float>& columns, const std::vector<float>& rows, float intersectionRadius);

  private:
    void Connect();
};
