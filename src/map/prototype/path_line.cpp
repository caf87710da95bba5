/*
 * Lays out the roads of a grid town as separate lines and links the ends that meet. ProcessLines
 * makes a road between each pair of neighbouring crossings, shortens them all, and bridges the
 * gaps with connectors. Connect compares positions, so it has to run again whenever ends have
 * moved or lines were added.
 */
#include "map/prototype/path_line.h"

#include <algorithm>

static bool IsSame(Vector2 a, Vector2 b) {
    Vector2 difference = a - b;
    // The length is left squared, so ends count as the same when they are less than 0.00001 apart.
    return difference.x * difference.x + difference.y * difference.y < 1e-10f;
}

bool PathLine::Equals(const PathLine& other) const {
    return (IsSame(start.pos, other.start.pos) && IsSame(end.pos, other.end.pos)) ||
           (IsSame(start.pos, other.end.pos) && IsSame(end.pos, other.start.pos));
}

void PathLine::Offset(float value) {
    Vector2 road = end.pos - start.pos;
    // A road without length has no direction, and the division below would be by zero.
    if (road.Length() == 0) return;
    Vector2 addition = road * (value / 2 / road.Length());
    start.pos = start.pos - addition;
    end.pos = end.pos + addition;
}

Vector2 PathLine::NearestTo(Vector2 point) const {
    Vector2 road = end.pos - start.pos;
    Vector2 toPoint = point - start.pos;
    float squaredLength = road.x * road.x + road.y * road.y;
    float part = squaredLength == 0 ? 0 : (toPoint.x * road.x + toPoint.y * road.y) / squaredLength;
    // On a road from 0,0 to 10,0 the point 12,3 gives part 1.2, which is cut to 1, so the result
    // is the end 10,0.
    return start.pos + road * Clamp(part, 0.f, 1.f);
}

void RoadLines::Connect() {
    auto join = [](PathLine::Vertice& end, List<PathLine::Vertice*>& connections, PathLine& road) {
        // The stored pointers lead into the other road. They stay valid while processedLines
        // grows, because each PathLine lies in its own allocation.
        for (auto* roadEnd : {&road.start, &road.end})
            if (IsSame(end.pos, roadEnd->pos)) connections.push_back(roadEnd);
    };
    for (auto& line : processedLines) {
        line->startConnections.clear();
        line->endConnections.clear();
        for (auto& other : processedLines) {
            if (other != line) {
                join(line->start, line->startConnections, *other);
                join(line->end, line->endConnections, *other);
            }
        }
    }
}

void RoadLines::ProcessLines(const List<float>& columns, const List<float>& rows, float radius) {
    processedLines.clear();
    intersectionPoints.clear();
    for (size_t x = 0; x < columns.size(); ++x) {
        for (size_t y = 0; y < rows.size(); ++y) {
            Vector2 crossing{columns[x], rows[y]};
            // Crossings at the rim have fewer than four roads: 4 columns and 3 rows give 2 such
            // points.
            if (x && y && x + 1 < columns.size() && y + 1 < rows.size()) intersectionPoints.push_back(crossing);
            if (x) processedLines.push_back(std::make_unique<PathLine>(Vector2(columns[x - 1], rows[y]), crossing));
            if (y) processedLines.push_back(std::make_unique<PathLine>(Vector2(columns[x], rows[y - 1]), crossing));
        }
    }
    // The ends of neighbouring roads still coincide here; after the shortening they could no
    // longer be matched.
    Connect();
    // A radius of 4 draws each end back by 0.5.
    for (auto& line : processedLines) line->Offset(-radius / 4);
    List<std::unique_ptr<PathLine>> connectors;
    auto add = [&](const PathLine::Vertice& from, const List<PathLine::Vertice*>& connections) {
        for (auto* to : connections) {
            auto connector = std::make_unique<PathLine>(from.pos, to->pos);
            auto isSame = [&](auto& other) { return other->Equals(*connector); };
            // Each pair of ends turns up once from either side, so the second connector is
            // dropped. Four roads at a crossing give 6.
            if (std::ranges::none_of(connectors, isSame)) connectors.push_back(std::move(connector));
        }
    };
    for (auto& line : processedLines) {
        add(line->start, line->startConnections);
        add(line->end, line->endConnections);
    }
    for (auto& connector : connectors) processedLines.push_back(std::move(connector));
    // The links still name ends across the gap; now each end gets those of the connectors that
    // touch it.
    Connect();
}
