#pragma once
#include "engine/math/vector.h"

// Something with a colour of its own: what a fade reaches.
struct IColored {
    virtual ~IColored() = default;
    virtual Color GetColor() const = 0;
    virtual void SetColor(Color color) = 0;
};
