#pragma once
#include "engine/draw/sprite.h"
#include "engine/scene/game_object.h"

class Camera;
class Material;

// Sorting layers by name and stable number, drawn in this order. content/sorting.json lists them.
struct SortingLayers {
    static int Id(std::string_view name);  // 0, "Default", when there is none
    static std::string Name(int id);
    static int Rank(int id);               // place in the order
};

// Whatever can be seen. Drawn by sorting layer, order, then larger z first, then as in the hierarchy; all of it within
// the nearest sorting group above.
class Renderer : public Component {
    COMPONENT(Renderer, Component)

    int SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order);
    int SortingLayer() const { return sortingLayerID; }
    void SetSortingLayer(int id);
    void SetSortingLayer(std::string_view name) { SetSortingLayer(SortingLayers::Id(name)); }
    bool IsVisible() const;  // some camera saw it in the last frame
    virtual Bounds GetBounds() const;  // of the world
    Ref<Material> SharedMaterial() const { return sharedMaterial; }
    void SetSharedMaterial(Ref<Material> material);

  protected:
    int sortingLayerID = 0, sortingOrder = 0;
    Ref<Material> sharedMaterial;
};

enum class SpriteDrawMode { Simple, Sliced, Tiled };
ENUM(SpriteDrawMode, Simple, Sliced, Tiled)
enum class SpriteMaskInteraction { None, VisibleInsideMask, VisibleOutsideMask };
ENUM(SpriteMaskInteraction, None, VisibleInsideMask, VisibleOutsideMask)

class SpriteRenderer : public Renderer {
    COMPONENT(SpriteRenderer, Renderer)

    Ref<Sprite> GetSprite() const { return sprite; }
    void SetSprite(Ref<Sprite> sprite);
    Color GetColor() const { return color; }
    void SetColor(Color color);
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }
    bool FlipX() const { return flipX; }
    bool FlipY() const { return flipY; }
    void SetFlip(bool x, bool y);
    Vector2 Size() const;  // in units; the sprite's own in simple mode
    void SetSize(Vector2 size);
    void SetDrawMode(SpriteDrawMode mode);
    void SetMaskInteraction(SpriteMaskInteraction interaction);
    Bounds GetBounds() const override;

  private:
    Ref<Sprite> sprite;
    Color color = kWhite;
    bool flipX = false, flipY = false;
    SpriteDrawMode drawMode = SpriteDrawMode::Simple;
    SpriteMaskInteraction maskInteraction = SpriteMaskInteraction::None;
    Vector2 size;
};

// What is below it is drawn as one, at this group's place. Groups nest.
class SortingGroup : public Component {
    COMPONENT(SortingGroup, Component)

    int SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order);
    int SortingLayer() const { return sortingLayerID; }
    void SetSortingLayer(int id);
    void SetSortingLayer(std::string_view name) { SetSortingLayer(SortingLayers::Id(name)); }

  private:
    int sortingLayerID = 0, sortingOrder = 0;
};
