/*
 * Lists the fields of the particle settings' value records, picks random values from ranges, and
 * gives Content::ShortForm readers for compact JSON forms.
 */
#include <nlohmann/json.hpp>

#include "engine/math/random.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/content.h"

DESCRIBE(FloatRange, min, max);
DESCRIBE(ColorRange, min, max);
DESCRIBE(ParticleBurst, time, count);
DESCRIBE(SubEmitter, system, moment, inheritsColor, inheritsSize, inheritsRotation);

// Equal ends return at once, so a constant takes no number from Random.
float FloatRange::Pick() const { return min == max ? min : Random::Range(min, max); }
Color ColorRange::Pick() const { return min == max ? min : Lerp(min, max, Random::Value()); }

using Json = nlohmann::ordered_json;

template <class Range, class Value>
static bool ReadRange(Range& range, const Json& json) {
    Value min, max;
    if (Content::Read(min, json)) {
        range = min;
        return true;
    }
    // Both ends go into locals first, so a failed read leaves range as it was.
    if (!json.is_array() || json.size() != 2 || !Content::Read(min, json[0]) || !Content::Read(max, json[1]))
        return false;
    range = Range(min, max);
    return true;
}

static bool ReadBurst(ParticleBurst& burst, const Json& json) {
    if (json.is_number()) return Content::Read(burst.count, json);
    return json.is_array() && json.size() == 2 && Content::Read(burst.time, json[0]) &&
           Content::Read(burst.count, json[1]);
}

static const Content::ShortForm numberForm(ReadRange<FloatRange, float>);
static const Content::ShortForm colorForm(ReadRange<ColorRange, Color>);
static const Content::ShortForm burstForm(ReadBurst);
