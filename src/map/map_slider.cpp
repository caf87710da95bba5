/*
 * Scrolls content behind a window by finger, by momentum or by ScrollTo. Each of them hands
 * TryToMove a wished middle for the content, which is limited there. Update goes on with delta,
 * the last finger step, once the finger is lifted.
 */
#include "map/map_slider.h"

#include "engine/scene/frame.h"

DESCRIBE(GPSMapSlider, _bounds, localBoundsTo, contentSize, content);

Bounds GPSMapSlider::ViewBounds() const {
    Bounds view = _bounds;
    if (localBoundsTo) view.center = view.center + localBoundsTo->Position();
    return view;
}

void GPSMapSlider::TryToMove(Vector2 position) {
    Vector2 viewMin = ViewBounds().Min();
    Vector2 viewMax = ViewBounds().Max();
    auto keepInView = [](float middle, float size, float viewMin, float viewMax) {
        // Smaller content would reverse the limits below, so it isn't held. Content of 20 in a
        // view from -5 to 5 can have its middle from 5 - 10 = -5 to -5 + 10 = 5.
        if (size <= viewMax - viewMin) return middle;
        return Clamp(middle, viewMax - size / 2, viewMin + size / 2);
    };
    content->SetPosition({keepInView(position.x, contentSize.x, viewMin.x, viewMax.x),
                          keepInView(position.y, contentSize.y, viewMin.y, viewMax.y), 0});
}

void GPSMapSlider::ScrollTo(Vector2 position, float part) {
    Vector2 middle = ViewBounds().center;
    Vector2 tolerance = ViewBounds().extents / 8;
    Vector2 offset = position - middle;  // and now without the part that is near enough
    // With a tolerance of 1, an offset of 3 leaves 2 to scroll, and 0.5 leaves nothing.
    offset.x -= Clamp(offset.x, -tolerance.x, tolerance.x);
    offset.y -= Clamp(offset.y, -tolerance.y, tolerance.y);
    TryToMove(Vector2(content->Position()) - offset * std::min(part, 1.f));
}

void GPSMapSlider::OnPointerDown(Vector2 position) {
    lastPosition = position;
    isOtherFinger = pointerDown;
    pointerDown = true;
}

// Of several fingers the first one scrolls.
void GPSMapSlider::OnPointerHold(Vector2 position) {
    if (heldFrame == Time::FrameCount()) return;
    heldFrame = Time::FrameCount();
    pointerDown = true;
    // After a change of finger, lastPosition belongs to the other one, and the difference would
    // make the content jump.
    delta = isOtherFinger ? Vector2() : position - lastPosition;
    isOtherFinger = false;
    lastPosition = position;
    Vector2 size = ViewBounds().Size();
    if (contentSize.x < size.x) delta.x = 0;
    if (contentSize.y < size.y) delta.y = 0;
    TryToMove(Vector2(content->Position()) + delta);
}

void GPSMapSlider::OnPointerUp(Vector2) {
    pointerDown = false;
    isOtherFinger = true;
}

void GPSMapSlider::Update() {
    if (pointerDown || delta.Length() <= 0.1f) return;
    delta = Lerp(delta, {}, Time::Delta() * 10);
    TryToMove(Vector2(content->Position()) + delta * 2);
}
