/*
 * Arranges widgets in rows, columns and grids. Changes only set needsRebuild, and RebuildAll does
 * the work once in a frame, however many there were. Each group's Rebuild collects its children
 * with their wanted sizes, lets PlaceItems of the derived class lay them out from an upper left
 * corner with y pointing down, and then turns the result into anchors, sizes and positions.
 * Setting a new size notes another change, which is how inner and outer groups come to agree over
 * several rounds.
 */
#include "engine/ui/layout.h"

#include "engine/scene/frame.h"

DESCRIBE(LayoutElement, preferredWidth, preferredHeight);
DESCRIBE(Padding, left, right, top, bottom);
DESCRIBE(LayoutGroup, padding, childAlignment, fitWidth, fitHeight);
DESCRIBE(HorizontalLayoutGroup, spacing).Needs<RectTransform>();
DESCRIBE(VerticalLayoutGroup, spacing).Needs<RectTransform>();
DESCRIBE(GridLayoutGroup, cellSize, spacing, constraint, constraintCount).Needs<RectTransform>();

namespace {

List<LayoutGroup*> enabledGroups;
bool needsRebuild = false;

void RebuildAll() {
    static int rearrangements = 0;
    // The count tells of changes in the tree of transforms since the last frame, which nobody has
    // to note.
    if (rearrangements != Transform::Rearrangements()) needsRebuild = true;
    rearrangements = Transform::Rearrangements();
    // Inner groups first, because outer ones ask for their size. A group that then gets another size is arranged again.
    for (int round = 0; round < 3 && needsRebuild; ++round) {
        // Cleared before the groups run, because their new sizes may set it again. If it is still
        // set after three rounds, the next frame goes on.
        needsRebuild = false;
        auto order = enabledGroups;
        // Depth sorts the deepest groups to the front; groups of equal depth keep the order in
        // which they were enabled.
        std::ranges::stable_sort(order, std::greater(), [](auto* group) { return group->transform->Depth(); });
        for (auto* group : order) group->Rebuild();
    }
}
const AtFrame rebuilding(Frame::ArrangeWidgets, RebuildAll);

}  // namespace

void LayoutElement::SetPreferredSize(float width, float height) {
    preferredWidth = width;
    preferredHeight = height;
    LayoutGroup::NoteChange();
}
void LayoutElement::OnFieldsRead() { LayoutGroup::NoteChange(); }

void LayoutGroup::NoteChange() { needsRebuild = true; }
void LayoutGroup::OnEnable() {
    enabledGroups.push_back(this);
    NoteChange();
}
// The list holds plain pointers, so a group must leave it before it is gone.
void LayoutGroup::OnDisable() { std::erase(enabledGroups, this); }

void LayoutGroup::Rebuild() {
    List<Item> items;
    for (auto* child : transform->Children()) {
        auto* rect = As<RectTransform>(child);
        if (!rect || !child->gameObject->ActiveSelf()) continue;
        items.push_back({rect, rect->Size()});
        auto element = child->gameObject->Get<LayoutElement>();
        // 0 is a wanted size too; only a negative one keeps the present size.
        if (element && element->PreferredWidth() >= 0) items.back().size.x = element->PreferredWidth();
        if (element && element->PreferredHeight() >= 0) items.back().size.y = element->PreferredHeight();
    }
    auto* area = static_cast<RectTransform*>(transform);
    Vector2 border(padding.left + padding.right, padding.top + padding.bottom);
    Vector2 size = area->Size();
    Vector2 taken = PlaceItems(items, size - border);
    if (fitWidth) size.x = taken.x + border.x;
    if (fitHeight) size.y = taken.y + border.y;
    area->SetSize(size);
    // The free room is shared out by the alignment. With width 300, padding 10 on both sides, 200
    // taken and a share of 0.5, the items start at 10 + 80 * 0.5 = 50.
    Vector2 start = Vector2(padding.left, padding.top) + (size - border - taken) * RoomBefore(childAlignment);
    for (auto& [rect, size, offset] : items) {
        Vector2 corner = start + offset;
        Vector2 pivot = rect->Pivot();
        // With both anchors in the group's upper left corner, the size delta is the whole size.
        rect->SetAnchors({0, 1}, {0, 1});
        rect->SetSizeDelta(size);
        // Goes from the corner to the pivot, and from y down to y up. Corner (10, 20), size (100,
        // 40) and pivot (0.5, 0.5) give (60, -40).
        rect->SetAnchoredPosition({corner.x + size.x * pivot.x, -corner.y - size.y * (1 - pivot.y)});
    }
}

Vector2 HorizontalLayoutGroup::PlaceItems(List<Item>& items, Vector2) const {
    Vector2 taken;
    for (auto& item : items) {
        // No spacing before the first item: widths 50 and 30 with spacing 10 stand at 0 and 60,
        // and take 90.
        item.at.x = taken.x + (taken.x > 0 ? spacing : 0);
        taken = {item.at.x + item.size.x, std::max(taken.y, item.size.y)};
    }
    // Needs a second pass, because the greatest height is known only now.
    for (auto& item : items) item.at.y = (taken.y - item.size.y) * RoomBefore(childAlignment).y;
    return taken;
}

Vector2 VerticalLayoutGroup::PlaceItems(List<Item>& items, Vector2) const {
    Vector2 taken;
    for (auto& item : items) {
        item.at.y = taken.y + (taken.y > 0 ? spacing : 0);
        taken = {std::max(taken.x, item.size.x), item.at.y + item.size.y};
    }
    for (auto& item : items) item.at.x = (taken.x - item.size.x) * RoomBefore(childAlignment).x;
    return taken;
}

Vector2 GridLayoutGroup::PlaceItems(List<Item>& items, Vector2 room) const {
    // The clamps below need a count of at least 1.
    if (items.empty()) return {};
    int count = int(items.size());
    int fixedCount = Clamp(constraintCount, 1, count);
    Vector2 step = cellSize + spacing;
    // n cells take n steps less one spacing, so one spacing is added to the room. Room 320, cells
    // of 100 and spacing 10 give 330 / 110 = 3 columns; the 0.01 makes up for rounding errors. A
    // step of 0 can't be divided by, and puts all in one row.
    int columns = step.x > 0 ? int((room.x + spacing.x + 0.01f) / step.x) : count;
    if (constraint == GridConstraint::FixedColumnCount) columns = fixedCount;
    // Rounded up: 7 items in 2 rows need 4 columns.
    if (constraint == GridConstraint::FixedRowCount) columns = (count + fixedCount - 1) / fixedCount;
    columns = Clamp(columns, 1, count);
    for (int i = 0; i < count; ++i) {
        // Cells ignore the sizes that their widgets want.
        items[i].size = cellSize;
        items[i].at = step * Vector2(float(i % columns), float(i / columns));
    }
    return step * Vector2(float(columns), float((count + columns - 1) / columns)) - spacing;
}
