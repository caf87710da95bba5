#pragma once
#include "engine/draw/sprite.h"

struct KMeansPredominantColor {
    // The main colours of what can be seen of a picture, the one that covers most last. Fewer when it has fewer pixels.
    static std::vector<Color> Compute(const Texture2D& inputTexture, int numClusters);
};
