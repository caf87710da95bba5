#include "engine/draw/draw_list.h"

#include "engine/draw/camera.h"
#include "engine/draw/painter.h"
#include "engine/draw/sprite_mask.h"
#include "engine/scene/scene.h"

namespace {

std::vector<Sorted*> changedItems;  // null: the item was removed since then
std::vector<const ShaderValues*> changedValues;
DrawList::RedrawArea toRedraw;

float AreaOf(Rect rect) { return rect.width * rect.height; }

bool IsLoadedBefore(const Scene* a, const Scene* b) {
    for (auto* scene : Scene::Loaded())
        if (scene == a || scene == b) return scene == a;
    return a < b;
}

// Parents come before their children.
bool IsEarlierInHierarchy(const Transform* a, const Transform* b) {
    int depthA = a->Depth(), depthB = b->Depth();
    for (int i = depthA; i > depthB; --i) a = a->Parent();
    for (int i = depthB; i > depthA; --i) b = b->Parent();
    if (a == b) return depthA < depthB;
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    auto* sceneA = a->gameObject->GetScene();
    auto* sceneB = b->gameObject->GetScene();
    return sceneA == sceneB ? a->SiblingIndex() < b->SiblingIndex() : IsLoadedBefore(sceneA, sceneB);
}

}  // namespace

DrawList& DrawList::World() {
    static auto& world = *new DrawList(nullptr);
    return world;
}

DrawList::~DrawList() {
    for (auto& entry : entries) {
        if (entry.item) {
            entry.item->list = nullptr;
            NoteChange(entry.item);
        }
    }
}

DrawList::RedrawArea& DrawList::AreaToRedraw() { return toRedraw; }

void DrawList::NoteChange(Sorted* item) {
    if (item->changeIndex >= 0) return;
    item->changeIndex = int(changedItems.size());
    changedItems.push_back(item);
}

void DrawList::NoteChange(const ShaderValues& values) {
    if (!toRedraw.isEverything && std::find(changedValues.begin(), changedValues.end(), &values) == changedValues.end())
        changedValues.push_back(&values);
}

void DrawList::Remove(Sorted* item) {
    if (item->changeIndex >= 0) changedItems[item->changeIndex] = nullptr;
    item->changeIndex = -1;
    if (!item->list) return;
    MarkForRedraw(*item);
    item->list->entries[item->index].item = nullptr;
    item->list->hasGaps = true;
    item->list = nullptr;
}

void DrawList::RedrawArea::Add(Rect part) {
    constexpr size_t kMost = 6;
    auto overlaps = [&](Rect old) { return old.Overlaps(part); };
    auto growth = [&](Rect old) { return AreaOf(part.Union(old)) - AreaOf(old); };
    for (;;) {
        auto partner = std::ranges::find_if(parts, overlaps);
        if (partner == parts.end() && parts.size() == kMost) partner = std::ranges::min_element(parts, {}, growth);
        if (partner == parts.end()) break;
        part = part.Union(*partner);
        parts.erase(partner);
    }
    parts.push_back(part);
}

bool DrawList::IsSeen(const Entry& entry) {
    return Camera::IsAreaSeen(entry.area, entry.contents ? Camera::kAnyLayer : entry.layer);
}

// Called for the area that a changed item had in the last picture, and for the one that it has now.
void DrawList::MarkForRedraw(const Sorted& item) {
    if (toRedraw.isEverything || !item.list) return;
    auto& entry = item.list->entries[item.index];
    if (IsSeen(entry)) toRedraw.Add(entry.area);
}

