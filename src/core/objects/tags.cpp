#include "core/objects/tags.h"

#include <nlohmann/json.hpp>

#include "engine/scene/content.h"

DESCRIBE(KTTagsDefinitions, categories)
.NotSaved();
DESCRIBE(KTTagsDefinitions::TagCategory, editable, name, socketTypes, type);
DESCRIBE(KTTagsDefinitions::SensitiveType, name);
DESCRIBE(KTSocketTag, socketTag, offset, rotate, flipping, onlyDetectHover, enterClip);
DESCRIBE(KTHoverTag, hoverTag);

// Content may give the type alone for the whole entry: "socketTags": ["Kitchen\\Cup"].
template <class T, auto type>
static bool ReadType(void* entry, const nlohmann::ordered_json& json) {
    if (json.is_string()) static_cast<T*>(entry)->*type = json.get<std::string>();
    return json.is_string();
}
static const bool shortForms =
    (Content::SetShortForm(TypeOf<SensitiveType>(), ReadType<SensitiveType, &SensitiveType::name>),
     Content::SetShortForm(TypeOf<KTSocketTag>(), ReadType<KTSocketTag, &KTSocketTag::socketTag>),
     Content::SetShortForm(TypeOf<KTHoverTag>(), ReadType<KTHoverTag, &KTHoverTag::hoverTag>), true);

SensitiveType::SensitiveType(DefaultSocketTags type) : name("Default\\" + std::string(NameOf(type))) {}
SensitiveType::SensitiveType(DefaultHoverTags type) : name("DefaultHover\\" + std::string(NameOf(type))) {}

template <class Tags>
static KTTagsDefinitions::TagCategory BuiltIn(const char* name, KTTagsDefinitions::TagCategory::Type type) {
    KTTagsDefinitions::TagCategory category{false, name, {}, type};
    for (auto& [tag, number] : EnumNames<Tags>::All()) category.socketTypes.emplace_back(std::string(tag));
    return category;
}

void KTTagsDefinitions::UpdateDefault() {
    auto has = [&](std::string_view name) {
        return std::any_of(categories.begin(), categories.end(), [&](auto& category) { return category.name == name; });
    };
    if (has("Default")) return;
    categories.push_back(BuiltIn<DefaultSocketTags>("Default", TagCategory::Type::Socket));
    if (!has("DefaultHover")) categories.push_back(BuiltIn<DefaultHoverTags>("DefaultHover", TagCategory::Type::Hover));
}
