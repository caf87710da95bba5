#pragma once
#include "core/objects/interactive.h"

// A map or a list that a finger scrolls. Its edges never come into the view.
class GPSMapSlider : public KTInteractive {
    COMPONENT(GPSMapSlider, KTInteractive)
    Bounds _bounds;                // the window that shows the content
    Ref<Transform> localBoundsTo;  // the window moves with this object
    Vector2 contentSize;
    Ref<Transform> content;

    Bounds ViewBounds() const;
    void TryToMove(Vector2 position);
    // Scrolls so that a place comes near the middle. part: how much of the missing way to scroll now.
    void ScrollTo(Vector2 position, float part = 1);

    void OnPointerDown(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void Update() override;

  private:
    Vector2 lastPosition, delta;
    bool pointerDown = false;
    bool isOtherFinger = false;  // another finger scrolls from now on
    int heldFrame = 0;
};
