/*
 * Reads and writes the build's picture files, and hands out pictures row by row from the bottom
 * up. Rows come from pixels in memory, from a PNG decoded as a whole, or from zstd data unpacked
 * as far as each row needs. The readers that multiply by alpha or halve the size own another
 * reader and pull rows from it in Next, so they can be stacked. Calling Next at most height times
 * is left to the caller.
 */
#include "engine/draw/picture_rows.h"

#include <png.h>
#include <zstd.h>

#include <fstream>
#include <stdexcept>

// Quick, because in a picture that isn't opaque usually the first pixel is transparent.
bool AreOpaque(const uint8_t* pixels, size_t count) {
    while (count > 0 && pixels[3] == 255) {
        pixels += 4;
        --count;
    }
    return count == 0;
}

namespace {

class RowsOfPixels : public PictureRows {
  public:
    RowsOfPixels(const uint8_t* pixels, int width, int height) : PictureRows(width, height), nextRow(pixels) {}
    void Next(uint8_t* row) override {
        std::copy_n(nextRow, size_t(width) * 4, row);
        nextRow += size_t(width) * 4;
    }

  private:
    const uint8_t* nextRow;
};

class RowsOfPng : public PictureRows {
  public:
    RowsOfPng(int width, int height, const std::vector<uint8_t>& png)
        : PictureRows(width, height), pixels(std::make_unique_for_overwrite<uint8_t[]>(size_t(width) * height * 4)) {
        png_image image{.version = PNG_IMAGE_VERSION};
        png_image_begin_read_from_memory(&image, png.data(), png.size());
        image.format = PNG_FORMAT_RGBA;
        // The size is compared before the rest is decoded, because the buffer has room for width *
        // height pixels only. The negative stride makes libpng put the lowest row first, the order
        // in which RowsOfPixels gives them out.
        bool isRead = int(image.width) == width && int(image.height) == height &&
                      png_image_finish_read(&image, nullptr, pixels.get(), -width * 4, nullptr);
        png_image_free(&image);
        if (!isRead) throw std::runtime_error("the picture is damaged");
    }

    void Next(uint8_t* row) override { rows.Next(row); }

  private:
    const std::unique_ptr<uint8_t[]> pixels;
    // Must stand after pixels, because members are set up in this order and this one takes the
    // pointer.
    RowsOfPixels rows{pixels.get(), width, height};
};

class PackedRows : public PictureRows {
  public:
    PackedRows(int width, int height, std::vector<uint8_t> bytes)
        : PictureRows(width, height), packed(std::move(bytes)), from{packed.data(), packed.size(), 0} {
        // Starts the thread's one unpacker anew, which cuts off any other PackedRows still being
        // read on it. Next must run on the thread that made the object, or it would get an
        // unpacker that never saw the beginning.
        ZSTD_initDStream(Unpacker());
    }

    void Next(uint8_t* row) override {
        // One call may give only a part of the row: of 400 bytes perhaps 250, then 150. If neither
        // position moves, the data ended too early, and without that test the loop would never
        // end.
        for (ZSTD_outBuffer to{row, size_t(width) * 4, 0}; to.pos < to.size;) {
            size_t before = to.pos + from.pos;
            if (ZSTD_isError(ZSTD_decompressStream(Unpacker(), &to, &from)) || before == to.pos + from.pos)
                throw std::runtime_error("the picture is damaged");
        }
    }

  private:
    static ZSTD_DStream* Unpacker() {  // one for each thread, which keeps its memory
        thread_local const std::unique_ptr<ZSTD_DStream, size_t (*)(ZSTD_DStream*)> own(ZSTD_createDStream(),
                                                                                        ZSTD_freeDStream);
        return own.get();
    }

    const std::vector<uint8_t> packed;
    ZSTD_inBuffer from;
};

class PremultipliedRows : public PictureRows {
  public:
    explicit PremultipliedRows(Ptr rows) : PictureRows(rows->width, rows->height), from(std::move(rows)) {}
    void Next(uint8_t* row) override {
        from->Next(row);
        if (AreOpaque(row, size_t(width))) return;  // like most rows of a wall
        for (auto* end = row + size_t(width) * 4; row < end; row += 4) {
            // Adding 127 rounds to the nearest: a colour of 201 at alpha 128 is 25728 / 255 =
            // 100.9 and gives 101.
            if (const unsigned a = row[3]; a < 255)
                for (int c = 0; c < 3; ++c) row[c] = uint8_t((row[c] * a + 127) / 255);
        }
    }

