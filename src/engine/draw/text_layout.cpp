#include "engine/draw/text_layout.h"

#include "engine/draw/painter.h"

namespace {

// Removes the first letter and answers it. Bytes that are no UTF-8 become U+FFFD.
char32_t TakeLetter(std::string_view& text) {
    auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
    unsigned first = byte(0);
    int more = first < 0x80 ? 0 : first >> 5 == 6 ? 1 : first >> 4 == 14 ? 2 : first >> 3 == 30 ? 3 : -1;
    char32_t letter = more <= 0 ? first : first & (0x3f >> more);
    for (int i = 1; i <= more; ++i) {
        if (byte(i) >> 6 != 2)
            more = -1;
        else
            letter = letter << 6 | (byte(i) & 0x3f);
    }
    text.remove_prefix(more < 0 ? 1 : more + 1);
    return more < 0 ? 0xfffd : letter;
}

std::optional<Color> ReadColor(std::string_view text) {
    // The colours that have names. They are dark enough to be read on a board.
    for (auto& [name, color] : {std::pair("red", "#c03030"), {"orange", "#d0661a"}, {"yellow", "#a87800"}})
        if (text == name) text = color;
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return {};
    auto part = [&](size_t at) {
        return at < text.size() ? std::strtol(std::string(text.substr(at, 2)).c_str(), nullptr, 16) / 255.f : 1;
    };
    return Color{part(1), part(3), part(5), part(7)};
}

// How letters look between tags.
struct Look {
    bool bold, italic;
    float size;
    std::optional<Color> color;
};

// Removes a tag from the front. False when there is no valid tag: then it is shown as text.
bool TakeTag(std::string_view& text, std::vector<std::pair<std::string, Look>>& open, float sizeOne) {
    size_t end = text.find('>');
    if (end == text.npos) return false;
    std::string tag(text.substr(1, end - 1));
    Look look = open.back().second;
    if (tag.starts_with('/')) {
        if (open.size() < 2 || open.back().first != tag.substr(1)) return false;
        open.pop_back();
    } else {
        size_t equals = std::min(tag.find('='), tag.size());
        auto name = tag.substr(0, equals);
        auto value = equals < tag.size() ? tag.substr(equals + 1) : "";
        auto color = name == "color" ? ReadColor(value) : std::nullopt;
        if (tag == "b")
            look.bold = true;
        else if (tag == "i")
            look.italic = true;
        else if (color)
            look.color = color;
        else if (float size = std::strtof(value.c_str(), nullptr); name == "size" && size > 0)
            look.size = size * sizeOne;
        else
            return false;
        open.push_back({name, look});
    }
    text.remove_prefix(end + 1);
    return true;
}

}  // namespace

TextLayout::TextLayout(std::string_view utf8, const TextStyle& style)
    : font(style.font ? style.font : Font::BuiltIn()) {
    Read(utf8, style);
    Place(style);
}

void TextLayout::Read(std::string_view text, const TextStyle& style) {
    std::vector<std::pair<std::string, Look>> open = {
        {"", {(int(style.style) & 1) != 0, (int(style.style) & 2) != 0, style.size, {}}}};
    while (!text.empty()) {
        if (style.richText && text[0] == '<' && TakeTag(text, open, style.sizeOne)) continue;
        auto& look = open.back().second;
        auto letter = TakeLetter(text);
        if (letter == '\r') continue;
        auto fontStyle = FontStyle(look.bold + 2 * look.italic);
        float advance = letter == '\n' ? 0 : font->Advance(letter == '\t' ? ' ' : letter, fontStyle) * look.size;
        letters.push_back(
            {letter, fontStyle, look.size, look.color, {}, letter == '\t' ? advance * style.tabSize : advance});
    }
}

