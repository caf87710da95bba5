#include "engine/draw/renderer.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/draw/camera.h"
#include "engine/draw/draw_list.h"
#include "engine/scene/content.h"

DESCRIBE(Sorted, sortingLayerID, sortingOrder);
DESCRIBE(Renderer, sharedMaterial);
DESCRIBE(SortingGroup)
.ContentWins();

// --------------------------------------------------------------------------------------------------- sorting layers

std::span<const std::pair<std::string_view, int64_t>> EnumNames<SortingLayerId>::All() {
    // Numbers are made from the names, so that they stay when the list changes. "Default" is 0.
    static const auto& all = *[] {
        static const auto& names = *new std::vector<std::string>([] {
            auto path = Content::Find("sorting.json");
            auto json =
                path.empty() ? nlohmann::json() : nlohmann::json::parse(std::ifstream(path), nullptr, false, true);
            std::vector<std::string> read;
            if (json.is_array())
                for (auto& name : json)
                    if (name.is_string()) read.push_back(name);
            if (std::find(read.begin(), read.end(), "Default") == read.end()) read.insert(read.begin(), "Default");
            return read;
        }());
        auto* pairs = new std::vector<std::pair<std::string_view, int64_t>>;
        for (auto& name : names) pairs->push_back({name, name == "Default" ? 0 : Hash(name)});
        return pairs;
    }();
    return all;
}

int SortingLayers::Id(std::string_view name) {
    for (auto& [known, id] : EnumNames<SortingLayerId>::All())
        if (known == name) return int(id);
    return 0;
}

std::string SortingLayers::Name(int id) { return std::string(NameOf(SortingLayerId(id))); }

int SortingLayers::Rank(int id) {
    auto all = EnumNames<SortingLayerId>::All();
    for (size_t i = 0; i < all.size(); ++i)
        if (all[i].second == id) return int(i);
    return id ? Rank(0) : 0;
}

// ----------------------------------------------------------------------------------------------------------- sorted

void Sorted::SetSortingOrder(int order) {
    if (std::exchange(sortingOrder, order) != order) Changed();
}

void Sorted::SetSortingLayer(int id) {
    if (std::exchange(sortingLayerID, SortingLayerId(id)) != SortingLayerId(id)) Changed();
}

void Sorted::OnEnable() { DrawList::Note(this); }
void Sorted::OnDisable() { DrawList::Forget(this); }

void Sorted::Changed() {
    if (list) DrawList::Note(this);
}

SortingGroup::SortingGroup() = default;
SortingGroup::~SortingGroup() = default;

void SortingGroup::OnEnable() {
    contents = std::make_unique<DrawList>(this);
    Super::OnEnable();
    DrawList::Gather(*this);
}

void SortingGroup::OnDisable() {
    Super::OnDisable();
    contents.reset();
}

// -------------------------------------------------------------------------------------------------------- renderers

bool Renderer::IsVisible() const {
    auto bounds = GetBounds();
    return ActiveAndEnabled() && Camera::Sees(Rect::MinMax(bounds.Min(), bounds.Max()), gameObject->Layer());
}

Bounds Renderer::GetBounds() const { return {transform->Position(), {}}; }

Bounds Renderer::BoundsOf(Rect local) const {
    auto& world = transform->ToWorld();
    Vector3 x = world.x * local.width / 2, y = world.y * local.height / 2;
    return {world.Point(local.Center()),
            {std::abs(x.x) + std::abs(y.x), std::abs(x.y) + std::abs(y.y), std::abs(x.z) + std::abs(y.z)}};
}

void Renderer::SetSharedMaterial(Ref<Material> material) {
    if (std::exchange(sharedMaterial, material) == material) return;
    ownsMaterial = false;
    DrawList::SetStale();
}

Ref<Material> Renderer::OwnMaterial() {
    if (!ownsMaterial) sharedMaterial = sharedMaterial ? sharedMaterial->Copy() : Material::Create();
    ownsMaterial = true;
    return sharedMaterial;
}