  private:
    const Ptr from;
};

// An even side mixes pairs. With an odd side, neighbours share a pixel, so that none is dropped: 5
// become 2. A side of 1 stays 1.
class HalvedRows : public PictureRows {
  public:
    explicit HalvedRows(Ptr rows)
        : PictureRows(std::max(rows->width / 2, 1), std::max(rows->height / 2, 1)),
          from(std::move(rows)),
          wideRow(size_t(from->width) * 4) {
        for (auto& row : narrowRows) row.resize(size_t(width) * 4);
    }

    void Next(uint8_t* row) override {
        auto& [first, second, third] = narrowRows;
        size_t bytes = first.size();
        if (from->height == 1) {
            ReadNarrowed(row);
            return;
        }
        bool isOdd = from->height % 2;
        // With height 5, the first call reads rows 0, 1 and 2, the second only 3 and 4, because
        // the swap below has put row 2 into first. With an even height, each call reads two new
        // rows.
        if (!isOdd || y == 0) ReadNarrowed(first.data());
        ReadNarrowed(second.data());
        if (isOdd) ReadNarrowed(third.data());
        Mix(first.data(), second.data(), third.data(), from->height, y++, row, bytes);
        std::swap(first, third);  // with an odd height, the next row needs the third one, too
    }

  private:
    // Reads the next row of the larger picture, and halves its width.
    void ReadNarrowed(uint8_t* row) {
        from->Next(wideRow.data());
        if (from->width == 1) {
            std::copy_n(wideRow.data(), 4, row);
        } else if (from->width % 2) {
            for (int x = 0; x < width; ++x) {
                auto* pixel = &wideRow[size_t(x) * 8];
                Mix(pixel, pixel + 4, pixel + 8, from->width, x, row + x * 4, 4);
            }
        } else {
            for (int x = 0; x < width; ++x) {
                uint32_t a, b;
                std::memcpy(&a, &wideRow[size_t(x) * 8], 4);
                std::memcpy(&b, &wideRow[size_t(x) * 8 + 4], 4);
                // Takes half of the differing bits from a | b, which rounds up as Middle does: 3
                // and 6 give 7 - 2 = 5. The mask drops the bit that the shift brings in from the
                // next byte.
                uint32_t middle = (a | b) - ((a ^ b) >> 1 & 0x7f7f7f7f);  // Middle of all four bytes at once
                std::memcpy(row + x * 4, &middle, 4);
            }
        }
    }

    static uint8_t Middle(int a, int b) { return uint8_t((a + b + 1) / 2); }
    // Makes row or pixel i of the smaller picture from two of the larger one, or from parts of three if count is odd.
    static void Mix(const uint8_t* a, const uint8_t* b, const uint8_t* c, int count, int i, uint8_t* to, size_t bytes) {
        if (count % 2 == 0) {
            for (size_t k = 0; k < bytes; ++k) to[k] = Middle(a[k], b[k]);
            return;
        }
        // Of 5 rows, each new one covers 2.5: i = 0 takes 0.4, 0.4 and 0.2 of rows 0 to 2, and i =
        // 1 takes 0.2, 0.4 and 0.4 of rows 2 to 4.
        float first = float(count / 2 - i) / float(count);  // how much each of the three counts
        float second = float(count / 2) / float(count);
        float third = 1 - first - second;
        for (size_t k = 0; k < bytes; ++k)
            to[k] = uint8_t(first * float(a[k]) + second * float(b[k]) + third * float(c[k]) + 0.5f);
    }

    const Ptr from;
    int y = 0;
    std::vector<uint8_t> wideRow;
    std::array<std::vector<uint8_t>, 3> narrowRows;
};

// Leaves the file just behind the head, where ReadRest goes on. The head is stored as it lies in
// memory, so a change to its fields or to PictureShape changes the file format.
std::optional<PictureHeader> ReadHead(std::ifstream& file) {
    PictureHeader head;
    std::string kind = head.kind;
    file.read(reinterpret_cast<char*>(&head), sizeof head);
    constexpr int64_t kMostPixels = 1 << 25;  // a damaged size could ask for all memory
    bool isPicture = file && std::string_view(head.kind, sizeof head.kind - 1) == kind;
    bool isSizeSound = head.width > 0 && head.height > 0 && int64_t(head.width) * head.height <= kMostPixels;
    return isPicture && isSizeSound ? std::optional(head) : std::nullopt;
}

std::vector<uint8_t> ReadRest(std::ifstream& file) {
    auto begin = file.tellg();
    std::vector<uint8_t> rest(size_t(file.seekg(0, std::ios::end).tellg() - begin));
    file.seekg(begin).read(reinterpret_cast<char*>(rest.data()), std::streamsize(rest.size()));
    return rest;
}

}  // namespace

