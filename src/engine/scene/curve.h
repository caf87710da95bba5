#pragma once
#include "engine/object/type.h"

// Which tangents of a key use its weights. The others reach over a third of the way to the neighbouring key.
enum class WeightedMode : uint8_t { None, In, Out, Both };

// The value of a curve before its first and after its last key. Default, Once and ClampForever keep the value of that
// key.
enum class WrapMode { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
ENUM(WrapMode, Default, Once, Loop, PingPong, ClampForever)

// Tangents are slopes: value per time. With an infinite tangent, the value stays until the next key, and jumps there.
struct Keyframe {
    RECORD(Keyframe)
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;
    float inWeight = 1 / 3.f, outWeight = 1 / 3.f;
    WeightedMode weightedMode = WeightedMode::None;
};

// A value that changes smoothly with time. In content a number is a constant, and a list of keys is a curve:
// [[0, 1], [1, 3]] is a straight line, [[0, 0, 0], [1, 1, 0]] eases in and out (the third number is the slope, a
// fourth the slope on the way out).
struct AnimationCurve {
    RECORD(AnimationCurve)
    List<Keyframe> keys;  // by time
    WrapMode preWrapMode = WrapMode::ClampForever, postWrapMode = WrapMode::ClampForever;

    static AnimationCurve Constant(float value) { return {{{0, value}}}; }
    static AnimationCurve Linear(float time0 = 0, float value0 = 0, float time1 = 1, float value1 = 1);
    static AnimationCurve EaseInOut(float time0 = 0, float value0 = 0, float time1 = 1, float value1 = 1);

    float Evaluate(float time) const;  // 0 without keys
    void AddKey(const Keyframe& key);  // sorted by time; it replaces one with the same time
    void JoinStraight(size_t key);     // gives the key the slopes of straight lines to its neighbours
    float Length() const { return keys.empty() ? 0 : keys.back().time; }
};

// Colours along a way from 0 to 1. In content: one colour, a list of colours at even distances, or a list of
// [place, colour].
struct Gradient {
    RECORD(Gradient)
    struct Stop {
        RECORD(Stop)
        float time = 0;
        Color color = kWhite;
    };
    List<Stop> stops;  // by time

    Color Evaluate(float time) const;  // white without stops
};
