/*
 * Turns lines and trails into ribbons, which do the drawing. Both renderers build a new Ribbon
 * from their points whenever their bounds or their picture are asked for, and share
 * SetWidthsAndColors for width, colour and texture position. No ribbon is kept, so whatever alters
 * the points or their look reports it with Changed(). A line gets its points from its setters, a
 * trail collects them itself in LateUpdate.
 */
#include "engine/draw/line.h"

#include "engine/draw/ribbon.h"
#include "engine/scene/frame.h"

DESCRIBE(LitRenderer, shadowCastingMode, receiveShadows, motionVectorGenerationMode, lightProbeUsage,
         reflectionProbeUsage);
DESCRIBE(LineRenderer, positions, useWorldSpace, loop, widthMultiplier, startColor, endColor, numCornerVertices,
         numCapVertices, alignment, textureMode, widthCurve, allowOcclusionWhenDynamic, generateLightingData);
DESCRIBE(TrailRenderer, time, minVertexDistance, widthMultiplier, widthCurve, startColor, endColor);

namespace {

Bounds RibbonBounds(const Ribbon& ribbon) {
    if (ribbon.points.empty()) return {};
    // Starts at the first point, so that the world's origin isn't included by mistake.
    Bounds bounds{ribbon.points[0].position, {}};
    for (auto& point : ribbon.points) {
        Vector3 reach(point.width, point.width);  // a pointed corner reaches beyond half the width
        bounds.Encapsulate(point.position - reach);
        bounds.Encapsulate(point.position + reach);
    }
    return bounds;
}

// Gives each point its width and colour, by the fraction of the line's length that lies before it.
void SetWidthsAndColors(Ribbon& ribbon, const AnimationCurve& width, float multiplier, Color start, Color end) {
    auto& points = ribbon.points;
    float length = 0, lengthBefore = 0;
    for (size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1].position, points[i].position);
    for (size_t i = 0; i < points.size(); ++i) {
        if (i) lengthBefore += Distance(points[i - 1].position, points[i].position);
        float part = length > 0 ? lengthBefore / length : 0;
        points[i].width = std::max(width.Evaluate(part) * multiplier, 0.f);
        points[i].color = Lerp(start, end, part);
        points[i].textureU = part;
    }
}

}  // namespace

void LineRenderer::SetPositions(std::vector<Vector3> points) {
    positions = std::move(points);
    Changed();
}

void LineRenderer::SetPosition(int index, Vector3 point) {
    // A negative index becomes a huge one here, so at() throws for it too, before anything has
    // changed.
    positions.at(index) = point;
    Changed();
}

void LineRenderer::SetWorldSpace(bool on) {
    useWorldSpace = on;
    Changed();
}

void LineRenderer::SetLoop(bool on) {
    loop = on;
    Changed();
}

// This also sets the multiplier back to 1, the default of SetWidthCurve.
void LineRenderer::SetWidth(float start, float end) { SetWidthCurve(AnimationCurve::Linear(0, start, 1, end)); }

void LineRenderer::SetWidthCurve(AnimationCurve curve, float multiplier) {
    widthCurve = std::move(curve);
    widthMultiplier = multiplier;
    Changed();
}

void LineRenderer::SetColors(Color start, Color end) {
    startColor = start;
    endColor = end;
    Changed();
}

void LineRenderer::SetRoundness(int cornerVertices, int capVertices) {
    numCornerVertices = cornerVertices;
    numCapVertices = capVertices;
    Changed();
}

Ribbon LineRenderer::MakeRibbon() const {
    Ribbon band;
    band.loop = loop;
    band.cornerSteps = Clamp(numCornerVertices, 0, 90);
    band.capSteps = Clamp(numCapVertices, 0, 90);
    // Lengths are measured after this step, so in world units. The object's scale moves the points
    // but doesn't change the widths.
    for (auto& position : positions)
        band.points.push_back({useWorldSpace ? position : transform->TransformPoint(position)});
    SetWidthsAndColors(band, widthCurve, widthMultiplier, startColor, endColor);
    float lengthBefore = 0;
    for (size_t i = 0; i < band.points.size(); ++i) {
        auto& point = band.points[i];
        if (i) lengthBefore += Distance(band.points[i - 1].position, point.position);
        switch (textureMode) {
            case LineTextureMode::Stretch: break;  // SetWidthsAndColors did it
            // Counted in widths: 2 units along a line that is 0.5 wide gives 4. A point without
            // width gets 0 instead of a division by zero.
            case LineTextureMode::Tile: point.textureU = point.width > 0 ? lengthBefore / point.width : 0; break;
            case LineTextureMode::DistributePerSegment:
                // Five points get 0, 0.25, 0.5, 0.75 and 1, however far apart they are. The lower
                // limit of 1 keeps a single point from dividing by zero.
                point.textureU = float(i) / std::max<float>(band.points.size() - 1, 1);
                break;
            case LineTextureMode::RepeatPerSegment: point.textureU = float(i); break;
        }
    }
    return band;
}

Bounds LineRenderer::GetBounds() const { return RibbonBounds(MakeRibbon()); }
void LineRenderer::Draw(Painter& painter) const { MakeRibbon().Draw(painter); }

// ---- trails

void TrailRenderer::Clear() {
    places.clear();
    Changed();
}

void TrailRenderer::OnEnable() {
    Super::OnEnable();
    // Otherwise the trail would stretch from where the object was disabled to where it is now.
    places.clear();
}

void TrailRenderer::LateUpdate() {
    // Asked before old places are erased, so that Changed() is also called in the frame in which
    // the trail vanishes.
    bool wasVisible = places.size() > 1;
    std::erase_if(places, [&](auto& place) { return Time::IsPast(place.visitTime + time); });
    Vector3 position = transform->Position();
    // An object at rest adds no places, so its trail shortens from the old end. When the last one
    // has expired, the present place is added, and a single place doesn't count as visible.
    if (places.empty() || Distance(places.back().position, position) >= minVertexDistance)
        places.push_back({position, Time::Now()});
    if (wasVisible || places.size() > 1) Changed();
}

Ribbon TrailRenderer::MakeRibbon() const {
    Ribbon band;
    // The object's present position comes first, then the places from newest to oldest. So the
    // trail reaches the object even between two places, and part 0 of the width curve lies at the
    // object.
    band.points.push_back({transform->Position()});
    for (size_t i = places.size(); i-- > 0;) band.points.push_back({places[i].position});
    SetWidthsAndColors(band, widthCurve, widthMultiplier, startColor, endColor);
    return band;
}

Bounds TrailRenderer::GetBounds() const { return RibbonBounds(MakeRibbon()); }
void TrailRenderer::Draw(Painter& painter) const { MakeRibbon().Draw(painter); }
