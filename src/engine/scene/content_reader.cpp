/*
 * Turns the JSON text of a scene, a template or an asset into live objects. Parse gathers the top
 * entries, following scene names into their files; each BuildNext then makes one entry with its
 * children, still asleep; Finish sets the references between them and wakes the tops. The calls
 * must come in this order, because references can point to objects that stand later in the file.
 * Template fields that lead out of the template stay as JSON in a map shared by the readers, and
 * are read again for each copy.
 */
#include "engine/files/files.h"
#include "engine/scene/content_values.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

using Json = nlohmann::ordered_json;

namespace {

// For each template, its fields that refer to objects outside of it.
std::map<const GameObject*, ContentValues::OuterReferences> outerReferencesOf;
// Keys and components in this map are plain pointers that keep nothing alive, so a reset empties
// it instead of leaving entries for objects made before.
const AtReset forgetOuterReferences([] { outerReferencesOf.clear(); });

// The part of the copy that was made from this part of the original.
Transform* TwinOf(const Transform* part, const GameObject* original, GameObject* copy) {
    // Climbs from the part to the original, then goes down the same sibling indexes in the copy:
    // child 2 of child 0 becomes copy, Child(0), Child(2). The part must lie within the original,
    // and the copy must still have its children in the same order.
    if (part == original->transform) return copy->transform;
    return TwinOf(part->Parent(), original, copy)->Child(part->SiblingIndex());
}

// The same fields in a copy of the template.
ContentValues::OuterReferences CopyOuterReferences(const GameObject* original, GameObject* copy) {
    ContentValues::OuterReferences referencesOfCopy;
    auto fields = outerReferencesOf.find(original);
    if (fields == outerReferencesOf.end()) return referencesOfCopy;
    for (auto& [owner, json] : fields->second) {
        auto& [component, field] = owner;
        auto& siblings = component->gameObject->Components();
        // The position tells two components of one class apart, so the copy's components must
        // still be in the template's order.
        auto index = std::find(siblings.begin(), siblings.end(), component) - siblings.begin();
        auto* twin = TwinOf(component->transform, original, copy)->gameObject;
        referencesOfCopy[{twin->Components()[index], field}] = json;
    }
    return referencesOfCopy;
}

// content/words.json: short words, with the class and the field that each stands for; or with a path and "children", if
// the word puts an object there.
using WordMap = std::map<std::string, std::pair<std::string, std::string>, std::less<>>;
const WordMap& Words() {
    // Parsed at the first call and kept from then on. A syntax error throws out of here, and as
    // the static is then still unset, the next call parses again.
    static const auto words = [] {
        auto path = Content::Find("words.json");
        // Without the file there are simply no words. The last argument allows comments in the
        // JSON.
        return Json::parse(path.empty() ? "{}" : ReadFile(path), nullptr, true, true).get<WordMap>();
    }();
    return words;
}

// Calls set with the value. False when json isn't a bool.
template <class F>
bool ReadBool(const Json& json, F&& set) {
    if (!json.is_boolean()) return false;
    set(json.get<bool>());
    return true;
}

}  // namespace

// Builds the objects of a file.
struct ContentReader::Builder : ContentValues {
    std::string defaultName;  // for objects without a name
    // The top entries as a list, filled by Parse and used up in order by BuildNext.
    Json json;
    int nextIndex = 0;

    // Gives "" for a missing key, for a value that isn't a text and for json that isn't an object,
    // so Build can ask before it has checked the braces.
    static std::string Text(const Json& json, const char* key) {
        auto value = json.is_object() ? json.find(key) : json.end();
        return value != json.end() && value->is_string() ? value->get<std::string>() : "";
    }

    // Makes one object and what is below it. It is returned asleep, and the caller has to wake it.
    // The name can come from several sources, each replacing the one before: "?", the template,
    // the file name of the picture, and last "name" itself. So "use": "Door" with "picture":
    // "ui/red.png" gives "red.png".
    GameObject* Build(const Json& json, Transform* parent, Scene* scene) {
        auto ownName = Text(json, "name");
        auto templateName = Text(json, "use");
        auto picture = Text(json, "picture");
        // Built by hand for messages, as the object doesn't exist yet.
        std::string place = (parent ? parent->gameObject->Path() + "/" : "") + (ownName.empty() ? "?" : ownName);
        if (!json.is_object()) {
            Report(place, "an object is written in braces");
            return nullptr;
        }

        GameObject* object = templateName.empty() ? nullptr : CopyTemplate(templateName, parent, place);
        // A template that can't be had still leaves an empty object, so that the other keys and
        // the children are applied.
        if (!object) object = GameObject::CreateAsleep("?", parent);
        if (!picture.empty()) object->name = std::filesystem::path(picture).filename();
        if (scene && !parent) object->MoveToScene(scene);
        ApplyAll(json, object);
        return object;
    }

