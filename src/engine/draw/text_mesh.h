#pragma once
#include "engine/draw/colored.h"
#include "engine/draw/renderer.h"
#include "engine/draw/text_layout.h"
#include "engine/draw/written.h"

enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
// It lists three rows of three places. These tell which part of the free room is on the left of a place, and above it,
// 0 to 1; and how lines are aligned there.
inline Vector2 RoomBefore(TextAnchor anchor) { return {int(anchor) % 3 / 2.f, int(anchor) / 3 / 2.f}; }
inline TextAlignment AlignmentOf(TextAnchor anchor) { return TextAlignment(int(anchor) % 3); }

// Text that stands in the world like any other thing. Rich text knows <b>, <i>, <color=#rrggbb> and <size=n>.
class TextMesh : public Renderer, public IColored, public IText {
    COMPONENT(TextMesh, Renderer)

    const std::string& GetText() const override { return text; }
    void SetText(std::string text) override;
    Color GetColor() const override { return color; }
    void SetColor(Color color) override;
    void SetFont(Ref<Font> font);
    void SetFontSize(int size);
    void SetLineSpacing(float spacing);  // times the font's own
    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;
    void OnFieldsRead() override;

  private:
    const TextLayout& Layout() const;
    Vector2 UpperLeftCorner() const;

    std::string text;
    Ref<Font> font;
    float offsetZ = 0, characterSize = 1, lineSpacing = 1, tabSize = 4;
    int fontSize = 32;  // at size 32 and character size 1 a line is 0.5 units high
    FontStyle fontStyle = FontStyle::Normal;
    TextAnchor anchor = TextAnchor::MiddleCenter;
    TextAlignment alignment = TextAlignment::Center;
    bool richText = true;
    Color color = kWhite;
    mutable std::optional<TextLayout> layout;
};
