#pragma once
#include "engine/math/vector.h"

// Something with a colour that tweens can change or fade.
struct IColored {
    virtual ~IColored() = default;
    virtual Color GetColor() const = 0;
    virtual void SetColor(Color color) = 0;
};
