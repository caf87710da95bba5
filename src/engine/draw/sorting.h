#pragma once
#include "engine/scene/game_object.h"

class DrawList;

// The sorting layers, drawn in the order of content/sorting.json. Each has a name, and a number that never changes.
struct SortingLayers {
    static int Id(std::string_view name);  // 0, "Default", when there is none
    static std::string Name(int id);
    static int Rank(int id);  // place in the order
};

// In content a sorting layer stands by its name.
enum class SortingLayerId : int32_t { Default = 0 };
template <>
struct EnumNames<SortingLayerId> {
    static std::span<const std::pair<std::string_view, int64_t>> All();
};
inline void HasOtherValues_(SortingLayerId) {}  // another app's things come with its layers, and take them home again

// Anything that has a place in the drawing order: by sorting layer, then by order, then larger z first, then as in the
// hierarchy. It is sorted within the nearest sorting group above it.
class Sorted : public Component {
    COMPONENT(Sorted, Component)
    static constexpr int kLowestOrder = -32768, kHighestOrder = 32767;  // orders beyond these count as these

    int SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order);
    int SortingLayer() const { return int(sortingLayerID); }
    void SetSortingLayer(int id);
    void SetSortingLayer(std::string_view name) { SetSortingLayer(SortingLayers::Id(name)); }

    void OnEnable() override;
    void OnDisable() override;
    void OnMoved() override { Changed(); }
    void OnLayerChanged() override { Changed(); }
    void OnFieldsRead() override { Changed(); }

  protected:
    Sorted() = default;  // content can't make one, because it couldn't be drawn
    // Call it when the thing's look or place has changed. Cheap: it is checked only once, before the next drawing.
    void Changed();

    SortingLayerId sortingLayerID{};
    int sortingOrder = 0;

  private:
    friend class DrawList;
    struct Place {
        int layer = 0, order = 0;
        float z = 0;
        bool operator==(const Place&) const = default;
    };
    Place sortedPlace;
    DrawList* drawList = nullptr;
    int indexInList = 0;
    int sortedArrangement = -1;  // Transform::Rearrangements when the list was found
    int indexInChanges = -1;     // of DrawList; -1: not changed
};

// Draws all things below it together, at the group's own place in the drawing order. Groups may hold groups.
class SortingGroup : public Sorted {
    COMPONENT(SortingGroup, Sorted)
    SortingGroup();
    ~SortingGroup() override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    friend class DrawList;
    std::unique_ptr<DrawList> contents;  // null while the group is disabled
};
