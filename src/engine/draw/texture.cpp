#include <SDL_image.h>
#include <png.h>

#include <fstream>

#include "engine/draw/gl.h"
#include "engine/draw/picture_file.h"
#include "engine/draw/picture_rows.h"
#include "engine/draw/sprite.h"

DESCRIBE(Texture2D);

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

void FlipRows(std::vector<uint8_t>& pixels, int width, int height) {
    size_t row = size_t(width) * 4;
    for (int y = 0; y < height / 2; ++y)
        std::swap_ranges(pixels.begin() + y * row, pixels.begin() + (y + 1) * row, pixels.end() - (y + 1) * row);
}

std::vector<uint8_t> PixelsOf(SDL_Surface* loaded) {
    Surface surface(SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!surface) return {};
    std::vector<uint8_t> pixels(size_t(surface->w) * surface->h * 4);
    for (int y = 0; y < surface->h; ++y)
        std::copy_n(static_cast<uint8_t*>(surface->pixels) + size_t(surface->h - 1 - y) * surface->pitch,
                    surface->w * 4, pixels.begin() + size_t(y) * surface->w * 4);
    return pixels;
}

void Unmultiply(std::vector<uint8_t>& pixels) {
    for (size_t i = 0; i < pixels.size(); i += 4) {
        if (unsigned a = pixels[i + 3]; a > 0 && a < 255)
            for (int c = 0; c < 3; ++c) pixels[i + c] = uint8_t(std::min((pixels[i + c] * 255 + a / 2) / a, 255u));
    }
}

// Keeps what SDL writes.
struct Writer {
    std::vector<uint8_t> bytes;
    size_t position = 0;

    SDL_RWops* Open() {
        auto* rw = SDL_AllocRW();
        rw->type = SDL_RWOPS_UNKNOWN;
        rw->hidden.unknown.data1 = this;
        rw->size = [](SDL_RWops* rw) { return Sint64(Of(rw).bytes.size()); };
        rw->seek = [](SDL_RWops* rw, Sint64 offset, int whence) {
            auto& to = Of(rw);
            Sint64 from = whence == RW_SEEK_SET ? 0 : whence == RW_SEEK_CUR ? to.position : to.bytes.size();
            return Sint64(to.position = size_t(std::max<Sint64>(from + offset, 0)));
        };
        rw->read = [](SDL_RWops*, void*, size_t, size_t) { return size_t(0); };
        rw->write = [](SDL_RWops* rw, const void* data, size_t size, size_t count) {
            auto& to = Of(rw);
            to.bytes.resize(std::max(to.bytes.size(), to.position + size * count));
            std::copy_n(static_cast<const uint8_t*>(data), size * count, to.bytes.begin() + to.position);
            to.position += size * count;
            return count;
        };
        rw->close = [](SDL_RWops* rw) {
            SDL_FreeRW(rw);
            return 0;
        };
        return rw;
    }

    static Writer& Of(SDL_RWops* rw) { return *static_cast<Writer*>(rw->hidden.unknown.data1); }
};

}  // namespace

PictureFile PictureFile::Decode(std::span<const uint8_t> encoded) {
    Surface surface(IMG_Load_RW(SDL_RWFromConstMem(encoded.data(), int(encoded.size())), 1), SDL_FreeSurface);
    if (!surface) return {};
    return {surface->w, surface->h, PixelsOf(surface.get())};
}

// Quick rather than small, because somebody waits while a drawing or a photograph is saved.
std::vector<uint8_t> PictureFile::EncodePng() const {
    png_image png{.version = PNG_IMAGE_VERSION, .width = unsigned(width), .height = unsigned(height)};
    png.format = PNG_FORMAT_RGBA;
    png.flags = PNG_IMAGE_FLAG_FAST;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    auto bytes = std::make_unique_for_overwrite<uint8_t[]>(size);
    if (!png_image_write_to_memory(&png, bytes.get(), &size, 0, pixels.data(), -width * 4, nullptr)) return {};
    return {bytes.get(), bytes.get() + size};
}

// Invisible pixels don't count when the colours are mixed.
void PictureFile::Halve() {
    PictureFile half{std::max(width / 2, 1), std::max(height / 2, 1), {}};
    half.pixels.resize(size_t(half.width) * half.height * 4);
    for (int i = 0; i < half.width * half.height; ++i) {
        unsigned alpha = 0, colour[3] = {};
        for (int part = 0; part < 4; ++part) {
            int x = std::min(i % half.width * 2 + part % 2, width - 1);
            int y = std::min(i / half.width * 2 + part / 2, height - 1);
            auto* pixel = &pixels[(size_t(y) * width + x) * 4];
            alpha += pixel[3];
            for (int c = 0; c < 3; ++c) colour[c] += pixel[c] * pixel[3];
        }
        for (int c = 0; c < 3 && alpha; ++c) half.pixels[size_t(i) * 4 + c] = uint8_t(colour[c] / alpha);
        half.pixels[size_t(i) * 4 + 3] = uint8_t(alpha / 4);
    }
    *this = std::move(half);
}

