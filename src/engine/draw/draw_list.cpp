#include "engine/draw/draw_list.h"

#include "engine/draw/camera.h"
#include "engine/draw/painter.h"
#include "engine/draw/sprite_mask.h"
#include "engine/scene/scene.h"

namespace {
std::vector<Sorted*> changed;  // null: the item was removed since then
std::vector<const ShaderValues*> revalued;
DrawList::Stale stale;

Rect Union(Rect a, Rect b) {
    return Rect::MinMax({std::min(a.x, b.x), std::min(a.y, b.y)},
                        {std::max(a.XMax(), b.XMax()), std::max(a.YMax(), b.YMax())});
}

// Whether a is drawn before b because it stands earlier in the hierarchy. Parents come before their children.
bool EarlierInHierarchy(const Transform* a, const Transform* b) {
    auto depth = [](const Transform* t) {
        int above = 0;
        while ((t = t->Parent())) ++above;
        return above;
    };
    int depthA = depth(a), depthB = depth(b);
    for (int i = depthA; i > depthB; --i) a = a->Parent();
    for (int i = depthB; i > depthA; --i) b = b->Parent();
    if (a == b) return depthA < depthB;
    while (a->Parent() != b->Parent()) {
        a = a->Parent();
        b = b->Parent();
    }
    if (auto* one = a->gameObject->GetScene(), *other = b->gameObject->GetScene(); one != other) {
        for (auto* scene : Scene::Loaded())
            if (scene == one || scene == other) return scene == one;
        return one < other;
    }
    return a->SiblingIndex() < b->SiblingIndex();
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
            Note(entry.item);
        }
    }
}

DrawList::Stale& DrawList::GetStale() { return stale; }

void DrawList::Note(Sorted* item) {
    if (item->noted >= 0) return;
    item->noted = int(changed.size());
    changed.push_back(item);
}

void DrawList::Note(const ShaderValues& values) {
    if (!stale.all && std::find(revalued.begin(), revalued.end(), &values) == revalued.end())
        revalued.push_back(&values);
}

void DrawList::Forget(Sorted* item) {
    if (item->noted >= 0) changed[item->noted] = nullptr;
    item->noted = -1;
    if (!item->list) return;
    NoteSeen(*item);
    item->list->entries[item->index].item = nullptr;
    item->list->gaps = true;
    item->list = nullptr;
}

// Marks a changed item's area as stale if a camera sees it. Called for the old area and for the new one.
void DrawList::NoteSeen(const Sorted& item) {
    if (stale.all || !item.list) return;
    auto& entry = item.list->entries[item.index];
    if (!Camera::Sees(entry.area, entry.contents ? -1 : entry.layer)) return;
    constexpr size_t kMost = 6;
    auto& parts = stale.parts;
    Rect part = entry.area;
    auto growth = [&](Rect with) {
        Rect both = Union(part, with);
        return both.width * both.height - with.width * with.height;
    };
    for (;;) {
        auto other = std::find_if(parts.begin(), parts.end(), [&](Rect each) { return each.Overlaps(part); });
        if (other == parts.end() && parts.size() == kMost)
            other = std::min_element(parts.begin(), parts.end(), [&](Rect a, Rect b) { return growth(a) < growth(b); });
        if (other == parts.end()) break;
        part = Union(part, *other);
        parts.erase(other);
    }
    stale.parts.push_back(part);
}

// Marks the visible renderers whose own shader values have changed.
void DrawList::NoteRevalued() {
    for (auto& entry : entries) {
        if (revalued.empty()) return;
        if (!entry.item) continue;
        if (!entry.measured) Measure(entry);
        if (!Camera::Sees(entry.area, entry.contents ? -1 : entry.layer)) continue;
        if (entry.contents) {
            entry.contents->NoteRevalued();
            continue;
        }
        auto* values = static_cast<const Renderer*>(entry.item)->Values();
        if (values && std::erase(revalued, values)) NoteSeen(*entry.item);
    }
}

DrawList::SpriteLook DrawList::LookOf(const SpriteRenderer& item) {
    auto& world = item.transform->ToWorld();
    return {{Vector2(world.x), Vector2(world.y), Vector2(world.origin)},
            item.GetSprite().get(),
            Color32(item.GetColor()),
            item.FlipX(),
            item.FlipY(),
            item.Size()};
}

