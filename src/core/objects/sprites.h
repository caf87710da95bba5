#pragma once
#include "core/game/behaviour.h"
#include "core/objects/tags.h"
#include "engine/draw/sprite_renderer.h"

enum class SpriteLayer : uint8_t {
    S_INTERACTIVE,  // things in a room
    S_DRAGGABLE,    // things that a finger holds
    Default
};

// The base of everything that a finger can find. It is drawn in its own sorting group, which is made on first use.
class IRequireOrderAndLayerUpdate : public KTBehaviour {
    COMPONENT(IRequireOrderAndLayerUpdate, KTBehaviour)
    static constexpr int kTakesNextFinger = 12345;  // an object of this order takes it, whatever is in front

    Ref<::SortingGroup> SortingGroup();
    int SortingOrder() { return SortingGroup()->SortingOrder(); }
    void SetSortingOrder(int order) { SortingGroup()->SetSortingOrder(order); }
    int SortingLayerID() { return SortingGroup()->SortingLayer(); }
    void SetSortingLayerID(int id) { SortingGroup()->SetSortingLayer(id); }
    void UpdateSorting(int sortingOrder, SpriteLayer layer);
    void UpdateSorting(int sortingOrder, int layerID);

  protected:
    IRequireOrderAndLayerUpdate() = default;

  private:
    Ref<::SortingGroup> sortingGroup;
};

// The pictures of an object. Usually on a child, so that they grow and turn without the object itself.
class KTSprites : public KTBehaviour {
    COMPONENT(KTSprites, KTBehaviour)

    Ref<SpriteRenderer> mainSprite;
    List<Color> colors;  // for ResetColors; taken from the renderers when empty

    Ref<SpriteRenderer> MainSprite();
    // The renderers of active objects. They are collected again when one of them has left this object.
    const List<Ref<SpriteRenderer>>& Renderers();
    void SetRenderers(List<Ref<SpriteRenderer>> list) { renderers = std::move(list); }
    void EnableAll() { SetAll(true); }
    void DisableAll() { SetAll(false); }
    void SetMirror(KTSocketTag::FlipDirection direction);  // flips the parent
    void ResetColors();
    void TintColors(Color color);

  protected:
    void Prepare() override;

  private:
    void SetAll(bool on);
    List<Ref<SpriteRenderer>> renderers;
};

// An offset that other scripts read.
class KTOffset : public Component {
    COMPONENT(KTOffset, Component)
    Vector3 offset;
};
