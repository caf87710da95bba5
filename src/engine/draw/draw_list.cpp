/*
 * Keeps renderers and sorting groups in drawing order and finds out which parts of the world look
 * different from the last picture. Changes are only noted at first, in lists that all DrawLists
 * share. Update then moves the changed items to their places, measures them and adds their old and
 * new areas to the area to redraw. Draw walks the sorted entries, going down into the list of each
 * group, and skips what is out of view. It doesn't look at noted changes, so Update has to come
 * first.
 */
#include "engine/draw/draw_list.h"

#include "engine/draw/camera.h"
#include "engine/draw/painter.h"
#include "engine/draw/sprite_mask.h"
#include "engine/scene/scene.h"

namespace {

// Each item knows its index here, so Remove can blank it without a search.
std::vector<Sorted*> changedItems;  // null: the item was removed since then
// Only the addresses are compared; nothing is read through them.
std::vector<const ShaderValues*> changedValues;
DrawList::RedrawArea toRedraw;

float AreaOf(Rect rect) { return rect.width * rect.height; }

// The scene found first in the loading order wins. If neither is loaded, the addresses decide, so
// that the order is still a consistent one for sorting.
bool IsLoadedBefore(const Scene* a, const Scene* b) {
    for (auto* scene : Scene::Loaded())
        if (scene == a || scene == b) return scene == a;
    return a < b;
}

// Parents come before their children.
bool IsEarlierInHierarchy(const Transform* a, const Transform* b) {
    // Brings both to the same depth: with depths 4 and 2, a climbs two steps. If they meet there,
    // one is above the other or they are the same, and the smaller depth comes first.
    int depthA = a->Depth(), depthB = b->Depth();
    for (int i = depthA; i > depthB; --i) a = a->Parent();
    for (int i = depthB; i > depthA; --i) b = b->Parent();
    if (a == b) return depthA < depthB;
    // Climbs until both are siblings. Two roots both have a null parent, so the loop ends there at
    // the latest.
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    // Only roots can differ in their scene here, and sibling indices of different scenes can't be
    // compared.
    auto* sceneA = a->gameObject->GetScene();
    auto* sceneB = b->gameObject->GetScene();
    return sceneA == sceneB ? a->SiblingIndex() < b->SiblingIndex() : IsLoadedBefore(sceneA, sceneB);
}

}  // namespace

// Never destroyed, so items that go away while the program ends can still reach it.
DrawList& DrawList::World() {
    static auto& world = *new DrawList(nullptr);
    return world;
}

// Items that are left lose their list and are noted, so the next Update finds them another one,
// such as that of the next group above.
DrawList::~DrawList() {
    for (auto& entry : entries) {
        if (entry.item) {
            entry.item->drawList = nullptr;
            NoteChange(entry.item);
        }
    }
}

DrawList::RedrawArea& DrawList::AreaToRedraw() { return toRedraw; }

void DrawList::NoteChange(Sorted* item) {
    // An index of 0 or more means that the item is already waiting, so it is noted once however
    // often it changes.
    if (item->indexInChanges >= 0) return;
    item->indexInChanges = int(changedItems.size());
    changedItems.push_back(item);
}

void DrawList::NoteChange(const ShaderValues& values) {
    if (!toRedraw.isEverything && std::find(changedValues.begin(), changedValues.end(), &values) == changedValues.end())
        changedValues.push_back(&values);
}

// Leaves a gap instead of erasing the entry, because the other items hold indices into entries.
// SortInNew closes the gaps and renumbers.
void DrawList::Remove(Sorted* item) {
    if (item->indexInChanges >= 0) changedItems[item->indexInChanges] = nullptr;
    item->indexInChanges = -1;
    if (!item->drawList) return;
    // Must come before the entry is cleared, since the area is found through the item's list and
    // index.
    MarkForRedraw(*item);
    item->drawList->entries[item->indexInList].item = nullptr;
    item->drawList->hasGaps = true;
    item->drawList = nullptr;
}

