#pragma once
#include <unordered_map>

#include "engine/draw/sprite.h"

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };
ENUM(FontStyle, Normal, Bold, Italic, BoldAndItalic)

// From content by name: content/fonts/NAME.ttf, and NAME-Bold.ttf if there is one; "" is the built-in font. All
// measures are parts of the size at which it is written.
class Font : public Asset {
    ASSET(Font, Asset)
    Font();
    ~Font() override;
    static Ref<Font> BuiltIn();

    float Ascent() const { return ascent; }
    float LineHeight() const { return lineHeight; }
    float Advance(char32_t letter, FontStyle style) const;  // to where the next one starts

    struct Glyph {
        Texture2D* page = nullptr;  // null: nothing to see
        Rect box;                   // around the point on the line where the letter starts
        Rect uv;
    };
    // A letter's picture, some pixels high or a little more. New ones can be seen after ShowNew.
    const Glyph& Find(char32_t letter, FontStyle style, float pixels);
    void ShowNew();

  private:
    struct Faces;
    static Ref<Object> Load(const Type&, const std::string& name);
    static const AssetLoader loader;
    Glyph Paint(char32_t letter, FontStyle style, int pixels);
    Vector2Int MakeRoom(int width, int height);  // on the last page

    std::unique_ptr<Faces> faces;
    float ascent = 1, lineHeight = 1;
    std::unordered_map<uint64_t, Glyph> glyphs;
    std::vector<Ref<Texture2D>> pages;
    Vector2Int pen;
    int rowHeight = 0;
    size_t shown = 0;  // pages before this one are as they were shown
    bool painted = false;
};
