#pragma once
#include <unordered_map>

#include "engine/draw/texture.h"

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };
inline bool IsBold(FontStyle style) { return style == FontStyle::Bold || style == FontStyle::BoldAndItalic; }
inline bool IsItalic(FontStyle style) { return style == FontStyle::Italic || style == FontStyle::BoldAndItalic; }

// The letters of texts. The font NAME is content/fonts/NAME.ttf, with NAME-Bold.ttf if there is one. The font "" is
// built in. All measures are fractions of the size at which the text is written.
class Font : public Asset {
    ASSET(Font, Asset)
    Font();
    ~Font() override;
    static Ref<Font> BuiltIn();

    float Ascent() const { return ascent; }
    float LineHeight() const { return lineHeight; }
    float Advance(char32_t letter, FontStyle style) const;  // from its start to the next letter's start

    struct Glyph {
        Texture2D* page = nullptr;  // null: nothing to see
        Rect box;                   // measured from the point on the line where the letter starts
        Rect uv;
    };
    // The picture of a letter, for text of this size in pixels or a little larger. ShowNewLetters makes new ones
    // visible.
    const Glyph& Find(char32_t letter, FontStyle style, float pixels);
    void ShowNewLetters();

  private:
    struct Faces;
    static Ref<Object> Load(const Type&, const std::string& name);
    static const AssetLoader loader;
    Glyph PaintGlyph(char32_t letter, FontStyle style, int pixels);
    Vector2Int FindPlace(int width, int height);  // for a letter on the last page, which may be a new one

    std::unique_ptr<Faces> faces;
    float ascent = 1, lineHeight = 1;
    std::unordered_map<uint64_t, Glyph> glyphs;
    std::vector<Ref<Texture2D>> pages;
    Vector2Int nextPlace;  // on the last page
    int rowHeight = 0;
    size_t firstChangedPage = 0;  // pages before this one are full, and have no new letters
    bool hasNewLetters = false;   // that ShowNewLetters must make visible
};
