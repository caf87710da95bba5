#pragma once
#include "engine/draw/sprite.h"
#include "engine/math/vector.h"

// What all photographs that are taken while playing have in common: of quality 1 a hundred pixels are a unit.
struct Photo {
    static Vector2Int PixelsOf(const Sprite* picture, float quality = 1);  // that a photo in its place needs
    static Ref<Sprite> Print(const Ref<Texture2D>& taken, float quality);
};
