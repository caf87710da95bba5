#pragma once
#include "engine/draw/sprite.h"
#include "engine/math/vector.h"

class GameObject;
struct Rectangle;

// Takes a picture of one thing alone: the thing is moved far away from the rooms for that moment.
struct KTEPhotograf {
    // autoResize: the whole object fits into the picture. Otherwise size is half the height that the camera sees, in
    // world units, and the object is moved by the offset.
    static Ref<Texture2D> TakePhotograf(int width, int height, GameObject* object, Color background,
                                        bool autoResize = true, float size = 4, Vector2 offset = {});
    static Ref<Texture2D> TakePhotograf(int width, int height, GameObject* object, bool autoResize = true,
                                        float size = 4, Vector2 offset = {});
    static Rectangle CalculateSpritesView(const GameObject* object);  // the area that all its sprites cover
};
