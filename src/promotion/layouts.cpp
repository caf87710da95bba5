/*
 * Checks a layout's JSON against lists of permitted keys and limits, then turns it into a record
 * that extends a view's template. The check walks the tree of parts recursively and stops at the
 * first thing it doesn't know. ApplyTo relies on that check having passed: it parses without a
 * fallback and takes the types of the inner values for granted.
 */
#include "promotion/layouts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

using Json = nlohmann::ordered_json;

namespace {

constexpr size_t kMostBytes = 32 << 10, kMostParts = 40, kMostLetters = 200;
constexpr int kDeepest = 3;
constexpr double kLargest = 400, kLargestFont = 100;  // in units, so that nothing covers the screen

// Whatever is missing here makes the whole layout invalid. raycastTarget and richText are left
// out, so a layout can't set them itself and IgnoreFingers has the last word on both.
const std::map<std::string, std::set<std::string>> kShown = {
    {"RectTransform", {"anchor", "pivot", "sizeDelta"}},
    {"Image", {"sprite", "color", "type", "preserveAspect"}},
    {"Text", {"text", "color", "fontData"}},
    {"HorizontalLayoutGroup", {"spacing", "childAlignment", "padding"}},
    {"VerticalLayoutGroup", {"spacing", "childAlignment", "padding"}},
    {"GridLayoutGroup", {"spacing", "childAlignment", "padding", "cellSize"}},
    {"LayoutElement", {"preferredWidth", "preferredHeight"}},
};
const std::set<std::string> kFont = {"fontSize", "fontStyle", "alignment", "bestFit", "minSize", "maxSize"},
                            kSides = {"left", "right", "top", "bottom"};

bool IsNumber(const Json& value, double most) {
    return value.is_number() && std::abs(value.get<double>()) <= most;  // false also for NaN
}

// A name or colour in content. Its letters can't refer to an object, or lead out of a folder.
bool IsWord(const Json& value) {
    if (!value.is_string()) return false;
    auto& text = value.get_ref<const std::string&>();
    auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '_' || letter == '/'; };
    // A '#' is accepted only as the first letter and only without slashes: "#ff8800" passes, "a#b"
    // and "#a/b" don't. Dots are refused everywhere, and an empty string passes.
    bool isColour = text.starts_with('#') && text.find('/') == text.npos;
    return text.size() < kMostLetters && !text.starts_with('/') &&
           std::all_of(text.begin() + isColour, text.end(), isPlain);
}

bool IsPlain(const Json& value, double most) {
    auto isNumber = [=](auto& number) { return IsNumber(number, most); };
    // A list holds up to four numbers, such as a position [0, 10]; nested lists are refused.
    bool isList = value.is_array() && value.size() <= 4 && std::ranges::all_of(value, isNumber);
    return value.is_boolean() || isNumber(value) || isList || IsWord(value);
}

bool IsRecord(const Json& value, const std::set<std::string>& names, double most) {
    if (!value.is_object()) return false;
    for (auto& [name, field] : value.items())
        if (!names.count(name) || !IsPlain(field, most)) return false;
    return true;
}

bool IsValidField(const std::string& name, const Json& field) {
    if (name == "fontData") return IsRecord(field, kFont, kLargestFont);
    if (name == "padding") return IsRecord(field, kSides, kLargest);
    // Shown text may have spaces and punctuation, which IsWord would refuse. A string that is too
    // long falls through to IsPlain and fails there, as IsWord has the same limit.
    if (name == "text" && field.is_string() && field.get_ref<const std::string&>().size() < kMostLetters) return true;
    return IsPlain(field, kLargest);
}

bool IsValidComponent(const std::string& component, const Json& value) {
    auto shown = kShown.find(component);
    if (shown == kShown.end() || !value.is_object()) return false;
    for (auto& [name, field] : value.items())
        if (!shown->second.count(name) || !IsValidField(name, field)) return false;
    return true;
}

// Checks one setting of a part, or a component with all of its settings. IsValidPart checks the parts in it.
bool IsValidSetting(const std::string& key, const Json& value, int depth) {
    if (key == "at") return IsPlain(value, kLargest);
    if (key == "turn") return IsNumber(value, 360);
    if (key == "active") return value.is_boolean();
    if (key == "name") return IsWord(value);
    // Only the root may reach into the template's parts, so ApplyTo needs to look for "below" at
    // the top alone.
    if (key == "below") return depth == 0 && value.is_object();
    if (key == "children") return value.is_array();
    return IsValidComponent(key, value);
}

// Checks a part and all parts in it. "below" has the template's parts by name, "children" is a list of new parts.
bool IsValidPart(const Json& part, int depth, size_t& count) {
    // The count is shared by the whole recursion and includes the root, so a root with 39 parts
    // passes and one more fails. The root has depth 0, which allows three levels below it.
    if (!part.is_object() || depth > kDeepest || ++count > kMostParts) return false;
    for (auto& [key, value] : part.items()) {
        if (!IsValidSetting(key, value, depth)) return false;
        if (key != "below" && key != "children") continue;
        // Iterating over a JSON object yields its values, so this loop serves the named parts of
        // "below" as well as the list in "children".
        for (auto& innerPart : value)
            if (!IsValidPart(innerPart, depth + 1, count)) return false;
    }
    return true;
}

void IgnoreFingers(Json& part);

void IgnoreFingersInChildren(Json& part) {
    if (part.contains("children"))
        for (auto& child : part["children"]) IgnoreFingers(child);
}

void IgnoreFingers(Json& part) {
    for (auto* seen : {"Image", "Text"})
        if (part.contains(seen)) part[seen]["raycastTarget"] = false;
    // The brackets create fontData when the layout has none, so richText is switched off in either
    // case.
    if (part.contains("Text")) part["Text"]["fontData"]["richText"] = false;
    IgnoreFingersInChildren(part);
}

}  // namespace

bool Layout::IsValid(const std::string& text) {
    size_t count = 0;
    // The size is checked before parsing. Broken JSON gives a discarded value instead of an
    // exception, and IsValidPart refuses it because it isn't an object.
    return text.size() <= kMostBytes && IsValidPart(Json::parse(text, nullptr, false), 0, count);
}

std::string Layout::ApplyTo(const std::string& view, const std::string& text) {
    auto layout = Json::parse(text);
    for (auto* place : {"at", "turn", "active", "name"}) layout.erase(place);  // the town decides about these
    // The root and the parts directly in "below" belong to the template and keep their reaction to
    // touch; only the new parts under them lose it.
    IgnoreFingersInChildren(layout);
    if (layout.contains("below"))
        for (auto& part : layout["below"]) IgnoreFingersInChildren(part);
    layout["use"] = view;
    return layout.dump();
}
