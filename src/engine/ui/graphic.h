#pragma once
#include "engine/draw/colored.h"
#include "engine/draw/material.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/widget_event.h"

class Painter;

// A visible thing on a canvas. It fills the rectangle of its object.
class Graphic : public Component, public IColored {
    COMPONENT(Graphic, Component)

    bool raycastTarget = true;  // otherwise fingers reach what is behind it

    Color GetColor() const override { return color; }
    void SetColor(Color color) override;
    void SetMaterial(Ref<Material> material);
    const Material* GetMaterial() const { return material; }
    // Fades to a second colour, by which the first is multiplied. Controls show by it that they are pressed.
    void FadeTint(Color tint, float seconds);

    RectTransform& GetRectTransform() const { return *static_cast<RectTransform*>(transform); }
    virtual void Draw(Painter& painter) const = 0;  // at the object's place in the world
    void SetCulled(bool culled);                    // the canvas calls it: true when a scroll view hides all of it

    void OnEnable() override { Changed(); }
    void OnDisable() override { Changed(); }
    void OnMoved() override { Changed(); }
    void OnFieldsRead() override { Changed(); }

  protected:
    void Changed();  // call it when its look has changed
    Color32 TintedColor() const { return color * tint; }
    virtual void OnCulled(bool) {}
    Ref<Material> material;

  private:
    Routine YFadeTint(Color from, Color to, float seconds);

    Color color = kWhite, tint = kWhite;
    RoutineHandle fading;
    bool isCulled = false;
};

class MaskableGraphic : public Graphic {
    COMPONENT(MaskableGraphic, Graphic)
    CullStateChangedEvent onCullStateChanged;  // it went out of sight in a scroll view (true), or came back

  protected:
    void OnCulled(bool culled) override { onCullStateChanged(culled); }
};

// Shows any texture, or a part of it.
class RawImage : public MaskableGraphic {
    COMPONENT(RawImage, MaskableGraphic)
    void SetTexture(Ref<Texture2D> texture);
    Ref<Texture2D> GetTexture() const { return texture; }
    void Draw(Painter& painter) const override;

  private:
    Ref<Texture2D> texture;
    Rect uvRect{0, 0, 1, 1};
};
