#include "serialization/deserialization_tree.h"

#include <optional>

#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "serialization/instance_provider.h"

namespace {

constexpr int kDeepest = 500;  // objects below each other; a room has some ten

// The beginning of a saved scene object or component. Nothing when it wasn't saved itself, but only referred to;
// otherwise the number behind: the component's object, or a size that nobody needs any more.
std::optional<int32_t> ReadSceneHeader(SerializationReader& body) {
    if (body.Read<int32_t>() != 0 || !body.ReadBool()) return {};
    return body.Read<int32_t>();
}

}  // namespace

GameObject* DeserializationTree::LoadObject(int32_t id, Transform* parent) {
    ReadHeaders();
    Record* root = Find(id);
    if (!root || root->data->type != &TypeOf<GameObject>()) return nullptr;
    try {
        BuildHierarchy(*root, parent);
        AddComponents();
        for (size_t i = 0; i < withFields.size(); ++i) ReadBody(*withFields[i]);  // it grows by what they refer to
    } catch (...) {
        if (!objects.empty()) DestroyNow(objects[0]);
        throw;
    }
    // What was referred to first: a component may already use its assets.
    for (size_t i = withFields.size(); i-- > 0;) {
        Object* object = withFields[i]->object;
        Guarded(object, "OnFieldsRead", [&] { object->OnFieldsRead(); });
    }
    GameObject::WakeUp(objects);
    return objects.empty() ? nullptr : objects[0];
}

void DeserializationTree::ReadHeaders() {
    constexpr size_t kHead = 12;
    size_t count = std::min<size_t>(stream.Read<uint32_t>(), stream.Left() / kHead);
    records.reserve(count), byId.reserve(count);
    while (stream.InObject()) {
        auto id = stream.Read<int32_t>(), typeId = stream.Read<int32_t>();
        auto body = stream.ReadObject();
        if (!id || !byId.emplace(id, records.size()).second)
            body.Fail("a second object with the number " + std::to_string(id));
        auto* data = SerializationMappings::Find(typeId);
        if (!data) LogErrorOnce("Deserializer for " + std::to_string(typeId) + " not found, skipping object!");
        records.push_back({data, body});
    }
}

DeserializationTree::Record* DeserializationTree::Find(int32_t id) {
    auto found = byId.find(id);
    return found == byId.end() || !records[found->second].data ? nullptr : &records[found->second];
}

// ----------------------------------------------------------------------------------------- objects and their places

// Level by level and not by recursion: whoever wrote the stream may have stacked a million objects.
void DeserializationTree::BuildHierarchy(Record& root, Transform* parent) {
    struct Place {
        Record* object;
        Transform* parent;
        int depth;
    };
    std::vector<Place> places = {{&root, parent, 0}};
    for (size_t i = 0; i < places.size(); ++i) {
        auto [record, above, depth] = places[i];
        if (record->tried) record->body.Fail("an object that stands in two places");
        if (depth > kDeepest) record->body.Fail("more than " + std::to_string(kDeepest) + " objects below each other");
        record->tried = true;
        if (!ReadSceneHeader(record->body)) continue;
        auto* object = GameObject::CreateAsleep(record->body.ReadString(), above);
        record->object = object;
        objects.push_back(object);
        Record* transform = ReadGameObject(record->body, object);
        if (!transform) continue;
        for (int32_t child : ReadTransform(*transform, object)) {
            Record* listed = Find(child);  // null for one that isn't saved
            if (!listed || !listed->data->type->Is(TypeOf<Transform>())) continue;
            if (listed->tried) listed->body.Fail("an object that stands in two places");
            auto header = listed->body;
            auto owner = ReadSceneHeader(header);
            Record* below = owner ? Find(*owner) : nullptr;
            if (below && below->data->type == record->data->type)
                places.push_back({below, object->transform, depth + 1});
        }
    }
}

// Answers the record of the object's transform.
DeserializationTree::Record* DeserializationTree::ReadGameObject(SerializationReader& body, GameObject* object) {
    Record* transform = nullptr;
    while (body.InObject()) {
        switch (body.Read<int32_t>()) {
            case 2:
                ReadField(body, object->tag);
                break;
            case 3:
                body.ReadObject(), object->SetActive(false);
                break;
            case 4:
                ReadField(body, object->hideFlags);
                break;
            case 5: {
                uint8_t layer = 0;
                ReadField(body, layer);
                if (layer > 31) body.Fail("there is no layer " + std::to_string(layer));
                object->SetLayer(layer);
                break;
            }
            case 6:
                ReadField(body, object->isStatic);
                break;
            case 7: {
                int32_t id = 0;
                ReadField(body, id);
                transform = Find(id);
                break;
            }
            default:
                body.ReadObject();
        }
    }
    return transform && transform->data->type->Is(TypeOf<Transform>()) ? transform : nullptr;
}