// Keeps the parts free of overlaps by merging. When six are there and none overlaps, the new part
// joins the one that grows least by it. Each round takes one part away, so the loop ends.
void DrawList::RedrawArea::Add(Rect part) {
    constexpr size_t kMostParts = 6;
    auto overlaps = [&](Rect old) { return old.Overlaps(part); };
    auto growth = [&](Rect old) { return AreaOf(part.Union(old)) - AreaOf(old); };
    for (;;) {
        auto partner = std::ranges::find_if(parts, overlaps);
        if (partner == parts.end() && parts.size() == kMostParts) partner = std::ranges::min_element(parts, {}, growth);
        if (partner == parts.end()) break;
        // The union may touch parts that the new one didn't, so it is checked again. With parts
        // from x 0 to 2 and 5 to 7, a new one from 1 to 6 at the same height swallows both and
        // leaves 0 to 7.
        part = part.Union(*partner);
        parts.erase(partner);
    }
    parts.push_back(part);
}

// A group counts on any layer, because its contents may lie on several.
bool DrawList::IsSeen(const Entry& entry) {
    return Camera::IsAreaSeen(entry.measuredArea, entry.groupContents ? Camera::kAnyLayer : entry.measuredLayer);
}

// Called for the area that a changed item had in the last picture, and for the one that it has now.
void DrawList::MarkForRedraw(const Sorted& item) {
    if (toRedraw.isEverything || !item.drawList) return;
    auto& entry = item.drawList->entries[item.indexInList];
    if (IsSeen(entry)) toRedraw.Add(entry.measuredArea);
}

// Marks the visible renderers whose own shader values have changed.
void DrawList::MarkChangedValues() {
    // Looks through this list and the visible groups in it until every changed value has found its
    // renderer. Values that stay in changedValues tell Update to redraw everything.
    for (auto& entry : entries) {
        if (changedValues.empty()) return;
        if (!entry.item) continue;
        if (!entry.isMeasured) Measure(entry);
        if (!IsSeen(entry)) continue;
        if (entry.groupContents) {
            entry.groupContents->MarkChangedValues();
            continue;
        }
        auto* values = static_cast<const Renderer*>(entry.item)->Values();
        if (values && std::erase(changedValues, values)) MarkForRedraw(*entry.item);
    }
}

// Gathers what Measure stores and LooksAsBefore compares later.
DrawList::SpriteLook DrawList::LookOf(const SpriteRenderer& renderer) {
    auto& world = renderer.transform->ToWorld();
    return {.sprite = renderer.GetSprite().get(),
            .color = Color32(renderer.GetColor()),
            .flipX = renderer.FlipX(),
            .flipY = renderer.FlipY(),
            .size = renderer.Size(),
            .xAxis = world.x,
            .yAxis = world.y,
            .origin = world.origin};
}

// Whether nobody can see a difference to the last drawing. A group is invisible: its contents report their own changes.
bool DrawList::LooksAsBefore(const Sorted& item) {
    auto& entry = item.drawList->entries[item.indexInList];
    if (entry.groupContents) return true;
    // Only sprites have a stored look. Anything else counts as changed.
    if (&item.GetType() != &TypeOf<SpriteRenderer>()) return false;
    // This is the look at the last measuring, not in the last frame. It isn't renewed while the
    // item passes as unchanged, so slow movements add up until they are noticed.
    const auto& oldLook = entry.measuredLook;
    auto newLook = LookOf(static_cast<const SpriteRenderer&>(item));
    bool isSamePicture = std::tie(newLook.sprite, newLook.color, newLook.flipX, newLook.flipY, newLook.size) ==
                         std::tie(oldLook.sprite, oldLook.color, oldLook.flipX, oldLook.flipY, oldLook.size);
    if (!isSamePicture || entry.measuredLayer != item.gameObject->Layer()) return false;
    // How far the item has moved, and by which part of its size it has grown or turned.
    auto change = [](Vector2 oldAxis, Vector2 newAxis) {
        // The lower limit avoids a division by zero for an axis that was shrunk to nothing.
        return Distance(newAxis, oldAxis) / std::max(oldAxis.Length(), 1e-6f);
    };
    float growth = std::max(change(oldLook.xAxis, newLook.xAxis), change(oldLook.yAxis, newLook.yAxis));
    // Estimates how far a corner has moved. If the area's diagonal is 4, an axis grown from 1 to
    // 1.01 counts as 0.01 * 4 / 2 = 0.02, and a shift of 0.01 makes it 0.03. With an
    // unnoticedDistance of 0 the test fails even for an item at rest.
    return Distance(newLook.origin, oldLook.origin) + growth * entry.measuredArea.Size().Length() / 2 <
           unnoticedDistance;
}

