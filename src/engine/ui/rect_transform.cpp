/*
 * Places a rectangle relative to its parent's. Anchors are shares of the parent's rectangle,
 * sizeDelta is added to the size between them, and anchoredPosition is the way from the anchor
 * point to the pivot. The setters keep anchoredPosition and the local position in step, and
 * Arrange passes changes on to the rectangles below. What may affect a layout group is also noted
 * there.
 */
#include "engine/ui/rect_transform.h"

#include "engine/ui/layout.h"

DESCRIBE(RectTransform, anchorMin, anchorMax, anchoredPosition, sizeDelta, pivot, anchor, clips)
    .ContentOnly({"anchor"});

namespace {

// The parent's rectangle, relative to the parent's pivot. Other parents count as a point in their middle.
Rect Around(const Transform& transform) {
    auto parent = As<RectTransform>(transform.Parent().get());
    return parent ? parent->GetRect() : Rect{};
}

}  // namespace

Rect RectTransform::GetRect() const {
    Vector2 size = sizeDelta;
    // With anchors at 0 and 1 in a parent 400 wide, a size delta of -20 gives 380. With equal
    // anchors the parent doesn't matter.
    if (anchorMin != anchorMax) size += (anchorMax - anchorMin) * Around(*this).Size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

Vector2 RectTransform::AnchorPoint() const {
    Rect around = Around(*this);
    // Between separate anchors, the pivot picks the point. In a parent from -200 to 200, anchors 0
    // and 0.5 with pivot 0.5 give -200 + 400 * 0.25 = -100.
    return around.Min() + around.Size() * (anchorMin + (anchorMax - anchorMin) * pivot);
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    Rect rect = GetRect();
    // Lower left, upper left, upper right, lower right, as seen without rotation.
    return {TransformPoint(rect.Min()), TransformPoint({rect.x, rect.YMax()}), TransformPoint(rect.Max()),
            TransformPoint({rect.XMax(), rect.y})};
}

Rect RectTransform::WorldRect() const {
    auto corners = WorldCorners();
    // Begins at a corner, since bounds that began at the origin would always include it.
    Bounds bounds{corners[0], {}};
    for (auto& corner : corners) bounds.Encapsulate(corner);
    return Rect::MinMax(bounds.Min(), bounds.Max());
}

// ---- changes

void RectTransform::SetAnchors(Vector2 min, Vector2 max) {
    if (min == anchorMin && max == anchorMax) return;
    anchorMin = min;
    anchorMax = max;
    Arrange();
}

void RectTransform::SetAnchoredPosition(Vector2 position) {
    if (position == anchoredPosition) return;
    anchoredPosition = position;
    // The base class's method, because the own one would work out anchoredPosition again. The
    // children move along, so they needn't be arranged.
    Super::SetLocalPosition({AnchorPoint() + anchoredPosition, LocalPosition().z});
}

void RectTransform::SetSizeDelta(Vector2 size) {
    // Without this, each Rebuild would note a change again, and the layout would never come to
    // rest.
    if (size == sizeDelta) return;
    sizeDelta = size;
    Arrange();
    LayoutGroup::NoteChange();
}

void RectTransform::SetPivot(Vector2 to) {
    if (to == pivot) return;
    pivot = to;
    Arrange();
}

// The anchors' part of the size stays: with delta -20 and size 380, asking for 300 gives delta
// -100.
void RectTransform::SetSize(Vector2 size) { SetSizeDelta(sizeDelta + size - Size()); }

void RectTransform::SetLocalPosition(Vector3 position) {
    Super::SetLocalPosition(position);
    // Otherwise the next Arrange would move it back.
    anchoredPosition = Vector2(LocalPosition()) - AnchorPoint();
}

void RectTransform::SetParent(Transform* to, KeepPlace keep) {
    Super::SetParent(to, keep);
    // The same place has another offset under the new parent, and Arrange needs the new one.
    // Without InWorld, the old offset is applied there.
    if (keep == KeepPlace::InWorld) anchoredPosition = Vector2(LocalPosition()) - AnchorPoint();
    Arrange();
}

void RectTransform::SetAt(Vector3 at) {
    Super::SetLocalPosition(at);  // sets the depth, z
    anchoredPosition = at;
    Arrange();
}

void RectTransform::OnFieldsRead() {
    if (anchor == RectAnchor::Stretch) {
        anchorMin = {0, 0};
        anchorMax = {1, 1};
    } else if (anchor != RectAnchor::Custom) {
        Vector2 place = RoomBefore(TextAnchor(int(anchor) - int(RectAnchor::UpperLeft)));  // both have the same order
        // RoomBefore counts y from the top, anchors from the bottom.
        anchorMin = anchorMax = pivot = {place.x, 1 - place.y};
    }
    // The choice is used up, so that a later reading doesn't overwrite anchors set since.
    anchor = RectAnchor::Custom;
    Arrange();
    LayoutGroup::NoteChange();
}

// Puts it, and all below, where the anchors say.
void RectTransform::Arrange() {
    // Itself before its children, because their anchor points depend on its rectangle.
    Super::SetLocalPosition({AnchorPoint() + anchoredPosition, LocalPosition().z});
    Moved();
    for (auto* child : Children())
        if (auto* rect = As<RectTransform>(child)) rect->Arrange();
}

// Groups leave out inactive children, so the others have to move up or make room.
void RectTransform::OnEnable() { LayoutGroup::NoteChange(); }
void RectTransform::OnDisable() { LayoutGroup::NoteChange(); }