// Marks the visible renderers whose own shader values have changed.
void DrawList::MarkChangedValues() {
    for (auto& entry : entries) {
        if (changedValues.empty()) return;
        if (!entry.item) continue;
        if (!entry.isMeasured) Measure(entry);
        if (!IsSeen(entry)) continue;
        if (entry.contents) {
            entry.contents->MarkChangedValues();
            continue;
        }
        auto* values = static_cast<const Renderer*>(entry.item)->Values();
        if (values && std::erase(changedValues, values)) MarkForRedraw(*entry.item);
    }
}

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
    auto& entry = item.list->entries[item.index];
    if (entry.contents) return true;
    if (&item.GetType() != &TypeOf<SpriteRenderer>()) return false;
    const auto& before = entry.look;
    auto now = LookOf(static_cast<const SpriteRenderer&>(item));
    bool isSamePicture = std::tie(now.sprite, now.color, now.flipX, now.flipY, now.size) ==
                         std::tie(before.sprite, before.color, before.flipX, before.flipY, before.size);
    if (!isSamePicture || entry.layer != item.gameObject->Layer()) return false;
    // How far the item has moved, and by which part of its size it has grown or turned.
    auto change = [](Vector2 was, Vector2 is) { return Distance(is, was) / std::max(was.Length(), 1e-6f); };
    float growth = std::max(change(before.xAxis, now.xAxis), change(before.yAxis, now.yAxis));
    return Distance(now.origin, before.origin) + growth * entry.area.Size().Length() / 2 < tolerance;
}

void DrawList::TakeOver(SortingGroup& group) {
    group.gameObject->AnyWithin<Sorted>(Inactive::Skip, [&](Sorted* item) {
        if (item != &group && item->list) {
            item->arrangement = -1;  // so it looks for its list again
            NoteChange(item);
        }
        return false;
    });
}

