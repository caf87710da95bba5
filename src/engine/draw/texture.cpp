/*
 * Holds a picture whose pixels can be in a file, in memory and on the graphics card, and fetches
 * them when they are needed. Pixels is the centre of this: it returns the copy in memory, or first
 * fills it from the file, or without a file from the card. SetPixel changes only memory; Apply
 * must follow to cut the tie to the file and renew what the card has.
 */
#include "engine/draw/texture.h"

#include <SDL_error.h>

#include "engine/draw/decoded_picture.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/gpu_picture.h"
#include "engine/draw/gpu_texture.h"
#include "engine/draw/graphics_card.h"
#include "engine/draw/picture_rows.h"

DESCRIBE(Texture2D);

Texture2D::Texture2D() : onCard(std::make_unique<GpuTexture>(*this)) {}
Texture2D::~Texture2D() = default;

// The card has colours that are multiplied by their alpha: this turns them back.
static void Unmultiply(std::vector<uint8_t>& pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4) {
        // Alpha 0 has no colour to bring back, and 255 needs no change. Half of a rounds the
        // division: 50 at alpha 100 becomes (12750 + 50) / 100 = 128. A colour above its alpha
        // would pass 255, so it is capped.
        if (unsigned a = pixels[i + 3]; a > 0 && a < 255)
            for (int c = 0; c < 3; ++c) pixels[i + c] = uint8_t(std::min((pixels[i + c] * 255 + a / 2) / a, 255u));
    }
}

Ref<Texture2D> Texture2D::FromPixels(int width, int height, std::vector<uint8_t> rgba, std::string name) {
    auto texture = Make<Texture2D>();
    texture->width = std::max(width, 1);
    texture->height = std::max(height, 1);
    texture->pixels = std::move(rgba);
    // Missing bytes become transparent black and surplus ones are cut, so the vector always fits
    // the size.
    texture->pixels.resize(size_t(texture->width) * texture->height * 4);
    texture->name = std::move(name);
    return texture;
}

Ref<Texture2D> Texture2D::FromFile(const std::string& file) {
    auto head = PictureHeader::Read(file);
    if (!head) {
        LogError(file + " is no picture");
        return nullptr;
    }
    auto texture = Make<Texture2D>();
    texture->width = head->width;
    texture->height = head->height;
    texture->file = file;
    texture->shape = head->shape;
    return texture;
}

Ref<Texture2D> Texture2D::Decode(std::span<const uint8_t> bytes) {
    auto picture = DecodedPicture::Decode(bytes);
    if (picture.pixels.empty()) {
        LogError("a picture can't be decoded: " + std::string(bytes.empty() ? "it is empty" : SDL_GetError()));
        return nullptr;
    }
    return FromPixels(picture.width, picture.height, std::move(picture.pixels));
}

std::vector<uint8_t> Texture2D::EncodePng() const {
    // A copy in memory may have changes from SetPixel, so the file's own PNG only serves when
    // there is none.
    if (pixels.empty()) {
        auto png = PictureHeader::ReadPng(file);
        if (!png.empty()) return png;
    }
    auto bytes = DecodedPicture{width, height, CopyPixels()}.EncodePng();
    if (bytes.empty()) LogError("the picture " + name + " can't be encoded");
    return bytes;
}

std::vector<uint8_t> Texture2D::EncodeJpeg(int quality) const {
    auto bytes = DecodedPicture{width, height, CopyPixels()}.EncodeJpeg(quality);
    if (bytes.empty()) LogError("the picture " + name + " can't be encoded: " + SDL_GetError());
    return bytes;
}

std::vector<uint8_t> Texture2D::ReadFile() const {
    std::vector<uint8_t> read;
    try {
        auto rows = PictureRows::OfFile(file, width, height);
        read.resize(size_t(width) * height * 4);
        size_t bytesOfRow = size_t(width) * 4;
        for (int y = 0; y < height; ++y) rows->Next(&read[size_t(y) * bytesOfRow]);
    } catch (const std::exception&) { return {}; }
    return read;
}

std::vector<uint8_t> Texture2D::ReadFromCard() const {
    if (!gl::EnsureContext()) throw std::runtime_error("the picture " + name + " is only on the card");
    std::vector<uint8_t> read(size_t(width) * height * 4);
    unsigned framebuffer;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, onCard->Number(), 0);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, read.data());
    // Deleting the bound framebuffer also unbinds it.
    glDeleteFramebuffers(1, &framebuffer);
    Unmultiply(read);
    return read;
}

const std::vector<uint8_t>& Texture2D::Pixels() const {
    if (!pixels.empty()) return pixels;
    if (!file.empty())
        pixels = ReadFile();
    else if (onCard->Number())
        pixels = ReadFromCard();
    if (pixels.empty()) {
        LogErrorOnce(file + " can't be read");
        pixels.resize(size_t(width) * height * 4);
    }
    return pixels;
}

std::vector<uint8_t> Texture2D::CopyPixels() const {
    // Pixels that were in memory before, or have no file to come back from, stay there. Others are
    // read and handed over, which leaves memory empty.
    if (!pixels.empty() || file.empty()) return Pixels();
    Pixels();
    return std::exchange(pixels, {});
}

Color32 Texture2D::PixelAt(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height) return {};
    auto* pixel = &Pixels()[(size_t(y) * width + x) * 4];
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

void Texture2D::SetPixel(int x, int y, Color32 color) {
    if (x < 0 || y < 0 || x >= width || y >= height) return;
    // Fills the memory copy before it is written to. Until Apply, Unload would lose the change if
    // there is a file.
    Pixels();
    std::copy_n(&color.r, 4, &pixels[(size_t(y) * width + x) * 4]);
}

void Texture2D::Apply() {
    // A picture that isn't on the card yet needs no sending here.
    bool wasSeen = onCard->Number() && gl::EnsureContext();
    Pixels();  // reads them while the file or the graphics card still has them
    file.clear();
    GraphicsCard::StopReading(*this);  // it has the old pixels
    if (wasSeen) {
        // Memory has plain colours, but the card gets them multiplied by alpha.
        auto rows = PictureRows::Premultiplied(PictureRows::Of(pixels.data(), width, height));
        onCard->Send(GpuPicture(*rows, mipmaps));
    }
    DrawList::RedrawAll();
}

void Texture2D::Unload() {
    // Without a file the pixels couldn't be read again.
    if (file.empty()) return;
    // Swapping with an empty vector gives the memory back, which clear wouldn't do.
    std::vector<uint8_t>().swap(pixels);
    onCard->Remove();
}