    GameObject* CopyTemplate(const std::string& templateName, Transform* parent, const std::string& place) {
        auto* original = Content::Template(templateName);
        if (original) {
            auto* copy = detail::CopyAsleep(original, parent);
            // The fields that wait for a copy now wait in this reader. This comes before ApplyAll,
            // so a field that the JSON sets itself can still drop its waiting entry in ReadField.
            outerReferences.merge(CopyOuterReferences(original, copy));
            copy->name = original->name;
            return copy;
        }
        // When there is a file, Template has logged what is wrong with it.
        if (Content::Find("templates/" + templateName + ".json").empty()) {
            auto hint = DidYouMean(templateName, Content::NamesIn("templates", ".json"));
            Report(place, "there is no template " + templateName + hint);
        }
        return nullptr;
    }

    // Gives the object all properties and components that json lists.
    void ApplyAll(const Json& json, GameObject* object) {
        // The name comes first, because messages about the rest contain it.
        if (auto name = Text(json, "name"); !name.empty()) object->name = name;
        for (auto& [key, value] : json.items()) {
            // Name and template are dealt with already. A key that begins with a slash is passed
            // over, which leaves room for notes.
            if (key.empty() || key == "name" || key == "use" || key[0] == '/') continue;
            RunGuarded(object, key, [&, &key = key, &value = value] {
                // A capital first letter means a component class, another one a property or word.
                // The cast is needed because isupper is undefined for negative chars.
                if (std::isupper(uint8_t(key[0])))
                    ApplyComponent(key, value, object);
                else if (!ApplyProperty(key, value, object))
                    Report(object->Path() + "." + key, "can't take " + value.dump().substr(0, 60));
            });
        }
    }

    // Sets a property that can stand beside the components. False when the value has a wrong type.
    using SetProperty = bool (*)(Builder& builder, const Json& value, GameObject* object);
    using PropertyMap = std::map<std::string, SetProperty, std::less<>>;
    static const PropertyMap& Properties();

    // Looks for the key among the built-in properties, then the words, then the types, so a
    // property hides a word of the same name. An unknown key gives true after its own message, or
    // ApplyAll would add a second one about a wrong type.
    bool ApplyProperty(const std::string& key, const Json& value, GameObject* object) {
        if (auto property = Properties().find(key); property != Properties().end())
            return property->second(*this, value, object);
        if (auto word = Words().find(key); word != Words().end()) {
            auto& [owner, field] = word->second;
            // Such a word holds a path, and the value becomes a new child there: with "label"
            // standing for "Panel" and "children", the value V is applied as {"Panel":
            // {"children": [V]}}.
            if (field == "children")
                ApplyBelow({{owner, {{field, Json::array({value})}}}}, object);
            else
                ApplyWord(owner, {{field, value}}, object);
            return true;
        }
        if (Type::Find(key)) {  // a few components have small first letters
            ApplyComponent(key, value, object);
            return true;
        }
        List<std::string> knownWords = {"name", "use"};
        for (auto& [name, set] : Properties()) knownWords.push_back(name);
        for (auto& [word, field] : Words()) knownWords.push_back(word);
        Report(object->Path(), "an object has no property " + key + DidYouMean(key, knownWords));
        return true;
    }

    // Sets a field that has a short word in content/words.json.
    void ApplyWord(const std::string& className, const Json& field, GameObject* object) {
        auto place = object->Path();
        auto* type = Type::Find(className);
        if (!type) {
            Report(place, "there is no component " + className);
            return;
        }
        Component* owner = nullptr;  // a template may have it in a child
        // Takes the first component of exactly this class, in the object or below it, also in
        // inactive parts. A derived class doesn't count. If none is found, the object itself gets
        // a new one.
        object->AnyWithin<Component>(Inactive::Include, [&](auto* component) {
            if (&component->GetType() == type) owner = component;
            return owner != nullptr;
        });
        if (!owner) owner = object->Add(*type);
        // FinishFields calls OnFieldsRead for what is in this list.
        changedObjects.push_back(owner);
        ReadFields(owner, *type, field, place, object);
        FillInVolumes(owner, *type, field);
    }

