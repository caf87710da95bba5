// Is everything that was made also used in a room, and found by a child? These tests read files, without any play.

#include <gtest/gtest.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <regex>

#include "core/objects/tags.h"
#include "engine/object/unused_fields.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "setting.h"

namespace fs = std::filesystem;
using Json = nlohmann::ordered_json;

namespace {

std::string Text(const fs::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator(stream), {}};
}

Json Parse(const std::string& content) {
    constexpr bool kThrows = true, kAllowsComments = true;
    return Json::parse(content, nullptr, kThrows, kAllowsComments);
}

template <class F>
void EachFile(const fs::path& folder, const char* ending, F&& visit) {
    for (auto& file : fs::recursive_directory_iterator(folder))
        if (file.path().extension() == ending) visit(file.path(), Text(file));
}

// The class of what the field holds, or of the elements of its list; null if these are plain values.
const Type* HeldType(const Field& field) {
    return field.value->kind == Kind::List ? field.value->element->type : field.value->type;
}

// Adds the classes that a piece of content uses: components by their names, assets by their "type" or by the field that
// holds them. owner: the class whose fields json gives; null for an object.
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
        if (!owner && key == "below") {  // its keys are names of children, which may be the same as those of classes
            for (auto& child : value) Collect(child, nullptr, placed);
            continue;
        }
        if (!owner && Type::Find(key)) {
            placed.insert(key);
            Collect(value, Type::Find(key), placed);
            continue;
        }
        auto* field = owner ? owner->FindField(key) : nullptr;
        Collect(value, field ? HeldType(*field) : nullptr, placed);
    }
}

// Adds the templates that a text names in quotes, and the templates that these name.
void Follow(const std::string& text, std::map<std::string, std::string>& templates) {
    static const std::regex quoted(R"re("(?:template:)?([\w/]+)[:"])re");
    for (std::sregex_iterator name(text.begin(), text.end(), quoted), end; name != end; ++name) {
        for (auto& path : {(*name)[1].str(), "wear/" + (*name)[1].str()}) {
            auto file = SourceFolder() / "content/templates" / (path + ".json");
            if (templates.count(path) || !fs::exists(file)) continue;
            Follow(templates[path] = Text(file), templates);
        }
    }
}

// Content uses every class that it can use, because people see the class at work there, and copy the example.
TEST(Places, EveryClassHasOne) {
    std::set<std::string> placed;
    std::map<std::string, std::string> templates;  // all templates that rooms use, directly or through others
    auto collect = [&](const std::string& text, const Type* type) { Collect(Parse(text), type, placed); };
    for (auto* folder : {"scenes", "data"})
        EachFile(SourceFolder() / "content" / folder, ".json", [&](auto&, const std::string& text) {
            collect(text, folder == std::string("data") ? &TypeOf<Asset>() : nullptr);
            Follow(text, templates);
        });
    EachFile(SourceFolder() / "src", ".cpp", [&](auto&, const std::string& text) { Follow(text, templates); });
    for (auto& [name, text] : templates) collect(text, nullptr);
    std::vector<const Type*> classes;
    std::set<std::string> needless;
    for (auto* type : Type::All()) {
        bool isUsable = type->make && (type->Is(TypeOf<Component>()) || type->Is(TypeOf<Asset>()));
        if (!isUsable || !type->source.starts_with("src/")) continue;  // the tests have classes of their own
        classes.push_back(type);
        for (auto* base = type->base; base; base = base->base) needless.insert(base->name);  // derived ones suffice
        for (auto* companion : type->neededComponents) needless.insert(companion->name);     // is added by itself
    }
    EXPECT_GT(classes.size(), 150u);
    for (auto* type : classes) {
        bool isPlaced = placed.count(type->name);
        bool isMarked = *type->whyNotInContent;
        EXPECT_TRUE(isPlaced || isMarked || needless.count(type->name))
            << type->source << ": " << type->name << " stands in no room. Put it where it can be seen at work: "
            << "in a room, or, if it belongs to the engine, in scenes/Workshop.json. Where that makes no sense, let "
            << "DESCRIBE say why: .NotInContent(\"code makes it\")";
        EXPECT_FALSE(isPlaced && isMarked)
            << type->source << ": " << type->name << " is placed now: take the mark away";
    }
}

// Children find a room by the card of its place, and its doors lead to the street from which they came.
TEST(Places, EveryRoomHasACardAndItsOwnStreet) {
    std::set<std::string> streets{"Avenue", "Promenade", "Village"};
    std::multiset<std::string> cards{"Start", "GPS"};
    EachFile(SourceFolder() / "content/data/places", ".json", [&](const fs::path& file, const std::string& text) {
        auto place = Parse(text);
        auto itsStreet = place.value("street", "Avenue");
        EXPECT_TRUE(itsStreet.empty() || streets.contains(itsStreet)) << file << ": " << itsStreet;
        for (auto& entry : place["rooms"]) {
            std::string room = entry["room"];
            cards.insert(room);
            if (file.stem() == "streets") continue;  // streets lead to each other
            auto content = Text(SourceFolder() / "content/scenes/rooms" / (room + ".json"));
            for (auto& street : streets) {
                bool leadsThere = content.find("\"to\": \"" + street + '"') != content.npos;
                EXPECT_FALSE(leadsThere && street != itsStreet) << "from " << room;
                bool isFirst = entry == place["rooms"][0] && street == itsStreet;
                EXPECT_TRUE(leadsThere || !isFirst) << "nothing leads out of " << room << " to the " << street;
            }
        }
    });
    for (auto& room : Content::NamesIn("scenes/rooms", ".json")) {
        EXPECT_EQ(cards.count(room), 1u) << room
                                         << " belongs into the list of rooms of one file in content/data/places";
    }
}

// The kept fields lie behind the object, where a derived class would have its own fields.
TEST(Places, NothingIsDerivedFromAClassThatKeepsFields) {
    EXPECT_FALSE(TypesWithUnusedFields().empty());
    for (auto* type : Type::All()) {
        for (auto* keeping : TypesWithUnusedFields())
            EXPECT_FALSE(type != keeping && type->Is(*keeping)) << type->name << " is derived from " << keeping->name;
    }
}

// Content knows classes only by name. If two had the same name, content would get either of them.
TEST(Places, NoTwoClassesShareAName) {
    for (auto* type : Type::All())
        EXPECT_FALSE(type->namesake) << type->source << " and " << type->namesake->source << ": both are called "
                                     << type->name;
}

// Nothing else shows these mistakes. The log must tell them, because the tour looks for errors there.
TEST(Places, MisspeltTagsAndSaversThatShareANumberAreReported) {
    LogCapture log;
    Content::Build(R"([{"name": "Shelf", "active": false, "KTSocket": {"socketTag": "Home\\Plaet"}},
        {"name": "Door", "TransformSaver": {}, "ChildrensActiveSaver": {}}, {"name": "Twin", "TransformSaver": {}}])");
    EXPECT_TRUE(log.Has("Shelf.KTSocket.socketTag: data/tags lists no Home\\Plaet; did you mean Home\\Plate?"));
    EXPECT_EQ(log.Count(LogLevel::Error), 1) << log.All();
    Content::Build(R"({"name": "Twin", "TransformSaver": {}})");
    EXPECT_TRUE(log.Has("TransformSaver on Twin and TransformSaver on Twin")) << log.All();
}

