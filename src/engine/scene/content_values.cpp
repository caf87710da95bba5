#include "engine/scene/content_values.h"

using Json = nlohmann::ordered_json;

namespace {

std::map<const Type*, Content::ShortForm>& ShortForms() {
    static std::map<const Type*, Content::ShortForm> forms;
    return forms;
}

bool ReadColor(const Json& json, Color& color) {
    float c[4] = {0, 0, 0, 1};
    if (ContentValues::Numbers(json, c, 3, 4)) {
        color = {c[0], c[1], c[2], c[3]};
        return true;
    }
    auto* text = json.get_ptr<const std::string*>();
    auto read = text ? Color::FromHex(*text) : std::nullopt;
    if (!read) return false;
    color = *read;
    return true;
}

template <class T>
bool Number(const Json& json, void* value) {
    if (!json.is_number()) return false;
    if constexpr (std::is_integral_v<T>) {
        if (!json.is_number_integer()) return false;
        auto number = json.get<int64_t>();
        if (!std::in_range<T>(number) && !(sizeof(T) == 8)) return false;
    }
    *static_cast<T*>(value) = json.get<T>();
    return true;
}

}  // namespace

void ContentValues::Report(const std::string& place, const std::string& what) const {
    auto other = files.find(place.substr(0, place.find_first_of("/.")));
    LogError((other == files.end() ? file : other->second) + ", " + place + ": " + what);
}

bool ContentValues::Numbers(const Json& json, float* to, size_t least, size_t most) {
    if (!json.is_array() || json.size() < least || json.size() > most) return false;
    for (size_t i = 0; i < json.size(); ++i) {
        if (!json[i].is_number()) return false;
        to[i] = json[i].get<float>();
    }
    return true;
}

bool ContentValues::Read(void* value, const ValueType& type, const Json& json, const std::string& place,
                         GameObject* from) {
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
        case Kind::String:
            return json.is_string() && (*static_cast<std::string*>(value) = json.get<std::string>(), true);
        case Kind::Enum: return ReadEnum(value, type, json, place, from);
        case Kind::Vector2: return Numbers(json, static_cast<float*>(value), 2, 2);
        case Kind::Vector3: return Numbers(json, static_cast<float*>(value), 2, 3);
        case Kind::Vector4:
        case Kind::Rect: return Numbers(json, static_cast<float*>(value), 4, 4);
        case Kind::Bounds: return Numbers(json, static_cast<float*>(value), 6, 6);
        case Kind::Quaternion: {
            float euler[3] = {};
            if (json.is_number())
                euler[2] = json.get<float>();
            else if (!Numbers(json, euler, 3, 3))
                return false;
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
            type.resize(value, 0);  // drops the elements that a template had there
            type.resize(value, json.size());
            ReadElements(value, 0, type, json, place, from);
            return true;
        case Kind::Opaque: return false;
    }
    return false;
}

void ContentValues::ReadElements(void* list, size_t first, const ValueType& type, const Json& json,
                                 const std::string& place, GameObject* from) {
    for (size_t i = 0; i < json.size(); ++i) {
        auto here = place + "[" + std::to_string(first + i) + "]";
        void* element = type.at(list, first + i);
        if (!Read(element, *type.element, json[i], here, from)) Wrong(here, *type.element, json[i]);
    }
}

void ContentValues::Extend(Component* component, const std::string& name, const Json& json, const std::string& place) {
    auto* field = component->GetType().FindField(name);
    auto* type = field ? field->value : nullptr;
    if (!type || type->kind != Kind::List || type->element->kind == Kind::Reference || !json.is_array()) {
        Report(place, "only a list of values can be extended, by a list");
        return;
    }
    if (auto later = upward.find({component, field}); later != upward.end()) {
        later->second.insert(later->second.end(), json.begin(), json.end());
        return;
    }
    // resize() drops a list's elements, so a second component of this class keeps them meanwhile.
    auto* aside = GameObject::CreateAsleep("Aside");
    void* list = field->In(component);
    void* known = field->In(aside->Add(component->GetType()));
    type->swap(list, known);
    size_t count = type->count(known);
    type->resize(list, count + json.size());
    for (size_t i = 0; i < count; ++i) type->element->swap(type->at(list, i), type->at(known, i));
    DestroyNow(aside);
    ReadElements(list, count, *type, json, place, component->gameObject);
}

void ContentValues::Wrong(const std::string& place, const ValueType& type, const Json& json) const {
    Report(place, "wants " + (type.keyName.empty() ? "nothing from content" : "a value of type " + type.keyName) +
                      ", not " + json.dump().substr(0, 60));
}

// Reads an asset whose fields are written in place of its name. Only this field uses it.
bool ContentValues::ReadOwnAsset(void* value, const ValueType& type, const Json& json, const std::string& place,
                                 GameObject* from) {
    auto name = json.contains("type") && json["type"].is_string() ? json["type"].get<std::string>() : type.type->name;
    auto* found = Type::Find(name);
    if (!found || !found->make || !found->Is(*type.type) || !found->Is(TypeOf<Asset>())) {
        Report(place, name + " is no " + type.type->name + " that can be made" + DidYouMean(name, Type::Names()));
        return true;
    }
    assets.push_back(detail::Counted(found->make()));
    type.set(value, assets.back());
    Json fields = json;
    fields.erase("type");
    ReadFields(assets.back(), *found, fields, place, from);
    return true;
}

bool ContentValues::ReadEnum(void* value, const ValueType& type, const Json& json, const std::string& place,
                             GameObject* from) {
    if (!json.is_string() || !type.enumValues) return Read(value, *type.element, json, place, from);
    std::vector<std::string> names;
    for (auto& [name, number] : type.enumValues()) {
        names.emplace_back(name);
        if (name == json.get<std::string>()) return Read(value, *type.element, Json(number), place, from);
    }
    Report(place, "knows no value " + json.dump() + DidYouMean(json.get<std::string>(), names));
    return true;
}

