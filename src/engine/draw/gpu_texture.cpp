/*
 * Keeps the state of one picture on the graphics card: its texture, or its part of an atlas, and
 * how often it was halved. Send is the way in for pixels; it reuses the present texture if that
 * has the right size, and otherwise calls Remove and starts afresh. Every change of the number
 * goes through SetNumber, so the shared set holds just the pictures whose number isn't 0.
 */
#include "engine/draw/gpu_texture.h"

#include "engine/device/background_copy.h"
#include "engine/draw/gl.h"
#include "engine/draw/texture_atlas.h"
#include "engine/scene/frame.h"

static std::unordered_set<Texture2D*>& PicturesOnCard() {
    static auto& pictures = *new std::unordered_set<Texture2D*>;  // never deleted: textures may outlive everything else
    return pictures;
}

const std::unordered_set<Texture2D*>& GpuTexture::All() { return PicturesOnCard(); }

void GpuTexture::SetNumber(unsigned to) {
    number = to;
    if (number)
        PicturesOnCard().insert(&picture);
    else
        PicturesOnCard().erase(&picture);
}

Vector2Int GpuTexture::Size() const {
    // A side never gets shorter than one pixel: 100 x 3 halved twice is 25 x 1.
    return {std::max(picture.width >> halvings, 1), std::max(picture.height >> halvings, 1)};
}

size_t GpuTexture::Bytes() const {
    if (atlas) return TextureAtlas::BytesOf(part);
    auto [width, height] = Size();
    size_t bytes = size_t(width) * height * 4;
    return picture.mipmaps ? bytes * 4 / 3 : bytes;  // all smaller copies together take a third of the largest one
}

int GpuTexture::AllowedHalvings() const {
    static const int largestSide = [] {
        int side = 0;
        glGetIntegerv(GL_MAX_TEXTURE_SIZE, &side);
        return side;
    }();
    // If the card takes 4096 pixels and a side has 10000, no halving leaves 10000 and one leaves
    // 5000, so at least two are needed, even if those who draw the picture allow none.
    int allowed = allowedHalvings;
    // The graphics card takes no larger picture.
    while (std::max(picture.width, picture.height) >> allowed > largestSide) ++allowed;
    return allowed;
}

bool GpuTexture::CanShare() const {
    bool isClamped = picture.wrapU == TextureWrap::Clamp && picture.wrapV == TextureWrap::Clamp;
    return !picture.File().empty() && isClamped && picture.mipmaps && !needsOwnTexture;
}

void GpuTexture::StopSharing() {
    // This comes before Unload, so that CanShare is already false when the picture is read again.
    needsOwnTexture = true;
    if (atlas) picture.Unload();
}

void GpuTexture::MakeEmpty() {
    // Set even if there is a texture already, so that the picture counts as used in this frame.
    lastDrawnFrame = Time::FrameCount();
    if (number || BackgroundCopy::IsCopy()) return;
    unsigned newNumber = 0;
    glGenTextures(1, &newNumber);
    SetNumber(newNumber);
    glBindTexture(GL_TEXTURE_2D, number);
    auto [width, height] = Size();
    // One level for each halving down to a single pixel: a longest side of 256 gives 9 levels.
    int levels = picture.mipmaps ? std::bit_width(unsigned(std::max(width, height))) : 1;
    glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, width, height);
    auto modeOf = [](TextureWrap wrap) {
        if (wrap == TextureWrap::Repeat) return GL_REPEAT;
        return wrap == TextureWrap::Mirror ? GL_MIRRORED_REPEAT : GL_CLAMP_TO_EDGE;
    };
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, modeOf(picture.wrapU));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, modeOf(picture.wrapV));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Takes only the copy of the nearest size. Flat pictures have one scale, and mixing two copies takes 50 % longer.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, picture.mipmaps ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
}

void GpuTexture::Send(const GpuPicture& sent, int sentHalvings) {
    bool isForAtlas = sent.gap > 0;
    // glTexStorage2D fixes the size of a texture for good, so other halvings need a new one.
    bool fitsPresentTexture = !atlas && !isForAtlas && halvings == sentHalvings;
    if (!fitsPresentTexture) Remove();
    // Remove sets this to 0, and Size depends on it, so it is set after the one and before the
    // other.
    halvings = sentHalvings;
    if (isForAtlas) {
        auto [width, height] = Size();
        std::tie(atlas, part) = TextureAtlas::AddPicture(sent, width, height);
        SetNumber(atlas->cardTexture);
        lastDrawnFrame = Time::FrameCount();
    } else {
        MakeEmpty();
        glBindTexture(GL_TEXTURE_2D, number);
        for (int i = 0; auto& level : sent.levels)
            glTexSubImage2D(GL_TEXTURE_2D, i++, 0, 0, level.width, level.height, GL_RGBA, GL_UNSIGNED_BYTE,
                            level.pixels);
    }
    isOpaque = sent.isOpaque;
}

void GpuTexture::Remove() {
    // The number of an atlas belongs to all pictures in it. So only this picture's part is given
    // back, and the texture is deleted only if it is the picture's own.
    if (atlas)
        atlas->RemovePicture(part);
    else if (number && gl::EnsureContext())
        glDeleteTextures(1, &number);
    SetNumber(0);
    atlas = nullptr;
    part = {0, 0, 1, 1};
    halvings = 0;
    isOpaque = false;
}

// Photographs are only on the card, which a copy of the town can't use. So their pixels are fetched before the copy.
static void FetchPhotographs() {
    for (auto* picture : GpuTexture::All()) {
        bool isPhotograph = picture->File().empty() && &picture->GetType() == &TypeOf<Texture2D>();
        if (isPhotograph && picture->readable) picture->Pixels();
    }
}
static const AtCopy fetchPhotographs(FetchPhotographs, nullptr);
