#include "core/objects/tags.h"

#include <nlohmann/json.hpp>

#include "engine/scene/content.h"

DESCRIBE(KTTagsDefinitions, categories)
.NotSaved();
DESCRIBE(KTTagsDefinitions::TagCategory, editable, name, socketTypes, type);
DESCRIBE(KTTagsDefinitions::SensitiveType, name);
DESCRIBE(KTSocketTag, socketTag, offset, rotate, flipping, onlyDetectHover, enterClip);
DESCRIBE(KTHoverTag, hoverTag);

// In content the name alone will do, also for a tag without settings.
using Json = nlohmann::ordered_json;
static const bool shortForms =
    (Content::SetShortForm(
         TypeOf<SensitiveType>(),
         [](void* type, const Json& json) { return Content::Read(static_cast<SensitiveType*>(type)->name, json); }),
     Content::SetShortForm(TypeOf<KTSocketTag>(),
                           [](void* tag, const Json& json) {
                               return json.is_string() &&
                                      Content::Read(static_cast<KTSocketTag*>(tag)->socketTag, json);
                           }),
     true);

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
