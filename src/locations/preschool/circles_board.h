#pragma once
#include <array>

#include "engine/scene/component.h"

// The board of the sliding circles: which of its places are free. Around them is a frame that never is.
class CirclesBoard : public Component {
    COMPONENT(CirclesBoard, Component)
    static inline std::array<std::array<bool, 11>, 7> freeMatrix{};  // by row and column

    void Start() override;
};