// Whether nobody can see a difference to the last drawing. A group is invisible: its contents report their own changes.
bool DrawList::LooksAsBefore(const Sorted& item) {
    auto& entry = item.list->entries[item.index];
    if (entry.contents) return true;
    if (&item.GetType() != &TypeOf<SpriteRenderer>()) return false;
    auto now = LookOf(static_cast<const SpriteRenderer&>(item));
    auto& before = entry.look;
    auto& [x, y, origin] = now.place;
    bool isSame = std::tie(now.sprite, now.color, now.flipX, now.flipY, now.size) ==
                  std::tie(before.sprite, before.color, before.flipX, before.flipY, before.size);
    if (!isSame || entry.layer != item.gameObject->Layer()) return false;
    auto part = [](Vector2 is, Vector2 was) { return Distance(is, was) / std::max(was.Length(), 1e-6f); };
    float changed = std::max(part(x, before.place[0]), part(y, before.place[1]));
    return Distance(origin, before.place[2]) + changed * entry.area.Size().Length() / 2 < tolerance;
}

void DrawList::Gather(SortingGroup& group) {
    group.gameObject->EachBelow<Sorted>(Inactive::Skip, [&](Sorted* item) {
        if (item != &group && item->list) {
            item->arrangement = -1;
            Note(item);
        }
        return false;
    });
}

DrawList* DrawList::HomeOf(const Sorted& item) {
    bool isGroup = &item.GetType() == &TypeOf<SortingGroup>();
    for (auto* t = isGroup ? item.transform->Parent() : item.transform; t; t = t->Parent()) {
        for (auto* component : t->gameObject->Components()) {
            if (&component->GetType() == &TypeOf<SortingGroup>())
                if (auto& contents = static_cast<SortingGroup*>(component)->contents) return contents.get();
        }
    }
    return &World();
}

Sorted::Place DrawList::PlaceOf(const Sorted& item) {
    float z = item.transform->ToWorld().origin.z;
    return {SortingLayers::Rank(item.SortingLayer()), std::clamp(item.SortingOrder(), -32768, 32767),
            std::isnan(z) ? 0 : z};
}

bool DrawList::Before(const Sorted* a, const Sorted* b) {
    if (a->sorted.layer != b->sorted.layer) return a->sorted.layer < b->sorted.layer;
    if (a->sorted.order != b->sorted.order) return a->sorted.order < b->sorted.order;
    if (a->sorted.z != b->sorted.z) return a->sorted.z > b->sorted.z;
    return a->transform != b->transform && EarlierInHierarchy(a->transform, b->transform);
}

void DrawList::Update() {
    if (!changed.empty()) TakeInChanged();
    if (!stale.all && !revalued.empty()) World().NoteRevalued();
    if (!revalued.empty()) stale = {};  // of a material: all that share it may have changed
    revalued.clear();
}

void DrawList::TakeInChanged() {
    std::vector<DrawList*> growing;
    auto items = std::exchange(changed, {});
    for (auto*& item : items) {
        if (!item) continue;
        item->noted = -1;
        auto place = PlaceOf(*item);
        bool rearranged = item->arrangement != Transform::Rearrangements();
        bool keepsOrder = item->list && !rearranged && place == item->sorted;
        if (keepsOrder && LooksAsBefore(*item)) {
            item = nullptr;
            continue;
        }
        NoteSeen(*item);
        if (keepsOrder) {
            item->list->Remeasure(item->index);
            continue;
        }
        auto* home = HomeOf(*item);
        Forget(item);
        item->sorted = place;
        item->arrangement = Transform::Rearrangements();
        if (home->coming.empty()) growing.push_back(home);
        home->coming.push_back(item);
    }
    for (auto* list : growing) list->TakeIn();
    for (auto* item : items) {
        if (!item) continue;
        item->list->Measure(item->list->entries[item->index]);
        NoteSeen(*item);
    }
}