// The list of the nearest group above the item.
DrawList* DrawList::ListOf(const Sorted& item) {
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

Sorted::Place DrawList::PlaceOf(const Sorted& item) {
    float z = item.transform->ToWorld().origin.z;
    return {.layer = SortingLayers::Rank(item.SortingLayer()),
            .order = Clamp(item.SortingOrder(), Sorted::kLowestOrder, Sorted::kHighestOrder),
            .z = std::isnan(z) ? 0 : z};
}

bool DrawList::IsDrawnBefore(const Sorted* a, const Sorted* b) {
    if (a->place.layer != b->place.layer) return a->place.layer < b->place.layer;
    if (a->place.order != b->place.order) return a->place.order < b->place.order;
    if (a->place.z != b->place.z) return a->place.z > b->place.z;
    return a->transform != b->transform && IsEarlierInHierarchy(a->transform, b->transform);
}

void DrawList::Update() {
    if (!changedItems.empty()) SortInChanged();
    if (!toRedraw.isEverything && !changedValues.empty()) World().MarkChangedValues();
    if (!changedValues.empty()) toRedraw = {};  // of a material: all that share it may have changed
    changedValues.clear();
}

void DrawList::SortInChanged() {
    std::vector<DrawList*> growing;
    auto items = std::exchange(changedItems, {});
    for (auto*& item : items) {
        if (!item) continue;
        item->changeIndex = -1;
        auto place = PlaceOf(*item);
        bool isRearranged = item->arrangement != Transform::Rearrangements();
        bool keepsPlace = item->list && !isRearranged && place == item->place;
        if (!keepsPlace) {
            auto* home = ListOf(*item);
            Remove(item);
            item->place = place;
            item->arrangement = Transform::Rearrangements();
            if (home->newItems.empty()) growing.push_back(home);
            home->newItems.push_back(item);
        } else if (LooksAsBefore(*item)) {
            item = nullptr;  // nothing to draw anew
        } else {
            MarkForRedraw(*item);
            item->list->ForgetArea(item->index);
        }
    }
    for (auto* list : growing) list->SortInNew();
    for (auto* item : items) {
        if (!item) continue;
        Measure(item->list->entries[item->index]);
        MarkForRedraw(*item);
    }
}

void DrawList::SortInNew() {
    if (hasGaps) std::erase_if(entries, [](auto& entry) { return !entry.item; });
    hasGaps = false;
    std::stable_sort(newItems.begin(), newItems.end(), IsDrawnBefore);
    auto oldCount = ptrdiff_t(entries.size());
    for (auto* item : newItems) {
        auto* group = As<SortingGroup>(item);
        entries.push_back({item, group ? group->contents.get() : nullptr});
        item->list = this;
    }
    newItems.clear();
    std::inplace_merge(entries.begin(), entries.begin() + oldCount, entries.end(),
                       [](auto& a, auto& b) { return IsDrawnBefore(a.item, b.item); });
    hasMasks = false;
    for (size_t i = 0; i < entries.size(); ++i) {
        entries[i].item->index = int(i);
        hasMasks = hasMasks || &entries[i].item->GetType() == &TypeOf<SpriteMask>();
    }
    if (owner && owner->list) owner->list->ForgetArea(owner->index);
}

// The entry's area, and that of all groups around it, will be measured when it is needed next.
void DrawList::ForgetArea(int index) {
    if (!entries[index].isMeasured) return;
    entries[index].isMeasured = false;
    if (owner && owner->list) owner->list->ForgetArea(owner->index);
}

void DrawList::Measure(Entry& entry) {
    entry.isMeasured = true;
    if (entry.contents) {
        entry.area = entry.contents->Area();
        return;
    }
    entry.layer = entry.item->gameObject->Layer();
    if (&entry.item->GetType() == &TypeOf<SpriteRenderer>())
        entry.look = LookOf(*static_cast<const SpriteRenderer*>(entry.item));
    RunGuarded(entry.item, "GetBounds", [&] {
        auto bounds = static_cast<Renderer*>(entry.item)->GetBounds();
        entry.area = Rect::MinMax(bounds.Min(), bounds.Max());
    });
}

Rect DrawList::Area() {
    constexpr float kFar = 1e9f;
    Vector2 lo(kFar, kFar), hi(-kFar, -kFar);
    for (auto& entry : entries) {
        if (!entry.item) continue;
        if (!entry.isMeasured) Measure(entry);
        lo = {std::min(lo.x, entry.area.x), std::min(lo.y, entry.area.y)};
        hi = {std::max(hi.x, entry.area.XMax()), std::max(hi.y, entry.area.YMax())};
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
        if (!painter.view.Overlaps(entry.area)) continue;
        auto back = MaskEdge::kBehindAll, front = MaskEdge::kBeforeAll;
        if (mask->isCustomRangeActive) {
            back = {SortingLayers::Rank(int(mask->backSortingLayerID)),
                    std::max(mask->backSortingOrder, Sorted::kLowestOrder)};
            front = {SortingLayers::Rank(int(mask->frontSortingLayerID)),
                     std::min(mask->frontSortingOrder, Sorted::kHighestOrder) + 1};
        }
        if (back < front) {
            edges.push_back({back, mask, Painter::MaskEdge::Start});
            edges.push_back({front, mask, Painter::MaskEdge::End});
        }
    }
    std::ranges::stable_sort(edges, {}, &MaskEdge::place);
    return edges;
}

// Draws each mask's shape twice, invisibly: at both of its edges.
void DrawList::DrawMasked(Painter& painter) {
    auto edges = VisibleMaskEdges(painter);
    auto edge = edges.begin();
    auto drawEdgesUpTo = [&](MaskEdge::Place place) {
        for (; edge != edges.end() && edge->place <= place; ++edge) {
            painter.SetMaskEdge(edge->kind);
            edge->mask->DrawShape(painter);
        }
    };
    for (auto& entry : entries) {
        if (!entry.item) continue;
        drawEdgesUpTo({entry.item->place.layer, entry.item->place.order});
        DrawEntry(entry, painter);
    }
    drawEdgesUpTo(MaskEdge::kBeforeAll);
}

void DrawList::DrawEntry(Entry& entry, Painter& painter) {
    if (!entry.isMeasured) Measure(entry);
    if (!painter.view.Overlaps(entry.area)) return;
    if (entry.contents) {
        entry.contents->Draw(painter);
        return;
    }
    auto* renderer = static_cast<Renderer*>(entry.item);
    if (!painter.mask.Has(entry.layer)) return;
    painter.SetMaterialOf(*renderer);
    RunGuarded(renderer, "Draw", [&] { renderer->Draw(painter); });
}
