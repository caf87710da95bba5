#include <nlohmann/json.hpp>

#include "engine/math/random.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/content.h"

DESCRIBE(FloatRange, min, max);
DESCRIBE(ColorRange, min, max);
DESCRIBE(ParticleBurst, time, count);
DESCRIBE(SubEmitter, system, moment, inheritsColor, inheritsSize, inheritsRotation);

float FloatRange::Pick() const { return min == max ? min : Random::Range(min, max); }
Color ColorRange::Pick() const { return min == max ? min : Lerp(min, max, Random::Value()); }

using Json = nlohmann::ordered_json;

template <class Range, class Value>
static bool ReadRange(void* to, const Json& json) {
    Value min, max;
    if (Content::Read(min, json)) {
        *static_cast<Range*>(to) = min;
        return true;
    }
    if (!json.is_array() || json.size() != 2 || !Content::Read(min, json[0]) || !Content::Read(max, json[1]))
        return false;
    *static_cast<Range*>(to) = Range(min, max);
    return true;
}

static bool ReadBurst(void* to, const Json& json) {
    auto& burst = *static_cast<ParticleBurst*>(to);
    if (json.is_number()) return Content::Read(burst.count, json);
    return json.is_array() && json.size() == 2 && Content::Read(burst.time, json[0]) &&
           Content::Read(burst.count, json[1]);
}

static const bool shortForms = (Content::SetShortForm(TypeOf<FloatRange>(), ReadRange<FloatRange, float>),
                                Content::SetShortForm(TypeOf<ColorRange>(), ReadRange<ColorRange, Color>),
                                Content::SetShortForm(TypeOf<ParticleBurst>(), ReadBurst), true);
