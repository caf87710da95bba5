#pragma once
#include <optional>

#include "engine/draw/font.h"

class Painter;

enum class TextAlignment { Left, Center, Right };
ENUM(TextAlignment, Left, Center, Right)

struct TextStyle {
    Ref<Font> font;  // null: the built-in one
    FontStyle style = FontStyle::Normal;
    TextAlignment alignment = TextAlignment::Left;
    float size = 1;         // of the letters, in units
    float lineSpacing = 1;  // times the font's own
    float tabSize = 4;      // letters
    float width = 0;        // where lines are broken, in units; 0: only where the text says so
    bool richText = true;   // knows <b>, <i>, <color=#rrggbb> and <size=n>
    float sizeOne = 1;      // what <size=1> means, in units
};

// Text broken into lines, ready to be drawn at any size. The upper left corner is the origin; y points up.
class TextLayout {
  public:
    TextLayout() = default;
    TextLayout(std::string_view utf8, const TextStyle& style);

    Vector2 Size() const { return size; }
    void Draw(Painter& painter, const Matrix& toWorld, Color color) const;

  private:
    struct Letter {
        char32_t letter;
        FontStyle style;
        float size;
        std::optional<Color> color;  // its own
        Vector2 at;                  // where it starts on its line
        float advance;
    };
    void Read(std::string_view utf8, const TextStyle& style);
    void Place(const TextStyle& style);

    Ref<Font> font;
    std::vector<Letter> letters;
    Vector2 size;
};
