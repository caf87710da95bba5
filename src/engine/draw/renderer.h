#pragma once
#include "engine/draw/material.h"
#include "engine/draw/sorting.h"

class Painter;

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
