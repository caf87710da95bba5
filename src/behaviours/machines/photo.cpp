/*
 * Turns an object into a texture and a texture into a sprite of fitting size. All photographs
 * share one camera far from the rooms: the object is put in front of it, photographed and moved
 * back within the same call.
 */
#include "behaviours/machines/photo.h"

#include "core/basics/rectangle.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite_renderer.h"

static constexpr float kPixelsPerUnit = 100;

Vector2Int Photo::PixelsOf(const Sprite* picture, float quality) {
    // A picture of 1.5 by 2 units at quality 0.5 gives 75 by 100 pixels. Fractions of a pixel are
    // cut off.
    Vector2 size = picture->Size() * kPixelsPerUnit * quality;
    return {int(size.x), int(size.y)};
}

Ref<Sprite> Photo::Print(const Ref<Texture2D>& photo, float quality) {
    if (!photo) return nullptr;
    Rect wholePhoto{0, 0, float(photo->width), float(photo->height)};
    Vector2 middle{0.5f, 0.5f};
    // The quality is divided out again here, so 75 pixels at quality 0.5 are 1.5 units wide. Pass
    // the same quality as to PixelsOf, or the sprite changes its size.
    return Sprite::Create(photo, wholePhoto, middle, kPixelsPerUnit * quality);
}

Rectangle KTEPhotograf::CalculateSpritesView(const GameObject* object) {
    Vector2 low, high;
    bool isFirst = true;
    for (auto* picture : object->AllWithin<SpriteRenderer>()) {
        if (!picture->GetSprite()) continue;
        Vector2 min = picture->GetBounds().Min();
        Vector2 max = picture->GetBounds().Max();
        low = isFirst ? min : Vector2(std::min(low.x, min.x), std::min(low.y, min.y));
        high = isFirst ? max : Vector2(std::max(high.x, max.x), std::max(high.y, max.y));
        isFirst = false;
    }
    return {(low.x + high.x) / 2, (low.y + high.y) / 2, high.x - low.x, high.y - low.y};
}

Ref<Texture2D> KTEPhotograf::TakePhotograf(int width, int height, GameObject* object, bool autoResize, float size,
                                           Vector2 offset) {
    return TakePhotograf(width, height, object, Color(0, 0, 0, 0), autoResize, size, offset);
}

Ref<Texture2D> KTEPhotograf::TakePhotograf(int width, int height, GameObject* object, Color background, bool autoResize,
                                           float size, Vector2 offset) {
    static Ref<Camera> camera;
    if (!camera) {
        camera = GameObject::Create("PhotoCamera")->Add<Camera>();
        camera->gameObject->hideFlags |= GameObject::DontSave;
        camera->transform->SetPosition({-999, -999, -1});
        // The camera stays disabled and takes pictures only when Photograph is called.
        camera->SetEnabled(false);
    }
    camera->backgroundColor = background;
    Vector3 before = object->transform->Position();
    if (autoResize) {
        Rectangle view = CalculateSpritesView(object);
        // The object's origin need not be the middle of its sprites. If they are centred 1 unit
        // above it, the offset is -1 in y, which brings them to the middle of the picture.
        offset = Vector2(before) - view.Center();
        // The larger need wins: a view 4 wide and 1 high in a photo of 200 by 100 needs a height
        // of 4 * 100 / 200 = 2, so size is 1.
        size = std::max(view.height, view.width * float(height) / float(width)) / 2;
    }
    if (size > 0) camera->orthographicSize = size;
    object->transform->SetPosition(camera->transform->Position() + Vector3(offset.x, offset.y, 2));
    auto photograph = camera->Photograph(width, height);
    object->transform->SetPosition(before);
    if (photograph) photograph->name = "photograph of" + object->GetName();
    return photograph;
}