    // Changes objects that came with a template, by path. A change of a name that several siblings have goes to all of
    // them, unless it sets a new name or an id.
    void ApplyBelow(const Json& changesByPath, GameObject* object) {
        // Paths are taken in the order of the file, and each is looked up after the changes before
        // it. A path that follows a rename must therefore use the new name.
        for (auto& [path, changes] : changesByPath.items()) {
            auto child = object->transform->FindChild(path);
            if (!child) {
                Report(object->Path(), "there is nothing at " + path + " below it");
                continue;
            }
            if (!changes.is_object()) {
                Report(child->gameObject->Path(), "its changes stand in braces");
                continue;
            }
            std::string name = child->GetName();
            // An id can belong to one object only, so with three siblings "Lamp", "active" changes
            // all three, but "id" just the one that FindChild gave.
            bool isForOne = changes.contains("name") || changes.contains("id");
            for (auto* sibling : child->Parent()->Children()) {
                bool isMeant = sibling == child || (!isForOne && sibling->GetName() == name);
                if (isMeant) ApplyAll(changes, sibling->gameObject);
            }
        }
    }

    void ApplyComponent(const std::string& name, const Json& json, GameObject* object) {
        auto place = object->Path() + "." + name;
        if (Type::NamesWithoutEffect().contains(name)) return;
        auto* type = Type::Find(name);
        // The class must be a component, and one that can be made.
        if (!type || !type->make || !type->Is(TypeOf<Component>())) {
            Report(object->Path(), "there is no component " + name + DidYouMean(name, Type::Names()));
            return;
        }
        // Several components of one class are written as a list. The first ones change those of the template, the rest
        // is added.
        List<Component*> present;
        for (auto* component : object->Components())
            if (&component->GetType() == type) present.push_back(component);
        size_t index = 0;
        // A single value is treated as a list of one. If the template has two components of the
        // class and the list has three entries, the first two are changed and the third is added.
        // An entry that is true or null sets no fields, but still adds the component if it is
        // missing.
        for (auto& fields : json.is_array() ? json : Json::array({json})) {
            auto* component = index < present.size() ? present[index] : object->Add(*type);
            ++index;
            if (!component) continue;
            changedObjects.push_back(component);
            if (fields.is_object()) {
                ReadFields(component, *type, fields, place, object);
                FillInVolumes(component, *type, fields);
            } else if (!fields.is_null() && fields != true)
                Report(place, "the fields of a component stand in braces");
        }
    }

    // Each sound that content names is heard, also if its volume is left out.
    static void FillInVolumes(Component* component, const Type& type, const Json& fields) {
        constexpr float kUsual = 0.7f;
        // For "hit": "bang" this looks for a float field "hitvolume" or "hitVolume". If the JSON
        // doesn't name that field and it is 0, it becomes 0.7. A volume from a template stays, and
        // so does a 0 that is written out.
        for (auto& [key, sound] : fields.items()) {
            for (auto* ending : {"volume", "Volume"}) {
                auto* field = sound.is_string() ? type.FindField(key + ending) : nullptr;
                if (!field || field->value->kind != Kind::Single || fields.contains(field->name)) continue;
                auto* volume = static_cast<float*>(field->In(component));
                if (*volume == 0) *volume = kUsual;
            }
        }
    }
};

