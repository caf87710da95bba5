#include "engine/scene/content.h"

#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/scene/layers.h"
#include "engine/scene/lifecycle.h"
#include "engine/scene/scene.h"

using Json = nlohmann::ordered_json;
namespace fs = std::filesystem;

// ------------------------------------------------------------------------------------------------------ the files

namespace {

std::vector<fs::path>& Roots() {
    static std::vector<fs::path> roots = [] {
        std::vector<fs::path> found;
        if (auto* folder = std::getenv("TOWN_CONTENT")) found.emplace_back(folder);
        std::error_code error;
        auto program = fs::read_symlink("/proc/self/exe", error).parent_path();
        for (auto start : {program, fs::current_path(error)})
            for (auto folder = start; !folder.empty(); folder = folder.parent_path()) {
                if (fs::is_directory(folder / "content", error)) found.push_back(folder / "content");
                if (folder == folder.parent_path()) break;
            }
        return found;
    }();
    return roots;
}

std::string ReadAll(const fs::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

std::map<const Type*, Content::ShortForm>& ShortForms() {
    static std::map<const Type*, Content::ShortForm> forms;
    return forms;
}

}  // namespace

fs::path Content::Find(const std::string& file) {
    std::error_code error;
    for (auto& root : Roots())
        if (fs::exists(root / file, error)) return root / file;
    return {};
}

std::vector<std::string> Content::List(const std::string& folder, std::string_view ending) {
    std::vector<std::string> names;
    std::error_code error;
    for (auto& root : Roots())
        for (auto& entry : fs::recursive_directory_iterator(root / folder, error)) {
            auto name = entry.path().lexically_relative(root / folder).string();
            if (name.ends_with(ending)) names.push_back(name.substr(0, name.size() - ending.size()));
        }
    std::sort(names.begin(), names.end());
    names.erase(std::unique(names.begin(), names.end()), names.end());
    return names;
}

void Content::AddRoot(fs::path folder) { Roots().insert(Roots().begin(), std::move(folder)); }
void Content::SetShortForm(const Type& record, ShortForm form) { ShortForms()[&record] = form; }

// ---------------------------------------------------------------------------------------------- values and objects

struct ContentReader::Work {
    std::string file;
    Json json;
    std::vector<GameObject*> tops;
    std::vector<Object*> touched;                   // whose fields were set
    std::vector<Ref<Object>> assets;                // that stand inside this file
    std::map<std::string, GameObject*, std::less<>> byId;  // "id": "lamp", referred to as "#lamp"
    struct Link {
        void* ref;
        const ValueType* type;
        std::string target, place;
        GameObject* from;
    };
    std::vector<Link> links;
    int next = 0;

    // Where a short form is being read.
    struct Reading {
        Work* work;
        std::string place;
        GameObject* from;
    };
    static inline Reading reading;

    void Report(const std::string& place, const std::string& what) const { LogError(file + ", " + place + ": " + what); }
    static std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names) {
        auto nearest = NearestName(wrong, names);
        return nearest.empty() ? "" : "; did you mean " + nearest + "?";
    }

    // ------------------------------------------------------------------------------------------------- values

    static bool Numbers(const Json& json, float* to, size_t least, size_t most) {
        if (!json.is_array() || json.size() < least || json.size() > most) return false;
        for (size_t i = 0; i < json.size(); ++i) {
            if (!json[i].is_number()) return false;
            to[i] = json[i].get<float>();
        }
        return true;
    }

    static bool ReadColor(const Json& json, Color& color) {
        float c[4] = {0, 0, 0, 1};
        if (Numbers(json, c, 3, 4)) return color = {c[0], c[1], c[2], c[3]}, true;
        auto* text = json.get_ptr<const std::string*>();
        if (!text || (text->size() != 7 && text->size() != 9) || (*text)[0] != '#' ||
            text->find_first_not_of("0123456789abcdefABCDEF", 1) != text->npos)
            return false;
        auto part = [&](size_t i) { return i < text->size() ? float(std::stoi(text->substr(i, 2), nullptr, 16)) / 255 : 1.f; };
        return color = {part(1), part(3), part(5), part(7)}, true;
    }