PictureRows::Ptr PictureRows::Of(const uint8_t* pixels, int width, int height) {
    return std::make_unique<RowsOfPixels>(pixels, width, height);
}
PictureRows::Ptr PictureRows::OfFile(const std::string& file, int width, int height) {
    std::ifstream bytes(file, std::ios::binary);
    auto head = ReadHead(bytes);
    // Packed data is read without a width of its own, so with another size PackedRows would cut
    // the rows at the wrong places.
    if (!head || head->width != width || head->height != height) throw std::runtime_error("it is another picture");
    if (head->isPng) return std::make_unique<RowsOfPng>(width, height, ReadRest(bytes));
    return std::make_unique<PackedRows>(width, height, ReadRest(bytes));
}
PictureRows::Ptr PictureRows::Premultiplied(Ptr rows) { return std::make_unique<PremultipliedRows>(std::move(rows)); }
PictureRows::Ptr PictureRows::Halved(Ptr rows) { return std::make_unique<HalvedRows>(std::move(rows)); }

std::optional<PictureHeader> PictureHeader::Read(const std::string& file) {
    std::ifstream bytes;
    // Must come before open: libstdc++ ignores it on an open file.
    bytes.rdbuf()->pubsetbuf(nullptr, 0);  // reads only the head, because each start reads thousands of files
    bytes.open(file, std::ios::binary);
    return ReadHead(bytes);
}

std::vector<uint8_t> PictureHeader::ReadPng(const std::string& file) {
    std::ifstream bytes(file, std::ios::binary);
    auto head = ReadHead(bytes);
    return head && head->isPng ? ReadRest(bytes) : std::vector<uint8_t>();
}

static std::vector<uint8_t> Packed(const uint8_t* pixels, size_t size) {
    constexpr int kCompressionLevel = 11;  // more takes many times as long and saves little
    constexpr int kWindowBits = 18;        // unpacking needs 2^18 bytes of memory, which fit into a processor's cache
    std::vector<uint8_t> packed(ZSTD_compressBound(size));
    std::unique_ptr<ZSTD_CCtx, size_t (*)(ZSTD_CCtx*)> packer(ZSTD_createCCtx(), ZSTD_freeCCtx);
    ZSTD_CCtx_setParameter(packer.get(), ZSTD_c_compressionLevel, kCompressionLevel);
    ZSTD_CCtx_setParameter(packer.get(), ZSTD_c_windowLog, kWindowBits);
    packed.resize(ZSTD_compress2(packer.get(), packed.data(), packed.size(), pixels, size));
    return packed;
}

// Writes the head, then either the PNG or the packed pixels; isPng tells which. 700 x 700 is
// 490,000 pixels and keeps its PNG, 800 x 800 is packed. The PNG must show the same picture, as
// the shape is measured from the pixels alone.
void PictureHeader::Write(const std::string& file, const uint8_t* pixels, int width, int height,
                          std::span<const uint8_t> png) {
    constexpr int kMostPngPixels = 500'000;
    auto rowAt = [&](int y) { return pixels + size_t(y) * width * 4; };
    PictureHeader head{.width = width,
                       .height = height,
                       .pngSize = int32_t(png.size()),
                       .isPng = !png.empty() && width * height <= kMostPngPixels,
                       .shape = PictureShape::Of(rowAt, 0, 0, width, height)};
    auto packed = head.isPng ? std::vector<uint8_t>() : Packed(pixels, size_t(width) * height * 4);
    std::span<const uint8_t> content = head.isPng ? png : packed;
    std::ofstream bytes(file, std::ios::binary);
    bytes.write(reinterpret_cast<const char*>(&head), sizeof head);
    // Flushes before the test, so that a full disk is noticed here; the destructor would swallow
    // the error.
    if (!bytes.write(reinterpret_cast<const char*>(content.data()), std::streamsize(content.size())).flush())
        throw std::runtime_error("it can't be written");
}
