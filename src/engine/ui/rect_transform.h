#pragma once
#include "engine/scene/game_object.h"

// Short names for usual anchors, in content. {"anchor": "UpperRight"} ties the rectangle's upper right corner to its
// parent's. "Stretch" fills the parent: then sizeDelta is how much larger than the parent it is.
enum class RectAnchor {
    Custom,
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
    Stretch
};

// The place of a widget: a rectangle that follows its parent's. Two anchors mark a part of the parent's rectangle, from
// (0, 0), the lower left corner, to (1, 1). The widget is larger than this part by sizeDelta. The pivot is a point of
// the widget, also from (0, 0) to (1, 1). anchoredPosition leads to it from the same point of the marked part. In
// content, "at" is the anchoredPosition.
class RectTransform : public Transform {
    COMPONENT(RectTransform, Transform)

    Vector2 AnchoredPosition() const { return anchoredPosition; }
    Vector2 SizeDelta() const { return sizeDelta; }
    Vector2 Pivot() const { return pivot; }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 size);
    void SetPivot(Vector2 pivot);
    void SetSize(Vector2 size);  // of the whole rectangle, whatever its anchors are

    Rect GetRect() const;  // relative to the pivot, in its own units
    Vector2 Size() const { return GetRect().Size(); }
    std::array<Vector3, 4> WorldCorners() const;  // lower left, upper left, upper right, lower right
    Rect WorldRect() const;
    bool Contains(Vector2 worldPoint) const {
        auto& world = ToWorld();  // a widget that is scaled to 0 covers nothing
        return Vector2(world.x).Cross(world.y) != 0 && GetRect().Contains(InverseTransformPoint(Vector3(worldPoint)));
    }

    bool clips = false;  // things below it can be seen and touched only within it

    void SetLocalPosition(Vector3 position) override;
    void SetParent(Transform* parent, KeepPlace keep = KeepPlace::InWorld) override;
    void SetAt(Vector3 at) override;
    void OnFieldsRead() override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    Vector2 AnchorPoint() const;  // where anchoredPosition starts
    void Arrange();

    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, anchoredPosition, sizeDelta{100, 100}, pivot{0.5f, 0.5f};
    RectAnchor anchor = RectAnchor::Custom;
};