void DrawList::TakeIn() {
    if (gaps) std::erase_if(entries, [](auto& entry) { return !entry.item; });
    gaps = false;
    std::stable_sort(coming.begin(), coming.end(), Before);
    size_t before = entries.size();
    for (auto* item : coming) {
        auto* group = As<SortingGroup>(item);
        entries.push_back({item, group ? group->contents.get() : nullptr, {}, 0, false});
        item->list = this;
    }
    coming.clear();
    std::inplace_merge(entries.begin(), entries.begin() + before, entries.end(),
                       [](auto& a, auto& b) { return Before(a.item, b.item); });
    hasMasks = false;
    for (size_t i = 0; i < entries.size(); ++i) {
        entries[i].item->index = int(i);
        hasMasks = hasMasks || &entries[i].item->GetType() == &TypeOf<SpriteMask>();
    }
    if (owner && owner->list) owner->list->Remeasure(owner->index);
}

// The entry's area, and that of all groups around it, will be measured when it is needed next.
void DrawList::Remeasure(int index) {
    if (!entries[index].measured) return;
    entries[index].measured = false;
    if (owner && owner->list) owner->list->Remeasure(owner->index);
}

void DrawList::Measure(Entry& entry) {
    entry.measured = true;
    if (entry.contents) {
        entry.area = entry.contents->Area();
        return;
    }
    entry.layer = entry.item->gameObject->Layer();
    if (&entry.item->GetType() == &TypeOf<SpriteRenderer>())
        entry.look = LookOf(*static_cast<const SpriteRenderer*>(entry.item));
    Guarded(entry.item, "GetBounds", [&] {
        auto bounds = static_cast<Renderer*>(entry.item)->GetBounds();
        entry.area = Rect::MinMax(bounds.Min(), bounds.Max());
    });
}

Rect DrawList::Area() {
    constexpr float kFar = 1e9f;
    Vector2 lo(kFar, kFar), hi(-kFar, -kFar);
    for (auto& entry : entries) {
        if (!entry.item) continue;
        if (!entry.measured) Measure(entry);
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

// Draws each mask's shape twice, invisibly: at the place in the order where the mask starts to work, and where it ends.
void DrawList::DrawMasked(Painter& painter) {
    struct Edge {
        std::pair<int, int> at;  // layer and order before which it stands
        const SpriteMask* mask;
        bool starts;
    };
    std::vector<Edge> edges;
    for (auto& entry : entries) {
        auto* mask = entry.item ? As<SpriteMask>(entry.item) : nullptr;
        if (!mask) continue;
        if (!entry.measured) Measure(entry);
        if (!painter.seen.Overlaps(entry.area)) continue;
        std::pair back{-1, 0};
        std::pair front{std::numeric_limits<int>::max(), 0};
        if (mask->isCustomRangeActive) {
            back = {SortingLayers::Rank(int(mask->backSortingLayerID)), std::max(mask->backSortingOrder, -32768)};
            front = {SortingLayers::Rank(int(mask->frontSortingLayerID)), std::min(mask->frontSortingOrder, 32767) + 1};
        }
        if (back < front) {
            edges.push_back({back, mask, true});
            edges.push_back({front, mask, false});
        }
    }
    std::stable_sort(edges.begin(), edges.end(), [](auto& a, auto& b) { return a.at < b.at; });
    auto next = edges.begin();
    auto drawEdgesUpTo = [&](std::pair<int, int> place) {
        for (; next != edges.end() && next->at <= place; ++next) {
            painter.BeginMask(next->starts);
            next->mask->DrawShape(painter);
        }
    };
    for (auto& entry : entries) {
        if (!entry.item) continue;
        drawEdgesUpTo({entry.item->sorted.layer, entry.item->sorted.order});
        DrawEntry(entry, painter);
    }
    drawEdgesUpTo({std::numeric_limits<int>::max(), 0});
}

void DrawList::DrawEntry(Entry& entry, Painter& painter) {
    if (!entry.measured) Measure(entry);
    if (!painter.seen.Overlaps(entry.area)) return;
    if (entry.contents) {
        entry.contents->Draw(painter);
        return;
    }
    auto* renderer = static_cast<Renderer*>(entry.item);
    if (!painter.mask.Has(entry.layer)) return;
    painter.Begin(*renderer);
    Guarded(renderer, "Draw", [&] { renderer->Draw(painter); });
}
