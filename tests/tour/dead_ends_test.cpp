// Has everything its counterpart? A key needs a lock, and a script that waits for a thing needs that thing.

#include <filesystem>
#include <fstream>
#include <regex>

#include "core/objects/hovering.h"
#include "core/objects/sensitive_targets.h"
#include "core/script.h"
#include "engine/scene/content.h"
#include "setting.h"
#include "visit.h"

namespace {

struct TourOfDeadEnds : Visit {
    void SetUp() override { Tour::Open("Town"); }

    static void ExpectCounterpartsOfTags(const std::string& sources);
    static void ExpectThingsWithTheNamesIn(const std::string& sources);

    // All components of this type in the town, and in the templates from which its scripts make things.
    template <class T>
    static std::vector<T*> All() {
        auto components = GameObject::FindAll<T>(Inactive::Include);
        for (auto& name : TemplateNames())
            for (auto* component : Content::Template(name)->AllWithin<T>(Inactive::Include))
                components.push_back(component);
        return components;
    }

    static const std::vector<std::string>& TemplateNames() {
        static const auto names = [] {
            std::vector<std::string> names;
            auto folder = SourceFolder() / "content/templates";
            for (auto& file : std::filesystem::recursive_directory_iterator(folder)) {
                if (file.path().extension() == ".json")
                    names.push_back(std::filesystem::relative(file.path(), folder).replace_extension());
            }
            return names;
        }();
        return names;
    }
};

// Adds the tags in a component's fields, because its script looks for things with these tags.
void CollectTags(const Type* type, const void* owner, std::set<std::string>& tags) {
    auto collect = [&](auto& collect, const ValueType& value, void* at) -> void {
        if (value.kind == Kind::List)
            for (size_t i = 0; i < value.count(at); ++i) collect(collect, *value.element, value.at(at, i));
        if (value.kind != Kind::Record) return;
        if (value.type == &TypeOf<SensitiveType>()) tags.insert(static_cast<SensitiveType*>(at)->name);
        CollectTags(value.type, at, tags);
    };
    for (; type; type = type->base)
        for (auto& field : type->fields) collect(collect, *field.value, const_cast<void*>(field.In(owner)));
}

// Whether only scripts put things into this socket: it is closed, or full from the start.
bool IsFilledByCode(KTSocket* socket) {
    auto colliders = socket->gameObject->GetAll<Collider2D>();
    bool isOpen = std::ranges::any_of(colliders, [](auto* collider) { return collider->Enabled(); });
    return !isOpen || socket->maxAcceptedItems == 0 || socket->Within<KTDraggableObject>(Inactive::Include);
}

// The text of all scripts.
std::string Sources() {
    std::string sources;
    for (auto& file : std::filesystem::recursive_directory_iterator(SourceFolder() / "src")) {
        if (file.path().extension() == ".cpp" || file.path().extension() == ".h") {
            std::ifstream stream(file.path());
            sources.append(std::istreambuf_iterator(stream), {});
        }
    }
    return sources;
}

// Each thing fits somewhere, and each place has a thing that fits. Both have tags, which say what fits.
void TourOfDeadEnds::ExpectCounterpartsOfTags(const std::string& sources) {
    std::set<std::string> tagsOfScripts{"", "Miscs\\TrashCan"};  // every bin takes each thing that can be destroyed
    for (auto* script : All<KTBehaviour>())
        if (!As<KTDraggableObject>(script) && !As<ISensitive>(script))
            CollectTags(&script->GetType(), script, tagsOfScripts);
    auto isUsedByScript = [&](const std::string& tag) {
        auto quoted = std::regex_replace(tag, std::regex(R"(\\)"), R"(\\)");
        return tagsOfScripts.count(tag) || sources.find('"' + quoted + '"') != sources.npos;
    };
    std::map<std::string, std::string> carried, asked;  // by tag: the path of a thing or place that has it
    for (auto* thing : All<KTDraggableObject>()) {
        for (auto& tag : thing->socketTags) carried.emplace(tag.socketTag.name, thing->gameObject->Path());
        for (auto& tag : thing->hoverTags) carried.emplace(tag.hoverTag.name, thing->gameObject->Path());
    }
    std::set<std::string> filled;
    for (auto* socket : All<KTSocket>()) {
        if (IsFilledByCode(socket))
            filled.insert(socket->socketTag.name);
        else
            asked.emplace(socket->socketTag.name, socket->gameObject->Path());
    }
    for (auto* region : All<KTHovering>()) asked.emplace(region->hoverTag.name, region->gameObject->Path());
    for (auto* target : All<KTTaggedSensitiveTarget>()) asked.emplace(target->tagName.name, target->gameObject->Path());
    for (auto& [tag, thing] : carried)
        EXPECT_TRUE(asked.count(tag) || filled.count(tag) || isUsedByScript(tag))
            << "nothing takes " << tag << ", as " << thing << " has it";
    for (auto& [tag, place] : asked)
        EXPECT_TRUE(carried.count(tag) || isUsedByScript(tag))
            << "nothing has " << tag << ", for which " << place << " asks";
    EXPECT_GT(asked.size(), 100u);
}

// Some scripts know a thing by a part of its name.
void TourOfDeadEnds::ExpectThingsWithTheNamesIn(const std::string& sources) {
    std::set<std::string> names;
    for (auto* part : All<Transform>()) names.insert(part->GetName());
    for (auto* alias : All<Alias>()) names.insert(alias->name);
    for (auto* picture : All<SpriteRenderer>())
        if (picture->GetSprite()) names.insert(picture->GetSprite()->GetName());
    // Names that code gives, or that no thing in this town has yet.
    std::set<std::string> elsewhere{"(Preview)", "transparent", "scuba",   "windowleft",
                                    "Paper bag", "Milk_0",      "accesory"};
    std::regex question(R"re(NameContains\([^;]*?, "([^"]+)"(, Letters::AnyCase)?\))re");
    int questions = 0;
    for (std::sregex_iterator match(sources.begin(), sources.end(), question), end; match != end;
         ++match, ++questions) {
        std::string part = (*match)[1];
        if (elsewhere.count(part)) continue;
        auto flags = (*match)[2].matched ? std::regex::icase : std::regex::ECMAScript;
        std::regex wanted(std::regex_replace(part, std::regex(R"([()])"), R"(\$&)"), flags);
        EXPECT_TRUE(std::ranges::any_of(names, [&](auto& name) { return std::regex_search(name, wanted); }))
            << "nothing is called " << part << ", for which a script looks";
    }
    EXPECT_GT(questions, 50);
}

TEST_F(TourOfDeadEnds, WhatIsAskedForIsThere) {
    std::string sources = Sources();
    ExpectCounterpartsOfTags(sources);
    ExpectThingsWithTheNamesIn(sources);
}

}  // namespace
