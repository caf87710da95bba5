/*
 * Lists the fields by which content fills clips and controllers, and reads four of their types
 * from short arrays and texts. Each reader builds a local object and assigns it to its target only
 * when everything fits; otherwise it returns false and the target stays as it was. ReadTrack
 * passes its keys to Content::Read one by one, and ReadEvent does so with its argument. The static
 * objects at the end hand the readers to Content when the program starts.
 */
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/animate/animator.h"
#include "engine/scene/content.h"

// A key's numbers and an event's argument aren't in these lists: ReadKey and ReadEvent fill them
// from the short forms.
DESCRIBE(AnimationKey, time, text);
DESCRIBE(AnimationTrack, property, ease, keys);
DESCRIBE(AnimationEvent, time, method);
DESCRIBE(AnimationClip, tracks, events, length, loop);
DESCRIBE(AnimatorCondition, parameter, test, value);
DESCRIBE(AnimatorTransition, to, when, after);
DESCRIBE(AnimatorState, name, clip, speed, offset, transitions, behaviours);
DESCRIBE(AnimatorController, states, anyState);
DESCRIBE(AnimatorStateBehaviour).NotInContent("those who work with it are still to come");

void AnimationClip::OnFieldsRead() {
    // A length from content wins, even if keys or events come later than that.
    if (length > 0) return;
    // Looks at all keys, not just the last of each track, so their order doesn't matter here. Keys
    // up to 1 and an event at 0.9 give a length of 1.
    for (auto& track : tracks)
        for (auto& key : track.keys) length = std::max(length, key.time);
    for (auto& event : events) length = std::max(length, event.time);
}

using Json = nlohmann::ordered_json;

// [time, value]
static bool ReadKey(AnimationKey& value, const Json& json) {
    if (!json.is_array() || json.size() != 2 || !json[0].is_number()) return false;
    AnimationKey key{json[0].get<float>()};
    auto& setting = json[1];
    Color color;
    if (setting.is_number() || setting.is_boolean()) {
        key.numbers[0] = setting.is_number() ? setting.get<float>() : setting.get<bool>();
    } else if (setting.is_string() && Content::Read(color, setting)) {
        // Colours are tried before plain texts, so a text that can be read as a colour never gets
        // into key.text.
        key.numbers = {color.r, color.g, color.b, color.a};
    } else if (setting.is_string()) {
        key.text = setting.get<std::string>();
    } else if (setting.is_array() && setting.size() <= 4) {
        // Numbers that the array leaves out stay 0: [1, 2] becomes 1, 2, 0, 0.
        for (size_t i = 0; i < setting.size(); ++i)
            if (!Content::Read(key.numbers[i], setting[i])) return false;
    } else if (!setting.is_null()) {
        return false;
    }
    value = key;
    return true;
}

// ["Lid.turn", [0, 0], [0.5, 40]]
static bool ReadTrack(AnimationTrack& value, const Json& json) {
    if (!json.is_array() || json.size() < 2 || !json[0].is_string()) return false;
    AnimationTrack track{json[0].get<std::string>()};
    for (size_t i = 1; i < json.size(); ++i)
        if (!Content::Read(track.keys.emplace_back(), json[i])) return false;
    value = track;
    return true;
}

// [time, "Method"] or [time, "Method", argument]
static bool ReadEvent(AnimationEvent& value, const Json& json) {
    if (!json.is_array() || json.size() < 2 || json.size() > 3 || !json[0].is_number() || !json[1].is_string())
        return false;
    AnimationEvent event{json[0].get<float>(), json[1].get<std::string>(), {}};
    if (json.size() == 3 && !Content::Read(event.argument, json[2])) return false;
    value = event;
    return true;
}

// "open", "!open", "count > 3"
static bool ReadCondition(AnimatorCondition& value, const Json& json) {
    if (!json.is_string()) return false;
    // Words are split at spaces: "count > 3" gives the parameter, the test and the value. Without
    // a second word the test stays If, or becomes IfNot after a "!".
    std::istringstream words(json.get<std::string>());
    AnimatorCondition condition;
    std::string test;
    words >> condition.parameter;
    if (words >> test) {
        static const std::pair<std::string_view, AnimatorCondition::Test> tests[] = {
            {">", AnimatorCondition::Greater},
            {"<", AnimatorCondition::Less},
            {"==", AnimatorCondition::Equal},
            {"!=", AnimatorCondition::NotEqual}};
        auto entry = std::ranges::find(tests, test, &std::pair<std::string_view, AnimatorCondition::Test>::first);
        if (entry == std::end(tests) || !(words >> condition.value)) return false;
        condition.test = entry->second;
    } else if (condition.parameter.starts_with('!')) {
        condition.parameter.erase(0, 1);
        condition.test = AnimatorCondition::IfNot;
    }
    value = condition;
    return true;
}

static const Content::ShortForm keyForm(ReadKey);
static const Content::ShortForm trackForm(ReadTrack);
static const Content::ShortForm eventForm(ReadEvent);
static const Content::ShortForm conditionForm(ReadCondition);
