#include "behaviours/machines/photo.h"

static constexpr float kPixelsPerUnit = 100;

Vector2Int Photo::PixelsOf(const Sprite* picture, float quality) {
    Vector2 size = picture->Size() * kPixelsPerUnit * quality;
    return {int(size.x), int(size.y)};
}

Ref<Sprite> Photo::Print(const Ref<Texture2D>& taken, float quality) {
    if (!taken) return nullptr;
    Rect all{0, 0, float(taken->Width()), float(taken->Height())};
    return Sprite::Create(taken, all, {0.5f, 0.5f}, kPixelsPerUnit * quality);
}