namespace {

struct Line {
    size_t first, end;  // of its letters
    float width;
};

template <class Letter>
std::vector<Line> LinesOf(const std::vector<Letter>& letters, float most) {
    std::vector<Line> lines;
    auto add = [&](size_t first, size_t end) {
        float width = 0;
        for (size_t i = first; i < end; ++i) width += letters[i].advance;
        lines.push_back({first, end, width});
    };
    size_t first = 0, space = 0;
    float x = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
        x += letters[i].advance;
        if (letters[i].letter == ' ') space = i;
        if (letters[i].letter == '\n') {
            add(first, i);
            first = i + 1;
            x = 0;
        } else if (most > 0 && x > most && i > first && letters[i].letter != ' ') {
            bool atSpace = space > first;  // a word that is too long is broken anywhere
            add(first, atSpace ? space : i);
            first = atSpace ? space + 1 : i;
            x = 0;
            for (size_t j = first; j <= i; ++j) x += letters[j].advance;
        }
    }
    add(first, letters.size());
    return lines;
}

}  // namespace

void TextLayout::Place(const TextStyle& style) {
    auto lines = LinesOf(letters, style.width);
    for (auto& line : lines) size.x = std::max(size.x, line.width);
    float whole = std::max(size.x, style.width);
    for (size_t n = 0; n < lines.size(); ++n) {
        auto& line = lines[n];
        float tallest = line.first == line.end ? style.size : 0;
        for (size_t i = line.first; i < line.end; ++i) tallest = std::max(tallest, letters[i].size);
        float x = (whole - line.width) * (style.alignment == TextAlignment::Left     ? 0
                                          : style.alignment == TextAlignment::Center ? 0.5f
                                                                                     : 1);
        float height = tallest * font->LineHeight();
        if (style.height > 0 && n > 0 && size.y + height > style.height + 0.01f) {
            letters.resize(line.first);
            break;
        }
        float y = -size.y - font->Ascent() * tallest;
        for (size_t i = line.first; i < line.end; x += letters[i++].advance) letters[i].at = {x, y};
        // Hebrew and Arabic are written from right to left. Each line has only one direction.
        auto begin = letters.begin() + long(line.first);
        auto behind = letters.begin() + long(line.end);
        if (std::any_of(begin, behind, [](auto& l) { return l.letter >= 0x590 && l.letter < 0x900; }))
            for (auto letter = begin; letter != behind; ++letter)
                letter->at.x = 2 * x - line.width - letter->at.x - letter->advance;
        end = {x, y};
        size_t next = n + 1 < lines.size() ? lines[n + 1].first : letters.size();
        for (size_t i = line.end; i < next; ++i) letters[i].at = end;  // the space or break that ends the line
        size.y += height * (n + 1 == lines.size() ? 1 : style.lineSpacing);
    }
    size.x = whole;
}

Vector2 TextLayout::GapAt(int letter) const { return letter < int(letters.size()) ? letters[letter].at : end; }

int TextLayout::NearestGap(Vector2 point) const {
    int nearest = 0;
    float least = std::numeric_limits<float>::max();
    for (int i = 0; i <= int(letters.size()); ++i) {
        Vector2 away = point - GapAt(i);
        float middle = letters.empty() ? 0 : letters[std::min<size_t>(i, letters.size() - 1)].size * 0.35f;
        float distance = std::abs(away.y - middle) * 100 + std::abs(away.x);  // the nearest line counts first
        if (distance < least) {
            nearest = i;
            least = distance;
        }
    }
    return nearest;
}

void TextLayout::Draw(Painter& painter, const Matrix& toWorld, Color color) const {
    if (letters.empty()) return;
    float pixels = toWorld.y.Length() / painter.pixel;
    std::vector<std::pair<const Letter*, const Font::Glyph*>> seen;
    for (auto& letter : letters) {
        if (letter.letter <= ' ') continue;
        auto& glyph = font->Find(letter.letter, letter.style, letter.size * pixels);
        if (glyph.page) seen.push_back({&letter, &glyph});
    }
    font->ShowNew();
    for (auto [written, picture] : seen) {
        auto& letter = *written;
        auto& glyph = *picture;
        auto* room = painter.Quads(glyph.page, 1);
        Color32 tint(letter.color ? letter.color->WithAlpha(letter.color->a * Clamp01(color.a)) : color);
        for (int i = 0; i < 4; ++i) {
            Vector2 part(i % 2, i / 2);
            room[i] = {toWorld.Point(letter.at + (glyph.box.Min() + glyph.box.Size() * part) * letter.size),
                       glyph.uv.Min() + glyph.uv.Size() * part, tint};
        }
    }
}
