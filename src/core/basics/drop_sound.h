#pragma once
#include "engine/object/type.h"

// What a thing sounds like when it lands.
enum class GeneralDropSoundClipsType : int32_t {
    Default,
    Glass,
    Heavy,
    Wood,
    Clothes,
    Paper,
    Foods,
    Plastic,
    NecklaceEasymetal,
    Metal,
    None,
    Diamond,
    LightMetal,
    Ball,
    Bandage
};
