#include "engine/draw/ribbon.h"

namespace {

// A line across the band. Between two cuts lie the body and, on each side, an edge one pixel wide that fades out.
struct Cut {
    Vector3 position;
    Vector2 left, right;  // how far the band reaches from there
    float halfWidth;
    Color color;
    float textureU;
};

Vector2 LeftOf(Vector2 direction) { return {-direction.y, direction.x}; }

Vector2 Turn(Vector2 v, float radians) {
    float c = std::cos(radians);
    float s = std::sin(radians);
    return {v.x * c - v.y * s, v.x * s + v.y * c};
}

// Cuts a band along its points.
class Cutter {
  public:
    explicit Cutter(const Ribbon& ribbon) : ribbon(ribbon) {
        for (auto& point : ribbon.points) {
            if (points.empty() || Distance(Vector2(points.back().position), Vector2(point.position)) > 1e-5f)
                points.push_back(point);
        }
    }

    std::vector<Cut> CutsAlong() {
        bool isClosed = ribbon.loop && points.size() > 2;
        if (isClosed) points.push_back(points.front());
        if (points.size() < 2) return {};
        size_t last = points.size() - 1;
        Vector2 firstDirection = Direction(0), lastDirection = Direction(last - 1);
        float roomAtSeam = std::min(Length(0), Length(last - 1));
        if (isClosed)
            AddCorner(points[0], lastDirection, firstDirection, roomAtSeam);
        else
            for (int i = ribbon.capSteps; i >= 0; --i) AddCap(points[0], -firstDirection, LeftOf(firstDirection), i);
        for (size_t i = 1; i < last; ++i)
            AddCorner(points[i], Direction(i - 1), Direction(i), std::min(Length(i - 1), Length(i)));
        if (isClosed)
            AddCorner(points[last], lastDirection, firstDirection, roomAtSeam);
        else
            for (int i = 0; i <= ribbon.capSteps; ++i) AddCap(points[last], lastDirection, LeftOf(lastDirection), i);
        return std::move(cuts);
    }

  private:
    using Point = Ribbon::Point;

    // Segment i lies between the points i and i + 1.
    Vector2 Segment(size_t i) const { return Vector2(points[i + 1].position) - Vector2(points[i].position); }
    Vector2 Direction(size_t segment) const { return Segment(segment).Normalized(); }
    float Length(size_t segment) const { return Segment(segment).Length(); }

    void AddCut(const Point& point, Vector2 left, Vector2 right, Vector2 offset = {}) {
        cuts.push_back({point.position + Vector3(offset), left, right, point.width / 2, point.color, point.textureU});
    }

    // A round end is a row of ever shorter cuts.
    void AddCap(const Point& point, Vector2 outward, Vector2 left, int step) {
        float angle = ribbon.capSteps ? kPi / 2 * step / ribbon.capSteps : 0;
        float halfWidth = point.width / 2;
        Vector2 reach = left * halfWidth * std::cos(angle);
        AddCut(point, reach, -reach, outward * halfWidth * std::sin(angle));
    }

    // On the outer side a corner follows an arc, while the inner side stays at the point where both edges meet. The
    // inner side must not reach farther than the room that the segments leave.
    void AddCorner(const Point& point, Vector2 before, Vector2 after, float room) {
        constexpr float kLargestPointedTurn = 0.6f;  // radians
        float angle = std::atan2(before.Cross(after), before.Dot(after));
        float halfWidth = point.width / 2;
        float reach = std::min(halfWidth / std::max(std::cos(angle / 2), 0.01f), std::max(room, halfWidth));
        Vector2 mitre = LeftOf(Turn(before, angle / 2)) * reach;
        if (std::abs(angle) < kLargestPointedTurn) {
            AddCut(point, mitre, -mitre);
            return;
        }
        for (int i = 0, steps = ribbon.cornerSteps + 1; i <= steps; ++i) {
            Vector2 arc = LeftOf(Turn(before, angle * i / steps)) * halfWidth;
            if (angle > 0)
                AddCut(point, mitre, -arc);
            else
                AddCut(point, arc, -mitre);
        }
    }

    const Ribbon& ribbon;
    std::vector<Point> points;  // without those that lie on the one before
    std::vector<Cut> cuts;
};

}  // namespace

void Ribbon::Draw(Painter& painter) const {
    auto cuts = Cutter(*this).CutsAlong();
    if (cuts.empty()) return;
    float softEdge = painter.pixelSize / 2;
    std::vector<int32_t> triangles;
    for (int i = 0; i + 1 < int(cuts.size()); ++i) {
        for (int side = 0; side < 3; ++side) {
            int a = i * 4 + side;
            triangles.insert(triangles.end(), {a, a + 4, a + 1, a + 1, a + 4, a + 5});
        }
    }
    auto* vertex = painter.AddTriangles(nullptr, cuts.size() * 4, triangles);
    for (auto& [position, left, right, halfWidth, color, textureU] : cuts) {
        // A band thinner than a pixel is drawn a pixel wide and paler.
        Color32 body(color.WithAlpha(Clamp01(color.a) * std::min(1.f, halfWidth / std::max(softEdge, 1e-9f))));
        Color32 edge(color.WithAlpha(0));
        Vector2 leftSoft = left.Normalized() * softEdge;
        Vector2 rightSoft = right.Normalized() * softEdge;
        bool isThin = halfWidth < softEdge;
        *vertex++ = {position + Vector3(right + rightSoft), {textureU, 0}, edge};
        *vertex++ = {position + Vector3(isThin ? Vector2() : right - rightSoft), {textureU, 0}, body};
        *vertex++ = {position + Vector3(isThin ? Vector2() : left - leftSoft), {textureU, 1}, body};
        *vertex++ = {position + Vector3(left + leftSoft), {textureU, 1}, edge};
    }
}
