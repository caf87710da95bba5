#pragma once
#include "engine/draw/renderer.h"

struct Vertex {
    Vector3 position;  // in the world
    Vector2 uv;        // 0 to 1 over the texture, from its lower left
    Color32 color{255, 255, 255, 255};
    float texture = 0;  // its texture's number within the draw call
};

// Takes the triangles of what one camera sees, in drawing order, and draws them with as few calls as that order allows.
class Painter {
  public:
    Painter(Rect seen, LayerMask mask, float pixel) : seen(seen), mask(mask), pixel(pixel), clip(seen) {}

    const Rect seen;  // in the world
    const LayerMask mask;
    const float pixel;  // size of a pixel in the world

    // The part of the world in which the next things are visible. NarrowClip makes it smaller, SetClip sets it back.
    Rect Clip() const { return clip; }
    void NarrowClip(Rect to);
    void SetClip(Rect to) { clip = to; }

    // Answers room for vertices, which the caller must fill before the next call. A quad has lower left, lower right,
    // upper left, upper right. texture: null for the material's own, or else plain white. halvings: how often the size
    // of the texture may be halved, because it is drawn so small.
    Vertex* Quads(Texture2D* texture, size_t count, int halvings = 0);
    Vertex* Triangles(Texture2D* texture, size_t vertexCount, std::span<const int32_t> corners);

    // Draws a sprite over an area, which toWorld brings into the world. A negative width or height mirrors the sprite.
    void Picture(const Sprite& sprite, Rect area, const Matrix& toWorld, Color32 tint,
                 SpriteDrawMode mode = SpriteDrawMode::Simple);

    // The next things are drawn with this renderer's material and values, or with this material (null: the plain one).
    void Begin(const Renderer& renderer);
    void Begin(const Material* material);
    void SetMasking(SpriteMaskInteraction interaction);
    // The next thing isn't visible: its shape starts or ends a mask.
    void BeginMask(bool starts);

    // Draws everything into the current target. clipX and clipY turn places in the world into -1 … 1.
    // canWait: a picture that is on the card, but too small, is used in this frame all the same.
    void Finish(Vector4 clipX, Vector4 clipY, bool canWait = false);
    std::vector<Texture2D*> MissingTextures();  // that Finish would have to read first
    // When seen is only a part of the camera's view (isPart), drawing changes no pixels outside of that part.
    void Confine(Vector4 clipX, Vector4 clipY) const { Scissor(seen, clipX, clipY); }
    bool isPart = false;
    static int DrawCalls();  // so far

  private:
    enum class Stencil : uint8_t { None, Inside, Outside, Start, End };
    struct Look {
        Texture2D* texture = nullptr;
        const Material* material = nullptr;
        const ShaderValues* values = nullptr;
        Stencil stencil = Stencil::None;
        Rect clip = {};
        bool operator==(const Look&) const = default;
    };
    struct Batch {
        Look look;
        size_t first, count;             // corners
        size_t vertex;                   // the number of its first vertex
        bool isAlone = false;            // its shader needs all of a texture
        std::vector<unsigned> textures;  // on the card
    };
    struct Room {
        Vertex* vertices;
        uint32_t* corners;  // to be filled with numbers of vertices, from first on
        uint32_t first;
    };
    Room Add(Texture2D* texture, size_t vertexCount, size_t cornerCount, int halvings = 0);
    void JoinBatches();
    bool Hides(Texture2D& texture, Rect area, const Matrix& toWorld, Color32 tint) const;
    void Draw(const Batch& batch, Vector4 clipX, Vector4 clipY);
    void Scissor(Rect part, Vector4 clipX, Vector4 clipY) const;

    Rect clip;
    Look look;
    std::vector<Batch> batches;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> corners;
};
