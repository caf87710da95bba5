#pragma once
#include "engine/draw/material.h"

struct Vertex;
namespace gl {
struct Target;
}

// A picture that cameras draw into.
class RenderTexture : public Texture2D {
    ASSET(RenderTexture, Texture2D)
    static Ref<RenderTexture> Create(int width, int height);
    ~RenderTexture() override;
    void Clear(Color color = kClear);
    Ref<Texture2D> Copy() const;  // its present picture
    // Draws quads (see Painter::AddQuads) into the picture, at once. Their places are fractions of the picture, 0 to 1.
    void Draw(std::span<const Vertex> vertices, const Material& material);
    // Draws the whole source over this picture, or over a part of it (0 to 1). The material may be null.
    void Blit(Ref<Texture2D> source, const Material* material = nullptr, Rect part = {0, 0, 1, 1});
    void EndDrawing();  // for ever: the picture stays, but nothing more can be drawn into it
    unsigned Framebuffer() const { return framebuffer; }  // its number in OpenGL; 0: nothing can be drawn into it

  private:
    friend struct gl::Target;
    unsigned framebuffer = 0, stencil = 0;
};
