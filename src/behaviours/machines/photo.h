#pragma once
#include "engine/draw/sprite.h"
#include "engine/math/vector.h"

class GameObject;
struct Rectangle;

// The size and the printing of all photographs that are taken during play. At quality 1 a photo has a hundred pixels a
// unit.
struct Photo {
    static Vector2Int PixelsOf(const Sprite* picture, float quality = 1);  // the size of a photo that replaces it
    static Ref<Sprite> Print(const Ref<Texture2D>& photo, float quality);
};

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
