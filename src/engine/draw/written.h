#pragma once
#include <string>

// Something that shows a text: a TextMesh in the world, or a Text on a canvas. A script's field of type Ref<IText>
// takes both.
struct IText {
    virtual ~IText() = default;
    virtual const std::string& GetText() const = 0;
    virtual void SetText(std::string text) = 0;
};