    template <class T>
    static bool Number(const Json& json, void* value) {
        if (!json.is_number()) return false;
        if constexpr (std::is_integral_v<T>) {
            if (!json.is_number_integer()) return false;
            auto number = json.get<int64_t>();
            if (!std::in_range<T>(number) && !(sizeof(T) == 8)) return false;
        }
        *static_cast<T*>(value) = json.get<T>();
        return true;
    }

    bool Read(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from) {
        switch (type.kind) {
            case Kind::Bool: return json.is_boolean() && (*static_cast<bool*>(value) = json.get<bool>(), true);
            case Kind::Byte: return Number<uint8_t>(json, value);
            case Kind::SByte: return Number<int8_t>(json, value);
            case Kind::Int16: return Number<int16_t>(json, value);
            case Kind::Char:
            case Kind::UInt16: return Number<uint16_t>(json, value);
            case Kind::Int32: return Number<int32_t>(json, value);
            case Kind::UInt32: return Number<uint32_t>(json, value);
            case Kind::Int64: return Number<int64_t>(json, value);
            case Kind::UInt64: return Number<uint64_t>(json, value);
            case Kind::Single: return Number<float>(json, value);
            case Kind::Double: return Number<double>(json, value);
            case Kind::String: return json.is_string() && (*static_cast<std::string*>(value) = json.get<std::string>(), true);
            case Kind::Enum: return ReadEnum(value, type, json, place, from);
            case Kind::Vector2: return Numbers(json, static_cast<float*>(value), 2, 2);
            case Kind::Vector3: return Numbers(json, static_cast<float*>(value), 2, 3);
            case Kind::Vector4:
            case Kind::Rect: return Numbers(json, static_cast<float*>(value), 4, 4);
            case Kind::Bounds: return Numbers(json, static_cast<float*>(value), 6, 6);
            case Kind::Quaternion: {
                float euler[3] = {};
                if (json.is_number()) euler[2] = json.get<float>();
                else if (!Numbers(json, euler, 3, 3)) return false;
                *static_cast<Quaternion*>(value) = Quaternion::FromEuler({euler[0], euler[1], euler[2]});
                return true;
            }
            case Kind::Color: return ReadColor(json, *static_cast<Color*>(value));
            case Kind::Color32: {
                Color color;
                return ReadColor(json, color) && (*static_cast<Color32*>(value) = color, true);
            }
            case Kind::Vector2Int:
            case Kind::Vector3Int: {
                size_t count = type.kind == Kind::Vector2Int ? 2 : 3;
                if (!json.is_array() || json.size() != count) return false;
                for (size_t i = 0; i < count; ++i)
                    if (!Number<int32_t>(json[i], static_cast<int32_t*>(value) + i)) return false;
                return true;
            }
            case Kind::LayerMask: return ReadMask(*static_cast<LayerMask*>(value), json, place);
            case Kind::Reference:
                if (json.is_null()) return type.set(value, nullptr);
                if (json.is_object()) return ReadOwnAsset(value, type, json, place, from);
                if (!json.is_string()) return false;
                links.push_back({value, &type, json.get<std::string>(), place, from});
                return true;
            case Kind::Record: {
                auto form = ShortForms().find(type.type);
                if (form != ShortForms().end()) {
                    auto outer = std::exchange(reading, {this, place, from});
                    bool read = form->second(value, json);
                    reading = outer;
                    if (read) return true;
                }
                return json.is_object() && (ReadFields(value, *type.type, json, place, from), true);
            }
            case Kind::List:
                if (!json.is_array()) return false;
                type.resize(value, 0);  // nothing stays of what a template had there
                type.resize(value, json.size());
                for (size_t i = 0; i < json.size(); ++i) {
                    auto here = place + "[" + std::to_string(i) + "]";
                    if (!Read(type.at(value, i), *type.element, json[i], here, from)) Wrong(here, *type.element, json[i]);
                }
                return true;
            case Kind::Opaque: return false;
        }
        return false;
    }