// Answers the numbers of the transforms below it.
std::vector<int32_t> DeserializationTree::ReadTransform(Record& record, GameObject* object) {
    if (record.tried) record.body.Fail("a transform of two objects");
    record.tried = true;
    auto& body = record.body;
    if (!ReadSceneHeader(body)) return {};
    std::vector<int32_t> children;
    Vector3 position, scale{1, 1, 1};
    Quaternion rotation;
    if (record.data->type == &TypeOf<Transform>()) {
        children.resize(body.ReadCount(sizeof(int32_t)));
        body.Read(children.data(), children.size() * sizeof(int32_t));
        position = body.Read<Vector3>(), scale = body.Read<Vector3>(), rotation = body.Read<Quaternion>();
    } else {
        object->Add(*record.data->type);
        withFields.push_back(&record);
        for (auto fields = body; fields.InObject();) {
            switch (fields.Read<int32_t>()) {
                case -2:
                    ReadField(fields, children);
                    break;
                case 1:
                    ReadField(fields, position);
                    break;
                case 2:
                    ReadField(fields, scale);
                    break;
                case 3:
                    ReadField(fields, rotation);
                    break;
                default:
                    fields.ReadObject();
            }
        }
    }
    record.object = object->transform;
    float sum =
        position.x + position.y + position.z + scale.x + scale.y + scale.z + rotation.x + rotation.y + rotation.z;
    if (!std::isfinite(sum + rotation.w)) body.Fail("a place without numbers");  // one is enough to spoil the sum
    object->transform->SetLocalPosition(position);
    object->transform->SetLocalScale(scale);
    object->transform->SetLocalRotation(rotation);
    return children;
}

void DeserializationTree::AddComponents() {
    GameObject* last = nullptr;
    for (auto& record : records) {
        if (!record.data || record.tried || !record.data->type->Is(TypeOf<Component>())) continue;
        auto body = record.body;
        auto header = ReadSceneHeader(body);
        if (!header) continue;
        record.tried = true;
        Record* owner = Find(*header);
        auto* object = owner ? As<GameObject>(owner->object) : nullptr;
        if (!object || !record.data->type->make || record.data->type->Is(TypeOf<Transform>())) continue;
        if (object != last) companions.clear(), last = object;
        record.body = body;
        record.object = AddComponent(object, *record.data->type);
        withFields.push_back(&record);
    }
}

// A class may bring companions along, which have their own records further on.
Component* DeserializationTree::AddComponent(GameObject* owner, const Type& type) {
    auto there = std::find_if(companions.begin(), companions.end(), [&](auto* c) { return &c->GetType() == &type; });
    if (there != companions.end()) {
        Component* component = *there;
        companions.erase(there);
        return component;
    }
    size_t before = owner->Components().size();
    Component* added = owner->Add(type);
    for (size_t i = before; i < owner->Components().size(); ++i)
        if (owner->Components()[i] != added) companions.push_back(owner->Components()[i]);
    return added;
}

// What a field refers to. Assets are made or found when the first field asks for them.
Object* DeserializationTree::GetObjectDependency(int32_t id) {
    Record* record = Find(id);
    if (!record || record->tried) return record ? record->object : nullptr;
    record->tried = true;
    bool fieldsFollow = false;
    auto object =
        InstanceProvider::For(*record->data->type).getInstance(*record->data->type, record->body, *this, fieldsFollow);
    record->object = object;
    if (fieldsFollow) withFields.push_back(record);
    held.push_back(std::move(object));
    return record->object;
}

// --------------------------------------------------------------------------------------------------------- fields

void DeserializationTree::ReadBody(Record& record) {
    const Data& data = *record.data;
    try {
        if (data.form)
            data.form->read(record.object, record.body, *this);
        else
            ReadFields(record.body, record.object, data);
    } catch (const StreamError& error) {
        throw StreamError(error.what() + (", in a " + data.type->name));
    } catch (...) { LogFailure(record.object, "being loaded"); }
}

