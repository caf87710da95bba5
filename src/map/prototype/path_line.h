#pragma once
#include <memory>

#include "engine/math/vector.h"
#include "engine/object/list.h"

// A straight road. Each of its ends lists the ends of other roads that it meets.
class PathLine {
  public:
    struct Vertice {
        PathLine* parentLine;
        Vector2 pos;
    };
    PathLine(Vector2 from, Vector2 to) : start{this, from}, end{this, to} {}
    PathLine(const PathLine&) = delete;

    Vertice start, end;
    List<Vertice*> startConnections, endConnections;

    bool Equals(const PathLine& other) const;  // also when the other road runs backwards
    void Offset(float value);                  // makes the road longer by value, half of it at each end
    Vector2 NearestTo(Vector2 point) const;
};

// All roads of a town that is laid out as a grid.
struct RoadLines {
    List<std::unique_ptr<PathLine>> processedLines;
    List<Vector2> intersectionPoints;  // where four roads meet

    // Makes roads along these columns and rows. Each road ends a little before a crossing, and short lines lead over
    // the crossing to the other roads.
    void ProcessLines(const List<float>& columns, const List<float>& rows, float intersectionRadius);

  private:
    void Connect();
};
