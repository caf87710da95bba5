/*
 * Moves a content rectangle behind a viewport by finger, by momentum and by scroll bars. While a
 * finger holds it, OnDrag places the content and LateUpdate measures its velocity. After OnLetGo,
 * Coast uses up that velocity or springs the content back. The limits come from Excess, which
 * compares ContentArea with the view in the viewport's space. LateUpdate reports a move last, by
 * comparing the content's place with that of the frame before.
 */
#include "engine/ui/scroll_rect.h"

#include "engine/scene/frame.h"

DESCRIBE(ScrollRect, content, horizontal, vertical, movementType, elasticity, inertia, decelerationRate,
         scrollSensitivity, viewport, horizontalScrollbar, verticalScrollbar, horizontalScrollbarVisibility,
         verticalScrollbarVisibility, horizontalScrollbarSpacing, verticalScrollbarSpacing, onValueChanged)
    .SavedPrefix("m_")
    .Needs<RectTransform>();

namespace {

constexpr float Vector2::*kAxes[] = {&Vector2::x, &Vector2::y};

// How far the content follows a pull beyond its end, like a rubber band.
float Stretched(float pull, float length) {
    // Keeps the sign of pull and levels off towards length. With a length of 200, a pull of 100
    // gives (1 - 1 / 1.275) * 200, about 43.
    return std::copysign((1 - 1 / (std::abs(pull) * 0.55f / std::max(length, 1.f) + 1)) * length, pull);
}

// Shortens a distance towards 0 like a spring that doesn't swing. Returns what is left after this frame.
float Spring(float distance, float& speed, float time) {
    float pace = 2 / std::max(time, 0.001f);
    float x = pace * Time::kFrame;
    // Close to exp(-x), so a long frame can't make the spring overshoot wildly. The caller must
    // keep speed for the next frame.
    float fade = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float step = (speed + pace * distance) * Time::kFrame;
    speed = (speed - pace * step) * fade;
    return (distance + step) * fade;
}

}  // namespace

RectTransform* ScrollRect::Viewport() const {
    // The cast isn't checked: it relies on Needs<RectTransform>() above.
    return viewport ? viewport.get() : static_cast<RectTransform*>(transform);
}

// A content that is smaller than the view counts as large as the view. Its pivot decides on which sides it grows.
Rect ScrollRect::ContentArea() const {
    Rect world = content->WorldRect();
    Rect view = Viewport()->GetRect();
    Vector2 min = Viewport()->InverseTransformPoint(Vector3(world.Min()));
    Vector2 max = Viewport()->InverseTransformPoint(Vector3(world.Max()));
    Vector2 pivot = content->Pivot();
    for (auto axis : kAxes) {
        // A content 60 high in a view of 100 leaves a room of 40. With a pivot of 1 all of it is
        // added below, so the content rests at the top. Without this, Excess could find a gap at
        // both ends.
        float room = view.Size().*axis - (max.*axis - min.*axis);
        if (room > 0) {
            min.*axis -= room * pivot.*axis;
            max.*axis += room * (1 - pivot.*axis);
        }
    }
    return Rect::MinMax(min, max);
}

Vector2 ScrollRect::HiddenSize() const { return ContentArea().Size() - Viewport()->Size(); }

// How far the content must move to fill the view again, after it has moved by move.
Vector2 ScrollRect::Excess(Vector2 move) const {
    Rect area = ContentArea();
    Rect view = Viewport()->GetRect();
    Vector2 atMin = view.Min() - area.Min() - move;
    Vector2 atMax = view.Max() - area.Max() - move;
    Vector2 excess;
    if (movementType == MovementType::Unrestricted) return {};
    // With a view from 0 to 100, an area from -50 to 150 and a move of 70, atMin is 0 + 50 - 70 =
    // -20: the content must go back by 20.
    for (auto axis : kAxes) excess.*axis = atMin.*axis < 0 ? atMin.*axis : std::max(atMax.*axis, 0.f);
    return excess;
}

void ScrollRect::Shift(Vector2 step) { content->SetAnchoredPosition(content->AnchoredPosition() + step); }

Vector2 ScrollRect::NormalizedPosition() const {
    if (!content) return {};
    Vector2 hidden = HiddenSize();
    Vector2 seen = Viewport()->GetRect().Min() - ContentArea().Min();
    Vector2 position;
    // An axis with nothing hidden gives 0 instead of a division by 0.
    for (auto axis : kAxes) position.*axis = hidden.*axis > 0.01f ? seen.*axis / hidden.*axis : 0;
    return position;
}

