#pragma once
#include "engine/draw/texture.h"

// A part of a texture with a size in the world. The sprite NAME is the picture content/art/NAME.svg, with 100 pixels a
// unit, times the factor in its file's name (NAME@2x.pixels). NAME.json beside it may set pivot, and border and rect in
// pixels without that factor. FOLDER.json sets pivot and border for all pictures of a folder.
class Sprite : public Asset {
    ASSET(Sprite, Asset)
    static Ref<Sprite> Create(Ref<Texture2D> texture, Rect rect, Vector2 pivot = {0.5f, 0.5f},
                              float pixelsPerUnit = 100, Vector4 border = {});

    Ref<Texture2D> texture;
    Rect rect;                  // pixels, from the lower left
    Vector2 pivot{0.5f, 0.5f};  // of the rect, 0 to 1
    float pixelsPerUnit = 100;
    Vector4 border;  // left, bottom, right, top; pixels that slicing doesn't stretch

    Vector2 Size() const { return rect.Size() / pixelsPerUnit; }
    Rect LocalRect() const;  // around the pivot, in units
    // A convex shape around the visible pixels, in units, counter-clockwise. Made on first use. A sprite from Create
    // has its whole rectangle. An invisible sprite has no points.
    const std::vector<Vector2>& Outline() const;
    void SetOutline(std::vector<Vector2> points);
    bool HasOutline() const { return outlined; }  // it was made already

  private:
    mutable std::vector<Vector2> outline;
    mutable bool outlined = false;
};