const ContentReader::Builder::PropertyMap& ContentReader::Builder::Properties() {
    static const PropertyMap properties = {
        {"at",
         [](Builder&, const Json& value, GameObject* object) {
             // Starts with the present z, so that [1, 2] on an object at depth 5 gives (1, 2, 5).
             float at[3] = {0, 0, object->transform->LocalPosition().z};
             if (!ReadNumbers(value, at, 2, 3)) return false;
             object->transform->SetAt({at[0], at[1], at[2]});
             return true;
         }},
        {"turn",
         [](Builder&, const Json& value, GameObject* object) {
             float turn[3] = {};
             // One number turns around z: 90 is read as [0, 0, 90].
             if (!ReadNumbers(value.is_number() ? Json{0, 0, value} : value, turn, 3, 3)) return false;
             object->transform->SetLocalEuler({turn[0], turn[1], turn[2]});
             return true;
         }},
        {"scale",
         [](Builder&, const Json& value, GameObject* object) {
             float scale[3] = {1, 1, 1};
             // One number goes to x and y, so 2 gives (2, 2, 1). A z that is left out becomes 1,
             // whatever it was before.
             if (!ReadNumbers(value.is_number() ? Json{value, value} : value, scale, 2, 3)) return false;
             object->transform->SetLocalScale({scale[0], scale[1], scale[2]});
             return true;
         }},
        {"id",
         [](Builder& builder, const Json& value, GameObject* object) {
             if (!value.is_string()) return false;
             // emplace keeps the first owner of an id, so references still go to that one after
             // the message.
             bool isNew = builder.byId.emplace(value.get<std::string>(), object).second;
             if (!isNew) builder.Report(object->Path(), "the id " + value.dump() + " is taken");
             return true;
         }},
        {"tag",
         [](Builder&, const Json& value, GameObject* object) {
             if (!value.is_string()) return false;
             object->tag = value.get<std::string>();
             return true;
         }},
        {"layer",
         [](Builder& builder, const Json& value, GameObject* object) {
             // ReadLayer reports an unknown layer itself and gives 0, so the object then ends up
             // in layer 0.
             object->SetLayer(builder.ReadLayer(value, object->Path()));
             return true;
         }},
        {"active",
         [](Builder&, const Json& value, GameObject* object) {
             return ReadBool(value, [&](bool isActive) { object->SetActive(isActive); });
         }},
        {"static",
         [](Builder&, const Json& value, GameObject* object) {
             return ReadBool(value, [&](bool isStatic) { object->isStatic = isStatic; });
         }},
        {"saved",
         [](Builder&, const Json& value, GameObject* object) {
             // Overwrites the flags as a whole: true leaves none, false leaves DontSave alone.
             return ReadBool(value, [&](bool isSaved) { object->hideFlags = isSaved ? 0 : GameObject::DontSave; });
         }},
        {"children",
         [](Builder& builder, const Json& value, GameObject* object) {
             if (!value.is_array()) return false;
             for (auto& child : value) {
                 // Adds to the children that a template brought. A child gets no scene of its own,
                 // since it belongs to its parent.
                 auto* built = builder.Build(child, object->transform, nullptr);
                 if (built) built->WakeUp();  // its hooks run as soon as its parent is awake, too
             }
             return true;
         }},
        {"below",
         [](Builder& builder, const Json& value, GameObject* object) {
             if (!value.is_object()) return false;
             builder.ApplyBelow(value, object);
             return true;
         }},
    };
    return properties;
}

ContentReader::ContentReader(std::string file, std::string defaultName) : builder(new Builder) {
    builder->file = std::move(file);
    builder->defaultName = std::move(defaultName);
}

// Stands here because Builder is a complete type only in this file.
ContentReader::~ContentReader() = default;

// Whether there are more lists and objects within each other than the reader can go into.
static bool IsTooDeep(const Json& json, int levels = 500) {
    // Builder goes into nested values by recursion, so the depth must have a bound. The outermost
    // list or object is tested with 500 levels left and the next with 499, so 500 of them within
    // each other pass and the 501st doesn't.
    return json.is_structured() &&
           (!levels || std::ranges::any_of(json, [&](auto& part) { return IsTooDeep(part, levels - 1); }));
}

// Reads the objects of a file. False, and no objects, when the file isn't valid JSON.
static bool ReadObjects(const std::string& file, std::string_view text, Json& objects) {
    try {
        objects = Json::parse(text, nullptr, true, true);
        // Thrown into the catch below, so that this ends like a syntax error: one message and an
        // empty list.
        if (IsTooDeep(objects)) throw std::length_error("too many braces within each other");
        // The inner list is copied out first, because it is a part of the value that it replaces.
        if (objects.is_object() && objects.contains("objects")) objects = Json(objects["objects"]);
        if (!objects.is_array()) objects = Json::array({objects});
        return true;
    } catch (const std::exception& e) {
        LogError(file + " isn't sound JSON: " + e.what());
        objects = Json::array();
        return false;
    }
}

