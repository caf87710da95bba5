#pragma once
#include "engine/draw/sprite.h"
#include "engine/math/vector.h"

class GameObject;
struct Rectangle;

// Takes pictures of single things, far away from the rooms.
struct KTEPhotograf {
    // autoResize: all of its pictures fit in; otherwise size is half the height that is seen around the object, moved
    // by the offset.
    static Ref<Texture2D> TakePhotograf(int width, int height, GameObject* object, Color background,
                                        bool autoResize = true, float size = 4, Vector2 offset = {});
    static Ref<Texture2D> TakePhotograf(int width, int height, GameObject* object, bool autoResize = true,
                                        float size = 4, Vector2 offset = {});
    static Rectangle CalculateSpritesView(const GameObject* object);  // what they cover
};
