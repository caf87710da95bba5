#pragma once
#include "engine/draw/renderer.h"

struct Vertex {
    Vector3 position;  // of the world
    Vector2 uv;        // 0 to 1 over the texture, from its lower left
    Color32 color{255, 255, 255, 255};
    float texture = 0;  // which of those that are drawn with at once
};

// Takes the triangles of what one camera sees, in drawing order, and draws them with as few calls as that order allows.
class Painter {
  public:
    Painter(Rect seen, LayerMask mask, float pixel) : seen(seen), mask(mask), pixel(pixel), clip(seen) {}

    const Rect seen;  // of the world
    const LayerMask mask;
    const float pixel;  // its size in the world

    // The part of the world within which what comes next is seen, until it is set back: no more than it was.
    Rect Clip() const { return clip; }
    void NarrowClip(Rect to);
    void SetClip(Rect to) { clip = to; }

    // Room for corners, to be filled in before the next call. Of a quad they are lower left, lower right, upper left,
    // upper right. Without a texture the material's is taken, or plain white. It is drawn so small that it may be
    // halved that often.
    Vertex* Quads(Texture2D* texture, size_t count, int halvings = 0);
    Vertex* Triangles(Texture2D* texture, size_t vertexCount, std::span<const int32_t> corners);

    // A sprite over an area around the origin of toWorld. A negative width or height mirrors it.
    void Picture(const Sprite& sprite, Rect area, const Matrix& toWorld, Color32 tint,
                 SpriteDrawMode mode = SpriteDrawMode::Simple);

    // How what comes next is drawn: with the renderer's material and values.
    void Begin(const Renderer& renderer);
    void Begin(const Material* material);
    void SetMasking(SpriteMaskInteraction interaction);
    // What comes next isn't seen itself: it starts or ends a mask.
    void BeginMask(bool starts);

    // Draws all of it into the current target. clipX and clipY lead from the world to -1 … 1.
    // A picture that is there, but not as fine as it should be, can wait for the next frame.
    void Finish(Vector4 clipX, Vector4 clipY, bool canWait = false);
    std::vector<Texture2D*> MissingTextures();  // that Finish would have to read first
    // Lets only what is seen be changed, when that is a part of what the camera sees.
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
        size_t vertex;                   // its first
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
