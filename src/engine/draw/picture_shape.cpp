/*
 * Measures which pixels of a texture's part are visible, after widening the part to whole pixels
 * within the texture.
 */
#include "engine/draw/picture_shape.h"

#include "engine/draw/texture.h"

PictureShape PictureShape::Of(const Texture2D& texture, Rect part) {
    int x0 = std::max(int(part.x), 0);
    int x1 = std::min(int(std::ceil(part.XMax())), texture.width);
    int y0 = std::max(int(part.y), 0);
    int y1 = std::min(int(std::ceil(part.YMax())), texture.height);
    bool isAll = !x0 && !y0 && x1 == texture.width && y1 == texture.height;
    // The stored shape covers the whole picture, so it serves only then, and saves copying the
    // pixels.
    if (isAll && texture.pixels.empty() && !texture.File().empty()) return texture.shape;
    auto pixels = texture.CopyPixels();
    return Of([&](int y) { return &pixels[size_t(y) * texture.width * 4]; }, x0, y0, x1, y1);
}
