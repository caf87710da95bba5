/*
 * Turns UTF-8 text with optional tags into placed letters, and draws them. The constructor works
 * in two passes: ReadLetters decodes the text, applies the tags and asks the font for advances,
 * then PlaceLetters breaks lines by these advances and sets the places. GapAt, NearestGap and Draw
 * only read the result. Spaces and line breaks stay in the list of letters, so they count in gap
 * numbers; valid tags and carriage returns don't.
 */
#include "engine/draw/text_layout.h"

#include "engine/draw/painter.h"

namespace {

// How many bytes of UTF-8 follow the first one of a letter. -1: no letter begins with this byte.
int BytesAfter(unsigned first) {
    // 0xC3 is 1100'0011: shifted by 5 it is 110, so one byte follows. Bytes from 1000'0000 to
    // 1011'1111 only continue a letter and end up at -1.
    if (first < 0b1000'0000) return 0;
    if (first >> 5 == 0b110) return 1;
    if (first >> 4 == 0b1110) return 2;
    return first >> 3 == 0b11110 ? 3 : -1;
}

// Removes the first letter and returns it. Bytes that are no UTF-8 become U+FFFD.
char32_t TakeLetter(std::string_view& text) {
    // The text must not be empty, as its first byte is read at once.
    constexpr char32_t kUnreadable = 0xfffd;
    unsigned first = uint8_t(text[0]);
    int more = BytesAfter(first);
    // The mask leaves the first byte's share of the letter. For 0xC3 0xA9 it is 1'1111 and leaves
    // 3; the loop then makes 3 << 6 | 0x29, which is 0xE9.
    char32_t letter = more > 0 ? first & (0b11'1111 >> more) : first;
    bool isValid = more >= 0;
    for (int i = 1; i <= more && isValid; ++i) {
        // Behind the end a 0 stands in. It continues no letter, so a letter that is cut off counts
        // as unreadable.
        unsigned byte = i < int(text.size()) ? uint8_t(text[i]) : 0;
        isValid = byte >> 6 == 0b10;
        letter = letter << 6 | (byte & 0b11'1111);
    }
    // Of an unreadable sequence only the first byte goes, so a good letter right behind it isn't
    // lost.
    text.remove_prefix(isValid ? more + 1 : 1);
    return isValid ? letter : kUnreadable;
}

std::optional<Color> ReadColor(std::string_view text) {
    // The colours that have names. They are dark enough to be read on a board.
    for (auto& [name, color] : {std::pair("red", "#c03030"), {"orange", "#d0661a"}, {"yellow", "#a87800"}})
        if (text == name) return Color::FromHex(color);
    return Color::FromHex(text);
}

// How letters look between tags.
struct Look {
    bool isBold, isItalic;
    float size;
    std::optional<Color> color;

    FontStyle Style() const {
        if (isBold) return isItalic ? FontStyle::BoldAndItalic : FontStyle::Bold;
        return isItalic ? FontStyle::Italic : FontStyle::Normal;
    }
};

// Open tags form a stack. Its last entry tells how the next letter looks.
struct OpenTag {
    std::string name;
    Look look;  // of the letters in it
};

// Removes a tag from the front. False when there is no valid tag: then it is shown as text.
bool TakeTag(std::string_view& text, std::vector<OpenTag>& open, float unitsPerTagSize) {
    // The text must begin with '<'. It is shortened only on success, so the caller can read a
    // failed tag as letters.
    size_t end = text.find('>');
    if (end == text.npos) return false;
    std::string tag(text.substr(1, end - 1));
    if (tag.starts_with('/')) {
        // The lowest entry is the plain look, which no tag may close. Tags close in reverse order:
        // while i is open inside b, a closing b is shown as text.
        if (open.size() < 2 || open.back().name != tag.substr(1)) return false;
        open.pop_back();
    } else {
        // A copy of the look around it, so nested tags add up, and closing one brings the former
        // look back.
        Look look = open.back().look;
        size_t equals = std::min(tag.find('='), tag.size());
        auto name = tag.substr(0, equals);
        auto value = equals < tag.size() ? tag.substr(equals + 1) : "";
        auto color = name == "color" ? ReadColor(value) : std::nullopt;
        // A value that is no number gives 0, which makes the tag invalid below.
        float size = name == "size" ? std::strtof(value.c_str(), nullptr) : 0;
        if (tag == "b")
            look.isBold = true;
        else if (tag == "i")
            look.isItalic = true;
        else if (color)
            look.color = color;
        else if (size > 0)
            look.size = size * unitsPerTagSize;
        else
            return false;
        open.push_back({name, look});
    }
    text.remove_prefix(end + 1);
    return true;
}

// Which part of the free width stands before a line.
float PartBefore(TextAlignment alignment) {
    switch (alignment) {
        case TextAlignment::Left: return 0;
        case TextAlignment::Center: return 0.5f;
        case TextAlignment::Right: return 1;
    }
    return 0;
}

}  // namespace

TextLayout::TextLayout(std::string_view utf8, const TextStyle& style)
    : font(style.font ? style.font : Font::BuiltIn()) {
    ReadLetters(utf8, style);
    PlaceLetters(style);
}

void TextLayout::ReadLetters(std::string_view text, const TextStyle& style) {
    Look plain{IsBold(style.style), IsItalic(style.style), style.size, {}};
    std::vector<OpenTag> open = {{"", plain}};
    while (!text.empty()) {
        if (style.richText && text[0] == '<' && TakeTag(text, open, style.unitsPerTagSize)) continue;
        auto& look = open.back().look;
        auto code = TakeLetter(text);
        if (code == '\r') continue;
        Letter letter{.code = code, .style = look.Style(), .size = look.size, .color = look.color};
        if (code == '\t')
            letter.advance = font->Advance(' ', letter.style) * look.size * style.tabSize;
        else if (code != '\n')
            letter.advance = font->Advance(code, letter.style) * look.size;
        letters.push_back(letter);
    }
}

// Each line is a range without its end. The space or break between two lines belongs to neither,
// but when a long word is broken the next line begins right at the end of the last.
std::vector<TextLayout::Line> TextLayout::BreakLines(float width) const {
    std::vector<Line> lines;
    auto widthOf = [&](size_t first, size_t end) {
        float sum = 0;
        for (size_t i = first; i < end; ++i) sum += letters[i].advance;
        return sum;
    };
    auto add = [&](size_t first, size_t end) { lines.push_back({first, end, widthOf(first, end)}); };
    size_t first = 0, space = 0;
    float x = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        x += letters[i].advance;
        // A space may stand beyond the width; only a later letter causes the break.
        if (letters[i].code == ' ') space = i;
        if (letters[i].code == '\n') {
            add(first, i);
            first = i + 1;
            x = 0;
        } else if (width > 0 && x > width && i > first && letters[i].code != ' ') {
            // With a width of 5 and letters of 1, "ab cdef" gets too wide at the e. The line ends
            // at the space after "ab", and the next begins at the c. A space that begins the line
            // doesn't count, since the line would be empty.
            bool hasSpace = space > first;  // a word that is too long is broken anywhere
            add(first, hasSpace ? space : i);
            first = hasSpace ? space + 1 : i;
            // The letters from the new start up to this one are on the next line already, so they
            // are summed again.
            x = widthOf(first, i + 1);
        }
    }
    // Added even when it is empty, so there is at least one line, and a break at the end of the
    // text opens a new one.
    add(first, letters.size());
    return lines;
}

void TextLayout::PlaceLetters(const TextStyle& style) {
    auto lines = BreakLines(style.width);
    // A line can be wider than asked, such as one with a single wide letter. Without a width,
    // lines are aligned within the widest one.
    size.x = style.width;
    for (auto& line : lines) size.x = std::max(size.x, line.width);
    for (size_t n = 0; n < lines.size(); ++n) {
        auto& line = lines[n];
        // An empty line has no letters to measure, so it is as high as the text's plain size.
        float tallest = line.first == line.end ? style.size : 0;
        for (size_t i = line.first; i < line.end; ++i) tallest = std::max(tallest, letters[i].size);
        float height = tallest * font->LineHeight();
        // size.y is the height used by the lines before this one. The first line is kept even if
        // it is too tall, and 0.01 forgives rounding.
        if (style.height > 0 && n > 0 && size.y + height > style.height + 0.01f) {
            letters.resize(line.first);  // the text is too long: the rest isn't shown
            return;
        }
        // A centred line of 6 in a width of 10 starts at (10 - 6) * 0.5 = 2. Places are on the
        // baseline, an ascent below the line's top.
        endOfLastLine = {(size.x - line.width) * PartBefore(style.alignment), -size.y - font->Ascent() * tallest};
        PlaceLine(std::span(letters).subspan(line.first, line.end - line.first));
        bool isLast = n + 1 == lines.size();
        size_t next = isLast ? letters.size() : lines[n + 1].first;
        for (size_t i = line.end; i < next; ++i)
            letters[i].place = endOfLastLine;  // the space or break that ends the line
        size.y += isLast ? height : height * style.lineSpacing;
    }
}

// Puts letters one behind the other, and moves the text's end along.
void TextLayout::PlaceLine(std::span<Letter> line) {
    float start = endOfLastLine.x;
    for (auto& letter : line) {
        letter.place = endOfLastLine;
        endOfLastLine.x += letter.advance;
    }
    // Hebrew and Arabic are written from right to left. Each line has only one direction.
    auto isRightToLeft = [](auto& letter) { return letter.code >= 0x590 && letter.code < 0x900; };
    if (std::ranges::none_of(line, isRightToLeft)) return;
    // Mirrors the letters within the line. From a start of 0 with advances of 2 and 3, the first
    // moves from 0 to 3 and the second from 2 to 0.
    for (auto& letter : line) letter.place.x = start + endOfLastLine.x - letter.place.x - letter.advance;
}

Vector2 TextLayout::GapAt(int letter) const {
    return letter < int(letters.size()) ? letters[letter].place : endOfLastLine;
}

int TextLayout::NearestGap(Vector2 point) const {
    int nearest = 0;
    float leastDistance = std::numeric_limits<float>::max();
    for (int gap = 0; gap <= int(letters.size()); ++gap) {
        Vector2 offset = point - GapAt(gap);
        // Places are on the baseline, so the height is compared a bit above it. The last gap
        // borrows the size of the last letter.
        float middle = letters.empty() ? 0 : letters[std::min<size_t>(gap, letters.size() - 1)].size * 0.35f;
        // One unit up or down weighs as much as 100 units sideways.
        float distance = std::abs(offset.y - middle) * 100 + std::abs(offset.x);  // the nearest line counts first
        if (distance < leastDistance) {
            nearest = gap;
            leastDistance = distance;
        }
    }
    return nearest;
}

void TextLayout::Draw(Painter& painter, const Matrix& toWorld, Color color) const {
    if (letters.empty()) return;
    float pixelsPerUnit = toWorld.y.Length() / painter.pixelSize;
    // All glyphs are found before the first is drawn, with ShowNewLetters between. The pointers
    // are held during later calls of Find, so glyphs must not move meanwhile.
    std::vector<std::pair<const Letter*, const Font::Glyph*>> visible;
    for (auto& letter : letters) {
        if (letter.code <= ' ') continue;
        auto& glyph = font->Find(letter.code, letter.style, letter.size * pixelsPerUnit);
        if (glyph.page) visible.push_back({&letter, &glyph});
    }
    font->ShowNewLetters();
    for (auto [letter, glyph] : visible) {
        auto* corners = painter.AddQuads(glyph->page, 1);
        // A tag's colour replaces the text's, but still fades with it: alphas of 1 and 0.5 give
        // 0.5.
        Color32 tint(letter->color ? letter->color->WithAlpha(letter->color->a * Clamp01(color.a)) : color);
        for (int i = 0; i < 4; ++i) {
            // Runs through (0,0), (1,0), (0,1) and (1,1), for the box and the texture alike.
            Vector2 corner(i % 2, i / 2);
            Vector2 place = letter->place + (glyph->box.Min() + glyph->box.Size() * corner) * letter->size;
            corners[i] = {toWorld.Point(place), glyph->uv.Min() + glyph->uv.Size() * corner, tint};
        }
    }
}
