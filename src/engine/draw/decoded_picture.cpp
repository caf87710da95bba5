/*
 * Turns PNG and JPEG files into RGBA bytes and back, and shrinks pictures. The pixels are kept
 * with the lowest row first, while SDL and the files start at the top, so each way in or out turns
 * the rows over. Decode does it while copying, EncodePng lets libpng do it, and EncodeJpeg flips a
 * copy. A failure gives empty pixels or bytes.
 */
#include "engine/draw/decoded_picture.h"

#include <SDL_image.h>
#include <png.h>

#include <algorithm>
#include <memory>

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

// Swaps row y with row height - 1 - y in place. With an odd height the middle row stays where it
// is.
void FlipRows(std::vector<uint8_t>& pixels, int width, int height) {
    size_t row = size_t(width) * 4;
    for (int y = 0; y < height / 2; ++y)
        std::swap_ranges(pixels.begin() + y * row, pixels.begin() + (y + 1) * row, pixels.end() - (y + 1) * row);
}

// Leaves the loaded surface to the caller and frees only its own converted copy.
std::vector<uint8_t> PixelsOf(SDL_Surface* loaded) {
    Surface surface(SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
    if (!surface) return {};
    std::vector<uint8_t> pixels(size_t(surface->w) * surface->h * 4);
    // Goes row by row, because a surface's pitch may be larger than width * 4.
    for (int y = 0; y < surface->h; ++y)
        std::copy_n(static_cast<uint8_t*>(surface->pixels) + size_t(surface->h - 1 - y) * surface->pitch,
                    surface->w * 4, pixels.begin() + size_t(y) * surface->w * 4);
    return pixels;
}

// Keeps what SDL writes.
struct Writer {
    std::vector<uint8_t> bytes;
    size_t position = 0;

    // The stream keeps a pointer to this Writer, so the Writer must neither move nor die before
    // the stream is closed.
    SDL_RWops* Open() {
        auto* rw = SDL_AllocRW();
        rw->type = SDL_RWOPS_UNKNOWN;
        rw->hidden.unknown.data1 = this;
        rw->size = [](SDL_RWops* rw) { return Sint64(Of(rw).bytes.size()); };
        rw->seek = [](SDL_RWops* rw, Sint64 offset, int whence) {
            auto& to = Of(rw);
            Sint64 from = 0;
            if (whence == RW_SEEK_CUR) from = Sint64(to.position);
            if (whence == RW_SEEK_END) from = Sint64(to.bytes.size());
            // A target before the start becomes 0. One behind the end is allowed: the next write
            // fills the hole with zeros.
            to.position = size_t(std::max<Sint64>(from + offset, 0));
            return Sint64(to.position);
        };
        rw->read = [](SDL_RWops*, void*, size_t, size_t) { return size_t(0); };
        rw->write = [](SDL_RWops* rw, const void* data, size_t size, size_t count) {
            auto& to = Of(rw);
            // Grows but never shrinks. With 10 bytes, writing 2 at position 4 leaves 10, and
            // writing 4 at position 9 makes 13.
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

DecodedPicture DecodedPicture::Decode(std::span<const uint8_t> encoded) {
    // The 1 makes SDL_image close the stream, also when it fails.
    Surface surface(IMG_Load_RW(SDL_RWFromConstMem(encoded.data(), int(encoded.size())), 1), SDL_FreeSurface);
    if (!surface) return {};
    return {surface->w, surface->h, PixelsOf(surface.get())};
}

// Quick rather than small, because somebody waits while a drawing or a photograph is saved.
std::vector<uint8_t> DecodedPicture::EncodePng() const {
    png_image png{.version = PNG_IMAGE_VERSION, .width = unsigned(width), .height = unsigned(height)};
    png.format = PNG_FORMAT_RGBA;
    png.flags = PNG_IMAGE_FLAG_FAST;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    auto bytes = std::make_unique_for_overwrite<uint8_t[]>(size);
    // The negative stride tells libpng that the lowest row comes first in memory. Afterwards size
    // holds the bytes really written, no longer the upper bound.
    if (!png_image_write_to_memory(&png, bytes.get(), &size, 0, pixels.data(), -width * 4, nullptr)) return {};
    return {bytes.get(), bytes.get() + size};
}

std::vector<uint8_t> DecodedPicture::EncodeJpeg(int quality) const {
    // The surface below borrows this memory, so the copy is declared first and outlives it.
    auto flipped = pixels;
    FlipRows(flipped, width, height);
    Surface surface(
        SDL_CreateRGBSurfaceWithFormatFrom(flipped.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    Writer writer;
    bool isEncoded = surface && IMG_SaveJPG_RW(surface.get(), writer.Open(), 1, quality) == 0;
    return isEncoded ? std::move(writer.bytes) : std::vector<uint8_t>();
}

// Invisible pixels don't count when the colours are mixed.
void DecodedPicture::Halve() {
    // A side of 1 stays 1, and an odd side loses its last row or column: 5 becomes 2.
    DecodedPicture half{std::max(width / 2, 1), std::max(height / 2, 1), {}};
    half.pixels.resize(size_t(half.width) * half.height * 4);
    for (int i = 0; i < half.width * half.height; ++i) {
        unsigned alpha = 0, colour[3] = {};
        for (int part = 0; part < 4; ++part) {
            int x = std::min(i % half.width * 2 + part % 2, width - 1);
            int y = std::min(i / half.width * 2 + part / 2, height - 1);
            auto* pixel = &pixels[(size_t(y) * width + x) * 4];
            alpha += pixel[3];
            // Weighs each colour by its alpha. One opaque pixel with red 200 beside three
            // invisible ones gives 200 * 255 / 255 = 200, with alpha 255 / 4 = 63.
            for (int c = 0; c < 3; ++c) colour[c] += pixel[c] * pixel[3];
        }
        // When all four are invisible, the colour stays 0 and nothing is divided by zero.
        for (int c = 0; c < 3 && alpha; ++c) half.pixels[size_t(i) * 4 + c] = uint8_t(colour[c] / alpha);
        half.pixels[size_t(i) * 4 + 3] = uint8_t(alpha / 4);
    }
    *this = std::move(half);
}
