#include <gtest/gtest.h>

#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/scene/content.h"

namespace fs = std::filesystem;
using Json = nlohmann::ordered_json;

namespace {

// Classes that needn't stand in content, by the reason.
const std::vector<std::pair<const char*, std::set<std::string>>> kElsewhere = {
    {"a file of its own, which is used by its name", {"AudioClip", "Font", "Shader", "Sprite"}},
    {"code makes it", {"ApplicationEvents", "KTAudioController", "KTELimitSocketInteractionToOne", "KTEVisibility", "RenderTexture"}},
    {"only kept, for rooms that others saved",
     {"AudioMixerGroup", "StateMachineCanvasRaycastFilterProxy", "StateMachineGUI", "StateMachineGlobals",
      "StateMachineOnGUI", "StateMachinePrefs", "StateMachineProxyBase", "StateMachineUiFloatValueChangedEvent",
      "TweenFSMEvents"}},
    {"the defaults do, until somebody wants others", {"RuntimeShaderUtilities"}},
    {"those who work with it are still to come",
     {"AnimatorStateBehaviour", "CirclesBoard", "KTECharacterMannequin", "KTEDataHolder", "KTEGloves",
      "KTEHat", "KTELegCast", "KTEMannequin", "KTEMask", "KTEShoes", "KTEShoesPositionHandler", "KTEWig", "KTOffset"}},
};

std::string Text(const fs::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator(stream), {}};
}

template <class F>
void EachFile(const fs::path& folder, const char* ending, F&& visit) {
    for (auto& file : fs::recursive_directory_iterator(folder))
        if (file.path().extension() == ending) visit(Text(file));
}

// The classes that stand in a piece of content: components by their names, assets by their "type" or by the field into
// which they are written. owner: whose fields json gives; null for an object.
void Collect(const Json& json, const Type* owner, std::set<std::string>& placed) {
    if (json.is_array())
        for (auto& element : json) Collect(element, owner, placed);
    if (!json.is_object()) return;
    if (owner && owner->Is(TypeOf<Asset>())) {
        auto named = json.find("type");
        auto* type = named != json.end() && named->is_string() ? Type::Find(named->get<std::string>()) : nullptr;
        if (type) owner = type;
        placed.insert(owner->name);
    }
    for (auto& [key, value] : json.items()) {
        if (!owner && Type::Find(key)) {
            placed.insert(key);
            Collect(value, Type::Find(key), placed);
            continue;
        }
        auto* field = owner ? owner->FindField(key) : nullptr;
        auto* held = field && field->value->kind == Kind::List ? field->value->element : field ? field->value : nullptr;
        Collect(value, held ? held->type : nullptr, placed);
    }
}

// The tests have classes, too; so those of the town are looked up in its sources.
std::vector<const Type*> ClassesOfTown(const fs::path& sources) {
    std::vector<const Type*> classes;
    EachFile(sources, ".cpp", [&](const std::string& text) {
        const std::string mark = "\nDESCRIBE(";
        for (size_t at = text.find(mark); at != text.npos; at = text.find(mark, at)) {
            at += mark.size();
            auto* type = Type::Find(text.substr(at, text.find_first_of(",)", at) - at));
            if (type && type->make && (type->Is(TypeOf<Component>()) || type->Is(TypeOf<Asset>())))
                classes.push_back(type);
        }
    });
    return classes;
}

// Every class that content can use is used somewhere: there it is seen at work, and there it is copied from.
TEST(Places, EveryClassHasOne) {
    const fs::path content = fs::canonical(Content::Find("layers.json")).parent_path();
    std::set<std::string> placed;
    for (auto* folder : {"scenes", "templates", "data"}) {
        auto* type = folder == std::string("data") ? &TypeOf<Asset>() : nullptr;
        EachFile(content / folder, ".json",
                 [&](const std::string& text) { Collect(Json::parse(text, nullptr, true, true), type, placed); });
    }
    auto classes = ClassesOfTown(content.parent_path() / "src");
    EXPECT_GT(classes.size(), 150u) << "the sources weren't found";

    std::set<std::string> needless;
    for (auto* type : classes) {
        for (auto* base = type->base; base; base = base->base) needless.insert(base->name);  // others stand for it
        for (auto* companion : type->needs) needless.insert(companion->name);                // comes by itself
    }
    for (auto& [reason, names] : kElsewhere)
        for (auto& name : names) {
            EXPECT_TRUE(Type::Find(name)) << "there is no " << name << " any more: take it out of the list above";
            EXPECT_FALSE(placed.count(name)) << name << " stands in content now: take it out of the list above";
            needless.insert(name);
        }
    for (auto* type : classes)
        EXPECT_TRUE(placed.count(type->name) || needless.count(type->name))
            << type->name << " stands nowhere in content/. Put it where it can be seen at work: in a room, or, if it "
            << "belongs to the engine, in scenes/Workshop.json";
}

}  // namespace
