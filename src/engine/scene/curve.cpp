/*
 * Evaluates curves and colour gradients over time, and reads both from their short forms in JSON.
 * A curve is a sorted list of keys: evaluation first wraps the time into the range of the keys,
 * then finds the two keys around it and blends them with a cubic. Gradients blend linearly between
 * stops. The JSON readers build a local value and assign it only on success, so a refused input
 * leaves the target as it was.
 */
#include "engine/scene/curve.h"

#include <nlohmann/json.hpp>

#include "engine/scene/content.h"

DESCRIBE(Keyframe, time, value, inTangent, outTangent, inWeight, outWeight, weightedMode);
DESCRIBE(AnimationCurve, keys, preWrapMode, postWrapMode).Key("keys", 1).Key("preWrapMode", 2).Key("postWrapMode", 3);
DESCRIBE(Gradient::Stop, time, color);
DESCRIBE(Gradient, stops);

AnimationCurve AnimationCurve::Linear(float time0, float value0, float time1, float value1) {
    AnimationCurve curve{{{time0, value0}, {time1, value1}}};
    curve.JoinStraight(0);
    curve.JoinStraight(1);
    return curve;
}

// The tangents stay 0, so the curve is flat at both ends. From 0 to 1, a quarter of the way gives
// 0.15625.
AnimationCurve AnimationCurve::EaseInOut(float time0, float value0, float time1, float value1) {
    return {{{time0, value0}, {time1, value1}}};
}

// The search finds the first key that isn't earlier, so inserting there keeps the order that
// Evaluate's binary search relies on.
void AnimationCurve::AddKey(const Keyframe& key) {
    auto place =
        std::lower_bound(keys.begin(), keys.end(), key.time, [](auto& k, float time) { return k.time < time; });
    if (place != keys.end() && place->time == key.time)
        *place = key;
    else
        keys.insert(place, key);
}

// Neighbours count only if their times differ in the right direction, which keeps slope from
// dividing by zero. An end key takes its one slope for both sides; a lone key uses its outTangent
// for both.
void AnimationCurve::JoinStraight(size_t i) {
    auto slope = [&](size_t a, size_t b) { return (keys[b].value - keys[a].value) / (keys[b].time - keys[a].time); };
    bool hasBefore = i > 0 && keys[i - 1].time < keys[i].time;
    bool hasAfter = i + 1 < keys.size() && keys[i].time < keys[i + 1].time;
    if (hasBefore) keys[i].inTangent = slope(i - 1, i);
    if (hasAfter) keys[i].outTangent = slope(i, i + 1);
    if (!hasBefore) keys[i].inTangent = keys[i].outTangent;
    if (!hasAfter) keys[i].outTangent = keys[i].inTangent;
}

namespace {

float Bezier(float a, float b, float c, float d, float t) {
    float s = 1 - t;
    return s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d;
}

// Needs a.time < b.time, as it divides by the length between them.
float Between(const Keyframe& a, const Keyframe& b, float time) {
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;
    float length = b.time - a.time, t = (time - a.time) / length;
    bool isWeightedA = a.weightedMode == WeightedMode::Out || a.weightedMode == WeightedMode::Both;
    bool isWeightedB = b.weightedMode == WeightedMode::In || b.weightedMode == WeightedMode::Both;
    float weightA = isWeightedA ? a.outWeight : 1 / 3.f;
    float weightB = isWeightedB ? b.inWeight : 1 / 3.f;
    // With both weights at a third, the curve's time equals t, so no search is needed.
    if (a.weightedMode != WeightedMode::None || b.weightedMode != WeightedMode::None) {
        // Finds the point of the curve at this time by halving, because time only grows along the curve.
        float part = t;
        float lo = 0, hi = 1;
        for (int i = 0; i < 22; ++i) {
            t = (lo + hi) / 2;
            if (Bezier(0, weightA, 1 - weightB, 1, t) < part)
                lo = t;
            else
                hi = t;
        }
    }
    // The inner control points lie along the tangents. From 1 to 3 over length 1 with slopes 2
    // they are 1.667 and 2.333, which gives 2 halfway.
    return Bezier(a.value, a.value + a.outTangent * weightA * length, b.value - b.inTangent * weightB * length, b.value,
                  t);
}

}  // namespace

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    float first = keys.front().time;
    float last = keys.back().time;
    if (time < first || time > last) {
        auto wrap = time < first ? preWrapMode : postWrapMode;
        // A single key has no span to repeat, so it falls through to the clamping below.
        if (wrap == WrapMode::Loop && first < last)
            time = first + Repeat(time - first, last - first);
        else if (wrap == WrapMode::PingPong && first < last)
            time = first + PingPong(time - first, last - first);
    }
    if (!(time > first)) return keys.front().value;  // also for a time that is no number, from a damaged room
    if (!(time < last)) return keys.back().value;
    // Time is strictly between first and last here, so both next[-1] and next[0] exist and their
    // times differ.
    auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, auto& key) { return t < key.time; });
    return Between(next[-1], next[0], time);
}

Color Gradient::Evaluate(float time) const {
    if (stops.empty()) return kWhite;
    if (time <= stops.front().time) return stops.front().color;
    for (size_t i = 1; i < stops.size(); ++i) {
        // Where two stops share a time, the later one begins the next blend, which makes a hard
        // edge.
        if (time < stops[i].time)
            return Lerp(stops[i - 1].color, stops[i].color, InverseLerp(stops[i - 1].time, stops[i].time, time));
    }
    return stops.back().color;
}

// ---- in content

using Json = nlohmann::ordered_json;

static bool ReadCurve(AnimationCurve& value, const Json& json) {
    if (json.is_number()) {
        value = AnimationCurve::Constant(json.get<float>());
        return true;
    }
    if (!json.is_array()) return false;
    AnimationCurve curve;
    for (auto& key : json) {
        if (!key.is_array() || key.size() < 2 || key.size() > 4) return false;
        for (auto& number : key)
            if (!number.is_number()) return false;
        Keyframe frame{key[0].get<float>(), key[1].get<float>()};
        // Compared as floats, so times that round to the same float are refused too.
        if (!curve.keys.empty() && frame.time <= curve.keys.back().time) return false;
        if (key.size() > 2) {
            frame.inTangent = key[2].get<float>();
            // With three numbers, back() is key[2] again and both tangents are equal.
            frame.outTangent = key.back().get<float>();
        }
        curve.keys.push_back(frame);
    }
    // Runs after all keys are in, since a slope needs the next key as well.
    for (size_t i = 0; i < json.size(); ++i)
        if (json[i].size() == 2) curve.JoinStraight(i);
    value = curve;
    return true;
}

static bool ReadGradient(Gradient& value, const Json& json) {
    Gradient gradient;
    Color color;
    if (Content::Read(color, json)) {
        gradient.stops = {{0, color}};
    } else if (json.is_array()) {
        for (auto& stop : json) {
            bool hasPlace = stop.is_array() && stop.size() == 2 && stop[0].is_number();
            if (!Content::Read(color, hasPlace ? stop[1] : stop)) return false;
            // Three plain colours get 0, 0.5 and 1. The index counts stops with a place of their
            // own too.
            float evenPlace = json.size() > 1 ? gradient.stops.size() / float(json.size() - 1) : 0;
            gradient.stops.push_back({hasPlace ? stop[0].get<float>() : evenPlace, color});
        }
    } else {
        return false;
    }
    value = gradient;
    return true;
}

static const Content::ShortForm curveForm(ReadCurve);
static const Content::ShortForm gradientForm(ReadGradient);
