#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/object/type.h"

// The 32 layers that objects stand on, for physics and cameras. content/layers.json names them.
struct Layers {
    static constexpr int kCount = 32;
    static int Number(std::string_view name);  // -1 when there is none
    static std::string Name(int layer);
};

struct LayerMask {
    static constexpr Kind kKind = Kind::LayerMask;
    int32_t value = 0;

    bool operator==(const LayerMask&) const = default;
    bool Has(int layer) const { return value >> layer & 1; }
    static LayerMask All() { return {-1}; }
    template <class... Names>
    static LayerMask Of(Names... names) {
        LayerMask mask;
        for (int layer : {Layers::Number(names)...})
            if (layer >= 0) mask.value |= int32_t(1u << layer);
        return mask;
    }
};
