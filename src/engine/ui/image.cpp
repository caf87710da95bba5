/*
 * Draws a sprite, or a plain area without one, into the rectangle of its object. Draw picks the
 * way: sliced and tiled sprites go through DrawBordered, everything else through DrawPart as a fan
 * of triangles. For a filled image FilledPart supplies the fan, in coordinates of the unit square
 * that DrawPart maps to both the area and the texture.
 */
#include "engine/ui/image.h"

DESCRIBE(Image, sprite, type, preserveAspect, fillCenter, fillMethod, fillAmount, fillClockwise, fillOrigin,
         useSpriteMesh)
    .SavedPrefix("m_")
    .Needs<RectTransform>();

constexpr float kUnit = 100;  // units of the canvas for one of the sprite

void Image::SetSprite(Ref<Sprite> to) {
    sprite = to;
    Changed();
}

void Image::SetOverrideSprite(Ref<Sprite> to) {
    overrideSprite = to;
    Changed();
}

void Image::SetFillAmount(float part) {
    fillAmount = Clamp01(part);
    Changed();
}

// ---- drawing

namespace {

// Where a ray from a point within the unit square leaves it.
Vector2 ExitOfSquare(Vector2 from, float degrees) {
    Vector2 direction(std::cos(degrees / kDegrees), std::sin(degrees / kDegrees));
    auto distanceToSide = [](float start, float step) {
        // Rounding makes the cosine of 90 degrees slightly different from 0. From a corner, such a
        // tiny step could give the distance 0 and end the ray where it starts.
        if (std::abs(step) < 1e-6f) return 1e6f;  // along the side, so it never gets there
        return step > 0 ? (1 - start) / step : -start / step;
    };
    return from + direction * std::min(distanceToSide(from.x, direction.x), distanceToSide(from.y, direction.y));
}

// A negative fullAngle turns clockwise.
struct Fan {
    Vector2 center;
    float startAngle, fullAngle;  // degrees, counter-clockwise
};

// Sides and corners are numbered clockwise from the lower side and the lower left corner; a full turn starts at the
// lower, right, upper or left side.
Fan FanFor(Image::FillMethod method, int origin, bool clockwise) {
    // The direction from the numbered side into the square: origin 0 gives 90 degrees, so the
    // side's middle is (0.5, 0). Clockwise, the half turn then runs from 180 degrees to 0, and the
    // quarter turn at the lower left corner from 90 to 0.
    float inward = 90 - 90.f * origin, sign = clockwise ? 1 : -1;
    Vector2 side = Vector2(0.5f, 0.5f) - Vector2(std::cos(inward / kDegrees), std::sin(inward / kDegrees)) * 0.5f;
    if (method == Image::FillMethod::Radial180) return {side, inward + 90 * sign, -180 * sign};
    if (method == Image::FillMethod::Radial360) return {{0.5f, 0.5f}, -90 + 90.f * origin, -360 * sign};
    Vector2 corner(origin >= 2, origin == 1 || origin == 2);
    return {corner, inward - 45 + 45 * sign, -90 * sign};
}

}  // namespace

// The filled part of the unit square, as a fan of triangles: their common point, then the points around it.
List<Vector2> Image::FilledPart() const {
    if (fillMethod == FillMethod::Horizontal || fillMethod == FillMethod::Vertical) {
        // From the far side, an amount of 0.25 fills 0.75 to 1.
        float from = fillOrigin ? 1 - fillAmount : 0, to = from + fillAmount;
        if (fillMethod == FillMethod::Horizontal) return {{from, 0}, {from, 1}, {to, 1}, {to, 0}};
        return {{0, from}, {0, to}, {1, to}, {1, from}};
    }
    auto [center, startAngle, fullAngle] = FanFor(fillMethod, fillOrigin, fillClockwise);
    float sign = fullAngle > 0 ? 1 : -1;
    float filledTurn = std::abs(fullAngle) * fillAmount;
    // Turns are measured from the start in the direction of filling. Corners passed on the way
    // become points too, otherwise the fan would cut them off. A full-turn fill from below,
    // clockwise by 0.25, has the turns 0, 45 and 90, which give (0.5, 0), (0, 0) and (0, 0.5).
    List<float> turns = {0, filledTurn};
    for (Vector2 corner : {Vector2(0, 0), Vector2(1, 0), Vector2(1, 1), Vector2(0, 1)}) {
        Vector2 toCorner = corner - center;
        float turn = Repeat((std::atan2(toCorner.y, toCorner.x) * kDegrees - startAngle) * sign, 360);
        // A corner that is the centre itself has no direction, so it is left out.
        if (toCorner.SqrLength() > 0.01f && turn < filledTurn) turns.push_back(turn);
    }
    // The corners were tested in a fixed order, but the fan needs its points in the order of
    // turning.
    std::sort(turns.begin(), turns.end());
    List<Vector2> points = {center};
    for (float turn : turns) points.push_back(ExitOfSquare(center, startAngle + turn * sign));
    return points;
}

