#pragma once
#include <optional>

#include "engine/draw/font.h"

class Painter;

enum class TextAlignment { Left, Center, Right };

struct TextStyle {
    Ref<Font> font;  // null: the built-in one
    FontStyle style = FontStyle::Normal;
    TextAlignment alignment = TextAlignment::Left;
    float size = 1;             // of the letters, in units
    float lineSpacing = 1;      // times the font's own
    float tabSize = 4;          // times the width of a space
    float width = 0;            // where lines are broken, in units; 0: only where the text says so
    bool richText = true;       // knows <b>, <i>, <color=#rrggbb> and <size=n>
    float unitsPerTagSize = 1;  // what <size=1> means
    float height = 0;           // in units; lines that don't fit into it are left out; 0: no limit
};

// Text broken into lines, ready to be drawn at any size. The upper left corner is the origin; y points up.
class TextLayout {
  public:
    TextLayout() = default;
    TextLayout(std::string_view utf8, const TextStyle& style);

    Vector2 Size() const { return size; }
    // For editing the text. GapAt: where the gap before a letter is on its line, or the gap behind the last letter.
    // NearestGap: the number of the gap that is nearest to a point.
    Vector2 GapAt(int letter) const;
    int NearestGap(Vector2 point) const;
    void Draw(Painter& painter, const Matrix& toWorld, Color color) const;

  private:
    struct Letter {
        char32_t code;
        FontStyle style;
        float size;
        std::optional<Color> color;  // from a tag; empty: the text's colour
        float advance = 0;           // from here to the next letter
        Vector2 place;               // where it starts on its line
    };
    struct Line {
        size_t first, end;  // of its letters
        float width;
    };
    void ReadLetters(std::string_view utf8, const TextStyle& style);
    std::vector<Line> BreakLines(float width) const;
    void PlaceLetters(const TextStyle& style);
    void PlaceLine(std::span<Letter> line);

    Ref<Font> font;
    std::vector<Letter> letters;
    Vector2 size, endOfLastLine;
};
