#pragma once
#include <cstdint>

// The keys under which saved rooms hold an object's own values, and those of transforms with more fields than a plain
// Transform. The numbers must never change.

struct ObjectKey {
    enum : int32_t {
        Tag = 2,
        Inactive = 3,
        HideFlags = 4,
        Layer = 5,
        Static = 6,
        Transform = 7,
        SceneOrigin = 8,
        TemplateOrigin = 9
    };
};

struct TransformKey {
    enum : int32_t { ChildObjects = -1, Children = -2, Position = 1, Scale = 2, Rotation = 3 };
};
