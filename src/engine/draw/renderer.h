#pragma once
#include "engine/animate/colored.h"
#include "engine/draw/material.h"
#include "engine/draw/sprite.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"

class DrawList;
class Painter;

// Sorting layers by name and stable number, drawn in this order. content/sorting.json lists them.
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

// Whatever has a place in the drawing order: by sorting layer, order, then larger z first, then as in the hierarchy;
// all of it within the nearest sorting group above. Orders beyond -32768 and 32767 count as these.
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
    // What is seen of it, or where, isn't what it was. Cheap: it is looked at once, before the next drawing.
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
    Place sorted;  // as it stands in its list
    DrawList* list = nullptr;
    int index = 0;         // in that list
    int noted = -1;        // among the changed
    int arrangement = -1;  // of the hierarchy, when it was put there
};

// Whatever can be seen. A class of its own overrides Draw and GetBounds, and calls Changed when either has changed.
class Renderer : public Sorted {
    COMPONENT(Renderer, Sorted)

    bool IsVisible() const;            // some camera saw its place in the last frame
    virtual Bounds GetBounds() const;  // of the world
    virtual void Draw(Painter& painter) const = 0;

    Ref<Material> SharedMaterial() const { return sharedMaterial; }
    void SetSharedMaterial(Ref<Material> material);
    // This renderer's own copy of its material, made on first use.
    Ref<Material> OwnMaterial();
    // Values that this renderer alone gives to the shader of its material, whoever else shares it.
    template <class T>
    void SetValue(ShaderId id, const T& value) {
        if (!values) values = std::make_unique<ShaderValues>();
        values->Set(id, value);
    }
    const ShaderValues* Values() const { return values.get(); }

  protected:
    Bounds BoundsOf(Rect local) const;  // in the world, of what it covers around its object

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
    bool IsSolidAt(Vector2 place) const;  // something of the picture is seen there, not only its shadow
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

// What is below it is drawn as one, at this group's place. Groups nest.
class SortingGroup : public Sorted {
    COMPONENT(SortingGroup, Sorted)
    SortingGroup();
    ~SortingGroup() override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    friend class DrawList;
    std::unique_ptr<DrawList> contents;  // while it is on
};
