#pragma once
#include "engine/draw/colored.h"
#include "engine/draw/renderer.h"
#include "engine/draw/text_layout.h"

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
ENUM(TextAnchor, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter,
     LowerRight)

// Text that stands in the world like any other thing. Rich text knows <b>, <i>, <color=#rrggbb> and <size=n>.
class TextMesh : public Renderer, public IColored {
    COMPONENT(TextMesh, Renderer)

    const std::string& GetText() const { return text; }
    void SetText(std::string text);
    Color GetColor() const override { return color; }
    void SetColor(Color color) override;
    void SetFontSize(int size);
    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;
    void OnFieldsRead() override;

  private:
    const TextLayout& Layout() const;
    Vector2 UpperLeftCorner() const;  // the upper left one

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
