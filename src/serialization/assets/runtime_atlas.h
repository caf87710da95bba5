#pragma once
#include "engine/draw/sprite.h"

class RenderTexture;

// While it lives, the small pictures that rooms take from the shared file are put together into a few big ones, which
// are drawn in few calls.
class AtlassBuilder {
  public:
    AtlassBuilder(int width, int height);  // of each big picture, in pixels
    ~AtlassBuilder();
    AtlassBuilder(const AtlassBuilder&) = delete;
    static AtlassBuilder* Current();  // null when there is none

    // Copies the sprite's texture and lets the sprite show the copy. textureId is the texture's asset number. A sprite
    // with a texture that is too large stays as it is.
    void Add(Sprite& sprite, int32_t textureId);

    // The picture that a sprite was first cut from: saving needs it. Null when the sprite is in no atlas.
    struct OriginalData {
        int32_t textureUniqueId = 0;
        Vector2Int size;  // of the texture
        Rect rect;
    };
    static const OriginalData* OriginalOf(const Sprite& sprite);

  private:
    struct RuntimeAtlass;
    struct Place {
        Ref<RenderTexture> picture;
        Vector2Int corner;
    };
    Place FindPlace(int neededWidth, int neededHeight);
    const int width, height;
    List<RuntimeAtlass> atlases;
};
