/*
 * Lays out a text for its rectangle and draws it there. Layout keeps its result until the
 * rectangle's size changes or OnFieldsRead drops it, which is why both setters end there.
 * MakeLayout builds each layout, including the trial ones for bestFit and the one that
 * PreferredSize measures.
 */
#include "engine/ui/text.h"

#include "engine/draw/painter.h"

DESCRIBE(FontData, font, fontSize, fontStyle, bestFit, minSize, maxSize, alignment, alignByGeometry, richText,
         horizontalOverflow, verticalOverflow, lineSpacing)
    .SavedPrefix("m_");
DESCRIBE(Text, fontData, text).SavedPrefix("m_").Needs<RectTransform>();

void Text::SetText(std::string to) {
    if (to == text) return;
    text = std::move(to);
    OnFieldsRead();
}

void Text::SetFontData(FontData data) {
    fontData = std::move(data);
    OnFieldsRead();
}

void Text::OnFieldsRead() {
    layout.reset();
    Super::OnFieldsRead();
}

TextLayout Text::MakeLayout(float size, Vector2 room) const {
    TextStyle style{fontData.font, fontData.fontStyle, AlignmentOf(fontData.alignment), size, fontData.lineSpacing};
    style.richText = fontData.richText;
    if (fontData.horizontalOverflow == FontData::HorizontalWrap::Wrap) style.width = room.x;
    if (fontData.verticalOverflow == FontData::VerticalWrap::Truncate) style.height = room.y;
    return {text, style};
}

const TextLayout& Text::Layout() const {
    Vector2 room = GetRectTransform().Size();
    // The returned reference holds only until the layout is dropped or made again.
    if (layout && laidOutFor == room) return *layout;
    laidOutFor = room;
    int size = fontData.fontSize;
    if (fontData.bestFit) {
        int fits = fontData.minSize;
        int tooLarge = std::max(fontData.maxSize, fits) + 1;
        // Halves the range between a size taken to fit and one taken as too large. From 10 and 41
        // it tries 25, then 33 or 17. minSize is never tested, so it is used even if the text
        // doesn't fit.
        while (tooLarge - fits > 1) {
            size = (fits + tooLarge) / 2;
            auto needed = MakeLayout(float(size), {room.x, 0}).Size();
            if (needed.x <= room.x + 0.01f && needed.y <= room.y)
                fits = size;
            else
                tooLarge = size;
        }
        size = fits;
    }
    return layout.emplace(MakeLayout(float(size), room));
}

Vector2 Text::PreferredSize() const {
    // Ignores bestFit and makes a new layout at each call.
    return MakeLayout(float(fontData.fontSize), {GetRectTransform().Size().x, 0}).Size();
}

Vector2 Text::UpperLeftCorner() const {
    Rect area = GetRectTransform().GetRect();
    // Negative where the text is larger than the rectangle, so it then sticks out according to its
    // alignment.
    Vector2 before = (area.Size() - Layout().Size()) * RoomBefore(fontData.alignment);
    return {area.x + before.x, area.YMax() - before.y};
}

void Text::Draw(Painter& painter) const {
    Matrix toWorld = transform->ToWorld();
    // Moves only the origin, so the text keeps the widget's rotation and scale.
    toWorld.origin = toWorld.Point(UpperLeftCorner());
    Layout().Draw(painter, toWorld, TintedColor());
}