    void Wrong(const std::string& place, const ValueType& type, const Json& json) const {
        Report(place, "wants " + (type.keyName.empty() ? "nothing from content" : "a value of type " + type.keyName) + ", not " + json.dump().substr(0, 60));
    }

    // An asset that stands right in the field, for this place alone.
    bool ReadOwnAsset(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from) {
        auto name = json.contains("type") && json["type"].is_string() ? json["type"].get<std::string>() : type.type->name;
        auto* found = Type::Find(name);
        if (!found || !found->make || !found->Is(*type.type) || !found->Is(TypeOf<Asset>())) {
            auto nearest = Type::Nearest(name);
            Report(place, name + " is no " + type.type->name + " that can be made" + (nearest.empty() ? "" : "; did you mean " + nearest + "?"));
            return true;
        }
        assets.push_back(detail::Counted(found->make()));
        type.set(value, assets.back());
        Json fields = json;
        fields.erase("type");
        ReadFields(assets.back(), *found, fields, place, from);
        return true;
    }

    bool ReadEnum(void* value, const ValueType& type, const Json& json, const std::string& place, GameObject* from) {
        if (!json.is_string() || !type.enumValues) return Read(value, *type.element, json, place, from);
        std::vector<std::string> names;
        for (auto& [name, number] : type.enumValues()) {
            names.emplace_back(name);
            if (name == json.get<std::string>()) return Read(value, *type.element, Json(number), place, from);
        }
        Report(place, "knows no value " + json.dump() + DidYouMean(json.get<std::string>(), names));
        return true;
    }

    bool ReadMask(LayerMask& mask, const Json& json, const std::string& place) {
        if (json.is_number_integer()) return mask.value = json.get<int32_t>(), true;
        if (json.is_string() && json == "All") return mask = LayerMask::All(), true;
        if (!json.is_array() && !json.is_string()) return false;
        mask = {};
        for (auto& name : json.is_array() ? json : Json::array({json})) mask.value |= int32_t(1u << ReadLayer(name, place));
        return true;
    }

    int ReadLayer(const Json& json, const std::string& place) {
        if (json.is_number_integer() && json >= 0 && json < 32) return json.get<int>();
        int layer = json.is_string() ? Layers::Number(json.get<std::string>()) : -1;
        if (layer >= 0) return layer;
        std::vector<std::string> names;
        for (int i = 0; i < 32; ++i) names.push_back(Layers::Name(i));
        Report(place, "there is no layer " + json.dump() + (json.is_string() ? DidYouMean(json.get<std::string>(), names) : ""));
        return 0;
    }

    void ReadFields(void* owner, const Type& type, const Json& json, const std::string& place, GameObject* from) {
        for (auto& [name, value] : json.items()) {
            if (auto* component = from && type.Is(TypeOf<Component>()) ? static_cast<Component*>(owner) : nullptr;
                component && name == "enabled" && value.is_boolean()) {
                component->SetEnabled(value.get<bool>());
                continue;
            }
            auto* field = type.FindField(name);
            auto here = place + "." + name;
            if (field) {
                if (!Read(field->In(owner), *field->value, value, here, from)) Wrong(here, *field->value, value);
                continue;
            }
            std::vector<std::string> names;
            type.EachField([&](auto& f) { names.push_back(f.name); });
            Report(here, type.name + " has no field " + name + DidYouMean(name, names));
        }
    }

    // ------------------------------------------------------------------------------------------------ objects