TEST(Places, MisspeltRoomsPicturesAndSoundsAreReportedWithTheirPlace) {
    LogCapture log;
    Content::Build(R"({"name": "Hall", "children": [{"use": "Arrow", "name": "Door", "picture": "hall/dor",
        "to": "Kichen", "KTRoomNavigator": {"pointerDownSound": "dooor"}}]})");
    Frame::Advance();
    for (auto* line : {"Hall/Door leads nowhere: there is no room Kichen; did you mean Kitchen?",
                       "Hall/Door.sprite: there is no picture hall/dor; did you mean hall/door?",
                       "Hall/Door.KTRoomNavigator.pointerDownSound: there is no sound dooor; did you mean door?"})
        EXPECT_TRUE(log.Has(line)) << line << "\n" << log.All();
}

// Tags in content are checked when it is read. Tags in the C++ code are checked only here.
TEST(Places, ScriptsNameOnlyTagsThatAreListed) {
    auto tags = KTTagsDefinitions::AllTags();
    std::set<std::string> listed(tags.begin(), tags.end());
    EXPECT_EQ(listed.size(), tags.size()) << "one is listed twice";
    EXPECT_TRUE(listed.count("Default\\CharGloveLeft") && listed.count("DefaultHover\\CharMouth"));
    EachFile(SourceFolder() / "src", ".cpp", [&](const fs::path& file, const std::string& text) {
        std::string between = R"(\\)";
        for (size_t backslashes = text.find(between); backslashes != text.npos;
             backslashes = text.find(between, backslashes + 2)) {
            size_t from = text.rfind('"', backslashes) + 1;
            size_t to = text.find('"', backslashes);
            auto name =
                text.substr(from, backslashes - from) + "\\" + text.substr(backslashes + 2, to - backslashes - 2);
            if (name.ends_with('\\') || name.find_first_of("\n;%'") != name.npos) continue;  // not a tag
            EXPECT_TRUE(listed.count(name))
                << file.string() << ": data/tags lists no " << name << DidYouMean(name, tags);
        }
    });
}

}  // namespace