void DrawList::TakeOver(SortingGroup& group) {
    group.gameObject->AnyWithin<Sorted>(Inactive::Skip, [&](Sorted* item) {
        // The group itself stays in the list around it.
        if (item != &group && item->drawList) {
            item->sortedArrangement = -1;  // so it looks for its list again
            NoteChange(item);
        }
        return false;
    });
}

// The list of the nearest group above the item.
DrawList* DrawList::ListOf(const Sorted& item) {
    // A group starts at its parent, or it would find its own contents and be put into itself.
    bool isGroup = &item.GetType() == &TypeOf<SortingGroup>();
    for (auto* above = isGroup ? item.transform->Parent().get() : item.transform; above; above = above->Parent()) {
        for (auto* component : above->gameObject->Components()) {
            if (&component->GetType() != &TypeOf<SortingGroup>()) continue;
            auto& contents = static_cast<SortingGroup*>(component)->contents;
            if (contents) return contents.get();
        }
    }
    return &World();
}

// A z that is not a number would make all comparisons false and upset the sorting, so it counts as
// 0.
Sorted::Place DrawList::PlaceOf(const Sorted& item) {
    float z = item.transform->ToWorld().origin.z;
    return {.layer = SortingLayers::Rank(item.SortingLayer()),
            .order = Clamp(item.SortingOrder(), Sorted::kLowestOrder, Sorted::kHighestOrder),
            .z = std::isnan(z) ? 0 : z};
}

// Compares layer, then order, then z with the farther one first, so z 10 is drawn before z 2, and
// last the hierarchy. Two items on the same object count as equal and keep the order in which they
// came.
bool DrawList::IsDrawnBefore(const Sorted* a, const Sorted* b) {
    if (a->sortedPlace.layer != b->sortedPlace.layer) return a->sortedPlace.layer < b->sortedPlace.layer;
    if (a->sortedPlace.order != b->sortedPlace.order) return a->sortedPlace.order < b->sortedPlace.order;
    if (a->sortedPlace.z != b->sortedPlace.z) return a->sortedPlace.z > b->sortedPlace.z;
    return a->transform != b->transform && IsEarlierInHierarchy(a->transform, b->transform);
}

void DrawList::Update() {
    // Comes before the values are looked up, because that search walks the entries and must find
    // new items there.
    if (!changedItems.empty()) SortInChanged();
    // Takes out the values that belong to a single visible renderer. Whatever remains, even the
    // values of a renderer out of sight, causes a full redraw.
    if (!toRedraw.isEverything && !changedValues.empty()) World().MarkChangedValues();
    if (!changedValues.empty()) toRedraw = {};  // of a material: all that share it may have changed
    changedValues.clear();
}