    GameObject* Build(const Json& json, Transform* parent, Scene* scene) {
        std::string place = (parent ? parent->gameObject->Path() + "/" : "") + (json.is_object() ? json.value("name", "?") : "?");
        if (!json.is_object()) return Report(place, "an object is written in braces"), nullptr;

        GameObject* object = nullptr;
        if (auto use = json.find("use"); use != json.end() && use->is_string()) {
            auto name = use->get<std::string>();
            if (auto* original = Content::Template(name)) {
                object = detail::CopyAsleep(original, parent);
                object->name = original->name;
            } else {
                Report(place, "there is no template " + name + DidYouMean(name, Content::List("templates", ".json")));
            }
        }
        if (!object) object = GameObject::CreateAsleep("?", parent);
        if (auto picture = json.find("picture"); picture != json.end() && picture->is_string())
            object->name = fs::path(picture->get<std::string>()).filename();  // unless it is given one
        if (scene && !parent) object->MoveTo(scene);
        Apply(json, object);
        return object;
    }

    void Apply(const Json& json, GameObject* object) {
        // Names first: they say where the rest went wrong.
        if (auto name = json.find("name"); name != json.end() && name->is_string()) object->name = name->get<std::string>();
        for (auto& [key, value] : json.items()) {
            auto place = object->Path();
            if (key.empty() || key == "name" || key == "use" || key[0] == '/') continue;
            if (std::isupper(key[0])) ApplyComponent(key, value, object);
            else if (!ApplyProperty(key, value, object)) Report(place + "." + key, "can't take " + value.dump().substr(0, 60));
        }
    }

    bool ApplyProperty(const std::string& key, const Json& value, GameObject* object) {
        auto place = object->Path();
        auto* transform = object->transform;
        if (key == "at") {
            float at[3] = {0, 0, transform->LocalPosition().z};
            return Numbers(value, at, 2, 3) && (transform->SetAt({at[0], at[1], at[2]}), true);
        }
        if (key == "turn") {
            float turn[3] = {};
            if (value.is_number()) turn[2] = value.get<float>();
            else if (!Numbers(value, turn, 3, 3)) return false;
            return transform->SetLocalEuler({turn[0], turn[1], turn[2]}), true;
        }
        if (key == "scale") {
            float scale[3] = {1, 1, 1};
            if (value.is_number()) scale[0] = scale[1] = value.get<float>();
            else if (!Numbers(value, scale, 2, 3)) return false;
            return transform->SetLocalScale({scale[0], scale[1], scale[2]}), true;
        }
        if (key == "id") {
            if (!value.is_string()) return false;
            if (!byId.emplace(value.get<std::string>(), object).second) Report(place, "the id " + value.dump() + " is taken");
            return true;
        }
        if (key == "active") return value.is_boolean() && (object->SetActive(value.get<bool>()), true);
        if (key == "picture") {  // on the first renderer, which may be one that a template has below
            auto* type = Type::Find("SpriteRenderer");
            Component* shown = nullptr;
            object->EachBelow<Component>(Inactive::Include, [&](auto* c) { return &c->GetType() == type && (shown = c); });
            if (!shown) shown = object->Add(*type);
            touched.push_back(shown);
            return ReadFields(shown, *type, {{"sprite", value}}, place, object), true;
        }
        if (key == "tag") return value.is_string() && (object->tag = value.get<std::string>(), true);
        if (key == "static") return value.is_boolean() && (object->isStatic = value.get<bool>(), true);
        if (key == "saved") return value.is_boolean() && (object->hideFlags = value.get<bool>() ? 0 : GameObject::DontSave, true);
        if (key == "layer") return object->SetLayer(ReadLayer(value, place)), true;
        if (key == "children") {
            if (!value.is_array()) return false;
            for (auto& child : value)
                if (auto* built = Build(child, transform, nullptr)) built->WakeUp();  // as soon as its parent does
            return true;
        }
        if (key == "below") {  // changes to what a template brought along, by path
            if (!value.is_object()) return false;
            for (auto& [path, changes] : value.items()) {
                if (auto* child = transform->FindChild(path)) Apply(changes, child->gameObject);
                else Report(place, "there is nothing at " + path + " below it");
            }
            return true;
        }
        static const std::vector<std::string> known = {"name", "use", "at", "turn", "scale", "id", "active", "tag",
                                                       "static", "saved", "layer", "picture", "children", "below"};
        Report(place, "an object has no property " + key + DidYouMean(key, known));
        return true;
    }

