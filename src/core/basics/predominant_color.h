#pragma once
#include "engine/draw/sprite.h"

// For scripts of partners.
struct KMeansPredominantColor {
    // The main colours of a picture's visible pixels. The most common colour is last. Fewer than numClusters when the
    // picture has fewer visible pixels.
    static List<Color> Compute(const Texture2D& inputTexture, int numClusters);
};
