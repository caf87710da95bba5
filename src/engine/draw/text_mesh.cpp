/*
 * Shows text at an object through a TextLayout that is made on first use and kept. Setters that
 * affect the letters' places end in OnFieldsRead, which drops the layout, and the next question
 * for bounds or drawing makes a new one. The colour is only given when drawing, so SetColor keeps
 * the layout.
 */
#include "engine/draw/text_mesh.h"

#include "engine/draw/painter.h"

DESCRIBE(TextMesh, text, font, offsetZ, characterSize, lineSpacing, tabSize, fontSize, fontStyle, anchor, alignment,
         richText, color);

void TextMesh::SetText(std::string to) {
    if (to == text) return;
    text = std::move(to);
    OnFieldsRead();
}

void TextMesh::SetColor(Color to) {
    if (to == color) return;
    color = to;
    Changed();
}

void TextMesh::SetFont(Ref<Font> newFont) {
    font = std::move(newFont);
    OnFieldsRead();
}

void TextMesh::SetFontSize(int size) {
    if (size == fontSize) return;
    fontSize = size;
    OnFieldsRead();
}

void TextMesh::SetLineSpacing(float spacing) {
    lineSpacing = spacing;
    OnFieldsRead();
}

void TextMesh::OnFieldsRead() {
    layout.reset();
    Changed();
}

const TextLayout& TextMesh::Layout() const {
    if (layout) return *layout;
    auto usedFont = font ? font : Font::BuiltIn();
    // The layout multiplies by LineHeight, so dividing by it here makes the line height
    // independent of the font: size 64 with character size 1 gives 1 unit.
    float unitsPerTagSize = characterSize * 0.5f / 32 / usedFont->LineHeight();
    TextStyle style{.font = usedFont,
                    .style = fontStyle,
                    .alignment = alignment,
                    .size = fontSize * unitsPerTagSize,
                    .lineSpacing = lineSpacing,
                    .tabSize = tabSize,
                    .richText = richText,
                    .unitsPerTagSize = unitsPerTagSize};
    return layout.emplace(text, style);
}

Vector2 TextMesh::UpperLeftCorner() const {
    Vector2 size = Layout().Size();
    Vector2 part = RoomBefore(anchor);
    // For MiddleCenter, a text 4 wide and 2 high starts at (-2, 1).
    return {-size.x * part.x, size.y * part.y};
}

Bounds TextMesh::GetBounds() const {
    Vector2 size = Layout().Size();
    Vector2 corner = UpperLeftCorner();
    return BoundsOf({corner.x, corner.y - size.y, size.x, size.y});
}

void TextMesh::Draw(Painter& painter) const {
    Matrix toWorld = transform->ToWorld();
    toWorld.origin = toWorld.Point({UpperLeftCorner(), offsetZ});
    Layout().Draw(painter, toWorld, color);
}