void ScrollRect::SetNormalizedPosition(Vector2 position) {
    if (content) Shift(Viewport()->GetRect().Min() - ContentArea().Min() - HiddenSize() * position);
}

// ---- a frame

void ScrollRect::OnEnable() { Viewport()->clips = true; }

void ScrollRect::Start() {
    // Otherwise the first LateUpdate would take the content's starting place for a move.
    if (content) lastContentPosition = content->AnchoredPosition();
    if (horizontalScrollbar) Listen(horizontalScrollbar->onValueChanged, &Self::FollowHorizontalBar);
    if (verticalScrollbar) Listen(verticalScrollbar->onValueChanged, &Self::FollowVerticalBar);
}

void ScrollRect::LateUpdate() {
    if (!content) return;
    if (!isHeld) Coast();
    ShowBar(horizontalScrollbar, horizontalScrollbarVisibility, horizontalScrollbarSpacing, &Vector2::x);
    ShowBar(verticalScrollbar, verticalScrollbarVisibility, verticalScrollbarSpacing, &Vector2::y);
    Vector2 moved = content->AnchoredPosition() - lastContentPosition;
    if (isHeld) velocity = Lerp(velocity, moved / Time::kFrame, 10 * Time::kFrame);
    // Comes before the event, so a move that a listener makes is reported in the next frame.
    lastContentPosition += moved;
    if (moved != Vector2()) onValueChanged(NormalizedPosition());
}

void ScrollRect::Coast() {
    Vector2 excess = Excess();
    Vector2 step;
    for (auto axis : kAxes) {
        float& speed = velocity.*axis;
        if (movementType == MovementType::Elastic && std::abs(excess.*axis) > 0.01f) {
            // The content is -excess away from its resting place. If 10 becomes 8 in this frame,
            // the step is the difference, 2.
            step.*axis = excess.*axis + Spring(-excess.*axis, speed, elasticity);
            continue;
        }
        // The power makes decelerationRate count per second, whatever the length of a frame.
        speed *= inertia ? std::pow(decelerationRate, Time::kFrame) : 0;
        if (std::abs(speed) < 1) speed = 0;
        step.*axis = speed * Time::kFrame;
    }
    if (movementType == MovementType::Clamped) step += Excess(step);
    if (step != Vector2()) Shift(step);
}

void ScrollRect::ShowBar(Scrollbar* bar, ScrollbarVisibility visibility, float spacing, float Vector2::*axis) {
    if (!bar) return;
    bool needed = HiddenSize().*axis > 0.01f;
    bar->SetSize(Viewport()->Size().*axis / std::max(ContentArea().Size().*axis, 1.f));
    // Scrollbar::SetValue raises no event, so this doesn't come back through FollowHorizontalBar
    // or FollowVerticalBar.
    bar->SetValue(NormalizedPosition().*axis);
    if (visibility == ScrollbarVisibility::Permanent) return;
    bar->gameObject->SetActive(needed);
    if (visibility == ScrollbarVisibility::AutoHide) return;
    auto across = axis == &Vector2::x ? &Vector2::y : &Vector2::x;
    auto* area = As<RectTransform>(bar->transform);
    Vector2 size = Viewport()->SizeDelta();
    // A horizontal bar takes height from the viewport, a vertical one width. A bar 20 thick with a
    // spacing of 5 gives -25.
    size.*across = needed ? -(area->Size().*across + spacing) : 0;
    Viewport()->SetSizeDelta(size);
}

// ---- fingers

void ScrollRect::OnGrab(const Pointer& pointer) {
    if (!content) return;
    isHeld = true;
    velocity = {};
    fingerAtGrab = pointer.PositionIn(*Viewport());
    contentAtGrab = content->AnchoredPosition();
}

void ScrollRect::OnDrag(const Pointer& pointer) {
    if (!isHeld || !content) return;
    // Counts from the places at the grab, not from the last drag, so the shortening by Stretched
    // doesn't add up.
    Vector2 step = contentAtGrab + pointer.PositionIn(*Viewport()) - fingerAtGrab - content->AnchoredPosition();
    if (!horizontal) step.x = 0;
    if (!vertical) step.y = 0;
    Vector2 excess = Excess(step);
    Vector2 view = Viewport()->Size();
    // Stops at the end first. Elastic then lets the content go beyond it again, but only by the
    // stretched part.
    step += excess;
    if (movementType == MovementType::Elastic)
        step = step - Vector2(Stretched(excess.x, view.x), Stretched(excess.y, view.y));
    Shift(step);
}

void ScrollRect::OnLetGo(const Pointer&) { isHeld = false; }
