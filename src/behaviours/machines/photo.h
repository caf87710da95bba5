#pragma once
#include "engine/draw/sprite.h"
#include "engine/math/vector.h"

// The size and the printing of all photographs that are taken during play. At quality 1 a photo has a hundred pixels a
// unit.
struct Photo {
    static Vector2Int PixelsOf(const Sprite* picture, float quality = 1);  // the size of a photo that replaces it
    static Ref<Sprite> Print(const Ref<Texture2D>& photo, float quality);
};