// Works in three steps: take moved items out of their old lists and mark their old areas, sort
// each list that gets new ones once, then measure the items and mark their new areas.
void DrawList::SortInChanged() {
    std::vector<DrawList*> growing;
    // Changes noted while this runs go into a fresh list and wait for the next Update.
    auto items = std::exchange(changedItems, {});
    for (auto*& item : items) {
        if (!item) continue;
        // Must be reset before Remove, which would otherwise use the index on the new, shorter
        // list.
        item->indexInChanges = -1;
        auto place = PlaceOf(*item);
        // The count is shared by all transforms, so after any rearrangement each changed item
        // looks for its list and place again.
        bool isRearranged = item->sortedArrangement != Transform::Rearrangements();
        bool keepsPlace = item->drawList && !isRearranged && place == item->sortedPlace;
        if (!keepsPlace) {
            auto* newList = ListOf(*item);
            Remove(item);
            item->sortedPlace = place;
            item->sortedArrangement = Transform::Rearrangements();
            // An empty newItems means that the list isn't among the growing ones yet, so it is
            // added only once.
            if (newList->newItems.empty()) growing.push_back(newList);
            newList->newItems.push_back(item);
        } else if (LooksAsBefore(*item)) {
            item = nullptr;  // nothing to draw anew
        } else {
            // Marks the old area while the entry still has it; the loop at the end marks the new
            // one.
            MarkForRedraw(*item);
            item->drawList->ForgetArea(item->indexInList);
        }
    }
    for (auto* list : growing) list->SortInNew();
    for (auto* item : items) {
        if (!item) continue;
        Measure(item->drawList->entries[item->indexInList]);
        MarkForRedraw(*item);
    }
}

void DrawList::SortInNew() {
    // The gaps must go first, because the merge below looks into every item.
    if (hasGaps) std::erase_if(entries, [](auto& entry) { return !entry.item; });
    hasGaps = false;
    std::stable_sort(newItems.begin(), newItems.end(), IsDrawnBefore);
    auto oldCount = ptrdiff_t(entries.size());
    for (auto* item : newItems) {
        auto* group = As<SortingGroup>(item);
        entries.push_back({item, group ? group->contents.get() : nullptr});
        item->drawList = this;
    }
    newItems.clear();
    // Both halves are sorted by now, so a merge is enough. Of equal items, the old ones stay
    // before the new.
    std::inplace_merge(entries.begin(), entries.begin() + oldCount, entries.end(),
                       [](auto& a, auto& b) { return IsDrawnBefore(a.item, b.item); });
    hasMasks = false;
    for (size_t i = 0; i < entries.size(); ++i) {
        entries[i].item->indexInList = int(i);
        hasMasks = hasMasks || &entries[i].item->GetType() == &TypeOf<SpriteMask>();
    }
    // New contents can change the size of the group, so its entry in the list around it has to be
    // measured again.
    if (owner && owner->drawList) owner->drawList->ForgetArea(owner->indexInList);
}

// The entry's area, and that of all groups around it, will be measured when it is needed next.
void DrawList::ForgetArea(int index) {
    // An entry without a measured area has already passed this on to the groups around it, so the
    // climb can stop.
    if (!entries[index].isMeasured) return;
    entries[index].isMeasured = false;
    if (owner && owner->drawList) owner->drawList->ForgetArea(owner->indexInList);
}

void DrawList::Measure(Entry& entry) {
    // Set first, so that a GetBounds that doesn't finish isn't tried again for every drawing; the
    // entry then keeps its former area.
    entry.isMeasured = true;
    if (entry.groupContents) {
        entry.measuredArea = entry.groupContents->Area();
        return;
    }
    entry.measuredLayer = entry.item->gameObject->Layer();
    if (&entry.item->GetType() == &TypeOf<SpriteRenderer>())
        entry.measuredLook = LookOf(*static_cast<const SpriteRenderer*>(entry.item));
    RunGuarded(entry.item, "GetBounds", [&] {
        auto bounds = static_cast<Renderer*>(entry.item)->GetBounds();
        entry.measuredArea = Rect::MinMax(bounds.Min(), bounds.Max());
    });
}

Rect DrawList::Area() {
    constexpr float kFar = 1e9f;
    // Starts inside out, so that the first entry sets all four sides. Without entries it stays
    // that way, with lo above hi.
    Vector2 lo(kFar, kFar), hi(-kFar, -kFar);
    for (auto& entry : entries) {
        if (!entry.item) continue;
        if (!entry.isMeasured) Measure(entry);
        lo = {std::min(lo.x, entry.measuredArea.x), std::min(lo.y, entry.measuredArea.y)};
        hi = {std::max(hi.x, entry.measuredArea.XMax()), std::max(hi.y, entry.measuredArea.YMax())};
    }
    return Rect::MinMax(lo, hi);
}

