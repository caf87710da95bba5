/*
 * Opens TrueType fonts with FreeType, measures their letters and paints them into shared texture
 * pages when they are first needed. Find picks one of a few fixed sizes and returns the stored
 * glyph, or has it painted into the last page. The pages change only in memory at first, so
 * ShowNewLetters must follow the calls of Find before the new letters are drawn. Measures are in
 * parts of the font size and so fit any size.
 */
#include "engine/draw/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/scene/content.h"

DESCRIBE(Font).NotInContent("a file of its own, used by its name");

namespace {

constexpr int kPage = 512, kGap = 2;  // pixels; letters must not run into each other when shrunk
// In rising order, which the search in Find needs.
constexpr int kSizes[] = {16, 24, 32, 48, 64, 96, 128, 192};

FT_Face Open(const std::filesystem::path& file) {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    FT_Face face = nullptr;
    // Fonts made only of bitmaps are refused, because the letters are measured and painted from
    // outlines.
    return FT_New_Face(library, file.c_str(), 0, &face) == 0 && FT_IS_SCALABLE(face) ? face : nullptr;
}

}  // namespace

// Owns the two faces of one font. The bold one may be null, and so may both if no file was opened.
struct Font::Faces {
    FT_Face normal = nullptr, bold = nullptr;
    ~Faces() {
        for (auto face : {normal, bold})
            if (face) FT_Done_Face(face);
    }

    // Falls back to the Asian font only if the own one lacks the letter and the Asian one has it.
    // Without a bold face it returns the normal one, which PaintGlyph then thickens.
    FT_Face Of(char32_t letter, FontStyle style) const {
        // The font for Asian letters, which most fonts lack.
        static const FT_Face asian = Open("/usr/share/fonts/truetype/motoya-l-maruberi/MTLmr3m.ttf");
        auto* own = IsBold(style) && bold ? bold : normal;
        bool isAsian = asian && own && !FT_Get_Char_Index(own, letter) && FT_Get_Char_Index(asian, letter);
        return isAsian ? asian : own;
    }
};

Font::Font() : faces(new Faces) {}
Font::~Font() = default;

Ref<Font> Font::BuiltIn() {
    static auto& font = *new Ref<Font>(Assets::Load<Font>(""));
    return font;
}

const AssetLoader Font::loader(TypeOf<Font>(), Load);

Ref<Object> Font::Load(const Type&, const std::string& name) {
    std::filesystem::path builtIn = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    auto file = name.empty() ? builtIn : Content::Find("fonts/" + name + ".ttf");
    auto font = Make<Font>();
    font->name = name;
    if (!file.empty()) font->faces->normal = Open(file);
    auto* face = font->faces->normal;
    if (!face) {
        LogErrorOnce("there is no font " + (name.empty() ? file.string() : name) +
                     DidYouMean(name, Content::NamesIn("fonts", ".ttf")));
        // If the built-in font itself can't be opened, it is returned without a face, since
        // BuiltIn would only try to load it again.
        return name.empty() ? font : BuiltIn();
    }
    font->faces->bold = Open(file.replace_filename(file.stem().string() + "-Bold.ttf"));
    // Turns font units into parts of the font size: 1536 of 2048 units per EM give 0.75.
    font->ascent = float(face->ascender) / face->units_per_EM;
    font->lineHeight = float(face->height) / face->units_per_EM;
    return font;
}

float Font::Advance(char32_t letter, FontStyle style) const {
    auto* face = faces->Of(letter, style);
    if (!face || FT_Load_Char(face, letter, FT_LOAD_NO_SCALE)) return 0.5f;
    return float(face->glyph->metrics.horiAdvance) / face->units_per_EM;
}

