#pragma once
#include "engine/draw/renderer.h"
#include "engine/scene/curve.h"

struct Ribbon;

// The light settings that rooms save for lines and meshes. The town has no light: they are only kept for the sibling
// apps that share these rooms.
class LitRenderer : public Renderer {
    COMPONENT(LitRenderer, Renderer)
    int shadowCastingMode = 1, lightProbeUsage = 0, reflectionProbeUsage = 0, motionVectorGenerationMode = 0;
    bool receiveShadows = true;
};

enum class LineAlignment { View, TransformZ };
enum class LineTextureMode { Stretch, Tile, DistributePerSegment, RepeatPerSegment };

// Draws a line through points. These are places in the world, or relative to its object.
class LineRenderer : public LitRenderer {
    COMPONENT(LineRenderer, LitRenderer)

    const std::vector<Vector3>& Positions() const { return positions; }
    void SetPositions(std::vector<Vector3> points);
    void SetPosition(int index, Vector3 point);  // throws std::out_of_range
    void SetWorldSpace(bool on);
    void SetLoop(bool on);
    void SetWidth(float start, float end);
    void SetWidthCurve(AnimationCurve curve, float multiplier = 1);  // along the line, from 0 to 1
    Color StartColor() const { return startColor; }
    void SetColors(Color start, Color end);
    void SetRoundness(int cornerVertices, int capVertices);

    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;

  private:
    Ribbon MakeRibbon() const;

    std::vector<Vector3> positions;
    bool useWorldSpace = true, loop = false;
    float widthMultiplier = 1;
    AnimationCurve widthCurve = AnimationCurve::Constant(0.1f);
    Color startColor = kWhite, endColor = kWhite;
    int numCornerVertices = 0, numCapVertices = 0;
    LineAlignment alignment = LineAlignment::View;  // makes no difference, because the town is flat
    LineTextureMode textureMode = LineTextureMode::Stretch;
    bool allowOcclusionWhenDynamic = true, generateLightingData = false;  // only kept for sibling apps
};

// Draws a line along the way that its object has gone in the last seconds.
class TrailRenderer : public Renderer {
    COMPONENT(TrailRenderer, Renderer)

    float time = 5;
    float minVertexDistance = 0.1f;  // in world units, between two points of the trail
    float widthMultiplier = 1;
    AnimationCurve widthCurve = AnimationCurve::Constant(0.2f);  // from the object (0) to the oldest place (1)
    Color startColor = kWhite, endColor = kWhite;

    void Clear();
    void OnEnable() override;
    void LateUpdate() override;
    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;

  private:
    Ribbon MakeRibbon() const;

    struct Place {
        Vector3 position;
        double visitTime;
    };
    std::vector<Place> places;  // oldest first
};
