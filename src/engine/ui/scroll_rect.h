#pragma once
#include "engine/ui/slider.h"

// A view of something larger, which fingers can scroll. The content lies below the viewport and is visible only within
// it. Without a viewport, this object is the viewport.
class ScrollRect : public Component, public IDragHandler {
    COMPONENT(ScrollRect, Component)
    enum class MovementType { Unrestricted, Elastic, Clamped };
    enum class ScrollbarVisibility { Permanent, AutoHide, AutoHideAndExpandViewport };

    ScrollRectEvent onValueChanged;  // whenever the content has moved, by fingers, by itself or by code

    // Which part of the content is seen: (0, 0) is its lower left end, (1, 1) the upper right one.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    RectTransform* GetContent() const { return content; }
    RectTransform* Viewport() const;
    bool IsHorizontal() const { return horizontal; }
    bool IsVertical() const { return vertical; }
    MovementType Movement() const { return movementType; }
    void StopMovement() { velocity = {}; }

    void OnEnable() override;
    void Start() override;
    void LateUpdate() override;
    void OnGrab(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;
    void OnLetGo(const Pointer& pointer) override;

  private:
    Rect ContentArea() const;    // in the viewport's space
    Vector2 HiddenSize() const;  // how much of the content doesn't fit into the viewport
    Vector2 Excess(Vector2 move = {}) const;
    void Shift(Vector2 step);
    void Coast();
    void ShowBar(Scrollbar* bar, ScrollbarVisibility visibility, float spacing, float Vector2::*axis);
    void FollowHorizontalBar(float value) { SetNormalizedPosition({value, NormalizedPosition().y}); }
    void FollowVerticalBar(float value) { SetNormalizedPosition({NormalizedPosition().x, value}); }

    Ref<RectTransform> content, viewport;
    bool horizontal = true, vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;  // seconds in which it swings back
    bool inertia = true;
    float decelerationRate = 0.135f;  // the part of its speed that is left after a second
    float scrollSensitivity = 1;      // of mouse wheels; only kept for saved rooms
    Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;
    ScrollbarVisibility horizontalScrollbarVisibility{}, verticalScrollbarVisibility{};
    float horizontalScrollbarSpacing = 0, verticalScrollbarSpacing = 0;

    bool isHeld = false;
    Vector2 fingerAtGrab, contentAtGrab;  // places in the viewport's space
    Vector2 velocity;
    Vector2 lastContentPosition;
};
