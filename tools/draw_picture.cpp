/*
 * Turns SVG text into a file that holds both plain pixels and a PNG of the same picture. The SVG
 * is parsed, measured and painted on a Cairo surface, whose pixels are then put into the order
 * that the town reads. That one buffer, bottom row first, feeds both the PNG and
 * PictureHeader::Write, so the two show the same image. Where check finds that a step has failed,
 * an exception leaves DrawPicture, and the owning pointers release the library objects on the way.
 */
#include "draw_picture.h"

#include <librsvg/rsvg.h>
#include <png.h>

#include <cmath>
#include <memory>
#include <stdexcept>
#include <vector>

#include "engine/draw/picture_rows.h"

namespace {

// Frees what a C library has made.
template <auto end>
struct FreeWith {
    void operator()(auto* resource) const { end(resource); }
};

// Returns the pixels from the bottom up, with plain colours. Cairo's pixels begin at the top, and hold colours times
// opacity, blue first.
std::vector<uint8_t> UnmultipliedPixels(cairo_surface_t* surface, int width, int height) {
    // Cairo may still hold back some drawing, so this must come before its memory is read
    // directly.
    cairo_surface_flush(surface);
    auto* pixels = cairo_image_surface_get_data(surface);
    // Rows may be padded, so they lie stride bytes apart, not width * 4.
    auto stride = cairo_image_surface_get_stride(surface);
    std::vector<uint8_t> result(size_t(width) * height * 4);
    auto* to = result.data();
    for (int y = height; y-- > 0;) {
        for (int x = 0; x < width; ++x, to += 4) {
            uint32_t pixel;
            std::memcpy(&pixel, pixels + y * stride + x * 4, 4);
            uint32_t alpha = pixel >> 24;
            // The vector began as zeros, so a clear pixel is finished already, and the division
            // below never meets an alpha of 0.
            if (!alpha) continue;
            // Half of alpha is added to round to the nearest value: a stored red of 64 at alpha
            // 128 gives (64 * 255 + 64) / 128 = 128.
            for (int i : {0, 1, 2}) to[i] = uint8_t(((pixel >> (16 - 8 * i) & 255) * 255 + alpha / 2) / alpha);
            to[3] = uint8_t(alpha);
        }
    }
    return result;
}

// Other apps and older towns recognise a picture by the size of its PNG, so the way of packing must stay the same.
std::vector<uint8_t> AsPng(const std::vector<uint8_t>& pixels, int width, int height) {
    std::vector<uint8_t> png;
    auto* writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    auto* head = png_create_info_struct(writer);
    if (setjmp(png_jmpbuf(writer))) throw std::runtime_error("it can't be packed");
    auto write = [](png_structp writer, png_bytep data, size_t size) {
        auto& png = *static_cast<std::vector<uint8_t>*>(png_get_io_ptr(writer));
        png.insert(png.end(), data, data + size);
    };
    png_set_write_fn(writer, &png, write, nullptr);
    png_set_filter(writer, PNG_FILTER_TYPE_BASE, PNG_FILTER_NONE);  // a filter makes flat colours larger and slower
    png_set_IHDR(writer, head, width, height, 8, PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(writer, head);
    // A PNG begins with the top row, which is the last one in this buffer.
    for (int y = height; y-- > 0;) png_write_row(writer, &pixels[size_t(y) * width * 4]);
    png_write_end(writer, head);
    png_destroy_write_struct(&writer, &head);
    return png;
}

}  // namespace

void DrawPicture(const std::string& svg, double scale, const std::filesystem::path& file) {
    GError* error = nullptr;
    // Takes over the error, if there is one, so that it is freed even when this throws. The
    // exception copies the message before that.
    auto check = [&](bool isWell) {
        std::unique_ptr<GError, FreeWith<g_error_free>> ended(error);
        if (!isWell) throw std::runtime_error(error ? error->message : "it can't be drawn");
    };
    auto* bytes = reinterpret_cast<const guint8*>(svg.data());
    std::unique_ptr<RsvgHandle, FreeWith<g_object_unref>> picture(rsvg_handle_new_from_data(bytes, svg.size(), &error));
    check(picture != nullptr);
    gboolean hasWidth, hasHeight, hasBox;
    RsvgLength none;
    RsvgRectangle box;
    rsvg_handle_get_intrinsic_dimensions(picture.get(), &hasWidth, &none, &hasHeight, &none, &hasBox, &box);
    // Rounds up, so that a broken pixel at the edge still has room: 10.3 units at scale 2 are
    // 20.6, which takes 21 pixels.
    int width = int(std::ceil(box.width * scale));
    int height = int(std::ceil(box.height * scale));
    check(hasBox && width > 0 && height > 0);

    std::unique_ptr<cairo_surface_t, FreeWith<cairo_surface_destroy>> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
    std::unique_ptr<cairo_t, FreeWith<cairo_destroy>> brush(cairo_create(surface.get()));
    // Keeps the size before rounding, so the drawing isn't stretched to fill the last pixel.
    RsvgRectangle whole{0, 0, box.width * scale, box.height * scale};
    check(rsvg_handle_render_document(picture.get(), brush.get(), &whole, &error));
    auto pixels = UnmultipliedPixels(surface.get(), width, height);
    PictureHeader::Write(file, pixels.data(), width, height, AsPng(pixels, width, height));
}