    void ApplyComponent(const std::string& name, const Json& json, GameObject* object) {
        auto place = object->Path() + "." + name;
        auto* type = Type::Find(name);
        if (!type || !type->make || !type->Is(TypeOf<Component>())) {
            auto nearest = Type::Nearest(name);
            Report(object->Path(), "there is no component " + name + (nearest.empty() ? "" : "; did you mean " + nearest + "?"));
            return;
        }
        // Several of one class are written as a list; each is one that a template brought, or a new one.
        std::vector<Component*> present;
        for (auto* component : object->Components())
            if (&component->GetType() == type) present.push_back(component);
        size_t index = 0;
        for (auto& fields : json.is_array() ? json : Json::array({json})) {
            auto* component = index < present.size() ? present[index] : object->Add(*type);
            ++index;
            if (!component) continue;
            touched.push_back(component);
            if (fields.is_object()) ReadFields(component, *type, fields, place, object);
            else if (!fields.is_null() && fields != true) Report(place, "the fields of a component stand in braces");
        }
    }

    // ---------------------------------------------------------------------------------------------- references

    void FinishFields() {
        for (auto& link : links) Join(link);
        auto read = [](Object* object) { Guarded(object, "OnFieldsRead", [&] { object->OnFieldsRead(); }); };
        for (size_t i = assets.size(); i-- > 0;) read(assets[i]);  // the inner ones first
        for (auto* object : touched) read(object);
    }

    // "#id", "/Path/From/The/Top", "Path/Below/Me", "..", "../Sibling", "." and "template:NAME" are objects of the
    // scene; a reference to an asset is its name.
    void Join(const Link& link) {
        const Type& wanted = *link.type->type;
        if (wanted.Is(TypeOf<Asset>())) {
            auto asset = Assets::Load(wanted, link.target);
            if (asset && !link.type->set(link.ref, asset)) Report(link.place, link.target + " is no " + wanted.name);
            return;
        }
        GameObject* object = FindObject(link);
        if (!object) return Report(link.place, "there is no object " + link.target);
        if (link.type->set(link.ref, object)) return;
        for (auto* component : object->Components())
            if (link.type->set(link.ref, component)) return;
        Report(link.place, object->Path() + " has no " + wanted.name);
    }

    GameObject* FindObject(const Link& link) {
        std::string_view path = link.target;
        if (path.starts_with("template:")) return Content::Template(std::string(path.substr(9)));
        if (path.starts_with('#')) {
            auto found = byId.find(path.substr(1));
            return found == byId.end() ? nullptr : found->second;
        }
        Transform* at = link.from ? link.from->transform : nullptr;
        if (path.starts_with('/')) {
            path.remove_prefix(1);
            auto first = path.substr(0, path.find('/'));
            at = nullptr;
            for (auto* top : tops)
                if (top->name == first) at = top->transform;
            path = first.size() == path.size() ? "" : path.substr(first.size() + 1);
        }
        while (at && !path.empty()) {
            if (path == "..") at = at->Parent(), path = "";
            else if (path.starts_with("../")) at = at->Parent(), path.remove_prefix(3);
            else if (path == ".") path = "";
            else at = at->FindChild(path), path = "";
        }
        return at ? at->gameObject : nullptr;
    }
};

