#pragma once
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/draw/picture_shape.h"

// The rows of a picture, from the bottom up, each given once: so a large one can be made smaller on its way and never
// lies in memory as a whole. Four bytes a pixel. Any thread may have its own.
class PictureRows {
  public:
    PictureRows(int width, int height) : width(width), height(height) {}
    virtual ~PictureRows() = default;
    virtual void Next(uint8_t* row) = 0;
    const int width, height;

    using Ptr = std::unique_ptr<PictureRows>;
    static Ptr Of(const uint8_t* pixels, int width, int height);  // which must stay there
    // Throws when it can't be read or has another size by now, as does its Next. Each thread reads one after the other.
    static Ptr OfFile(const std::string& file, int width, int height);
    // As the card takes them, with their colours multiplied by their alpha: so edges blend and shrink without a dark or
    // light rim.
    static Ptr Premultiplied(Ptr rows);
    static Ptr Halved(Ptr rows);  // in both directions
};

bool AreOpaque(const uint8_t* pixels, size_t count);

// How the build keeps what it has drawn: this, and behind it the PNG, as other apps are given it. What is too large to
// travel is packed in a way that is unpacked ten times as soon.
struct PictureHead {
    char kind[8] = "picture";
    int32_t width = 0, height = 0;
    int32_t pngSize = 0;  // by that and its name other apps and older towns know it
    int32_t isPng = 0;
    PictureShape shape;

    static std::optional<PictureHead> Read(const std::string& file);  // nothing when it is another kind of file
    static std::vector<uint8_t> ReadPng(const std::string& file);     // nothing when it isn't kept as one
    static void Write(const std::string& file, const uint8_t* pixels, int width, int height,  // from the bottom up
                      std::span<const uint8_t> png = {});
};