void Image::DrawPart(Painter& painter, Rect area, const List<Vector2>& points) const {
    auto* shown = ShownSprite();
    Rect uv{0, 0, 1, 1};
    if (shown) {
        Vector2 pixel(1.f / shown->texture->width, 1.f / shown->texture->height);
        uv = Rect::MinMax(shown->rect.Min() * pixel, shown->rect.Max() * pixel);
    }
    List<int32_t> triangles;
    // Five points give the triangles 0 1 2, 0 2 3 and 0 3 4. This needs an outline that the first
    // point sees completely.
    for (int i = 2; i < int(points.size()); ++i) triangles.insert(triangles.end(), {0, i - 1, i});
    auto* corner = painter.AddTriangles(shown ? shown->texture.get() : nullptr, points.size(), triangles);
    for (auto point : points)
        *corner++ = {transform->TransformPoint(area.Min() + area.Size() * point), uv.Min() + uv.Size() * point,
                     TintedColor()};
}

void Image::DrawBordered(Painter& painter, Rect area) const {
    auto* shown = ShownSprite();
    Matrix toWorld = transform->ToWorld();
    // Enlarging the axes and shrinking the area by the same factor keeps the size: 300 units
    // become 3, drawn at 100 each. Borders thereby get their size in sprite units; 20 pixels at
    // 100 pixels per unit are 20 units of the canvas.
    toWorld.x = toWorld.x * kUnit;
    toWorld.y = toWorld.y * kUnit;
    Rect small{area.x / kUnit, area.y / kUnit, area.width / kUnit, area.height / kUnit};
    auto mode = type == ImageType::Tiled ? SpriteDrawMode::Tiled : SpriteDrawMode::Sliced;
    if (fillCenter) {
        painter.AddSprite(*shown, small, toWorld, TintedColor(), mode);
        return;
    }
    // Only the frame: strip by strip.
    float unit = 1 / shown->pixelsPerUnit;
    auto [left, bottom, right, top] = shown->border;
    Vector2 lo = small.Min() + Vector2(left, bottom) * unit;
    Vector2 hi = small.Max() - Vector2(right, top) * unit;
    Rect outerClip = painter.Clip();
    // The whole sprite is drawn four times, clipped to the lower, upper, left and right strip. The
    // side strips end where the other two begin, so no translucent corner is painted twice.
    for (Rect strip : {Rect::MinMax(small.Min(), {small.XMax(), lo.y}), Rect::MinMax({small.x, hi.y}, small.Max()),
                       Rect::MinMax({small.x, lo.y}, {lo.x, hi.y}), Rect::MinMax({hi.x, lo.y}, {small.XMax(), hi.y})}) {
        painter.NarrowClip(Rect::MinMax(toWorld.Point(strip.Min()), toWorld.Point(strip.Max())));
        painter.AddSprite(*shown, small, toWorld, TintedColor(), mode);
        // NarrowClip can only shrink the clip, so the next strip must start from the outer one
        // again.
        painter.SetClip(outerClip);
    }
}

void Image::Draw(Painter& painter) const {
    auto* shown = ShownSprite();
    Rect area = GetRectTransform().GetRect();
    if (shown && (type == ImageType::Sliced || type == ImageType::Tiled)) {
        DrawBordered(painter, area);
        return;
    }
    if (preserveAspect && shown) {
        Vector2 size = shown->Size();
        // The smaller ratio lets the whole sprite fit: a square one in an area of 200 by 100
        // becomes 100 by 100, in the middle.
        size *= std::min(area.width / size.x, area.height / size.y);
        area = {area.Center().x - size.x / 2, area.Center().y - size.y / 2, size.x, size.y};
    }
    DrawPart(painter, area, type == ImageType::Filled ? FilledPart() : List<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
}