Ref<Texture2D> Texture2D::FromPixels(int width, int height, std::vector<uint8_t> rgba, std::string name) {
    auto texture = Make<Texture2D>();
    texture->width = std::max(width, 1);
    texture->height = std::max(height, 1);
    texture->pixels = std::move(rgba);
    texture->pixels.resize(size_t(texture->width) * texture->height * 4);
    texture->name = std::move(name);
    return texture;
}

Ref<Texture2D> Texture2D::FromFile(const std::string& file) {
    auto head = PictureHead::Read(file);
    if (!head) {
        LogError(file + " is no picture");
        return nullptr;
    }
    auto texture = Make<Texture2D>();
    texture->width = head->width;
    texture->height = head->height;
    texture->file = file;
    return texture;
}

Ref<Texture2D> Texture2D::Decode(std::span<const uint8_t> bytes) {
    auto picture = PictureFile::Decode(bytes);
    if (picture.pixels.empty()) {
        LogError("a picture can't be decoded: " + std::string(bytes.empty() ? "it is empty" : SDL_GetError()));
        return nullptr;
    }
    return FromPixels(picture.width, picture.height, std::move(picture.pixels));
}

std::vector<uint8_t> Texture2D::EncodePng() const {
    if (pixels.empty())
        if (auto png = PictureHead::ReadPng(file); !png.empty()) return png;
    auto bytes = PictureFile{width, height, CopyPixels()}.EncodePng();
    if (bytes.empty()) LogError("the picture " + name + " can't be encoded");
    return bytes;
}

std::vector<uint8_t> Texture2D::EncodeJpeg(int quality) const {
    auto flipped = CopyPixels();
    FlipRows(flipped, width, height);
    Surface surface(
        SDL_CreateRGBSurfaceWithFormatFrom(flipped.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    Writer writer;
    if (surface && IMG_SaveJPG_RW(surface.get(), writer.Open(), 1, quality) == 0) return std::move(writer.bytes);
    LogError("the picture " + name + " can't be encoded: " + SDL_GetError());
    return {};
}

std::vector<uint8_t> Texture2D::ReadFile() const {
    std::vector<uint8_t> read;
    try {
        auto rows = PictureRows::OfFile(file, width, height);
        read.resize(size_t(width) * height * 4);
        for (size_t at = 0; at < read.size(); at += size_t(width) * 4) rows->Next(&read[at]);
    } catch (const std::exception&) { return {}; }
    return read;
}

std::vector<uint8_t> Texture2D::ReadBack() const {
    if (!gl::Ready()) throw std::runtime_error("the picture " + name + " is only on the card");
    std::vector<uint8_t> read(size_t(width) * height * 4);
    unsigned framebuffer;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpu, 0);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, read.data());
    glDeleteFramebuffers(1, &framebuffer);
    Unmultiply(read);
    return read;
}

const std::vector<uint8_t>& Texture2D::Pixels() const {
    if (!pixels.empty()) return pixels;
    if (!file.empty())
        pixels = ReadFile();
    else if (gpu)
        pixels = ReadBack();
    if (pixels.empty()) {
        LogErrorOnce(file + " can't be read");
        pixels.resize(size_t(width) * height * 4);
    }
    return pixels;
}

PictureShape PictureShape::Of(const Texture2D& texture, Rect part) {
    int x0 = std::max(int(part.x), 0);
    int x1 = std::min(int(std::ceil(part.XMax())), texture.width);
    int y0 = std::max(int(part.y), 0);
    int y1 = std::min(int(std::ceil(part.YMax())), texture.height);
    const bool isAll = !x0 && !y0 && x1 == texture.width && y1 == texture.height;
    if (isAll && texture.pixels.empty() && !texture.File().empty())
        if (auto head = PictureHead::Read(texture.File())) return head->shape;
    const auto pixels = texture.CopyPixels();
    return Of([&](int y) { return &pixels[size_t(y) * texture.width * 4]; }, x0, y0, x1, y1);
}

std::vector<uint8_t> Texture2D::CopyPixels() const {
    const bool isKept = !pixels.empty() || file.empty();
    return isKept ? Pixels() : (Pixels(), std::exchange(pixels, {}));
}

Color32 Texture2D::PixelAt(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height) return {};
    auto* pixel = &Pixels()[(size_t(y) * width + x) * 4];
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

void Texture2D::SetPixel(int x, int y, Color32 color) {
    if (x < 0 || y < 0 || x >= width || y >= height) return;
    Pixels();
    std::copy_n(&color.r, 4, &pixels[(size_t(y) * width + x) * 4]);
}

void Texture2D::Unload() {
    if (file.empty()) return;
    std::vector<uint8_t>().swap(pixels);
    LeaveCard();
}