// The scenes that a text in another scene stands for. "rooms/*" means all scenes of that folder.
static List<std::string> ScenesNamed(const std::string& entry) {
    if (!entry.ends_with("/*")) return {entry};
    auto folder = entry.substr(0, entry.size() - 1);
    auto names = Content::NamesIn("scenes/" + folder, ".json");
    for (auto& name : names) name = folder + name;
    return names;
}

bool ContentReader::Parse(std::string_view text) {
    Json objects;
    if (!ReadObjects(builder->file, text, objects)) return false;
    builder->json = Json::array();
    for (auto& object : objects) {
        // A text names other scenes only in a scene file. Elsewhere it stays in the list, and
        // Build reports it.
        if (!object.is_string() || !builder->file.starts_with("scenes/")) {
            builder->json.push_back(std::move(object));
            continue;
        }
        for (auto& name : ScenesNamed(object.get<std::string>())) {  // their objects belong to this scene, too
            auto file = "scenes/" + name + ".json";
            auto path = Content::Find(file);
            Json included;
            if (path.empty())
                builder->Report(name, "there is no such scene" + DidYouMean(name, Content::NamesIn("scenes", ".json")));
            else if (ReadObjects(file, ReadFile(path), included))
                for (auto& top : included) {
                    // A nameless object takes the name of its file, "hall" for "rooms/hall.json".
                    // This must come before the next line, which notes the file under that name so
                    // that messages can tell where the object is from.
                    if (top.is_object() && !top.contains("name")) top["name"] = path.stem();
                    builder->files[Builder::Text(top, "name")] = file;
                    builder->json.push_back(std::move(top));
                }
        }
    }
    // A missing or broken scene among the included ones is only reported, and the others are still
    // built.
    return true;
}

int ContentReader::Count() const { return int(builder->json.size()); }

// May be called at most Count() times. An entry that can't be built still counts as one call.
void ContentReader::BuildNext(Transform* parent, Scene* scene) {
    auto& json = builder->json[builder->nextIndex++];
    auto* object = builder->Build(json, parent, scene);
    if (!object) return;
    // This name wins over that of a template or a picture, but not over a written one.
    if (!builder->defaultName.empty() && !json.contains("name")) object->name = builder->defaultName;
    builder->topObjects.push_back(object);
}

// FinishFields must come before WakeUp, so that the hooks of the objects find their references
// set. What is still in outerReferences afterwards leads out of a template, and is kept under the
// template's top object for CopyTemplate and FinishCopy.
List<GameObject*> ContentReader::Finish() {
    builder->FinishFields();
    if (!builder->outerReferences.empty())
        outerReferencesOf[builder->topObjects.at(0)] = std::move(builder->outerReferences);
    GameObject::WakeUp(builder->topObjects);
    return builder->topObjects;
}

// Reads the waiting fields for a copy that was made without a Builder. The copy must already be in
// its place, since paths like ".." start from it. The reader's name doesn't begin with
// "templates/", so LeadsOutOfTemplate is false and the fields are really read now.
void ContentReader::FinishCopy(const GameObject* original, GameObject* copy) {
    auto referencesOfCopy = CopyOuterReferences(original, copy);
    if (referencesOfCopy.empty()) return;
    ContentReader reader("a copy of " + original->name);
    reader.builder->outerReferences = std::move(referencesOfCopy);
    reader.builder->FinishFields();
}

void ContentReader::ReadAsset(Object* asset, const std::string& file, std::string_view text) {
    ContentReader reader(file);
    if (!reader.Parse(text) || reader.builder->json.empty()) return;
    auto& json = reader.builder->json[0];
    if (!json.is_object()) {
        reader.builder->Report(asset->GetName(), "its fields stand in braces");
        return;
    }
    // The asset exists already, so its class is settled, and ReadFields would take "type" for a
    // field.
    json.erase("type");
    // Without an object to start from, relative paths find nothing here and places in the world
    // aren't accepted.
    reader.builder->ReadFields(asset, asset->GetType(), json, asset->GetName(), nullptr);
    reader.builder->changedObjects.push_back(asset);
    reader.builder->FinishFields();
}
