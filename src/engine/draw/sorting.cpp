/*
 * Gives sorting layers their names, numbers and ranks, and tells DrawList which sorted things
 * appear, change or go away. The layers are read at the first question and kept in one table,
 * which every lookup here searches in order. Setters pass on only real changes, by way of Changed.
 * A sorting group has a DrawList of its own, which lives from OnEnable to OnDisable.
 */
#include "engine/draw/sorting.h"

#include <nlohmann/json.hpp>

#include "engine/draw/draw_list.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"

DESCRIBE(Sorted, sortingLayerID, sortingOrder);
DESCRIBE(SortingGroup).ContentWins();

// ---- sorting layers

static std::vector<std::string> ReadSortingLayers() {
    // The last two arguments turn off exceptions and allow comments. Broken JSON gives a value
    // that is no array, so only "Default" is left.
    auto json = nlohmann::json::parse(ReadFile(Content::Find("sorting.json")), nullptr, false, true);
    std::vector<std::string> names;
    if (json.is_array()) {
        for (auto& name : json)
            if (name.is_string()) names.push_back(name);
    }
    if (std::ranges::count(names, "Default") == 0) names.insert(names.begin(), "Default");
    return names;
}

std::span<const std::pair<std::string_view, int64_t>> EnumNames<SortingLayerId>::All() {
    // Numbers are made from the names, so that they stay when the list changes. "Default" is 0.
    static const auto& layers = *[] {
        // The table below holds views into these strings, so they must never be freed or changed.
        static const auto& names = *new std::vector<std::string>(ReadSortingLayers());
        auto* numbered = new std::vector<std::pair<std::string_view, int64_t>>;
        for (auto& name : names) numbered->push_back({name, name == "Default" ? 0 : Hash(name)});
        return numbered;
    }();
    return layers;
}

int SortingLayers::Id(std::string_view name) {
    for (auto& [layerName, id] : EnumNames<SortingLayerId>::All())
        if (layerName == name) return int(id);
    return 0;
}

std::string SortingLayers::Name(int id) { return std::string(NameOf(SortingLayerId(id))); }

int SortingLayers::Rank(int id) {
    auto layers = EnumNames<SortingLayerId>::All();
    for (size_t i = 0; i < layers.size(); ++i)
        if (layers[i].second == id) return int(i);
    // This can't go round for ever: "Default" is in every list and has the number 0.
    return id ? Rank(0) : 0;  // an unknown layer counts as "Default"
}

// ---- sorted

void Sorted::SetSortingOrder(int order) {
    if (order == sortingOrder) return;
    sortingOrder = order;
    Changed();
}

void Sorted::SetSortingLayer(int id) {
    if (id == int(sortingLayerID)) return;
    sortingLayerID = SortingLayerId(id);
    Changed();
}

void Sorted::OnEnable() { DrawList::NoteChange(this); }
void Sorted::OnDisable() { DrawList::Remove(this); }

void Sorted::Changed() {
    if (drawList) DrawList::NoteChange(this);
}

SortingGroup::SortingGroup() = default;
SortingGroup::~SortingGroup() = default;

void SortingGroup::OnEnable() {
    contents = std::make_unique<DrawList>(this);
    Super::OnEnable();
    DrawList::TakeOver(*this);
}

void SortingGroup::OnDisable() {
    Super::OnDisable();
    contents.reset();
}