bool Content::Read(Argument& argument, const Json& json) {
    if (json.is_boolean())
        argument = json.get<bool>();
    else if (json.is_number_integer())
        argument = json.get<int>();
    else if (json.is_number())
        argument = json.get<float>();
    else if (json.is_string())
        argument = json.get<std::string>();
    else
        return false;
    return true;
}

bool Content::Read(void* value, const ValueType& type, const Json& json) {
    auto& [work, place, from] = ContentReader::Work::reading;
    return work->Read(value, type, json, place, from);
}

ContentReader::ContentReader(std::string file) : work(new Work) { work->file = std::move(file); }
ContentReader::~ContentReader() = default;

// The objects of a file; none, and false, when it isn't sound.
static bool ReadObjects(const std::string& file, std::string_view text, Json& objects) {
    try {
        objects = Json::parse(text, nullptr, true, true);
        if (objects.is_object() && objects.contains("objects")) objects = Json(objects["objects"]);
        if (!objects.is_array()) objects = Json::array({objects});
        return true;
    } catch (const std::exception& e) {
        LogError(file + " isn't sound JSON: " + e.what());
        return objects = Json::array(), false;
    }
}

bool ContentReader::Parse(std::string_view text) {
    Json objects;
    if (!ReadObjects(work->file, text, objects)) return false;
    work->json = Json::array();
    for (auto& object : objects) {
        if (!object.is_string()) {
            work->json.push_back(std::move(object));
            continue;
        }
        auto name = object.get<std::string>(), file = "scenes/" + name + ".json";  // all that is in another scene
        auto path = Content::Find(file);
        Json others;
        if (path.empty()) work->Report(name, "there is no such scene" + Work::DidYouMean(name, Content::List("scenes", ".json")));
        else if (ReadObjects(file, ReadAll(path), others)) work->json.insert(work->json.end(), others.begin(), others.end());
    }
    return true;
}

int ContentReader::Count() const { return int(work->json.size()); }

void ContentReader::BuildNext(Transform* parent, Scene* scene) {
    if (auto* object = work->Build(work->json[work->next++], parent, scene)) work->tops.push_back(object);
}

std::vector<GameObject*> ContentReader::Finish() {
    work->FinishFields();
    GameObject::WakeUp(work->tops);
    return work->tops;
}

void ContentReader::ReadAsset(Object* asset, const std::string& file, std::string_view text) {
    ContentReader reader(file);
    if (!reader.Parse(text) || reader.work->json.empty()) return;
    auto& json = reader.work->json[0];
    json.erase("type");
    reader.work->ReadFields(asset, asset->GetType(), json, asset->GetName(), nullptr);
    reader.work->touched.push_back(asset);
    reader.work->FinishFields();
}

GameObject* Content::Template(const std::string& name) {
    auto* templates = Scene::Templates();
    for (auto* root : templates->roots)
        if (root->gameObject->tag == "template:" + name) return root->gameObject->transform->Child(0)->gameObject;
    std::string file = "templates/" + name + ".json";
    auto path = Find(file);
    if (path.empty()) return nullptr;
    ContentReader reader(file);
    if (!reader.Parse(ReadAll(path)) || !reader.Count()) return nullptr;
    auto* holder = GameObject::CreateAsleep(name);  // its tag is the key: the template's own is for its copies
    holder->tag = "template:" + name;
    holder->MoveTo(templates);
    reader.BuildNext(holder->transform);
    auto built = reader.Finish();
    if (built.empty()) return nullptr;
    if (!reader.work->json[0].contains("name")) built[0]->name = fs::path(name).filename();
    return built[0];
}

std::string Content::TemplateName(const GameObject& object) {
    auto* holder = object.IsTemplate() ? object.transform->Parent() : nullptr;
    constexpr std::string_view kMark = "template:";
    return holder && holder->gameObject->tag.starts_with(kMark) ? holder->gameObject->tag.substr(kMark.size()) : "";
}

