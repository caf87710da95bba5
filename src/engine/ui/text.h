#pragma once
#include "engine/draw/text_mesh.h"
#include "engine/ui/graphic.h"

struct FontData {
    RECORD(FontData)
    enum class HorizontalWrap { Wrap, Overflow };
    enum class VerticalWrap { Truncate, Overflow };

    Ref<Font> font;
    int fontSize = 24;  // in units of the canvas
    FontStyle fontStyle = FontStyle::Normal;
    bool bestFit = false;  // as large as the rectangle allows, between minSize and maxSize
    int minSize = 10, maxSize = 40;
    TextAnchor alignment = TextAnchor::MiddleCenter;
    bool alignByGeometry = false;  // only kept for saved rooms
    bool richText = true;          // knows <b>, <i>, <color=#rrggbb> and <size=n>
    HorizontalWrap horizontalOverflow = HorizontalWrap::Wrap;
    VerticalWrap verticalOverflow = VerticalWrap::Truncate;  // leaves out lines that have no room
    float lineSpacing = 1;
};

// Shows a text on a canvas, within its rectangle.
class Text : public MaskableGraphic, public IText {
    COMPONENT(Text, MaskableGraphic)
    const std::string& GetText() const override { return text; }
    void SetText(std::string text) override;
    const FontData& GetFontData() const { return fontData; }
    void SetFontData(FontData data);
    Vector2 PreferredSize() const;  // of the whole text, in lines as wide as the rectangle
    const TextLayout& Layout() const;
    Vector2 UpperLeftCorner() const;  // where the layout's upper left corner is, relative to the pivot
    void Draw(Painter& painter) const override;
    void OnFieldsRead() override;

  private:
    TextLayout MakeLayout(float size, Vector2 room) const;

    FontData fontData;
    std::string text;
    mutable std::optional<TextLayout> layout;
    mutable Vector2 laidOutFor;  // the size of the rectangle
};
