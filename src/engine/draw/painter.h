#pragma once
#include "engine/draw/sprite_renderer.h"
#include "engine/scene/layers.h"

struct Vertex {
    Vector3 position;  // in the world
    Vector2 uv;        // 0 to 1 over the texture, from its lower left
    Color32 color{255, 255, 255, 255};
    float textureNumber = 0;  // within the draw call
};

// Takes the triangles of what one camera sees, in drawing order, and draws them with as few calls as that order allows.
class Painter {
  public:
    Painter(Rect view, LayerMask mask, float pixelSize) : view(view), mask(mask), pixelSize(pixelSize), clip(view) {}

    const Rect view;  // the part of the world that is drawn
    const LayerMask mask;
    const float pixelSize;  // in the world

    // The part of the world in which the next things are visible. NarrowClip makes it smaller, SetClip sets it back.
    Rect Clip() const { return clip; }
    void NarrowClip(Rect to) { clip = clip.Intersection(to); }
    void SetClip(Rect to) { clip = to; }

    // Returns room for vertices, which the caller must fill before the next call. A quad has lower left, lower right,
    // upper left, upper right. texture: null for the material's own, or else plain white. halvings: how often the size
    // of the texture may be halved, because it is drawn so small.
    Vertex* AddQuads(Texture2D* texture, size_t count, int halvings = 0);
    Vertex* AddTriangles(Texture2D* texture, size_t vertexCount, std::span<const int32_t> triangles);

    // Adds a sprite that fills an area, which toWorld brings into the world. A negative width or height mirrors it.
    void AddSprite(const Sprite& sprite, Rect area, const Matrix& toWorld, Color32 tint,
                   SpriteDrawMode mode = SpriteDrawMode::Simple);

    // The next things are drawn with this material (null: the plain one), or with a renderer's material and values.
    void SetMaterial(const Material* material);
    void SetMaterialOf(const Renderer& renderer);
    void SetMasking(SpriteMaskInteraction interaction);
    // The next thing isn't visible: from here on in the drawing order its shape is a mask, or no longer is one.
    enum class MaskEdge { Start, End };
    void SetMaskEdge(MaskEdge edge);

    // Draws everything into the current target. clipX and clipY turn places in the world into -1 … 1.
    // canWait: a picture that is on the graphics card, but too small, is used in this frame all the same.
    void Finish(Vector4 clipX, Vector4 clipY, bool canWait = false);
    std::vector<Texture2D*> MissingTextures();  // that Finish would have to read first
    // For drawing only a part of a camera's view: clearing and drawing change no pixels outside of that part.
    void ConfineToView(Vector4 clipX, Vector4 clipY);
    static int DrawCalls();  // so far

  private:
    enum class Stencil : uint8_t { None, Inside, Outside, StartMask, EndMask };
    struct Look {
        const Material* material = nullptr;
        const ShaderValues* values = nullptr;
        Stencil stencil = Stencil::None;
        Rect clip = {};
        bool operator==(const Look&) const = default;
    };
    // Triangles with one look and one texture that come one after the other.
    struct Batch {
        Look look;
        Texture2D* texture;
        size_t firstIndex, firstVertex;
        size_t indexCount = 0, vertexCount = 0;
        bool needsWholeTexture = false;  // then no other texture may be in its draw call
    };
    // What the card draws at once: batches with one look, and up to gl::kTextures textures.
    struct DrawCall {
        Look look;
        std::vector<Rect> batchAreas;  // in the world
        std::vector<uint32_t> indices;
        std::vector<unsigned> cardTextures;
        size_t firstIndex = 0;  // of its indices, among those of all calls

        bool CanTake(const Batch& batch) const;
        bool Overlaps(Rect area) const;
        size_t AddTexture(unsigned texture);  // returns its number within the call
    };
    struct ReservedSpace {
        Vertex* vertices;
        uint32_t* indices;  // to be filled with numbers of vertices, from firstVertex on
        uint32_t firstVertex;
    };
    ReservedSpace Reserve(Texture2D* texture, size_t vertexCount, size_t indexCount, int halvings = 0);
    std::vector<DrawCall> JoinBatches();
    static DrawCall& DrawCallFor(const Batch& batch, Rect area, std::vector<DrawCall>& calls);
    bool HidesAll(Texture2D& texture, Rect area, const Matrix& toWorld, Color32 tint) const;
    void Clear();
    static void UseStencil(Stencil stencil);
    void Draw(const DrawCall& call, Vector4 clipX, Vector4 clipY);
    void Scissor(Rect part, Vector4 clipX, Vector4 clipY) const;

    Rect clip;
    bool isConfined = false;
    Look look;  // of the next things
    std::vector<Batch> batches;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;  // of the triangles' vertices
};
