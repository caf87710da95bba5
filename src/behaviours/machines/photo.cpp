#include "behaviours/machines/photo.h"

static constexpr float kPixelsPerUnit = 100;

Vector2Int Photo::PixelsOf(const Sprite* picture, float quality) {
    Vector2 size = picture->Size() * kPixelsPerUnit * quality;
    return {int(size.x), int(size.y)};
}

Ref<Sprite> Photo::Print(const Ref<Texture2D>& photo, float quality) {
    if (!photo) return nullptr;
    Rect wholePhoto{0, 0, float(photo->width), float(photo->height)};
    Vector2 middle{0.5f, 0.5f};
    return Sprite::Create(photo, wholePhoto, middle, kPixelsPerUnit * quality);
}
