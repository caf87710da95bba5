/*
 * Writes JSON values into the fields of components, records and assets, led by the type
 * descriptions. Plain values are stored at once, while a reference becomes a link that holds the
 * address to fill, because its target may not exist yet. FinishFields later reads the fields that
 * were put off, sets the links and then calls OnFieldsRead. Since links point into fields and list
 * elements, code that moves or drops such memory must correct or forget them first. A bad value is
 * reported with its file and place, and reading goes on with the next.
 */
#include "engine/scene/content_values.h"

#include "engine/scene/missing_asset.h"
#include "engine/scene/scene.h"

using Json = nlohmann::ordered_json;

namespace {

constexpr std::string_view kTemplate = "template:";  // begins a reference to a template

// A static within a function, because ShortForm objects in other files may register before the
// globals of this file are set up.
std::map<const Type*, Content::ShortForm::Reader>& ShortForms() {
    static std::map<const Type*, Content::ShortForm::Reader> forms;
    return forms;
}

// A colour as a list of 3 or 4 numbers, or as a text like "#rrggbb"
bool ReadColor(const Json& json, Color& color) {
    if (auto* text = json.get_ptr<const std::string*>()) {
        auto read = Color::FromHex(*text);
        if (read) color = *read;
        return read.has_value();
    }
    // Alpha is 1 when only three numbers are given.
    float parts[4] = {0, 0, 0, 1};
    if (!ContentValues::ReadNumbers(json, parts, 3, 4)) return false;
    color = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

// Tests the type and range before get() converts, because get() would cut a number to size without
// a word. For a uint8_t, 300 and -1 are refused, and so is 3.0, which isn't an integer in JSON.
template <class T>
bool Fits(const Json& json) {
    if constexpr (std::same_as<T, bool>)
        return json.is_boolean();
    else if constexpr (std::same_as<T, std::string>)
        return json.is_string();
    else if constexpr (std::is_floating_point_v<T>)
        return json.is_number() && std::abs(json.get<double>()) <= std::numeric_limits<T>::max();
    else
        return json.is_number_integer() && (sizeof(T) == 8 || std::in_range<T>(json.get<int64_t>()));
}

// A place in the world, written as [x, y], [x, y, z] or one number, which is both x and y.
std::optional<Vector3> ReadPlace(const Json& json) {
    Vector3 at;
    // Writes through the address of x, so x, y and z must lie one after the other. One number such
    // as 3 is read as [3, 3].
    if (!ContentValues::ReadNumbers(json.is_number() ? Json{json, json} : json, &at.x, 2, 3)) return {};
    return at;
}

// Makes an object at such a place, for a reference to a Transform. The object stands beside the owner of the field. An
// owner at the top of a room or template gets it as a child.
Transform* MakePlace(Vector3 position, const std::string& name, const GameObject* owner, bool isInTemplate) {
    Transform* around = owner->transform->Parent().get();
    // The top of a template hangs below a holder that has no parent. A place beside that top would
    // be outside the template and missing from its copies, so it goes below the top instead.
    if (!around || (isInTemplate && !around->Parent())) around = owner->transform;
    auto* place = GameObject::CreateAsleep(name, around);
    // Set after the parent is known, because the position is one in the world and not relative to
    // the parent.
    place->transform->SetPosition(position);
    place->WakeUp();
    return place->transform;
}

// Reads a bool, a text or a number. False when json has another type, or the number is too large.
template <class T>
bool ReadPlain(const Json& json, void* value) {
    // The memory must really hold a T, as the pointer has lost its type. It stays unchanged when
    // the value doesn't fit.
    if (!Fits<T>(json)) return false;
    *static_cast<T*>(value) = json.get<T>();
    return true;
}

}  // namespace

void ContentValues::Report(const std::string& place, const std::string& what) const {
    LogError(FileAndPlace(place) + ": " + what);
}

std::string ContentValues::FileAndPlace(const std::string& place) const {
    // The part before the first slash or dot is the top object: "Hall/Door.Sound.volume" is looked
    // up as "Hall". If that came from an included scene, the message names that scene's file
    // instead of the main one.
    auto includedFile = files.find(place.substr(0, place.find_first_of("/.")));
    return (includedFile == files.end() ? file : includedFile->second) + ", " + place;
}

// Numbers that the list leaves out keep what the caller put there, which is how defaults work.
// They are written one by one, so after false the first ones may have changed: [1, 2, "x"] has
// stored 1 and 2.
bool ContentValues::ReadNumbers(const Json& json, float* numbers, size_t minCount, size_t maxCount) {
    if (!json.is_array() || json.size() < minCount || json.size() > maxCount) return false;
    constexpr double kTooMuch = 1e9;  // with such places and sizes, nobody can calculate
    for (size_t i = 0; i < json.size(); ++i) {
        // Written with a negation, so that a NaN would fail as well.
        if (!json[i].is_number() || !(std::abs(json[i].get<double>()) < kTooMuch)) return false;
        numbers[i] = json[i].get<float>();
    }
    return true;
}

// False tells the caller to report a wrong type at its place. Where a more exact message is
// already out, the result is true, so that the same value isn't reported twice.
bool ContentValues::Read(void* value, const ValueType& type, const Json& json, const std::string& place,
                         GameObject* from) {
    // For these kinds null means empty, and it also clears what a template had set. A reference
    // deals with null below, and for the other kinds it is a wrong type.
    bool canBeEmpty = type.kind == Kind::String || type.kind == Kind::List || type.kind == Kind::Record;
    if (json.is_null() && canBeEmpty) {
        type.reset(value);
        return true;
    }
    switch (type.kind) {
        case Kind::Bool: return ReadPlain<bool>(json, value);
        case Kind::Byte: return ReadPlain<uint8_t>(json, value);
        case Kind::SByte: return ReadPlain<int8_t>(json, value);
        case Kind::Int16: return ReadPlain<int16_t>(json, value);
        case Kind::Char:
        case Kind::UInt16: return ReadPlain<uint16_t>(json, value);
        case Kind::Int32: return ReadPlain<int32_t>(json, value);
        case Kind::UInt32: return ReadPlain<uint32_t>(json, value);
        case Kind::Int64: return ReadPlain<int64_t>(json, value);
        case Kind::UInt64: return ReadPlain<uint64_t>(json, value);
        case Kind::Single: return ReadPlain<float>(json, value);
        case Kind::Double: return ReadPlain<double>(json, value);
        case Kind::String: return ReadPlain<std::string>(json, value);
        case Kind::Enum: return ReadEnum(value, type, json, place, from);
        case Kind::Vector2: {  // a third number, the depth, is dropped
            // Read into a buffer first, as three numbers written straight into a Vector2 would run
            // past its end.
            float numbers[3];
            if (!ReadNumbers(json, numbers, 2, 3)) return false;
            std::copy_n(numbers, 2, static_cast<float*>(value));
            return true;
        }
        // With two numbers z keeps its value: (1, 2, 5) and [3, 4] give (3, 4, 5).
        case Kind::Vector3: return ReadNumbers(json, static_cast<float*>(value), 2, 3);
        case Kind::Vector4:
        case Kind::Rect: return ReadNumbers(json, static_cast<float*>(value), 4, 4);
        case Kind::Bounds: return ReadNumbers(json, static_cast<float*>(value), 6, 6);
        // One number is the angle around z, as for "turn": 90 stands for [0, 0, 90].
        case Kind::Quaternion: {
            float euler[3] = {};
            if (json.is_number())
                euler[2] = json.get<float>();
            else if (!ReadNumbers(json, euler, 3, 3))
                return false;
            *static_cast<Quaternion*>(value) = Quaternion::FromEuler({euler[0], euler[1], euler[2]});
            return true;
        }
        case Kind::Color: return ReadColor(json, *static_cast<Color*>(value));
        case Kind::Color32: {
            Color color;
            if (!ReadColor(json, color)) return false;
            *static_cast<Color32*>(value) = color;
            return true;
        }
        case Kind::Vector2Int:
        case Kind::Vector3Int: {
            size_t count = type.kind == Kind::Vector2Int ? 2 : 3;
            if (!json.is_array() || json.size() != count) return false;
            for (size_t i = 0; i < count; ++i)
                if (!ReadPlain<int32_t>(json[i], static_cast<int32_t*>(value) + i)) return false;
            return true;
        }
        case Kind::LayerMask: return ReadMask(*static_cast<LayerMask*>(value), json, place);
        case Kind::Reference:
            // Clearing needs no target, so it is done at once and makes no link.
            if (json.is_null()) return type.set(value, nullptr);
            // Must come before the next case, which takes braces for the fields of an asset. Asset
            // types are left out here, because one of them may have a field "target" of its own.
            if (json.is_object() && json.contains("target") && !type.type->Is(TypeOf<Asset>()))  // as for an RComponent
                return Read(value, type, json["target"], place, from);
            if (json.is_object()) return ReadOwnAsset(value, type, json, place, from);
            return ReadLink(value, type, json, place, from);
        case Kind::Record: {
            // A form that turns the value down leaves it to the usual reading by fields.
            if (ReadShortForm(value, type, json, place, from)) return true;
            if (!json.is_object()) return false;
            ReadFields(value, *type.type, json, place, from);
            return true;
        }
        case Kind::List:
            if (!json.is_array()) return false;
            type.resize(value, 0);  // drops the elements that a template had there
            // The list gets its full size before an element is read, since links hold addresses of
            // elements, and growing later could move them.
            type.resize(value, json.size());
            ReadElements(value, 0, type, json, place, from);
            return true;
        case Kind::Opaque: return false;
    }
    return false;
}

// A reference is a path or a name. One to a Transform may also be a place in the world.
bool ContentValues::ReadLink(void* value, const ValueType& type, const Json& json, const std::string& place,
                             GameObject* from) {
    // Only notes what to do. SetReference looks up the target later, so a wrong path shows in
    // FinishFields and not here.
    Link link{value, &type, "", {}, place, from};
    if (json.is_string())
        link.target = json.get<std::string>();
    else if (from && type.type == &TypeOf<Transform>())
        link.position = ReadPlace(json);
    if (!json.is_string() && !link.position) return false;
    links.push_back(std::move(link));
    return true;
}

bool ContentValues::ReadShortForm(void* value, const ValueType& type, const Json& json, const std::string& place,
                                  GameObject* from) {
    auto form = ShortForms().find(type.type);
    if (form == ShortForms().end()) return false;
    // Content::Read and Content::Report take their reader, place and object from this shared
    // variable. The old value is put back afterwards, because a form can read a value inside it
    // that has a form, too.
    auto outer = std::exchange(reading, {this, place, from});
    bool isRead = form->second(value, json);
    reading = outer;
    return isRead;
}

// The list must already have room for first plus the new elements. The index in messages counts
// from its start: with three kept elements, the first new one is called [3]. An element that can't
// be read is reported and the rest goes on.
void ContentValues::ReadElements(void* list, size_t first, const ValueType& type, const Json& json,
                                 const std::string& place, GameObject* from) {
    for (size_t i = 0; i < json.size(); ++i) {
        auto elementPlace = place + "[" + std::to_string(first + i) + "]";
        void* element = type.at(list, first + i);
        if (!Read(element, *type.element, json[i], elementPlace, from))
            ReportWrongType(elementPlace, *type.element, json[i]);
    }
}

// Reads the new elements behind those that the field already has. With 2 elements and 3 new ones,
// the list is made 5 long, the old two are swapped back into 0 and 1, and 2 to 4 are read from the
// JSON.
void ContentValues::ExtendList(Component* component, const std::string& name, const Json& json,
                               const std::string& place) {
    auto* field = component->GetType().FindField(name);
    auto* type = field ? field->value : nullptr;
    if (!type || type->kind != Kind::List || type->element->kind == Kind::Reference || !json.is_array()) {
        Report(place, "only a list of values can be extended, by a list");
        return;
    }
    // The whole field waits as JSON for a place outside the template, so the new elements are
    // added to that JSON and not to the list.
    if (auto elements = outerReferences.find({component, field}); elements != outerReferences.end()) {  // read later
        elements->second.insert(elements->second.end(), json.begin(), json.end());
        return;
    }
    // resize() drops a list's elements, so a second component of this class keeps them meanwhile.
    auto* keeper = GameObject::CreateAsleep("Keeper");
    void* list = field->In(component);
    void* keptList = field->In(keeper->Add(component->GetType()));
    // This relies on the elements keeping their addresses while the two lists trade contents.
    // Otherwise the links couldn't be matched with the old elements below.
    type->swap(list, keptList);
    size_t count = type->count(keptList);
    type->resize(list, count + json.size());
    for (size_t i = 0; i < count; ++i) {
        auto *from = static_cast<char*>(type->at(keptList, i)), *to = static_cast<char*>(type->at(list, i));
        type->element->swap(to, from);
        if (!linkedFields.contains(list)) continue;
        for (auto& link : links)  // its references have moved, too
            if (link.ref >= from && link.ref < from + type->element->size)
                link.ref = to + (static_cast<char*>(link.ref) - from);
    }
    // Only now, when the elements have been swapped out of it, can the keeper go.
    DestroyNow(keeper);
    size_t linksBefore = links.size();
    ReadElements(list, count, *type, json, place, component->gameObject);
    NoteLinks(list, linksBefore);
}

void ContentValues::ReportWrongType(const std::string& place, const ValueType& type, const Json& json) const {
    Report(place, "wants " + (type.keyName.empty() ? "nothing from content" : "a value of type " + type.keyName) +
                      ", not " + json.dump().substr(0, 60));
}

// Reads an asset whose fields are written in place of its name. Only this field uses it.
bool ContentValues::ReadOwnAsset(void* value, const ValueType& type, const Json& json, const std::string& place,
                                 GameObject* from) {
    // Without "type", the class of the field itself is made.
    auto name = json.contains("type") && json["type"].is_string() ? json["type"].get<std::string>() : type.type->name;
    auto* assetType = Type::Find(name);
    if (!assetType || !assetType->make || !assetType->Is(*type.type) || !assetType->Is(TypeOf<Asset>())) {
        Report(place, name + " is no " + type.type->name + " that can be made" + DidYouMean(name, Type::Names()));
        return true;
    }
    // Listed before its fields are read, so an asset nested in it comes later in the list.
    // FinishFields relies on this when it goes through the list backwards.
    assets.push_back(detail::OwnedByRefs(assetType->make()));
    type.set(value, assets.back());
    Json fields = json;
    fields.erase("type");
    // The paths inside the asset start from the object that holds the field, since the asset has
    // no place of its own.
    ReadFields(assets.back(), *assetType, fields, place, from);
    return true;
}

bool ContentValues::ReadEnum(void* value, const ValueType& type, const Json& json, const std::string& place,
                             GameObject* from) {
    if (!json.is_string() || !type.enumValues) {
        bool isRead = false;
        // Without a text or a table of names, the plain number is read within SetKnown, which then
        // tells whether the enum has that value.
        bool isKnown = type.SetKnown(value, [&] { isRead = Read(value, *type.element, json, place, from); });
        if (!isKnown) Report(place, "knows no value " + json.dump());
        return isRead;
    }
    List<std::string> names;
    for (auto& [name, number] : type.enumValues()) {
        names.emplace_back(name);
        // The number goes through Read with the type below the enum, so it is stored in the right
        // width.
        if (name == json.get<std::string>()) return Read(value, *type.element, Json(number), place, from);
    }
    Report(place, "knows no value " + json.dump() + DidYouMean(json.get<std::string>(), names));
    return true;
}

bool ContentValues::ReadMask(LayerMask& mask, const Json& json, const std::string& place) {
    if (json.is_number_integer()) {
        // A bare number is the mask itself, while a number in a list is a layer: 5 means layers 0
        // and 2, but [5] means layer 5.
        mask.value = json.get<int32_t>();
        return true;
    }
    if (json.is_string() && json == "All") {
        mask = LayerMask::All();
        return true;
    }
    if (!json.is_array() && !json.is_string()) return false;
    mask = {};
    // Each layer sets one bit, so layers 0 and 5 give 1 + 32 = 33. An unknown name is reported and
    // sets the bit of layer 0, because that is what ReadLayer returns for it.
    for (auto& name : json.is_array() ? json : Json::array({json})) mask.value |= int32_t(1u << ReadLayer(name, place));
    return true;
}

int ContentValues::ReadLayer(const Json& json, const std::string& place) {
    if (json.is_number_integer() && json >= 0 && json < Layers::kCount) return json.get<int>();
    int layer = json.is_string() ? Layers::Number(json.get<std::string>()) : -1;
    if (layer >= 0) return layer;
    List<std::string> names;
    for (int i = 0; i < Layers::kCount; ++i) names.push_back(Layers::Name(i));
    auto hint = json.is_string() ? DidYouMean(json.get<std::string>(), names) : "";
    Report(place, "there is no layer " + json.dump() + hint);
    return 0;
}

void ContentValues::ReadFields(void* owner, const Type& type, const Json& json, const std::string& place,
                               GameObject* from) {
    // The owner must be the address of the Component itself, since the cast can't adjust a pointer
    // without a type. Records and assets give null here and are read directly. The links in a
    // record are noted by the ReadField call for the field around it.
    auto* component = from && type.Is(TypeOf<Component>()) ? static_cast<Component*>(owner) : nullptr;
    for (auto& [name, value] : json.items()) {
        // This goes through SetEnabled and not into a field. A value that isn't a bool falls
        // through to the search for a field of that name.
        if (component && name == "enabled" && value.is_boolean()) {
            component->SetEnabled(value.get<bool>());
            continue;
        }
        auto fieldPlace = place + "." + name;
        if (component && name.ends_with('+')) {  // "list+" adds elements to the template's list
            ExtendList(component, name.substr(0, name.size() - 1), value, fieldPlace);
            continue;
        }
        auto* field = type.FindField(name);
        if (!field && type.Ignores(name)) continue;
        if (!field) {
            List<std::string> names;
            type.EachField([&](auto& described) { names.push_back(described.name); });
            Report(fieldPlace, type.name + " has no field " + name + DidYouMean(name, names));
        } else if (component) {
            ReadField(component, *field, value, fieldPlace);
        } else if (!Read(field->In(owner), *field->value, value, fieldPlace, from)) {
            ReportWrongType(fieldPlace, *field->value, value);
        }
    }
}

// Marks the links made since first with the field of the component that they belong to, however
// deep in a record or list they lie. ForgetLinks finds them by this mark.
void ContentValues::NoteLinks(void* field, size_t first) {
    if (first < links.size()) linkedFields.insert(field);
    for (size_t i = first; i < links.size(); ++i) links[i].field = field;
}

// For a field that content sets once more: the elements of its list are about to go.
void ContentValues::ForgetLinks(void* field) {
    // A link left over from the earlier value would make FinishFields write into an element that
    // is gone. The set saves the search for fields without links.
    if (linkedFields.erase(field)) std::erase_if(links, [&](auto& link) { return link.field == field; });
}

// If the field leads to objects above a template, it isn't read now, but for each copy.
void ContentValues::ReadField(Component* component, const Field& field, const Json& json, const std::string& place) {
    // The new value replaces one that was put off. Otherwise FinishFields would read the old one
    // over it.
    outerReferences.erase({component, &field});
    auto isNumber = [](auto& part) { return part.is_number() || part.is_boolean(); };
    // Numbers and bools can't name a target, so {"volume": 0.5} leaves the links of the record in
    // place, while {"clip": "bell"} drops them.
    bool keepsLinks = field.value->kind == Kind::Record && json.is_object() && std::ranges::all_of(json, isNumber);
    if (!keepsLinks) ForgetLinks(field.In(component));  // "music" keeps its clip when only its volume is set later
    // Counted after ForgetLinks, which may have made the list shorter.
    size_t linksBefore = links.size();
    if (!Read(field.In(component), *field.value, json, place, component->gameObject))
        ReportWrongType(place, *field.value, json);
    auto newLinks = links.begin() + linksBefore;
    // One such link is enough to put off the whole field. Its new links are dropped, and the JSON
    // is kept to be read again where the targets can be found.
    if (std::any_of(newLinks, links.end(), [&](auto& link) { return LeadsOutOfTemplate(link); })) {
        links.erase(newLinks, links.end());
        outerReferences[{component, &field}] = json;
    }
    NoteLinks(field.In(component), linksBefore);
}

bool ContentValues::LeadsOutOfTemplate(const Link& link) const {
    if (!file.starts_with("templates/")) return false;
    if (link.target.starts_with('/')) return true;
    if (!link.target.starts_with("..")) return false;
    constexpr std::string_view kUp = "../";
    auto* node = link.from->transform;
    std::string_view path = link.target;
    // Takes one step up for each "..". From a child of the template's top, ".." reaches the top,
    // which has the holder above it, and stays inside. "../.." reaches the holder, which has no
    // parent, and so leads out.
    while (node && path.starts_with("..")) {
        node = node->Parent();
        path.remove_prefix(std::min(path.size(), kUp.size()));
    }
    return !node || !node->Parent();  // the top of a template has a parent: its holder
}

void ContentValues::FinishFields() {
    // The map is emptied before the loop, because ReadField erases from it and, in a template,
    // puts fields back that still lead out.
    for (auto& [field, json] : std::exchange(outerReferences, {})) {
        auto [component, description] = field;
        ReadField(component, *description, json,
                  component->gameObject->Path() + "." + component->GetType().name + "." + description->name);
        changedObjects.push_back(component);
    }
    // Comes after the fields that were put off, since reading those adds links. OnFieldsRead is
    // called only when this loop is through, so it can use the references.
    for (auto& link : links) RunGuarded(link.from, link.place, [&] { SetReference(link); });
    auto tell = [](Object* object) { RunGuarded(object, "OnFieldsRead", [&] { object->OnFieldsRead(); }); };
    for (size_t i = assets.size(); i-- > 0;) tell(assets[i]);  // the inner ones first
    for (auto* object : changedObjects) tell(object);
}

// References to objects are "#id", "/Path/From/The/Top", "Path/Below/Me", "..", "../Sibling", "." and "template:NAME".
// "Path/Below/Me:Class" chooses one of several components. A reference to an asset is its name.
void ContentValues::SetReference(const Link& link) {
    const Type& type = *link.type->type;
    if (link.position) {
        // The new object is named after the field, "target" for "Hall/Door.Mover.target".
        auto name = link.place.substr(link.place.rfind('.') + 1);
        link.type->set(link.ref, MakePlace(*link.position, name, link.from, file.starts_with("templates/")));
        return;
    }
    if (type.Is(TypeOf<Asset>())) {
        ReadingAt here([&] { return FileAndPlace(link.place); });
        auto asset = Assets::Load(type, link.target);
        if (asset && !link.type->set(link.ref, asset)) Report(link.place, link.target + " is no " + type.name);
        return;
    }
    std::string path = link.target, className;
    // "Panel/Icon:Image" becomes the path "Panel/Icon" and the class "Image". With ":Image" the
    // path is empty, which means the owner itself.
    if (auto colon = path.rfind(':'); colon != path.npos && !path.starts_with(kTemplate)) {
        className = path.substr(colon + 1);
        path.resize(colon);
    }
    GameObject* object = FindObject(path, link.from);
    if (!object) {
        Report(link.place, "there is no object " + path);
        return;
    }
    // Works when the field takes a GameObject. Otherwise set refuses, and the first component that
    // fits is taken.
    if (className.empty() && link.type->set(link.ref, object)) return;
    for (auto* component : object->Components()) {
        bool isMeant = className.empty() || component->GetType().name == className;
        if (isMeant && link.type->set(link.ref, component)) return;
    }
    Report(link.place, object->Path() + " has no " + (className.empty() ? type.name : className));
}

// Looks among the tops of this file. A template that is copied in play has none; then those of the scene count.
Transform* ContentValues::FindTop(std::string_view name, const GameObject* from) const {
    // Goes backwards, so of several tops with one name the last built is found.
    for (size_t i = topObjects.size(); i-- > 0;)
        if (topObjects[i]->name == name) return topObjects[i]->transform;
    if (!from) return nullptr;
    for (auto* root : from->GetScene()->roots)
        if (root->GetName() == name) return root;
    return nullptr;
}

GameObject* ContentValues::FindObject(std::string_view path, GameObject* from) const {
    if (path.starts_with(kTemplate)) return Content::Template(std::string(path.substr(kTemplate.size())));
    if (path.starts_with('#')) {
        // Knows only the ids that were read by this same reader.
        auto entry = byId.find(path.substr(1));
        return entry == byId.end() ? nullptr : entry->second;
    }
    Transform* node = from ? from->transform : nullptr;
    if (path.starts_with('/')) {
        path.remove_prefix(1);
        auto topName = path.substr(0, path.find('/'));
        node = FindTop(topName, from);
        // For "/Hall/Door" this leaves "Door". For "/Hall" there is no slash behind the name, and
        // the minimum keeps the cut within the text.
        path.remove_prefix(std::min(path.size(), topName.size() + 1));
    }
    // "../../Door" takes two steps up and leaves "Door" for FindChild. Going above the top makes
    // node null, and the result is null too.
    while (node && (path == ".." || path.starts_with("../"))) {
        node = node->Parent();
        path.remove_prefix(std::min<size_t>(path.size(), 3));
    }
    if (node && !path.empty() && path != ".") node = node->FindChild(path);
    return node ? node->gameObject : nullptr;
}

// Integers are tested before numbers in general, because is_number is true for both: 3 becomes an
// int and 3.0 a float. Null, lists and braces give false.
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

// For use inside the reader of a short form, while ReadShortForm has set the shared variable.
// Links found this way go to the same ContentValues as those of the surrounding field.
bool Content::Read(void* value, const ValueType& type, const Json& json) {
    auto& [values, place, from] = ContentValues::reading;
    return values->Read(value, type, json, place, from);
}

void Content::Report(const std::string& what) {
    ContentValues::reading.values->Report(ContentValues::reading.place, what);
}

// The form is stored under the address of the type, and a second one for the same type replaces
// the first.
Content::ShortForm::ShortForm(const Type& type, Reader reader) { ShortForms()[&type] = std::move(reader); }
