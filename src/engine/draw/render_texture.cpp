/*
 * Makes textures that OpenGL can draw into, and draws quads or other pictures into them. Drawing
 * goes through a gl::Target, which binds the picture's framebuffer and in its destructor binds
 * framebuffer 0, so a painter must finish while its target exists. Targets must not be nested,
 * because the end of the inner one would also end the outer. While the framebuffer is 0, without
 * OpenGL or after EndDrawing, the drawing calls do nothing.
 */
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/gpu_texture.h"
#include "engine/draw/painter.h"

DESCRIBE(RenderTexture).NotInContent("code makes it");

// They turn places in a picture, 0 to 1, into -1 … 1.
static constexpr Vector4 kClipX{2, 0, 0, -1}, kClipY{0, 2, 0, -1};

gl::Target::Target(RenderTexture& picture, Rect area) {
    // The pixels in main memory no longer match once something is drawn.
    picture.pixels.clear();
    DrawList::RedrawAll();  // a thing in the scene may show this picture
    glBindFramebuffer(GL_FRAMEBUFFER, picture.framebuffer);
    int x = int(std::lround(area.x));
    int y = int(std::lround(area.y));
    // Rounds both edges and not the size, so that areas side by side meet: 10.4 to 20.8 becomes 10
    // to 21, and the next area begins at 21.
    int width = int(std::lround(area.XMax())) - x;
    int height = int(std::lround(area.YMax())) - y;
    glViewport(x, y, width, height);
    // glClear ignores the viewport, so only the scissor keeps it inside the area.
    glScissor(x, y, width, height);
    glEnable(GL_SCISSOR_TEST);
}

gl::Target::~Target() {
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

void gl::Clear(Color color) {
    // Multiplied by alpha, like the pictures: red at half opacity is stored as 0.5, 0, 0, 0.5.
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClearStencil(0);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

Ref<RenderTexture> RenderTexture::Create(int width, int height) {
    auto picture = Make<RenderTexture>();
    picture->width = std::max(width, 1);
    picture->height = std::max(height, 1);
    picture->mipmaps = false;
    if (!gl::EnsureContext()) return picture;
    auto& onCard = GpuTexture::Of(*picture);
    onCard.MakeEmpty();
    glGenFramebuffers(1, &picture->framebuffer);
    glGenRenderbuffers(1, &picture->stencil);
    glBindRenderbuffer(GL_RENDERBUFFER, picture->stencil);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, picture->width, picture->height);
    glBindFramebuffer(GL_FRAMEBUFFER, picture->framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, onCard.Number(), 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, picture->stencil);
    picture->Clear();
    return picture;
}

RenderTexture::~RenderTexture() { EndDrawing(); }

void RenderTexture::EndDrawing() {
    if (!framebuffer) return;
    if (gl::EnsureContext()) {
        glDeleteFramebuffers(1, &framebuffer);
        glDeleteRenderbuffers(1, &stencil);
    }
    // So a second call, such as the destructor's, does nothing.
    framebuffer = stencil = 0;
}

void RenderTexture::Clear(Color color) {
    if (!framebuffer) return;
    gl::Target bound(*this, {0, 0, float(width), float(height)});
    gl::Clear(color);
}

Ref<Texture2D> RenderTexture::Copy() const {
    if (!framebuffer) return FromPixels(width, height, {}, name);
    auto copy = Make<Texture2D>();
    copy->width = width;
    copy->height = height;
    copy->name = name;
    GpuTexture::Of(*copy).MakeEmpty();
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    // Writes into whichever texture is bound, so it relies on MakeEmpty leaving the new one bound.
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glGenerateMipmap(GL_TEXTURE_2D);
    return copy;
}

void RenderTexture::Draw(std::span<const Vertex> vertices, const Material& material) {
    if (!framebuffer) return;
    Painter painter({}, {}, 0);
    painter.SetMaterial(&material);
    // The count must be a multiple of four: 10 vertices would get room for only 8.
    std::copy(vertices.begin(), vertices.end(), painter.AddQuads(nullptr, vertices.size() / 4));
    gl::Target bound(*this, {0, 0, float(width), float(height)});
    painter.Finish(kClipX, kClipY);
}

void RenderTexture::Blit(Ref<Texture2D> source, const Material* material, Rect part) {
    static auto& copying = *new Ref<Material>(Material::Create("Hidden/AtlasShader"));
    if (!framebuffer || !source) return;
    Painter painter({}, {}, 0);
    painter.SetMaterial(material ? material : copying.get());
    auto* corners = painter.AddQuads(source, 1);
    corners[0] = {part.Min(), {0, 0}};
    corners[1] = {{part.XMax(), part.y}, {1, 0}};
    corners[2] = {{part.x, part.YMax()}, {0, 1}};
    corners[3] = {part.Max(), {1, 1}};
    gl::Target bound(*this, {0, 0, float(width), float(height)});
    painter.Finish(kClipX, kClipY);
}
