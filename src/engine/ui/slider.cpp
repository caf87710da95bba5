/*
 * Turns a finger's place along a track into a value, and a value into anchors for a fill or a
 * handle. Both controls work in fractions of the track: PlaceOn reads one from the finger and Span
 * writes one to a rectangle, and both handle the direction. OnGrab must set gripOffset before
 * OnDrag uses it. Only OnDrag raises onValueChanged, while the setters just store and show the
 * value.
 */
#include "engine/ui/slider.h"

DESCRIBE(Slider, fillRect, handleRect, direction, minValue, maxValue, wholeNumbers, value, onValueChanged)
    .SavedPrefix("m_");
DESCRIBE(Scrollbar, handleRect, direction, value, size, numberOfSteps, onValueChanged).SavedPrefix("m_");

namespace {

bool IsUpright(SlideDirection direction) { return direction >= SlideDirection::BottomToTop; }
bool IsBackwards(SlideDirection direction) {
    return direction == SlideDirection::RightToLeft || direction == SlideDirection::TopToBottom;
}

// Stretches a rectangle over a part of its parent. from and to are fractions of the parent's length.
void Span(RectTransform& rect, SlideDirection direction, float from, float to) {
    if (IsBackwards(direction)) {
        // From right to left, 0 to 0.3 becomes 0.7 to 1. The swap keeps from the smaller one.
        std::swap(from, to);
        from = 1 - from;
        to = 1 - to;
    }
    Vector2 min, max(1, 1);
    (IsUpright(direction) ? min.y : min.x) = from;
    (IsUpright(direction) ? max.y : max.x) = to;
    rect.SetAnchors(min, max);
}

// Where the finger is along the parent of a rectangle, 0 to 1.
float PlaceOn(const RectTransform* rect, SlideDirection direction, const Pointer& pointer) {
    auto parent = rect ? As<RectTransform>(rect->Parent().get()) : nullptr;
    if (!parent) return 0;
    Rect area = parent->GetRect();
    Vector2 place = pointer.PositionIn(*parent) - area.Min();
    float part = IsUpright(direction) ? Ratio(place.y, area.height) : Ratio(place.x, area.width);
    return IsBackwards(direction) ? 1 - part : part;
}

float Stepped(float value, int steps) {
    value = Clamp01(value);
    // With 5 steps, 0.6 becomes round(2.4) / 4 = 0.5. A single step would divide by 0, so it
    // counts as free movement.
    return steps > 1 ? std::round(value * (steps - 1)) / (steps - 1) : value;
}

}  // namespace

// ---- sliders

void Slider::SetValue(float to) {
    to = Clamp(to, minValue, maxValue);
    value = wholeNumbers ? std::round(to) : to;
    ShowValue();
}

void Slider::OnEnable() {
    Super::OnEnable();
    ShowValue();
}

void Slider::OnFieldsRead() {
    Super::OnFieldsRead();
    if (ActiveAndEnabled()) ShowValue();
}

void Slider::ShowValue() {
    float part = InverseLerp(minValue, maxValue, value);
    if (fillRect) Span(*fillRect, direction, 0, part);
    // Both anchors are at the same place, so the handle keeps its own length along the track.
    if (handleRect) Span(*handleRect, direction, part, part);
}

void Slider::OnGrab(const Pointer& pointer) {
    bool onHandle = handleRect && handleRect->Contains(pointer.WorldPosition());
    // Keeps the handle from jumping when it is held off its middle: at 0.5 with the finger at
    // 0.53, the offset is 0.03. Elsewhere the offset is 0 and the handle comes to the finger.
    gripOffset = onHandle ? PlaceOn(handleRect, direction, pointer) - InverseLerp(minValue, maxValue, value) : 0;
    OnDrag(pointer);
}

void Slider::OnDrag(const Pointer& pointer) {
    if (!IsInteractable()) return;
    float oldValue = value;
    SetValue(Lerp(minValue, maxValue, PlaceOn(handleRect ? handleRect : fillRect, direction, pointer) - gripOffset));
    // Compares after SetValue has clamped and rounded, so a drag within one whole number raises
    // nothing.
    if (value != oldValue) onValueChanged(value);
}

// ---- scroll bars

void Scrollbar::SetValue(float to) {
    value = Stepped(to, numberOfSteps);
    ShowValue();
}

void Scrollbar::SetSize(float part) {
    size = Clamp01(part);
    ShowValue();
}

void Scrollbar::OnEnable() {
    Super::OnEnable();
    ShowValue();
}

void Scrollbar::OnFieldsRead() {
    Super::OnFieldsRead();
    if (ActiveAndEnabled()) ShowValue();
}

void Scrollbar::ShowValue() {
    // The handle's start has only 1 - size to move in. With a size of 0.2, a value of 1 spans 0.8
    // to 1.
    float start = value * (1 - size);
    if (handleRect) Span(*handleRect, direction, start, start + size);
}

void Scrollbar::OnGrab(const Pointer& pointer) {
    bool onHandle = handleRect && handleRect->Contains(pointer.WorldPosition());
    // Measured from the handle's start, unlike the slider's. Beside the handle, half its size
    // brings its middle to the finger.
    gripOffset = onHandle ? PlaceOn(handleRect, direction, pointer) - value * (1 - size) : size / 2;
    OnDrag(pointer);
}

void Scrollbar::OnDrag(const Pointer& pointer) {
    // A full handle has no room to move, and 1 - size would divide by 0 below.
    if (!IsInteractable() || size >= 1) return;
    float oldValue = value;
    // The reverse of ShowValue: with a size of 0.2, a touch at 0.5 beside the handle gives (0.5 -
    // 0.1) / 0.8 = 0.5.
    SetValue((PlaceOn(handleRect, direction, pointer) - gripOffset) / (1 - size));
    if (value != oldValue) onValueChanged(value);
}