void DrawList::Draw(Painter& painter) {
    if (hasMasks) {
        DrawMasked(painter);
        return;
    }
    for (auto& entry : entries)
        if (entry.item) DrawEntry(entry, painter);
}

// Where a mask starts to work, or ends, in the drawing order.
struct DrawList::MaskEdge {
    using Place = std::pair<int, int>;  // layer and order
    // Stand for a mask without a custom range: its start lies before layer 0, its end behind the
    // layers of all items.
    static constexpr Place kBehindAll{-1, 0}, kBeforeAll{std::numeric_limits<int>::max(), 0};
    Place place;  // it comes before everything that has this place
    const SpriteMask* mask;
    Painter::MaskEdge kind;
};

std::vector<DrawList::MaskEdge> DrawList::VisibleMaskEdges(const Painter& painter) {
    std::vector<MaskEdge> edges;
    for (auto& entry : entries) {
        auto* mask = entry.item ? As<SpriteMask>(entry.item) : nullptr;
        if (!mask) continue;
        if (!entry.isMeasured) Measure(entry);
        if (!painter.view.Overlaps(entry.measuredArea)) continue;
        auto back = MaskEdge::kBehindAll, front = MaskEdge::kBeforeAll;
        if (mask->isCustomRangeActive) {
            back = {SortingLayers::Rank(int(mask->backSortingLayerID)),
                    std::max(mask->backSortingOrder, Sorted::kLowestOrder)};
            // The front order itself is still masked, so the end lies one further: for front order
            // 5 it stands before everything of order 6.
            front = {SortingLayers::Rank(int(mask->frontSortingLayerID)),
                     std::min(mask->frontSortingOrder, Sorted::kHighestOrder) + 1};
        }
        // A range turned round has no edges: back order 5 and front order 3 give a start at 5 and
        // an end at 4.
        if (back < front) {
            edges.push_back({back, mask, Painter::MaskEdge::Start});
            edges.push_back({front, mask, Painter::MaskEdge::End});
        }
    }
    // Stable, so edges at the same place keep the order of their masks.
    std::ranges::stable_sort(edges, {}, &MaskEdge::place);
    return edges;
}

// Draws each mask's shape twice, invisibly: at both of its edges.
void DrawList::DrawMasked(Painter& painter) {
    // Edges and entries are both sorted by place, so one walk through the two together is enough.
    auto edges = VisibleMaskEdges(painter);
    auto edge = edges.begin();
    auto drawEdgesUpTo = [&](MaskEdge::Place place) {
        // An edge at the item's own place comes before the item. A mask from order 2 to 4 has
        // edges at 2 and 5, so the items of orders 2, 3 and 4 lie between them.
        for (; edge != edges.end() && edge->place <= place; ++edge) {
            painter.SetMaskEdge(edge->kind);
            edge->mask->DrawShape(painter);
        }
    };
    for (auto& entry : entries) {
        if (!entry.item) continue;
        // A group counts as one item here, with its own layer and order. Its contents are drawn by
        // their own list, with the edges of the masks in it.
        drawEdgesUpTo({entry.item->sortedPlace.layer, entry.item->sortedPlace.order});
        DrawEntry(entry, painter);
    }
    // Ends the masks that reach beyond the last item, above all those without a custom range.
    drawEdgesUpTo(MaskEdge::kBeforeAll);
}

void DrawList::DrawEntry(Entry& entry, Painter& painter) {
    if (!entry.isMeasured) Measure(entry);
    if (!painter.view.Overlaps(entry.measuredArea)) return;
    if (entry.groupContents) {
        entry.groupContents->Draw(painter);
        return;
    }
    auto* renderer = static_cast<Renderer*>(entry.item);
    // Groups were handled above, so the camera's layers are checked for each renderer and not for
    // the group around it.
    if (!painter.mask.Has(entry.measuredLayer)) return;
    painter.SetMaterialOf(*renderer);
    RunGuarded(renderer, "Draw", [&] { renderer->Draw(painter); });
}
