/*
 * Builds the list of full tag names and checks tags against it as content is read. AllTags joins
 * the built-in categories with those of each place's asset. ReadTag keeps that list in a set and
 * reports a name that is not in it, yet still accepts the name. The enum constructors and
 * UpdateDefault must spell the built-in categories alike, because tags are compared as whole
 * strings.
 */
#include "core/objects/tags.h"

#include <nlohmann/json.hpp>
#include <set>

#include "engine/object/scoped_bool.h"
#include "engine/scene/content.h"

DESCRIBE(KTTagsDefinitions, categories).NotSaved();
DESCRIBE(KTTagsDefinitions::TagCategory, editable, name, socketTypes, type);
DESCRIBE(KTTagsDefinitions::SensitiveType, name);
DESCRIBE(KTSocketTag, socketTag, offset, rotate, flipping, onlyDetectHover, enterClip);
DESCRIBE(KTHoverTag, hoverTag);

// True while AllTags runs. The definitions hold SensitiveType values too, and checking these would
// call AllTags again without end. Their names also lack the category, so none would match.
static bool isDefiningTags = false;

List<std::string> KTTagsDefinitions::AllTags() {
    ScopedBool defining(isDefiningTags, true);
    List<std::string> tags;
    auto add = [&](const KTTagsDefinitions& definitions) {
        for (auto& category : definitions.categories)
            for (auto& type : category.socketTypes) tags.push_back(category.name + "\\" + type.name);
    };
    // Starts without categories, so UpdateDefault adds both built-in ones.
    KTTagsDefinitions builtIn;
    builtIn.UpdateDefault();
    add(builtIn);
    for (auto& place : Content::NamesIn("data/tags", ".json"))
        if (auto definitions = Assets::Load<KTTagsDefinitions>("tags/" + place)) add(*definitions);
    return tags;
}

// Reports a misspelt tag. Otherwise nobody would know why it fits nothing.
static bool ReadTag(SensitiveType& type, const nlohmann::ordered_json& json) {
    if (!json.is_string()) return false;
    auto& name = type.name = json.get<std::string>();
    static std::set<std::string> knownTags;
    // An empty name means no tag and passes unchecked.
    if (isDefiningTags || name.empty() || knownTags.contains(name)) return true;
    // Only a name not yet in the set gets here, so the definitions are read again and a tag added
    // since then is found.
    auto tags = KTTagsDefinitions::AllTags();
    knownTags = {tags.begin(), tags.end()};
    if (knownTags.contains(name)) return true;
    Content::Report("data/tags lists no " + name + DidYouMean(name, tags));
    return true;
}

// Content may give the tag alone for the whole entry: "socketTags": ["Home\\Plate"].
template <class T, auto tag>
static bool ReadEntry(T& entry, const nlohmann::ordered_json& json) {
    return json.is_string() && Content::Read(entry.*tag, json);
}
static const Content::ShortForm tagForm(ReadTag);
static const Content::ShortForm socketTagForm(ReadEntry<KTSocketTag, &KTSocketTag::socketTag>);
static const Content::ShortForm hoverTagForm(ReadEntry<KTHoverTag, &KTHoverTag::hoverTag>);

// CharHat becomes "Default\CharHat", the same string that AllTags makes from the built-in
// category.
SensitiveType::SensitiveType(DefaultSocketTags type) : name("Default\\" + std::string(NameOf(type))) {}
SensitiveType::SensitiveType(DefaultHoverTags type) : name("DefaultHover\\" + std::string(NameOf(type))) {}

bool SensitiveType::IsForPeople() const {
    using Tag = DefaultSocketTags;
    return IsEqual(Tag::CharSitArea) || IsEqual(Tag::CharStandArea) || IsEqual(Tag::CharSleepAreaLeft) ||
           IsEqual(Tag::CharSleepAreaRight);
}

template <class Tags>
static KTTagsDefinitions::TagCategory BuiltIn(const char* name, KTTagsDefinitions::TagCategory::Type type) {
    KTTagsDefinitions::TagCategory category{false, name, {}, type};
    // The type's name stays without its category here, since AllTags puts that in front.
    for (auto& [tag, number] : EnumNames<Tags>::All()) category.socketTypes.emplace_back(std::string(tag));
    return category;
}

void KTTagsDefinitions::UpdateDefault() {
    auto has = [&](std::string_view name) {
        return std::ranges::any_of(categories, [&](auto& category) { return category.name == name; });
    };
    if (has("Default")) return;
    categories.push_back(BuiltIn<DefaultSocketTags>("Default", TagCategory::Type::Socket));
    if (!has("DefaultHover")) categories.push_back(BuiltIn<DefaultHoverTags>("DefaultHover", TagCategory::Type::Hover));
}
