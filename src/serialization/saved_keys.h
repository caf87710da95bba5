#pragma once
#include <cstdint>

// The keys of values that saved rooms don't hold as described fields. The numbers must never change.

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

// Of transforms with more fields than a plain Transform.
struct TransformKey {
    enum : int32_t { ChildObjects = -1, Children = -2, Position = 1, Scale = 2, Rotation = 3 };
};

struct LayerMaskKey {
    enum : int32_t { Value = 1 };
};

struct BoundsKey {
    enum : int32_t { Center = 1, Size = 2 };
};

struct MaterialKey {
    enum : int32_t { Values = 1, Keywords = 2, KeywordStates = 3, RenderQueue = 4, Instancing = 5 };
};

struct LineKey {
    enum : int32_t { Materials = 5, Color = 10, SortingLayer = 16 };
};

struct MeshKey {
    enum : int32_t { Materials = 7 };
};