GameObject* Content::Build(std::string_view json, Transform* parent) {
    ContentReader reader("(built)");
    if (!reader.Parse(json)) return nullptr;
    for (int i = 0; i < reader.Count(); ++i) reader.BuildNext(parent);
    auto built = reader.Finish();
    return built.empty() ? nullptr : built[0];
}

// --------------------------------------------------------------------------------------------------------- assets

const std::string& Asset::GetName() const { return name; }
DESCRIBE(Asset, name).Content({"name"});

namespace {
std::map<const Type*, Assets::Loader>& Loaders() {
    static std::map<const Type*, Assets::Loader> loaders;
    return loaders;
}

// The class that has the loader for a type.
const Type& KindOf(const Type& type) {
    for (auto* t = &type; t; t = t->base)
        if (Loaders().contains(t)) return *t;
    return TypeOf<Asset>();
}

// By kind and name. Instance ids hold nobody alive.
int32_t& LoadedId(const Type& type, const std::string& name) {
    static std::map<std::pair<const Type*, std::string>, int32_t> loaded;
    return loaded[{&KindOf(type), name}];
}

Ref<Object> LoadData(const Type& wanted, const std::string& name) {
    auto path = Content::Find("data/" + name + ".json");
    if (path.empty()) {
        auto nearest = NearestName(name, Content::List("data", ".json"));
        LogErrorOnce("there is no " + wanted.name + " " + name + (nearest.empty() ? "" : "; did you mean " + nearest + "?"));
        return nullptr;
    }
    auto text = ReadAll(path);
    auto json = Json::parse(text, nullptr, false, true);
    auto typeName = json.is_object() ? json.value("type", wanted.name) : wanted.name;
    auto* type = Type::Find(typeName);
    if (!type || !type->make || !type->Is(wanted)) {
        LogErrorOnce("data/" + name + ".json: " + typeName + " is no " + wanted.name + " that can be made");
        return nullptr;
    }
    Ref<Object> asset = detail::Counted(type->make());
    static_cast<Asset*>(asset.get())->name = name;
    return asset;
}
}  // namespace

void Assets::SetLoader(const Type& type, Loader loader) { Loaders()[&type] = loader; }

Ref<Object> Assets::Load(const Type& type, const std::string& name) {
    int32_t& id = LoadedId(type, name);
    if (auto* asset = Object::Find(id); asset && asset->GetType().Is(type)) return asset;
    auto found = Loaders().find(&KindOf(type));
    bool isData = found == Loaders().end();
    auto asset = isData ? LoadData(type, name) : found->second(type, name);
    if (!asset) return nullptr;
    id = asset->GetInstanceID();
    if (isData) ContentReader::ReadAsset(asset, "data/" + name + ".json", ReadAll(Content::Find("data/" + name + ".json")));
    return asset;
}

const Type* Assets::LoadedAs(const Object& asset) {
    return LoadedId(asset.GetType(), asset.GetName()) == asset.GetInstanceID() ? &KindOf(asset.GetType()) : nullptr;
}

// --------------------------------------------------------------------------------------------------------- layers

namespace {
std::vector<std::string>& LayerNames() {
    static std::vector<std::string> names = [] {
        std::vector<std::string> read(32);
        auto path = Content::Find("layers.json");
        auto json = path.empty() ? Json() : Json::parse(std::ifstream(path), nullptr, false, true);
        if (json.is_array())
            for (size_t i = 0; i < json.size() && i < 32; ++i) read[i] = json[i].is_string() ? json[i].get<std::string>() : "";
        return read;
    }();
    return names;
}
}  // namespace

int Layers::Number(std::string_view name) {
    auto& names = LayerNames();
    auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() || name.empty() ? -1 : int(found - names.begin());
}
std::string Layers::Name(int layer) { return layer >= 0 && layer < 32 ? LayerNames()[layer] : ""; }
void Layers::SetName(int layer, std::string name) { LayerNames().at(layer) = std::move(name); }