void DeserializationTree::ReadFields(SerializationReader& body, void* object, const Data& data) {
    size_t next = 0;
    while (body.InObject()) {
        auto* field = data.Find(body.Read<int32_t>(), next);
        if (!field) {
            body.ReadObject();  // of another version of the class
        } else if (field->value) {
            ReadField(body, *field, static_cast<char*>(object) + field->offset);
        } else {
            auto value = body.ReadObject();
            static_cast<Component*>(object)->SetEnabled(field->when != SavedField::IfOff && value.ReadBool());
        }
    }
}

void DeserializationTree::ReadField(SerializationReader& body, const SavedField& field, void* value) {
    const ValueType& type = *field.value;
    switch (type.kind) {
        case Kind::String:
            *static_cast<std::string*>(value) = body.ReadString();
            return;
        case Kind::Record:
        case Kind::LayerMask:
        case Kind::Bounds: {
            auto record = body.ReadObject();
            if (!record.IsNull())
                ReadRecordValue(record, field, type, value);
            else if (type.reset)
                type.reset(value);
            return;
        }
        case Kind::List: {
            auto list = body.ReadObject();
            return ReadList(list, field, value);
        }
        default:
            break;
    }
    if (field.when == SavedField::IfOn || field.when == SavedField::IfOff) {
        body.ReadObject();
        *static_cast<bool*>(value) = field.when == SavedField::IfOn;
        return;
    }
    size_t size = type.kind == Kind::Reference ? sizeof(int32_t) : type.size;
    if (auto given = body.Read<int32_t>(); size_t(given) != size)
        body.Fail("a value of " + std::to_string(given) + " bytes instead of " + std::to_string(size));
    switch (type.kind) {
        case Kind::Bool:
            *static_cast<bool*>(value) = body.ReadBool();
            return;
        case Kind::Color: {
            auto [a, r, g, b] = body.Read<std::array<float, 4>>();
            *static_cast<Color*>(value) = {r, g, b, a};
            return;
        }
        case Kind::Reference:
            type.set(value, GetObjectDependency(body.Read<int32_t>()));
            return;
        default:
            body.Read(value, size);
    }
}

void DeserializationTree::ReadList(SerializationReader& body, const SavedField& field, void* list) {
    const ValueType& type = *field.value;
    const ValueType& element = *type.element;
    if (!body.InObject()) return type.resize(list, 0);
    switch (element.kind) {
        case Kind::String: {
            size_t count = body.ReadCount(sizeof(int32_t));
            type.resize(list, count);
            for (size_t i = 0; i < count; ++i)
                *static_cast<std::string*>(type.at(list, i)) =
                    body.ReadUnits(size_t(std::max(body.Read<int32_t>(), 0)));
            return;
        }
        case Kind::Reference: {
            size_t count = body.Left() / sizeof(int32_t);
            type.resize(list, count);
            for (size_t i = 0; i < count; ++i) element.set(type.at(list, i), GetObjectDependency(body.Read<int32_t>()));
            return;
        }
        case Kind::Record:
        case Kind::LayerMask:
        case Kind::Bounds: {
            size_t count = body.ReadCount(sizeof(int32_t));
            type.resize(list, count);
            for (size_t i = 0; i < count; ++i) {
                auto record = body.ReadObject();
                if (!record.IsNull()) ReadRecordValue(record, field, element, type.at(list, i));
            }
            return;
        }
        default: {
            if (body.Left() % element.size) body.Fail("a list that ends within an element");
            size_t count = body.Left() / element.size;
            type.resize(list, count);
            if (element.kind != Kind::Bool) return body.Read(type.at(list, 0), body.Left());
            for (size_t i = 0; i < count; ++i) *static_cast<bool*>(type.at(list, i)) = body.ReadBool();
        }
    }
}

void DeserializationTree::ReadRecordValue(SerializationReader& body, const SavedField& field, const ValueType& type,
                                          void* value) {
    if (type.kind == Kind::Record) {
        if (depth > 100) body.Fail("records that hold each other without an end");
        ++depth;
        if (field.record->form)
            field.record->form->read(value, body, *this);
        else
            ReadFields(body, value, *field.record);
        --depth;
        return;
    }
    if (type.kind == Kind::LayerMask) {
        auto& mask = *static_cast<LayerMask*>(value) = {};
        while (body.InObject())
            if (body.Read<int32_t>() == 1)
                ReadField(body, mask.value);
            else
                body.ReadObject();
        return;
    }
    Vector3 center, size;
    while (body.InObject()) {
        auto key = body.Read<int32_t>();
        if (key == 1)
            ReadField(body, center);
        else if (key == 2)
            ReadField(body, size);
        else
            body.ReadObject();
    }
    *static_cast<Bounds*>(value) = {center, size / 2};
}