bool ContentValues::ReadMask(LayerMask& mask, const Json& json, const std::string& place) {
    if (json.is_number_integer()) {
        mask.value = json.get<int32_t>();
        return true;
    }
    if (json.is_string() && json == "All") {
        mask = LayerMask::All();
        return true;
    }
    if (!json.is_array() && !json.is_string()) return false;
    mask = {};
    for (auto& name : json.is_array() ? json : Json::array({json})) mask.value |= int32_t(1u << ReadLayer(name, place));
    return true;
}

int ContentValues::ReadLayer(const Json& json, const std::string& place) {
    if (json.is_number_integer() && json >= 0 && json < 32) return json.get<int>();
    int layer = json.is_string() ? Layers::Number(json.get<std::string>()) : -1;
    if (layer >= 0) return layer;
    std::vector<std::string> names;
    for (int i = 0; i < 32; ++i) names.push_back(Layers::Name(i));
    Report(place,
           "there is no layer " + json.dump() + (json.is_string() ? DidYouMean(json.get<std::string>(), names) : ""));
    return 0;
}

void ContentValues::ReadFields(void* owner, const Type& type, const Json& json, const std::string& place,
                               GameObject* from) {
    auto* component = from && type.Is(TypeOf<Component>()) ? static_cast<Component*>(owner) : nullptr;
    for (auto& [name, value] : json.items()) {
        if (component && name == "enabled" && value.is_boolean()) {
            component->SetEnabled(value.get<bool>());
            continue;
        }
        auto here = place + "." + name;
        if (component && name.ends_with('+')) {  // "list+" adds elements to the template's list
            Extend(component, name.substr(0, name.size() - 1), value, here);
            continue;
        }
        auto* field = type.FindField(name);
        if (field) {
            if (component)
                ReadField(component, *field, value, here);
            else if (!Read(field->In(owner), *field->value, value, here, from))
                Wrong(here, *field->value, value);
            continue;
        }
        std::vector<std::string> names;
        type.EachField([&](auto& f) { names.push_back(f.name); });
        Report(here, type.name + " has no field " + name + DidYouMean(name, names));
    }
}

void ContentValues::ReadField(Component* component, const Field& field, const Json& json, const std::string& place) {
    upward.erase({component, &field});
    size_t known = links.size();
    if (!Read(field.In(component), *field.value, json, place, component->gameObject)) Wrong(place, *field.value, json);
    auto added = links.begin() + known;
    if (std::none_of(added, links.end(), [&](auto& link) { return LeadsOut(link); })) return;
    links.erase(added, links.end());
    upward[{component, &field}] = json;
}

bool ContentValues::LeadsOut(const Link& link) const {
    if (!file.starts_with("templates/") || !link.target.starts_with("..")) return false;
    auto* at = link.from->transform;
    for (std::string_view path = link.target; at && path.starts_with("..");
         path.remove_prefix(std::min<size_t>(path.size(), 3)))
        at = at->Parent();
    return !at || !at->Parent();  // the top of a template has a parent: its holder
}

void ContentValues::FinishFields() {
    for (auto& [field, json] : std::exchange(upward, {})) {
        auto [component, description] = field;
        ReadField(component, *description, json,
                  component->gameObject->Path() + "." + component->GetType().name + "." + description->name);
        touched.push_back(component);
    }
    for (auto& link : links) Join(link);
    auto read = [](Object* object) { Guarded(object, "OnFieldsRead", [&] { object->OnFieldsRead(); }); };
    for (size_t i = assets.size(); i-- > 0;) read(assets[i]);  // the inner ones first
    for (auto* object : touched) read(object);
}

// References to objects are "#id", "/Path/From/The/Top", "Path/Below/Me", "..", "../Sibling", "." and "template:NAME".
// "Path/Below/Me:Class" chooses one of several components. A reference to an asset is its name.
void ContentValues::Join(const Link& given) {
    Link link = given;
    const Type& wanted = *link.type->type;
    if (wanted.Is(TypeOf<Asset>())) {
        auto asset = Assets::Load(wanted, link.target);
        if (asset && !link.type->set(link.ref, asset)) Report(link.place, link.target + " is no " + wanted.name);
        return;
    }
    std::string name;
    if (auto colon = link.target.rfind(':'); colon != std::string::npos && !link.target.starts_with("template:")) {
        name = link.target.substr(colon + 1);
        link.target.resize(colon);
    }
    GameObject* object = FindObject(link);
    if (!object) {
        Report(link.place, "there is no object " + link.target);
        return;
    }
    if (name.empty() && link.type->set(link.ref, object)) return;
    for (auto* component : object->Components())
        if ((name.empty() || component->GetType().name == name) && link.type->set(link.ref, component)) return;
    Report(link.place, object->Path() + " has no " + (name.empty() ? wanted.name : name));
}

GameObject* ContentValues::FindObject(const Link& link) const {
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
        if (path == "..") {
            at = at->Parent();
            path = "";
        } else if (path.starts_with("../")) {
            at = at->Parent();
            path.remove_prefix(3);
        } else if (path == ".") {
            path = "";
        } else {
            at = at->FindChild(path);
            path = "";
        }
    }
    return at ? at->gameObject : nullptr;
}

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
    auto& [values, place, from] = ContentValues::reading;
    return values->Read(value, type, json, place, from);
}

void Content::Report(const std::string& what) {
    ContentValues::reading.values->Report(ContentValues::reading.place, what);
}

void Content::SetShortForm(const Type& record, ShortForm form) { ShortForms()[&record] = form; }
