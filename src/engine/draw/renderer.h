#pragma once
#include "engine/animate/colored.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"

class DrawList;
class Painter;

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

// Anything that has a place in the drawing order: by sorting layer, then by order, then larger z first, then as in the
// hierarchy. It is sorted within the nearest sorting group above it. Orders are limited to -32768 … 32767.
class Sorted : public Component {
    COMPONENT(Sorted, Component)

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
    Place sorted;  // by which it was put into its list
    DrawList* list = nullptr;
    int index = 0;         // in that list
    int noted = -1;        // its place among the changed ones; -1: it isn't there
    int arrangement = -1;  // Transform::Rearrangements when it was put there
};

// Anything that can be seen. Derived classes override Draw and GetBounds, and call Changed when their results change.
class Renderer : public Sorted {
    COMPONENT(Renderer, Sorted)

    bool IsVisible() const;            // some camera saw its place in the last frame
    virtual Bounds GetBounds() const;  // in the world
    virtual void Draw(Painter& painter) const = 0;

    Ref<Material> SharedMaterial() const { return sharedMaterial; }
    void SetSharedMaterial(Ref<Material> material);
    // This renderer's own copy of its material, made on first use.
    Ref<Material> OwnMaterial();
    // Sets a shader value for this renderer alone. Others that share its material stay as they are.
    template <class T>
    void SetValue(ShaderId id, const T& value) {
        if (!values) values = std::make_unique<ShaderValues>();
        values->Set(id, value);
    }

    const ShaderValues* Values() const { return values.get(); }

  protected:
    Bounds BoundsOf(Rect local) const;  // in the world, of an area around its object

    Ref<Material> sharedMaterial;

  private:
    std::unique_ptr<ShaderValues> values;
    bool ownsMaterial = false;
};

enum class SpriteDrawMode { Simple, Sliced, Tiled };
ENUM(SpriteDrawMode, Simple, Sliced, Tiled)

class SpriteRenderer : public Renderer, public IColored {
    COMPONENT(SpriteRenderer, Renderer)

    Ref<Sprite> GetSprite() const { return sprite; }
    void SetSprite(Ref<Sprite> sprite);
    Color GetColor() const override { return color; }
    void SetColor(Color color) override;
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }
    bool FlipX() const { return flipX; }
    bool FlipY() const { return flipY; }
    void SetFlip(bool x, bool y);
    Vector2 Size() const;  // in units; the sprite's own in simple mode
    void SetSize(Vector2 size);
    void SetDrawMode(SpriteDrawMode mode);
    void SetMaskInteraction(SpriteMaskInteraction interaction);
    Bounds GetBounds() const override;
    bool IsSolidAt(Vector2 place) const;  // the picture is at least half opaque there, so no mere shadow
    void Draw(Painter& painter) const override;

  private:
    Rect Local() const;

    Ref<Sprite> sprite;
    Color color = kWhite;
    bool flipX = false, flipY = false;
    SpriteDrawMode drawMode = SpriteDrawMode::Simple;
    SpriteMaskInteraction maskInteraction = SpriteMaskInteraction::None;
    Vector2 size;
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