const Font::Glyph& Font::Find(char32_t letter, FontStyle style, float pixels) {
    int size = kSizes[std::size(kSizes) - 1];
    // Goes down to the smallest size that is still large enough, give or take 1%: 30 pixels take
    // 32, and 24.2 take 24. Above the largest, 192 is used and stretched.
    for (size_t i = std::size(kSizes); i-- > 0 && kSizes[i] >= pixels * 0.99f;) size = kSizes[i];
    // Letter, style and size have bits of their own, so no two combinations share a key.
    auto key = uint64_t(letter) << 32 | uint64_t(style) << 16 | uint64_t(size);
    auto [entry, isNew] = glyphs.try_emplace(key);
    // An empty glyph is stored too, so a letter that can't be painted isn't tried again each time.
    if (isNew) entry->second = PaintGlyph(letter, style, size);
    return entry->second;
}

Font::Glyph Font::PaintGlyph(char32_t letter, FontStyle style, int pixels) {
    auto* face = faces->Of(letter, style);
    if (!face || FT_Set_Pixel_Sizes(face, 0, pixels) ||
        FT_Load_Char(face, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP))
        return {};
    auto* slot = face->glyph;
    // At 32 pixels this is 64, one whole pixel.
    if (IsBold(style) && face != faces->bold) FT_Outline_Embolden(&slot->outline, pixels * 2);  // in 64ths of a pixel
    // In 16.16 fixed point 0x3333 is about 0.2, so a point 10 pixels above the baseline moves 2 to
    // the right.
    FT_Matrix slant = {0x10000, 0x3333, 0, 0x10000};
    if (IsItalic(style)) FT_Outline_Transform(&slot->outline, &slant);
    // A letter without visible pixels, such as a space, ends here and takes no room on a page.
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) || !slot->bitmap.width) return {};

    int width = int(slot->bitmap.width), height = int(slot->bitmap.rows);
    auto place = FindPlace(width, height);
    // Read after FindPlace, which may have begun a new page.
    auto* page = pages.back().get();
    // FreeType gives the top row first, the texture has the lowest first. The letter is white,
    // with its coverage as alpha.
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            page->SetPixel(place.x + x, place.y + height - 1 - y,
                           {255, 255, 255, slot->bitmap.buffer[y * slot->bitmap.pitch + x]});
    }
    hasNewLetters = true;

    // One pixel more on each side, for soft edges.
    float size = float(pixels);
    // Measured from the baseline: a bitmap with its top at 20 and a height of 26 reaches down to
    // -6, and with the border to -7.
    Rect box = {slot->bitmap_left - 1.f, float(slot->bitmap_top - height - 1), width + 2.f, height + 2.f};
    return {page,
            {box.x / size, box.y / size, box.width / size, box.height / size},
            {(place.x - 1.f) / kPage, (place.y - 1.f) / kPage, (width + 2.f) / kPage, (height + 2.f) / kPage}};
}

// Fills a page in rows, each as high as its tallest letter. At x 490 a letter 30 wide would need
// 522 of 512 pixels, so it starts the next row. When the height runs out a new page begins, and
// the old one gets no more letters.
Vector2Int Font::FindPlace(int width, int height) {
    if (nextPlace.x + width + kGap > kPage) {
        nextPlace = {kGap, nextPlace.y + rowHeight + kGap};
        rowHeight = 0;
    }
    if (pages.empty() || nextPlace.y + height + kGap > kPage) {
        pages.push_back(Texture2D::FromPixels(kPage, kPage, {}, "letters"));
        nextPlace = {kGap, kGap};
        rowHeight = 0;
    }
    auto place = nextPlace;
    nextPlace.x += width + kGap;
    rowHeight = std::max(rowHeight, height);
    return place;
}

void Font::ShowNewLetters() {
    if (!hasNewLetters) return;
    hasNewLetters = false;
    for (size_t i = firstChangedPage; i < pages.size(); ++i) pages[i]->Apply();
    // Only the last page can still get letters, so the next call starts with it. There is at least
    // one page, because hasNewLetters is set after a letter has got its place.
    firstChangedPage = pages.size() - 1;
}
